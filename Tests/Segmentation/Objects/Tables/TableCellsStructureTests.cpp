/*
 * Checks the cells of a table: how they are laid out from the splits, which lines they get, how
 * they know their neighbours and border splits, and how merging and splitting keep all this
 * consistent. Most tables come from a maker that takes the positions of the vertical splits first
 * and of the horizontal ones second; two tests build a grid by hand to control the borders. After
 * a change of cells, expectSoundNeighbours walks the whole structure to find one-sided or
 * misplaced relations.
 */
#include "Objects/Tables/TableCellsStructure.h"

#include <gtest/gtest.h>
#include <Rational.h>
#include <Support/Exceptions.h>
#include <Support/TableMaker.h>

using namespace Folian;
using Support::CTableMaker;
using Support::GetCellAt;

namespace {

Kst::CArray<CTableCell*> getNeighbours(const CTableStructure& table, const CTableCell& cell, TTableCellSide side) {
    Kst::CArray<CTableCell*> neighbours;
    table.GetCells().GetNeighbourCells(cell, side, neighbours);
    return neighbours;
}

// Every relation goes both ways, to a cell of the structure that touches this one.
void expectSoundNeighbours(const CTableStructure& table) {
    const CTableCellsStructure& cells = table.GetCells();
    Kst::CArray<const CTableCell*> all;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        all.Add(cell);
    for (const CTableCell* cell : all) {
        for (const TTableCellSide side : TableCellSides) {
            for (const CTableCell* neighbour : getNeighbours(table, *cell, side)) {
                // A failed ASSERT leaves only this helper, so the calling test still runs on.
                ASSERT_GE(all.Find(neighbour), 0);
                EXPECT_NE(neighbour, cell);
                EXPECT_GE(
                    getNeighbours(table, *neighbour, GetOppositeSide(side)).Find(const_cast<CTableCell*>(cell)), 0);
                // Neighbours share a coordinate: if the right side of one is at 100, the left side
                // of the other is too.
                EXPECT_EQ(GetRectSide(cell->GetRect(), side), GetRectSide(neighbour->GetRect(), GetOppositeSide(side)));
            }
        }
    }
}

}

TEST(TableCellsStructure, MakesACellForEachRowAndColumn) {
    const Kst::CPtr<CTableStructure> table = CTableMaker({0, 0, 400, 300}).Make({100, 200, 300}, {100, 200});
    const CTableCellsStructure& cells = table->GetCells();
    EXPECT_EQ(cells.GetCellsCount(), 12);
    expectSoundNeighbours(*table);
    int index = 0;
    // Cells come row by row from the top. Index 5, for example, is row 1 and column 1, the cell
    // from (100, 100) to (200, 200).
    for (auto iterator = cells.GetConstIterator(); iterator.GetCurrent() != nullptr; iterator.Advance(), index++) {
        const int row = index / 4;
        const int column = index % 4;
        const CTableCell& cell = *iterator.GetCurrent();
        EXPECT_TRUE(cell.GetRect() == CSRect(column * 100, row * 100, column * 100 + 100, row * 100 + 100));
        // The comparison counts as 0 or 1: no neighbour at the edge of the table, exactly one
        // elsewhere in an unmerged grid.
        EXPECT_EQ(cells.GetNeighboursCount(cell, TCS_Left), column > 0);
        EXPECT_EQ(cells.GetNeighboursCount(cell, TCS_Bottom), row < 2);
        EXPECT_EQ(cells.GetBorderSplit(cell, TCS_Left)->GetPosition(), column * 100);
        EXPECT_EQ(cells.GetBorderSplit(cell, TCS_Bottom)->GetPosition(), row * 100 + 100);
    }

    CTableMaker maker({0, 0, 50, 40});
    maker.HasBorders = false;
    const Kst::CPtr<CTableStructure> single = maker.Make({}, {});
    const CTableCell& cell = *single->GetCells().GetFirstCell();
    EXPECT_EQ(single->GetCells().GetNextCell(cell), nullptr);
    EXPECT_TRUE(cell.GetRect() == CSRect(0, 0, 50, 40));
    // A missing border is an ordinary result and gives null, but asking for the single neighbour
    // where there is none is an internal error.
    EXPECT_EQ(CTableCellsStructure::GetBorderSplit(cell, TCS_Right), nullptr);
    EXPECT_TRUE(Support::IsInternalError([&] { single->GetCells().GetSingleNeighbour(cell, TCS_Right); }));
}

