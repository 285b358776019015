#include "Session/RowsAboveTable.h"

#include "Session/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

const Kst::rational MaxRowsGap(23, 20); // largest white gap between the rows of the table
const Kst::rational MaxShift(1, 3); // letter heights
constexpr int MinAlignedLines = 2;

using CLines = Kst::CArray<const CLineFragment*>;

CLines findLines(const CLineFragments& pageLines, const CSRect& rect) {
    CLines lines;
    if (!rect.IsEmpty())
        pageLines.GetObjectsIntersectingRect(rect, lines);
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
    return lines;
}

int findLargestGap(const CLines& linesFromTop) {
    int gap = 0;
    int bottom = linesFromTop.IsEmpty() ? 0 : linesFromTop.First()->GetRect().Bottom;
    for (const CLineFragment* line : linesFromTop) {
        gap = std::max(gap, line->GetRect().Top - bottom);
        bottom = std::max<int>(bottom, line->GetRect().Bottom);
    }
    return gap;
}

// What is as far apart as columns are.
Kst::CArray<CSRect> getTexts(const CLineFragment& line, int minGap) {
    Kst::CArray<CSRect> texts;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        if (texts.IsEmpty() || word->GetRect().Left - texts.Last().Right > minGap)
            texts.Add(word->GetRect());
        else
            texts.Last().UnionRect(word->GetRect());
    }
    return texts;
}

}

CRowsAboveTable::CRowsAboveTable(const CSRect& tableRect, const CLineFragments& pageLines)
    : tableRect(tableRect),
      pageLines(pageLines),
      tableLines(findLines(pageLines, tableRect)),
      tableTop(tableLines.IsEmpty() ? tableRect.Top : tableLines.First()->GetRect().Top),
      letterHeight(GetKernelHeight(tableLines)),
      maxGap((MaxRowsGap * findLargestGap(tableLines)).Round()) {
}

CSRect CRowsAboveTable::Find(const Kst::CArray<CSRect>& columns) const {
    CSRect rows;
    if (columns.Size() < 2)
        return rows;
    for (CLines row = findRow(tableTop); !row.IsEmpty() && isRow(row, columns); row = findRow(rows.Top)) {
        for (const CLineFragment* line : row)
            rows.UnionRect(line->GetRect());
    }
    return rows;
}

CRowsAboveTable::CLines CRowsAboveTable::findRow(int top) const {
    if (maxGap == 0)
        return {};
    CLines lines =
        findLines(pageLines, CSRect(tableRect.Left - letterHeight, top - maxGap, tableRect.Right + letterHeight, top));
    const CLineFragment* const* const lowest = std::max_element(lines.begin(), lines.end(),
        [](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Bottom < b->GetRect().Bottom; });
    if (lowest != lines.end()) {
        const int rowTop = (*lowest)->GetRect().Top + letterHeight / 2;
        RemoveIf(lines, [rowTop](const CLineFragment* line) { return line->GetRect().Bottom <= rowTop; });
    }
    return lines;
}

bool CRowsAboveTable::isRow(const CLines& lines, const Kst::CArray<CSRect>& columns) const {
    bool isAnyAligned = false;
    for (const CLineFragment* line : lines) {
        if (line->IsInverted()) // tabs
            return false;
        for (const CSRect& text : getTexts(*line, letterHeight)) {
            const int column = findColumn(text, columns);
            if (column == -1)
                return false;
            isAnyAligned |= column > 0 && isAligned(text);
        }
    }
    return isAnyAligned;
}

// -1 when the text belongs to several.
int CRowsAboveTable::findColumn(const CSRect& text, const Kst::CArray<CSRect>& columns) const {
    const int margin = letterHeight / 2;
    int column = 0;
    while (column < columns.Size() - 1 && columns[column].Right <= text.Left + margin)
        column++;
    return column == columns.Size() - 1 || text.Right <= columns[column].Right + margin ? column : -1;
}

bool CRowsAboveTable::isAligned(const CSRect& text) const {
    const int maxShift = (MaxShift * letterHeight).Round();
    return std::count_if(tableLines.begin(), tableLines.end(), [&](const CLineFragment* line) {
        return std::abs(line->GetRect().Left - text.Left) <= maxShift;
    }) >= MinAlignedLines;
}

}
