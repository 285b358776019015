/*
 * Looks in an area for lines at which enough bar-like things end, and turns the bars along such a
 * line into chart candidates. Find counts where separators and raster components begin and end
 * along the bar direction, smooths the counts and takes their peaks as base lines. For each peak
 * groupBars gathers the bars and the rules on that line, sorted by SortBars, and splits them at
 * wide gaps. Peaks are worked on independently and candidates are only appended, so one chart may
 * yield several.
 */
#include "Finders/Charts/Bars/BarChartCandidates.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>

namespace Folian {

namespace {

// Two filled bars reach this number, as each adds 2, and so do the four long sides of two outlined
// bars.
constexpr int MinEndsCount = 4; // of separators that end at one line

// Takes one index from each run of counts that reach MinEndsCount. The counts 0, 4, 6, 5, 3, 4
// hold the runs 4, 6, 5 and 4, so the indexes 2 and 5 are added.
void findPeaks(const Kst::CArray<int>& histogram, Kst::CArray<int>& peaks) {
    const int* const values = histogram.GetPtr();
    const int size = histogram.Size();
    for (int from = 0; from < size;) {
        const int begin = FindFirstNotLess(values, from, size, MinEndsCount);
        if (begin == size)
            break;
        from = FindFirstNotGreater(values, begin, size, MinEndsCount - 1);
        peaks.Add(FindMaxIndex(values, begin, from));
    }
}

int getGapAcross(const CSRect& a, const CSRect& b, bool isVertical) {
    return isVertical ? CalculateHorzGap(a, b) : CalculateVertGap(a, b);
}

}

CBarChartCandidatesFinder::CBarChartCandidatesFinder(
    const IExtractedObjects* objects, const Image::IRegion* area, int textHeight, bool isDigitalPage)
    : objects(objects),
      area(area),
      areaRect(area->GetBoundingRect()),
      textHeight(textHeight),
      isDigitalPage(isDigitalPage),
      resolution(objects->GetResolution()) {
}

void CBarChartCandidatesFinder::Find(bool isVertical, Kst::CArray<CBarChartCandidate>& candidates) const {
    const CShortInterval length = GetExtentAlong(areaRect, isVertical);
    Kst::CArray<int> starts;
    Kst::CArray<int> ends;
    // One slot more than the length, since an extent may end on the last position of the area.
    starts.SetSize(length.Length() + 1);
    ends.SetSize(length.Length() + 1);
    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*objects, areaRect, isVertical, false, separators);
    for (const CSeparatorVariant& separator : separators) {
        // This test also keeps the indexes below within the histograms.
        if (!areaRect.IncludesRect(separator.GetRect()))
            continue;
        const CShortInterval extent = GetExtentAlong(separator.GetRect(), isVertical);
        starts[extent.Begin - length.Begin]++;
        ends[extent.End - length.Begin]++;
    }
    // A filled bar has two sides, which no separator shows.
    for (const CRasterComponents* components :
        {&objects->GetRasterComponents(), &objects->GetExtraRasterComponents()}) {
        auto found = components->FindInRect(areaRect);
        for (const CRasterComponent* component : found) {
            const CSRect& rect = component->GetRect();
            if (!areaRect.IncludesRect(rect) || std::min(rect.Width(), rect.Height()) < textHeight)
                continue;
            const CShortInterval extent = GetExtentAlong(rect, isVertical);
            starts[extent.Begin - length.Begin] += 2;
            ends[extent.End - length.Begin] += 2;
        }
    }

    const int point = ConvertPointsToPixels(1, resolution);
    // The sliding sum adds up ends that miss each other by a few pixels. With 4 pixels to a point
    // the radius is 2 on a digital page and 5 on any other.
    const int radius = isDigitalPage ? std::max(1, point / 2) : point + 1;
    for (const bool isBaseAtStart : {true, false}) {
        Kst::CArray<int>& histogram = isBaseAtStart ? starts : ends;
        SmoothBySlidingSum(histogram, radius);
        Kst::CArray<int> peaks;
        findPeaks(histogram, peaks);
        // A peak is an index counted from the start of the area, so length.Begin is added to get
        // back to page coordinates.
        for (const int peak : peaks)
            groupBars({isVertical, isBaseAtStart, peak + length.Begin}, candidates);
    }
}

