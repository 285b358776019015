#pragma once

#include "Objects/Tables/TableCellsMerger.h"

namespace Folian {

// Merges cells over cuts that are drawn along a part of them only, as in tables whose rules don't run through.
class CIrregularTableCellsMerger : public CTableCellsMerger {
public:
    using CTableCellsMerger::CTableCellsMerger;

    // Both are set before the merging.
    bool MergeDownFirst = false;
    bool KeepGradientSplits = true; // a cut that is nothing but an edge between shades always counts as drawn

protected:
    void doMerge() override;

private:
    bool canMerge(const CTableCell& cell, const CTableCell& neighbour, TTableCellSide side) const;
    bool isCrossingAllowed(const CTableCell& cell, TTableCellSide side) const;
};

}
