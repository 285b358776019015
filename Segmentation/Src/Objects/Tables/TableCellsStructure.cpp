/*
 * Keeps the cells of a table as a list in which neighbouring cells are linked to each other side
 * by side and point to the grid splits that bound them. The constructor makes one cell for each
 * row and column of the grid, links it and hands out the text lines. Later merges and splits
 * change rectangles, borders, links and lines together, so that these stay consistent. Each such
 * change first makes the grid forget its cells, because the splits may hold pointers to cells that
 * are about to be deleted or resized. Queries about borders and alignment read the same links and
 * rectangles.
 */
#include "Objects/Tables/TableCellsStructure.h"

#include "Objects/Tables/TableGridStructure.h"
#include <algorithm>
#include <LineFragment.h>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

bool isVerticalSide(TTableCellSide side) {
    return side == TCS_Left || side == TCS_Right;
}

// The intervals are half open: 0 to 40 and 40 to 100 only touch and do not overlap.
bool doOverlap(const CShortInterval& a, const CShortInterval& b) {
    return a.Begin < b.End && b.Begin < a.End;
}

int calculateCoverThreshold(int length, const Kst::rational& share) {
    Kst::Check(share > 0 && share <= 1);
    // A side of 200 with a share of 3/4 needs 150. The minimum of 1 keeps a side of no length, or
    // a tiny share, from counting as covered when nothing overlaps it.
    return std::max(1, (length * share).Round());
}

// Moves a side of the cell inward to the drawn parts of its border, as far as the one that reaches in least.
int getSideInsideSeparators(const CTableCell& cell, TTableCellSide side, const CTableSplitPoint* border) {
    // For a left side at 100 and parts whose right edges are at 104 and 107 the result is 104.
    // Without a border there is no thickness to take off and the edge stays.
    const int edge = GetRectSide(cell.GetRect(), side);
    if (border == nullptr)
        return edge;
    const bool isVertical = isVerticalSide(side);
    Kst::Check(border->IsVertical() == isVertical);
    const CShortInterval cellExtent = CSplitPoint::GetExtentAlong(isVertical, cell.GetRect());
    const bool isNearSide = side == TCS_Left || side == TCS_Top;
    int result = edge;
    bool isFirst = true;
    for (const CSplitPointPart& part : border->GetSplitPoint().GetParts()) {
        // A split can run along many cells, so parts beside other cells must not move this side.
        if ((part.Kind & ExplicitKinds) == 0 ||
            !doOverlap(CSplitPoint::GetExtentAlong(isVertical, part.Rect), cellExtent))
            continue;
        const int innerEdge = GetRectSide(part.Rect, GetOppositeSide(side));
        // The first part has to replace the starting value unconditionally: the cell edge is
        // usually less far in than the parts and would otherwise win as the least.
        if (isFirst || (isNearSide ? innerEdge < result : innerEdge > result))
            result = innerEdge;
        isFirst = false;
    }
    // Parts that end outside the cell must not enlarge it: a left edge at 100 with a part ending
    // at 98 stays at 100.
    return isNearSide ? std::max(edge, result) : std::min(edge, result);
}

// The splits that the interval reaches over are [first, last): it begins in the row or column `first` and ends in
// `last`.
struct CSplitsRange {
    int First;
    int Last;
};

// Needs splits in ascending order, as the first one is found by binary search. With splits at 100,
// 200 and 300 the interval 100 to 250 gives 1 and 2: a split at the start counts as passed. The
// interval 120 to 200 gives 1 and 1, since a split at the end is not crossed.
CSplitsRange findCrossedSplits(const Kst::CPointerArray<CTableSplitPoint>& splits, int from, int to) {
    const auto isAtOrBefore = [from](const CTableSplitPoint* split) { return split->GetPosition() <= from; };
    const int first =
        static_cast<int>(std::partition_point(splits.begin(), splits.end(), isAtOrBefore) - splits.begin());
    int last = first;
    while (last < splits.Size() && splits[last]->GetPosition() < to)
        last++;
    return {first, last};
}

}

