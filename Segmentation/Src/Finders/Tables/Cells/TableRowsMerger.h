#pragma once

namespace Folian {

class CTableStructure;

// Joins the rows that are one row of the table: the text of the lower one goes on where that of the upper one ends. The
// best pair comes first.
class CTableRowsMerger {
public:
    // Kernels instead of whole lines are measured on digital pages.
    CTableRowsMerger(CTableStructure& structure, bool useKernelLines)
        : structure(structure), useKernelLines(useKernelLines) {}

    void Merge();

private:
    CTableStructure& structure;
    const bool useKernelLines;
};

}
