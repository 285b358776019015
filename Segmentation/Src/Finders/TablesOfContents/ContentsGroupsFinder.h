#pragma once

#include <Array.h>
#include <BitSet.h>
#include <Object.h>
#include <Rect.h>

namespace Folian {

class CContentsLines;
class CWhiteSeparator;

// Lines with white space in the same column, by their indices. There is at least one.
struct CContentsGroup {
    CShortInterval Column;
    Kst::CDynamicBitSet Lines;

    int GetFirst() const { return Lines.FindFirst(); }
    int GetLast() const { return Lines.FindLast(); }
};

// Finds the lines that may be the entries of a table of contents: they share a wide gap and stand close together.
class CContentsGroupsFinder {
public:
    using CGroups = Kst::CArray<CContentsGroup>;

    explicit CContentsGroupsFinder(const CContentsLines& lines) : lines(lines) {}

    // Both append. The separators are the columns of groups of more than three lines.
    void FindGroups(int first, int last, CGroups& groups, Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) const;

    // Appends a group of all lines [first, last) for each gap that they have within the column.
    void AddNarrowedGroups(int first, int last, const CShortInterval& column, CGroups& groups) const;

private:
    using CColumns = Kst::CArray<CShortInterval>;

    const CContentsLines& lines;

    CColumns findGapColumns(int first, int last) const;
    void createGroups(int first, int last, const CColumns& columns, CGroups& groups) const;
    bool splitOffFirstPart(CContentsGroup& group, CGroups& parts) const;
    CColumns narrowColumn(int first, int last, const CShortInterval& column) const;
    void mergeGroups(CGroups& groups) const;
    bool tryMerge(CContentsGroup& group, const CContentsGroup& other) const;
    void addSeparator(const CContentsGroup& group, Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) const;
    void extendGroup(int first, int last, CContentsGroup& group) const;
    bool fits(int line, const CShortInterval& column, int distance, int typicalDistance) const;
};

}
