#include "Finders/PageCuts/RxycSplitterBySeparatorsBoxes.h"
#include "Objects/Tables/SplitPoint.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

std::vector<CSRect> getRects(const CRxycSplitResult& result) {
    std::vector<CSRect> rects;
    for (const CRxycBlock* block : result.NewBlocks)
        rects.push_back(block->GetRect());
    return rects;
}

}

TEST(RxycSplitterBySeparatorsBoxes, BoxesAreTakenOutWithTheirText) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 4);
    maker.AddGrid({600, 1500}, {300, 700});
    maker.AddColumn(620, 320, 1480, 3);
    maker.AddGrid({800, 1300}, {500, 660}); // in the other one
    maker.AddColumn(820, 520, 1280, 2);
    maker.AddColumn(100, 740, 1500, 4);
    const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
    CRxycBlock& root = page->GetRootBlock();
    CRxycSplitResult result;
    ASSERT_TRUE(CRxycSplitterBySeparatorsBoxes(root).Split(result));
    EXPECT_EQ(getRects(result), (std::vector<CSRect>{{600, 300, 1503, 703}, root.GetRect()}));
    const CRxycBlock& box = *result.NewBlocks[0];
    const CRxycBlock& rest = *result.NewBlocks[1];
    EXPECT_EQ(box.GetInnerRect(), CSRect(603, 303, 1500, 700));
    EXPECT_EQ(box.GetWordFragments().Size() + rest.GetWordFragments().Size(), root.GetWordFragments().Size());
    EXPECT_FALSE(rest.GetRegion()->IntersectsRect(box.GetRect()));

    page->Split();
    const CRxycBlock* child = root.GetFirstChild();
    EXPECT_EQ(child->GetRect(), box.GetRect());
    EXPECT_EQ(child->GetFirstChild()->GetRect(), CSRect(800, 500, 1303, 663));
}

TEST(RxycSplitterBySeparatorsBoxes, WidenedBoxesDoNotCoverOthers) {
    // The lower box is empty: nothing keeps the upper one from growing over it to the bottom.
    Support::CPageMaker maker;
    maker.AddLine(100, 100, u"Begin");
    maker.AddGrid({600, 900}, {500, 700});
    maker.AddLine(620, 600, u"Word");
    maker.AddGrid({600, 900}, {760, 950});
    maker.AddLine(100, 1000, u"And the");
    maker.AddLine(1400, 1000, u"end");
    const Kst::CPtr<CRxycPage> page = Support::CreateRxycPage(maker);
    const int bottom = page->GetRootBlock().GetRect().Bottom;
    CRxycSplitterBySeparatorsBoxes splitter(page->GetRootBlock());
    splitter.SetExpandCutOuts(true);
    CRxycSplitResult result;
    ASSERT_TRUE(splitter.Split(result));
    EXPECT_EQ(getRects(result),
        (std::vector<CSRect>{{600, 500, 903, 703}, {600, 760, 903, bottom}, page->GetRootBlock().GetRect()}));
}
