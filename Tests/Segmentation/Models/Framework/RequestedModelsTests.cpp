/*
 * Checks which document models are tried on a page. GetRequestedModels() chooses them by
 * parameters, language and kind of page, GetAllowedModels() takes away those that need something
 * prohibited, and RestrictModelsByPage() adapts the set to the size and origin of the page. Sets
 * of models are bit masks, so the expected values are put together with GetModelsMask() and the
 * usual bit operations.
 */
#include "Models/Framework/DocumentModelGenerator.h"
#include "Models/Framework/RequestedModels.h"
#include "Module/DocumentModel.h"
#include "Support/PageMaker.h"
#include <AnalysisCallback.h>
#include <AnalysisParams.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>

using namespace Folian;

namespace {

// What an accurate analysis tries without any special setting. In the table below the models taken
// out here come back only through a language, a mode or a kind of page, and DM_TwoPagesModel not
// at all.
constexpr unsigned OrdinaryModels = AllModelsMask &
    ~GetModelsMask(DM_CjkModel, DM_RtlModel, DM_TwoPagesModel, DM_TextOnlyModel, DM_TextExtraction, DM_ID);
// Verifying signatures is all that SQM_Fast gives up against SQM_Accurate.
constexpr unsigned FastModels = OrdinaryModels & ~GetModelsMask(DM_SignatureVerificationModel);

class CListener : public IAnalysisCallback {
public:
    Kst::CArray<int> Codes;

    bool ShouldContinue(int) override { return true; }
    void Notify(int code, const Kst::CUnicodeString& text, Kst::IObject* object) override {
        // A notification of this kind consists of its code alone.
        EXPECT_TRUE(text.IsEmpty() && object == nullptr);
        Codes.Add(code);
    }
};

}

TEST(RequestedModels, ParametersAndLanguageDecide) {
    // Language kinds 8 and 5 add a model to the ordinary ones, and MDTM_CJKHorizontal takes the
    // one for 5 away again. The text extraction modes replace the whole set, to which a language
    // can still add DM_CjkModel. Page kind 4 leaves DM_ID alone, unless the info kind is 2, which
    // brings the ordinary models back.
    const struct {
        int LanguageKind, PageKind, InfoKind, AnalysisMode, SpeedQualityMode, MixedDirectionMode;
        unsigned Models;
    } cases[] = {
        {0, 0, 0, AM_Default, SQM_Fast, MDTM_General, FastModels},
        {0, 0, 0, AM_Default, SQM_Accurate, MDTM_General, OrdinaryModels},
        {8, 0, 0, AM_Default, SQM_Fast, MDTM_General, FastModels | GetModelsMask(DM_RtlModel)},
        {5, 0, 0, AM_Default, SQM_Fast, MDTM_General, FastModels | GetModelsMask(DM_CjkModel)},
        {5, 0, 0, AM_Default, SQM_Fast, MDTM_CJKHorizontal, FastModels},
        {0, 0, 0, AM_Default, SQM_Fast, MDTM_EuropeanBroadcastVerticalTexts, FastModels | GetModelsMask(DM_CjkModel)},
        {0, 0, 0, AM_TextExtraction, SQM_Accurate, MDTM_General, GetModelsMask(DM_TextOnlyModel)},
        {4, 0, 0, AM_NewTextExtraction, SQM_Fast, MDTM_CJKUniform, GetModelsMask(DM_TextExtraction, DM_CjkModel)},
        {0, 4, 0, AM_Default, SQM_Accurate, MDTM_General, GetModelsMask(DM_ID)},
        {0, 4, 2, AM_Default, SQM_Accurate, MDTM_General, OrdinaryModels},
        {6, 10, 0, AM_Default, SQM_Fast, MDTM_General, GetModelsMask(DM_TextOnlyModel, DM_CjkModel)},
        {0, 3, 0, AM_NewTextExtraction, SQM_Fast, MDTM_General, GetModelsMask(DM_TextExtraction)},
    };
    for (const auto& test : cases) {
        // A new maker for each row, so that no setting carries over. The info kind goes into the
        // page, while the page kind is handed to the call directly.
        Support::CPageMaker maker;
        maker.Description.LanguageKind = test.LanguageKind;
        maker.Options.InfoKind = test.InfoKind;
        const auto params = Kst::CreateObject<IPageAnalysisParams>(u"Folian.PageAnalysisParams");
        params->SetAnalysisMode(test.AnalysisMode);
        params->SetSpeedQualityMode(test.SpeedQualityMode);
        params->SetMixedDirectionTextMode(test.MixedDirectionMode);
        // The built page lives until the end of the whole expression, which covers the use of its
        // info. A failure prints the index of the row.
        EXPECT_EQ(
            CDocumentModelGenerator::GetRequestedModels(*maker.Build()->GetPageInfo(), *params, nullptr, test.PageKind),
            test.Models)
            << &test - cases;
    }
}

