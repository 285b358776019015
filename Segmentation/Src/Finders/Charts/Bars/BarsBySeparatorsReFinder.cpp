/*
 * Looks for outlined bars next to those a chart already has, taking width, direction and base from
 * the chart. Separators along the bars are collected around the chart and paired when they lie
 * about a bar's width apart. Pairs that stand off the base, cover a known bar or have no closing
 * line at the free end are dropped, and overlaps among the rest are settled last. The object's own
 * fields are const, so calls do not affect one another.
 */
#include "Finders/Charts/Bars/BarsBySeparatorsReFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// About 10 pixels at 300 dpi. It serves both as slack at the bounds and as the tolerance for a
// closing line.
const Kst::rational Play(5, 2); // points

// Answers what the separators of a chart must lie in: its frame, or the search rectangle between its axes.
CSRect getBounds(const CBarChart& chart, const CSRect& searchRect) {
    if (chart.HasFrame()) {
        Kst::Check(!chart.GetFrame().Box.Rect.IsEmpty());
        return chart.GetFrame().Box.Rect;
    }
    // The slots go left, top, right, bottom, as the edges taken from them show. Just the two axes
    // beside the row of bars cut the rectangle; the one the bars stand on does not, since their
    // outlines reach it.
    const CChartAxis* const axes = chart.GetAxes().Axes;
    CSRect bounds = searchRect;
    if (chart.IsHorizontal()) {
        if (axes[1].IsPresent())
            bounds.Top = axes[1].Rect.Bottom;
        if (axes[3].IsPresent())
            bounds.Bottom = axes[3].Rect.Top;
    } else {
        if (axes[0].IsPresent())
            bounds.Left = axes[0].Rect.Right;
        if (axes[2].IsPresent())
            bounds.Right = axes[2].Rect.Left;
    }
    return bounds;
}

// Removes one of two candidates that overlap: the one whose thickness differs more from that of the bars.
void removeOverlapping(Kst::CArray<CSRect>& candidates, bool isVertical, int barWidth) {
    SortBars(candidates, isVertical);
    Kst::CArray<bool> isRemoved;
    isRemoved.SetSize(candidates.Size());
    const auto getDeviation = [&](int i) { return std::abs(GetSizeAcross(candidates[i], isVertical) - barWidth); };
    // Overlap means sharing more than a fifth of the bar width: with a width of 40, 9 pixels do
    // and 8 do not. Of candidates 38 and 45 thick, the deviations are 2 and 5, so the second goes.
    // On a tie the earlier one goes.
    for (int i = 0; i < candidates.Size(); i++) {
        if (isRemoved[i])
            continue;
        for (int j = i + 1; j < candidates.Size(); j++) {
            if (!isRemoved[j] && 5 * GetCommonLengthAcross(candidates[i], candidates[j], isVertical) > barWidth)
                isRemoved[getDeviation(j) > getDeviation(i) ? j : i] = true;
        }
    }
    // Deleting from the back keeps the remaining indexes in step with isRemoved.
    for (int i = candidates.Size() - 1; i >= 0; i--) {
        if (isRemoved[i])
            candidates.DeleteAt(i);
    }
}

}

// The initialiser reads the parameter, which hides the field of the same name. It is dereferenced
// at once, so it must not be null.
CBarsBySeparatorsReFinder::CBarsBySeparatorsReFinder(const IExtractedObjects* objects, bool isDigitalPage)
    : objects(objects), isDigitalPage(isDigitalPage), resolution(objects->GetResolution()) {
}

// The result is cleared first, so it is empty whenever the answer is false. A chart with a regular
// base must already have a bar, or the check in pairSeparators fails.
bool CBarsBySeparatorsReFinder::FindBars(
    const CBarChart& chart, const CSRect& areaRect, Kst::CArray<CSRect>& bars) const {
    bars.DeleteAll();
    if (chart.IsBaseIrregular())
        return false;
    const bool isVertical = chart.GetBase().IsVertical;
    const int barWidth = chart.GetBarWidth();
    Kst::CArray<CSeparatorVariant> separators;
    collectSeparators(chart, areaRect, separators);
    Kst::CArray<CSRect> candidates;
    pairSeparators(chart, separators, candidates);
    const int maxDistance = ConvertPointsToPixels(2, resolution);
    // hasCap stands last because it collects separators anew for each candidate; the cheaper tests
    // spare it most of that work when they already decide.
    RemoveIf(candidates, [&](const CSRect& candidate) {
        return chart.GetBase().GetDistance(candidate) > maxDistance ||
            std::ranges::any_of(chart.GetBars(),
                [&](const CSRect& bar) { return 5 * GetCommonLengthAcross(candidate, bar, isVertical) > barWidth; }) ||
            !hasCap(candidate, chart);
    });
    // This has to follow the filter. Otherwise a pair without a closing line could push out a real
    // bar just by being closer to the expected width.
    removeOverlapping(candidates, isVertical, barWidth);
    SelectNonOverlappingBars(isVertical, candidates, chart.GetBars(), bars);
    return !bars.IsEmpty();
}

