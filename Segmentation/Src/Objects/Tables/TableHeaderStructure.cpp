/*
 * Works out which split points of a table cut through merged cells of one header hypothesis. The
 * constructor counts, for each split point that divides the header, the levels in which a cell
 * lies across it, and the later queries look these counts up. Grid ranges are first turned into
 * levels and extents according to the header's side, so the same counting serves rows and columns
 * alike.
 */
#include "Objects/Tables/TableHeaderStructure.h"

#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <Errors.h>

namespace Folian {

namespace {

// Because both ends belong to it, its size is Last - First + 1.
struct CIndexRange { // both belong to it
    int First;
    int Last;
};

// The levels are counted across the header's depth: rows for a top or bottom header, columns for a
// left or right one.
CIndexRange getLevels(const CGridRange& range, TTableHeaderSide side) {
    return IsTopOrBottomSide(side) ? CIndexRange{range.FirstRow, range.LastRow}
                                   : CIndexRange{range.FirstColumn, range.LastColumn};
}

// The other direction, in which the split points divide the header.
CIndexRange getExtent(const CGridRange& range, TTableHeaderSide side) {
    return IsTopOrBottomSide(side) ? CIndexRange{range.FirstColumn, range.LastColumn}
                                   : CIndexRange{range.FirstRow, range.LastRow};
}

}

// The split point below row i has index i. With 3 split points there are 4 rows: a cell ending in
// row 1 gets split point 1, one ending in row 3 gets null, and a last row of 4 fails the check.
CSplitPoint* CTableHeaderCell::GetSplitPointBelow(const Kst::CArray<Kst::CPtr<CSplitPoint>>& horzSplitPoints) const {
    Kst::Check(Range.LastRow >= 0 && Range.LastRow <= horzSplitPoints.Size());
    return Range.LastRow < horzSplitPoints.Size() ? horzSplitPoints[Range.LastRow].Ptr() : nullptr;
}

CTableHeaderStructure::CTableHeaderStructure() : side(TCS_Top), model(THM_Empty), depth(0) {
}

CTableHeaderStructure::CTableHeaderStructure(TTableHeaderStructureModel model, TTableHeaderSide side, int depth,
    const Kst::CArray<CTableHeaderCell>& cells, const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints)
    : side(side), model(model), depth(depth), cells(cells) {
    Kst::Check(depth >= 1);
    // The index in the array is also the index in the grid, which is why the caller must keep the
    // grid's order: the counting compares it with the cell ranges.
    for (int i = 0; i < splitPoints.Size(); i++) {
        Kst::Check(isDividedBy(splitPoints[i].Ptr()));
        crossedLevels.Set(splitPoints[i], countCrossedLevels(i));
    }
}

int CTableHeaderStructure::GetCrossedLevelsCount(const CSplitPoint* splitPoint) const {
    // Asking about a split point of the other direction is an error of the caller, not a case for
    // -1.
    Kst::Check(isDividedBy(splitPoint));
    if (const int* const count = crossedLevels.Find(splitPoint))
        return *count;
    // The header may have been found for other split points at the same places.
    for (const auto& [known, count] : crossedLevels) {
        if (known->IsEqual(*splitPoint))
            return count;
    }
    return -1;
}

// Levels need only overlap: for a top header, a range in rows 0 to 1 also finds a cell spanning
// rows 1 to 2, provided its last column is the index.
bool CTableHeaderStructure::HasCellEndingAt(const CGridRange& range, int index) const {
    const CIndexRange levels = getLevels(range, side);
    return std::ranges::any_of(cells, [&](const CTableHeaderCell& cell) {
        const CIndexRange cellLevels = getLevels(cell.Range, side);
        return cellLevels.Last >= levels.First && cellLevels.First <= levels.Last &&
            getExtent(cell.Range, side).Last == index;
    });
}

bool CTableHeaderStructure::isDividedBy(const CSplitPoint* splitPoint) const {
    return splitPoint != nullptr && splitPoint->IsVertical() == IsTopOrBottomSide(side);
}

// A cell from column 1 to column 3 is crossed by split points 1 and 2, but not by 3, which is its
// right border. If it spans 2 rows it adds 2 to the count.
int CTableHeaderStructure::countCrossedLevels(int splitPointIndex) const {
    int count = 0;
    for (const CTableHeaderCell& cell : cells) {
        const CIndexRange extent = getExtent(cell.Range, side);
        const CIndexRange levels = getLevels(cell.Range, side);
        if (extent.First <= splitPointIndex && splitPointIndex < extent.Last)
            count += levels.Last - levels.First + 1;
    }
    return count;
}

}
