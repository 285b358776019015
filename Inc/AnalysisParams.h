#pragma once

#include <Enum.h>
#include <Object.h>
#include <Rect.h>

// What a host can tell the page-layout analysis. The parameter objects are created by name, "Folian.PageAnalysisParams"
// and "Folian.TableAnalysisParams", or by the segmentation object; they can be kept in archives.
namespace Folian {

enum TAnalysisMode { AM_Default = 0, AM_TextExtraction = 3, AM_NewTextExtraction = 5 };
enum TSpeedQualityMode { SQM_Fast = 0, SQM_Accurate = 1 };
enum TMixedDirectionTextMode {
    MDTM_Unknown = -1,
    MDTM_General = 0,
    MDTM_CJKUniform = 1,
    MDTM_CJKHorizontal = 2,
    MDTM_EuropeanBroadcastVerticalTexts = 3
};

// The names of the modes in settings and task options: "Default", "Fast", "General" and so on.
const Kst::CEnum<int>& GetAnalysisModeNames();
const Kst::CEnum<int>& GetSpeedQualityModeNames();
const Kst::CEnum<int>& GetMixedDirectionTextModeNames();

class IPageAnalysisParams : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<IPageAnalysisParams> Clone() const = 0;
    // Compares what is looked for and the page size, but no modes and no threads.
    virtual bool IsEqual(const Kst::IObject* other) const = 0;

    virtual bool GetProhibitTableDetection() const = 0;
    virtual void SetProhibitTableDetection(bool value) = 0;
    virtual bool GetAggressiveTableDetection() const = 0;
    virtual void SetAggressiveTableDetection(bool value) = 0;
    virtual bool GetProhibitPictureDetection() const = 0;
    virtual void SetProhibitPictureDetection(bool value) = 0;
    virtual bool GetProhibitCheckmarkDetection() const = 0;
    virtual void SetProhibitCheckmarkDetection(bool value) = 0;
    virtual bool GetProhibitHiddenTextDetection() const = 0;
    virtual void SetProhibitHiddenTextDetection(bool value) = 0;
    virtual bool GetProhibitSeparatorDetection() const = 0;
    virtual void SetProhibitSeparatorDetection(bool value) = 0;
    virtual bool GetProhibitSolidLayerDetection() const = 0;
    virtual void SetProhibitSolidLayerDetection(bool value) = 0;
    virtual bool GetProhibitTwoPagesModel() const = 0; // at first the only flag that is set
    virtual void SetProhibitTwoPagesModel(bool value) = 0;
    virtual bool GetProhibitShadowModel() const = 0;
    virtual void SetProhibitShadowModel(bool value) = 0;

    virtual int GetMixedDirectionTextMode() const = 0; // TMixedDirectionTextMode
    virtual void SetMixedDirectionTextMode(int mode) = 0;

    // The analysis answers an empty layout.
    virtual bool GetProhibitLayoutAnalysis() const = 0;
    virtual void SetProhibitLayoutAnalysis(bool value) = 0;
    virtual bool GetReservedModelFlag() const = 0; // kept for hosts, without effect
    virtual void SetReservedModelFlag(bool value) = 0;

    virtual const Kst::CSize& GetPageSize() const = 0; // (0, 0): unknown
    virtual void SetPageSize(const Kst::CSize& size) = 0;

    virtual bool GetShouldFindHandwrittenTexts() const = 0;
    virtual void SetShouldFindHandwrittenTexts(bool value) = 0;
    virtual bool GetExtractUncoveredXTextAfterAnalysis() const = 0;
    virtual void SetExtractUncoveredXTextAfterAnalysis(bool value) = 0;

    // The codes 2 and 4 of older hosts mean the default mode, fast and accurate. 1 and other codes are internal errors.
    virtual int GetAnalysisMode() const = 0; // TAnalysisMode
    virtual void SetAnalysisMode(int mode) = 0;
    virtual int GetSpeedQualityMode() const = 0; // TSpeedQualityMode
    virtual void SetSpeedQualityMode(int mode) = 0; // above 1: internal error

    virtual bool GetExtractSealsAfterAnalysis() const = 0;
    virtual void SetExtractSealsAfterAnalysis(bool value) = 0;

    virtual int GetAdditionalThreads() const = 0; // of the host, at first 1
    virtual void SetAdditionalThreads(int count) = 0;
};

class ITableAnalysisParams : public virtual Kst::IObject {
public:
    virtual Kst::CPtr<ITableAnalysisParams> Clone() const = 0;
    virtual bool IsEqual(const ITableAnalysisParams* other) const = 0; // null: internal error; another class: false

    virtual bool GetSingleLine() const = 0;
    virtual void SetSingleLine(bool value) = 0;
    virtual bool GetSplitOnlyBySeparators() const = 0;
    virtual void SetSplitOnlyBySeparators(bool value) = 0;
    virtual bool GetDetectCellsInversion() const = 0;
    virtual void SetDetectCellsInversion(bool value) = 0;
    virtual bool GetDetectCellsOrientation() const = 0;
    virtual void SetDetectCellsOrientation(bool value) = 0;

    virtual unsigned GetDisabledModels() const = 0; // set of TTableStructureModel
    virtual void SetDisabledModels(unsigned models) = 0;
};

}
