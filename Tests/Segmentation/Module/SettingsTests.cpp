#include "Module/ModuleRegistry.h"
#include "Module/Settings.h"
#include "Module/TableStructureModel.h"
#include "Segmentation/Module/TaskHost.h"
#include "Support/Exceptions.h"
#include <AnalysisParams.h>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

class SettingsTest : public testing::Test {
protected:
    void SetUp() override { Kst::ClearSetups(); }
    void TearDown() override { Kst::ClearSetups(); }

    static void set(const char16_t* section, const char16_t* key, const char16_t* value) {
        Kst::CSetupBase(Kst::CUnicodeString(u"Folian.Segmentation\\") + section, key).SetString(value);
        Kst::ResetCachedSetups();
    }
    static void setPage(const char16_t* key, const char16_t* value) { set(u"PageAnalysisParams", key, value); }
};

}

TEST_F(SettingsTest, SwitchesDecideOrLeaveItToTheCaller) {
    const struct {
        const char16_t* Section;
        const char16_t* Key;
        bool (*Get)(bool value);
    } switches[] = {
        {u"PageAnalysisParams", u"ProhibitTableDetection", GetEffectiveProhibitTableDetection},
        {u"PageAnalysisParams", u"AggressiveTableDetection", GetEffectiveAggressiveTableDetection},
        {u"PageAnalysisParams", u"ProhibitPictureDetection", GetEffectiveProhibitPictureDetection},
        {u"PageAnalysisParams", u"ProhibitCheckmarkDetection", GetEffectiveProhibitCheckmarkDetection},
        {u"PageAnalysisParams", u"ProhibitHiddenTextDetection", GetEffectiveProhibitHiddenTextDetection},
        {u"PageAnalysisParams", u"ProhibitSeparatorDetection", GetEffectiveProhibitSeparatorDetection},
        {u"PageAnalysisParams", u"ProhibitSolidLayerDetection", GetEffectiveProhibitSolidLayerDetection},
        {u"PageAnalysisParams", u"ExtractUncoveredXTextAfterAnalysis", GetEffectiveExtractUncoveredXTextAfterAnalysis},
        {u"PageAnalysisParams", u"ExtractSealsAfterAnalysis", GetEffectiveExtractSealsAfterAnalysis},
        {u"PageAnalysisParams", u"ShouldFindHandwrittenTexts", GetEffectiveShouldFindHandwrittenTexts},
        {u"TableAnalysisParams", u"SingleLine", GetEffectiveSingleLine},
        {u"TableAnalysisParams", u"SplitOnlyBySeparators", GetEffectiveSplitOnlyBySeparators},
        {u"TableAnalysisParams", u"DetectCellsInversion", GetEffectiveDetectCellsInversion},
        {u"TableAnalysisParams", u"DetectCellsOrientation", GetEffectiveDetectCellsOrientation},
    };
    for (const auto& item : switches) {
        EXPECT_TRUE(item.Get(true));
        EXPECT_FALSE(item.Get(false));
        set(item.Section, item.Key, u"False");
        EXPECT_FALSE(item.Get(true));
        set(item.Section, item.Key, u"True");
        EXPECT_TRUE(item.Get(false));
        set(item.Section, item.Key, u"Perhaps");
        EXPECT_FALSE(item.Get(false));
    }
}

TEST_F(SettingsTest, Modes) {
    EXPECT_EQ(GetEffectiveAnalysisMode(AM_NewTextExtraction), AM_NewTextExtraction);
    setPage(u"AnalysisMode", u"TextExtraction");
    EXPECT_EQ(GetEffectiveAnalysisMode(AM_NewTextExtraction), AM_TextExtraction);
    setPage(u"AnalysisMode", u"Default");
    EXPECT_EQ(GetEffectiveAnalysisMode(AM_NewTextExtraction), AM_NewTextExtraction);

    EXPECT_EQ(GetEffectiveMixedDirectionTextMode(MDTM_CJKUniform), MDTM_CJKUniform);
    setPage(u"MixedDirectionTextMode", u"General");
    EXPECT_EQ(GetEffectiveMixedDirectionTextMode(MDTM_CJKUniform), MDTM_General);

    setPage(u"SpeedQualityMode", u"Fast");
    EXPECT_EQ(GetEffectiveSpeedQualityMode(SQM_Accurate), SQM_Accurate);
    setPage(u"DefaultSpeedQualityModeUsed", u"false");
    EXPECT_EQ(GetEffectiveSpeedQualityMode(SQM_Accurate), SQM_Fast);
}

