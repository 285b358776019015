/*
 * Holds a table as splits and cells, where a cell names the splits around it by index instead of
 * storing its place in the grid. Cell rectangles and grid ranges are worked out from these indices
 * on demand. The neighbour queries read lists per split that BuildCellIndex makes from the cells,
 * so it has to run after the splits are set and the cells added, and again when either changes.
 * Copying duplicates splits, cells and handwriting, and then builds the lists anew for the
 * destination.
 */
#include "FoundLayout/FoundTableBlock.h"
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

namespace {

Kst::CPtr<CSplitPoint> copySplit(const Kst::CPtr<CSplitPoint>& split) {
    return split != nullptr ? new CSplitPoint(*split) : nullptr;
}

void copySplits(const CFoundTableBlock::CSplits& from, CFoundTableBlock::CSplits& to) {
    to.DeleteAll();
    for (const Kst::CPtr<CSplitPoint>& split : from)
        to.Add(copySplit(split));
}

}

CFoundTableCell::~CFoundTableCell() = default;

void CFoundTableCell::AddHandwritingRegion(const Image::IRegion* region) {
    Kst::Check(region != nullptr);
    handwritingRegions.Add(region);
}

CFoundTableBlock::CFoundTableBlock(const CSRect& rect) : CFoundBlock(CreateRegion(rect).Ptr(), RC_NotEmpty) {
}

CFoundTableBlock::~CFoundTableBlock() = default;

void CFoundTableBlock::BuildCellIndex() {
    // Emptying before resizing drops the entries of an earlier build, so a second call does not
    // list a cell twice. The lists hold plain pointers to cells that the cells array keeps alive.
    cellsAtHorzSplits.DeleteAll();
    cellsAtHorzSplits.SetSize(horzSplits.Size());
    cellsAtVertSplits.DeleteAll();
    cellsAtVertSplits.SetSize(vertSplits.Size());
    // A cell between vertical splits 0 and 1 goes to After of split 0 and to Before of split 1. A
    // side at the table border, with index -1, enters no list.
    for (const Kst::CPtr<CFoundTableCell>& cell : cells) {
        if (cell->GetLeftSplitIndex() != -1)
            cellsAtVertSplits[cell->GetLeftSplitIndex()].After.Add(cell.Ptr());
        if (cell->GetTopSplitIndex() != -1)
            cellsAtHorzSplits[cell->GetTopSplitIndex()].After.Add(cell.Ptr());
        if (cell->GetRightSplitIndex() != -1)
            cellsAtVertSplits[cell->GetRightSplitIndex()].Before.Add(cell.Ptr());
        if (cell->GetBottomSplitIndex() != -1)
            cellsAtHorzSplits[cell->GetBottomSplitIndex()].Before.Add(cell.Ptr());
    }

    // The searches for neighbours stop at the first cell that starts too far along, which is right
    // only in this order. Index -1 sorts first, as the border comes before split 0.
    const auto isLeftOf = [](const CFoundTableCell* a, const CFoundTableCell* b) {
        return a->GetLeftSplitIndex() < b->GetLeftSplitIndex();
    };
    for (CCellsAtSplit& row : cellsAtHorzSplits) {
        row.Before.QuickSort(isLeftOf);
        row.After.QuickSort(isLeftOf);
    }
    const auto isAbove = [](const CFoundTableCell* a, const CFoundTableCell* b) {
        return a->GetTopSplitIndex() < b->GetTopSplitIndex();
    };
    for (CCellsAtSplit& column : cellsAtVertSplits) {
        column.Before.QuickSort(isAbove);
        column.After.QuickSort(isAbove);
    }
}

CSRect CFoundTableBlock::GetCellRect(const CFoundTableCell& cell) const {
    // A side without a split takes the edge of the table's rectangle, not the position of a border
    // split.
    const CSRect& table = GetRect();
    const auto getX = [this](int index, int border) { return index != -1 ? GetVertSplitPosition(index) : border; };
    const auto getY = [this](int index, int border) { return index != -1 ? GetHorzSplitPosition(index) : border; };
    return {getX(cell.GetLeftSplitIndex(), table.Left), getY(cell.GetTopSplitIndex(), table.Top),
        getX(cell.GetRightSplitIndex(), table.Right), getY(cell.GetBottomSplitIndex(), table.Bottom)};
}

CGridRange CFoundTableBlock::GetCellGridPosition(const CFoundTableCell& cell) const {
    // Column i lies between splits i - 1 and i, so n splits make n + 1 columns. With 3 vertical
    // splits, a cell from split 0 to split 2 covers columns 1 to 2, and one with -1 at both sides
    // covers 0 to 3.
    const CGridRange place = {.FirstRow = cell.GetTopSplitIndex() + 1,
        .LastRow = cell.GetBottomSplitIndex() != -1 ? cell.GetBottomSplitIndex() : horzSplits.Size(),
        .FirstColumn = cell.GetLeftSplitIndex() + 1,
        .LastColumn = cell.GetRightSplitIndex() != -1 ? cell.GetRightSplitIndex() : vertSplits.Size()};
    // Fails for a cell whose two splits are the same or in the wrong order, as it would cover no
    // row or column.
    Kst::Check(place.FirstRow <= place.LastRow && place.FirstColumn <= place.LastColumn);
    return place;
}

