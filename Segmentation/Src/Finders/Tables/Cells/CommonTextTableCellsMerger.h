#pragma once

#include "Objects/Tables/TableCellsMerger.h"

namespace Folian {

// Merges cells when a line of text runs from one into the other.
class CCommonTextTableCellsMerger : public CTableCellsMerger {
public:
    // Kernels instead of whole lines are measured on digital pages.
    CCommonTextTableCellsMerger(CTableStructure& structure, bool useKernelRects)
        : CTableCellsMerger(structure), useKernelRects(useKernelRects) {}

    bool MergeHeaderCells = false; // also those above the body

protected:
    void doMerge() override;

private:
    const bool useKernelRects;

    bool mergePass();
    bool canShareText(const CTableCell& cell, const CTableCell& neighbour, TTableCellSide side);
    bool sharesText(const CTableCell& cell, const CTableCell& neighbour, TTableCellSide side) const;
};

}