TEST(TableCellsStructure, GivesLinesToTheCellsThatTheyReachInto) {
    CTableMaker maker({0, 0, 300, 100});
    // It starts exactly on the split at 100, so it belongs only to the column on the right of it.
    CLineFragment* const atBorder = maker.AddText({100, 10, 150, 30});
    CLineFragment* const justOver = maker.AddText({20, 10, 106, 30}); // a tenth of the text height does not count
    // A line is listed in several cells when it reaches into them, here in three. Adding up the
    // lines of the cells would therefore count it three times.
    CLineFragment* const acrossAll = maker.AddText({50, 60, 250, 80});
    const Kst::CPtr<CTableStructure> table = maker.Make({100, 200}, {50});
    const struct {
        int X;
        int Y;
        Kst::CArray<CLineFragment*> Lines;
    } cases[] = {
        {50, 20, {justOver}},
        {150, 20, {atBorder}},
        {250, 20, {}},
        {50, 70, {acrossAll}},
        {150, 70, {acrossAll}},
        {250, 70, {acrossAll}},
    };
    for (const auto& c : cases) {
        const Kst::CArray<CLineFragment*>& lines = GetCellAt(*table, c.X, c.Y).GetLines();
        EXPECT_TRUE(std::equal(lines.begin(), lines.end(), c.Lines.begin(), c.Lines.end())) << c.X << ", " << c.Y;
    }
}

TEST(TableCellsStructure, MeasuresTheRowsOfACell) {
    CTableMaker maker({0, 0, 300, 300});
    maker.AddText({10, 10, 50, 30});
    maker.AddText({60, 12, 100, 32}); // the same row
    maker.AddText({10, 42, 100, 60});
    maker.AddText({10, 90, 100, 120});
    const Kst::CPtr<CTableStructure> table = maker.Make({}, {});
    CTableCell& cell = GetCellAt(*table, 5, 5);
    const CTableCellLinesInfo& info = cell.GetLinesInfo();
    // Rows are counted, not fragments. The first two fragments overlap vertically and make one row
    // from 10 to 32, so four fragments give three rows with heights of 22, 18 and 30.
    EXPECT_EQ(info.LinesCount, 3);
    EXPECT_EQ(info.MedianLineHeight, 22); // 18, 22, 30
    // The distances are 42 - 32 = 10 and 90 - 60 = 30. Of two values the median is the larger one,
    // and both lie 10 away from their mean of 20.
    EXPECT_EQ(info.MedianInterlineDistance, 30); // 10, 30
    EXPECT_DOUBLE_EQ(info.InterlineDistanceDeviation, 10);
    EXPECT_EQ(info.MaxHorizontalGap, 0); // the lower rows fill the gap

    const Kst::CArray<CLineFragment*> lines = cell.GetLines();
    Kst::CArray<CLineFragment*> taken;
    cell.TakeLines(taken);
    EXPECT_TRUE(cell.GetLinesRect() == CSRect());
    EXPECT_EQ(cell.GetLinesInfo().LinesCount, 0);
    // Without lines the count falls to 0, but the median height becomes -1, as there is nothing to
    // measure.
    EXPECT_EQ(cell.GetLinesInfo().MedianLineHeight, -1);
    cell.AddLine(taken[0]);
    // Adding a line that the cell already has changes nothing, so two lines remain after three
    // calls.
    cell.AddLine(taken[0]);
    cell.AddLine(taken[1]);
    EXPECT_EQ(cell.GetLines().Size(), 2);
    EXPECT_EQ(cell.GetLinesInfo().LinesCount, 1);
    // The gap from 50 to 60 shows now that no lower row covers it.
    EXPECT_EQ(cell.GetLinesInfo().MaxHorizontalGap, 10);
    EXPECT_TRUE(cell.GetLinesRect() == CSRect(10, 10, 100, 32));
}

