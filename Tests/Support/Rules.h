#pragma once

#include <Separators.h>
#include <SeparatorsBox.h>
#include <vector>

namespace Support {

using CRects = std::vector<CSRect>;

// Black separators, as the finders of boxes take them.
struct CRules {
    Kst::CArray<Kst::CPtr<Folian::CBlackSeparator>> Separators;
    Kst::CArray<Folian::CSeparatorVariant> Horizontal;
    Kst::CArray<Folian::CSeparatorVariant> Vertical;

    explicit CRules(const CRects& rects) {
        for (const CSRect& rect : rects) {
            const bool isVertical = rect.Height() > rect.Width();
            Separators.Add(new Folian::CBlackSeparator(rect, isVertical));
            (isVertical ? Vertical : Horizontal).Add(Separators.Last().Ptr());
        }
    }
};

// The four rules along the inside of a rectangle.
inline CRects MakeFrame(const CSRect& rect) {
    return {{rect.Left, rect.Top, rect.Right, rect.Top + 2}, {rect.Left, rect.Bottom - 2, rect.Right, rect.Bottom},
        {rect.Left, rect.Top, rect.Left + 2, rect.Bottom}, {rect.Right - 2, rect.Top, rect.Right, rect.Bottom}};
}

inline CRects JoinRects(CRects rects, const CRects& more) {
    rects.insert(rects.end(), more.begin(), more.end());
    return rects;
}

}
