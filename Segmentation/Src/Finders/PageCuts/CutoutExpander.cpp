#include "Finders/PageCuts/CutoutExpander.h"

#include "Finders/PageCuts/RxycBlock.h"
#include <algorithm>
#include <RectObjects.h>
#include <RectTools.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

CSRect CCutoutExpander::ExpandRect(const CSRect& rect) const {
    if (!block.GetRegion()->ContainsRect(InflatedRect<Kst::CRect>(rect, 1)))
        return rect;
    const CSRect strip = getStripToNearestSide(rect);
    Kst::Check(!strip.IsEmpty());
    return HasObjectIntersectingRect(block.GetWordFragments().GetMap(), strip) ? CSRect() : UniteRects(rect, strip);
}

// Answers the way from the rectangle to the nearest side of the block. Of equally near sides the bottom comes first,
// then the right and the top.
CSRect CCutoutExpander::getStripToNearestSide(const CSRect& rect) const {
    const CSRect& blockRect = block.GetRect();
    const int left = rect.Left - blockRect.Left;
    const int top = rect.Top - blockRect.Top;
    const int right = blockRect.Right - rect.Right;
    const int bottom = blockRect.Bottom - rect.Bottom;
    const int nearest = std::min({left, top, right, bottom});
    if (bottom == nearest)
        return {rect.Left, rect.Bottom, rect.Right, blockRect.Bottom};
    if (right == nearest)
        return {rect.Right, rect.Top, blockRect.Right, rect.Bottom};
    if (top == nearest)
        return {rect.Left, blockRect.Top, rect.Right, rect.Top};
    return {blockRect.Left, rect.Top, rect.Left, rect.Bottom};
}

}
