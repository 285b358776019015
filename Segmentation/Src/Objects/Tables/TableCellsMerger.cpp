/*
 * Runs a merging pass that a derived class supplies and then tidies the table structure. Merge
 * sizes a shared neighbour buffer, calls doMerge, and afterwards removes redundant splits and
 * updates the grid. The derived pass can pick candidates with HasMergeableNeighbour and ask
 * IsMergeAllowed whether drawn parts on the border forbid the merge.
 */
#include "Objects/Tables/TableCellsMerger.h"

#include <algorithm>

namespace Folian {

void CTableCellsMerger::Merge() {
    // Sized by the larger grid dimension, since a side of a cell touches cells along the rows or
    // along the columns.
    neighbours.SetBufferSize(std::max(structure.GetRowsCount(), structure.GetColumnsCount()));
    doMerge();
    structure.RemoveRedundantSplits();
    structure.UpdateGrid();
}

bool CTableCellsMerger::HasMergeableNeighbour(const CTableCell& cell, TTableCellSide side) const {
    const CTableCellsStructure& cells = structure.GetCells();
    // The count is tested as well because CanMergeWithNeighbours also accepts several neighbours
    // that fit together.
    return cells.GetNeighboursCount(cell, side) == 1 && cells.CanMergeWithNeighbours(cell, side);
}

const Kst::CArray<CTableCell*>& CTableCellsMerger::GetNeighbours(const CTableCell& cell, TTableCellSide side) {
    structure.GetCells().GetNeighbourCells(cell, side, neighbours);
    return neighbours;
}

bool CTableCellsMerger::IsMergeAllowed(
    const CTableCell& cell, TTableCellSide side, bool shouldCheckInvertedLines, bool isStrict) const {
    const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
    if (border == nullptr)
        return true;
    const CSplitPoint& splitPoint = border->GetSplitPoint();
    const auto isInverted = [](const CLineFragment* line) { return line->IsInverted(); };
    // For inverted text any drawn part on the whole split point forbids the merge, wherever it
    // lies; the extent of the cell is not looked at.
    if (shouldCheckInvertedLines && !isStrict && std::ranges::any_of(cell.GetLines(), isInverted))
        return (splitPoint.GetPartKinds() & ExplicitKindsWithThinObjects) == 0;

    // A separator may touch the corners of the cell.
    const int margin = structure.GetTextHeight() / 4;
    const CSRect rect = cell.GetRect().IsEmpty() ? CSRect() : cell.GetRect();
    const CShortInterval extent = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), rect);
    // With a text height of 20 the margin is 5, so a side from 100 to 200 is tested from 105 to
    // 195. A part at 196 to 200 is ignored, one at 190 to 196 blocks the merge.
    const int from = extent.Begin + margin;
    const int to = extent.End - margin;
    // A side no longer than two margins has no inner stretch that a separator could block.
    if (from >= to)
        return true;
    const unsigned kinds = isStrict ? ExplicitKindsWithoutGradient : ExplicitKindsWithThinObjects;
    return std::ranges::none_of(splitPoint.GetParts(), [&](const CSplitPointPart& part) {
        const CShortInterval partExtent = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), part.Rect);
        return (part.Kind & kinds) != 0 && !partExtent.IsEmpty() && partExtent.Begin < to && from < partExtent.End;
    });
}

}
