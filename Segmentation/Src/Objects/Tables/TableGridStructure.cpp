/*
 * Holds the splits of a table, sorted by position in each direction, together with its four outer
 * borders, and records which cells lie along or across them. CalculateSegments fills in these
 * records from a cells structure, and DropCells clears them before cells are merged or split. The
 * sorted order is relied on by the binary search in FindSplit, so whatever adds splits has to keep
 * it.
 */
#include "Objects/Tables/TableGridStructure.h"

#include "Objects/Tables/TableCellsStructure.h"
#include <algorithm>

namespace Folian {

namespace {

void wrapSplitPoints(
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, Kst::CPointerArray<CTableSplitPoint>& splits) {
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (splitPoint == nullptr)
            continue;
        // Equal positions are allowed, descending ones are not. Null entries have been skipped and
        // get no split.
        Kst::Check(splits.IsEmpty() || splits.Last()->GetPosition() <= splitPoint->GetPosition());
        splits.Add(new CTableSplitPoint(splitPoint.Ptr()));
    }
}

// Enters a cell into the cuts of one orientation. `before` and `after` are the borders of the cell, `first` and `last`
// those of the grid.
void addCell(const CTableCell* cell, const CTableSplitPoint* before, const CTableSplitPoint* after,
    CTableSplitPoint* first, CTableSplitPoint* last, const Kst::CPointerArray<CTableSplitPoint>& splits) {
    const int beforeIndex = CTableGridStructure::FindSplit(splits, before);
    CTableSplitPoint* const near = beforeIndex >= 0 ? splits[beforeIndex] : first;
    // A border that is not among the inner splits must be the outer border of the grid, and both
    // may be null. Anything else means that the cell refers to a split that the grid does not
    // hold.
    Kst::Check(near == before);
    if (near != nullptr)
        near->AddCellAfter(cell);

    int afterIndex = CTableGridStructure::FindSplit(splits, after);
    CTableSplitPoint* const far = afterIndex >= 0 ? splits[afterIndex] : last;
    Kst::Check(far == after);
    if (far != nullptr)
        far->AddCellBefore(cell);

    // A cell that ends at the outer border crosses all the remaining splits. With 4 splits, a cell
    // between splits 0 and 3 crosses 1 and 2, and one over the full width crosses 0 to 3.
    if (afterIndex < 0)
        afterIndex = splits.Size();
    for (int i = beforeIndex + 1; i < afterIndex; i++)
        splits[i]->AddCellAcross(cell);
}

}

CTableGridStructure::CTableGridStructure(CSplitPoint* left, CSplitPoint* top, CSplitPoint* right, CSplitPoint* bottom,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& horzSplitPoints,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints) {
    // The order must match the values of TTableCellSide, which index this array.
    CSplitPoint* const borderSplitPoints[] = {left, top, right, bottom};
    for (const TTableCellSide side : TableCellSides) {
        if (borderSplitPoints[side] != nullptr)
            borders[side].Reset(new CTableSplitPoint(borderSplitPoints[side]));
    }
    wrapSplitPoints(horzSplitPoints, horzSplits);
    wrapSplitPoints(vertSplitPoints, vertSplits);
}

bool CTableGridStructure::IsBorderExplicit(TTableCellSide side) const {
    return borders[side] != nullptr && borders[side]->IsDrawn();
}

bool CTableGridStructure::IsBoundExplicit() const {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides),
        [this](TTableCellSide side) { return IsBorderExplicit(side); });
}

// Looks for the object itself, not just for its position. Several splits may share a position, so
// the binary search finds the first of them and the loop compares pointers. Null, or a split that
// is not in the array, such as an outer border, gives -1.
int CTableGridStructure::FindSplit(const Kst::CPointerArray<CTableSplitPoint>& splits, const CTableSplitPoint* split) {
    if (split == nullptr)
        return -1;
    const int position = split->GetPosition();
    auto place = std::partition_point(splits.begin(), splits.end(),
        [position](const CTableSplitPoint* other) { return other->GetPosition() < position; });
    for (; place != splits.end() && (*place)->GetPosition() == position; place++) {
        if (*place == split)
            return static_cast<int>(place - splits.begin());
    }
    return -1;
}

void CTableGridStructure::RemoveHorzSplit(int index) {
    horzSplits.DeleteAt(index);
}

void CTableGridStructure::RemoveVertSplit(int index) {
    vertSplits.DeleteAt(index);
}

CTableSplitPoint* CTableGridStructure::AddVertSplit(CSplitPoint* splitPoint) {
    return AddVertSplit(Kst::CPtrOwner<CTableSplitPoint>(new CTableSplitPoint(splitPoint)));
}

CTableSplitPoint* CTableGridStructure::AddVertSplit(Kst::CPtrOwner<CTableSplitPoint> split) {
    const int position = split->GetPosition();
    int index = 0;
    // A new split goes behind those at the same position: with splits at 10, 20, 20 and 30,
    // another at 20 gets index 3.
    while (index < vertSplits.Size() && vertSplits[index]->GetPosition() <= position)
        index++;
    vertSplits.InsertAt(split.Ptr(), index);
    // Ownership is given up only after the array has taken the pointer.
    return split.Detach();
}

void CTableGridStructure::CalculateSegments(const CTableCellsStructure& cells) {
    // Old records are cleared first and the segments finalised after the last cell, so repeated
    // calls do not pile up.
    forEachSplit([](CTableSplitPoint& split) { split.ResetSegments(); });
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        addCell(cell, cells.GetBorderSplit(*cell, TCS_Left), cells.GetBorderSplit(*cell, TCS_Right), GetLeftBorder(),
            GetRightBorder(), vertSplits);
        addCell(cell, cells.GetBorderSplit(*cell, TCS_Top), cells.GetBorderSplit(*cell, TCS_Bottom), GetTopBorder(),
            GetBottomBorder(), horzSplits);
    }
    forEachSplit([](CTableSplitPoint& split) { split.FinalizeSegments(); });
    haveSplitsCells = true;
}

void CTableGridStructure::DropCells() {
    // The flag spares a walk over all splits for each change in a series of merges.
    if (haveSplitsCells)
        forEachSplit([](CTableSplitPoint& split) { split.DropCells(); });
    haveSplitsCells = false;
}

template <class TAction> void CTableGridStructure::forEachSplit(TAction action) {
    for (const Kst::CPtrOwner<CTableSplitPoint>& border : borders) {
        if (border != nullptr)
            action(*border);
    }
    for (CTableSplitPoint* split : horzSplits)
        action(*split);
    for (CTableSplitPoint* split : vertSplits)
        action(*split);
}

}
