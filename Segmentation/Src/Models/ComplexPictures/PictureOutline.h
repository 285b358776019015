#pragma once

#include <Array.h>
#include <functional>
#include <Rect.h>

namespace Folian {

// The outline of a picture on its left or right side has bays: it runs into the picture for some rows and comes out
// again, where a caption or a light part was not picked up. These fill them with rectangles.

// Proposals for one bay of an outline that gives x for each row. It deepens behind the row `start` and turns back behind
// the row `deepest`. Appended from the bottom of the bay outward, each around those before it; y counts from the first
// row.
void FindBayFillings(
    const Kst::CArray<int>& outline, int start, int deepest, bool isLeftSide, Kst::CArray<Kst::CRect>& fillings);

// Fills the bays on one side of a picture, given as rectangles that begin with its topmost one. Each bay gets the largest
// filling that nothing blocks, if any; it is appended.
void FillOutlineBays(const CSRect& pictureRect, bool isLeftSide,
    const std::function<bool(const Kst::CRect&)>& isBlocked, Kst::CArray<Kst::CRect>& pictureRects);

}
