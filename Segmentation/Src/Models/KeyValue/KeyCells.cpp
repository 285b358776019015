/*
 * Tells the key and value cells of a two-column table apart by geometry alone: a key is a cell
 * whose left side lies on that of the table, and its value is the single neighbour on its right.
 */
#include "Models/KeyValue/KeyCells.h"

namespace Folian {

namespace {

bool isKeyCell(const CTableStructure& table, const CTableCell& cell) {
    return IsSameRectSide(cell.GetRect(), table.GetRect(), TCS_Left);
}

}

Kst::CArray<const CTableCell*> GetKeyCells(const CTableStructure& table) {
    Kst::CArray<const CTableCell*> keys;
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (isKeyCell(table, *cell))
            keys.Add(cell);
    }
    return keys;
}

// The table must have at least one cell.
const CTableCell& GetFirstKeyCell(const CTableStructure& table) {
    const CTableCell& cell = *table.GetCells().GetFirstCell();
    Kst::Check(isKeyCell(table, cell));
    return cell;
}

const CTableCell& GetValueCell(const CTableStructure& table, const CTableCell& key) {
    return table.GetCells().GetSingleNeighbour(key, TCS_Right);
}

}
