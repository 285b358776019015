#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableHeaderStructure.h"
#include <LineFragment.h>

namespace Folian {

// Which of the cuts between its columns a table may do without. The lists are sorted by position.

// Those that are not weak, nor only white rectangles within the table.
CSplitPoints SelectUsualColumnCuts(const CSplitPoints& splitPoints, const CSRect& tableRect);
// The drawn ones; none when these are all, or too few to count.
CSplitPoints SelectDrawnColumnCuts(const CSplitPoints& splitPoints, bool isCjkPage);
// Those that are as wide and as good as the others, or stand before signs; none when all are. The middle of an even number
// of widths is the upper or the lower one.
CSplitPoints SelectStrongColumnCuts(const CSplitPoints& splitPoints, const CSRect& tableRect,
    const CLineFragments& lines, int lineHeight, bool useUpperMedian);
// Those that the header shows, and rules that are surely drawn.
CSplitPoints SelectColumnCutsOfHeader(const CSplitPoints& splitPoints, const CTableHeaderStructure& header);

// Whether it parts text from a column of words on small dark grounds, which need little white between them.
bool IsCutBeforeSigns(const CSplitPoint& splitPoint, const CLineFragments& lines, int lineHeight);
// Whether the words behind it all begin at one place, however far the texts before them reach, and none crosses it. So
// begins a column, though little white may be left beside the longest text.
bool IsCutBeforeAlignedWords(
    const CSplitPoint& splitPoint, const CSRect& tableRect, const CLineFragments& lines, int lineHeight);
// How good a white cut among these must at least be.
CQuality CalculateMinGapQuality(const CSplitPoints& splitPoints);
// Moves the removed cuts back that touch exactly one of the others.
void ReturnTouchingCuts(CSplitPoints& removed, CSplitPoints& splitPoints, int lineHeight);
// How many cuts of the same direction it touches.
int CountTouchingCuts(const CSplitPoint& splitPoint, const CSplitPoints& splitPoints);

}
