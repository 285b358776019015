#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian {

// What a column of a table, or several where a text runs over them, has at one height.
struct CTableTextLine {
    int FirstColumn = 0;
    int LastColumn = 0;
    CSRect Rect; // from the upper line to the base line
    const CWordFragment* FirstWord = nullptr; // may be missing
    int FirstWordWidth = 0;
    bool HasBullet = false; // or another narrow sign before its text
    const CTableTextLine* Above = nullptr; // the next one in the same column
    int Strip = 0; // that it is in
    bool IsSingleWord = false; // in a column of such, beside the names
    bool IsFigureBelowAnother = false;
    int BreakCost = 0; // where it goes on in the cell of the line above
    int BeginCost = 0; // where it begins the next cell

    bool IsInOneColumn() const { return FirstColumn == LastColumn; }
    int GetDistance() const { return Rect.Bottom - Above->Rect.Bottom; } // from the line above
};

// Lines that no white row parts, or all those of the titles in a row of the header.
struct CTableTextStrip {
    CShortInterval Extent;
    Kst::CArray<const CTableTextLine*> Lines; // from left to right and, in one column, down

    int GetMiddle() const { return (Extent.Begin + Extent.End) / 2; }
};

// The lines of a table's text, each rated by what speaks for a new row there. Within a cell the lines are equally close,
// and none ends where the next word would have fitted. What speaks for a row as a whole is in CTableTextRows.
class CTableTextLines {
public:
    // The cost of a break below a line that had plenty of room for the next word.
    static constexpr int MaxBreakInRoomCost = 600;

    // The columns are those of the structure. Where text runs from right to left all is seen in a mirror, so that lines
    // begin at the left and names stand there.
    CTableTextLines(const CTableStructure& structure, bool isRightToLeft);
    CTableTextLines(const CTableTextLines&) = delete;
    CTableTextLines& operator=(const CTableTextLines&) = delete;

    // From top to bottom. None where there is only one column.
    const Kst::CArray<CTableTextStrip>& GetStrips() const { return strips; }
    int GetKernelHeight() const { return kernelHeight; }
    int GetKeyColumn() const { return keyColumn; } // with the names of the rows

    // Whether the lines of a text may be so far apart, from one to the next.
    bool AreCloseAsText(int distance) const;

private:
    // What a column could take.
    struct CColumn {
        int Left;
        int Right;
        int DrawnRight = 0; // up to where rules go on
        bool IsRightAligned = false;
    };
    // From line to line within a cell.
    struct CLineDistances {
        int All = 0;
        Kst::CFastArray<int, 16> Columns;
    };

    const CTableStructure& structure;
    const int columnsCount;
    const bool isRightToLeft;
    int kernelHeight = 0;
    int keyColumn = 0;
    Kst::CArray<CTableTextLine> lines; // column by column, from top to bottom
    Kst::CArray<CTableTextStrip> strips;

    void collectLines();
    void placeInColumns(CTableTextLine& line) const;
    CSRect mirrorIfNeeded(const CSRect& rect) const;
    void joinLinePieces();
    void makeStrips();
    bool isInHeader(const CTableTextLine& line) const;
    bool isInTitle(const CTableTextLine& line, const CShortInterval& above) const;
    void findKeyColumn();

    void rateBreaks();
    void rateRooms();
    CColumn measureColumn(int index) const;
    int findRulesEnd() const;
    int rateRoom(const CTableTextLine& line, const CColumn& column) const;
    CLineDistances findUsualDistances() const;
    int rateCloseText(int usualDistance) const;
    bool isAcrossRow(const CTableTextLine& line) const;
    void findSingleWords();
    bool isFigure(const CTableTextLine& line) const;
};

}
