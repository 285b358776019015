#pragma once

#include <Object.h>

namespace Folian {

// Where table hypotheses are looked for. Created as "Folian.TableHypothesesFinderParamsClass" with every switch off and
// no limit. It cannot be kept in archives.
class ITableHypothesesFinderParams : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<ITableHypothesesFinderParams> Clone() const = 0;

    // Only groups of drawn separators make hypotheses.
    virtual bool GetSeparatorTablesOnly() const = 0;
    virtual void SetSeparatorTablesOnly(bool value) = 0;
    virtual bool GetUseTextLayout() const = 0;
    virtual void SetUseTextLayout(bool value) = 0;
    virtual bool GetSkipSeparatorGroups() const = 0;
    virtual void SetSkipSeparatorGroups(bool value) = 0;
    virtual bool GetSkipTextColumns() const = 0;
    virtual void SetSkipTextColumns(bool value) = 0;
    virtual bool GetSkipWhiteSeparators() const = 0;
    virtual void SetSkipWhiteSeparators(bool value) = 0;
    virtual bool GetSkipWhiteRects() const = 0;
    virtual void SetSkipWhiteRects(bool value) = 0;
    virtual bool GetSkipGradientSeparators() const = 0;
    virtual void SetSkipGradientSeparators(bool value) = 0;
    virtual bool GetSkipInvertedZones() const = 0;
    virtual void SetSkipInvertedZones(bool value) = 0;

    // The smallest group of separators that makes a hypothesis. -1: no limit; 0 and below -1 are internal errors.
    virtual void SetMinGroupSeparators(int count) = 0;
    virtual int GetMinGroupSeparators() const = 0;

    // White separators count even when the text layout is not used.
    virtual bool GetWhiteSeparatorsAlways() const = 0;
    virtual void SetWhiteSeparatorsAlways(bool value) = 0;
};

}
