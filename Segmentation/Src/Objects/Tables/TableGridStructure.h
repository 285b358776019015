#pragma once

#include "Objects/Tables/TableCell.h"
#include "Objects/Tables/TableSplitPoint.h"

namespace Folian {

class CTableCellsStructure;

// The cuts of a table: those between its rows and its columns, by position, and those along its edges, where something is
// seen there. With H horizontal and V vertical splits there are H + 1 rows and V + 1 columns.
class CTableGridStructure {
public:
    CTableGridStructure() = default; // one cell without borders
    // The borders may be null. Null split points are left out, the others must be sorted by position.
    CTableGridStructure(CSplitPoint* left, CSplitPoint* top, CSplitPoint* right, CSplitPoint* bottom,
        const Kst::CArray<Kst::CPtr<CSplitPoint>>& horzSplitPoints,
        const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints);

    // Null for none.
    CTableSplitPoint* GetBorder(TTableCellSide side) const { return borders[side].Ptr(); }
    CTableSplitPoint* GetLeftBorder() const { return GetBorder(TCS_Left); }
    CTableSplitPoint* GetTopBorder() const { return GetBorder(TCS_Top); }
    CTableSplitPoint* GetRightBorder() const { return GetBorder(TCS_Right); }
    CTableSplitPoint* GetBottomBorder() const { return GetBorder(TCS_Bottom); }
    bool IsBorderExplicit(TTableCellSide side) const; // it is drawn
    bool IsBoundExplicit() const; // all borders are

    const Kst::CPointerArray<CTableSplitPoint>& GetHorzSplits() const { return horzSplits; }
    const Kst::CPointerArray<CTableSplitPoint>& GetVertSplits() const { return vertSplits; }
    // The index among the horizontal or the vertical splits; -1 for a border or null.
    static int FindSplit(const Kst::CPointerArray<CTableSplitPoint>& splits, const CTableSplitPoint* split);
    void RemoveHorzSplit(int index);
    void RemoveVertSplit(int index);
    // Answer what the grid has now. A split goes behind those of equal position.
    CTableSplitPoint* AddVertSplit(CSplitPoint* splitPoint);
    CTableSplitPoint* AddVertSplit(Kst::CPtrOwner<CTableSplitPoint> splitPoint);

    // Tells every cut which cells lie before, after and across it. Needed after every change of the cells.
    void CalculateSegments(const CTableCellsStructure& cells);
    // Before the cells change: the splits must not lead to cells that may be gone.
    void DropCells();

private:
    Kst::CPtrOwner<CTableSplitPoint> borders[4];
    Kst::CPointerArray<CTableSplitPoint> horzSplits;
    Kst::CPointerArray<CTableSplitPoint> vertSplits;
    bool haveSplitsCells = false;

    template <class TAction> void forEachSplit(TAction action);
};

}
