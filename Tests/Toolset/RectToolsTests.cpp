/*
 * Checks unions and intersections of rectangles in which empty operands do not count, and rounding
 * to the nearest integer.
 */
#include <RectTools.h>
#include <Rounding.h>

#include <gtest/gtest.h>

using namespace Folian;

TEST(RectTools, IgnoresEmptyRects) {
    const CSRect rect(10, 10, 20, 20);
    const CSRect empty(5, 5, 5, 20);
    EXPECT_EQ(UniteRects(empty, rect), rect);
    EXPECT_EQ(UniteRects(rect, empty), rect);
    // The result is the default rectangle, not one of the empty operands.
    EXPECT_EQ(UniteRects(empty, empty), CSRect());
    EXPECT_EQ(IntersectRects(rect, CSRect(20, 10, 30, 20)), CSRect()); // they touch
    EXPECT_EQ(IntersectRects(rect, CSRect(15, 0, 30, 12)), CSRect(15, 10, 20, 12));
}

TEST(RectTools, UnitesRectsOfThingsAndPointers) {
    struct CThing {
        CSRect Rect;
    };
    // The second thing has no width and adds nothing, so the array and the pointers, which skip
    // it, give the same union.
    const CThing things[] = {{{10, 10, 20, 20}}, {{5, 5, 5, 20}}, {{15, 0, 30, 12}}};
    const CThing* const pointers[] = {&things[0], &things[2]};
    EXPECT_EQ(UniteRects(things), CSRect(10, 0, 30, 20));
    EXPECT_EQ(UniteRects(pointers), CSRect(10, 0, 30, 20));
    EXPECT_EQ(UniteRects(Kst::CArray<CSRect>()), CSRect());
}

TEST(RectTools, RoundsHalvesAwayFromZero) {
    EXPECT_EQ(Round(2.5), 3);
    EXPECT_EQ(Round(-2.5), -3);
    EXPECT_EQ(Round(0.49999), 0);
    // The half goes away from zero here too, to -1 and not to 0.
    EXPECT_EQ(Round(-0.5), -1);
    EXPECT_EQ(Round(1e9), 1000000000);
}