// The linked form of a cell, of which the header shows only the name. Links are mutual: if a cell
// lists another on its right, that one lists it on its left. Code that changes one direction must
// change the other too, or a deleted cell would stay listed.
class CTableCellsStructure::CCell : public CTableCell, public Kst::CListNode<CCell> {
public:
    struct CSide {
        Kst::CFastArray<CCell*, 1> Neighbours;
        // Null where an outer edge of the table has no split point.
        CTableSplitPoint* Border = nullptr;
    };

    explicit CCell(const CSRect& rect) : CTableCell(rect) {}

    // Indexed by TTableCellSide, hence the range check in GetSide.
    CSide Sides[4];

    const CSide& GetSide(TTableCellSide side) const {
        Kst::Check(side >= TCS_Left && side <= TCS_Bottom);
        return Sides[side];
    }

    void Unlink(TTableCellSide side, CCell& neighbour) {
        remove(Sides[side].Neighbours, &neighbour);
        remove(neighbour.Sides[GetOppositeSide(side)].Neighbours, this);
    }
    void UnlinkAll() {
        for (const TTableCellSide side : TableCellSides) {
            // Unlink shrinks the very array that is being emptied, so the loop takes the last
            // entry until none is left instead of iterating.
            while (!Sides[side].Neighbours.IsEmpty())
                Unlink(side, *Sides[side].Neighbours.Last());
        }
    }

private:
    static void remove(Kst::CArray<CCell*>& neighbours, CCell* neighbour) {
        // A missing entry is tolerated, so unlinking cells that are not linked does nothing.
        const int index = neighbours.Find(neighbour);
        if (index >= 0)
            neighbours.DeleteAt(index);
    }
};

CTableCellsStructure::CTableCellsStructure(
    const CSRect& tableRect, const CLineFragments& lines, CTableGridStructure& grid)
    : tableRect(tableRect), grid(grid) {
    const Kst::CPointerArray<CTableSplitPoint>& horzSplits = grid.GetHorzSplits();
    const Kst::CPointerArray<CTableSplitPoint>& vertSplits = grid.GetVertSplits();
    // Splits lie between the cells, so there is one row or column more than splits; without splits
    // the table is a single cell.
    const int rowsCount = horzSplits.Size() + 1;
    const int columnsCount = vertSplits.Size() + 1;
    // Holds the cells row by row so that they can be found by row and column. It serves only the
    // construction, because merges break this layout later.
    Kst::CArray<CCell*> matrix;
    matrix.SetBufferSize(rowsCount * columnsCount);
    for (int row = 0; row < rowsCount; row++) {
        const bool isTop = row == 0;
        const bool isBottom = row == rowsCount - 1;
        for (int column = 0; column < columnsCount; column++) {
            const bool isLeft = column == 0;
            const bool isRight = column == columnsCount - 1;
            auto* const cell = new CCell({isLeft ? tableRect.Left : vertSplits[column - 1]->GetPosition(),
                isTop ? tableRect.Top : horzSplits[row - 1]->GetPosition(),
                isRight ? tableRect.Right : vertSplits[column]->GetPosition(),
                isBottom ? tableRect.Bottom : horzSplits[row]->GetPosition()});
            cells.Append(cell);
            cell->Sides[TCS_Left].Border = isLeft ? grid.GetLeftBorder() : vertSplits[column - 1];
            cell->Sides[TCS_Top].Border = isTop ? grid.GetTopBorder() : horzSplits[row - 1];
            cell->Sides[TCS_Right].Border = isRight ? grid.GetRightBorder() : vertSplits[column];
            cell->Sides[TCS_Bottom].Border = isBottom ? grid.GetBottomBorder() : horzSplits[row];
            // The current cell is not in the matrix yet, so going back by one row of entries gives
            // the cell above. With 3 columns, at row 1 and column 1, the matrix holds 4 cells and
            // entry 1 is row 0, column 1. Links to the right and downwards arise when the later
            // cell links back.
            if (!isTop)
                link(*cell, TCS_Top, *matrix[matrix.Size() - columnsCount]);
            if (!isLeft)
                link(*cell, TCS_Left, *matrix.Last());
            matrix.Add(cell);
        }
    }

    // Runs after all borders are set, as IsLineInCell takes the separators into account. The
    // crossed splits only narrow down the candidates; a line may end up in several cells or in
    // none.
    for (CLineFragment* line : lines) {
        const CSplitsRange columns = findCrossedSplits(vertSplits, line->GetLeft(), line->GetRight());
        const CSplitsRange rows = findCrossedSplits(horzSplits, line->GetTop(), line->GetBottom());
        for (int row = rows.First; row <= rows.Last; row++) {
            for (int column = columns.First; column <= columns.Last; column++) {
                CCell& cell = *matrix[row * columnsCount + column];
                if (IsLineInCell(*line, cell))
                    cell.AddLine(line);
            }
        }
    }
}

