#pragma once

#include <Array.h>
#include <Object.h>
#include <RectangularArea.h>

namespace Kst {
class CUnicodeString;
}

namespace Folian {

class CLineFragment;

enum TTableCellSide { TCS_Unknown = -1, TCS_Left, TCS_Top, TCS_Right, TCS_Bottom };

constexpr TTableCellSide TableCellSides[] = {TCS_Left, TCS_Top, TCS_Right, TCS_Bottom};

TTableCellSide GetOppositeSide(TTableCellSide side);
// The coordinate of a side.
inline int GetRectSide(const CSRect& rect, TTableCellSide side) {
    static constexpr short CSRect::*sides[] = {&CSRect::Left, &CSRect::Top, &CSRect::Right, &CSRect::Bottom};
    Kst::Check(side >= TCS_Left && side <= TCS_Bottom);
    return rect.*sides[side];
}
inline bool IsSameRectSide(const CSRect& a, const CSRect& b, TTableCellSide side) {
    return GetRectSide(a, side) == GetRectSide(b, side);
}

// The rows of text in a cell. Line fragments side by side are one row.
struct CTableCellLinesInfo {
    int LinesCount = 0;
    int MedianLineHeight = -1; // -1 without rows
    double LineHeightDeviation = 0;
    int MedianInterlineDistance = -1; // -1 with fewer than two rows
    double InterlineDistanceDeviation = 0;
    int MaxHorizontalGap = 0; // that no row fills
};

// A cell of a table, see `CTableCellsStructure`. The lines belong to the structure of the table.
class CTableCell : public CRectangularArea {
public:
    explicit CTableCell(const CSRect& rect) : CRectangularArea(rect) {}
    CTableCell(const CTableCell&) = delete;
    CTableCell& operator=(const CTableCell&) = delete;

    // A line is taken once.
    const Kst::CArray<CLineFragment*>& GetLines() const { return lines; }
    void AddLine(CLineFragment* line);
    void TakeLines(Kst::CArray<CLineFragment*>& out);
    void SortLinesByLeft();

    const CSRect& GetLinesRect() const { return linesRect; }
    const CSRect& GetKernelRect() const { return kernelRect; } // of the lines' rough kernels

    // The words, separators and the like that the table analysis finds in the cell; all 0 for none.
    const CSRect& GetContentRect() const { return contentRect; }
    void SetContentRect(const CSRect& rect);

    // What the lines take up, whole and by their rough kernels. Computed once for the present lines.
    const CTableCellLinesInfo& GetLinesInfo() const;
    const CTableCellLinesInfo& GetKernelLinesInfo() const;

    // Whether the lines lie in the cell and the rectangles hold them.
    bool IsConsistent() const;
    bool IsEqual(const CTableCell& other) const; // the same rectangles and lines

private:
    Kst::CArray<CLineFragment*> lines;
    CSRect contentRect;
    CSRect linesRect;
    CSRect kernelRect;
    mutable Kst::CPtrOwner<CTableCellLinesInfo> linesInfo;
    mutable Kst::CPtrOwner<CTableCellLinesInfo> kernelLinesInfo;

    void forgetLinesInfo();
};

}
