#pragma once

#include "Models/KeyValue/KeyValuePage.h"

namespace Folian {

// Fitting rectangles to what a form has in them.

using CRects = Kst::CArray<CSRect>;

// Cuts empty rows off the top and the bottom, but no long rule.
void TrimEmptyRows(const CKeyValuePage& page, CSRect& rect);
// The same for many. What becomes empty is removed.
void TrimEmptyRows(const CKeyValuePage& page, CRects& rects);

// The rectangle with the horizontal separators that meet it within these rows.
CSRect WidenBySeparators(const CKeyValuePage& page, const CSRect& rect, const CSRect& rows);

// Around the lines that lie mostly inside, or that reach into the rectangle; all 0 without any.
CSRect GetRectOfLinesInside(const CKeyValuePage& page, const CSRect& rect);
CSRect GetRectOfMeetingLines(const CKeyValuePage& page, const CSRect& rect);

// The index of the last rectangle that begins at or above the row, -1 for none. They are sorted by top.
int FindLastBeginningAbove(const CRects& rects, int row);
// Puts the rectangles of a sorted list into another one; of equal ones those of `target` come last.
void MergeSortedByTop(CRects& target, const CRects& source);

}
