#include "WhiteRectsGraph.h"

#include "RectTools.h"

namespace Folian {

namespace {

CSRect transpose(const CSRect& rect) {
    return {rect.Top, rect.Left, rect.Bottom, rect.Right};
}

// Finds pairs of white rectangles with white space between them: that is a gap between their first rows when x and y
// are exchanged.
void findSeparatePairs(const Kst::CArray<CSRect>& objects, const Kst::CArray<CSRect>& whiteRects,
    Kst::CArray<std::pair<int, int>>& pairs) {
    Kst::CArray<CSRect> rects;
    rects.SetBufferSize(objects.Size() + whiteRects.Size());
    for (const CSRect& object : objects)
        rects.Add(transpose(object));
    for (const CSRect& rect : whiteRects)
        rects.Add(transpose({rect.Left, rect.Top, rect.Right, rect.Top + 1}));

    Kst::CArray<CIndexedWhiteRect> gaps;
    FindWhiteRects(rects, gaps);
    for (const CIndexedWhiteRect& gap : gaps) {
        const int upper = gap.LeftIndex - objects.Size();
        const int lower = gap.RightIndex - objects.Size();
        if (upper >= 0 && lower >= 0)
            pairs.Add({upper, lower});
    }
}

// Finds pairs whose first rows touch, which have no gap between them.
void findTouchingPairs(const Kst::CArray<CSRect>& whiteRects, Kst::CArray<std::pair<int, int>>& pairs) {
    Kst::CArray<int> indices;
    for (int i = 0; i < whiteRects.Size(); i++)
        indices.Add(i);
    const auto getTop = [&](int index) { return whiteRects[index].Top; };
    indices.QuickSort([&](int a, int b) { return getTop(a) < getTop(b); });

    int nextRow = 0; // the first index that is not above the row after the present one
    for (const int upper : indices) {
        const CSRect& rect = whiteRects[upper];
        while (nextRow < indices.Size() && getTop(indices[nextRow]) <= rect.Top)
            nextRow++;
        for (int i = nextRow; i < indices.Size() && getTop(indices[i]) == rect.Top + 1; i++) {
            const CSRect& other = whiteRects[indices[i]];
            if (OverlapHorizontally(rect, other))
                pairs.Add({upper, indices[i]});
        }
    }
}

}

void FindWhiteRectsBelow(const Kst::CArray<CSRect>& objects, const Kst::CArray<CSRect>& whiteRects,
    Kst::CArray<std::pair<int, int>>& pairs) {
    findSeparatePairs(objects, whiteRects, pairs);
    findTouchingPairs(whiteRects, pairs);
}

}
