/*
 * Holds the table parameters in two words: the yes-or-no values share flags, which has and set
 * work on, and disabledModels has one bit for each TTableStructureModel value. Both start at 0, so
 * a new object has its options off and no model disabled.
 */
#pragma once

#include <AnalysisParams.h>

namespace Folian {

class CTableAnalysisParams : public ITableAnalysisParams {
public:
    Kst::CPtr<ITableAnalysisParams> Clone() const override;
    bool IsEqual(const ITableAnalysisParams* other) const override;

    bool GetSingleLine() const override { return has(F_SingleLine); }
    void SetSingleLine(bool value) override { set(F_SingleLine, value); }
    bool GetSplitOnlyBySeparators() const override { return has(F_SplitOnlyBySeparators); }
    void SetSplitOnlyBySeparators(bool value) override { set(F_SplitOnlyBySeparators, value); }
    bool GetDetectCellsInversion() const override { return has(F_DetectCellsInversion); }
    void SetDetectCellsInversion(bool value) override { set(F_DetectCellsInversion, value); }
    bool GetDetectCellsOrientation() const override { return has(F_DetectCellsOrientation); }
    void SetDetectCellsOrientation(bool value) override { set(F_DetectCellsOrientation, value); }
    unsigned GetDisabledModels() const override { return disabledModels; }
    // Stored without a check; IsValidTableAnalysisParams is what refuses a set that contradicts
    // the single-line option.
    void SetDisabledModels(unsigned models) override { disabledModels = models; }

    void Serialize(Kst::CArchive& archive) override;

private:
    // Bits 4 to 6 stood for disabled models before version 4, and loadOldVersion moves them out of
    // flags.
    enum TFlag : unsigned { // the values stand in archives
        F_DetectCellsInversion = 1u << 0,
        F_DetectCellsOrientation = 1u << 1,
        F_SplitOnlyBySeparators = 1u << 2,
        F_SingleLine = 1u << 3
    };

    unsigned flags = 0;
    unsigned disabledModels = 0;

    bool has(TFlag flag) const { return (flags & flag) != 0; }
    // Changes one bit and keeps the rest: flags 9 with F_SingleLine, 8, set to false become 1.
    void set(TFlag flag, bool value) { flags = value ? flags | flag : flags & ~flag; }

    void loadOldVersion(Kst::CArchive& archive, int version);
};

}
