/*
 * Checks that boxes are built from horizontal and vertical rules whose ends meet at corners.
 * buildBoxes splits the rules by direction, runs the builder and returns the rectangles, after
 * checking that a box has four sides. The tests vary open corners, missing sides, the room between
 * corners and rules that two boxes could share.
 */
#include "Finders/Separators/CornersSeparatorsBoxesBuilder.h"
#include "Support/Rules.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

using Support::CRects;
using Support::JoinRects;
using Support::MakeFrame;

CRects buildBoxes(const CRects& rules, int minCornersGap = 10, int maxEndsDistance = 4) {
    const Support::CRules separators(rules);
    Kst::CArray<CSeparatorsBox> boxes;
    CCornersSeparatorsBoxesBuilder(separators.Horizontal, separators.Vertical, minCornersGap, maxEndsDistance)
        .BuildBoxes(boxes);
    CRects rects;
    for (const CSeparatorsBox& box : boxes) {
        EXPECT_EQ(box.GetSidesCount(), 4);
        rects.push_back(box.Rect);
    }
    return rects;
}

}

TEST(CornersSeparatorsBoxesBuilder, FindsFrames) {
    const CSRect outer(100, 100, 500, 400);
    const CSRect inner(150, 150, 450, 350);
    CRects openCorner = MakeFrame(outer);
    openCorner[0].Right = 440; // the top right corner is open
    CRects openSide = MakeFrame(outer);
    openSide.pop_back();
    const struct {
        const char* Name;
        CRects Rules;
        CRects Boxes;
    } cases[] = {
        {"one frame", MakeFrame(outer), {outer}},
        {"an open corner", openCorner, {outer}},
        {"an open side", openSide, {}},
        {"a frame in a frame", JoinRects(MakeFrame(outer), MakeFrame(inner)), {outer, inner}},
        {"nothing", {}, {}},
    };
    for (const auto& test : cases) {
        CRects boxes = buildBoxes(test.Rules);
        // Sorted so that the comparison does not depend on the order in which the builder returns
        // the boxes.
        std::sort(boxes.begin(), boxes.end());
        EXPECT_EQ(boxes, test.Boxes) << test.Name;
    }
}

TEST(CornersSeparatorsBoxesBuilder, CornersStandApart) {
    const CRects rules = MakeFrame({100, 100, 500, 130}); // 26 pixels between the corners of a side
    // The gap must be larger than the minimum: 26 passes for 25 and fails for 26.
    EXPECT_EQ(buildBoxes(rules, 25).size(), 1U);
    EXPECT_TRUE(buildBoxes(rules, 26).empty());
}

// The left side belongs to a frame that it fits and to a lower one, below which it goes on.
TEST(CornersSeparatorsBoxesBuilder, SharedSeparatorsGoToTheBetterBox) {
    // The last two rules would close a smaller box with the same top and left rules. The left rule
    // ends at 400, level with the large frame but 2 pixels below the bottom of the small one, so
    // the large one keeps it.
    const CRects rules{{100, 100, 500, 102}, {100, 398, 500, 400}, {100, 100, 102, 400}, {498, 100, 500, 400},
        {102, 396, 300, 398}, {298, 100, 300, 398}};
    EXPECT_EQ(buildBoxes(rules), (CRects{{100, 100, 500, 400}}));
}