void CBarsBySeparatorsReFinder::collectSeparators(
    const CBarChart& chart, const CSRect& areaRect, Kst::CArray<CSeparatorVariant>& separators) const {
    const bool isVertical = chart.GetBase().IsVertical;
    const int barWidth = chart.GetBarWidth();
    // One bar width is added on both sides of the row, so that a bar just outside the known ones
    // can be found. The area still limits it.
    const CSRect searchRect =
        IntersectRects(InflatedRect(chart.GetRect(), isVertical ? barWidth : 0, isVertical ? 0 : barWidth), areaRect);
    CollectBarSeparators(*objects, searchRect, isVertical, true, separators);
    const CSRect bounds = getBounds(chart, searchRect);
    const int play = ConvertPointsToPixels(Play, resolution);
    RemoveIf(separators, [&](const CSeparatorVariant& separator) {
        const CSRect& rect = separator.GetRect();
        return bounds.Left > rect.Left + play || rect.Right - play > bounds.Right || bounds.Top > rect.Top ||
            rect.Bottom > bounds.Bottom;
    });
}

void CBarsBySeparatorsReFinder::pairSeparators(
    const CBarChart& chart, const Kst::CArray<CSeparatorVariant>& separators, Kst::CArray<CSRect>& candidates) const {
    const bool isVertical = chart.GetBase().IsVertical;
    Kst::Check(!chart.GetBars().IsEmpty());
    const auto [thinnest, thickest] = std::minmax_element(chart.GetBars().begin(), chart.GetBars().end(),
        [=](const CSRect& a, const CSRect& b) { return GetSizeAcross(a, isVertical) < GetSizeAcross(b, isVertical); });
    // With known bars 40 to 44 thick and a tolerance of 4, gaps from 36 to 47 are accepted. Pages
    // that are not digital get three and a half times the tolerance in points.
    const int tolerance =
        isDigitalPage ? ConvertPointsToPixels(1, resolution) : ConvertPointsToPixels(Kst::rational(7, 2), resolution);
    const int minGap = GetSizeAcross(*thinnest, isVertical) - tolerance;
    const int maxGap = GetSizeAcross(*thickest, isVertical) + tolerance; // exclusive

    Kst::CArray<CSeparatorVariant> sorted = separators;
    SortSeparators(sorted, isVertical);
    for (int i = 0; i < sorted.Size(); i++) {
        const CSRect& first = sorted[i].GetRect();
        const CShortInterval firstLength = GetExtentAlong(first, isVertical);
        for (int j = i + 1; j < sorted.Size(); j++) {
            const CSRect& second = sorted[j].GetRect();
            const int gap = isVertical ? CalculateHorzGap(first, second) : CalculateVertGap(first, second);
            // Relies on the sorting: later separators are taken to be farther away still. With a
            // width of 42 and a tolerance of 4 the search stops once the gap exceeds 58; smaller
            // misfits are merely skipped.
            if (gap - chart.GetBarWidth() > 4 * tolerance)
                break;
            if (gap < minGap || gap >= maxGap)
                continue;
            const CShortInterval secondLength = GetExtentAlong(second, isVertical);
            const CSRect bar = UniteRects(first, second);
            candidates.Add(chart.IsBaseAtStart()
                    ? ReplaceExtentAlong(bar, isVertical, std::min(firstLength.Begin, secondLength.Begin),
                          std::min(firstLength.End, secondLength.End))
                    : ReplaceExtentAlong(bar, isVertical, std::max(firstLength.Begin, secondLength.Begin),
                          std::max(firstLength.End, secondLength.End)));
        }
    }
}

bool CBarsBySeparatorsReFinder::hasCap(const CSRect& candidate, const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    const int barWidth = chart.GetBarWidth();
    const int play = ConvertPointsToPixels(Play, resolution);
    const CShortInterval length = GetExtentAlong(candidate, isVertical);
    Kst::CArray<CSeparatorVariant> caps;
    CollectBarSeparators(
        *objects, InflatedRect(candidate, ConvertPointsToPixels(1, resolution)), !isVertical, true, caps);
    return std::ranges::any_of(caps, [&](const CSeparatorVariant& cap) {
        const CSRect& rect = cap.GetRect();
        const CShortInterval capLength = GetExtentAlong(rect, isVertical);
        // Measures from the free end of the candidate to the edge of the line that faces the base.
        const int distance = chart.IsBaseAtStart() ? length.End - capLength.Begin : capLength.End - length.Begin;
        // For a width of 50 the line must share more than 40 pixels with the candidate. The upper
        // limit on its own length rejects lines that run on past the bar, as grid lines do.
        return 5 * GetCommonLengthAcross(rect, candidate, isVertical) > 4 * barWidth &&
            GetSizeAcross(rect, isVertical) - barWidth < play && std::abs(distance) < play;
    });
}

}
