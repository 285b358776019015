/*
 * Checks what the analysis context derives from its settings. Analysis parameters are turned into
 * a word of flags, and flags in turn decide whether tables without separators are allowed, whether
 * a cut page may be set or read, and whether the accurate mode applies to a language. The context
 * consults its flags at the time of each call, so the order of the setters matters in these tests.
 */
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Framework/DocumentModelContext.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include "Support/Exceptions.h"
#include <AnalysisParams.h>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextBlockSettings.h>

using namespace Folian;

TEST(DocumentModelContext, FlagsFollowFromTheParameters) {
    const auto source = Kst::CreateObject<Scrivo::IHandwritingSource>(u"Scrivo.HandwritingSource");
    source->SetFlags(0x2000);
    const struct {
        // A plain function pointer is enough, as the lambdas capture nothing.
        void (*Set)(IPageAnalysisParams&);
        int PageInfoKind;
        bool HasHandwritingSource;
        // Accurate mode alone gives 0x20000, a handwriting source adds 0x80 to it, and page info
        // kind 2 takes that bit away again. Without accurate mode the same source changes nothing.
        // The last value has six bits set by five setters, so setters and flags do not pair off
        // one to one.
        unsigned Flags;
    } cases[] = {
        {[](IPageAnalysisParams&) {}, 0, false, 0},
        {[](IPageAnalysisParams&) {}, 0, true, 0},
        {[](IPageAnalysisParams& params) { params.SetSpeedQualityMode(SQM_Accurate); }, 0, false, 0x20000},
        {[](IPageAnalysisParams& params) { params.SetSpeedQualityMode(SQM_Accurate); }, 0, true, 0x20080},
        {[](IPageAnalysisParams& params) { params.SetSpeedQualityMode(SQM_Accurate); }, 2, true, 0x20000},
        {[](IPageAnalysisParams& params) {
             params.SetAnalysisMode(AM_TextExtraction);
             params.SetSpeedQualityMode(SQM_Accurate);
             params.SetShouldFindHandwrittenTexts(true);
         },
            0, false, 0x21080},
        {[](IPageAnalysisParams& params) {
             params.SetAnalysisMode(AM_NewTextExtraction);
             params.SetShouldFindHandwrittenTexts(true);
             params.SetMixedDirectionTextMode(MDTM_CJKUniform);
             params.SetProhibitTableDetection(true);
         },
            0, false, 0x4200C},
        {[](IPageAnalysisParams& params) {
             params.SetMixedDirectionTextMode(MDTM_CJKHorizontal);
             params.SetProhibitPictureDetection(true);
             params.SetProhibitCheckmarkDetection(true);
             params.SetProhibitHiddenTextDetection(true);
             params.SetAggressiveTableDetection(true);
         },
            0, false, 0x88870},
    };
    for (const auto& test : cases) {
        // New parameters for each case, because settings would otherwise pile up from one case to
        // the next.
        const auto params = Kst::CreateObject<IPageAnalysisParams>(u"Folian.PageAnalysisParams");
        test.Set(*params);
        EXPECT_EQ(CDocumentModelContext::CalculateAnalysisFlags(
                      *params, test.PageInfoKind, test.HasHandwritingSource ? source.Ptr() : nullptr),
            test.Flags);
    }
}

TEST(DocumentModelContext, TablesWithoutSeparators) {
    CDocumentModelContext context;
    EXPECT_TRUE(context.IsTableDetectionAllowed());
    // This flag alone leaves the answer true; it takes AF_ProhibitWhiteTables to turn it.
    context.SetAnalysisFlags(AF_ProhibitTables);
    EXPECT_TRUE(context.IsTableDetectionAllowed());
    context.SetAnalysisFlags(AF_ProhibitWhiteTables);
    EXPECT_FALSE(context.IsTableDetectionAllowed());

    // Clears the flags, so that only the table parameters can change the answer from here on.
    context.SetAnalysisFlags(0);
    const auto params = Kst::CreateObject<ITableAnalysisParams>(u"Folian.TableAnalysisParams");
    context.SetTableAnalysisParams(params.Ptr());
    EXPECT_TRUE(context.IsTableDetectionAllowed());
    // Set after the parameters were handed over, and the context still notices: it reads the
    // shared object when asked and keeps no copy of the value.
    params->SetSplitOnlyBySeparators(true);
    EXPECT_FALSE(context.IsTableDetectionAllowed());
}

TEST(DocumentModelContext, TextExtractionKnowsNoCutPage) {
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects = Support::CPageMaker().Build();
    const Kst::CPtr<CRxycPage> page = new CRxycPage(CreateRegion(Kst::CRect(0, 0, 100, 100)).Ptr(),
        pageObjects->GetExtractedObjects(), pageObjects->GetPageInfo(), {}, true);
    CDocumentModelContext context;
    context.SetAnalysisFlags(AF_TextExtractionAnalysis);
    // Null is accepted under text extraction and can be read back; only a real page is an error.
    context.SetRxycPage(nullptr);
    EXPECT_EQ(context.GetRxycPage(), nullptr);
    EXPECT_TRUE(Support::IsInternalError([&] { context.SetRxycPage(page.Ptr()); }));

    // The flags have to go first, as the same page was refused under the old ones.
    context.SetAnalysisFlags(0);
    context.SetRxycPage(page.Ptr());
    EXPECT_EQ(context.GetRxycPage(), page);
    // The page set above is still there, but under this flag even reading it is an error.
    context.SetAnalysisFlags(AF_TextOnlyAnalysis);
    EXPECT_TRUE(Support::IsInternalError([&] { context.GetRxycPage(); }));
}

TEST(DocumentModelContext, AccurateModeOfLanguages) {
    Support::CPageMaker maker;
    // Indexed by language kind, 0 to 14. The kinds without an accurate mode are 7, 9, 10, 12 and
    // 13.
    const bool isAccurate[] = {
        true, true, true, true, true, true, true, false, true, false, false, true, false, false, true};
    for (int kind = 0; kind < 15; kind++) {
        // Has to be set before Build, which makes the page from the description.
        maker.Description.LanguageKind = kind;
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        EXPECT_EQ(Support::MakeContext(page.Ptr(), 0, AF_ThoroughMode).IsAccurateModeForLanguage(), isAccurate[kind]);
        // Without the thorough flag no kind is accurate, not even those marked true in the table.
        EXPECT_FALSE(Support::MakeContext(page.Ptr()).IsAccurateModeForLanguage());
        // Kinds 4, 5 and 6 count as CJK, whatever the mode.
        EXPECT_EQ(Support::MakeContext(page.Ptr()).IsCjkLanguagePage(), kind >= 4 && kind <= 6);
    }
}
