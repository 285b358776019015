/*
 * Works out the value that counts for each analysis parameter from a setting, in some cases a task
 * option, and the caller's value. Switches go through CSwitchSetup to ApplySettingSwitch. Numbers
 * and modes need another way to say "not set": either a marker value such as MDTM_Unknown, or a
 * separate boolean setting that turns them on. Where FindTaskOption is asked first, the matching
 * CTaskOption is read only if the host's task processor reports the name, so the name in the call
 * and the name in the object must stay the same.
 */
#include "Module/Settings.h"

#include "Module/TaskOptions.h"
#include <AnalysisParams.h>
#include <Setup.h>

namespace Folian {

namespace {

const Kst::CMessage ERR_FL__SEGMENTATION__INCOMPATIBLE_PARAM_VALUE(u"ERR_FL__SEGMENTATION__INCOMPATIBLE_PARAM_VALUE");

constexpr char16_t pageSection[] = u"Folian.Segmentation\\PageAnalysisParams";
constexpr char16_t tableSection[] = u"Folian.Segmentation\\TableAnalysisParams";
constexpr char16_t columnsSection[] = u"Folian.Segmentation\\TextColumnAnalysis";

const Kst::CEnum<int> switchNames = {{SS_Default, u"Default"}, {SS_True, u"True"}, {SS_False, u"False"}};

// A boolean setting with a third state. It starts from SS_Default, so a switch that nobody has set
// lets the caller's value through unchanged.
class CSwitchSetup {
public:
    CSwitchSetup(const char16_t* section, const char16_t* key) : setup(section, key, SS_Default, switchNames) {}
    bool Apply(bool callerValue) const { return ApplySettingSwitch(setup.GetValue(), callerValue); }

private:
    const Kst::CCacheSetupEnum setup;
};

const CSwitchSetup prohibitTableDetection(pageSection, u"ProhibitTableDetection");
const CSwitchSetup aggressiveTableDetection(pageSection, u"AggressiveTableDetection");
const CSwitchSetup prohibitPictureDetection(pageSection, u"ProhibitPictureDetection");
const CSwitchSetup prohibitCheckmarkDetection(pageSection, u"ProhibitCheckmarkDetection");
const CSwitchSetup prohibitHiddenTextDetection(pageSection, u"ProhibitHiddenTextDetection");
const CSwitchSetup prohibitSeparatorDetection(pageSection, u"ProhibitSeparatorDetection");
const CSwitchSetup prohibitSolidLayerDetection(pageSection, u"ProhibitSolidLayerDetection");
const CSwitchSetup extractUncoveredXText(pageSection, u"ExtractUncoveredXTextAfterAnalysis");
const CSwitchSetup extractSeals(pageSection, u"ExtractSealsAfterAnalysis");
const CSwitchSetup shouldFindHandwrittenTexts(pageSection, u"ShouldFindHandwrittenTexts");
const CSwitchSetup singleLine(tableSection, u"SingleLine");
const CSwitchSetup splitOnlyBySeparators(tableSection, u"SplitOnlyBySeparators");
const CSwitchSetup detectCellsInversion(tableSection, u"DetectCellsInversion");
const CSwitchSetup detectCellsOrientation(tableSection, u"DetectCellsOrientation");

// MDTM_Unknown doubles as "not set" and makes GetEffectiveMixedDirectionTextMode go on to the
// caller's value.
const Kst::CCacheSetupEnum mixedDirectionTextMode(
    pageSection, u"MixedDirectionTextMode", MDTM_Unknown, GetMixedDirectionTextModeNames());
const Kst::CCacheSetupEnum analysisMode(pageSection, u"AnalysisMode", AM_Default, GetAnalysisModeNames());
// SQM_Fast is not treated as a marker for "not set", so defaultSpeedQualityModeUsed decides
// whether this setting counts. While that one is true, its default, the mode given here has no
// effect.
const Kst::CCacheSetupEnum speedQualityMode(pageSection, u"SpeedQualityMode", SQM_Fast, GetSpeedQualityModeNames());
const Kst::CCacheSetup<bool> defaultSpeedQualityModeUsed(pageSection, u"DefaultSpeedQualityModeUsed", true);
// pageSizeX and pageSizeY are read only while this is true.
const Kst::CCacheSetup<bool> replacePageSizeSettings(pageSection, u"replacePageSizeSettings", false);
const Kst::CCacheSetup<int> pageSizeX(pageSection, u"pageSizeX", 0);
const Kst::CCacheSetup<int> pageSizeY(pageSection, u"pageSizeY", 0);
// While this is false, the number in additionalThreads is neither used nor checked.
const Kst::CCacheSetup<bool> setAdditionalThreads(pageSection, u"SetAdditionalThreads", false);
const Kst::CCacheSetup<int> additionalThreads(pageSection, u"AdditionalThreads", 0);

const Kst::CCacheSetup<bool> analyzeOnlyHeader(
    u"Folian.Segmentation\\TableHeaderAnalyzer", u"AnalyzeOnlyHeader", false);
const Kst::CCacheSetup<bool> shouldEmulateTextColumnAnalysis(columnsSection, u"ShouldEmulateTextColumnAnalysis", false);
const Kst::CCacheSetup<bool> shouldAllowUnknownCharts(columnsSection, u"ShouldAllowUnknownCharts", false);
const Kst::CCacheSetup<bool> traceReadings(u"Folian.Segmentation\\Trace", u"Readings", false);

// Zero is a number of threads that may override the caller's, so the marker for "no number" has to
// lie outside the valid range.
constexpr int UnsetThreads = -1;
const CTaskOption<int> additionalThreadsOption(u"FL.AdditionalThreads", UnsetThreads);
const CTaskOption<int> analysisModeOption(u"AnalysisMode", AM_Default, &GetAnalysisModeNames());
const CTaskOption<int> mixedDirectionTextModeOption(
    u"MixedDirectionTextMode", MDTM_Unknown, &GetMixedDirectionTextModeNames());
const CTaskOption<int> speedQualityModeOption(u"SpeedQualityMode", SQM_Fast, &GetSpeedQualityModeNames());
const CTaskOption<int> tableAnalysisModeOption(u"TableAnalysisMode", SQM_Fast, &GetSpeedQualityModeNames());
const CTaskOption<bool> shouldAllowUnknownChartsOption(u"ShouldAllowUnknownCharts", false);
const CTaskOption<bool> shouldFindHandwrittenTextsOption(u"ShouldFindHandwrittenTexts", false);

}

// SS_True and SS_False win over either value of the caller: with callerValue true, SS_False gives
// false and SS_Default gives true. A number outside 0 to 2 fails the check; without it, such a
// number would count as false.
bool ApplySettingSwitch(int settingSwitch, bool callerValue) {
    Kst::Check(settingSwitch >= SS_Default && settingSwitch <= SS_False);
    return settingSwitch == SS_Default ? callerValue : settingSwitch == SS_True;
}

bool GetEffectiveProhibitTableDetection(bool value) {
    return prohibitTableDetection.Apply(value);
}
bool GetEffectiveAggressiveTableDetection(bool value) {
    return aggressiveTableDetection.Apply(value);
}
bool GetEffectiveProhibitPictureDetection(bool value) {
    return prohibitPictureDetection.Apply(value);
}
bool GetEffectiveProhibitCheckmarkDetection(bool value) {
    return prohibitCheckmarkDetection.Apply(value);
}
bool GetEffectiveProhibitHiddenTextDetection(bool value) {
    return prohibitHiddenTextDetection.Apply(value);
}
bool GetEffectiveProhibitSeparatorDetection(bool value) {
    return prohibitSeparatorDetection.Apply(value);
}
bool GetEffectiveProhibitSolidLayerDetection(bool value) {
    return prohibitSolidLayerDetection.Apply(value);
}
bool GetEffectiveExtractUncoveredXTextAfterAnalysis(bool value) {
    return extractUncoveredXText.Apply(value);
}
bool GetEffectiveExtractSealsAfterAnalysis(bool value) {
    return extractSeals.Apply(value);
}

// A reported option wins even when it is false, because its presence is tested apart from its
// value. With the option at false and the setting at SS_True, the result is false.
bool GetEffectiveShouldFindHandwrittenTexts(bool value) {
    if (FindTaskOption(u"ShouldFindHandwrittenTexts"))
        return shouldFindHandwrittenTextsOption.GetValue();
    return shouldFindHandwrittenTexts.Apply(value);
}

// Unlike other options, this one also counts when no task processor reports it.
int GetEffectiveMixedDirectionTextMode(int value) {
    // No FindTaskOption here: an option without a text gives its default, MDTM_Unknown, and so
    // falls through to the setting. An option set to MDTM_Unknown does the same.
    const int option = mixedDirectionTextModeOption.GetValue();
    if (option != MDTM_Unknown)
        return option;
    const int setting = mixedDirectionTextMode.GetValue();
    return setting != MDTM_Unknown ? setting : value;
}

Kst::CSize GetEffectivePageSize(const Kst::CSize& value) {
    // Both sides are replaced together. With the replacement on, pageSizeX at 2000 and pageSizeY
    // left at 0, the result is 2000 by 0, whatever height the caller gave.
    return replacePageSizeSettings.GetValue() ? Kst::CSize{pageSizeX.GetValue(), pageSizeY.GetValue()} : value;
}

int GetEffectiveAnalysisMode(int value) {
    // A reported option hides the setting even if it is AM_Default; the caller's value then
    // counts, not the setting.
    const int mode = FindTaskOption(u"AnalysisMode") ? analysisModeOption.GetValue() : analysisMode.GetValue();
    return mode == AM_Default ? value : mode;
}

// "TableAnalysisMode" is the older name of the option.
int GetEffectiveSpeedQualityMode(int value) {
    const bool hasOldOption = FindTaskOption(u"TableAnalysisMode");
    const bool hasOption = FindTaskOption(u"SpeedQualityMode");
    // Both names may be given if they stand for the same mode; otherwise the call fails instead of
    // choosing one. The values are compared only when both are reported, since an option that is
    // absent may hold its default, SQM_Fast, and look like a contradiction.
    if (hasOldOption && hasOption && tableAnalysisModeOption.GetValue() != speedQualityModeOption.GetValue()) {
        Kst::GenerateCheck(ERR_FL__SEGMENTATION__INCOMPATIBLE_PARAM_VALUE, u"TableAnalysisMode",
            GetSpeedQualityModeNames().GetName(tableAnalysisModeOption.GetValue()));
    }
    // If both options are present they are equal by now, so the order of these two tests does not
    // change the result.
    if (hasOption)
        return speedQualityModeOption.GetValue();
    if (hasOldOption)
        return tableAnalysisModeOption.GetValue();
    // Reached only when neither option is reported.
    return defaultSpeedQualityModeUsed.GetValue() ? value : speedQualityMode.GetValue();
}

// Goes from the weaker source to the stronger one, each replacing the count before it, and takes
// the caller's value only if no source gave a number. With the setting on at 2 and the option at 4
// the result is 4; with the setting on at 0 and no option it is 0, not the caller's value.
int GetEffectiveAdditionalThreads(int value) {
    int count = UnsetThreads;
    if (setAdditionalThreads.GetValue()) {
        count = additionalThreads.GetValue();
        // Tested before the option is looked at, so a negative setting raises the error even when
        // an option would replace it. This also keeps a setting of -1 from passing as
        // UnsetThreads.
        if (count < 0) {
            Kst::GenerateCheck(
                ERR_FL__SEGMENTATION__INCOMPATIBLE_PARAM_VALUE, u"AdditionalThreads", Kst::UnicodeStr(count));
        }
    }
    if (FindTaskOption(u"FL.AdditionalThreads"))
        count = additionalThreadsOption.GetValue();
    return count != UnsetThreads ? count : value;
}

bool GetEffectiveSingleLine(bool value) {
    return singleLine.Apply(value);
}
bool GetEffectiveSplitOnlyBySeparators(bool value) {
    return splitOnlyBySeparators.Apply(value);
}
bool GetEffectiveDetectCellsInversion(bool value) {
    return detectCellsInversion.Apply(value);
}
bool GetEffectiveDetectCellsOrientation(bool value) {
    return detectCellsOrientation.Apply(value);
}

bool GetAnalyzeOnlyHeaderSetting() {
    return analyzeOnlyHeader.GetValue();
}
bool GetShouldEmulateTextColumnAnalysisSetting() {
    return shouldEmulateTextColumnAnalysis.GetValue();
}
bool GetShouldAllowUnknownChartsSetting() {
    // There is no caller's value to fall back on: the setting decides alone unless the option is
    // reported, and then even a reported false beats a setting of true.
    return FindTaskOption(u"ShouldAllowUnknownCharts") ? shouldAllowUnknownChartsOption.GetValue()
                                                       : shouldAllowUnknownCharts.GetValue();
}

bool GetTraceReadingsSetting() {
    return traceReadings.GetValue();
}

}
