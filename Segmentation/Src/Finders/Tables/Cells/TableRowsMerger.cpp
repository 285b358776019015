/*
 * Merges neighbouring rows of the grid when the text of the lower one reads on from the upper one.
 * The builder works on a linked list of rows, and a calculator rates each pair from the cells that
 * CRowsCells files under the two cuts bounding a row. Merging two rows also merges their cells in
 * the structure and refiles them, so later ratings see the new cells. Rows and filed cells refer
 * to the cuts by pointer, which is why redundant splits are removed and the grid is updated after
 * the builder has run.
 */
#include "Finders/Tables/Cells/TableRowsMerger.h"

#include "Objects/Tables/TableStructure.h"
#include <algorithm>
#include <BestFoundBuilder.h>
#include <IntervalTools.h>
#include <map>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <utility>

namespace Folian {

namespace {

const CQuality MinMergeQuality = 512;

// Models that already make the rows of the body as they are to stay.
constexpr unsigned ModelsWithFixedBody =
    1u << TSM_SingleLineModel | 1u << TSM_DigitBodyModel | 1u << TSM_AccountingNumbersColumnsModel | 1u << TSM_SPLERGE;

// A row between two cuts of the grid, or an edge of the table where there is none.
class CTableRow : public CRectangularObject {
public:
    using CRectangularObject::CRectangularObject;

    // The two cuts together are the key under which CRowsCells files the cells of the row.
    const CTableSplitPoint* UpperSplit = nullptr;
    const CTableSplitPoint* LowerSplit = nullptr;
    // Plain links to the rows above and below, null at the ends of the table; the container owns
    // the rows.
    CTableRow* UpperRow = nullptr;
    CTableRow* LowerRow = nullptr;
};

// The cells of a table by the row whose height they fill.
class CRowsCells {
public:
    using CCells = Kst::CArray<CTableCell*>;

    explicit CRowsCells(CTableStructure& structure) : structure(structure) {
        CTableCellsStructure& cells = structure.GetCellsForChange();
        for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
            getCells(*cell).Add(cell);
        // Later code walks the cells from left to right, and MergeDown searches them by their left
        // edge, so the order has to hold from here on.
        for (auto& [row, rowCells] : cellsByRow)
            rowCells.QuickSort(isLeftOf);
    }

    // The cells of a row from left to right.
    const CCells& Get(const CTableRow& row) const {
        // Serves rows that no cell fills exactly, so that a reference can be returned for them
        // too.
        static const CCells None;
        const auto place = cellsByRow.find({row.UpperSplit, row.LowerSplit});
        return place == cellsByRow.end() ? None : place->second;
    }

    // Merges each cell of the row with the one below it.
    void MergeDown(const CTableRow& row) {
        CTableCellsStructure& cells = structure.GetCellsForChange();
        // A copy, since the loop takes cells out of the very list that Get refers to.
        const CCells upperCells = Get(row);
        for (CTableCell* cell : upperCells) {
            // Both cells must leave their lists before the merge: it changes the borders of the
            // cell, and with them the key by which it is found.
            remove(*cell);
            remove(cells.GetSingleNeighbour(*cell, TCS_Bottom));
            cells.MergeWithNeighbours(*cell, TCS_Bottom);
            CCells& rowCells = getCells(*cell);
            // Puts the merged cell at its place by the left edge, which keeps the list sorted
            // without another sort.
            const auto place = std::upper_bound(rowCells.begin(), rowCells.end(), cell, isLeftOf);
            rowCells.InsertAt(cell, static_cast<int>(place - rowCells.begin()));
        }
    }

private:
    using CSplitsPair = std::pair<const CTableSplitPoint*, const CTableSplitPoint*>;

    CTableStructure& structure;
    std::map<CSplitsPair, CCells> cellsByRow;

