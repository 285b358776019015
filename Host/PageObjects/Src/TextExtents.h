#pragma once

#include <Rect.h>

namespace Folian {

// The extents of a rectangle across and along a text or separator.
inline CShortInterval GetExtentAcross(const CSRect& rect, bool isVertical) {
    return isVertical ? CShortInterval{rect.Left, rect.Right} : CShortInterval{rect.Top, rect.Bottom};
}
inline CShortInterval GetExtentAlong(const CSRect& rect, bool isVertical) {
    return GetExtentAcross(rect, !isVertical);
}

// The kernel of a text, all 0 when one of its lines is unset.
CSRect MakeKernelRect(const CSRect& textRect, bool isVertical, int upperLine, int baseLine);

// The part of the kernel inside the text, or the whole text when nothing is left.
CSRect MakeRoughKernelRect(const CSRect& textRect, bool isVertical, int upperLine, int baseLine);

}
