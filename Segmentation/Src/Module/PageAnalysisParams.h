#pragma once

#include <AnalysisParams.h>

namespace Folian {

class CPageAnalysisParams : public IPageAnalysisParams {
public:
    Kst::CPtr<IPageAnalysisParams> Clone() const override;
    bool IsEqual(const Kst::IObject* other) const override;

    bool GetProhibitTableDetection() const override { return has(F_ProhibitTableDetection); }
    void SetProhibitTableDetection(bool value) override { set(F_ProhibitTableDetection, value); }
    bool GetAggressiveTableDetection() const override { return has(F_AggressiveTableDetection); }
    void SetAggressiveTableDetection(bool value) override { set(F_AggressiveTableDetection, value); }
    bool GetProhibitPictureDetection() const override { return has(F_ProhibitPictureDetection); }
    void SetProhibitPictureDetection(bool value) override { set(F_ProhibitPictureDetection, value); }
    bool GetProhibitCheckmarkDetection() const override { return has(F_ProhibitCheckmarkDetection); }
    void SetProhibitCheckmarkDetection(bool value) override { set(F_ProhibitCheckmarkDetection, value); }
    bool GetProhibitHiddenTextDetection() const override { return has(F_ProhibitHiddenTextDetection); }
    void SetProhibitHiddenTextDetection(bool value) override { set(F_ProhibitHiddenTextDetection, value); }
    bool GetProhibitSeparatorDetection() const override { return has(F_ProhibitSeparatorDetection); }
    void SetProhibitSeparatorDetection(bool value) override { set(F_ProhibitSeparatorDetection, value); }
    bool GetProhibitSolidLayerDetection() const override { return has(F_ProhibitSolidLayerDetection); }
    void SetProhibitSolidLayerDetection(bool value) override { set(F_ProhibitSolidLayerDetection, value); }
    bool GetProhibitTwoPagesModel() const override { return has(MF_ProhibitTwoPagesModel); }
    void SetProhibitTwoPagesModel(bool value) override { set(MF_ProhibitTwoPagesModel, value); }
    bool GetProhibitShadowModel() const override { return has(MF_ProhibitShadowModel); }
    void SetProhibitShadowModel(bool value) override { set(MF_ProhibitShadowModel, value); }
    int GetMixedDirectionTextMode() const override { return mixedDirectionTextMode; }
    void SetMixedDirectionTextMode(int mode) override { mixedDirectionTextMode = mode; }
    bool GetProhibitLayoutAnalysis() const override { return has(F_ProhibitLayoutAnalysis); }
    void SetProhibitLayoutAnalysis(bool value) override { set(F_ProhibitLayoutAnalysis, value); }
    bool GetReservedModelFlag() const override { return has(MF_Reserved); }
    void SetReservedModelFlag(bool value) override { set(MF_Reserved, value); }
    const Kst::CSize& GetPageSize() const override { return pageSize; }
    void SetPageSize(const Kst::CSize& size) override { pageSize = size; }
    bool GetShouldFindHandwrittenTexts() const override { return has(F_ShouldFindHandwrittenTexts); }
    void SetShouldFindHandwrittenTexts(bool value) override { set(F_ShouldFindHandwrittenTexts, value); }
    bool GetExtractUncoveredXTextAfterAnalysis() const override { return has(F_ExtractUncoveredXText); }
    void SetExtractUncoveredXTextAfterAnalysis(bool value) override { set(F_ExtractUncoveredXText, value); }
    int GetAnalysisMode() const override { return analysisMode; }
    void SetAnalysisMode(int mode) override;
    int GetSpeedQualityMode() const override { return speedQualityMode; }
    void SetSpeedQualityMode(int mode) override;
    bool GetExtractSealsAfterAnalysis() const override { return has(F_ExtractSeals); }
    void SetExtractSealsAfterAnalysis(bool value) override { set(F_ExtractSeals, value); }
    int GetAdditionalThreads() const override { return additionalThreads; }
    void SetAdditionalThreads(int count) override { additionalThreads = count; }

    // Parameters that no session would take cannot be stored: internal error.
    void Serialize(Kst::CArchive& archive) override;

private:
    // The values of both sets stand in archives.
    enum TFlag : unsigned {
        F_ProhibitTableDetection = 1u << 0,
        F_ProhibitPictureDetection = 1u << 1,
        F_ProhibitHiddenTextDetection = 1u << 2,
        F_ProhibitSeparatorDetection = 1u << 3,
        F_ProhibitSolidLayerDetection = 1u << 4,
        F_AggressiveTableDetection = 1u << 7,
        F_ProhibitLayoutAnalysis = 1u << 8,
        F_ExtractUncoveredXText = 1u << 11,
        F_ShouldFindHandwrittenTexts = 1u << 13,
        F_ExtractSeals = 1u << 14,
        F_ProhibitCheckmarkDetection = 1u << 15
    };
    enum TModelFlag : unsigned {
        // Archives of the versions 0 to 2 keep the analysis mode here.
        MF_OldTextExtraction = 1u << 0,
        MF_OldFast = 1u << 4,
        MF_OldTextExtraction2 = 1u << 5,
        MF_ProhibitTwoPagesModel = 1u << 2,
        MF_ProhibitShadowModel = 1u << 3,
        MF_Reserved = 1u << 7
    };

    unsigned flags = 0;
    unsigned modelFlags = MF_ProhibitTwoPagesModel;
    int mixedDirectionTextMode = MDTM_General;
    int analysisMode = AM_Default;
    Kst::CSize pageSize;
    int speedQualityMode = SQM_Fast;
    int additionalThreads = 1;

    bool has(TFlag flag) const { return (flags & flag) != 0; }
    bool has(TModelFlag flag) const { return (modelFlags & flag) != 0; }
    void set(TFlag flag, bool value) { flags = value ? flags | flag : flags & ~flag; }
    void set(TModelFlag flag, bool value) { modelFlags = value ? modelFlags | flag : modelFlags & ~flag; }

    void store(Kst::CArchive& archive) const;
    void load(Kst::CArchive& archive);
    void setOldAnalysisMode();
};

}