    CCells& getCells(const CTableCell& cell) {
        // A cell over several rows has the outer cuts as its key. With cuts A, B, C, a cell from A
        // to C is in the list of neither single row, but falls to the row A to C once the two are
        // merged.
        return cellsByRow[{CTableCellsStructure::GetBorderSplit(cell, TCS_Top),
            CTableCellsStructure::GetBorderSplit(cell, TCS_Bottom)}];
    }
    void remove(CTableCell& cell) {
        CCells& rowCells = getCells(cell);
        // The cell must still be filed under its present borders.
        rowCells.DeleteAt(rowCells.Find(&cell));
    }
    static bool isLeftOf(const CTableCell* a, const CTableCell* b) { return a->GetLeft() < b->GetLeft(); }
};

// Shows the rows to the builder as a doubly linked list, in which a row has at most two
// neighbours.
class CTableRowsContainer : public IMergeableObjectsContainer<CTableRow> {
public:
    CTableRowsContainer(const CTableStructure& structure, CRowsCells& cells) : cells(cells) {
        const CTableGridStructure& grid = structure.GetGrid();
        const int splitsCount = grid.GetHorzSplits().Size();
        // One row more than there are cuts: two cuts give top to first, first to second, and
        // second to bottom.
        for (int i = 0; i <= splitsCount; i++) {
            const Kst::CPtr<CTableRow> row = new CTableRow;
            row->UpperSplit = i == 0 ? grid.GetTopBorder() : grid.GetHorzSplits()[i - 1];
            row->LowerSplit = i == splitsCount ? grid.GetBottomBorder() : grid.GetHorzSplits()[i];
            // The outer rows take the edge of the table rather than the position of a border.
            row->SetRect({structure.GetLeft(), i == 0 ? structure.GetTop() : row->UpperSplit->GetPosition(),
                structure.GetRight(), i == splitsCount ? structure.GetBottom() : row->LowerSplit->GetPosition()});
            if (i > 0) {
                row->UpperRow = rows.Last().Ptr();
                rows.Last()->LowerRow = row.Ptr();
            }
            rows.Add(row);
        }
    }

    CTableRow* GetFirstObject() const override { return rows.First().Ptr(); }
    CTableRow* GetNextObject(const CTableRow& row) const override { return row.LowerRow; }
    void GetNeighbours(const CTableRow& row, Kst::CArray<Kst::CPtr<CTableRow>>& neighbours) const override {
        neighbours.DeleteAll();
        for (CTableRow* neighbour : {row.UpperRow, row.LowerRow}) {
            if (neighbour != nullptr)
                neighbours.Add(neighbour);
        }
    }

    CTableRow* Merge(CTableRow& a, CTableRow& b) override {
        // The rows may come in either order; their links tell which one is above.
        CTableRow& upper = a.UpperRow == &b ? b : a;
        CTableRow& lower = a.UpperRow == &b ? a : b;
        Kst::Check(upper.LowerRow == &lower && lower.UpperRow == &upper);
        const Kst::CPtr<CTableRow> merged = new CTableRow(UniteRects(upper.GetRect(), lower.GetRect()));
        merged->UpperSplit = upper.UpperSplit;
        merged->LowerSplit = lower.LowerSplit;
        merged->UpperRow = upper.UpperRow;
        merged->LowerRow = lower.LowerRow;
        // The rows around the pair are linked to the new one, so walking the list no longer meets
        // the two old ones.
        if (merged->UpperRow != nullptr)
            merged->UpperRow->LowerRow = merged.Ptr();
        if (merged->LowerRow != nullptr)
            merged->LowerRow->UpperRow = merged.Ptr();
        rows.Add(merged);

        // Takes the old upper row, not the merged one, because the cells are still filed under its
        // cuts.
        cells.MergeDown(upper);
        return merged.Ptr();
    }

private:
    CRowsCells& cells;
    Kst::CArray<Kst::CPtr<CTableRow>> rows; // keeps also those that are merged, which others may point to
};

// Rates two adjacent rows. Conditions that forbid a merge give the worst quality at once;
// otherwise the one pair of cells with text on both sides decides.
class CTableRowsMergeQualityCalculator : public IMergeQualityCalculator<CTableRow> {
public:
    CTableRowsMergeQualityCalculator(const CTableStructure& structure, const CRowsCells& rowsCells, bool useKernelLines)
        : structure(structure), rowsCells(rowsCells), useKernelLines(useKernelLines) {}

    CQuality CalculateMergeQuality(CTableRow& a, CTableRow& b, CQuality) override;

private:
    const CTableStructure& structure;
    const CRowsCells& rowsCells;
    const bool useKernelLines;

