/*
 * Checks the model for pages whose lines are numbered in the left margin. Two tests draw such a
 * page and take an instance from a prepared generator, to see that the numbers form a column of
 * their own and that words in their place are refused. The others call the splits finder directly
 * and check how it rates white gaps and drawn rules between numbers and text. The number height is
 * passed in there, so a rating can be tested without recognising anything.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/BusinessDocuments/LegalPreprinted/SplitsFinder.h"
#include "Models/BusinessDocuments/LegalPreprintedDocumentModelGenerator.h"
#include "Models/BusinessDocuments/LegalPreprintedDocumentModelInstance.h"
#include "Segmentation/Models/Columns/MultyColumn/TestArea.h"
#include "Session/AnalysisCaches.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <UnicodeStr.h>

using namespace Folian;

namespace {

class LegalPreprinted : public testing::Test {
protected:
    static constexpr int LinesCount = 20;

    // Twenty text lines from x = 300 and, at x = 120, the numbers 1 to 20 in steps of 50 pixels.
    // The ending is put after each number, so u"abcd" turns 1 into 1abcd and the margin no longer
    // holds plain numbers.
    static void addPleading(Support::CPageMaker& maker, const char16_t* ending = u"") {
        maker.AddColumn(300, 100, 1500, LinesCount);
        for (int i = 0; i < LinesCount; i++)
            maker.AddLine(120, 130 + 50 * i, (Kst::UnicodeStr(i + 1) + ending).Ptr());
    }
    static Kst::CPtr<CDocumentModelGenerator> makeGenerator(const Support::CPageMaker& maker) {
        const auto page = maker.Build();
        CDocumentModelContext context = Support::MakeContextWithPageCuts(page.Ptr());
        context.SetRecognizer(
            Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr()).Ptr());
        context.SetRequestedModels(
            GetModelsMask(DM_LegalPreprintedModel, DM_SingleColumnModel, DM_EmergencyModel, DM_EmptyPageModel));
        const Kst::CPtr<CDocumentModelGenerator> generator = new CLegalPreprintedDocumentModelGenerator;
        generator->EnsurePrepared(context);
        return generator;
    }

private:
    const CAnalysisCachesScope cachesScope;
};

}

TEST_F(LegalPreprinted, ReadsTheTextWithoutTheNumbers) {
    Support::CPageMaker maker;
    addPleading(maker);
    const auto instance = makeGenerator(maker)->GetNextInstance(CQuality::WorstQuality);
    ASSERT_NE(instance, nullptr);
    EXPECT_GT(instance->GetQuality(), 512);
    const auto& page = Kst::ClassCast<const CLegalPreprintedDocumentModelInstance>(instance);
    EXPECT_EQ(page.GetNumberingColumn().GetLines().Size(), LinesCount);
    EXPECT_LT(page.GetNumberingColumn().GetRight(), 300);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    instance->GetFoundLayout().GetLeafBlocks(blocks);
    ASSERT_GE(blocks.Size(), 2);
    // The numbers come first as a block that is not analysed, and the blocks after it hold the
    // text.
    EXPECT_EQ(Kst::ClassCast<const CFoundTextBlock>(blocks[0]).GetKind(), FTK_NotAnalysed);
    for (int i = 1; i < blocks.Size(); i++)
        EXPECT_GE(blocks[i]->GetRegion()->GetBoundingRect().Left, 250);
}

TEST_F(LegalPreprinted, WordsBesideTheTextAreNoNumbers) {
    Support::CPageMaker maker;
    addPleading(maker, u"abcd");
    // Asks with 256, where the test above passes WorstQuality, so nothing is said here about what
    // comes at a lower bound.
    const auto instance = makeGenerator(maker)->GetNextInstance(256);
    EXPECT_EQ(instance, nullptr);
}

namespace {

// The page lives only for this call; the splits are returned by value.
CSplitPoints findVerticalSplits(const Support::CPageMaker& maker, int numberHeight) {
    const auto page = maker.Build();
    const CDocumentModelContext context = Support::MakeContext(page.Ptr());
    CSplitPoints splits;
    LegalPreprintedDocumentModelGenerator::CSplitsFinder({context, numberHeight})
        .FindVerticalSplits(context.GetAnalysedAreaRect(), splits);
    return splits;
}

}

TEST_F(LegalPreprinted, GapsOfHalfANumberAreWideEnough) {
    Support::CPageMaker maker;
    maker.AddLine(100, 500, u"1");
    maker.AddLine(400, 500, u"text");
    const CSplitPoints splits = findVerticalSplits(maker, 20);
    ASSERT_EQ(splits.Size(), 1);
    // The gap is measured first, because its left edge depends on how wide the number is drawn.
    // The heights are then made from it: for a gap of 250 they would be 500 and 1000, so the gap
    // is half a number high and gets the best quality, then a quarter and gets 512.
    const int width = splits[0]->GetRect().Width();
    EXPECT_EQ(findVerticalSplits(maker, 2 * width)[0]->GetQuality(), CQuality::BestQuality);
    EXPECT_EQ(findVerticalSplits(maker, 4 * width)[0]->GetQuality(), 512);
}

TEST_F(LegalPreprinted, RulesPartTheNumbersWhenTheyAreLongAndNotCrossed) {
    const struct {
        int Length;
        int CrossingsCount;
        int Quality;
    } cases[] = {{1200, 0, 1024}, {900, 0, 512}, {600, 0, 0}, {1200, 2, 1024}, {1200, 3, 896}, {1200, 10, 0}};
    for (const auto& [length, crossingsCount, quality] : cases) {
        Support::CPageMaker maker;
        maker.AddVertRule(250, 0, length);
        for (int i = 0; i < crossingsCount; i++)
            maker.AddHorzRule(150, 50 + 50 * i, 350);
        const CSplitPoints splits = findVerticalSplits(maker, 20);
        // A rule rated 0 is still returned, so callers have to look at the quality and not just at
        // the count.
        ASSERT_EQ(splits.Size(), 1);
        EXPECT_EQ(splits[0]->GetQuality(), quality) << length << ", " << crossingsCount;
    }
}
