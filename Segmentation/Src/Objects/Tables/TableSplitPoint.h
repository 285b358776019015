#pragma once

#include "Objects/Tables/SplitPoint.h"

namespace Folian {

class CTableCell;

// The cells at a cut of a table, in their order along it. A cut is interrupted inside the cells that lie across it.
struct CTableSplitSegments {
    Kst::CArray<const CTableCell*> CellsBefore; // left of a vertical cut, above a horizontal one
    Kst::CArray<const CTableCell*> CellsAfter;
    Kst::CArray<const CTableCell*> CellsAcross;
};

// A cut as one table has it. The grid of the table owns it and fills in the cells, see
// `CTableGridStructure::CalculateSegments`.
class CTableSplitPoint {
public:
    explicit CTableSplitPoint(CSplitPoint* splitPoint);
    CTableSplitPoint(const CTableSplitPoint&) = delete;
    CTableSplitPoint& operator=(const CTableSplitPoint&) = delete;

    CSplitPoint& GetSplitPoint() const { return *splitPoint; }
    bool IsVertical() const { return splitPoint->IsVertical(); }
    int GetPosition() const { return splitPoint->GetPosition(); }
    bool IsDrawn() const { return splitPoint->IsDrawn(); }

    // Both need the cells. While cells are merged, the second one still answers for those of before.
    const CTableSplitSegments& GetSegments() const;
    int GetUncoveredLength(const CShortInterval& interval) const; // what no cell across the cut takes

    void ResetSegments();
    void AddCellBefore(const CTableCell* cell);
    void AddCellAfter(const CTableCell* cell);
    void AddCellAcross(const CTableCell* cell);
    void FinalizeSegments();
    void DropCells(); // they are about to change

private:
    Kst::CPtr<CSplitPoint> splitPoint;
    bool areSegmentsComputed = false;
    CTableSplitSegments segments;
    bool areCoveredExtentsKnown = false;
    Kst::CArray<CShortInterval> coveredExtents; // of the cells across the cut
};

}
