/*
 * Finds how far a block of text reaches up and down from a given row. FindBlock picks the long
 * rule above the row, and then one walk goes up and one goes down until a long rule, the limit, or
 * rows that look like keys and values stop it. At such a stop, chooseTop and chooseBottom compare
 * distances to decide whether the line there belongs to the block or to the table.
 */
#include "Models/KeyValue/KeyValueBlockBounds.h"

#include <algorithm>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int RuleWeight = 8; // in the gap more than a rule is text
const Kst::rational LookDistance(5, 4); // line heights
const Kst::rational DigitalLookAhead(1, 10);
const Kst::rational MinTextWidth(22, 10); // points

}

CKeyValueBlockBounds::CKeyValueBlockBounds(const CKeyValuePage& page)
    : page(page),
      point(page.ToPixels(1)),
      lookBack((LookDistance * page.LineHeight).Round()),
      lookAhead(((page.IsDigital ? DigitalLookAhead : LookDistance) * page.LineHeight).Round()) {
}

CSRect CKeyValueBlockBounds::FindBlock(int row, int top, int bottom) const {
    const int rule = FindLastBeginningAbove(page.LongRules, row);
    // The bottom of a block is exclusive, so the walk down begins one row further and tests the
    // row before its own.
    return page.GetRowsRect(findTop(rule, row, top), findBottom(rule, row + 1, bottom));
}

int CKeyValueBlockBounds::findTop(int rule, int start, int limit) const {
    int headerRow = Unknown; // the last one that surely runs across the gap
    for (int row = start; row > limit; row--) {
        if (rule != -1 && row <= page.LongRules[rule].Bottom)
            return row;
        if (page.Rows.Gap[row] > RuleWeight) {
            headerRow = row;
            continue;
        }
        // Rows within a point of the text in the gap still count as part of it, and empty rows
        // tell nothing.
        if ((headerRow != Unknown && headerRow - row <= point) || page.Rows.Width[row] == 0)
            continue;
        if (isStop(page.GetRowsRect(std::max<int>(page.AreaRect.Top, row + 1 - lookBack), row + 1), false))
            return chooseTop(row, start, headerRow);
    }
    return limit;
}

// Chooses where the block begins. The line at the stop stays with what is nearer to it.
int CKeyValueBlockBounds::chooseTop(int stop, int start, int headerRow) const {
    const CKeyValueRows& width = page.Rows.Width;
    const int areaTop = page.AreaRect.Top;
    const int white = width.FindLastEmpty(std::max(stop - lookBack, areaTop), stop);
    if (white > areaTop && headerRow != Unknown) {
        const int tableDistance = white - width.FindLastFilled(std::max(white - lookBack, areaTop), white);
        // The line joins the block if the white above it is more than one and a half times its
        // distance to the header: with 12 rows to the header, 20 white rows suffice, as 40 > 36,
        // but 18 do not.
        if (2 * tableDistance > 3 * (headerRow - stop))
            return width.FindLastEmpty(std::max(stop - lookBack, areaTop), std::min(start, stop + 1)) + 1;
    }
    // Otherwise the line is left to the table, and the block begins in the white below it.
    return width.FindFirstEmpty(stop, headerRow == Unknown ? page.AreaRect.Bottom : std::min(start, headerRow + 1));
}

int CKeyValueBlockBounds::findBottom(int rule, int start, int limit) const {
    const int nextRule = rule + 1;
    int headerRow = Unknown;
    for (int row = start; row < limit; row++) {
        if (nextRule < page.LongRules.Size() && row >= page.LongRules[nextRule].Top)
            return row;
        if (page.Rows.Gap[row - 1] > RuleWeight) {
            headerRow = row;
            continue;
        }
        if ((headerRow != Unknown && row - headerRow <= point) || page.Rows.Width[row - 1] == 0)
            continue;
        // Downwards a value is required, while the walk up also stops at a key alone.
        if (isStop(page.GetRowsRect(row - 1, std::min<int>(page.AreaRect.Bottom, row - 1 + lookAhead)), true))
            return chooseBottom(row, limit, headerRow);
    }
    return limit;
}

