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
    int length = interval.Length();
    for (const CTableCell* cell : GetSegments().CellsAcross) {
        if (cell->GetRect().IsEmpty())
            continue;
        length -= GetCommonLength(interval, CSplitPoint::GetExtentAlong(IsVertical(), cell->GetRect()));
    }
    return length;
}

void CTableSplitPoint::ResetSegments() {
    segments.CellsBefore.DeleteAll();
    segments.CellsAfter.DeleteAll();
    segments.CellsAcross.DeleteAll();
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
}

}
