/*
 * Joins cells that hold no text, in three steps that run from the strictest evidence to the
 * loosest. First, cells of a row inside one drawn frame become one cell, then nearly empty columns
 * between drawn borders are given to their neighbours, and last, undrawn cuts with only empty
 * cells at one side are crossed. The first two steps refresh the grid after merging, so that the
 * next search sees the columns that are left. The map of corners serves the first step alone and
 * holds pointers to cells, so it is cleared on each merge there.
 */
#include "Finders/Tables/Cells/EmptyTableCellsMerger.h"

#include <algorithm>
#include <LineFragment.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CCells = Kst::CArray<CTableCell*>;

// Shorter ways are cheap to walk again and are not remembered.
constexpr int MinLongWay = 8; // cells

// Whether the line is no text but a piece of a border.
bool isBorderPiece(const CLineFragment& line, const CTableCell& cell) {
    const auto holdsLine = [&line](const CSplitPointPart& part) {
        return (part.Kind & ExplicitKinds) != 0 && part.Rect.IncludesRect(line.GetRect());
    };
    // Both must hold: the line has the worst text quality, and it lies wholly inside a drawn part
    // of one of the cell's borders.
    return line.GetTextQuality() == CQuality::WorstQuality &&
        std::any_of(std::begin(TableCellSides), std::end(TableCellSides), [&](TTableCellSide side) {
            const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
            if (border == nullptr)
                return false;
            const Kst::CArray<CSplitPointPart>& parts = border->GetSplitPoint().GetParts();
            return std::ranges::any_of(parts, holdsLine);
        });
}

// A cell without lines is empty too, as there is nothing to contradict it.
bool isEmptyCell(const CTableCell& cell) {
    return std::ranges::all_of(
        cell.GetLines(), [&cell](const CLineFragment* line) { return isBorderPiece(*line, cell); });
}

}

void CEmptyTableCellsMerger::doMerge() {
    mergeFramedGroups();
    mergeEmptyColumns();
    mergeAcrossLooseSplits();
}

bool CEmptyTableCellsMerger::isCrossable(const CTableCell& cell, TTableCellSide side) const {
    return IsMergeAllowed(cell, side, false, false);
}

bool CEmptyTableCellsMerger::isOnTableBorder(const CTableCell& cell, TTableCellSide side) const {
    return IsSameRectSide(cell.GetRect(), GetStructure().GetCells().GetTableRect(), side);
}

// Whether the cut is nowhere seen in the header.
bool CEmptyTableCellsMerger::isHidden(const CTableSplitPoint* split) const {
    const CSRect header = GetStructure().GetTopHeaderRect();
    const CShortInterval rows = header.IsEmpty() ? CShortInterval() : CShortInterval(header.Top, header.Bottom);
    // A missing split counts as hidden, and without a header the interval passed on is empty.
    return split == nullptr || split->GetUncoveredLength(rows) < 1;
}

bool CEmptyTableCellsMerger::canMergeSideways(const CTableCell& cell, TTableCellSide side) const {
    return HasMergeableNeighbour(cell, side) && isHidden(CTableCellsStructure::GetBorderSplit(cell, side));
}

void CEmptyTableCellsMerger::updateStructure() {
    GetStructure().RemoveRedundantSplits();
    GetStructure().UpdateGrid();
}

void CEmptyTableCellsMerger::mergeFramedGroups() {
    CTableCellsStructure& cells = GetStructure().GetCellsForChange();
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        // Walks to the opposite corner by two ways: right along the top and down along the right
        // side, then down along the left side and right along the bottom. Both end in the same
        // cell when the frame closes.
        const CTableCell& corner = walk(walk(*cell, TCS_Right, TCS_Top), TCS_Bottom, TCS_Right);
        const CTableCell& sameCorner = walk(walk(*cell, TCS_Bottom, TCS_Left), TCS_Right, TCS_Bottom);
        // The corner must share its top or bottom with the first cell, so groups are joined
        // sideways. A cell at 0-20 and a corner at 20-40 are skipped, while a cell at 0-40 beside
        // that corner may go on.
        if (&corner != &sameCorner || &corner == cell ||
            (corner.GetTop() != cell->GetTop() && corner.GetBottom() != cell->GetBottom()))
            continue;
        const CSRect rect = UniteRects(cell->GetRect(), corner.GetRect());
        // The two end cells are tested first, since canMergeGroup goes through all cells of the
        // table.
        if (!isFramed(*cell, rect) || !isFramed(corner, rect) || !canMergeGroup(rect))
            continue;
        // The loop must go on from the merged cell, as the old one may be gone. The remembered
        // corners are dropped for the same reason.
        cell = &cells.MergeCells(rect);
        for (auto& sideCorners : corners)
            sideCorners.clear();
    }
    updateStructure();
}

