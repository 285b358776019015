#include "Finders/Tables/Structures/TableWhiteRectColumns.h"

#include <algorithm>
#include <Histogram.h>
#include <RectTools.h>
#include <WhiteRectsFinder.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 341;
constexpr int MinRectsCount = 3;

void collectColumnRects(const CTableColumnsSearch& search, Kst::CArray<CSRect>& rects) {
    auto lines = search.Lines.FindInRect<CLineFragment>(search.Rect);
    Kst::CArray<CSRect> lineRects;
    for (const CLineFragment* line : lines) {
        if (line->GetTextQuality() >= MinLineQuality)
            lineRects.Add(line->GetRect());
    }
    Kst::CArray<CIndexedWhiteRect> whiteRects;
    FindWhiteRects(lineRects, whiteRects);
    for (const CIndexedWhiteRect& whiteRect : whiteRects) {
        const int width = whiteRect.Rect.Width();
        if (width < 4 * search.MinGap / 3 || width > 10 * search.MinGap)
            continue;
        const CSRect rect = IntersectRects(whiteRect.Rect, search.Rect);
        if (!rect.IsEmpty())
            rects.Add(rect);
    }
}

Kst::CPtr<CSplitPoint> createSplitPoint(const Kst::CArray<CSRect>& rects, int from, int to) {
    Kst::CArray<CSplitPointPart> parts;
    int begin = from;
    int end = to;
    for (const CSRect& rect : rects) {
        const int center = (rect.Left + rect.Right) / 2;
        if (center < from || center >= to)
            continue;
        begin = std::min(end, std::max<int>(begin, rect.Left));
        end = std::max(begin, std::min<int>(end, rect.Right));
        parts.Add({rect, SPK_WhiteRect});
    }
    if (parts.Size() < MinRectsCount || begin >= end)
        return nullptr;
    for (CSplitPointPart& part : parts) {
        part.Rect.Left = static_cast<short>(begin);
        part.Rect.Right = static_cast<short>(end);
    }
    return new CSplitPoint(true, parts);
}

}

void FindWhiteRectColumns(const CTableColumnsSearch& search, CSplitPoints& splitPoints) {
    Kst::CArray<CSRect> rects;
    collectColumnRects(search, rects);
    if (rects.IsEmpty())
        return;
    Kst::CArray<int> counts;
    counts.SetSize(search.Rect.Width() + 1);
    for (const CSRect& rect : rects) {
        counts[rect.Left - search.Rect.Left]++;
        counts[rect.Right - search.Rect.Left]--;
    }
    const int* const values = counts.GetPtr();
    AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    counts.DeleteLast();
    const int minCount = std::max(MinRectsCount, values[FindMaxIndex(values, 0, counts.Size())] / 3);
    for (int from = 0;;) {
        from = FindFirstNotLess(values, from, counts.Size(), minCount);
        if (from == counts.Size())
            return;
        const int to = FindFirstNotGreater(values, from, counts.Size(), minCount - 1);
        const Kst::CPtr<CSplitPoint> splitPoint =
            createSplitPoint(rects, search.Rect.Left + from, search.Rect.Left + to);
        if (splitPoint != nullptr)
            splitPoints.Add(splitPoint);
        from = to;
        if (from == counts.Size())
            return;
    }
}

}
