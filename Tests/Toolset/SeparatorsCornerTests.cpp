/*
 * Tests how corners are built where an end of a horizontal separator meets an end of a vertical
 * one, how a corner is named by its place in a box, and the search for a pair of separators that
 * do not meet. The builder takes both lists and a tolerance, 3 in these tests. Corners refer to
 * the separators they were built from, which have to live as long as they do.
 */
#include <SeparatorsCorner.h>

#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

const CBlackSeparator HorzSeparator(CSRect(100, 50, 300, 52), false);

std::vector<CSRect> findCorners(const CSRect& vertRect, const CBlackSeparator& horzSeparator = HorzSeparator) {
    const CBlackSeparator vertSeparator(vertRect, true);
    Kst::CPointerArray<CSeparatorsCorner> corners;
    CSeparatorsCornersBuilder({&horzSeparator}, {&vertSeparator}, 3).BuildCorners(corners);
    // The corners refer to vertSeparator, which ends with this function, so their rectangles are
    // copied out.
    std::vector<CSRect> rects;
    for (const CSeparatorsCorner* corner : corners) {
        EXPECT_EQ(&corner->GetHorzSeparator(), &horzSeparator);
        EXPECT_EQ(&corner->GetVertSeparator(), &vertSeparator);
        rects.push_back(corner->GetRect());
    }
    return rects;
}

}

TEST(SeparatorsCornersBuilder, JoinsEndsThatMeet) {
    using CRects = std::vector<CSRect>;
    // A corner has the columns of the vertical separator and the rows of the horizontal one.
    EXPECT_EQ(findCorners(CSRect(99, 51, 101, 200)), (CRects{CSRect(99, 50, 101, 52)}));
    // This holds across a gap too: the vertical separator stops at row 49, yet the corner covers
    // rows 50 and 51.
    EXPECT_EQ(findCorners(CSRect(299, 0, 301, 49)), (CRects{CSRect(299, 50, 301, 52)}));
    EXPECT_TRUE(findCorners(CSRect(99, 40, 101, 200)).empty()); // crosses
    EXPECT_TRUE(findCorners(CSRect(199, 52, 201, 200)).empty()); // meets the middle

    // Gaps of 3 along one axis are as far as it goes; 2 and 2 are within, 3 and 1 are not.
    EXPECT_EQ(findCorners(CSRect(100, 55, 102, 200)).size(), 1u);
    EXPECT_TRUE(findCorners(CSRect(100, 56, 102, 200)).empty());
    // The gap is 100 - 98 = 2 across and 54 - 52 = 2 down. One more row makes it 2 and 3, which
    // fails though neither exceeds 3, so the two gaps are judged together.
    EXPECT_EQ(findCorners(CSRect(96, 54, 98, 200)).size(), 1u);
    EXPECT_TRUE(findCorners(CSRect(96, 55, 98, 200)).empty());

    // A vertical separator as short as this begins and ends there.
    EXPECT_EQ(findCorners(CSRect(298, 48, 300, 54)).size(), 2u);

    // At the far edge of the largest page.
    const CBlackSeparator last(CSRect(32000, 32760, 32766, 32762), false);
    // Widening by the tolerance leads past the largest signed 16-bit value, 32766 + 3 = 32769, and
    // the corner must be found all the same.
    EXPECT_EQ(findCorners(CSRect(32764, 100, 32766, 32760), last).size(), 1u);
}

TEST(SeparatorsCorner, NamesCornerOfBox) {
    // The type follows from the centres, and this one is at column 200, row 51. A vertical area
    // centred at column 100, row 125 lies to the left and reaches down, which makes a top left
    // corner. Equal centres go to the bottom right.
    const CRectangularArea horz(CSRect(100, 50, 300, 52));
    const auto getType = [&](const CSRect& vertRect) {
        const CRectangularArea vert(vertRect);
        return CSeparatorsCorner(horz, vert).GetType();
    };
    EXPECT_EQ(getType(CSRect(99, 51, 101, 200)), SCT_TopLeft);
    EXPECT_EQ(getType(CSRect(299, 51, 301, 200)), SCT_TopRight);
    EXPECT_EQ(getType(CSRect(99, 0, 101, 51)), SCT_BottomLeft);
    EXPECT_EQ(getType(CSRect(299, 0, 301, 51)), SCT_BottomRight);
    EXPECT_EQ(getType(CSRect(199, 41, 201, 61)), SCT_BottomRight); // the same centre

    const CRectangularArea vert(CSRect(299, 0, 301, 51));
    EXPECT_EQ(CSeparatorsCorner(horz, vert).GetSeparatorsRect(), CSRect(100, 0, 301, 52));
}

TEST(SeparatorsCorner, FindsPairThatDoesNotMeet) {
    const CSRect rect(100, 100, 200, 200);
    const CBlackSeparator vert(CSRect(90, 120, 92, 300), true);
    const auto hasPair = [&](const CSRect& horzRect, int minLength = 50) {
        const CBlackSeparator horz(horzRect, false);
        return HasDisjointSeparatorsPair(rect, minLength, {&vert}, {&horz});
    };
    // The horizontal one begins at column 92, where the vertical one ends, and ends at row 120,
    // where the vertical one begins. Sharing a single row or column would already rule the pair
    // out.
    EXPECT_TRUE(hasPair(CSRect(92, 118, 150, 120))); // they touch in rows and columns
    EXPECT_FALSE(hasPair(CSRect(92, 119, 150, 121))); // common rows
    EXPECT_FALSE(hasPair(CSRect(91, 118, 150, 120))); // a common column
    // It is 150 - 92 = 58 long.
    EXPECT_FALSE(hasPair(CSRect(92, 118, 150, 120), 59)); // too short
    // It now spans columns 100 to 200 of the rectangle with neither end between them, whereas 150
    // lies between.
    EXPECT_FALSE(hasPair(CSRect(92, 118, 200, 120))); // ends outside the columns
    EXPECT_FALSE(HasDisjointSeparatorsPair(rect, 50, {&vert}, {}));
    EXPECT_FALSE(HasDisjointSeparatorsPair(CSRect(), 50, {&vert}, {&HorzSeparator}));
}
