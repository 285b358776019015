#include "Session/Mending/RowsOutsideTable.h"

#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

const Kst::rational MaxRowsGap(23, 20); // largest white gap between the rows of the table
const Kst::rational TailHeight(2, 5); // letter heights
const Kst::rational MaxShift(1, 3); // letter heights
const Kst::rational MinNamesDistance(14, 5); // letter heights, from one to the next
constexpr int MinAlignedLines = 2;
constexpr int MinAlignedTexts = 3; // with any line each

using CLines = Kst::CArray<const CLineFragment*>;

void sortFromTop(CLines& lines) {
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetRect().Top < b->GetRect().Top; });
}

CLines findLinesFromTop(const CLineFragments& pageLines, const CSRect& rect) {
    CLines lines = FindLines(pageLines, rect);
    sortFromTop(lines);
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

CRowsOutsideTable::CRowsOutsideTable(const CSRect& tableRect, bool areBelow, const CLineFragments& pageLines)
    : tableRect(tableRect),
      areBelow(areBelow),
      pageLines(pageLines),
      tableLines(findLinesFromTop(pageLines, tableRect)),
      letterHeight(GetKernelHeight(tableLines)),
      maxGap(measureMaxGap()) {
    CSRect text;
    for (const CLineFragment* line : tableLines)
        text.UnionRect(line->GetRect());
    tableEnd = areBelow ? text.Bottom : text.Top;
}

CSRect CRowsOutsideTable::Find(const Kst::CArray<CSRect>& columns) {
    CSRect rows;
    if (columns.Size() < 2)
        return rows;
    int end = tableEnd;
    for (CLines row = findRow(end); !row.IsEmpty() && isRow(row, columns); row = findRow(end)) {
        for (const CLineFragment* line : row)
            rows.UnionRect(line->GetRect());
        end = areBelow ? rows.Bottom : rows.Top;
        tableLines.Append(row);
        sortFromTop(tableLines);
        maxGap = measureMaxGap();
    }
    return rows;
}

// Below letters without tails there is more white.
int CRowsOutsideTable::measureMaxGap() const {
    const int gap = findLargestGap(tableLines);
    return gap == 0 ? 0 : std::max((MaxRowsGap * gap).Round(), gap + (TailHeight * letterHeight).Round());
}

// The next one beyond the end of those that are known.
CRowsOutsideTable::CLines CRowsOutsideTable::findRow(int end) const {
    if (maxGap == 0)
        return {};
    const int left = tableRect.Left - letterHeight;
    const int right = tableRect.Right + letterHeight;
    CLines lines = findLinesFromTop(
        pageLines, areBelow ? CSRect(left, end, right, end + maxGap) : CSRect(left, end - maxGap, right, end));
    const CLineFragment* const* const nearest =
        std::ranges::min_element(lines, [this](const CLineFragment* a, const CLineFragment* b) {
            return areBelow ? a->GetRect().Top < b->GetRect().Top : a->GetRect().Bottom > b->GetRect().Bottom;
        });
    if (nearest != lines.end()) {
        const CSRect rect = (*nearest)->GetRect();
        lines = findLinesFromTop(pageLines,
            areBelow ? CSRect(left, end, right, std::max<int>(end + maxGap, rect.Bottom))
                     : CSRect(left, std::min<int>(end - maxGap, rect.Top), right, end));
        RemoveIf(lines, [&](const CLineFragment* line) {
            return line->GetRect().Bottom <= rect.Top + letterHeight / 2 ||
                line->GetRect().Top >= rect.Bottom - letterHeight / 2;
        });
    }
    return lines;
}

bool CRowsOutsideTable::isRow(const CLines& lines, const Kst::CArray<CSRect>& columns) const {
    int alignedCount = 0;
    bool isAnyAligned = false;
    for (const CLineFragment* line : lines) {
        if (line->IsInverted()) // tabs
            return false;
        for (const CSRect& text : getTexts(*line, letterHeight)) {
            const int column = findColumn(text, columns);
            if (column == -1)
                return false;
            const int linesCount = countAlignedLines(text);
            alignedCount += linesCount > 0 || countCentredLines(text) >= MinAlignedLines ? 1 : 0;
            isAnyAligned |=
                linesCount >= MinAlignedLines && (column > 0 || isNameAlone(*line, columns) || isTitleOfNames(*line));
        }
    }
    return isAnyAligned || alignedCount >= MinAlignedTexts;
}

// -1 when the text belongs to several. A title may be wider than the other texts of its column.
int CRowsOutsideTable::findColumn(const CSRect& text, const Kst::CArray<CSRect>& columns) const {
    const int margin = letterHeight / 2;
    int column = 0;
    while (column < columns.Size() - 1 && columns[column].Right <= text.Left + margin)
        column++;
    if (column == columns.Size() - 1 || text.Right <= columns[column].Right + margin)
        return column;
    const CSRect& next = columns[column + 1];
    const bool isFree = std::ranges::none_of(tableLines, [&](const CLineFragment* line) {
        const CSRect& rect = line->GetRect();
        return rect.Left < text.Right + margin && rect.Right > next.Left + margin;
    });
    return isFree ? column : -1;
}

// As other names of the table, in the same print.
bool CRowsOutsideTable::isNameAlone(const CLineFragment& name, const Kst::CArray<CSRect>& columns) const {
    return 8 * std::abs(name.GetKernelHeight() - letterHeight) <= letterHeight &&
        std::ranges::count_if(tableLines, [&](const CLineFragment* line) {
            const CSRect& rect = line->GetRect();
            return rect.Right <= columns.First().Right &&
                std::abs(rect.Left - name.GetRect().Left) <= (MaxShift * letterHeight).Round() &&
                std::ranges::none_of(tableLines, [&](const CLineFragment* other) {
                    return other != line && other->GetRect().Top < rect.Bottom && other->GetRect().Bottom > rect.Top;
                });
        }) >= MinAlignedLines;
}

// One line above names that stand as far apart as it does from the first one, and farther than lines of a text.
bool CRowsOutsideTable::isTitleOfNames(const CLineFragment& title) const {
    const CSRect& rect = title.GetRect();
    if (areBelow || !findRow(rect.Top).IsEmpty())
        return false;
    int last = rect.Top;
    int distance = 0;
    int count = 0;
    int height = 0;
    for (const CLineFragment* line : tableLines) {
        const CSRect& name = line->GetRect();
        if (std::abs(name.Left - rect.Left) > (MaxShift * letterHeight).Round())
            continue;
        if (distance == 0)
            distance = name.Top - last;
        else
            count += 6 * std::abs(name.Top - last - distance) <= letterHeight ? 1 : 0;
        last = name.Top;
        height = std::max(height, name.Height());
    }
    return 8 * rect.Height() <= 9 * height && count >= MinAlignedLines && distance >= MinNamesDistance * letterHeight;
}

int CRowsOutsideTable::countAlignedLines(const CSRect& text) const {
    const int maxShift = (MaxShift * letterHeight).Round();
    return static_cast<int>(std::ranges::count_if(
        tableLines, [&](const CLineFragment* line) { return std::abs(line->GetRect().Left - text.Left) <= maxShift; }));
}

// Titles are wider than numbers, so only their middles may agree.
int CRowsOutsideTable::countCentredLines(const CSRect& text) const {
    const int maxShift = (MaxShift * letterHeight).Round();
    return static_cast<int>(std::ranges::count_if(tableLines, [&](const CLineFragment* line) {
        const CSRect& rect = line->GetRect();
        return std::abs(rect.Left + rect.Right - text.Left - text.Right) <= 2 * maxShift;
    }));
}

}
