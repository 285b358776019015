#include "Finders/Tables/Hypotheses/HypothesisRectFitter.h"

#include <Histogram.h>
#include <RectTools.h>
#include <Region.h>
#include <TextExtents.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 921;

}

CHypothesisRectFitter::CHypothesisRectFitter(const Image::IRegion& area, const CWordFragments& words)
    : area(area), words(words), areaRect(area.GetBoundingRect()) {
}

CSRect CHypothesisRectFitter::TrimByCoverage(const CSRect& rect, const CSeparatorsConglomeratesSet& rules) {
    Kst::CArray<const CSeparatorsConglomerate*> horizontal;
    for (int i = 0; i < rules.GetHorizontalCount(); i++)
        horizontal.Add(&rules.GetHorizontal(i));
    Kst::CArray<const CSeparatorsConglomerate*> vertical;
    for (int i = 0; i < rules.GetVerticalCount(); i++)
        vertical.Add(&rules.GetVertical(i));
    return UniteRects(TrimByCoverage(rect, horizontal, false), TrimByCoverage(rect, vertical, true));
}

CSRect CHypothesisRectFitter::TrimByCoverage(
    const CSRect& rect, const Kst::CArray<const CSeparatorsConglomerate*>& rules, bool areVertical) {
    const CShortInterval extent = GetExtentAlong(rect, areVertical);
    Kst::CArray<int> coverage;
    coverage.SetSize(extent.Length() + 1);
    CSRect result;
    for (const CSeparatorsConglomerate* rule : rules) {
        const CSRect part = IntersectRects(rule->GetRect(), rect);
        if (part.IsEmpty())
            continue;
        result.UnionRect(part);
        coverage[GetExtentAlong(part, areVertical).Begin - extent.Begin]++;
        coverage[GetExtentAlong(part, areVertical).End - extent.Begin]--;
    }
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());
    const int threshold = coverage[FindMaxIndex(coverage.GetPtr(), 0, coverage.Size())] / 8 + 1;
    const int first = FindFirstNotLess(coverage.GetPtr(), 0, coverage.Size(), threshold);
    const int last = FindLastNotLess(coverage.GetPtr(), 0, coverage.Size(), threshold);
    if (first > last)
        return result;
    (areVertical ? result.Top : result.Left) = static_cast<short>(extent.Begin + first);
    (areVertical ? result.Bottom : result.Right) = static_cast<short>(extent.Begin + last + 1);
    return result;
}

bool CHypothesisRectFitter::isInArea(const CSRect& rect) const {
    return areaRect.IncludesRect(rect) && area.ContainsRect(rect);
}

CSRect CHypothesisRectFitter::Grow(const CSRect& rect, int distance) const {
    CSRect grown = InflatedRect(rect, distance);
    if (distance == 0 || isInArea(grown))
        return grown;
    grown = rect;
    grown.UnionRect(cutStrip(CSRect(grown.Left - distance, grown.Top, grown.Left, grown.Bottom), grown));
    grown.UnionRect(cutStrip(CSRect(grown.Left, grown.Top - distance, grown.Right, grown.Top), grown));
    grown.UnionRect(cutStrip(CSRect(grown.Right, grown.Top, grown.Right + distance, grown.Bottom), grown));
    grown.UnionRect(cutStrip(CSRect(grown.Left, grown.Bottom, grown.Right, grown.Bottom + distance), grown));
    return grown;
}

// What the area leaves of a strip beside the rectangle over its whole length. Empty: nothing.
CSRect CHypothesisRectFitter::cutStrip(const CSRect& strip, const CSRect& rect) const {
    if (strip.IsEmpty() || isInArea(strip))
        return strip;
    const bool isVertical = strip.Top == rect.Top && strip.Bottom == rect.Bottom;
    const bool isBefore = isVertical ? strip.Left < rect.Left : strip.Top < rect.Top;
    // From the rectangle outwards, as long as each row or column lies in the area.
    CSRect part = strip;
    const int thickness = isVertical ? strip.Width() : strip.Height();
    int count = 0;
    while (count < thickness) {
        const int offset = isBefore ? thickness - 1 - count : count;
        const CSRect line = isVertical ? CSRect(strip.Left + offset, strip.Top, strip.Left + offset + 1, strip.Bottom)
                                       : CSRect(strip.Left, strip.Top + offset, strip.Right, strip.Top + offset + 1);
        if (!isInArea(line))
            break;
        count++;
    }
    if (count == 0)
        return {};
    if (isVertical)
        (isBefore ? part.Left : part.Right) = static_cast<short>(isBefore ? strip.Right - count : strip.Left + count);
    else
        (isBefore ? part.Top : part.Bottom) = static_cast<short>(isBefore ? strip.Bottom - count : strip.Top + count);
    return part;
}

CSRect CHypothesisRectFitter::WidenByWords(const CSRect& rect, int distance) const {
    const CSRect outer = Grow(rect, distance);
    auto found = words.FindInRect<CWordFragment>(outer);
    CSRect widened = rect;
    bool hasWords = false;
    for (const CWordFragment* word : found) {
        const CSRect& wordRect = word->GetRect();
        if (rect.IncludesRect(wordRect))
            continue;
        hasWords = true;
        if (wordRect.Intersects(rect) && outer.IncludesRect(wordRect))
            widened.UnionRect(wordRect);
    }
    return hasWords ? widened : outer;
}

CSRect CHypothesisRectFitter::WidenByLines(const CSRect& rect, const CLineFragments& lines) {
    auto found = lines.FindInRect<CLineFragment>(rect);
    CSRect widened = rect;
    for (const CLineFragment* line : found) {
        const CSRect& lineRect = line->GetRect();
        if (rect.IncludesRect(lineRect) || 2 * IntersectRects(lineRect, rect).Area() < lineRect.Area() ||
            line->GetTextQuality() < MinLineQuality)
            continue;
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (word->GetQuality() != CQuality::WorstQuality)
                widened.UnionRect(word->GetRect());
        }
    }
    return widened;
}

}
