#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian {

// The cells of a table whose first column holds keys and whose second one holds their values.

Kst::CArray<const CTableCell*> GetKeyCells(const CTableStructure& table); // from top to bottom
const CTableCell& GetFirstKeyCell(const CTableStructure& table); // it must be the first of all cells
const CTableCell& GetValueCell(const CTableStructure& table, const CTableCell& key); // there must be exactly one

inline bool HasText(const CTableCell& cell) {
    return !cell.GetLinesRect().IsEmpty();
}

}