TEST(TableCellsStructure, LeavesOutTheThicknessOfSeparators) {
    const CSRect tableRect(0, 0, 210, 100);
    // Only separators beside the cell narrow it. The white gap from 150 is no separator, and the
    // rule from 190 lies below the table, at heights of 200 to 300. Of the remaining rules, which
    // start at 200 and 204, the expected edge is 204.
    const Kst::CPtr<CSplitPoint> right = new CSplitPoint(true,
        {{{200, 0, 215, 40}, SPK_BlackSeparator}, {{204, 40, 215, 100}, SPK_BlackSeparator},
            {{150, 0, 215, 100}, SPK_WhiteGap}, {{190, 200, 215, 300}, SPK_BlackSeparator}});
    const Kst::CPtr<CSplitPoint> top = new CSplitPoint(false, {0, -3, 210, 4}, SPK_GradientSeparator);
    CTableGridStructure grid(nullptr, top.Ptr(), right.Ptr(), nullptr, {}, {});
    const CTableCellsStructure cells(tableRect, CLineFragments(), grid);
    EXPECT_TRUE(CTableCellsStructure::GetCellRectInsideSeparators(*cells.GetFirstCell()) == CSRect(0, 4, 204, 100));

    // A horizontal split as the left border is accepted when the grid and the cells are built, and
    // is found out only when the thickness is asked for.
    CTableGridStructure wrongGrid(top.Ptr(), nullptr, nullptr, nullptr, {}, {});
    const CTableCellsStructure wrongCells(tableRect, CLineFragments(), wrongGrid);
    EXPECT_TRUE(Support::IsInternalError(
        [&] { CTableCellsStructure::GetCellRectInsideSeparators(*wrongCells.GetFirstCell()); }));
}

TEST(TableCellsStructure, AddsUpSeparatorsBesideACellButNotOverIt) {
    const auto makeSplitPoint = [](bool isVertical) -> Kst::CPtr<CSplitPoint> {
        const auto makeRect = [&](int from, int to) {
            return isVertical ? CSRect(0, from, 1, to) : CSRect(from, 0, to, 1);
        };
        // The same two stretches serve for both directions: 40 of black rule and 30 of dotted
        // rule, with a hole between them.
        return new CSplitPoint(
            isVertical, {{makeRect(0, 40), SPK_BlackSeparator}, {makeRect(60, 90), SPK_DottedSeparator}});
    };
    CTableGridStructure grid(makeSplitPoint(true).Ptr(), makeSplitPoint(false).Ptr(), nullptr, nullptr, {}, {});
    const CTableCellsStructure cells({0, 0, 100, 100}, CLineFragments(), grid);
    const CTableCell& cell = *cells.GetFirstCell();
    const struct {
        TTableCellSide Side;
        Kst::rational Share;
        bool IsExplicit;
    } cases[] = {
        {TCS_Left, {1, 2}, true},
        {TCS_Left, {7, 10}, true},
        {TCS_Left, {71, 100}, false},
        {TCS_Top, {1, 2}, false},
        {TCS_Top, {2, 5}, true},
        {TCS_Right, {1, 100}, false},
    };
    // Along the left side the stretches add up to 40 + 30 = 70 of 100, so a share of 7/10 is just
    // reached and 71/100 is not. On the top side only the longest stretch counts: 40 reaches 2/5
    // but not 1/2. The right side has no split and is never explicit here.
    for (const auto& c : cases)
        EXPECT_EQ(cells.IsBorderExplicit(cell, c.Side, c.Share), c.IsExplicit) << c.Side;
    // Asked for dotted rules alone, only 30 of 100 are covered, less than the 2/5 required.
    EXPECT_FALSE(cells.IsBorderCovered(cell, SPK_DottedSeparator, TCS_Left, {2, 5}));
    // A share of nothing or of more than the whole side is refused.
    for (const Kst::rational& share : {Kst::rational(0), Kst::rational(3, 2)})
        EXPECT_TRUE(Support::IsInternalError([&] { cells.IsBorderExplicit(cell, TCS_Left, share); }));
}

