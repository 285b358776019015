#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian {

// The base of the classes that merge the cells of a finished grid, each for reasons of its own. Afterwards the structure
// is put in order.
//
//     CEmptyTableCellsMerger(structure).Merge();
class CTableCellsMerger {
public:
    explicit CTableCellsMerger(CTableStructure& structure) : structure(structure) {}

    void Merge();

protected:
    virtual void doMerge() = 0;

    CTableStructure& GetStructure() const { return structure; }
    // Has the cell one neighbour on that side, and would both together be a rectangle?
    bool HasMergeableNeighbour(const CTableCell& cell, TTableCellSide side) const;
    // Merges every cell with such a neighbour, again and again, while the predicate (cell, neighbour) allows it.
    template <class TPredicate> void MergeWithNeighbours(TTableCellSide side, const TPredicate& shouldMerge);
    // Valid until the next call.
    const Kst::CArray<CTableCell*>& GetNeighbours(const CTableCell& cell, TTableCellSide side);
    // Whether nothing drawn stands between the cell and its neighbours on that side. Strict: edges between two shades
    // and thin objects do not count. Light text must not even have a drawn border beyond the cell, if asked so.
    bool IsMergeAllowed(
        const CTableCell& cell, TTableCellSide side, bool shouldCheckInvertedLines, bool isStrict) const;

private:
    CTableStructure& structure;
    Kst::CArray<CTableCell*> neighbours;
};

template <class TPredicate>
void CTableCellsMerger::MergeWithNeighbours(TTableCellSide side, const TPredicate& shouldMerge) {
    CTableCellsStructure& cells = structure.GetCellsForChange();
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        while (HasMergeableNeighbour(*cell, side) && shouldMerge(*cell, cells.GetSingleNeighbour(*cell, side)))
            cells.MergeWithNeighbours(*cell, side);
    }
}

}