TEST(RequestedModels, ProhibitedObjectsTakeTheirModelsAway) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const auto params = Kst::CreateObject<IPageAnalysisParams>(u"Folian.PageAnalysisParams");
    const auto tableParams = Kst::CreateObject<ITableAnalysisParams>(u"Folian.TableAnalysisParams");
    // Captures by reference, so each call sees the parameters as they are at that moment. Only
    // models of FastModels can show up as missing.
    const auto getMissingModels = [&] {
        return FastModels & ~GetAllowedModels(*page->GetPageInfo(), *params, tableParams.Ptr(), 0);
    };
    EXPECT_EQ(getMissingModels(), 0u);
    tableParams->SetSplitOnlyBySeparators(true);
    EXPECT_EQ(getMissingModels(), GetModelsMask(DM_KeyValueModel, DM_TwinTablesModel));
    // Comes on top of the separators setting, which is still on, so the two models from before are
    // expected again.
    params->SetProhibitTableDetection(true);
    EXPECT_EQ(getMissingModels(), GetModelsMask(DM_KeyValueModel, DM_TwinTablesModel, DM_VexlorPageModel));
    // Both settings are taken back before the next one, so that the shadow model is the only one
    // missing.
    params->SetProhibitTableDetection(false);
    tableParams->SetSplitOnlyBySeparators(false);
    params->SetProhibitShadowModel(true);
    EXPECT_EQ(getMissingModels(), GetModelsMask(DM_ShadowModel));
}

TEST(RequestedModels, OversizedPagesKeepTheFastModels) {
    constexpr int Resolution = 20;
    // What stays of a full request even on an oversized page.
    constexpr unsigned AllTextModels =
        GetModelsMask(DM_TwoPagesModel, DM_TextOnlyModel, DM_CjkModel, DM_RtlModel, DM_TextExtraction);
    const struct {
        int Width;
        int AnalysisMode;
        unsigned Requested, Left;
    } cases[] = {
        {1409, AM_Default, AllModelsMask, AllModelsMask}, // 70.45 inches
        {1410, AM_Default, AllModelsMask, AllTextModels | GetModelsMask(DM_EmergencyModel)},
        {1410, AM_NewTextExtraction, AllModelsMask, AllTextModels},
        {1410, AM_TextExtraction, GetModelsMask(DM_ID), GetModelsMask(DM_TextOnlyModel)},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(test.Width, 100, Resolution).Build();
        const Kst::CPtr<CListener> listener = new CListener;
        EXPECT_EQ(RestrictModelsByPage(test.Requested, *page, test.AnalysisMode, listener.Ptr()), test.Left);
        // The listener hears once that models were taken away, however many they are, and nothing
        // if the set stays whole.
        EXPECT_EQ(listener->Codes.Size(), test.Left == AllModelsMask ? 0 : 1);
        for (const int code : listener->Codes)
            EXPECT_EQ(code, 20);
    }
}

TEST(RequestedModels, SyntheticPagesHaveNoShadows) {
    Support::CPageMaker maker;
    maker.Options.IsSynthetic = true;
    // No listener is passed here, which the function has to bear.
    EXPECT_EQ(RestrictModelsByPage(AllModelsMask, *maker.Build(), AM_Default, nullptr),
        AllModelsMask & ~GetModelsMask(DM_ShadowModel));
}
