#include "Finders/PageCuts/CjkRxycSplitter.h"
#include "Finders/PageCuts/CjkRxycSplitterByLines.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <LanguageKind.h>
#include <RectTools.h>

using namespace Folian;

namespace {

struct CTestBlock {
    CSRect Rect;
    int Direction;

    bool operator==(const CTestBlock&) const = default;
};

struct CCjkPage {
    CCjkPage() { Maker.Description.LanguageKind = LGK_Japanese; }

    // Columns of words of ten characters, each 35 pixels wide.
    CSRect AddVertColumns(int left, int top, int count, int wordsCount = 1) {
        Kst::CRect rect;
        for (int i = 0; i < count * wordsCount; i++)
            rect.UnionRect(
                Maker.AddVertWord(left + i / wordsCount * 50, top + i % wordsCount * 350, u"一二三四五六七八九十"));
        return CSRect(rect);
    }
    CSRect AddRows(int left, int top, int right, int count) { return CSRect(Maker.AddColumn(left, top, right, count)); }

    void Prepare() {
        Page = Support::CreateRxycPage(Maker, false);
        Words = new CWordFragments;
        for (const CWordFragments* pageWords :
            {&Page->GetExtractedObjects().GetWordFragments(), &Page->GetExtractedObjects().GetVertWordFragments()}) {
            for (CWordFragment* word : *pageWords)
                Words->AddObject(word);
        }
    }
    // The blocks in the end, by their rectangles.
    std::vector<CTestBlock> Split(const CRxycBlockDivisionRule* rule = nullptr) {
        Prepare();
        const auto coverage = Page->CreateCjkCoverage(Words.Ptr(), ProtectedRects, {}, {}, rule);
        std::vector<CTestBlock> blocks;
        for (const CRxycBlock* block : coverage->GetBlocks())
            blocks.push_back({block->GetRect(), block->TextDirection});
        std::sort(
            blocks.begin(), blocks.end(), [](const CTestBlock& a, const CTestBlock& b) { return a.Rect < b.Rect; });
        return blocks;
    }

    Support::CPageMaker Maker;
    Kst::CPtr<CRxycPage> Page;
    Kst::CPtr<CWordFragments> Words;
    Kst::CArray<CSRect> ProtectedRects;
};

}

TEST(CjkRxycSplitter, TextOfOneDirectionStaysWhole) {
    CCjkPage page;
    const CSRect left = page.AddVertColumns(100, 100, 5);
    const CSRect right = page.AddVertColumns(1000, 100, 5);
    EXPECT_EQ(page.Split(), std::vector<CTestBlock>({{UniteRects(left, right), 1}}));
}

TEST(CjkRxycSplitter, TextsOfBothDirectionsAreCutApart) {
    CCjkPage page;
    const CSRect heading = page.AddRows(500, 50, 900, 1);
    const CSRect columns = page.AddVertColumns(800, 200, 12, 2);
    const CSRect rows = page.AddRows(100, 200, 700, 14);
    EXPECT_EQ(page.Split(), std::vector<CTestBlock>({{UniteRects(rows, heading), 0}, {columns, 1}}));
}

TEST(CjkRxycSplitter, ProtectedRectanglesAreNotCut) {
    CCjkPage page;
    const CSRect rows = page.AddRows(100, 100, 1400, 4);
    const CSRect columns = page.AddVertColumns(100, 400, 20);
    EXPECT_EQ(page.Split(), std::vector<CTestBlock>({{rows, 0}, {columns, 1}}));
    page.ProtectedRects = {{50, 90, 1500, 800}};
    const std::vector<CTestBlock> blocks = page.Split();
    ASSERT_EQ(blocks.size(), 1u);
    EXPECT_EQ(blocks[0].Direction, 0);
}

TEST(CjkRxycSplitter, GapsNeedTheHeightOfTheText) {
    for (const int gap : {28, 29}) {
        CCjkPage page;
        const CSRect rows = page.AddRows(100, 100, 1400, 6);
        page.AddVertColumns(100, rows.Bottom + gap, 20);
        page.Prepare();
        ASSERT_EQ(page.Page->GetRootBlock().GetTextHeight(), 29) << gap;
        CRxycSplitResult result;
        const CCjkRxycSplitterByLines splitter(page.Page->GetRootBlock(), page.Words.Ptr(), page.ProtectedRects);
        EXPECT_EQ(splitter.SplitByLineGaps(result), gap == 29);
        if (gap == 29) {
            ASSERT_EQ(result.SplitPoints.Size(), 1);
            EXPECT_EQ(result.SplitPoints.First()->GetRect(),
                CSRect(100, rows.Bottom, page.Page->GetRootBlock().GetRect().Right, rows.Bottom + gap));
        }
    }
}

TEST(CjkRxycSplitter, IslandsHaveWhiteMargins) {
    for (const int gap : {11, 12}) { // three points are 12 pixels
        CCjkPage page;
        const CSRect rows = page.AddRows(100, 100, 900, 6);
        page.AddVertColumns(rows.Right + gap, rows.Top, 6);
        page.AddVertColumns(100, rows.Bottom + 100, 20);
        page.Prepare();
        CRxycSplitResult result;
        const CCjkRxycSplitterByLines splitter(page.Page->GetRootBlock(), page.Words.Ptr(), page.ProtectedRects);
        EXPECT_FALSE(splitter.SplitByLineGaps(result));
        ASSERT_EQ(splitter.SplitByMargins(result), gap == 12) << gap;
        if (gap == 11)
            continue;
        const CSRect& blockRect = page.Page->GetRootBlock().GetRect();
        CSRect island = rows;
        island.InflateRect(1, 1);
        island.IntersectRect(blockRect);
        ASSERT_EQ(result.NewBlocks.Size(), 2);
        EXPECT_EQ(result.NewBlocks[0]->GetRect(), island);
        EXPECT_EQ(result.NewBlocks[1]->GetRect(), blockRect);
        ASSERT_EQ(result.NewBlocks[1]->GetCutOutRects().Size(), 1);
        EXPECT_EQ(result.NewBlocks[1]->GetCutOutRects().First(), island);
    }
}

TEST(CjkRxycSplitter, IslandsHoldWholeLinesAndBoxes) {
    CCjkPage page;
    const CSRect rows = page.AddRows(100, 100, 900, 6);
    const CSRect vertText = page.AddVertColumns(1100, rows.Top, 6);
    page.AddVertColumns(100, rows.Bottom + 200, 20);
    page.Prepare();
    // A word that is none of those given.
    page.Maker.AddLine(rows.Right + 15, 230, u"word");
    const Kst::CRect lastWord = page.Maker.Description.Words.back().Rect;
    const Kst::CPtr<const CWordFragments> words = page.Words;
    page.Prepare();
    const auto cut = [&](bool hasBox) {
        if (hasBox) {
            page.Maker.AddGrid({80, 1060}, {80, rows.Bottom + 50});
            page.Prepare();
        }
        CRxycSplitResult result;
        EXPECT_TRUE(CCjkRxycSplitterByLines(page.Page->GetRootBlock(), words.Ptr(), page.ProtectedRects)
                        .SplitByMargins(result));
        return result.NewBlocks.IsEmpty() ? CSRect() : result.NewBlocks.First()->GetRect();
    };
    EXPECT_EQ(cut(false).Right, lastWord.Right + 1);
    const CSRect box = cut(true);
    EXPECT_EQ(box.Bottom, rows.Bottom + 54);
    EXPECT_LT(box.Right, vertText.Left);
}