// Defined here because the list of cells is destroyed where CCell is a complete type.
CTableCellsStructure::~CTableCellsStructure() = default;

int CTableCellsStructure::GetCellsCount() const {
    return cells.Size();
}

const CTableCell* CTableCellsStructure::GetFirstCell() const {
    return cells.GetFirst();
}

CTableCell* CTableCellsStructure::GetFirstCell() {
    return cells.GetFirst();
}

const CTableCell* CTableCellsStructure::GetNextCell(const CTableCell& cell) const {
    return getNextCell(cell);
}

CTableCell* CTableCellsStructure::GetNextCell(const CTableCell& cell) {
    return getNextCell(cell);
}

CTableCellsStructure::CConstIterator CTableCellsStructure::GetConstIterator() const {
    return {*this, GetFirstCell()};
}

CTableCellsStructure::CIterator CTableCellsStructure::GetIterator() {
    return {*this, GetFirstCell()};
}

int CTableCellsStructure::GetNeighboursCount(const CTableCell& cell, TTableCellSide side) const {
    return toCell(cell).GetSide(side).Neighbours.Size();
}

void CTableCellsStructure::GetNeighbourCells(
    const CTableCell& cell, TTableCellSide side, Kst::CArray<CTableCell*>& neighbours) const {
    // Earlier contents are dropped, so a caller can reuse one array for many cells.
    neighbours.DeleteAll();
    for (CCell* neighbour : toCell(cell).GetSide(side).Neighbours)
        neighbours.Add(neighbour);
}

CTableCell& CTableCellsStructure::GetSingleNeighbour(const CTableCell& cell, TTableCellSide side) const {
    Kst::Check(GetNeighboursCount(cell, side) == 1);
    return *toCell(cell).GetSide(side).Neighbours.First();
}

CTableSplitPoint* CTableCellsStructure::GetBorderSplit(const CTableCell& cell, TTableCellSide side) {
    return toCell(cell).GetSide(side).Border;
}

bool CTableCellsStructure::IsBorderExplicit(
    const CTableCell& cell, TTableCellSide side, const Kst::rational& share) const {
    return IsBorderCovered(cell, ExplicitKinds, side, share);
}

// Parts along a vertical side add up, while on a horizontal side a single part must reach the
// threshold. For a side from 0 to 100 and a share of 1/2, parts at 0 to 30 and 60 to 90 cover a
// vertical side with 60, but not a horizontal one, where the best is 30.
bool CTableCellsStructure::IsBorderCovered(
    const CTableCell& cell, unsigned kinds, TTableCellSide side, const Kst::rational& share) const {
    const CTableSplitPoint* const border = GetBorderSplit(cell, side);
    const bool isVertical = border != nullptr && border->IsVertical();
    const CShortInterval cellExtent = CSplitPoint::GetExtentAlong(isVertical, cell.GetRect());
    // Calculated before the test for a missing border, so that an invalid share is caught in
    // either case.
    const int threshold = calculateCoverThreshold(cellExtent.Length(), share);
    if (border == nullptr)
        return false;
    int total = 0;
    for (const CSplitPointPart& part : border->GetSplitPoint().GetParts()) {
        if ((part.Kind & kinds) == 0)
            continue;
        const CShortInterval extent = CSplitPoint::GetExtentAlong(isVertical, part.Rect);
        // Negative when the part lies wholly beside the cell. The sum clips this to 0, and for a
        // single part it stays below the threshold, which is at least 1.
        const int overlap = std::min(extent.End, cellExtent.End) - std::max(extent.Begin, cellExtent.Begin);
        total = isVertical ? total + std::max(0, overlap) : overlap;
        if (total >= threshold)
            return true;
    }
    return false;
}

