/*
 * Tests that lines of the text layer that no text block covers become text blocks of their own.
 * The maker collects lines, a test places blocks that cover some of them, and the helper builds
 * the page, runs the adder and returns only the new blocks. These stay in the layout and count as
 * cover in the next run, so tests put in an empty root when they need a fresh start.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/SkippedXTextRunsAdder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <RegionTools.h>
#include <TextOrientation.h>

using namespace Folian;

namespace {

class SkippedXTextRunsAdder : public testing::Test {
protected:
    Support::CPageMaker maker{1600, 1200};
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    // The pointer is const but the region is not: a test can narrow it between two runs.
    const Kst::CPtr<Image::IRegion> area = CreateRegion(Kst::CRect(0, 0, 1600, 1200));

    SkippedXTextRunsAdder() { maker.Options.HasTextLayer = true; }

    Kst::CPtr<CFoundTextBlock> addText(const Kst::CRect& rect, bool isVertical = false) {
        const Kst::CPtr<CFoundTextBlock> block = new CFoundTextBlock(CreateRegion(rect).Ptr());
        block->SetVertical(isVertical);
        block->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
        layout->GetRoot()->AddBlock(block.Ptr());
        return block;
    }
    // The new blocks.
    Kst::CArray<Kst::CPtr<CFoundTextBlock>> add() {
        // Leaf blocks are compared, not the children of the root, because the adder may put a new
        // root above the old one. New leaves are expected after the old ones.
        Kst::CArray<Kst::CPtr<const CFoundBlock>> oldBlocks;
        layout->GetLeafBlocks(oldBlocks);
        CSkippedXTextRunsAdder(maker.Build().Ptr(), area.Ptr()).AddSkippedXTextRuns(*layout);
        Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
        layout->GetLeafBlocksForChange(blocks);
        Kst::CArray<Kst::CPtr<CFoundTextBlock>> newBlocks;
        for (int i = oldBlocks.Size(); i < blocks.Size(); i++)
            newBlocks.Add(&Kst::ClassCast<CFoundTextBlock>(blocks[i]));
        return newBlocks;
    }
};

}

TEST_F(SkippedXTextRunsAdder, MakesBlocksOfLinesThatNobodyTook) {
    const Kst::CRect first = maker.AddLine(100, 200, u"Taken by a block");
    const Kst::CRect second = maker.AddLine(100, 400, u"Taken by nobody");
    addText(first);
    addText(Kst::CRect(900, 100, 1000, 200));
    // Kept to show below that the old root becomes the first child of the new one.
    const CFoundContainerBlock* const oldRoot = layout->GetRoot();
    const auto blocks = add();
    ASSERT_EQ(blocks.Size(), 1);
    EXPECT_EQ(blocks.First()->GetRect(), CSRect(second));
    EXPECT_TRUE(blocks.First()->HasModeFlag());
    EXPECT_EQ(blocks.First()->GetKind(), 1);
    EXPECT_EQ(blocks.First()->GetInverted(), 0);
    EXPECT_EQ(blocks.First()->GetTextOrientation()->GetOrientation()->GetRotation(), Scrivo::RT_None);
    EXPECT_EQ(layout->GetRoot()->GetBlocks().First(), oldRoot); // what was there stays together

    const CFoundContainerBlock* const root = layout->GetRoot();
    // The line has its block now. With nothing to add, the root must stay the same and not be
    // wrapped once more.
    EXPECT_TRUE(add().IsEmpty());
    EXPECT_EQ(layout->GetRoot(), root);
}

TEST_F(SkippedXTextRunsAdder, OneBlockMustCoverThreeQuarters) {
    const Kst::CRect word = maker.AddLine(100, 200, u"Word");
    const int width = word.Width();
    // The part of the word between two percentages of its width, at full height.
    const auto part = [&](int from, int to) {
        return Kst::CRect(word.Left + from * width / 100, word.Top, word.Left + to * width / 100, word.Bottom);
    };
    // The two halves cover the whole word together, but neither reaches three quarters alone, so
    // the word still gets a block.
    addText(part(0, 50));
    addText(part(50, 100));
    EXPECT_EQ(add().Size(), 1);
    layout->SetRoot(new CFoundContainerBlock);
    // 80 percent in one block is enough.
    addText(part(0, 80));
    EXPECT_TRUE(add().IsEmpty());
    layout->SetRoot(new CFoundContainerBlock);
    addText(part(0, 100), true); // of vertical text
    EXPECT_EQ(add().Size(), 1);
    layout->SetRoot(new CFoundContainerBlock);
    // A picture over the whole word does not count as cover; only text blocks do, and not vertical
    // ones for this word.
    layout->GetRoot()->AddBlock(new CFoundPictureBlock(CreateRegion(word).Ptr(), Scrivo::PIK_Picture));
    EXPECT_EQ(add().Size(), 1);
}

// What lies elsewhere was excluded, or is analysed by itself.
TEST_F(SkippedXTextRunsAdder, CountsOnlyWhatLiesInTheArea) {
    const Kst::CRect word = maker.AddLine(100, 200, u"Word");
    for (const int percent : {40, 60}) { // in the area
        const int edge = word.Left + percent * word.Width() / 100;
        area->SetRect({0, 0, edge, 1200});
        layout->SetRoot(new CFoundContainerBlock);
        // With 40 percent of the word inside nothing is added, with 60 percent one block is. The
        // comparison yields 0 or 1, which is the expected size.
        EXPECT_EQ(add().Size(), percent > 50);
        layout->SetRoot(new CFoundContainerBlock);
        // For 60 percent this block is below three quarters of the whole word, yet it covers all
        // that lies in the area, and only that is measured.
        addText({word.Left, word.Top, edge, word.Bottom}); // has all of that
        EXPECT_TRUE(add().IsEmpty());
    }
}

TEST_F(SkippedXTextRunsAdder, LeavesOutDoubtfulText) {
    maker.AddLine(100, 200, u"Doubtful");
    // Changes the word added last. The page is built again in each run, so the new value takes
    // effect; 93 is still too doubtful and 94 is enough.
    maker.Description.Words.back().Confidence = 93; // 952
    EXPECT_TRUE(add().IsEmpty());
    maker.Description.Words.back().Confidence = 94;
    EXPECT_EQ(add().Size(), 1);
}

TEST_F(SkippedXTextRunsAdder, ThinLinesNeedLetters) {
    maker.TextSize = 4;
    maker.AddLine(100, 400, u"-");
    EXPECT_TRUE(add().IsEmpty());
    maker.AddLine(100, 600, u"mm");
    // Only the letters get a block; the thin dash from before is still left out.
    EXPECT_EQ(add().Size(), 1);
    maker.TextSize = 40;
    maker.AddLine(100, 800, u"-");
    // The letters already have a block from the run before, so the one new block is for the large
    // dash.
    EXPECT_EQ(add().Size(), 1);
}