TEST(TableCellsStructure, MergesNeighbours) {
    CTableMaker maker({0, 0, 300, 200});
    maker.AddText({110, 20, 180, 40});
    const Kst::CPtr<CTableStructure> table = maker.Make({100, 200}, {100});
    CTableCellsStructure& cells = table->GetCellsForChange();
    CTableCell& topLeft = GetCellAt(*table, 50, 50);
    EXPECT_FALSE(cells.CanMergeWithNeighbours(topLeft, TCS_Left));
    EXPECT_TRUE(cells.CanMergeWithNeighbours(topLeft, TCS_Right));

    // The middle column becomes one cell, which is too high for the left ones until they are merged as well.
    CTableCell& middle = GetCellAt(*table, 150, 50);
    cells.MergeWithNeighbours(middle, TCS_Bottom);
    expectSoundNeighbours(*table);
    EXPECT_TRUE(middle.GetRect() == CSRect(100, 0, 200, 200));
    EXPECT_EQ(cells.GetBorderSplit(middle, TCS_Bottom)->GetPosition(), 200);
    EXPECT_EQ(cells.GetNeighboursCount(middle, TCS_Left), 2);
    // The right neighbour now reaches down to 200 while topLeft ends at 100, so joining them would
    // not give a rectangle. Seen from the middle cell, the two left cells together fill its whole
    // side, and the merge is possible.
    EXPECT_FALSE(cells.CanMergeWithNeighbours(topLeft, TCS_Right));
    EXPECT_TRUE(cells.CanMergeWithNeighbours(middle, TCS_Left));

    // The cell that is passed in survives and takes in its neighbours, so the reference to middle
    // stays usable. topLeft is absorbed here and must not be used below. Of the six cells, three
    // remain after both merges.
    cells.MergeWithNeighbours(middle, TCS_Left);
    expectSoundNeighbours(*table);
    EXPECT_EQ(cells.GetCellsCount(), 3);
    EXPECT_TRUE(middle.GetRect() == CSRect(0, 0, 200, 200));
    EXPECT_EQ(middle.GetLines().Size(), 1);
    EXPECT_EQ(cells.GetBorderSplit(middle, TCS_Left)->GetPosition(), 0);
    EXPECT_EQ(cells.GetNeighboursCount(middle, TCS_Left), 0);
    EXPECT_EQ(cells.GetNeighboursCount(middle, TCS_Right), 2);
}

TEST(TableCellsStructure, MergesTheCellsOfARectangle) {
    const Kst::CPtr<CTableStructure> table = CTableMaker({0, 0, 300, 300}).Make({100, 200}, {100, 200});
    CTableCellsStructure& cells = table->GetCellsForChange();
    EXPECT_TRUE(cells.IsRectAlignedWithCells({0, 100, 300, 200}));
    EXPECT_FALSE(cells.IsRectAlignedWithCells({0, 100, 250, 200}));
    // The right edge at 250 would cut through the last column, and the second rectangle holds no
    // cell at all. Both are refused without touching the table, as the count of 7 below confirms:
    // 9 - 3 + 1.
    EXPECT_TRUE(Support::IsInternalError([&] { cells.MergeCells({0, 100, 250, 200}); }));
    EXPECT_TRUE(Support::IsInternalError([&] { cells.MergeCells({400, 0, 500, 100}); }));

    const CTableCell& row = cells.MergeCells({0, 100, 300, 200});
    expectSoundNeighbours(*table);
    EXPECT_EQ(cells.GetCellsCount(), 7);
    for (const TTableCellSide side : TableCellSides) {
        EXPECT_EQ(cells.GetBorderSplit(row, side)->GetPosition(), GetRectSide(row.GetRect(), side));
        // The row spans the full width, so it has no neighbours on the left and right and three
        // cells each above and below.
        EXPECT_EQ(cells.GetNeighboursCount(row, side), IsSameRectSide(row.GetRect(), {0, 0, 300, 300}, side) ? 0 : 3);
    }
    // It stands where the first of its cells stood.
    EXPECT_TRUE(cells.GetNextCell(GetCellAt(*table, 250, 50)) == &row);
}

