#pragma once

#include <Rect.h>

namespace Folian {

// The extents of a rectangle along and across a text, separator or cut: that of a vertical one along it is its height.
constexpr CShortInterval GetExtentAcross(const CSRect& rect, bool isVertical) {
    return isVertical ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom);
}
constexpr CShortInterval GetExtentAlong(const CSRect& rect, bool isVertical) {
    return GetExtentAcross(rect, !isVertical);
}
constexpr int GetSizeAcross(const CSRect& rect, bool isVertical) {
    return isVertical ? rect.Width() : rect.Height();
}
constexpr int GetSizeAlong(const CSRect& rect, bool isVertical) {
    return GetSizeAcross(rect, !isVertical);
}

// The kernel of a text, all 0 when one of its lines is unset.
CSRect MakeKernelRect(const CSRect& textRect, bool isVertical, int upperLine, int baseLine);

// The part of the kernel inside the text, or the whole text when nothing is left.
CSRect MakeRoughKernelRect(const CSRect& textRect, bool isVertical, int upperLine, int baseLine);

}
