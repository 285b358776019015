#pragma once

#include <Rect.h>

// The settings of the module, in the sections below "Folian.Segmentation". They are read once.
namespace Folian {

enum TSettingSwitch { SS_Default = 0, SS_True = 1, SS_False = 2 };

// "Default" leaves the decision to the caller.
bool ApplySettingSwitch(int settingSwitch, bool callerValue);

// The value that counts when a caller's parameter object has `value`: a task option of the host goes before a setting,
// and a setting before the caller. Those of the page analysis:
bool GetEffectiveProhibitTableDetection(bool value);
bool GetEffectiveAggressiveTableDetection(bool value);
bool GetEffectiveProhibitPictureDetection(bool value);
bool GetEffectiveProhibitCheckmarkDetection(bool value);
bool GetEffectiveProhibitHiddenTextDetection(bool value);
bool GetEffectiveProhibitSeparatorDetection(bool value);
bool GetEffectiveProhibitSolidLayerDetection(bool value);
bool GetEffectiveExtractUncoveredXTextAfterAnalysis(bool value);
bool GetEffectiveExtractSealsAfterAnalysis(bool value);
bool GetEffectiveShouldFindHandwrittenTexts(bool value);
int GetEffectiveMixedDirectionTextMode(int value);
Kst::CSize GetEffectivePageSize(const Kst::CSize& value);
int GetEffectiveAnalysisMode(int value);

// Settings or options that contradict each other, or a negative number of threads, raise
// "ERR_FL__SEGMENTATION__INCOMPATIBLE_PARAM_VALUE".
int GetEffectiveSpeedQualityMode(int value);
int GetEffectiveAdditionalThreads(int value);

// Settings of the table analysis:
bool GetEffectiveSingleLine(bool value);
bool GetEffectiveSplitOnlyBySeparators(bool value);
bool GetEffectiveDetectCellsInversion(bool value);
bool GetEffectiveDetectCellsOrientation(bool value);

// Settings that no parameter object has:
bool GetAnalyzeOnlyHeaderSetting();
bool GetShouldEmulateTextColumnAnalysisSetting();
bool GetShouldAllowUnknownChartsSetting();
bool GetTraceReadingsSetting(); // tells developers which readings competed, and why one won

}
