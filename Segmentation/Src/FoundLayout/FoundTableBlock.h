#pragma once

#include "FoundLayout/FoundBlock.h"
#include "Objects/Tables/SplitPoint.h"
#include <GridRange.h>

namespace Folian {

// A cell of a found table. It names the split at each of its sides by index; -1 is the border of the table.
class CFoundTableCell : public Kst::CFastObject {
public:
    using CRegions = Kst::CArray<Kst::CPtr<const Image::IRegion>>;

    CFoundTableCell(const CSRect& rect, int left, int top, int right, int bottom)
        : rect(rect), left(left), top(top), right(right), bottom(bottom) {}
    ~CFoundTableCell() override;

    // What the cell holds; empty without content. Its place in the table is `CFoundTableBlock::GetCellRect`.
    const CSRect& GetRect() const { return rect; }

    int GetLeftSplitIndex() const { return left; }
    int GetTopSplitIndex() const { return top; }
    int GetRightSplitIndex() const { return right; }
    int GetBottomSplitIndex() const { return bottom; }

    const CRegions& GetHandwritingRegions() const { return handwritingRegions; }
    void AddHandwritingRegion(const Image::IRegion* region); // must not be null

private:
    const CSRect rect;
    const int left;
    const int top;
    const int right;
    const int bottom;
    CRegions handwritingRegions;
};

// A table with its cells. It is built in this order:
//
//     const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
//     table->SetLeftBorder(leftBorder); // and the other borders, as far as there are any
//     table->SetHorzSplits(horzSplits); // between the rows, from top to bottom
//     table->SetVertSplits(vertSplits); // between the columns, from left to right
//     table->AddCell(new CFoundTableCell(cellRect, -1, -1, 0, 0)); // and the other cells
//     table->BuildCellIndex();
class CFoundTableBlock : public CFoundBlock {
public:
    using CRegions = CFoundTableCell::CRegions;
    using CSplits = Kst::CArray<Kst::CPtr<CSplitPoint>>;
    using CCells = Kst::CArray<const CFoundTableCell*>;

    explicit CFoundTableBlock(const CSRect& rect); // must not be empty
    ~CFoundTableBlock() override;

    // The structure is only to be found when the layout goes to the host.
    bool IsAnalysisDeferred = false;

    // The outer splits may be null. Splits are shared, not copied.
    const CSplitPoint* GetLeftBorder() const { return leftBorder.Ptr(); }
    const CSplitPoint* GetTopBorder() const { return topBorder.Ptr(); }
    const CSplitPoint* GetRightBorder() const { return rightBorder.Ptr(); }
    const CSplitPoint* GetBottomBorder() const { return bottomBorder.Ptr(); }
    void SetLeftBorder(CSplitPoint* border) { leftBorder = border; }
    void SetTopBorder(CSplitPoint* border) { topBorder = border; }
    void SetRightBorder(CSplitPoint* border) { rightBorder = border; }
    void SetBottomBorder(CSplitPoint* border) { bottomBorder = border; }

    int GetHorzSplitsCount() const { return horzSplits.Size(); }
    int GetVertSplitsCount() const { return vertSplits.Size(); }
    const CSplitPoint* GetHorzSplit(int index) const { return horzSplits[index].Ptr(); }
    const CSplitPoint* GetVertSplit(int index) const { return vertSplits[index].Ptr(); }
    int GetHorzSplitPosition(int index) const { return horzSplits[index]->GetPosition(); }
    int GetVertSplitPosition(int index) const { return vertSplits[index]->GetPosition(); }
    void SetHorzSplits(const CSplits& splits) { horzSplits = splits; }
    void SetVertSplits(const CSplits& splits) { vertSplits = splits; }

    const Kst::CArray<Kst::CPtr<CFoundTableCell>>& GetCells() const { return cells; }
    void AddCell(CFoundTableCell* cell) { cells.Add(cell); }
    void BuildCellIndex(); // for the questions about neighbours

    // The place of a cell of this table: between its splits, and as rows and columns.
    CSRect GetCellRect(const CFoundTableCell& cell) const;
    CGridRange GetCellGridPosition(const CFoundTableCell& cell) const;

    // Append the cells that share a piece of the side, from left to right or from top to bottom.
    void GetLeftNeighbours(const CFoundTableCell& cell, CCells& neighbours) const;
    void GetTopNeighbours(const CFoundTableCell& cell, CCells& neighbours) const;
    void GetRightNeighbours(const CFoundTableCell& cell, CCells& neighbours) const;
    void GetBottomNeighbours(const CFoundTableCell& cell, CCells& neighbours) const;

    // Handwriting that lies somewhere in the table.
    const CRegions& GetHandwritingRegions() const { return handwritingRegions; }
    void AddHandwritingRegion(const Image::IRegion* region); // must not be null

    // Makes copies of everything but the region take the place of what the other table holds.
    void CopyContentTo(CFoundTableBlock& destination) const;

    TFoundBlockType GetType() const override { return FBT_Table; }
    Kst::CPtr<CFoundBlock> Clone() const override;

private:
    // The cells that end and begin at a split, in their order along it.
    struct CCellsAtSplit {
        CCells Before;
        CCells After;
    };

    Kst::CArray<Kst::CPtr<CFoundTableCell>> cells;
    Kst::CPtr<CSplitPoint> leftBorder;
    Kst::CPtr<CSplitPoint> topBorder;
    Kst::CPtr<CSplitPoint> rightBorder;
    Kst::CPtr<CSplitPoint> bottomBorder;
    CSplits horzSplits;
    CSplits vertSplits;
    Kst::CArray<CCellsAtSplit> cellsAtHorzSplits;
    Kst::CArray<CCellsAtSplit> cellsAtVertSplits;
    CRegions handwritingRegions;

    void appendCellsBeside(const CFoundTableCell& cell, const CCells& candidates, CCells& neighbours) const;
    void appendCellsAboveOrBelow(const CFoundTableCell& cell, const CCells& candidates, CCells& neighbours) const;
};

}
