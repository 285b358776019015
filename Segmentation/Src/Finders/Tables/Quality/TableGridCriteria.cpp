// Criteria of the shape of a table's grid.

#include "Finders/Tables/Quality/TableStructureCriteria.h"

#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <BitSet.h>
#include <Histogram.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

using CMeasures = CTableStructureMeasures;
using CSplits = Kst::CPointerArray<CTableSplitPoint>;

// The columns, or rows, of the grid from `Begin` to `End` that a cell covers.
struct CSpan {
    int Begin;
    int End;
};

CSpan getCellSpan(const CMeasures& table, const CTableCell& cell, bool ofColumns) {
    const CSplits& splits = ofColumns ? table.GetVertSplits() : table.GetHorzSplits();
    const auto getIndex = [&](TTableCellSide side, int atTableSide) {
        if (table.IsAtTableSide(cell, side))
            return atTableSide;
        const int index = CTableGridStructure::FindSplit(splits, CTableCellsStructure::GetBorderSplit(cell, side));
        Kst::Check(index != -1);
        return index + 1;
    };
    return ofColumns ? CSpan{getIndex(TCS_Left, 0), getIndex(TCS_Right, splits.Size() + 1)}
                     : CSpan{getIndex(TCS_Top, 0), getIndex(TCS_Bottom, splits.Size() + 1)};
}

// Leaves the part of the span that text from `begin` to `end` reaches.
CSpan narrowToText(CSpan span, const CSplits& splits, int begin, int end) {
    while (span.Begin < span.End - 1 && splits[span.Begin]->GetPosition() <= begin)
        span.Begin++;
    while (span.End > span.Begin + 1 && splits[span.End - 2]->GetPosition() > end)
        span.End--;
    return span;
}

// How many cells have text that reaches each column, or row.
Kst::CArray<int> countTexts(const CMeasures& table, bool inColumns) {
    const int margin = table.LineHeight == -1 ? 1 : table.LineHeight / 16 + 1;
    Kst::CArray<int> counts;
    counts.SetSize((inColumns ? table.GetColumnsCount() : table.GetRowsCount()) + 1);
    for (const CTableCell* cell : table.Cells) {
        const CSRect& text = cell->GetContentRect();
        if (text.IsEmpty())
            continue;
        const CSpan span = inColumns ? narrowToText(getCellSpan(table, *cell, true), table.GetVertSplits(),
                                           text.Left + margin, text.Right - margin)
                                     : narrowToText(getCellSpan(table, *cell, false), table.GetHorzSplits(),
                                           text.Top + margin, text.Bottom - margin);
        counts[span.Begin]++;
        counts[span.End]--;
    }
    AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    counts.DeleteLast();
    return counts;
}

int countUpTo(const Kst::CArray<int>& counts, int limit) {
    return static_cast<int>(std::ranges::count_if(counts, [limit](int count) { return count <= limit; }));
}

// Whether rules run along two thirds of what the cuts could have.
bool areMostlyRuled(const CSplits& splits, int length) {
    return CSplitsLengths(splits, SPK_BlackSeparator).Drawn > length * splits.Size() * 2 / 3;
}

// The columns that have a header cell of their own with text.
Kst::CDynamicBitSet collectHeaderColumns(const CMeasures& table) {
    Kst::CDynamicBitSet columns;
    const int headerRowsCount = table.Structure.GetTopHeaderRowsCount();
    for (const CTableCell* cell : table.Cells) {
        if (headerRowsCount == 0 || getCellSpan(table, *cell, false).End > headerRowsCount)
            continue;
        const CSpan span = getCellSpan(table, *cell, true);
        if (span.End == span.Begin + 1 && !cell->GetContentRect().IsEmpty())
            columns.Include(span.Begin);
    }
    return columns;
}

bool isBelowHeader(const CMeasures& table, const CTableCell& cell, const Kst::CDynamicBitSet& headerColumns) {
    return table.Structure.GetBodyRect().Intersects(cell.GetRect()) &&
        headerColumns.Has(getCellSpan(table, cell, true).Begin);
}

