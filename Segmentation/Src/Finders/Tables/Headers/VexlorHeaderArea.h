#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include <LineFragment.h>

namespace Folian {

// Where the header of a drawn table is looked for that one rule closes off from the body: its border. The header lies on
// top, and vertical cuts cross it, or at the left, and horizontal cuts cross it. Distances to the edge of the table are
// measured along these. All that it refers to must outlive it.
struct CVexlorHeaderArea {
    bool IsTop;
    CSRect Rect;
    int LineHeight; // pixels
    const CLineFragments& Lines;
    const CSplitPoints& HorzSplitPoints; // sorted by position
    const CSplitPoints& VertSplitPoints;

    const CSplitPoints& GetCrossingSplitPoints() const { return IsTop ? VertSplitPoints : HorzSplitPoints; }
    const CSplitPoints& GetBorderSplitPoints() const { return IsTop ? HorzSplitPoints : VertSplitPoints; }

    // Along the crossing cuts and across them, and back.
    CShortInterval GetDepth(const CSRect& rect) const { return CSplitPoint::GetExtentAlong(IsTop, rect); }
    CShortInterval GetWidth(const CSRect& rect) const { return CSplitPoint::GetExtentAcross(IsTop, rect); }
    CSRect MakeRect(const CShortInterval& depth, const CShortInterval& width) const {
        return IsTop ? CSRect(width.Begin, depth.Begin, width.End, depth.End)
                     : CSRect(depth.Begin, width.Begin, depth.End, width.End);
    }
};

}
