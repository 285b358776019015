/*
 * Rates from several sides how well a bar chart fits the things found on the page. The alignment
 * check compares bar edges with the base line, the substance checks look for outline, texture or
 * black pixels in the bars, and the others look for separators, base line strokes and dark zones
 * that support the chart or contradict it. The ratings are independent and change neither the
 * chart nor the extracted objects. Within them `*` gathers demands that must hold together, while
 * `|` joins alternatives or sets a lower limit. A check that does not apply to a chart answers
 * BestQuality, so that it costs nothing.
 */
#include "Finders/Charts/Bars/BarChartsExtractor.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <RleImageTools.h>
#include <WordFragment.h>

// How well a bar chart explains what is drawn in it: its bars are drawn and stand on the base line, and few separators and
// dark zones are left over.
namespace Folian {

namespace {

// For a vertical rectangle this is the middle in x, otherwise the middle in y. The division drops
// a half: an extent from 10 to 15 gives 12.
int getMiddleAcross(const CSRect& rect, bool isVertical) {
    const CShortInterval extent = GetExtentAcross(rect, isVertical);
    return (extent.Begin + extent.End) / 2;
}

// Reads a rectangle that is higher than wide by its columns: its rows would have to be read from the edge of the page
// on.
int countBlackPixels(const IExtractedObjects& objects, const CSRect& rect) {
    // The transposed image has x and y exchanged, and so has the rectangle passed to it. One from
    // (10, 100) to (30, 400) is read there from (100, 10) to (400, 30), in some 20 rows instead of
    // 300. Cutting to the page comes first, so both images are asked only about places on the
    // page.
    const CSRect inside = IntersectRects(rect, objects.GetPageRect());
    return inside.Height() > inside.Width()
        ? CountBlackPixelsInRect(*objects.GetTransposedImage(), {inside.Top, inside.Left, inside.Bottom, inside.Right})
        : CountBlackPixelsInRect(*objects.GetRunLengthImage(), inside);
}

// The objects need only touch the rectangle, so callers that want them inside it, or beside a bar,
// must test that themselves.
template <class T>
Kst::CArray<const T*> findObjects(const CRectangularObjectsContainer<T>& objects, const CSRect& rect) {
    Kst::CArray<const T*> found;
    objects.GetObjectsIntersectingRect(rect, found);
    return found;
}

const CBlackSeparators& getBlackSeparators(const IExtractedObjects& objects, bool isVertical) {
    return isVertical ? objects.GetVertBlackSeparators() : objects.GetHorzBlackSeparators();
}

}

CQuality CBarChartsExtractor::calculateBaseAlignmentQuality(const CBarChart& chart) const {
    // An irregular base gives no single line to compare the edges with.
    if (chart.IsBaseIrregular())
        return CQuality::BestQuality;
    const CBarsBase& base = chart.GetBase();
    const int play = ConvertPointsToPixels(1, resolution) + 1;
    // Keeps one misplaced edge from sinking the chart by itself. The limit is higher when an axis
    // of both pairs is known, so the same misplacement then costs less.
    const CQuality floor = chart.GetAxes().HasFirstPairAxis() && chart.GetAxes().HasSecondPairAxis() ? 972 : 896;
    // With a base at 1000 and a play of 5, edges from 995 to 1005 rate best, and the rating runs
    // out at 980 and 1020.
    const CFuzzyIntervalBase<int> atBase(
        base.BaseLine - 4 * play, base.BaseLine - play, base.BaseLine + play, base.BaseLine + 4 * play);
    const auto rateEdge = [&](const CSRect& rect) { return atBase.CalculateQuality(base.GetBaseEdge(rect)) | floor; };
    CQuality quality = CQuality::BestQuality;
    for (const CSRect& bar : chart.GetBars())
        quality = quality * rateEdge(bar);
    // Thick separators beside them may be further bars.
    const int minThickness = std::min(chart.GetBarWidth() / 2 + 1, textHeight);
    for (const CBlackSeparator* separator :
        findObjects(getBlackSeparators(*extractedObjects, base.IsVertical), chart.GetRect())) {
        // Separators that end at the base are passed over, and so are outlines, whose bars have
        // been rated already. What is left counts like a bar that misses the base.
        const CSRect& rect = separator->GetRect();
        if (GetSizeAcross(rect, base.IsVertical) >= minThickness && base.GetDistance(rect) >= play &&
            !isBarEdge(rect, chart))
            quality = quality * rateEdge(rect);
    }
    return quality;
}

// Whether the rectangle is a thin separator along a bar, and so a part of its outline.
bool CBarChartsExtractor::isBarEdge(const CSRect& rect, const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    // Something nearly as thick as a bar is rather a bar of its own. For bars 30 wide the limit is
    // 20.
    if (GetSizeAcross(rect, isVertical) > 2 * chart.GetBarWidth() / 3)
        return false;
    const int maxGap = ConvertPointsToPixels(1, resolution) + 1;
    return std::ranges::any_of(chart.GetBars(), [&](const CSRect& bar) {
        const int gap = isVertical ? CalculateHorzGap(rect, bar) : CalculateVertGap(rect, bar);
        // The overlap is measured against the separator's own length, not the bar's, so a short
        // piece of an outline is recognised too.
        return gap <= maxGap && GetCommonLengthAlong(rect, bar, isVertical) > GetSizeAlong(rect, isVertical) * 3 / 4;
    });
}

// Rates whether the bars are really drawn. Only bars without a frame, and not within the axes, are judged.
CQuality CBarChartsExtractor::calculateBarsSubstanceQuality(const CBarChart& chart) const {
    CQuality quality = CQuality::BestQuality;
    const CSRect barsRect = chart.GetBarsRect();
    // Where axes were found, the bars are judged only if they reach out of the axes' bounding
    // rectangle.
    if (chart.IsBaseIrregular() || chart.HasFrame() ||
        (chart.GetAxes().HasAnyAxis() &&
            (barsRect.IsEmpty() || chart.GetAxes().GetBoundingRect().IncludesRect(barsRect))))
        return quality;
    for (const CSRect& bar : chart.GetBars()) {
        quality = quality * calculateBarSubstanceQuality(bar, chart.GetBase().IsVertical);
        if (quality == CQuality::WorstQuality)
            return quality;
    }
    return quality;
}

// Is the bar a thick rule, outlined, textured or filled?
CQuality CBarChartsExtractor::calculateBarSubstanceQuality(const CSRect& bar, bool isVertical) const {
    const int play = textHeight / 4 + 1;
    // The outline may run just outside the bar, so the search is widened by the play.
    const CSRect around = InflatedRect(bar, play);
    // The second index is 0 for the upper or left side and 1 for the lower or right one.
    bool sides[2][2] = {}; // by the direction of the side: upper and lower, left and right
    for (const bool isSideVertical : {false, true}) {
        const int middle = getMiddleAcross(bar, isSideVertical);
        Kst::CArray<CSeparatorVariant> separators;
        CollectBarSeparators(*extractedObjects, around, isSideVertical, false, separators);
        for (const CSeparatorVariant& separator : separators) {
            const CSRect& rect = separator.GetRect();
            // A black separator along the bar that covers more than half of its thickness is the
            // bar itself, so no outline is needed. For a bar 20 thick it must share at least 12
            // pixels.
            if (separator.IsBlack() && isSideVertical == isVertical &&
                GetCommonLengthAcross(rect, bar, isVertical) > GetSizeAcross(bar, isVertical) / 2 + 1)
                return CQuality::BestQuality;
            if (isBarSide(bar, rect, isSideVertical))
                sides[isSideVertical][getMiddleAcross(rect, isSideVertical) >= middle] = true;
        }
    }

    // A short side may have been read as a word.
    const bool isEndVertical = !isVertical;
    const CShortInterval length = GetExtentAlong(bar, isVertical);
    const CShortInterval longLength = GetExtentAlong(around, isVertical);
    const int middle = getMiddleAcross(bar, isEndVertical);
    for (const int end : {0, 1}) {
        // The bands reach from the play outside an end to the play inside it, but not beyond the
        // middle, so that on a short bar one word cannot stand for both ends. A bar from 100 to
        // 400 with a play of 11 has the bands 89 to 111 and 389 to 411.
        const CShortInterval band = end == 0 ? CShortInterval(longLength.Begin, std::min(middle, length.Begin + play))
                                             : CShortInterval(std::max(middle, length.End - play), longLength.End);
        if (sides[isEndVertical][end] || band.IsEmpty())
            continue;
        Kst::CArray<CWordFragment*> words;
        CollectWords(*extractedObjects, ReplaceExtentAlong(around, isVertical, band.Begin, band.End), words);
        sides[isEndVertical][end] = std::ranges::any_of(words, [&](const CWordFragment* word) {
            const CShortInterval extent = GetExtentAlong(word->GetRect(), isVertical);
            // The word must lie wholly in the band and span over three quarters of the bar's
            // thickness, so a small label at the end does not pass for a side.
            return band.Begin <= extent.Begin && extent.End <= band.End &&
                GetCommonLengthAcross(word->GetRect(), around, isVertical) > GetSizeAcross(bar, isVertical) * 3 / 4;
        });
    }

    const int count = sides[0][0] + sides[0][1] + sides[1][0] + sides[1][1];
    // One side may be missing, for instance where the bar stands on its base.
    if (count >= 3)
        return CQuality::BestQuality;
    CQuality outline = count == 0 ? 0 : 512;
    if (count == 2)
        outline = outline | CQuality(256);
    // Here count is at most 2, so a facing pair has gained both raises, while two sides that share
    // a corner have gained only the first.
    if ((sides[0][0] && sides[0][1]) || (sides[1][0] && sides[1][1]))
        outline = outline | CQuality(256);
    // A bar need not be solid: black pixels on about a quarter of its area are enough. For an area
    // of 2000 the ramp ends at 501 pixels.
    const CQuality fill =
        RisingQuality(countBlackPixels(*extractedObjects, bar), {1, static_cast<int>(bar.Area() / 4) + 1});
    return (calculateTextureQuality(bar) | outline) | fill;
}

// Is a separator of this direction a side of the bar?
bool CBarChartsExtractor::isBarSide(const CSRect& bar, const CSRect& rect, bool isVertical) const {
    if (isDigitalPage && DoRectsOverlap(rect, bar))
        return true;
    const CShortInterval barExtent = GetExtentAcross(bar, isVertical);
    const CShortInterval extent = GetExtentAcross(rect, isVertical);
    // The separator lies over an edge of the bar, partly inside and partly outside.
    if (GetCommonLength(barExtent, extent) > 0 && (extent.Begin < barExtent.Begin || extent.End > barExtent.End))
        return true;
    // For a bar extent from 100 to 140 and a text height of 40 the play is 10, so a separator with
    // its middle at 109 is a side and one at 110 is not. Under 4 pixels of extent the play is 0
    // and only the test above can succeed.
    const int play = std::min(barExtent.Length() / 4, textHeight / 2);
    const int middle = getMiddleAcross(rect, isVertical);
    return std::abs(middle - barExtent.Begin) < play || std::abs(middle - barExtent.End) < play;
}

CQuality CBarChartsExtractor::calculateTextureQuality(const CSRect& rect) const {
    long long area = 0;
    for (const CTextureArea* texture : findObjects(extractedObjects->GetTextureAreas(), rect))
        area += IntersectRects(texture->GetRect(), rect).Area();
    // Half of the bar, or for a large bar a patch of eight squares of the text height, counts as
    // fully textured.
    const long long enough = std::min(rect.Area() / 2, 8LL * textHeight * textHeight);
    // The order of the tests also guards the division: if enough is 0, an area of at least 1 has
    // already been answered with BestQuality.
    const CQuality quality = area < 1 ? CQuality::WorstQuality
        : area >= enough              ? CQuality::BestQuality
                                      : CQuality(area, enough);
    // Missing texture alone does not speak strongly against a bar, so the rating keeps a lower
    // limit.
    return quality | CQuality(512);
}

CQuality CBarChartsExtractor::calculateStraySeparatorsQuality(const CBarChart& chart) const {
    // The edges of a box in perspective would otherwise be counted as strays.
    if (chart.GetFrame().Type == BCF_ThreeDimensional)
        return CQuality::BestQuality;
    const int barsCount = chart.GetBars().Size();
    // Besides having nothing to explain the separators, a chart without bars would turn the ramp
    // below round, as its end would be 1 and its start 2.
    if (barsCount == 0)
        return CQuality::WorstQuality;
    int count = 0;
    for (const CBlackSeparator* separator :
        findObjects(getBlackSeparators(*extractedObjects, chart.GetBase().IsVertical), chart.GetRect()))
        count += isStraySeparator(separator, chart);
    // Two strays are free. With 5 bars the ramp ends at 11, so a chart with more bars may leave
    // more separators unexplained.
    return FallingQuality(count, {2, 2 * barsCount + 1}) | CQuality(512);
}

// Whether the separator belongs to no bar, not to the frame and to no axis.
bool CBarChartsExtractor::isStraySeparator(const CSeparatorVariant& separator, const CBarChart& chart) const {
    const CSRect& rect = separator.GetRect();
    const bool isVertical = separator.IsVertical();
    // The lengths are summed over the bars, since one line may serve several. A line of 400 beside
    // stretches of 180 and 130 has 310, which reaches the 300 needed.
    int lengthAlongBars = 0;
    for (const CSRect& bar : chart.GetBars()) {
        if (isBarSide(bar, rect, isVertical))
            lengthAlongBars += GetCommonLengthAlong(bar, rect, isVertical);
    }
    if (lengthAlongBars >= GetSizeAlong(rect, isVertical) * 3 / 4 ||
        (chart.HasFrame() && chart.GetFrame().Box.HasSeparator(separator)))
        return false;
    const CShortInterval extent = GetExtentAcross(rect, isVertical);
    const CChartAxis* const axes = chart.GetAxes().Axes;
    // Entries 0 and 2 of the axes are compared with vertical separators, 1 and 3 with horizontal
    // ones. Only the position across the separator counts, so it may be longer than the axis.
    for (const int side : {isVertical ? 0 : 1, isVertical ? 2 : 3}) {
        const CShortInterval axisExtent = GetExtentAcross(axes[side].GetBoundingRect(), isVertical);
        if (axes[side].IsPresent() && axisExtent.Begin <= extent.Begin && extent.End <= axisExtent.End)
            return false;
    }
    return true;
}

// The base of horizontal bars without an axis must be drawn, unless the bars themselves are.
CQuality CBarChartsExtractor::calculateBaseLineCoverageQuality(const CBarChart& chart) const {
    if (!chart.IsHorizontal() || !chart.IsTextBuilt() || chart.GetAxes().HasFirstPairAxis() ||
        !hasFewOutlinedBars(chart))
        return CQuality::BestQuality;
    const int play = textHeight / 2 + 1;
    const int base = chart.GetBaseLine();
    // Horizontal bars stand on a vertical line, so directions in this method are given as vertical
    // throughout.
    const CSRect strip = IntersectRects(ReplaceExtentAcross(chart.GetRect(), true, base - play, base + play), areaRect);
    const CShortInterval bars = GetExtentAlong(chart.GetBarsRect(), true);
    if (bars.IsEmpty())
        return CQuality::BestQuality;

    Kst::CArray<CShortInterval> strokes;
    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*extractedObjects, strip, true, false, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (std::abs(separator.GetCenterX() - base) < play)
            strokes.Add(GetExtentAlong(separator.GetRect(), true));
    }
    for (const CRasterComponents* components :
        {&extractedObjects->GetRasterComponents(), &extractedObjects->GetExtraRasterComponents()}) {
        for (const CRasterComponent* component : findObjects(*components, strip)) {
            const CSRect& rect = component->GetRect();
            // Only upright, narrow components pass for a piece of the line: one 5 wide must be at
            // least 22 high.
            if (strip.IncludesRect(rect) && 4 * rect.Width() + 1 < rect.Height())
                strokes.Add(GetExtentAlong(rect, true));
        }
    }
    // Strokes beyond the bars must not make up for gaps beside them, and overlapping strokes must
    // count once. Hence they are clipped and merged before their lengths are added.
    ClipIntervals(bars, strokes);
    if (!strokes.IsEmpty())
        MergeIntervals(strokes, 0);
    const int length = bars.Length();
    // For bars that span 500 pixels, up to 200 without a stroke cost nothing, and from 400 on the
    // rating is at its worst.
    return FallingQuality(length - CalculateIntervalsLength(strokes), {2 * length / 5, 4 * length / 5});
}

