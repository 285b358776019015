/*
 * Collects the cells around one cut of a table and answers how much of the cut they leave free.
 * The cells are added one by one, then `FinalizeSegments` sorts them and derives the covered
 * extents; only then may the segments be read. The extents are kept apart from the cell pointers,
 * so that they survive when the cells are dropped.
 */
#include "Objects/Tables/TableSplitPoint.h"

#include "Objects/Tables/TableCell.h"
#include <Errors.h>
#include <IntervalTools.h>

namespace Folian {

CTableSplitPoint::CTableSplitPoint(CSplitPoint* splitPoint) : splitPoint(splitPoint) {
    Kst::Check(splitPoint != nullptr);
}

const CTableSplitSegments& CTableSplitPoint::GetSegments() const {
    Kst::Check(areSegmentsComputed);
    return segments;
}

int CTableSplitPoint::GetUncoveredLength(const CShortInterval& interval) const {
    Kst::Check(areCoveredExtentsKnown);
    // For an interval from 0 to 100 and cells across the cut at 20 to 40 and 90 to 120, this
    // leaves 100 - 20 - 10 = 70. Extents that overlapped each other would be subtracted twice.
    int length = interval.Length();
    for (const CShortInterval& extent : coveredExtents)
        length -= GetCommonLength(interval, extent);
    return length;
}

// A full restart: unlike `DropCells` alone, it also forgets the extents, so both getters fail
// until the next `FinalizeSegments`.
void CTableSplitPoint::ResetSegments() {
    DropCells();
    coveredExtents.DeleteAll();
    areCoveredExtentsKnown = false;
}

// Leaves the covered extents alone. They are plain numbers and do not point to cells, so
// `GetUncoveredLength` can go on using them.
void CTableSplitPoint::DropCells() {
    for (Kst::CArray<const CTableCell*>* cells : {&segments.CellsBefore, &segments.CellsAfter, &segments.CellsAcross})
        cells->DeleteAll();
    areSegmentsComputed = false;
}

void CTableSplitPoint::AddCellBefore(const CTableCell* cell) {
    segments.CellsBefore.Add(cell);
    areSegmentsComputed = false;
}

void CTableSplitPoint::AddCellAfter(const CTableCell* cell) {
    segments.CellsAfter.Add(cell);
    areSegmentsComputed = false;
}

void CTableSplitPoint::AddCellAcross(const CTableCell* cell) {
    segments.CellsAcross.Add(cell);
    areSegmentsComputed = false;
}

void CTableSplitPoint::FinalizeSegments() {
    const auto isBefore = [this](const CTableCell* a, const CTableCell* b) {
        return IsVertical() ? a->GetTop() < b->GetTop() : a->GetLeft() < b->GetLeft();
    };
    for (Kst::CArray<const CTableCell*>* cells : {&segments.CellsBefore, &segments.CellsAfter, &segments.CellsAcross})
        cells->QuickSort(isBefore);
    areSegmentsComputed = true;
    coveredExtents.DeleteAll();
    for (const CTableCell* cell : segments.CellsAcross) {
        // A cell with an empty rectangle covers nothing, though it stays among the cells across.
        if (!cell->GetRect().IsEmpty())
            coveredExtents.Add(GetExtentAlong(cell->GetRect(), IsVertical()));
    }
    areCoveredExtentsKnown = true;
}

}
