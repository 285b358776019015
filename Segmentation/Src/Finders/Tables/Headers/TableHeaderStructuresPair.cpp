/*
 * Reduces two headers to their differences, so that cells they share play no part in the
 * comparators that use these lists. The search for merged cells looks from the first header to the
 * second only; running it on the swapped pair covers the other direction.
 */
#include "Finders/Tables/Headers/TableHeaderStructuresPair.h"

#include <algorithm>

namespace Folian {

CTableHeaderStructuresPair::CTableHeaderStructuresPair(
    const CTableHeaderStructure& first, const CTableHeaderStructure& second)
    : first(&first), second(&second) {
    Kst::Check(first.GetSide() == second.GetSide());
    CCells firstCells;
    first.GetCells(firstCells);
    second.GetCells(secondOnlyCells);
    for (const CTableHeaderCell& cell : firstCells) {
        // Cells are the same when their grid ranges are equal. A match leaves the second list at
        // once, so what remains there after the loop is what only the second header has.
        const CTableHeaderCell* const same = std::ranges::find_if(
            secondOnlyCells, [&cell](const CTableHeaderCell& other) { return other.Range == cell.Range; });
        if (same == secondOnlyCells.end())
            firstOnlyCells.Add(cell);
        else
            secondOnlyCells.DeleteAt(static_cast<int>(same - secondOnlyCells.begin()));
    }
}

// Exchanges the pointers and the lists together, so the differences stay right without matching
// the cells again.
CTableHeaderStructuresPair CTableHeaderStructuresPair::GetSwapped() const {
    CTableHeaderStructuresPair swapped = *this;
    std::swap(swapped.first, swapped.second);
    std::swap(swapped.firstOnlyCells, swapped.secondOnlyCells);
    return swapped;
}

void CTableHeaderStructuresPair::FindSplitRecords(
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints, Kst::CArray<CSplitRecord>& records) const {
    for (const CTableHeaderCell& cell : firstOnlyCells) {
        // Cut i lies right of column i, so a cell over columns 2 to 4 has the cuts 2 and 3 inside
        // it. One cell can give several records, and a cell of one column gives none.
        for (int i = cell.Range.FirstColumn; i < cell.Range.LastColumn; i++) {
            const int crossedLevelsCount = second->GetCrossedLevelsCount(vertSplitPoints[i].Ptr());
            if (crossedLevelsCount != -1 && second->HasCellEndingAt(cell.Range, i))
                records.Add({cell, i, crossedLevelsCount});
        }
    }
}

}
