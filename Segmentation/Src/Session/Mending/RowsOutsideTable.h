#pragma once

#include <LineFragment.h>

namespace Folian {

// Looks for rows above or below a table that were left out of it, as the titles of its columns at the top of a page: texts
// that stand in its columns, hardly farther away than its rows are from each other.
class CRowsOutsideTable {
public:
    // The lines must outlive the object.
    CRowsOutsideTable(const CSRect& tableRect, bool areBelow, const CLineFragments& pageLines);

    bool IsAnyTextNear() const { return !findRow(tableEnd).IsEmpty(); }
    // The place of the rows; empty when there are none.
    CSRect Find(const Kst::CArray<CSRect>& columns);

private:
    using CLines = Kst::CArray<const CLineFragment*>;

    const CSRect tableRect;
    const bool areBelow;
    const CLineFragments& pageLines;
    CLines tableLines; // from top to bottom
    int tableEnd;
    int letterHeight;
    int maxGap;

    int measureMaxGap() const;
    CLines findRow(int end) const;
    bool isRow(const CLines& lines, const Kst::CArray<CSRect>& columns) const;
    int findColumn(const CSRect& text, const Kst::CArray<CSRect>& columns) const;
    bool isNameAlone(const CLineFragment& name, const Kst::CArray<CSRect>& columns) const;
    bool isTitleOfNames(const CLineFragment& title) const;
    int countAlignedLines(const CSRect& text) const;
    int countCentredLines(const CSRect& text) const;
};

}