// Answers how many columns a table must have at least. A well ruled one with many rows may have a single column.
int getMinColumnsCount(const CMeasures& table) {
    constexpr int Usual = 1;
    const CSplitsLengths lengths(table.GetHorzSplits(), SPK_BlackSeparator);
    if (!table.HasModel(1u << TSM_ExplicitSeparatorsModel) || lengths.Total == 0)
        return Usual;
    const CTableCellsStructure& cells = table.Structure.GetCells();
    const auto isOpenEmptyRow = [&](const CTableCell* cell) {
        return table.IsFullWidthCell(*cell) && cell->GetContentRect().IsEmpty() &&
            !cells.IsBorderExplicit(*cell, TCS_Left, {1, 5}) && !cells.IsBorderExplicit(*cell, TCS_Right, {1, 5});
    };
    if (std::ranges::any_of(table.Cells, isOpenEmptyRow))
        return Usual;
    const auto ruledBordersCount =
        std::count_if(std::begin(TableCellSides), std::end(TableCellSides), [&table](TTableCellSide side) {
            const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
            return border != nullptr && (border->GetSplitPoint().GetPartKinds() & SPK_BlackSeparator) != 0;
        });
    if (ruledBordersCount < 3)
        return Usual;
    const CQuality quality = RisingQuality(table.GetRowsCount(), {10, 15}) *
        RisingQuality(Kst::rational(lengths.Drawn, lengths.Total), {{2, 3}, {3, 4}});
    return static_cast<int>(CQuality(1024 - quality.GetValue()).Scale(Usual + 1)) - 1;
}

}

// Lowers the quality for cells that go through the whole table, which should be few.
CQuality RateGrid(const CMeasures& table) {
    const int rowsCount = table.GetRowsCount();
    const int columnsCount = table.GetColumnsCount();
    int wideCount = 0;
    int wideHeights = 0;
    int highCount = 0;
    int boxedHighCount = 0;
    int maxHighWidth = 0;
    for (const CTableCell* cell : table.Cells) {
        if (columnsCount != 1 && table.IsFullWidthCell(*cell)) {
            wideCount++;
            wideHeights += cell->GetRect().Height();
        }
        if (rowsCount != 1 && table.IsFullHeightCell(*cell)) {
            highCount++;
            maxHighWidth = std::max(maxHighWidth, cell->GetRect().Width());
            if (table.HasAllBordersExplicit(*cell, {3, 4}))
                boxedHighCount++;
        }
    }
    const CSRect& rect = table.Structure.GetRect();
    return FallingQuality(wideHeights, {rect.Height() / 3, rect.Height()}) *
        FallingQuality(wideCount, {rowsCount / 2, rowsCount}) *
        FallingQuality(maxHighWidth, {rect.Width() / 2, rect.Width()}) *
        FallingQuality(highCount, {columnsCount / 4, 2 * columnsCount}) *
        FallingQuality(highCount - boxedHighCount, {0, std::max(columnsCount, 2)});
}

CQuality RateRareRowsAndColumns(const CMeasures& table) {
    if (table.IsExplicitTable() || table.HasModel(1u << TSM_TableWithVexlorHeader))
        return CQuality::BestQuality;
    const CSRect& rect = table.Structure.GetRect();
    const int columnsCount = table.GetColumnsCount();
    const int emptyColumnsCount = countUpTo(countTexts(table, true), 0);
    const CQuality columnsQuality = areMostlyRuled(table.GetVertSplits(), rect.Height())
        ? FallingQuality(emptyColumnsCount, {1, columnsCount + 1})
        : FallingQuality(emptyColumnsCount, {0, columnsCount / 2 + 1});

    const int rowsCount = table.GetRowsCount();
    const Kst::CArray<int> rowTexts = countTexts(table, false);
    const int emptyRowsCount = countUpTo(rowTexts, 0);
    const bool areRowsRuled = areMostlyRuled(table.GetHorzSplits(), rect.Width());
    const CQuality rowsQuality = areRowsRuled ? FallingQuality(emptyRowsCount, {1, rowsCount + 1})
                                              : FallingQuality(emptyRowsCount, {0, rowsCount / 3 + 1});
    CQuality rareQuality = CQuality::BestQuality;
    if (!table.HasModel(1u << TSM_TableWithVexlorTopAndLeftHeader | 1u << TSM_KeyValueTableModel)) {
        rareQuality = FallingQuality(
            countUpTo(rowTexts, 1), {areRowsRuled ? rowsCount / 2 + 1 : rowsCount / 4 + 1, rowsCount + 1});
        if (table.GetVertSplits().Size() < 2)
            rareQuality = rareQuality | CQuality(512);
    }
    return columnsQuality * rowsQuality * rareQuality;
}