int CKeyValueBlockBounds::chooseBottom(int stop, int limit, int headerRow) const {
    const CKeyValueRows& width = page.Rows.Width;
    const int areaBottom = page.AreaRect.Bottom;
    // The top of the line at the stop. Ending the block here leaves that line to the table.
    const int above = width.FindLastEmpty(headerRow == Unknown ? page.AreaRect.Top : headerRow, stop) + 1;
    const int white = width.FindFirstEmpty(stop, std::min(areaBottom, stop + lookAhead));
    if (white + 1 >= areaBottom || headerRow == Unknown ||
        areKeysFarFromValues(page.GetRowsRect(stop - 1, std::min(areaBottom, stop - 1 + lookAhead))))
        return above;

    const int nextLine = width.FindFirstFilled(white, std::min(areaBottom, white + lookAhead));
    const bool isNextLineInGap = nextLine != areaBottom &&
        nextLine == page.Rows.Gap.FindFirstFilled(white, std::min(areaBottom, white + lookAhead));
    const bool hasKeyBelow = page.Rows.Keys.FindFirstFilled(white + 1, areaBottom) < areaBottom - page.LineHeight;
    // The line joins the block only if keys follow below and the white under it is more than one
    // and a half times its distance to the header.
    if (isNextLineInGap || !hasKeyBelow || 2 * (nextLine - white) <= 3 * (stop - headerRow))
        return above;
    return width.FindFirstEmpty(stop, std::min(limit, stop + lookAhead));
}

bool CKeyValueBlockBounds::isStop(const CSRect& rows, bool shouldHaveValue) const {
    auto rules = page.ExtractedObjects.GetVertBlackSeparators().FindInRect(
        CSRect(page.Gap.Rect.Left, rows.Top, page.Gap.Rect.Right, rows.Bottom));
    return !rules.IsEmpty() || looksLikeKeyValueRows(rows, shouldHaveValue);
}

bool CKeyValueBlockBounds::looksLikeKeyValueRows(const CSRect& rows, bool shouldHaveValue) const {
    const CSRect& gap = page.Gap.Rect;
    if (!page.Rows.GapRules.IsEmpty(rows.Top, rows.Bottom))
        return true;
    // Text in the gap speaks against a table, but a rule there has already decided for one.
    if (hasText(gap.Left, gap.Right, rows))
        return false;
    // A value must reach into the first third right of the gap: for a gap that ends at 400 and
    // rows that end at 1000, between 400 and 600.
    return hasText(gap.Right, (rows.Right + 2 * gap.Right) / 3, rows) ||
        (!shouldHaveValue && hasText(rows.Left, gap.Left, rows));
}

bool CKeyValueBlockBounds::hasText(int left, int right, const CSRect& rows) const {
    auto lines = page.Lines->FindInRect(CSRect(left, rows.Top, right, rows.Bottom));
    // Lines that reach into the range by no more than this do not count, so a slight overlap with
    // the gap is no text in it.
    const int minWidth = page.ToPixels(MinTextWidth);
    return std::ranges::any_of(lines, [&](const CLineFragment* line) {
        return std::min(right, line->GetRight()) - std::max(left, line->GetLeft()) > minWidth;
    });
}

bool CKeyValueBlockBounds::areKeysFarFromValues(const CSRect& rows) const {
    const CSRect& gap = page.Gap.Rect;
    const CSRect keys = GetRectOfLinesInside(page, CSRect(rows.Left, rows.Top, gap.Left, rows.Bottom));
    const CSRect values = GetRectOfLinesInside(page, CSRect(gap.Right, rows.Top, rows.Right, rows.Bottom));
    return !keys.IsEmpty() && !values.IsEmpty() && 10 * (values.Left - keys.Right) > 13 * page.LineHeight;
}

}