void CFoundTableBlock::GetLeftNeighbours(const CFoundTableCell& cell, CCells& neighbours) const {
    if (cell.GetLeftSplitIndex() != -1)
        appendCellsBeside(cell, cellsAtVertSplits[cell.GetLeftSplitIndex()].Before, neighbours);
}

void CFoundTableBlock::GetTopNeighbours(const CFoundTableCell& cell, CCells& neighbours) const {
    if (cell.GetTopSplitIndex() != -1)
        appendCellsAboveOrBelow(cell, cellsAtHorzSplits[cell.GetTopSplitIndex()].Before, neighbours);
}

void CFoundTableBlock::GetRightNeighbours(const CFoundTableCell& cell, CCells& neighbours) const {
    if (cell.GetRightSplitIndex() != -1)
        appendCellsBeside(cell, cellsAtVertSplits[cell.GetRightSplitIndex()].After, neighbours);
}

void CFoundTableBlock::GetBottomNeighbours(const CFoundTableCell& cell, CCells& neighbours) const {
    if (cell.GetBottomSplitIndex() != -1)
        appendCellsAboveOrBelow(cell, cellsAtHorzSplits[cell.GetBottomSplitIndex()].After, neighbours);
}

void CFoundTableBlock::appendCellsBeside(
    const CFoundTableCell& cell, const CCells& candidates, CCells& neighbours) const {
    const CGridRange place = GetCellGridPosition(cell);
    for (const CFoundTableCell* candidate : candidates) {
        const CGridRange candidatePlace = GetCellGridPosition(*candidate);
        // For a cell in rows 2 to 3, candidates in rows 0 to 1, 2, 3 to 5 and 6 give one skipped,
        // two neighbours and the end of the search.
        if (candidatePlace.FirstRow > place.LastRow)
            return;
        if (candidatePlace.LastRow >= place.FirstRow)
            neighbours.Add(candidate);
    }
}

void CFoundTableBlock::appendCellsAboveOrBelow(
    const CFoundTableCell& cell, const CCells& candidates, CCells& neighbours) const {
    const CGridRange place = GetCellGridPosition(cell);
    for (const CFoundTableCell* candidate : candidates) {
        const CGridRange candidatePlace = GetCellGridPosition(*candidate);
        if (candidatePlace.FirstColumn > place.LastColumn)
            return;
        if (candidatePlace.LastColumn >= place.FirstColumn)
            neighbours.Add(candidate);
    }
}

void CFoundTableBlock::AddHandwritingRegion(const Image::IRegion* region) {
    Kst::Check(region != nullptr);
    handwritingRegions.Add(region);
}

void CFoundTableBlock::CopyContentTo(CFoundTableBlock& destination) const {
    // Copying onto itself would empty the lists of splits and cells while they are still to be
    // read.
    Kst::Check(&destination != this);
    destination.leftBorder = copySplit(leftBorder);
    destination.topBorder = copySplit(topBorder);
    destination.rightBorder = copySplit(rightBorder);
    destination.bottomBorder = copySplit(bottomBorder);
    copySplits(horzSplits, destination.horzSplits);
    copySplits(vertSplits, destination.vertSplits);

    destination.cells.DeleteAll();
    destination.cells.SetBufferSize(cells.Size());
    for (const Kst::CPtr<CFoundTableCell>& cell : cells) {
        const Kst::CPtr<CFoundTableCell> copy = new CFoundTableCell(cell->GetRect(), cell->GetLeftSplitIndex(),
            cell->GetTopSplitIndex(), cell->GetRightSplitIndex(), cell->GetBottomSplitIndex());
        for (const Kst::CPtr<const Image::IRegion>& region : cell->GetHandwritingRegions())
            copy->AddHandwritingRegion(region->Copy().Ptr());
        destination.AddCell(copy.Ptr());
    }
    // The lists must point to the new cells, not to those of the source.
    destination.BuildCellIndex();

    destination.IsAnalysisDeferred = IsAnalysisDeferred;
    destination.handwritingRegions.DeleteAll();
    for (const Kst::CPtr<const Image::IRegion>& region : handwritingRegions)
        destination.AddHandwritingRegion(region->Copy().Ptr());
}

Kst::CPtr<CFoundBlock> CFoundTableBlock::Clone() const {
    // The region of the clone is made from the rectangle alone.
    const Kst::CPtr<CFoundTableBlock> clone = new CFoundTableBlock(GetRect());
    CopyContentTo(*clone);
    return clone;
}

}
