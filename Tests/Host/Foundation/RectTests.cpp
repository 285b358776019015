/*
 * Runs one table of relations over both the 32-bit and the 16-bit rectangle, then covers what sets
 * them apart: deflating past the middle, stopping at the ends of the range, and narrowing.
 * Coordinates are given as left, top, right, bottom.
 */
#include <gtest/gtest.h>
#include <Rect.h>

using Kst::CRect;

template <class TRect> class Rects : public testing::Test {};
using TRects = testing::Types<CRect, CSRect>;
TYPED_TEST_SUITE(Rects, TRects);

TYPED_TEST(Rects, Relations) {
    using R = TypeParam;
    const R rect(0, 0, 10, 10);
    struct {
        R Other;
        // Inclusion looks only at the sides, so an empty or turned rectangle can be included
        // without intersecting. Right and bottom are exclusive, which is why rectangles that
        // merely touch have nothing in common.
        bool IsIncluded, Intersects;
        R Common, United;
    } const cases[] = {
        {{0, 0, 10, 10}, true, true, rect, rect},
        {{2, 3, 4, 5}, true, true, {2, 3, 4, 5}, rect},
        {{-5, 2, 5, 12}, false, true, {0, 2, 5, 10}, {-5, 0, 10, 12}},
        {{10, 0, 20, 10}, false, false, {}, {0, 0, 20, 10}}, // touches
        {{4, 4, 4, 8}, true, false, {}, rect}, // empty, but its sides lie inside
        {{8, 8, 2, 2}, true, false, {}, rect}, // turned around
        {{20, 20, 15, 15}, false, false, {}, rect},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(rect.IncludesRect(test.Other), test.IsIncluded);
        EXPECT_EQ(rect.Intersects(test.Other), test.Intersects);
        EXPECT_EQ(test.Other.Intersects(rect), test.Intersects);
        R common = rect;
        common.IntersectRect(test.Other);
        EXPECT_EQ(common, test.Common);
        R united = rect;
        united.UnionRect(test.Other);
        EXPECT_EQ(united, test.United);
        // The union is taken from both sides, since an empty rectangle must be ignored as receiver
        // and as argument alike.
        united = test.Other;
        united.UnionRect(rect);
        EXPECT_EQ(united, test.United);
    }
    R empty(5, 5, 1, 1);
    EXPECT_TRUE(empty.IsEmpty());
    EXPECT_EQ(empty.Area(), 0);
    empty.UnionRect(R(7, 7, 7, 9));
    // Two empty rectangles unite to the zero rectangle, not to either of them.
    EXPECT_EQ(empty, R());
}

TEST(Rect, AreaNeedsMoreThan32Bits) {
    EXPECT_EQ(CRect(0, 0, 100000, 100000).Area(), 10000000000);
    EXPECT_EQ(CSRect(-32768, -32768, 32767, 32767).Area(), 65535LL * 65535);
}

TEST(Rect, DeflatingTurnsOnly32BitRectanglesAround) {
    CRect rect(0, 0, 10, 20);
    rect.DeflateRect(6);
    EXPECT_EQ(rect, CRect(6, 6, 4, 14));
    CSRect shortRect(0, 0, 10, 20);
    shortRect.DeflateRect(6);
    // The right side would become 10 - 6 = 4, left of the new left side 6, so it stops at 6. The
    // 32-bit rectangle above keeps the 4.
    EXPECT_EQ(shortRect, CSRect(6, 6, 6, 14));
    shortRect.InflateRect(2, 1);
    EXPECT_EQ(shortRect, CSRect(4, 5, 8, 15));
    shortRect.OffsetRect(-4, 5);
    EXPECT_EQ(shortRect, CSRect(0, 10, 4, 20));
}

TEST(Rect, InflatingStopsAtTheEndsOfTheRange) {
    CSRect rect(-32760, 10, 32760, 20);
    // The second amount does not fit 16 bits itself, so the sums must be limited before they are
    // narrowed.
    rect.InflateRect(100, 100000);
    EXPECT_EQ(rect, CSRect(-32768, -32768, 32767, 32767));
    rect = CSRect(32000, 0, 32700, 10);
    rect.DeflateRect(1000, 2);
    // Left would be 33000 and stops at 32767; right falls to 31700 and is raised to left.
    EXPECT_EQ(rect, CSRect(32767, 2, 32767, 8));
}

TEST(Rect, NarrowingKeepsTheLowBits) {
    // 65537 is 65536 + 1 and leaves 1, 70000 - 65536 leaves 4464, and 32768 turns into -32768.
    EXPECT_EQ(CSRect(CRect(65537, -1, 32768, 70000)), CSRect(1, -1, -32768, 4464));
    const CRect wide = CSRect(-1, 2, 3, 4);
    EXPECT_EQ(wide, CRect(-1, 2, 3, 4));
}

TEST(Rect, OrderIsLeftTopRightBottom) {
    // In each step the first side that differs grows while a later one may shrink, so a wrong
    // priority of the sides would show.
    const CSRect ordered[] = {{0, 9, 9, 9}, {1, 0, 9, 9}, {1, 1, 0, 9}, {1, 1, 1, 0}, {1, 1, 1, 1}};
    for (int i = 1; i < 5; i++) {
        EXPECT_LT(ordered[i - 1], ordered[i]);
        EXPECT_LT(CRect(ordered[i - 1]), CRect(ordered[i]));
    }
}
