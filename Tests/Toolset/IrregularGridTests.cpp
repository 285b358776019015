/*
 * Checks a grid with uneven rows and columns that finds objects by the cells they cover. Objects
 * are added by pointer, and queries take a range of cells with both ends included. The tests place
 * single rectangles and see which cells are occupied, convert between rectangles and ranges, and
 * walk over many objects that span several cells.
 */
#include <gtest/gtest.h>
#include <IrregularGrid.h>
#include <string>
#include <Support/Exceptions.h>

namespace {

using namespace Folian;

// The grid learns the place of an object through GetRect.
struct CItem {
    CSRect Rect;
    const CSRect& GetRect() const { return Rect; }
};

using CGrid = CIrregularGrid<CItem>;

// Row lines at 10 and 20 and column lines at 30 and 60 divide this into three by three cells.
const CSRect GridRect(0, 0, 100, 50);

// One digit for each bound, which is unambiguous as the indexes stay below ten.
std::string getText(const CGridRange& range) {
    return std::to_string(range.FirstRow) + std::to_string(range.LastRow) + std::to_string(range.FirstColumn) +
        std::to_string(range.LastColumn);
}

}

TEST(IrregularGrid, ObjectsLieInTheCellsThatTheyCover) {
    struct {
        CSRect Rect;
        // Touching a line does not count as covering the cell beyond: 30 to 60 is column 1 alone,
        // while 29 to 31 covers columns 0 and 1.
        const char* Cells; // first and last row, first and last column
    } const cases[] = {
        {{0, 10, 30, 20}, "1100"}, // between the lines
        {{0, 5, 30, 25}, "0200"}, {{29, 9, 31, 11}, "0101"}, {{30, 20, 60, 50}, "2211"}, {{-50, -50, 200, 200}, "0202"},
        {{-50, -50, -40, -40}, "0000"}, // outside, on the nearest cell
        {{200, 200, 300, 300}, "2222"}, {{70, 10, 70, 10}, "1122"}, // without area
    };
    for (const auto& [rect, cells] : cases) {
        CGrid grid(GridRect, {10, 20}, {30, 60});
        const CItem item{rect};
        grid.AddObject(&item);
        // An inverted range, so that the first occupied cell sets all four bounds.
        CGridRange found{9, -1, 9, -1};
        for (int row = 0; row < 3; row++)
            for (int column = 0; column < 3; column++)
                if (!grid.IsRangeEmpty({row, row, column, column}))
                    found = {std::min(found.FirstRow, row), std::max(found.LastRow, row),
                        std::min(found.FirstColumn, column), std::max(found.LastColumn, column)};
        EXPECT_EQ(getText(found), cells);
    }
}

TEST(IrregularGrid, ConvertsRectanglesAndRanges) {
    const CGrid grid(GridRect, {10, 20}, {30, 60});
    struct {
        CSRect Rect;
        const char* Cells;
        CSRect RangeRect;
    } const cases[] = {
        {{30, 10, 60, 20}, "1111", {30, 10, 60, 20}},
        {{0, 0, 30, 10}, "0000", {0, 0, 30, 10}},
        {{-5, -5, 200, 200}, "0202", GridRect},
        {{60, 20, 100, 50}, "2222", {60, 20, 100, 50}},
    };
    for (const auto& [rect, cells, rangeRect] : cases) {
        // Each edge must lie on a line or on the outline. Edges beyond the grid are clipped, so
        // the way back gives the grid's rectangle and not the larger one.
        const CGridRange range = grid.GetCellsRange(rect);
        EXPECT_EQ(getText(range), cells);
        EXPECT_EQ(grid.GetRangeRect(range), rangeRect);
    }
    EXPECT_EQ(getText(CGrid(GridRect, {}, {}).GetCellsRange({0, 0, 100, 50})), "0000");
    // Each of these has one edge a single pixel off its line.
    for (const CSRect& rect : {CSRect(31, 10, 60, 20), CSRect(30, 11, 60, 20), CSRect(30, 10, 59, 20)})
        EXPECT_TRUE(Support::IsInternalError([&] { grid.GetCellsRange(rect); }));
    // A reversed range, a row past the last one, which is 2, and a negative column.
    for (const CGridRange& range : {CGridRange{1, 0, 0, 0}, CGridRange{0, 3, 0, 0}, CGridRange{0, 0, -1, 0}}) {
        EXPECT_TRUE(Support::IsInternalError([&] { grid.GetRangeRect(range); }));
        EXPECT_TRUE(Support::IsInternalError([&] { grid.GetObjectsSet(range); }));
        EXPECT_TRUE(Support::IsInternalError([&] { grid.IsRangeEmpty(range); }));
    }
}

TEST(IrregularGrid, GivesEachObjectOnceInItsOrder) {
    Kst::CArray<CItem> items;
    for (int i = 0; i < 300; i++)
        items.Add({CSRect((i * 37) % 90, i % 40, (i * 37) % 90 + 10, i % 40 + 10)});
    // The array is complete before any address is taken, since growing it could move the items.
    CGrid grid(GridRect, {10, 20, 35}, {30, 60});
    for (const CItem& item : items)
        grid.AddObject(&item);

    const CItem* expected = items.GetPtr();
    // The range is the whole grid. Items in several cells must still come once, in the order of
    // adding, which is also their order in memory.
    CGrid::CIterator iterator = grid.GetObjects({0, 3, 0, 2});
    for (; iterator.GetCurrent() != nullptr; iterator.Advance())
        EXPECT_EQ(iterator.GetCurrent(), expected++);
    EXPECT_EQ(expected, items.end());
    EXPECT_TRUE(Support::IsInternalError([&] { iterator.Advance(); }));

    const CItem* last = nullptr;
    // This cell is the rectangle 30, 35, 60, 50. Strictly rising addresses rule out repetition.
    for (CGrid::CIterator found = grid.GetObjects({3, 3, 1, 1}); found.GetCurrent() != nullptr; found.Advance()) {
        EXPECT_TRUE(found.GetCurrent()->Rect.Intersects({30, 35, 60, 50}));
        EXPECT_GT(found.GetCurrent(), last);
        last = found.GetCurrent();
    }
    // Without this check an empty result would pass, as the loop would not run.
    EXPECT_NE(last, nullptr);
}