// Goes from cell to cell inside a frame, along one of its sides, to the corner.
const CTableCell& CEmptyTableCellsMerger::walk(
    const CTableCell& start, TTableCellSide moveSide, TTableCellSide alignSide) {
    // Indexing by the aligned side alone is enough because each side is paired with one direction:
    // top and bottom with right, left and right with down.
    auto& sideCorners = corners[alignSide];
    Kst::CFastArray<const CTableCell*, 16> way;
    const CTableCell* cell = &start;
    while (const CTableCell* const next = getNextInFrame(*cell, moveSide, alignSide)) {
        way.Add(cell);
        // The rest of a remembered way needs no walking. In a row of 100 framed cells the first
        // walk takes 99 steps, and the walk from the second cell jumps to the end after one.
        const auto place = sideCorners.find(next);
        if (place != sideCorners.end()) {
            cell = place->second;
            break;
        }
        cell = next;
    }
    if (way.Size() >= MinLongWay) {
        // All cells passed share the same end. The end cell itself is not stored.
        for (const CTableCell* passed : way)
            sideCorners.emplace(passed, cell);
    }
    return *cell;
}

const CTableCell* CEmptyTableCellsMerger::getNextInFrame(
    const CTableCell& cell, TTableCellSide moveSide, TTableCellSide alignSide) {
    // The way goes on while the aligned side is drawn or is the edge of the table, and while
    // nothing drawn blocks the direction of movement.
    const bool isAlongFrame = isOnTableBorder(cell, alignSide) || !isCrossable(cell, alignSide);
    if (!isAlongFrame || isOnTableBorder(cell, moveSide) || !isCrossable(cell, moveSide))
        return nullptr;
    const CCells& neighbours = GetNeighbours(cell, moveSide);
    // The neighbour must continue the same straight side; one that begins higher or lower ends the
    // way.
    const auto next = std::ranges::find_if(neighbours,
        [&](const CTableCell* neighbour) { return IsSameRectSide(neighbour->GetRect(), cell.GetRect(), alignSide); });
    return next == neighbours.end() ? nullptr : *next;
}

// Whether the sides of the cell are drawn where they are sides of the group, and nowhere else.
bool CEmptyTableCellsMerger::isFramed(const CTableCell& cell, const CSRect& rect) const {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides), [&](TTableCellSide side) {
        // A side on the outline must not be crossable and a side inside must be, hence the
        // inequality. The edge of the table passes in either case.
        return isOnTableBorder(cell, side) || isCrossable(cell, side) != IsSameRectSide(cell.GetRect(), rect, side);
    });
}

// Whether the cells may become one: they have a drawn outline, nothing drawn inside, and text in one cell at most.
bool CEmptyTableCellsMerger::canMergeGroup(const CSRect& rect) const {
    const CTableCellsStructure& cells = GetStructure().GetCells();
    // A rectangle that cuts through cells can't become one cell.
    if (!cells.IsRectAlignedWithCells(rect))
        return false;
    bool hasText = false;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (!rect.Intersects(cell->GetRect()))
            continue;
        if (!isFramed(*cell, rect))
            return false;
        if (isEmptyCell(*cell))
            continue;
        if (hasText)
            return false;
        hasText = true;
    }
    return true;
}

void CEmptyTableCellsMerger::mergeEmptyColumns() {
    // The search restarts after each merge, because updateStructure may have removed splits from
    // the list being walked. It ends since true is returned only after a merge.
    while (mergeFirstEmptyColumn()) {}
}

bool CEmptyTableCellsMerger::mergeFirstEmptyColumn() {
    const CTableGridStructure& grid = GetStructure().GetGrid();
    const Kst::CPointerArray<CTableSplitPoint>& splits = grid.GetVertSplits();
    if (splits.IsEmpty())
        return false;
    // Each split closes the column that the previous one opened; the last column is closed by the
    // border of the table.
    const CTableSplitPoint* left = grid.GetLeftBorder();
    for (const CTableSplitPoint* split : splits) {
        if (tryMergeColumn(left, split))
            return true;
        left = split;
    }
    return tryMergeColumn(left, grid.GetRightBorder());
}