bool CBarChartsExtractor::hasFewOutlinedBars(const CBarChart& chart) const {
    const int play = textHeight / 4 + 1;
    const auto count = std::ranges::count_if(chart.GetBars(), [&](const CSRect& bar) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectBarSeparators(*extractedObjects, bar, true, false, separators);
        return std::ranges::any_of(separators, [&](const CSeparatorVariant& separator) {
            const int middle = separator.GetCenterX();
            // A line at either end of the bar is enough. It must be about as high as the bar, so a
            // long axis that passes many bars does not make them outlined.
            return (std::abs(middle - bar.Left) < play || std::abs(middle - bar.Right) < play) &&
                std::abs(separator.GetHeight() - bar.Height()) < 2 * play &&
                2 * GetCommonLengthAlong(separator.GetRect(), bar, true) > bar.Height();
        });
    });
    // Exactly half still counts as few: 3 outlined bars of 6 do, 4 do not.
    return 2 * count <= chart.GetBars().Size();
}

// Lowers the quality for dark zones that are no bars, unless the whole chart stands on one.
CQuality CBarChartsExtractor::calculateInvertedZonesQuality(const CBarChart& chart) const {
    const CSRect& rect = chart.GetRect();
    const int point = ConvertPointsToPixels(1, resolution);
    const long long chartArea = rect.Area();
    const long long textArea = static_cast<long long>(textHeight) * textHeight;
    CQuality quality = CQuality::BestQuality;
    for (const CInvertedZone* zone : findObjects(extractedObjects->GetInvertedZones(), rect)) {
        const CSRect& zoneRect = zone->GetRect();
        // Shrunk by a point, so that a dotted line along the border of the zone does not count as
        // lying inside it.
        const CSRect inner = InflatedRect(zoneRect, -point);
        if (!findObjects(extractedObjects->GetHorzDottedSeparators(), inner).IsEmpty() ||
            !findObjects(extractedObjects->GetVertDottedSeparators(), inner).IsEmpty())
            continue;
        // Here the zone is the background of the chart. This answer also discards what earlier
        // zones have cost.
        if (InflatedRect(zoneRect, textHeight).IncludesRect(rect))
            return CQuality::BestQuality;
        const Kst::CPtr<Image::IRegion> region = zone->GetRegion();
        long long uncovered = region->GetArea();
        // Bars that overlap are subtracted twice, so the rest may fall below zero, which rates
        // like no rest.
        for (const CSRect& bar : chart.GetBars())
            uncovered -= region->GetPixelCountInRect(bar);
        const int good = static_cast<int>(std::min(chartArea / 64, 4 * textArea));
        // With a text height of 40, a chart of 800000 pixels and a zone of 10000, the ramp runs
        // from 6400 to 210000. The area of the zone is part of the end, so a single zone lowers
        // the rating only gradually.
        const int bad = static_cast<int>(zoneRect.Area() + std::min(chartArea / 4, 128 * textArea));
        quality = quality * FallingQuality(static_cast<int>(uncovered), {good, bad});
    }
    return quality | CQuality(512);
}

}
