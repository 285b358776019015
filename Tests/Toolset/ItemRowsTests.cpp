/*
 * Checks how items are grouped into rows from top to bottom, whatever their order in the input.
 */
#include <ItemRows.h>

#include <gtest/gtest.h>

using namespace Folian;

TEST(ItemRows, EndAboveTheFirstMiddleBelowThem) {
    const auto getRect = [](const CSRect& rect) { return rect; };
    const CSRect first(0, 0, 9, 20);
    // An item joins the row if its middle is above the row's bottom, here 20: top 9 gives the
    // middle 19, top 10 gives 20 and opens a new row.
    const struct {
        CSRect Next;
        int RowsCount;
    } cases[] = {{{20, 9, 29, 30}, 1}, {{20, 10, 29, 30}, 2}, {{20, 18, 29, 20}, 1}, {{20, 21, 29, 40}, 2}};
    for (const auto& [next, rowsCount] : cases) {
        const auto rows = FindItemRows<CSRect>({next, first}, getRect);
        ASSERT_EQ(rows.Size(), rowsCount) << next.Top;
        EXPECT_EQ(rows.First().Items.First(), first);
        EXPECT_EQ(rows.Last().Rect.Bottom, std::max(next.Bottom, first.Bottom));
    }
    // The lower end of the whole row counts.
    EXPECT_EQ(FindItemRows<CSRect>({first, {20, 9, 29, 30}, {40, 14, 49, 34}}, getRect).Size(), 1);
}