bool CEmptyTableCellsMerger::tryMergeColumn(const CTableSplitPoint* left, const CTableSplitPoint* right) {
    const CTableGridStructure& grid = GetStructure().GetGrid();
    // Both sides must be drawn or be the edge of the table, and at least one must be hidden in the
    // header. A column with its own place in the header is thus kept, even if it is empty.
    if ((left != grid.GetLeftBorder() && !left->IsDrawn()) || (right != grid.GetRightBorder() && !right->IsDrawn()) ||
        (!isHidden(left) && !isHidden(right)))
        return false;

    CTableCellsStructure& cells = GetStructure().GetCellsForChange();
    Kst::CFastArray<CTableCell*, 64> column;
    int height = 0;
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        // Cells that span more than this column don't count as part of it.
        if (CTableCellsStructure::GetBorderSplit(*cell, TCS_Left) != left ||
            CTableCellsStructure::GetBorderSplit(*cell, TCS_Right) != right || !isEmptyCell(*cell))
            continue;
        column.Add(cell);
        height += cell->GetRect().Height();
    }
    // The empty cells must fill three quarters of the height and number four fifths of the rows:
    // in a table 400 high with 10 rows, at least 300 and 8 cells.
    if (3 * GetStructure().GetRect().Height() > 4 * height || 4 * GetStructure().GetRowsCount() > 5 * column.Size())
        return false;

    column.QuickSort([](const CTableCell* a, const CTableCell* b) { return a->GetTop() < b->GetTop(); });
    Kst::CFastArray<CTableCell*, 64> toLeft;
    Kst::CFastArray<CTableCell*, 64> toRight;
    Kst::CFastArray<CTableCell*, 64> toAnySide;
    int leftHeight = 0;
    int rightHeight = 0;
    // Sides are chosen for all cells before anything is merged, as a merge changes the neighbours
    // that the tests look at. Cells that can go either way follow the side with the greater height
    // of bound cells, the left one if equal, so that they don't scatter. Cells that can go neither
    // way stay.
    for (int i = column.Size() - 1; i >= 0; i--) {
        CTableCell& cell = *column[i];
        const bool canGoLeft = canMergeSideways(cell, TCS_Left) && isCrossable(cell, TCS_Left);
        const bool canGoRight = canMergeSideways(cell, TCS_Right) && isCrossable(cell, TCS_Right);
        if (canGoLeft && canGoRight) {
            toAnySide.Add(&cell);
        } else if (canGoLeft) {
            toLeft.Add(&cell);
            leftHeight += cell.GetRect().Height();
        } else if (canGoRight) {
            toRight.Add(&cell);
            rightHeight += cell.GetRect().Height();
        }
    }
    (rightHeight <= leftHeight ? toLeft : toRight).Append(toAnySide);
    // Returning true without a merge would make mergeEmptyColumns loop forever.
    if (toLeft.IsEmpty() && toRight.IsEmpty())
        return false;
    for (CTableCell* cell : toLeft)
        cells.MergeWithNeighbours(*cell, TCS_Left);
    for (CTableCell* cell : toRight)
        cells.MergeWithNeighbours(*cell, TCS_Right);
    updateStructure();
    return true;
}

void CEmptyTableCellsMerger::mergeAcrossLooseSplits() {
    for (const CTableSplitPoint* split : GetStructure().GetGrid().GetVertSplits()) {
        // The cells left of the cut are tried first, going right; if they can't all cross it,
        // those right of it are tried, going left.
        if (!split->IsDrawn() && !mergeEmptySide(*split, TCS_Right))
            mergeEmptySide(*split, TCS_Left);
    }
}

// Merges the cells that end at the cut, going on in the direction of the side, when all are empty.
bool CEmptyTableCellsMerger::mergeEmptySide(const CTableSplitPoint& split, TTableCellSide side) {
    CTableCellsStructure& cells = GetStructure().GetCellsForChange();
    Kst::CFastArray<CTableCell*, 64> sideCells;
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (CTableCellsStructure::GetBorderSplit(*cell, side) != &split)
            continue;
        // One cell with text or a blocked side keeps the whole cut, so nothing is merged until all
        // cells have been checked.
        if (!isEmptyCell(*cell) || !canMergeSideways(*cell, side))
            return false;
        sideCells.Add(cell);
    }
    for (CTableCell* cell : sideCells)
        cells.MergeWithNeighbours(*cell, side);
    return true;
}

}
