/*
 * Fits rectangles to the rows, rules and text lines that a form has measured. The functions keep
 * no state and read the page, so its lines, long rules and row profiles must have been filled
 * before the function that uses them is called. The search by row and the merging both need lists
 * sorted by top.
 */
#include "Models/KeyValue/KeyValueRects.h"

#include <algorithm>
#include <ArrayTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorVariant.h>

namespace Folian {

void TrimEmptyRows(const CKeyValuePage& page, CSRect& rect) {
    const CRects& rules = page.LongRules;
    const int ruleAtBottom = FindLastBeginningAbove(rules, rect.Bottom);
    const int ruleBelowTop = FindLastBeginningAbove(rules, rect.Top) + 1;
    while (rect.Top < rect.Bottom && page.Rows.Width[rect.Top] == 0 &&
        (ruleBelowTop == rules.Size() || rules[ruleBelowTop].Top > rect.Top))
        rect.Top++;
    while (rect.Top < rect.Bottom && page.Rows.Width[rect.Bottom - 1] == 0 &&
        (ruleAtBottom == -1 || rules[ruleAtBottom].Bottom <= rect.Bottom))
        rect.Bottom--;
}

void TrimEmptyRows(const CKeyValuePage& page, CRects& rects) {
    for (CSRect& rect : rects)
        TrimEmptyRows(page, rect);
    RemoveIf(rects, [](const CSRect& rect) { return rect.IsEmpty(); });
}

CSRect WidenBySeparators(const CKeyValuePage& page, const CSRect& rect, const CSRect& rows) {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(page.ExtractedObjects, rows, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    CSRect result = rect;
    for (const CSeparatorVariant& separator : separators) {
        const CSRect& separatorRect = separator.GetRect();
        // A separator must lie wholly within the rows and the area. A black one is then tested
        // against the region by its own shape, the others by their rectangle.
        if (rows.Top <= separatorRect.Top && separatorRect.Bottom <= rows.Bottom &&
            page.AreaRect.IncludesRect(separatorRect) &&
            (separator.IsBlack() ? IsObjectInsideRegion(*separator.GetBlackSeparator(), *page.AreaRegion)
                                 : page.AreaRegion->ContainsRect(separatorRect)))
            result.UnionRect(separatorRect);
    }
    return result;
}

CSRect GetRectOfLinesInside(const CKeyValuePage& page, const CSRect& rect) {
    auto lines = page.Lines->FindInRect(rect);
    CSRect result;
    for (const CLineFragment* line : lines) {
        // At least eight tenths of the line's area must be inside. A line of 200 by 30 pixels has
        // 6000, so 4800 are needed, which is 160 columns at full height.
        if (IntersectRects(line->GetRect(), rect).Area() >= line->GetRect().Area() * 8 / 10)
            result.UnionRect(line->GetRect());
    }
    return result;
}

CSRect GetRectOfMeetingLines(const CKeyValuePage& page, const CSRect& rect) {
    auto lines = page.Lines->FindInRect(rect);
    return UniteRects(lines);
}

int FindLastBeginningAbove(const CRects& rects, int row) {
    // The search finds the first rectangle that begins below the row, and the one before it is the
    // answer. With tops 10, 40 and 70, row 40 gives 1 and row 5 gives -1.
    const CSRect* const next = std::upper_bound(
        rects.begin(), rects.end(), row, [](int value, const CSRect& rect) { return value < rect.Top; });
    return static_cast<int>(next - rects.begin()) - 1;
}

void MergeSortedByTop(CRects& target, const CRects& source) {
    // Merging writes into `target` from its beginning, so the old content has to be read from a
    // copy.
    const CRects old = target;
    target.SetSize(old.Size() + source.Size());
    std::merge(source.begin(), source.end(), old.begin(), old.end(), target.begin(),
        [](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
}

}
