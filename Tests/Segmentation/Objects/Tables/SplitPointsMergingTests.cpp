/*
 * Checks how MergeCloseSplitPoints joins cuts that lie near each other. Vertical cuts are built
 * from their left and right edges, the list is merged in place, and the extents that remain are
 * compared with the expected ones. Further tests look at the order of the result, at its quality
 * and at text lying between two cuts.
 */
#include "Objects/Tables/SplitPointsMerging.h"
#include <gtest/gtest.h>
#include <LineFragment.h>

using namespace Folian;

namespace {

struct CCut {
    int Left, Right;
    unsigned Kind = SPK_WhiteGap;
};

CSplitPoints makeCuts(const std::vector<CCut>& cuts) {
    CSplitPoints splitPoints;
    for (const CCut& cut : cuts)
        splitPoints.Add(new CSplitPoint(true, {cut.Left, 0, cut.Right, 100}, cut.Kind));
    return splitPoints;
}

std::vector<std::pair<int, int>> getExtents(const CSplitPoints& splitPoints) {
    std::vector<std::pair<int, int>> extents;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        extents.emplace_back(splitPoint->GetLeft(), splitPoint->GetRight());
    return extents;
}

}

TEST(SplitPointsMerging, JoinsWhatIsOneCut) {
    constexpr unsigned Rule = SPK_BlackSeparator;
    const struct {
        const char* What;
        std::vector<CCut> Cuts;
        int Tolerance;
        TSplitPointKindsMode Mode;
        std::vector<std::pair<int, int>> Result;
    } cases[] = {{"4 apart", {{10, 12, Rule}, {16, 18, Rule}}, 8, SKM_Any, {{10, 18}}},
        {"6 apart", {{10, 12, Rule}, {18, 20, Rule}}, 8, SKM_Any, {{10, 12}, {18, 20}}},
        {"touching", {{10, 12}, {12, 14}}, 0, SKM_Any, {{10, 14}}},
        {"one apart", {{10, 12}, {13, 14}}, 0, SKM_Any, {{10, 12}, {13, 14}}},
        {"a chain", {{10, 12}, {14, 16}, {18, 20}}, 4, SKM_Any, {{10, 20}}},
        {"white beside a rule", {{10, 12, Rule}, {12, 20}}, 0, SKM_Any, {{10, 20}}},
        {"white between rules", {{10, 12, Rule}, {12, 20}, {20, 22, Rule}}, 0, SKM_Any, {{10, 12}, {20, 22}}},
        {"other kinds", {{10, 12, Rule}, {12, 14, SPK_DottedSeparator}}, 0, SKM_Equal, {{10, 12}, {12, 14}}},
        {"common kinds", {{10, 12, Rule}, {12, 14, Rule | SPK_DottedSeparator}}, 0, SKM_Common, {{10, 14}}}};
    // The gap between the facing edges decides, and here gaps of up to half the tolerance join:
    // with 8, 16 - 12 = 4 joins but 18 - 12 = 6 does not. The chain joins through its gaps of 2,
    // although its ends are 6 apart. White space held between two rules disappears without joining
    // them.
    for (const auto& test : cases) {
        CSplitPoints splitPoints = makeCuts(test.Cuts);
        MergeCloseSplitPoints(splitPoints, test.Tolerance, test.Mode);
        EXPECT_EQ(getExtents(splitPoints), test.Result) << test.What;
    }
}

TEST(SplitPointsMerging, KeepsHorizontalCutsFirst) {
    CSplitPoints splitPoints = makeCuts({{50, 52}, {10, 12}});
    splitPoints.Add(new CSplitPoint(false, {0, 10, 90, 12}, SPK_WhiteGap));
    MergeCloseSplitPoints(splitPoints, 8);
    // The gap from 12 to 50 is far beyond the tolerance, so three cuts remain and only their order
    // changes: the vertical ones get sorted by position behind the horizontal one.
    ASSERT_EQ(splitPoints.Size(), 3);
    EXPECT_FALSE(splitPoints[0]->IsVertical());
    EXPECT_EQ(splitPoints[1]->GetLeft(), 10);
}

// Longer cuts count for more in the quality.
TEST(SplitPointsMerging, CombinesTheQualities) {
    CSplitPoints splitPoints = makeCuts({{10, 12}});
    splitPoints.Add(new CSplitPoint(true, {12, 0, 14, 300}, SPK_WhiteGap));
    splitPoints[0]->SetQuality(400);
    splitPoints[1]->SetQuality(800);
    MergeCloseSplitPoints(splitPoints, 0, SKM_Any);
    ASSERT_EQ(splitPoints.Size(), 1);
    // Weighted by length: (100 * 400 + 300 * 800) / 400 = 700.
    EXPECT_EQ(splitPoints[0]->GetQuality(), 700);
}

TEST(SplitPointsMerging, LeavesTextBetweenTwoCuts) {
    const struct {
        CSRect Text;
        bool AreMerged;
    } cases[] = {{{20, 10, 40, 30}, false}, {{24, 10, 60, 30}, false}, // 16 of the gap of 20
        {{26, 10, 60, 30}, true}, {{20, 90, 40, 110}, true}}; // the last one reaches out below
    for (const auto& test : cases) {
        const Kst::CPtr<CLineFragments> lines = new CLineFragments;
        lines->AddObject(new CLineFragment(new CWordFragment(test.Text)));
        lines->AddObject(new CLineFragment(new CWordFragment({100, 10, 200, 30})));
        CSplitPoints splitPoints = makeCuts({{18, 20}, {40, 42}});
        // The gap of 20 is half the tolerance, so the cuts join unless text holds them apart. Text
        // starting at 26 covers only 14 of that gap, which is too little.
        MergeCloseSplitPoints(splitPoints, 40, SKM_Any, lines.Ptr());
        EXPECT_EQ(splitPoints.Size(), test.AreMerged ? 1 : 2) << test.Text.Left;
    }
}
