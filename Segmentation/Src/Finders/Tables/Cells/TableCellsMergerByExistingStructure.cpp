/*
 * Joins neighbouring cells wherever one cell of another structure covers both, for which the
 * constructors gather that structure's rectangles and doMerge tests the union of each pair against
 * them.
 */
#include "Finders/Tables/Cells/TableCellsMergerByExistingStructure.h"

#include <algorithm>
#include <RectTools.h>

namespace Folian {

CTableCellsMergerByExistingStructure::CTableCellsMergerByExistingStructure(
    const CTableHeaderStructure& header, CTableStructure& structure)
    : CTableCellsMerger(structure) {
    Kst::Check(header.GetSide() != TCS_Top || header.GetDepth() == structure.GetTopHeaderRowsCount());
    Kst::CArray<CTableHeaderCell> cells;
    header.GetCells(cells);
    for (const CTableHeaderCell& cell : cells)
        rects.Add(cell.Rect);
}

CTableCellsMergerByExistingStructure::CTableCellsMergerByExistingStructure(
    const CTableCellsStructure& cells, CTableStructure& structure)
    : CTableCellsMerger(structure) {
    Kst::Check(&cells != &structure.GetCells());
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        rects.Add(cell->GetRect());
}

void CTableCellsMergerByExistingStructure::doMerge() {
    const auto isInOneCell = [this](const CTableCell& cell, const CTableCell& neighbour) {
        // Cells from 0 to 10 and from 10 to 20 unite to 0 to 20: a gathered rectangle from 0 to 25
        // joins them, one from 0 to 15 doesn't.
        const CSRect rect = UniteRects(cell.GetRect(), neighbour.GetRect());
        return std::ranges::any_of(rects, [&rect](const CSRect& other) { return other.IncludesRect(rect); });
    };
    MergeWithNeighbours(TCS_Right, isInOneCell);
    // Works on the cells as the pass to the right has left them.
    MergeWithNeighbours(TCS_Bottom, isInOneCell);
}

}
