#pragma once

#include <Array.h>
#include <Rect.h>
#include <Rounding.h>

namespace Folian {

// For rectangles that are given; one that grows or shrinks has `UnionRect` and `IntersectRect`. Empty rectangles are
// ignored by the union, whatever their coordinates. Without a common area, or without any, all sides are 0.
constexpr CSRect UniteRects(const CSRect& a, const CSRect& b) {
    CSRect result = a;
    result.UnionRect(b);
    return result;
}
// Unites rectangles, or those of things that have one, as `Rect` or by `GetRect()`; pointers to them will do.
template <class TThings> constexpr CSRect UniteRects(const TThings& things) {
    CSRect result;
    for (const auto& thing : things) {
        if constexpr (requires { result.UnionRect(thing); })
            result.UnionRect(thing);
        else if constexpr (requires { thing->GetRect(); })
            result.UnionRect(thing->GetRect());
        else if constexpr (requires { thing.GetRect(); })
            result.UnionRect(thing.GetRect());
        else if constexpr (requires { thing->Rect; })
            result.UnionRect(thing->Rect);
        else
            result.UnionRect(thing.Rect);
    }
    return result;
}
constexpr CSRect IntersectRects(const CSRect& a, const CSRect& b) {
    CSRect result = a;
    result.IntersectRect(b);
    return result;
}
// A copy whose sides are moved outward, or inward by negative distances.
template <class TRect> constexpr TRect InflatedRect(TRect rect, int dx, int dy) {
    rect.InflateRect(dx, dy);
    return rect;
}
template <class TRect> constexpr TRect InflatedRect(const TRect& rect, int distance) {
    return InflatedRect(rect, distance, distance);
}

// Have they columns, or rows, in common? Touching is not enough.
constexpr bool OverlapHorizontally(const CSRect& a, const CSRect& b) {
    return a.Left < b.Right && b.Left < a.Right;
}
constexpr bool OverlapVertically(const CSRect& a, const CSRect& b) {
    return a.Top < b.Bottom && b.Top < a.Bottom;
}

// Do both reach into each other? Touching is not enough, but a rectangle without thickness overlaps what it runs through.
constexpr bool DoRectsOverlap(const CSRect& a, const CSRect& b) {
    return OverlapHorizontally(a, b) && OverlapVertically(a, b);
}

// How far apart two intervals lie; 0 when they touch or overlap.
constexpr int CalculateGap(int beginA, int endA, int beginB, int endB) {
    const int gap = (beginA > beginB ? beginA : beginB) - (endA < endB ? endA : endB);
    return gap > 0 ? gap : 0;
}
constexpr int CalculateHorzGap(const CSRect& a, const CSRect& b) {
    return CalculateGap(a.Left, a.Right, b.Left, b.Right);
}
constexpr int CalculateVertGap(const CSRect& a, const CSRect& b) {
    return CalculateGap(a.Top, a.Bottom, b.Top, b.Bottom);
}

// The number of rows that both rectangles share.
constexpr int GetCommonHeight(const CSRect& a, const CSRect& b) {
    const int height = (a.Bottom < b.Bottom ? a.Bottom : b.Bottom) - (a.Top > b.Top ? a.Top : b.Top);
    return height > 0 ? height : 0;
}

}
