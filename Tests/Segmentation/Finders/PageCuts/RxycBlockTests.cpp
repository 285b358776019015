#include "Finders/PageCuts/CutoutExpander.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycBlockDivision.h"
#include "Finders/PageCuts/RxycTools.h"
#include "Objects/Tables/SplitPoint.h"
#include "Segmentation/Finders/PageCuts/BlockMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <LineFragment.h>

using namespace Folian;

namespace {

class CCountingManager final : public Kst::IMemoryManager {
public:
    std::size_t Size = 0;

    void* Alloc(std::size_t size) override {
        Size += size;
        return Kst::GetDefaultMemoryManager()->Alloc(size);
    }
    void Free(void* block) override { Kst::GetDefaultMemoryManager()->Free(block); }
};

}

TEST(RxycBlock, KeepsNoMemoryForWhatIsCutOutElsewhere) {
    Support::CBlockMaker maker({0, 0, 100, 100});
    Kst::CArray<CSRect> cutOutRects;
    for (int i = 0; i < 10000; i++)
        cutOutRects.Add(CSRect(i, 50, i + 1, 60));
    CCountingManager manager;
    const Kst::CMemoryManagerSwitcher switcher(&manager);
    maker.Block.SetRegionRects(cutOutRects);
    EXPECT_EQ(maker.Block.GetCutOutRects().Size(), 100);
    EXPECT_LT(manager.Size, 1000 * sizeof(CSRect));
}

TEST(RxycBlock, RegionLeavesOutWhatWasCutOut) {
    Support::CBlockMaker maker({0, 0, 100, 100});
    CRxycBlock& block = maker.Block;
    EXPECT_TRUE(block.GetRegion()->IsRectangular());
    block.SetRegionRects({{100, 0, 120, 100}, {10, 10, 30, 90}, {20, 80, 50, 200}}); // the first one only touches
    EXPECT_EQ(block.GetCutOutRects().Size(), 2);
    EXPECT_EQ(block.GetRegion()->GetArea(), 10000 - 20 * 80 - 30 * 20 + 10 * 10);
    EXPECT_FALSE(block.IntersectsRegion(*CreateRegion(Kst::CRect(10, 10, 30, 90))));
    EXPECT_TRUE(block.IsInsideRegion(*block.GetRegion()));
    EXPECT_EQ(block.CalculateUncutWidth({0, 0, 200, 100}), 60);
    EXPECT_EQ(block.CalculateUncutWidth({0, 0, 200, 10}), 100);
    EXPECT_EQ(block.CalculateUncutWidth({0, 100, 200, 110}), 0);
    EXPECT_EQ(block.CalculateUncutHeight({20, 0, 25, 100}), 10);
    block.SetRect({0, 0, 100, 10});
    EXPECT_EQ(block.GetRegion()->GetArea(), 1000);
}

TEST(RxycBlock, DoubtfulWordsAreNotMeasured) {
    Support::CBlockMaker maker({0, 0, 1000, 1000});
    maker.AddWord({100, 100, 200, 130}, 271);
    maker.Block.CalculateTextProperties();
    EXPECT_TRUE(maker.Block.GetContentRect().IsEmpty());
    EXPECT_EQ(maker.Block.GetTextHeight(), -1);
    maker.AddWord({100, 200, 300, 240}, 272);
    maker.AddWord({900, 100, 1100, 160}); // sticks out
    maker.Block.CalculateTextProperties();
    EXPECT_EQ(maker.Block.GetContentRect(), CSRect(100, 200, 300, 240));
    EXPECT_NE(maker.Block.GetTextHeight(), -1);
}

TEST(RxycBlock, MeasuresOfBothTextDirectionsAreCombined) {
    Support::CBlockMaker maker({0, 0, 1000, 1000});
    for (int i = 0; i < 4; i++) {
        maker.AddWord({100, 100 + 50 * i, 400, 130 + 50 * i});
        maker.AddWord({600 + 60 * i, 100, 650 + 60 * i, 400})->SetVertical(true);
    }
    const struct {
        int Direction;
        CSRect ContentRect;
        int TextHeight;
    } cases[] = {
        {-1, {100, 100, 830, 400}, 40},
        {0, {100, 100, 400, 280}, 30},
        {1, {600, 100, 830, 400}, 50},
    };
    for (const auto& test : cases) {
        maker.Block.TextDirection = test.Direction;
        maker.Block.CalculateTextProperties();
        EXPECT_EQ(maker.Block.GetContentRect(), test.ContentRect) << test.Direction;
        EXPECT_EQ(maker.Block.GetTextHeight(), test.TextHeight) << test.Direction;
    }
}