// Lowers the quality for empty cells along an edge where nothing is drawn, as these lie outside the table.
CQuality RateEmptyBounds(const CMeasures& table) {
    if (table.IsExplicitTable())
        return CQuality::BestQuality;
    const Kst::CDynamicBitSet headerColumns = collectHeaderColumns(table);
    int counts[4] = {};
    int emptyCounts[4] = {};
    for (const CTableCell* cell : table.Cells) {
        const bool isEmpty = cell->GetContentRect().IsEmpty() && !isBelowHeader(table, *cell, headerColumns);
        for (const TTableCellSide side : TableCellSides) {
            const bool isCorner = IsTopOrBottomSide(side)
                ? table.IsAtTableSide(*cell, TCS_Left) || table.IsAtTableSide(*cell, TCS_Right)
                : table.IsAtTableSide(*cell, TCS_Top) || table.IsAtTableSide(*cell, TCS_Bottom);
            if (!table.IsAtTableSide(*cell, side) || isCorner)
                continue;
            counts[side]++;
            if (isEmpty)
                emptyCounts[side]++;
        }
    }
    CQuality quality = CQuality::BestQuality;
    for (const TTableCellSide side : TableCellSides) {
        const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
        if (border == nullptr || (border->GetSplitPoint().GetPartKinds() & SPK_WhiteGap) != 0)
            quality = quality * FallingQuality(emptyCounts[side], {counts[side] / 2 + 1, 4 * counts[side] + 1});
    }
    return quality;
}

CQuality RateEmptyCells(const CMeasures& table) {
    if (table.IsExplicitTable())
        return CQuality::BestQuality;
    const Kst::CDynamicBitSet headerColumns = collectHeaderColumns(table);
    int openCount = 0; // without anything; half boxed ones are counted apart
    int halfBoxedCount = 0;
    int textlessOpenCount = 0; // with something that is no text
    int textlessHalfBoxedCount = 0;
    for (const CTableCell* cell : table.Cells) {
        if (isBelowHeader(table, *cell, headerColumns))
            continue;
        const CSRect& content = cell->GetContentRect();
        const bool isEmpty = !table.IsTextHigh(content) || table.IsInBand(content);
        if (!isEmpty && table.IsTextHigh(table.GetTextBox(*cell)) && !table.IsInBand(table.GetTextBox(*cell)))
            continue;
        const int boxedSides = table.HasExplicitTopAndBottom(*cell) + table.HasExplicitLeftAndRight(*cell);
        if (boxedSides == 1)
            (isEmpty ? halfBoxedCount : textlessHalfBoxedCount)++;
        else if (boxedSides == 0)
            (isEmpty ? openCount : textlessOpenCount)++;
    }
    const int cellsCount = table.Cells.Size();
    const int allCount = (textlessHalfBoxedCount + halfBoxedCount) / 2 + textlessOpenCount + openCount;
    const CQuality quality = FallingQuality(halfBoxedCount + openCount, {5 * cellsCount / 8, cellsCount}) *
        FallingQuality(allCount, {cellsCount / 4, 5 * cellsCount / 2});
    return 4 * allCount > 3 * cellsCount ? quality * CQuality(1024 - 8 * 1024 / std::max(cellsCount, 8)) : quality;
}

CQuality RateCellsCount(const CMeasures& table) {
    const int rowsCount = table.GetRowsCount();
    const int columnsCount = table.GetColumnsCount();
    const int cellsCount = table.Cells.Size();
    const int gridSize = rowsCount * columnsCount;
    const bool isExplicit = table.IsExplicitTable();
    const bool isAnyColumnsCountAllowed =
        table.Params.AggressiveDetection && table.Params.SecondaryThresholds && isExplicit;
    const CQuality columnsQuality = isAnyColumnsCountAllowed
        ? CQuality::BestQuality
        : RisingQuality(columnsCount, {getMinColumnsCount(table), 2}) * FallingQuality(columnsCount, {64, 256});
    const bool hasAllBorders = std::all_of(std::begin(TableCellSides), std::end(TableCellSides),
        [&table](TTableCellSide side) { return table.GetGrid().GetBorder(side) != nullptr; });
    return columnsQuality * (rowsCount == 1 ? CQuality(512) : CQuality::BestQuality) *
        (isExplicit && hasAllBorders ? RisingQuality(rowsCount + columnsCount, {0, 4})
                                     : RisingQuality(rowsCount + columnsCount, {-2, 8})) *
        (isExplicit ? RisingQuality(cellsCount, {-gridSize, gridSize / 3})
                    : RisingQuality(cellsCount, {-2 * gridSize / 3, 2 * gridSize / 3})) *
        RisingQuality(cellsCount, {0, 4});
}

}
