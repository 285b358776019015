#include "Session/Mending/ListsSideBySide.h"

#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/FoundTableTools.h"
#include "Session/Mending/TextMeasures.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <functional>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr int MinLists = 3;
constexpr int MinLines = 4; // of a list
constexpr int MaxStep = 3; // line heights; the rows of a table may stand further apart
constexpr int MaxHeadingLines = 2;
constexpr int MinShortLists = 2;
constexpr int MaxShift = 6; // of a line, one part in so many of the distance between lines

using CLines = Kst::CArray<const CLineFragment*>;

int getMedian(Kst::CArray<int>& values) {
    values.QuickSort(std::less<>());
    return values.IsEmpty() ? 0 : values[values.Size() / 2];
}

// Lines below each other that begin at one place, each as far below the last one.
struct CList {
    int Begin; // base lines
    int End;
    int Count;
};

class CListsFinder {
public:
    CListsFinder(const CSRect& tableRect, const CLineFragments& pageLines)
        : tableRect(tableRect), pageLines(pageLines) {}

    void AddColumn(const CSRect& rect) {
        CLines column;
        pageLines.GetObjectsIntersectingRect(rect, column);
        column.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return GetBase(*a) < GetBase(*b); });
        for (int i = 0; i < column.Size(); i++) {
            heights.Add(column[i]->GetRect().Height());
            if (i > 0)
                steps.Add(GetBase(*column[i]) - GetBase(*column[i - 1]));
        }
        columns.Add(column);
    }

    bool AreLists() {
        step = getMedian(steps);
        textHeight = getMedian(heights);
        if (step <= 0 || step > MaxStep * textHeight)
            return false;
        Kst::CArray<CList> lists;
        for (const CLines& column : columns) {
            if (column.IsEmpty())
                return false;
            const CList list = follow(*column[column.Size() / 2]);
            if (list.Count >= MinLines && isWholeColumn(column, list))
                lists.Add(list);
        }
        if (lists.Size() < columns.Size() - 1 || lists.IsEmpty())
            return false;
        addNeighbours(lists);
        if (lists.Size() < MinLists)
            return false;
        lists.QuickSort([](const CList& a, const CList& b) { return a.End < b.End; });
        const int end = lists.Last().End;
        const auto shortCount =
            std::ranges::count_if(lists, [&](const CList& list) { return 2 * (end - list.End) > step; });
        // A text of several lines in the last row of a table, or a line below it, prolongs one column alone.
        const bool isOneProlonged =
            shortCount == lists.Size() - 1 && isNear(lists.First().End, lists[lists.Size() - 2].End);
        return shortCount >= MinShortLists && !isOneProlonged;
    }

private:
    const CSRect tableRect;
    const CLineFragments& pageLines;
    Kst::CArray<CLines> columns;
    Kst::CArray<int> steps; // from line to line
    Kst::CArray<int> heights;
    int step = 0;
    int textHeight = 0;

    bool isNear(int a, int b) const { return MaxShift * std::abs(a - b) <= step; }

    // Does it begin in the table, with nothing but a heading above it, and nothing below?
    bool isWholeColumn(const CLines& column, const CList& list) const {
        const auto aboveCount =
            std::ranges::count_if(column, [&list](const CLineFragment* line) { return GetBase(*line) < list.Begin; });
        return list.Begin > tableRect.Top && aboveCount <= MaxHeadingLines && GetBase(*column.Last()) <= list.End;
    }

    const CLineFragment* findNext(const CLineFragment& line, int distance) const {
        const int left = line.GetRect().Left;
        const int base = GetBase(line) + distance;
        CLines found;
        pageLines.GetObjectsIntersectingRect(
            CSRect(left - textHeight / 2, base - textHeight, left + textHeight / 2 + 1, base), found);
        for (const CLineFragment* next : found) {
            if (2 * std::abs(next->GetRect().Left - left) <= textHeight && isNear(GetBase(*next), base))
                return next;
        }
        return nullptr;
    }

    CList follow(const CLineFragment& line) const {
        CList list{GetBase(line), GetBase(line), 1};
        for (const int direction : {-1, 1}) {
            const CLineFragment* next = findNext(line, direction * step);
            for (; next != nullptr; next = findNext(*next, direction * step)) {
                (direction < 0 ? list.Begin : list.End) = GetBase(*next);
                list.Count++;
            }
        }
        return list;
    }

    // Lists beside the table that begin in the same line as its first one.
    void addNeighbours(Kst::CArray<CList>& lists) const {
        const int begin = lists.First().Begin;
        CLines found;
        pageLines.GetObjectsIntersectingRect(CSRect(0, begin - textHeight / 2, SHRT_MAX, begin), found);
        for (const CLineFragment* line : found) {
            if (OverlapHorizontally(line->GetRect(), tableRect) || !isNear(GetBase(*line), begin))
                continue;
            const CList list = follow(*line);
            if (list.Count >= MinLines && isNear(list.Begin, begin))
                lists.Add(list);
        }
    }
};

}

bool AreListsSideBySide(const CFoundTableBlock& table, const CLineFragments& pageLines) {
    if (table.GetVertSplitsCount() == 0 || HasRules(table))
        return false;
    CListsFinder finder(table.GetRect(), pageLines);
    for (const CSRect& column : GetColumns(table))
        finder.AddColumn(column);
    return finder.AreLists();
}

}