CSRect CTableCellsStructure::GetCellRectInsideSeparators(const CTableCell& cell) {
    const auto getSide = [&cell](TTableCellSide side) {
        return getSideInsideSeparators(cell, side, GetBorderSplit(cell, side));
    };
    const CSRect rect(getSide(TCS_Left), getSide(TCS_Top), getSide(TCS_Right), getSide(TCS_Bottom));
    // Thick separators can leave nothing of a narrow cell; then the full rectangle is used.
    return rect.IsEmpty() ? cell.GetRect() : rect;
}

bool CTableCellsStructure::IsLineInCell(const CLineFragment& line, const CTableCell& cell) {
    // The line must reach past a margin into the cell, so that a slight overhang does not count. A
    // kernel 90 wide and 20 high gets a horizontal margin of min(31, 10) = 10 and a vertical one
    // of min(7, 45) = 7. If it starts at 100, a cell whose inside ends at 110 does not hold it,
    // while one ending at 111 does, given enough overlap in height.
    const CSRect kernel = line.CalculateRoughKernelRect();
    const int marginX = std::min(kernel.Width() / 3 + 1, kernel.Height() / 2);
    const int marginY = std::min(kernel.Height() / 3 + 1, kernel.Width() / 2);
    const CSRect inner = GetCellRectInsideSeparators(cell);
    return kernel.Left + marginX < inner.Right && inner.Left < kernel.Right - marginX &&
        kernel.Top + marginY < inner.Bottom && inner.Top < kernel.Bottom - marginY;
}

bool CTableCellsStructure::IsRectAlignedWithCells(const CSRect& rect) const {
    if (rect.IsEmpty())
        return false;
    for (const CTableCell* cell = GetFirstCell(); cell != nullptr; cell = GetNextCell(*cell)) {
        // Cells outside the rectangle do not matter, so a rectangle that meets no cell at all
        // passes too.
        if (cell->GetRect().Intersects(rect) && !rect.IncludesRect(cell->GetRect()))
            return false;
    }
    return true;
}

CSRect CTableCellsStructure::GetContentRect() const {
    CSRect rect;
    for (const CTableCell* cell = GetFirstCell(); cell != nullptr; cell = GetNextCell(*cell))
        rect.UnionRect(cell->GetContentRect());
    return rect;
}

bool CTableCellsStructure::IsEqual(const CTableCellsStructure& other) const {
    // The equal counts also protect std::equal below, which is given no end for the second
    // sequence.
    if (tableRect != other.tableRect || GetCellsCount() != other.GetCellsCount())
        return false;
    // The order in the list depends on how the cells were merged and split, so both sides are
    // sorted by rectangle before they are compared pairwise.
    const auto getSortedCells = [](const CTableCellsStructure& structure) {
        Kst::CArray<const CTableCell*> sorted;
        for (const CTableCell* cell = structure.GetFirstCell(); cell != nullptr; cell = structure.GetNextCell(*cell))
            sorted.Add(cell);
        sorted.QuickSort([](const CTableCell* a, const CTableCell* b) { return a->GetRect() < b->GetRect(); });
        return sorted;
    };
    const Kst::CArray<const CTableCell*> ownCells = getSortedCells(*this);
    const Kst::CArray<const CTableCell*> otherCells = getSortedCells(other);
    return std::equal(ownCells.begin(), ownCells.end(), otherCells.begin(),
        [](const CTableCell* a, const CTableCell* b) { return a->IsEqual(*b); });
}

bool CTableCellsStructure::HasSameCells(const CTableCellsStructure& other) const {
    if (tableRect != other.tableRect || GetCellsCount() != other.GetCellsCount())
        return false;
    const auto getSortedRects = [](const CTableCellsStructure& structure) {
        Kst::CArray<CSRect> rects;
        for (const CTableCell* cell = structure.GetFirstCell(); cell != nullptr; cell = structure.GetNextCell(*cell))
            rects.Add(cell->GetRect());
        std::sort(rects.begin(), rects.end());
        return rects;
    };
    const Kst::CArray<CSRect> rects = getSortedRects(*this);
    // The temporary array lives until the end of the whole expression, so its iterator stays valid
    // during the comparison.
    return std::equal(rects.begin(), rects.end(), getSortedRects(other).begin());
}