CSRect CBarChartCandidatesFinder::getBaseStrip(const CBarsBase& base, int margin) const {
    const CShortInterval length = GetExtentAlong(areaRect, base.IsVertical);
    return ReplaceExtentAlong(areaRect, base.IsVertical, std::max<int>(length.Begin, base.BaseLine - margin),
        std::min<int>(length.End, base.BaseLine + margin));
}

// Collects rules that lie on the base line, such as an axis.
void CBarChartCandidatesFinder::collectBaseLines(const CBarsBase& base, Kst::CArray<CSRect>& lines) const {
    const int margin = std::min(ConvertPointsToPixels(2, resolution), textHeight / 8) + 1;
    Kst::CArray<CSeparatorVariant> separators;
    // The rules run across the bars, hence the negated direction.
    CollectSeparatorVariants(*objects, getBaseStrip(base, margin), !base.IsVertical, {SK_Black}, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (areaRect.IncludesRect(separator.GetRect()))
            lines.Add(separator.GetRect());
    }
    SortBars(lines, base.IsVertical);
}

void CBarChartCandidatesFinder::collectBars(const CBarsBase& base, Kst::CArray<CSRect>& bars) const {
    const int margin = std::min(ConvertPointsToPixels(2, resolution), textHeight / 4) + 1;
    const auto standsOnBase = [&](const CSRect& rect) {
        return areaRect.IncludesRect(rect) && base.GetDistance(rect) < margin;
    };
    // The largest of the three limits holds, so a thick bar is still accepted in a small area,
    // while in a large one up to a third of its size across is allowed.
    const int maxThickness = std::max({8 * textHeight, resolution, GetSizeAcross(areaRect, base.IsVertical) / 3});
    const CSRect strip = getBaseStrip(base, margin);
    for (const CRasterComponents* components :
        {&objects->GetRasterComponents(), &objects->GetExtraRasterComponents()}) {
        auto found = components->FindInRect(strip);
        for (const CRasterComponent* component : found) {
            if (GetSizeAcross(component->GetRect(), base.IsVertical) < maxThickness &&
                standsOnBase(component->GetRect()))
                bars.Add(component->GetRect());
        }
    }
    // The sides of an outlined bar are taken singly, so one such bar may add two entries.
    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*objects, areaRect, base.IsVertical, false, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (standsOnBase(separator.GetRect()))
            bars.Add(separator.GetRect());
    }
    // groupBars walks the list once and relies on this order.
    SortBars(bars, base.IsVertical);
}

// Walks along the base line and makes a candidate of the bars that stand together. What stands apart by three quarters
// of an inch belongs to another chart.
void CBarChartCandidatesFinder::groupBars(const CBarsBase& base, Kst::CArray<CBarChartCandidate>& candidates) const {
    Kst::CArray<CSRect> bars;
    collectBars(base, bars);
    if (bars.Size() < 2)
        return;
    Kst::CArray<CSRect> lines;
    collectBaseLines(base, lines);

    const int minGap = resolution * 3 / 4;
    int nextLine = 0;
    CSRect group = bars[0];
    // Starts at 0 because the loop below meets bars[0] again and counts it there.
    int count = 0;
    const auto takeLines = [&] {
        while (nextLine < lines.Size() && getGapAcross(lines[nextLine], group, base.IsVertical) < minGap)
            group.UnionRect(lines[nextLine++]);
    };
    const auto isChartLike = [&] { return count > 1 && GetSizeAlong(group, base.IsVertical) > 4 * textHeight; };
    const auto closeGroup = [&] {
        // The earlier tests use only the bounding rectangle of the area. The region itself may
        // leave parts of it out, so it decides here.
        if (isChartLike() && area->ContainsRect(group))
            candidates.Add({group, base});
    };
    for (const CSRect& bar : bars) {
        // Lines are taken before the gap is measured: an axis that runs on past the group widens
        // it, so bars that stand further apart than minGap stay together when a rule spans the
        // space between them.
        takeLines();
        if (getGapAcross(bar, group, base.IsVertical) >= minGap) {
            closeGroup();
            group = bar;
            count = 0;
        }
        group.UnionRect(bar);
        count++;
    }
    // The last bar may have brought more lines within reach. A group that is not chart-like is
    // dropped by closeGroup, so it needs none.
    if (isChartLike())
        takeLines();
    closeGroup();
}

}