TEST(RxycBlock, OnlyNewCutsCountForTheQuality) {
    Support::CBlockMaker maker({0, 0, 100, 100});
    CRxycBlock& block = maker.Block;
    EXPECT_EQ(block.GetInnerCutsQuality(), CQuality::WorstQuality);
    const Kst::CPtr<CSplitPoint> outer = new CSplitPoint(true, {0, 0, 2, 100}, SPK_WhiteGap);
    const Kst::CPtr<CSplitPoint> inner = new CSplitPoint(true, {50, 0, 52, 100}, SPK_WhiteGap);
    outer->SetQuality(100);
    inner->SetQuality(700);
    block.SetBoundary(RBS_Left, outer.Ptr());
    CRxycBlock* const child = new CRxycBlock(block.GetPage(), {0, 0, 50, 100});
    block.AppendChild(child);
    child->CopyBoundaries(block);
    EXPECT_EQ(block.GetInnerCutsQuality(), CQuality::BestQuality);
    child->SetBoundary(RBS_Right, inner.Ptr());
    EXPECT_EQ(block.GetInnerCutsQuality(), CQuality(700));
    EXPECT_EQ(child->GetInnerRect(), CSRect(2, 0, 50, 100));
}

TEST(RxycTools, ToleranceGrowsWithBothRects) {
    const struct {
        CSRect Rect;
        CSRect OuterRect;
        bool IsExceeding;
    } cases[] = {
        {{10, 10, 50, 50}, {0, 0, 400, 400}, false}, {{-10, 100, 30, 140}, {0, 0, 400, 400}, false},
        {{-11, 100, 29, 140}, {0, 0, 400, 400}, true}, {{100, 371, 140, 411}, {0, 0, 400, 400}, true},
        {{100, -6, 140, 34}, {0, 0, 400, 40}, true}, // a low outer rectangle allows 5
    };
    for (const auto& test : cases)
        EXPECT_EQ(ExceedsRectWithTolerance(test.Rect, test.OuterRect), test.IsExceeding) << test.Rect.Left;
}

TEST(RxycTools, IntricateLettersAreReadLessSurely) {
    CWordFragment word;
    word.SetQuality(256);
    for (int kind = 0; kind <= 14; kind++) {
        const bool isIntricate = (kind >= 4 && kind <= 7) || kind == 9 || kind >= 12;
        EXPECT_EQ(IsReliableTextFragment(TLanguageKind(kind), word), isIntricate) << kind;
    }
    EXPECT_TRUE(Support::IsInternalError([&] { IsReliableTextFragment(TLanguageKind(15), word); }));
}

TEST(RxycTools, DistanceSkipsWordsBesideTheRect) {
    Support::CBlockMaker maker({0, 0, 1000, 1000});
    maker.AddWord({100, 100, 200, 130});
    maker.AddWord({600, 300, 700, 330});
    EXPECT_EQ(GetDistanceToNearestReliableWord({0, 150, 1000, 155}, maker.Block, false), 20);
    EXPECT_EQ(GetDistanceToNearestReliableWord({650, 0, 655, 1000}, maker.Block, true), 450);
    EXPECT_EQ(GetDistanceToNearestReliableWord({0, 110, 1000, 320}, maker.Block, false), -1);
}

TEST(RxycBlockDivision, CutsAvoidProtectedRects) {
    const struct {
        const char* Name;
        Kst::CArray<CSRect> ProtectedRects;
        int Cut; // the gap is 100 to 140
    } cases[] = {
        {"nothing is protected", {}, 120},
        {"from below", {{110, 0, 300, 50}}, 110},
        {"from above", {{50, 0, 130, 50}}, 130},
        {"no room", {{50, 0, 300, 50}}, 120},
        {"two", {{50, 0, 125, 50}, {135, 0, 300, 50}}, 125},
        {"outside", {{110, 500, 300, 600}}, 120},
    };
    Support::CBlockMaker maker({0, 0, 400, 400});
    for (const auto& test : cases) {
        Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
        splitPoints.Add(new CSplitPoint(true, {398, 0, 402, 400}, SPK_WhiteGap)); // nothing is left behind it
        splitPoints.Add(new CSplitPoint(true, {100, 0, 140, 400}, SPK_WhiteGap));
        Kst::CPointerArray<CRxycBlock> children;
        CreateChildBlocks(maker.Block, true, test.ProtectedRects, splitPoints, children);
        ASSERT_EQ(children.Size(), 2) << test.Name;
        EXPECT_EQ(children[0]->GetRect(), CSRect(0, 0, test.Cut, 400)) << test.Name;
        EXPECT_EQ(children[0]->GetBoundary(RBS_Right), splitPoints[0].Ptr());
        EXPECT_EQ(children[1]->GetBoundary(RBS_Left), splitPoints[0].Ptr());
        EXPECT_EQ(children[1]->GetBoundary(RBS_Top), nullptr);
    }
}

