#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableHeaderStructure.h"

namespace Folian {

// Which of the cuts between its columns a table may do without. The lists are sorted by position.

// Selects the cuts that are neither weak nor only white rectangles within the table.
CSplitPoints SelectUsualColumnCuts(const CSplitPoints& splitPoints, const CSRect& tableRect);
// Selects the drawn cuts; none when all are drawn, or too few to count.
CSplitPoints SelectDrawnColumnCuts(const CSplitPoints& splitPoints, bool isCjkPage);
// Selects the cuts that are as wide and as good as the others; none when all are. The middle of an even number of
// widths is the upper or the lower one.
CSplitPoints SelectStrongColumnCuts(
    const CSplitPoints& splitPoints, const CSRect& tableRect, int lineHeight, bool useUpperMedian);
// Selects the cuts that the header shows, and rules that are surely drawn.
CSplitPoints SelectColumnCutsOfHeader(const CSplitPoints& splitPoints, const CTableHeaderStructure& header);

// How good a white cut among these must at least be.
CQuality CalculateMinGapQuality(const CSplitPoints& splitPoints);
// Moves the removed cuts back that touch exactly one of the others.
void ReturnTouchingCuts(CSplitPoints& removed, CSplitPoints& splitPoints, int lineHeight);
// How many cuts of the same direction the given one touches.
int CountTouchingCuts(const CSplitPoint& splitPoint, const CSplitPoints& splitPoints);

}