TEST(TableCellsStructure, SplitsACell) {
    CTableMaker maker({0, 0, 200, 300});
    CLineFragment* const right = maker.AddText({150, 110, 190, 130});
    CLineFragment* const left = maker.AddText({10, 110, 90, 130});
    CLineFragment* const across = maker.AddText({60, 150, 160, 170});
    const Kst::CPtr<CTableStructure> table = maker.Make({}, {100, 200});
    CTableCellsStructure& cells = table->GetCellsForChange();
    CTableCell& cell = GetCellAt(*table, 50, 150);
    // The grid owns the split; the pointer returned is only borrowed, and cells refer to that very
    // object as their border.
    CTableSplitPoint* const split = table->GetGridForChange().AddVertSplit(maker.MakeSplitPoint(true, 100).Ptr());
    cells.SplitCellVertically(cell, split);
    expectSoundNeighbours(*table);

    const CTableCell& newCell = cells.GetSingleNeighbour(cell, TCS_Right);
    EXPECT_TRUE(cell.GetRect() == CSRect(0, 100, 100, 200));
    EXPECT_TRUE(newCell.GetRect() == CSRect(100, 100, 200, 200));
    EXPECT_EQ(cells.GetNextCell(cell), &newCell);
    EXPECT_EQ(cells.GetBorderSplit(cell, TCS_Right), split);
    EXPECT_EQ(cells.GetBorderSplit(newCell, TCS_Right)->GetPosition(), 200);
    // The cell above was not split, but its relations have to follow: it now touches both halves.
    EXPECT_EQ(cells.GetNeighboursCount(GetCellAt(*table, 50, 50), TCS_Bottom), 2);
    // The line that crosses the split goes to both halves. Lines are expected from left to right
    // and not by height or order of adding: across starts at 60 and comes before right, although
    // it lies lower.
    const Kst::CArray<CLineFragment*> leftLines = {left, across};
    EXPECT_TRUE(std::equal(leftLines.begin(), leftLines.end(), cell.GetLines().begin(), cell.GetLines().end()));
    const Kst::CArray<CLineFragment*> rightLines = {across, right};
    EXPECT_TRUE(std::equal(rightLines.begin(), rightLines.end(), newCell.GetLines().begin(), newCell.GetLines().end()));

    table->UpdateGrid(); // the grid knows the split
    // The rows above and below were not split, so their cells lie across the new split.
    EXPECT_EQ(split->GetSegments().CellsAcross.Size(), 2);
    EXPECT_TRUE(Support::IsInternalError([&] { cells.SplitCellVertically(cell, split); })); // at its right edge

    // The grid may also take the split over afterwards.
    Kst::CPtrOwner<CTableSplitPoint> laterSplit(new CTableSplitPoint(maker.MakeSplitPoint(true, 50).Ptr()));
    // Here the cell borders on a split that the grid does not have yet. The split must stay alive
    // all the time, and it is handed to the grid before the update that works out its segments.
    cells.SplitCellVertically(cell, laterSplit.Ptr());
    table->GetGridForChange().AddVertSplit(std::move(laterSplit));
    table->UpdateGrid();
    // Splits are sorted, so the first one is at 50. Only the cell from 50 to 100 starts at it.
    EXPECT_EQ(table->GetGrid().GetVertSplits().First()->GetSegments().CellsAfter.Size(), 1);
}

TEST(TableCellsStructure, ComparesCells) {
    CTableMaker maker({0, 0, 200, 200});
    const Kst::CPtr<CTableStructure> first = maker.Make({100}, {100});
    const Kst::CPtr<CTableStructure> second = maker.Make({100}, {100});
    EXPECT_TRUE(first->GetCells().IsEqual(second->GetCells()));
    // This affects only tables made from now on; the first two stay without text.
    maker.AddText({10, 10, 50, 30});
    const Kst::CPtr<CTableStructure> withText = maker.Make({100}, {100});
    EXPECT_FALSE(first->GetCells().IsEqual(withText->GetCells()));
    // HasSameCells looks at the geometry only, while IsEqual also compares the lines.
    EXPECT_TRUE(first->GetCells().HasSameCells(withText->GetCells()));
    EXPECT_FALSE(first->GetCells().HasSameCells(maker.Make({100}, {110})->GetCells()));
    EXPECT_FALSE(first->GetCells().HasSameCells(CTableMaker({0, 0, 200, 201}).Make({100}, {100})->GetCells()));

    // The order of cells tells in which order they were merged.
    const auto merge = [&maker](std::initializer_list<CSRect> rects) {
        const Kst::CPtr<CTableStructure> table = maker.Make({50, 100}, {100});
        for (const CSRect& rect : rects)
            table->GetCellsForChange().MergeCells(rect);
        return table;
    };
    const CSRect left(0, 0, 50, 200);
    const CSRect right(50, 0, 200, 100);
    // The rectangles do not overlap, so either order leads from six cells to the same four.
    EXPECT_TRUE(merge({left, right})->GetCells().HasSameCells(merge({right, left})->GetCells()));
}