TEST(RxycBlockDivision, MovedCutDoesNotPassTheNextOne) {
    Support::CBlockMaker maker({0, 0, 400, 400});
    Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
    splitPoints.Add(new CSplitPoint(true, {100, 0, 260, 400}, SPK_WhiteGap));
    splitPoints.Last()->SetPosition(120);
    splitPoints.Add(new CSplitPoint(true, {110, 0, 150, 400}, SPK_WhiteGap));
    Kst::CPointerArray<CRxycBlock> children;
    CreateChildBlocks(maker.Block, true, {{50, 0, 200, 400}}, splitPoints, children);
    ASSERT_EQ(children.Size(), 2);
    EXPECT_EQ(children[0]->GetRect(), CSRect(0, 0, 200, 400));
    EXPECT_EQ(children[1]->GetRect(), CSRect(200, 0, 400, 400));
}

TEST(RxycBlockDivision, RestGetsTheWordsThatNoChildHoldsWhole) {
    Support::CBlockMaker maker({0, 0, 400, 400});
    const CWordFragment* inside = maker.AddWord({10, 10, 50, 30});
    const CWordFragment* across = maker.AddWord({80, 10, 150, 30});
    const CWordFragment* outside = maker.AddWord({200, 10, 250, 30});
    Kst::CPointerArray<CRxycBlock> children;
    children.Add(new CRxycBlock(maker.Block.GetPage(), {0, 0, 100, 400}));
    CRxycBlock rest(maker.Block.GetPage(), {0, 0, 400, 400});
    DistributeWordFragmentsWithRest(maker.Block, children, rest);
    const CWordFragments& childWords = children.First()->GetWordFragments();
    ASSERT_EQ(childWords.Size(), 2);
    EXPECT_EQ(childWords[0], inside);
    EXPECT_EQ(childWords[1], across);
    ASSERT_EQ(rest.GetWordFragments().Size(), 2);
    EXPECT_EQ(rest.GetWordFragments()[0], across);
    EXPECT_EQ(rest.GetWordFragments()[1], outside);
}

TEST(RxycBlockDivision, WordsAndLinesAcrossACutLowerItsQuality) {
    Support::CBlockMaker maker({0, 0, 400, 400});
    Kst::CArray<Kst::CPtr<CSplitPoint>> splitPoints;
    splitPoints.Add(new CSplitPoint(true, {100, 0, 125, 400}, SPK_WhiteGap));
    EXPECT_EQ(CalculateSplitQuality(maker.Block, true, splitPoints, {}), CQuality(512)); // 25 of 50 pixels

    CWordFragment* const word = maker.AddWord({90, 10, 190, 110});
    EXPECT_EQ(CalculateSplitQuality(maker.Block, true, splitPoints, {}), CQuality(384)); // 2500 of 10000

    const Kst::CPtr<CLineFragment> line = new CLineFragment(word);
    EXPECT_EQ(CalculateSplitQuality(maker.Block, true, splitPoints, {line.Ptr()}),
        CQuality(384) * CQuality(1024 - line->GetTextQuality().ToInt()));
    splitPoints.First()->SetPosition(200); // beside the line
    EXPECT_EQ(CalculateSplitQuality(maker.Block, true, splitPoints, {line.Ptr()}), CQuality(384));
}

TEST(CutoutExpander, WidensToTheNearestSideUnlessWordsStandThere) {
    const struct {
        CSRect Rect;
        CSRect ExpandedRect;
    } cases[] = {
        {{0, 400, 500, 500}, {0, 400, 500, 500}},
        {{300, 400, 500, 500}, {0, 400, 500, 500}},
        {{400, 300, 500, 600}, {400, 0, 500, 600}},
        {{500, 500, 900, 900}, {500, 500, 900, 1000}}, // the bottom before the right
        {{100, 100, 300, 300}, {100, 0, 300, 300}}, // the top before the left
        {{600, 300, 900, 500}, {}},
    };
    Support::CBlockMaker maker({0, 0, 1000, 1000});
    maker.AddWord({920, 350, 980, 380});
    for (const auto& test : cases)
        EXPECT_EQ(CCutoutExpander(maker.Block).ExpandRect(test.Rect), test.ExpandedRect) << test.Rect.Left;
}
