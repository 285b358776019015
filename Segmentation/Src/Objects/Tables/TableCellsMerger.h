#pragma once

#include "Objects/Tables/TableCell.h"
#include <DebugInfoLogger.h>

namespace Folian {

class CTableStructure;

// The base of the classes that merge the cells of a finished grid, each for reasons of its own. Afterwards the structure
// is put in order.
//
//     CEmptyCellsMerger(structure).Merge();
class CTableCellsMerger : private CDebugInfoLogger {
public:
    explicit CTableCellsMerger(CTableStructure& structure) : structure(structure) {}

    void Merge();

protected:
    virtual void doMerge() = 0;

    CTableStructure& GetStructure() const { return structure; }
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

}
