/*
 * Checks when a page counts as empty and how the words found on it are scored for that decision.
 * Some tests draw a page, prepare the generator with its context and look at the instance it
 * offers. The others go to the features calculator directly and read one feature at a time, or the
 * list of the most promising words. Narrowing the analysed area in the context changes the outcome
 * without a change to the page.
 */
#include "FoundLayout/FoundLayout.h"
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "Models/SpecialPages/EmptyPageFeaturesCalculator.h"
#include "Segmentation/Models/Framework/TestModels.h"
#include <Classification.h>
#include <ExtractedObjects.h>
#include <functional>
#include <gtest/gtest.h>
#include <WordFragment.h>

using namespace Folian;

namespace {

// The set holds a single feature, so its value is at index 0. The prefix is added here and callers
// pass the bare name.
double calculate(const CDocumentModelContext& context, const char16_t* feature) {
    CFeaturesSet set;
    set.Add(Kst::CUnicodeString(u"EmptyPageFeatures.") + feature);
    return CEmptyPageModelFeaturesCalculator(context).CalculateFeatures(set).GetValues()->GetAsDouble(0);
}

}

TEST(EmptyPageModel, FindsPagesWithoutContent) {
    // A page can be empty without being surely so: a speck over the size limit or a lone rule
    // still gives an instance, but IsNextInstanceSure is false. Text and pictures give none.
    const struct {
        std::function<void(Support::CPageMaker&)> Draw;
        bool HasOnlySpecks;
        bool IsEmpty;
    } cases[] = {
        {[](auto&) {}, true, true},
        {[](auto& maker) {
             // At 4 pixels to the point, 8 pixels are exactly 2 points and still a speck. The next
             // case is 9 pixels wide and over the limit, though it is only 4 high.
             maker.AddBlackRect({500, 500, 508, 508});
         },
            true, true}, // 2 points
        {[](auto& maker) {
             maker.AddBlackRect({500, 500, 509, 504});
         },
            false, true},
        {[](auto& maker) { maker.AddColumn(100, 100, 1500, 10); }, false, false},
        {[](auto& maker) {
             maker.AddPicture({100, 100, 1500, 1100});
         },
            false, false},
        {[](auto& maker) { maker.AddHorzRule(100, 500, 1500); }, false, true},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        test.Draw(maker);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CPtr<CEmptyPageModelGenerator> generator = new CEmptyPageModelGenerator;
        generator->EnsurePrepared(Support::MakeContext(page.Ptr()));
        // This has to be asked before GetNextInstance, because the generator has one instance at
        // most and nothing is left after it. The streamed difference is the index of the failing
        // case.
        EXPECT_EQ(generator->IsNextInstanceSure(), test.HasOnlySpecks) << &test - cases;
        const Kst::CPtr<CDocumentModelInstance> instance = generator->GetNextInstance(0);
        EXPECT_EQ(instance != nullptr, test.IsEmpty) << &test - cases;
        EXPECT_EQ(generator->GetNextInstance(0), nullptr);
        if (instance != nullptr) {
            // An empty page claims no part of the page and has no blocks, yet it is an instance
            // and not null.
            EXPECT_TRUE(instance->GetRegion().IsEmpty());
            EXPECT_TRUE(instance->GetFoundLayout().GetRoot()->GetBlocks().IsEmpty());
        }
    }
}

TEST(EmptyPageModel, AnAreaWithoutPixelsIsEmpty) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 10);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    // The page has ten lines of text, but none of it lies in an empty region, so the result is as
    // good as it can be.
    context.SetAnalysedArea(CreateRegion().Ptr());
    const Kst::CPtr<CEmptyPageModelGenerator> generator = new CEmptyPageModelGenerator;
    generator->EnsurePrepared(context);
    EXPECT_EQ(generator->GetNextInstance(0)->GetQuality(), CQuality::BestQuality);
}

TEST(EmptyPageModel, MissingWordsWeighAsBadOnes) {
    Support::CPageMaker maker;
    const Kst::CRect rect = maker.AddLine(100, 200, u"word");
    // Full confidence gives the word a quality of 1, so that the means below depend on widths
    // alone.
    maker.Description.Words.front().Confidence = 100;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const double width = rect.Width();
    const double missingWidth = 20; // 5 points
    EXPECT_EQ(calculate(context, u"ScoreByMaxPreQuality"), 1);
    EXPECT_EQ(calculate(context, u"ScoreByMinPreQuality"), 0);
    // The mean is weighted by width over four places, and three of them are filled with missing
    // words of quality 0. A word 80 pixels wide would give 80 / (80 + 3 * 20) = 0.57. The minimum
    // above is 0 for the same reason.
    EXPECT_NEAR(calculate(context, u"ScoreByMean4PreQuality"), width / (width + 3 * missingWidth), 0.001);
    // Here the mean runs over all sixteen places, so fifteen are missing.
    EXPECT_NEAR(calculate(context, u"ScoreByMeanPreQuality"), width / (width + 15 * missingWidth), 0.001);
}

TEST(EmptyPageModel, KeepsTheSixteenBestWords) {
    Support::CPageMaker maker;
    for (int i = 0; i < 20; i++) {
        maker.AddLine(100, 100 + 50 * i, u"word");
        // Confidence grows down the page, so the position of a word tells its rank. The words kept
        // are those with i from 4 to 19, best first: the first was drawn at 1050 and the last at
        // 300.
        maker.Description.Words.back().Confidence = 40 + i;
    }
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    const CEmptyPageModelFeaturesCalculator calculator(context);
    ASSERT_EQ(calculator.GetMostPromisingWords().Size(), 16);
    EXPECT_GT(calculator.GetMostPromisingWords().First().Word->GetTop(), 1000);
    EXPECT_GT(calculator.GetMostPromisingWords().Last().Word->GetTop(), 200);
    EXPECT_LT(calculator.GetMostPromisingWords().Last().Word->GetTop(), 300);

    // The words start at x = 100 and the area ends at 110. A word that is cut isn't kept, and with
    // no words left the mean is 0 and not a division by zero.
    context.SetAnalysedArea(CreateRegion({0, 0, 110, 1200}).Ptr()); // cuts all words
    EXPECT_TRUE(CEmptyPageModelFeaturesCalculator(context).GetMostPromisingWords().IsEmpty());
    EXPECT_EQ(calculate(context, u"ScoreByMean4PreQuality"), 0);
}

TEST(EmptyPageModel, OneWordOfTheSourceDocumentIsEnough) {
    Support::CPageMaker maker;
    maker.AddLine(100, 200, u"word");
    maker.Options.HasTextLayer = true;
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CDocumentModelContext context = Support::MakeContext(page.Ptr());
    EXPECT_EQ(calculate(context, u"ScoreForXTextWords"), 10);
    const CSRect& rect = page->GetExtractedObjects()->GetXWords()[0]->GetRect();
    context.SetAnalysedArea(CreateRegion(Kst::CRect(0, 0, (rect.Left + rect.Right) / 2, 1200)).Ptr());
    // A whole word scores 10, but one cut in the middle counts for about the half that is inside.
    EXPECT_NEAR(calculate(context, u"ScoreForXTextWords"), 0.5, 0.02);
}
