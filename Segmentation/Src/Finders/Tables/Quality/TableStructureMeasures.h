#pragma once

#include "Finders/Tables/TableQualityCalculator.h"
#include "Objects/Tables/TableStructure.h"
#include <Map.h>

namespace Folian {

// Measures of the cells of a table and their text that several criteria of its quality share.
class CTableStructureMeasures {
public:
    using CCells = Kst::CArray<const CTableCell*>;

    // The structure must outlive the measures. The word height is -1 when unknown.
    CTableStructureMeasures(
        const CTableStructure& structure, const CTableQualityCalculatorParams& params, int wordHeight);

    const CTableStructure& Structure;
    const CTableQualityCalculatorParams Params;
    const int WordHeight;
    const int LineHeight; // -1 when unknown
    const CCells Cells;

    const CTableGridStructure& GetGrid() const { return Structure.GetGrid(); }
    int GetRowsCount() const { return Structure.GetRowsCount(); }
    int GetColumnsCount() const { return Structure.GetColumnsCount(); }
    const Kst::CPointerArray<CTableSplitPoint>& GetHorzSplits() const { return GetGrid().GetHorzSplits(); }
    const Kst::CPointerArray<CTableSplitPoint>& GetVertSplits() const { return GetGrid().GetVertSplits(); }
    bool IsExplicitTable() const { return Structure.IsExplicitSeparatorsTable(); }
    bool HasModel(unsigned models) const { return (models >> Structure.GetModel() & 1) != 0; } // a set of them
    int GetKnownLineHeight(int unknown) const { return LineHeight == -1 ? unknown : LineHeight; }

    // Whether text so high is worth judging.
    bool IsTextHigh(const CSRect& text) const { return !text.IsEmpty() && text.Height() >= minTextHeight; }

    // Whether it counts as text of the table.
    bool IsTextLine(const CLineFragment& line) const;
    bool IsTextWord(const CWordFragment& word, bool isSingle) const;

    // The kernels, or the lines, of the text in a cell, without pieces of its borders.
    const CSRect& GetTextBox(const CTableCell& cell) const;
    void CollectTextLines(const CTableCell& cell, Kst::CArray<const CLineFragment*>& lines) const;

    bool HasExplicitTopAndBottom(const CTableCell& cell) const;
    bool HasExplicitLeftAndRight(const CTableCell& cell) const;
    bool HasAllBordersExplicit(const CTableCell& cell, const Kst::rational& share) const;

    bool IsAtTableSide(const CTableCell& cell, TTableCellSide side) const {
        return IsSameRectSide(cell.GetRect(), Structure.GetRect(), side);
    }
    bool IsFullWidthCell(const CTableCell& cell) const {
        return IsAtTableSide(cell, TCS_Left) && IsAtTableSide(cell, TCS_Right);
    }
    bool IsFullHeightCell(const CTableCell& cell) const {
        return IsAtTableSide(cell, TCS_Top) && IsAtTableSide(cell, TCS_Bottom);
    }
    const CTableCell* GetOnlyNeighbour(const CTableCell& cell, TTableCellSide side) const; // null for none or more
    bool IsInBand(const CSRect& rect) const; // a shaded row or column

private:
    const int minTextHeight;
    mutable Kst::CMap<const CTableCell*, CSRect> textBoxes;

    bool isBorderPiece(const CLineFragment& line, const CTableCell& cell) const;
    bool isCornerPiece(const CLineFragment& line, const CTableCell& cell) const;
};

// The cell with the thickness of its borders, where these are of such kinds; at the bottom others may count.
CSRect GetRectWithBorders(const CTableCell& cell, unsigned kinds, unsigned bottomKinds);

// How much of the cuts is drawn, and how long they are.
struct CSplitsLengths {
    int Drawn;
    int Total;

    CSplitsLengths(const Kst::CPointerArray<CTableSplitPoint>& splits, unsigned kinds);
};

}
