/*
 * Holds the switches and the one limit that steer a search for table hypotheses, as plain fields
 * behind the getters and setters of an interface. The switches are stored as given and don't
 * affect one another here; the limit alone is checked when set. A clone is a separate object, so
 * later changes to the original don't reach it.
 */
#pragma once

#include <TableHypothesesFinderParams.h>

namespace Folian {

class CTableHypothesesFinderParams : public ITableHypothesesFinderParams {
public:
    /* Goes through the copy constructor, so a new field that copies by value is cloned without a
       change there. */
    Kst::CPtr<ITableHypothesesFinderParams> Clone() const override;

    bool GetSeparatorTablesOnly() const override { return separatorTablesOnly; }
    void SetSeparatorTablesOnly(bool value) override { separatorTablesOnly = value; }
    bool GetUseTextLayout() const override { return useTextLayout; }
    void SetUseTextLayout(bool value) override { useTextLayout = value; }
    bool GetSkipSeparatorGroups() const override { return skipSeparatorGroups; }
    void SetSkipSeparatorGroups(bool value) override { skipSeparatorGroups = value; }
    bool GetSkipTextColumns() const override { return skipTextColumns; }
    void SetSkipTextColumns(bool value) override { skipTextColumns = value; }
    bool GetSkipWhiteSeparators() const override { return skipWhiteSeparators; }
    void SetSkipWhiteSeparators(bool value) override { skipWhiteSeparators = value; }
    bool GetSkipWhiteRects() const override { return skipWhiteRects; }
    void SetSkipWhiteRects(bool value) override { skipWhiteRects = value; }
    bool GetSkipGradientSeparators() const override { return skipGradientSeparators; }
    void SetSkipGradientSeparators(bool value) override { skipGradientSeparators = value; }
    bool GetSkipInvertedZones() const override { return skipInvertedZones; }
    void SetSkipInvertedZones(bool value) override { skipInvertedZones = value; }
    /* Takes -1 or a count from 1 up; 0 does not pass. */
    void SetMinGroupSeparators(int count) override;
    int GetMinGroupSeparators() const override { return minGroupSeparators; }
    bool GetWhiteSeparatorsAlways() const override { return whiteSeparatorsAlways; }
    void SetWhiteSeparatorsAlways(bool value) override { whiteSeparatorsAlways = value; }

private:
    bool separatorTablesOnly = false;
    bool useTextLayout = false;
    bool skipSeparatorGroups = false;
    bool skipTextColumns = false;
    bool skipWhiteSeparators = false;
    bool skipWhiteRects = false;
    bool skipGradientSeparators = false;
    bool skipInvertedZones = false;
    bool whiteSeparatorsAlways = false;
    /* -1 lies outside the counts proper, so it must be told apart before the value is compared
       with a number of separators. */
    int minGroupSeparators = -1;
};

}