bool CTableCellsStructure::CanMergeWithNeighbours(const CTableCell& cell, TTableCellSide side) const {
    // The neighbours must make a column of one width beside the cell, or a row of one height over or under it.
    const bool isVertical = isVerticalSide(side);
    const Kst::CArray<CCell*>& neighbours = toCell(cell).GetSide(side).Neighbours;
    if (neighbours.IsEmpty())
        return false;
    CSRect bounds;
    for (const CCell* neighbour : neighbours) {
        // Comparing with the first neighbour is enough to find out whether all have the same
        // extent across.
        if (CSplitPoint::GetExtentAcross(isVertical, neighbour->GetRect()) !=
            CSplitPoint::GetExtentAcross(isVertical, neighbours.First()->GetRect()))
            return false;
        bounds.UnionRect(neighbour->GetRect());
    }
    // A cell from 0 to 100 can take neighbours at 0 to 50 and 50 to 100. If the second one went on
    // to 120, the union would not be a rectangle.
    return CSplitPoint::GetExtentAlong(isVertical, bounds) == CSplitPoint::GetExtentAlong(isVertical, cell.GetRect());
}

void CTableCellsStructure::MergeWithNeighbours(CTableCell& cell, TTableCellSide side) {
    // Must come before any cell is deleted, or the splits would keep pointers to it.
    grid.DropCells();
    CCell& target = toCell(cell);
    // A copy, because absorb unlinks the neighbours from the target and so changes its own array.
    const Kst::CArray<CCell*> neighbours = target.GetSide(side).Neighbours;
    // The merged cell ends where the neighbours ended, so it takes over their far border. The
    // check demands the very same split object for all of them, as a cell has one border on a
    // side.
    CTableSplitPoint* const border = neighbours.IsEmpty() ? nullptr : neighbours.First()->Sides[side].Border;
    for (const CCell* neighbour : neighbours)
        Kst::Check(neighbour->Sides[side].Border == border);

    target.Sides[side].Border = border;
    for (int i = neighbours.Size() - 1; i >= 0; i--)
        absorb(neighbours[i], target);
}

CTableCell& CTableCellsStructure::MergeCells(const CSRect& rect) {
    grid.DropCells();
    Kst::CFastArray<CCell*, 16> merged;
    CTableSplitPoint* borders[4] = {};
    // Tells a side that has not been met yet from one whose border is known to be null.
    bool isBorderKnown[4] = {};
    for (CCell* cell = cells.GetFirst(); cell != nullptr; cell = cells.GetNext(cell)) {
        if (!cell->GetRect().Intersects(rect))
            continue;
        Kst::Check(rect.IncludesRect(cell->GetRect()));
        // The cells are collected first and absorbed after the loop, since absorbing deletes them
        // and would break the walk through the list.
        merged.Add(cell);
        for (const TTableCellSide side : TableCellSides) {
            if (!IsSameRectSide(cell->GetRect(), rect, side))
                continue;
            // All cells along one edge of the rectangle must lie on the same split, which becomes
            // the border of the result.
            Kst::Check(!isBorderKnown[side] || borders[side] == cell->Sides[side].Border);
            borders[side] = cell->Sides[side].Border;
            isBorderKnown[side] = true;
        }
    }
    Kst::Check(!merged.IsEmpty());

    auto* const result = new CCell(rect);
    // The result takes the place of the first merged cell in the order of the list.
    cells.InsertBefore(result, merged.First());
    for (const TTableCellSide side : TableCellSides)
        result->Sides[side].Border = borders[side];
    // While this runs, the result can be linked to cells that are still to be absorbed; these
    // links vanish when their turn comes.
    for (CCell* cell : merged)
        absorb(cell, *result);
    return *result;
}

