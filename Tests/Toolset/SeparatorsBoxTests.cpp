/*
 * Tests a box with four sides, where a side has both a list of separators and a rectangle. The
 * covered length is worked out from the lists and the rectangle of the box, the inner rectangle
 * from the rectangles of the sides. RecalculateRect connects the two by deriving a side's
 * rectangle from its list.
 */
#include <SeparatorsBox.h>

#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

int calculateCoveredLengthAtTop(const std::vector<CSRect>& rects) {
    std::vector<CBlackSeparator> separators;
    for (const CSRect& rect : rects)
        separators.emplace_back(rect, false);
    CSeparatorsBox box;
    box.Rect = CSRect(10, 10, 110, 60);
    // Addresses are taken once the vector is full, because its growth could move the separators
    // and leave the side with dangling pointers.
    for (const CBlackSeparator& separator : separators)
        box.GetTopSide().Separators.Add(&separator);
    return box.CalculateCoveredLength();
}

}

TEST(SeparatorsBox, MeasuresCoveredOutline) {
    // The top side runs from 10 to 110, and what sticks out at either end is cut off.
    EXPECT_EQ(calculateCoveredLengthAtTop({CSRect(-5, 8, 200, 10)}), 100);
    EXPECT_EQ(calculateCoveredLengthAtTop({CSRect(60, 8, 110, 10), CSRect(10, 8, 60, 10)}), 100);
    // The common part from 50 to 70 counts once: 60 + 60 - 20 = 100.
    EXPECT_EQ(calculateCoveredLengthAtTop({CSRect(10, 8, 70, 10), CSRect(50, 8, 110, 10)}), 100);
    EXPECT_EQ(calculateCoveredLengthAtTop({CSRect(20, 8, 30, 10), CSRect(40, 8, 45, 10)}), 15);
    // The first rectangle has no height, and the second starts at 110, where the side has already
    // ended.
    EXPECT_EQ(calculateCoveredLengthAtTop({CSRect(20, 8, 30, 8), CSRect(110, 8, 120, 10)}), 0);

    // Each side counts for itself, along its own direction.
    const CBlackSeparator horz(CSRect(10, 8, 60, 10), false);
    const CDottedSeparator vert(CSRect(8, 20, 10, 50), true);
    CSeparatorsBoxSide horzSide;
    horzSide.Separators.Add(&horz);
    CSeparatorsBoxSide vertSide;
    vertSide.Separators.Add(&vert);
    CSeparatorsBox box;
    box.SetSides(vertSide, horzSide, vertSide, horzSide);
    EXPECT_EQ(box.CalculateCoveredLength(), 0); // no box
    box.Rect = CSRect(10, 10, 110, 60);
    // Both opposite sides use the same separator, so its position across the side does not matter:
    // vert lies at column 8 and still counts at the right.
    EXPECT_EQ(box.CalculateCoveredLength(), 50 + 50 + 30 + 30);
}

TEST(SeparatorsBox, ShrinksToInsideOfSides) {
    CSeparatorsBox box;
    EXPECT_EQ(box.GetInnerRect(), CSRect());
    box.Rect = CSRect(0, 0, 100, 100);
    box.GetLeftSide().Rect = CSRect(10, 0, 12, 100);
    EXPECT_EQ(box.GetInnerRect(), CSRect(12, 0, 100, 100));
    box.GetTopSide().Rect = CSRect(0, -5, 100, -3); // outside
    box.GetRightSide().Rect = CSRect(90, 5, 90, 60); // empty
    box.GetBottomSide().Rect = CSRect(0, 95, 100, 105);
    // A side that lies outside the box or is empty moves nothing; the bottom side pulls the edge
    // up to its own top, 95.
    EXPECT_EQ(box.GetInnerRect(), CSRect(12, 0, 100, 95));
}

TEST(SeparatorsBox, KnowsItsSeparators) {
    const CBlackSeparator black(CSRect(0, 0, 50, 2), false);
    const CBlackSeparator twin(CSRect(0, 0, 50, 2), false);
    const CDottedSeparator dotted(CSRect(60, 1, 100, 4), false);
    CSeparatorsBox box;
    box.GetTopSide().Separators = {&black, &dotted};
    EXPECT_EQ(box.GetSidesCount(), 1);
    EXPECT_EQ(box.GetSeparatorKinds(), 1u << SK_Black | 1u << SK_Dotted);
    EXPECT_TRUE(box.HasSeparator(&dotted));
    EXPECT_FALSE(box.HasSeparator(&twin));
    box.GetTopSide().RecalculateRect();
    // The rectangle encloses both separators, with the gap from 50 to 60 between them.
    EXPECT_EQ(box.GetTopSide().Rect, CSRect(0, 0, 100, 4));
}
