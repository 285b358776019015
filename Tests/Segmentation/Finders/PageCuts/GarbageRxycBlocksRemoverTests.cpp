#include "BlockMaker.h"
#include "Finders/PageCuts/GarbageRxycBlocksRemover.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>

using namespace Folian;

namespace {

// At 300 dpi a point is 4 pixels.
class CRemover : public CGarbageRxycBlocksRemover {
public:
    explicit CRemover(const Kst::CPtr<Scrivo::IPageObjects>& page, const Kst::CRect& area = {0, 0, 1600, 1200})
        : CGarbageRxycBlocksRemover(CreateRegion(area).Ptr(), page->GetExtractedObjects(), page->GetPageInfo(), false) {
    }
};

}

TEST(GarbageRxycBlocksRemover, RatesBlocksByHeightAreaAndNumberOfWords) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const struct {
        const char* name;
        int count;
        int height;
        int quality;
        int result;
    } cases[] = {
        {"no words", 0, 0, 0, 0},
        {"one tall word", 1, 32, 1024, 1024},
        {"one low word, 100 by 16, of an area between 96 and 1600", 1, 16, 1024, 1024},
        {"a dash, 100 by 3", 1, 3, 1024, (300 - 96) * 1024 / (1600 - 96)},
        {"two dashes", 2, 3, 1024, 389},
        {"unsure word of 24 pixels", 1, 24, 511, 514},
        {"unsure dash", 1, 1, 511, 0},
        {"noise", 1, 32, 255, 0},
    };
    for (const auto& test : cases) {
        Support::CBlockMaker maker({100, 100, 900, 900});
        for (int i = 0; i < test.count; i++)
            maker.AddWord({200, 200 + 100 * i, 300, 200 + 100 * i + test.height}, test.quality);
        EXPECT_EQ(CRemover(page).CalculateBlockQuality(maker.Block).GetValue(), test.result) << test.name;
    }
}

TEST(GarbageRxycBlocksRemover, BlockWithTextOfTheSourceDocumentIsNoGarbage) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    Support::CBlockMaker maker({100, 100, 900, 900});
    maker.AddWord({200, 200, 210, 210}, CQuality::WorstQuality)->SetXObjectInfo(new CXObjectInfo);
    EXPECT_EQ(CRemover(page).CalculateBlockQuality(maker.Block), CQuality::BestQuality);
    EXPECT_EQ(CRemover(page, {0, 0, 205, 1200}).CalculateBlockQuality(maker.Block), CQuality::WorstQuality);
}

TEST(GarbageRxycBlocksRemover, RemovesBlocksWithoutTextButNeverAllOfThem) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 700, 8);
    maker.AddColumn(900, 100, 1500, 8);
    const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
    const Kst::CPtr<Scrivo::IPageObjects> objects = maker.Build();
    const Kst::CPtrOwner<CRxycCoverage> coverage = page->CreateWholeCoverage(CQuality::WorstQuality, nullptr);
    ASSERT_GE(coverage->GetBlocks().Size(), 2);

    Kst::CArray<CRxycBlock*> removedBlocks;
    EXPECT_EQ(CRemover(objects).RemoveGarbageBlocks(768, *coverage, removedBlocks), CQuality::BestQuality);
    EXPECT_TRUE(removedBlocks.IsEmpty());

    // A threshold that no text passes.
    EXPECT_LT(CRemover(objects).RemoveGarbageBlocks(1025, *coverage, removedBlocks), CQuality(769));
    EXPECT_EQ(coverage->GetBlocks().Size(), 1);
    EXPECT_FALSE(removedBlocks.IsEmpty());
}

TEST(GarbageRxycBlocksRemover, TextRectHoldsDenseWordsAndThoseAtItsEdges) {
    Support::CPageMaker maker;
    const Kst::CRect column = maker.AddColumn(400, 400, 1000, 8, false);
    maker.AddLine(1300, 1100, u"a");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CRemover remover(page);
    const CSRect textRect = remover.FindTextRect({100, 100, 1590, 1190}, 50, 1, 1);
    EXPECT_TRUE(textRect.IncludesRect(CSRect(column)));
    EXPECT_LT(textRect.Right, 1300);
    EXPECT_LT(textRect.Bottom, 1050);
    // The words that the rectangle cuts come in whole.
    EXPECT_EQ(remover.FindTextRect({450, 420, 950, 700}, 50, 1, 1).Right, column.Right);
    EXPECT_TRUE(remover.FindTextRect({0, 0, 300, 300}, 50, 1, 1).IsEmpty());
    EXPECT_TRUE(remover.FindTextRect({}, 50, 1, 1).IsEmpty());
}