TEST_F(SettingsTest, PageSizeAndThreads) {
    EXPECT_EQ(GetEffectivePageSize({3, 4}).Height, 4);
    setPage(u"pageSizeY", u"9");
    setPage(u"replacePageSizeSettings", u"true");
    EXPECT_EQ(GetEffectivePageSize({3, 4}).Width, 0);
    EXPECT_EQ(GetEffectivePageSize({3, 4}).Height, 9);

    setPage(u"AdditionalThreads", u"-1");
    EXPECT_EQ(GetEffectiveAdditionalThreads(3), 3);
    setPage(u"SetAdditionalThreads", u"true");
    const auto error = Support::Catch<Kst::CCheckException>([] { GetEffectiveAdditionalThreads(3); });
    ASSERT_NE(error, nullptr);
    EXPECT_EQ(error->GetMessageId(), u"ERR_FL__SEGMENTATION__INCOMPATIBLE_PARAM_VALUE");
    EXPECT_EQ(error->GetParam(0), u"AdditionalThreads");
    EXPECT_EQ(error->GetParam(1), u"-1");
    setPage(u"AdditionalThreads", u"");
    EXPECT_EQ(GetEffectiveAdditionalThreads(3), 0);
}

TEST_F(SettingsTest, TaskOptionsGoBeforeSettings) {
    Kst::SetTraceFunction([](const Kst::CUnicodeString&) {});
    setPage(u"AnalysisMode", u"NewTextExtraction");
    setPage(u"SetAdditionalThreads", u"true");
    {
        const CTaskProcessorHost host(u"Tq.TaskProcessorHost",
            {{u"AnalysisMode", u"textextraction"}, {u"FL.AdditionalThreads", u"-1"},
                {u"ShouldFindHandwrittenTexts", u"true"}, {u"ShouldAllowUnknownCharts", u"true"},
                {u"TableAnalysisMode", u"Accurate"}, {u"MixedDirectionTextMode", u"CJKHorizontal"}});
        EXPECT_EQ(GetEffectiveAnalysisMode(AM_Default), AM_TextExtraction);
        EXPECT_EQ(GetEffectiveAdditionalThreads(3), 3);
        EXPECT_TRUE(GetEffectiveShouldFindHandwrittenTexts(false));
        EXPECT_TRUE(GetShouldAllowUnknownChartsSetting());
        EXPECT_EQ(GetEffectiveSpeedQualityMode(SQM_Fast), SQM_Accurate);
        EXPECT_EQ(GetEffectiveMixedDirectionTextMode(MDTM_General), MDTM_CJKHorizontal);
    }
    {
        const CTaskProcessorHost host(
            u"Tq.TaskProcessorHost", {{u"TableAnalysisMode", u"Accurate"}, {u"SpeedQualityMode", u"Fast"}});
        const auto error = Support::Catch<Kst::CCheckException>([] { GetEffectiveSpeedQualityMode(SQM_Fast); });
        ASSERT_NE(error, nullptr);
        EXPECT_EQ(error->GetParam(0), u"TableAnalysisMode");
        EXPECT_EQ(error->GetParam(1), u"Accurate");
    }
    Kst::SetTraceFunction(nullptr);
}

TEST_F(SettingsTest, ModelSwitches) {
    for (int model = 0; model < DocumentModelsCount; model++)
        EXPECT_FALSE(IsDocumentModelDisabled(static_cast<TDocumentModel>(model)));
    EXPECT_EQ(GetDisabledTableStructureModels(), 0u);

    set(u"DocumentModelGenerator", u"ShadowModel", u"True");
    set(u"DocumentModelGenerator", u"ID", u"False");
    set(u"DocumentModelGenerator", u"TextExtraction", u"True");
    set(u"TableAnalyzer", u"KeyValueTableModel", u"True");
    EXPECT_TRUE(IsDocumentModelDisabled(DM_ShadowModel));
    EXPECT_FALSE(IsDocumentModelDisabled(DM_ID));
    EXPECT_FALSE(IsDocumentModelDisabled(DM_TextExtraction));
    EXPECT_TRUE(IsDocumentModelDisabled(DM_KeyValueModel));
    EXPECT_EQ(GetDisabledTableStructureModels(), 1u << TSM_KeyValueTableModel);

    FinalizeModule();
    EXPECT_FALSE(IsDocumentModelDisabled(DM_ShadowModel));
    InitializeModule();
    EXPECT_TRUE(IsDocumentModelDisabled(DM_ShadowModel));
}