    bool canMergeCells(const Kst::CArray<CTableCell*>& cells, TTableCellSide side) const;
    bool isContinuationAllowed(const CTableCell& upper, const CTableCell& lower) const;
    bool isNumberContinued(const CTableCell& upper, const CTableCell& lower) const;
    CQuality calculateTextQuality(const CTableCell& upper, const CTableCell& lower) const;
};

CQuality CTableRowsMergeQualityCalculator::CalculateMergeQuality(CTableRow& a, CTableRow& b, CQuality) {
    const CTableRow& upperRow = a.UpperRow == &b ? b : a;
    const CTableRow& lowerRow = a.UpperRow == &b ? a : b;
    Kst::Check(upperRow.LowerRow == &lowerRow && lowerRow.UpperRow == &upperRow);
    // A drawn rule parts the rows whatever their text says.
    if (upperRow.LowerSplit->IsDrawn())
        return CQuality::WorstQuality;
    const CRowsCells::CCells& upperCells = rowsCells.Get(upperRow);
    const CRowsCells::CCells& lowerCells = rowsCells.Get(lowerRow);
    // Also makes sure that each cell has a single neighbour across the cut, on which
    // GetSingleNeighbour and MergeDown rely.
    if (!canMergeCells(upperCells, TCS_Bottom) || !canMergeCells(lowerCells, TCS_Top))
        return CQuality::WorstQuality;

    // Only one cell may go on in the lower row, and left of it no text may begin anew.
    CQuality quality = CQuality::BestQuality;
    bool hasUpperText = false;
    bool hasTextPair = false;
    bool hasLowerText = false;
    bool isAllowed = true;
    for (const CTableCell* lower : lowerCells) {
        const CTableCell& upper = structure.GetCells().GetSingleNeighbour(*lower, TCS_Top);
        const bool isUpperEmpty = upper.GetLines().IsEmpty();
        isAllowed = isAllowed && isContinuationAllowed(upper, *lower);
        hasUpperText = hasUpperText || !isUpperEmpty;
        if (lower->GetLines().IsEmpty())
            continue;
        hasLowerText = true;
        // With A, empty, C above, the texts a, b, empty below are fine: a goes on from A, and b
        // has text above at its left. The texts a, empty, c are not, since c would be a second
        // continuation. Text below with nothing above it or further left is refused too.
        if (!hasUpperText || (!isUpperEmpty && hasTextPair))
            return CQuality::WorstQuality;
        if (!isUpperEmpty) {
            quality = calculateTextQuality(upper, *lower);
            hasTextPair = true;
        }
    }
    // A lower row without any text joins even where the model fixes the body.
    return isAllowed || !hasLowerText ? quality : CQuality::WorstQuality;
}

bool CTableRowsMergeQualityCalculator::canMergeCells(const Kst::CArray<CTableCell*>& cells, TTableCellSide side) const {
    // True for an empty list, so a row made up of cells that all reach beyond it doesn't prevent
    // the merge.
    return std::ranges::all_of(cells, [&](const CTableCell* cell) {
        return structure.GetCells().GetNeighboursCount(*cell, side) == 1 &&
            structure.GetCells().CanMergeWithNeighbours(*cell, side);
    });
}

bool CTableRowsMergeQualityCalculator::isContinuationAllowed(const CTableCell& upper, const CTableCell& lower) const {
    if ((ModelsWithFixedBody >> structure.GetModel() & 1) == 0)
        return true;
    const CSRect& body = structure.GetBodyRect();
    // Pairs with neither cell inside the body, such as those of a header, aren't bound by the
    // model.
    if (!body.IncludesRect(upper.GetRect()) && !body.IncludesRect(lower.GetRect()))
        return true;
    return structure.GetModel() == TSM_AccountingNumbersColumnsModel && isNumberContinued(upper, lower);
}

// Whether a number may go on in the cell below: in tables of amounts only the column of names, at the outer edge, has
// cells of several lines.
bool CTableRowsMergeQualityCalculator::isNumberContinued(const CTableCell& upper, const CTableCell& lower) const {
    const bool isRtl = structure.IsRightToLeft();
    // A cell with a neighbour on its outer side isn't in the column of names, so it may merge just
    // with an empty cell above.
    if (structure.GetCells().GetNeighboursCount(lower, isRtl ? TCS_Right : TCS_Left) > 0)
        return upper.GetLines().IsEmpty();
    const auto hasWideGap = [](const CTableCell& cell) {
        const CTableCellLinesInfo& info = cell.GetKernelLinesInfo();
        // For a line height of 20, a single line with a gap of more than 80 isn't taken for
        // running text.
        return info.LinesCount == 1 && info.MedianLineHeight > 0 && info.MaxHorizontalGap > 4 * info.MedianLineHeight;
    };
    const CSRect& upperRect = upper.GetKernelRect();
    const CSRect& lowerRect = lower.GetKernelRect();
    if (hasWideGap(lower) || hasWideGap(upper) || upperRect.IsEmpty() || lowerRect.IsEmpty())
        return false;
    const int height = std::min(upperRect.Height(), lowerRect.Height());
    const int lead = isRtl ? upperRect.Right - lowerRect.Right : lowerRect.Left - upperRect.Left;
    const int trail = isRtl ? upperRect.Left - lowerRect.Left : lowerRect.Right - upperRect.Right;
    // With a height of 20, the lower text may start from 20 further out to 10 further in than the
    // upper one, and may end up to 100 beyond it. The signs are turned for right-to-left tables,
    // so the limits hold for both directions.
    return -height <= lead && lead <= height / 2 && trail <= 5 * height;
}

CQuality CTableRowsMergeQualityCalculator::calculateTextQuality(
    const CTableCell& upper, const CTableCell& lower) const {
    const CTableCellLinesInfo& upperInfo = useKernelLines ? upper.GetKernelLinesInfo() : upper.GetLinesInfo();
    const CTableCellLinesInfo& lowerInfo = useKernelLines ? lower.GetKernelLinesInfo() : lower.GetLinesInfo();
    const int height = std::min(upperInfo.MedianLineHeight, lowerInfo.MedianLineHeight);
    // Without a line height there is no scale to measure by, so the text raises no objection.
    if (height < 1)
        return CQuality::BestQuality;
    // The larger height is divided by the smaller, so the ratio is at least 1: heights of 20 and
    // 24 give 6/5, still before the fall begins, while 20 and 40 give 2, its end.
    const Kst::rational heightRatio(std::max(upperInfo.MedianLineHeight, lowerInfo.MedianLineHeight), height);
    const CQuality heightQuality = FallingQuality(heightRatio, {{5, 4}, 2});

    const int interline = MinIgnoringUndefined(upperInfo.MedianInterlineDistance, lowerInfo.MedianInterlineDistance);
    // Without a known interline distance the line height sets the range: 20 gives 10 to 30. A
    // known distance of 8 gives 2 to 16 for kernels and 8 to 24 for whole lines.
    const CQualityRange<long long> gapRange = interline == -1 ? CQualityRange<long long>{height / 2, 3 * height / 2}
        : useKernelLines                                      ? CQualityRange<long long>{interline / 4, 2 * interline}
                                                              : CQualityRange<long long>{interline, 3 * interline};
    const CSRect& upperRect = upper.GetLinesRect();
    const CSRect& lowerRect = lower.GetLinesRect();
    const CQuality gapQuality = FallingQuality(CalculateVertGap(upperRect, lowerRect), gapRange);

    const int shift = std::abs(upperRect.Left - lowerRect.Left);
    CQuality edgeQuality = FallingQuality(shift, {0, height});
    if (upperInfo.LinesCount == 1 && lowerRect.Left < upperRect.Left) // an indented first line
        edgeQuality = edgeQuality | FallingQuality(shift, {0, 4 * height});
    // The wider text counts, so a short last line does no harm; for a height of 20 the quality
    // rises between widths of 40 and 80.
    const CQuality widthQuality =
        RisingQuality(std::max(upperRect.Width(), lowerRect.Width()), {2 * height, 4 * height});
    // As a product, one bad measure is enough to spoil the whole.
    return gapQuality * heightQuality * edgeQuality * widthQuality;
}

}

void CTableRowsMerger::Merge() {
    if (structure.GetModel() == TSM_FilledLinesTableModel || structure.GetModel() == TSM_KeyValueTableModel)
        return;
    CRowsCells rowsCells(structure);
    CTableRowsContainer container(structure, rowsCells);
    CTableRowsMergeQualityCalculator calculator(structure, rowsCells, useKernelLines);
    CBestFoundBuilder<CTableRow>(calculator, MinMergeQuality).Run(container);
    structure.RemoveRedundantSplits();
    structure.UpdateGrid();
}

}