void CTableCellsStructure::SplitCellVertically(CTableCell& cell, CTableSplitPoint* split, bool shouldKeepLineOrder) {
    grid.DropCells();
    const CSRect rect = cell.GetRect();
    Kst::Check(split != nullptr && split->IsVertical());
    const int position = split->GetPosition();
    Kst::Check(rect.Left <= position && position < rect.Right);

    // The given cell lives on as the left part, so references to it stay valid but now mean a
    // narrower cell.
    CCell& left = toCell(cell);
    auto* const right = new CCell({position, rect.Top, rect.Right, rect.Bottom});
    cells.InsertAfter(right, &left);
    left.SetRect({rect.Left, rect.Top, position, rect.Bottom});
    // Copied before the new split is entered, so the right part inherits the old right border
    // along with the top and bottom ones.
    for (const TTableCellSide side : TableCellSides)
        right->Sides[side].Border = left.Sides[side].Border;
    right->Sides[TCS_Left].Border = split;
    left.Sides[TCS_Right].Border = split;

    // Everything on the right now touches the new part only. The loop goes over a copy because
    // Unlink changes the array.
    for (CCell* neighbour : Kst::CArray<CCell*>(left.Sides[TCS_Right].Neighbours)) {
        left.Unlink(TCS_Right, *neighbour);
        link(*right, TCS_Right, *neighbour);
    }
    link(left, TCS_Right, *right);
    // A neighbour above or below may touch one part or both. When a cell from 0 to 100 is split at
    // 40, a neighbour from 0 to 40 stays with the left part, one from 40 to 100 moves to the right
    // one, and one from 0 to 100 is linked to both.
    for (const TTableCellSide side : {TCS_Top, TCS_Bottom}) {
        for (CCell* neighbour : Kst::CArray<CCell*>(left.Sides[side].Neighbours)) {
            const CShortInterval extent = CSplitPoint::GetExtentAlong(false, neighbour->GetRect());
            if (!doOverlap(extent, CSplitPoint::GetExtentAlong(false, left.GetRect())))
                left.Unlink(side, *neighbour);
            if (doOverlap(extent, CSplitPoint::GetExtentAlong(false, right->GetRect())))
                link(*right, side, *neighbour);
        }
    }

    // Sorting precedes the distribution, so each part receives its lines in the chosen order.
    if (!shouldKeepLineOrder)
        left.SortLinesByLeft();
    Kst::CArray<CLineFragment*> lines;
    // The lines are taken out and tested anew against both parts, whose rectangles and borders
    // must be final by now.
    left.TakeLines(lines);
    for (CLineFragment* line : lines) {
        for (CCell* part : {&left, right}) {
            if (IsLineInCell(*line, *part))
                part->AddLine(line);
        }
    }
}

// Every cell of a structure is a CCell.
const CTableCellsStructure::CCell& CTableCellsStructure::toCell(const CTableCell& cell) {
    // The cast is not checked at run time, so a cell made elsewhere must not be passed in.
    return static_cast<const CCell&>(cell);
}

CTableCellsStructure::CCell& CTableCellsStructure::toCell(CTableCell& cell) {
    return static_cast<CCell&>(cell);
}

CTableCell* CTableCellsStructure::getNextCell(const CTableCell& cell) const {
    return cells.GetNext(&toCell(cell));
}

// Links both directions at once. Duplicates are skipped, because cells merged one after another
// often share a neighbour, and neighbour counts must stay exact.
void CTableCellsStructure::link(CCell& cell, TTableCellSide side, CCell& neighbour) {
    const auto add = [](Kst::CArray<CCell*>& neighbours, CCell* neighbour) {
        if (neighbours.Find(neighbour) < 0)
            neighbours.Add(neighbour);
    };
    add(cell.Sides[side].Neighbours, &neighbour);
    add(neighbour.Sides[GetOppositeSide(side)].Neighbours, &cell);
}

// Gives the cell the lines, the place and the neighbours of another one, which is deleted.
void CTableCellsStructure::absorb(CCell* absorbed, CCell& cell) {
    cell.SetRect(UniteRects(cell.GetRect(), absorbed->GetRect()));
    for (const TTableCellSide side : TableCellSides) {
        for (CCell* neighbour : absorbed->Sides[side].Neighbours) {
            // The receiving cell is usually a neighbour of the absorbed one and must not be linked
            // to itself.
            if (neighbour != &cell)
                link(cell, side, *neighbour);
        }
    }
    for (CLineFragment* line : absorbed->GetLines())
        cell.AddLine(line);
    // Has to precede the deletion, so that no neighbour keeps a pointer to the deleted cell.
    absorbed->UnlinkAll();
    delete absorbed;
}

}
