/*
 * Rates a bar chart hypothesis by multiplying many separate factors, so that each weak feature
 * lowers the result on top of the others. CalculateChartQuality is the entry: it starts from the
 * general rating of special charts and calls the factor methods in turn. They only read the chart,
 * the page resolution, the text height and the extracted objects. Lengths are measured along or
 * across the bars, so that one formula serves both orientations. The chart must already have its
 * bars, bar width and rectangle, since some factors check for bars and fail without them.
 */
#include "Finders/Charts/Bars/BarChartsExtractor.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

// How well a hypothesis keeps to the shape of a bar chart. What its text and its drawing tell is rated in
// BarChartTextQuality.cpp and BarChartDrawingQuality.cpp.
namespace Folian {

namespace {

// How far an inner rectangle stays away from the sides of an outer one, seen from the bars.
struct CGaps {
    int ValueEnd; // where the bars grow to
    int Base;
    int Across1;
    int Across2;

    // Negative distances become 0, so an inner rectangle that sticks out has no gap there. The
    // begin of the outer extent counts as the base side until the swap. With an outer length of 0
    // to 100 and an inner one of 10 to 70, Base is 10 and ValueEnd 30; with the base at the end
    // they change places.
    CGaps(const CSRect& inner, const CSRect& outer, const CBarsBase& base) {
        const CShortInterval innerLength = GetExtentAlong(inner, base.IsVertical);
        const CShortInterval outerLength = GetExtentAlong(outer, base.IsVertical);
        const CShortInterval innerAcross = GetExtentAcross(inner, base.IsVertical);
        const CShortInterval outerAcross = GetExtentAcross(outer, base.IsVertical);
        Base = std::max(0, innerLength.Begin - outerLength.Begin);
        ValueEnd = std::max(0, outerLength.End - innerLength.End);
        if (!base.IsBaseAtStart)
            std::swap(Base, ValueEnd);
        Across1 = std::max(0, innerAcross.Begin - outerAcross.Begin);
        Across2 = std::max(0, outerAcross.End - innerAcross.End);
    }
};

}

CQuality CBarChartsExtractor::CalculateChartQuality(const CChart& baseChart) const {
    // The type must be checked before the static cast below, which does not check it itself.
    Kst::Check(baseChart.GetType() == CT_Bar);
    const CBarChart& chart = static_cast<const CBarChart&>(baseChart);
    const int point = ConvertPointsToPixels(1, resolution);
    CQuality quality = CSpecialChartsExtractor::CalculateChartQuality(chart);
    quality = quality * calculateMarginsQuality(chart);
    quality = quality * calculateBarThicknessQuality(chart);
    quality = quality * calculateAxesDistanceQuality(chart);
    quality = quality * calculateUnexplainedTextQuality(chart);
    quality = quality * calculateTextInBarsQuality(chart);
    quality = quality * calculateTextBetweenBarsQuality(chart);
    quality = quality * calculateBaseAlignmentQuality(chart);
    // Three bars reach the top of the ramp, while a single one lies three fifths of the way up, so
    // few bars weaken a hypothesis without ruling it out.
    quality = quality * RisingQuality(chart.GetBars().Size(), {-2, 3});
    quality = quality * calculateBarsSubstanceQuality(chart);
    // Bars about a point wide are taken for lines. The upper end grows with the text height, so
    // larger print asks for wider bars.
    quality = quality * RisingQuality(chart.GetBarWidth(), {point, 2 * point + 1 + textHeight / 8});
    quality = quality * calculateStraySeparatorsQuality(chart);
    quality = quality * calculateInvertedZonesQuality(chart);
    quality = quality * calculateBaseLineCoverageQuality(chart);
    quality = quality * calculateBarLengthsQuality(chart);
    quality = quality * calculateCategoryCoverageQuality(chart);
    return quality * calculateEnclosingObjectsQuality(chart);
}

// Rates the size of the chart: it must be large enough for its bars, and have no wide margins around them.
CQuality CBarChartsExtractor::calculateMarginsQuality(const CBarChart& chart) const {
    const CBarsBase& base = chart.GetBase();
    const int width = chart.GetBarWidth();
    const CSRect& rect = chart.GetRect();
    const CSRect barsRect = chart.GetBarsRect();
    // Along the bars the chart needs three bar widths for the full rating. Across them the limits
    // come from the resolution, so they stay the same size on paper.
    const CQuality size = RisingQuality(GetSizeAlong(rect, base.IsVertical), {2 * width, 3 * width}) *
        RisingQuality(GetSizeAcross(rect, base.IsVertical), {resolution / 2, resolution + width / 2});

    // Both limits count in text heights: with a text height of 20, the pair 20 and 40 means that a
    // gap of 400 pixels is still good and one of 800 is bad.
    const auto rateGap = [this](int gap, int good, int bad) {
        return FallingQuality(gap, {good * textHeight, bad * textHeight});
    };
    CQuality margins = CQuality::BestQuality;
    const CGaps gaps(barsRect, rect, base);
    // Without a frame or a value axis nothing accounts for space around the bars, so the distance
    // to the chart's own sides is rated. Across the bars the larger of the two gaps decides.
    if (!chart.HasFrame() && !chart.HasValueAxis()) {
        margins = margins * rateGap(gaps.ValueEnd, 20, 40);
        margins = margins * rateGap(std::max(gaps.Across1, gaps.Across2), 20, 40);
    }
    // Horizontal bars are left out because their names may stand at the base; the width of these
    // is rated by calculateLabelsWidthQuality.
    if (base.IsVertical)
        margins = margins * rateGap(gaps.Base, 20, 40);
    if (chart.HasFrame()) {
        const CSRect& frame = chart.GetFrame().Box.Rect;
        if (!chart.HasValueAxis())
            margins = margins * rateGap(CGaps(barsRect, frame, base).ValueEnd, 20, 40);
        // Frame and axes are united first, so axis labels outside the frame count as chart and not
        // as margin.
        const CGaps outerGaps(UniteRects(frame, chart.GetAxes().GetBoundingRect()), rect, base);
        margins = margins * rateGap(outerGaps.ValueEnd, 10, 25) * rateGap(outerGaps.Base, 20, 40);
        margins = margins * rateGap(outerGaps.Across1, 16, 30) * rateGap(outerGaps.Across2, 16, 30);
    }
    return size * (margins * calculateLabelsWidthQuality(chart));
}

// The names of horizontal bars are not much wider than the bars.
CQuality CBarChartsExtractor::calculateLabelsWidthQuality(const CBarChart& chart) const {
    const CChartAxis* const axes = chart.GetAxes().Axes;
    if (!chart.IsHorizontal() || !axes[chart.IsBaseAtStart() ? 0 : 2].IsPresent())
        return CQuality::BestQuality;
    const CSRect& labelsRect = axes[axes[0].IsPresent() ? 0 : 2].Labels.Rect;
    int plotWidth = 0;
    if (chart.HasFrame()) {
        plotWidth = chart.GetFrame().Box.Rect.Width();
    } else {
        for (const CSRect& bar : chart.GetBars())
            plotWidth = std::max(plotWidth, bar.Width());
    }
    // The plot width is a divisor below, so it must be at least 1.
    Kst::Check(!labelsRect.IsEmpty() && plotWidth >= 1);
    // The ratio is kept as a fraction: beside a plot 100 pixels wide, labels of 350 still get the
    // full rating and labels of 600 the lowest.
    return FallingQuality(Kst::rational(labelsRect.Width(), plotWidth), {Kst::rational(7, 2), Kst::rational(6)});
}

// The thinnest bar is held against the upper limit and the thickest against the lower one, so a
// single odd bar does not spoil the chart. With a point of 4 pixels, the thickest bar is rated
// between 2 and 6 pixels.
CQuality CBarChartsExtractor::calculateBarThicknessQuality(const CBarChart& chart) const {
    if (chart.GetBars().IsEmpty())
        return CQuality::BestQuality;
    const int point = ConvertPointsToPixels(1, resolution);
    int min = INT_MAX;
    int max = 0;
    for (const CSRect& bar : chart.GetBars()) {
        const int thickness = GetSizeAcross(bar, chart.GetBase().IsVertical);
        min = std::min(min, thickness);
        max = std::max(max, thickness);
    }
    return FallingQuality(min, {10 * textHeight, 18 * textHeight}) * RisingQuality(max, {point / 2, 3 * point / 2});
}

// Rates how far the left and right axes stand from the chart's own sides. With a text height of
// 20, a distance of 360 pixels costs nothing and 1000 is the worst. Vertical bars keep the full
// rating.
CQuality CBarChartsExtractor::calculateAxesDistanceQuality(const CBarChart& chart) const {
    CQuality quality = CQuality::BestQuality;
    if (!chart.IsHorizontal())
        return quality;
    const CQualityRange<long long> range{18 * textHeight, 50 * textHeight};
    const CChartAxis* const axes = chart.GetAxes().Axes;
    if (axes[0].IsPresent())
        quality = quality * FallingQuality(axes[0].GetBoundingRect().Left - chart.GetRect().Left, range);
    if (axes[2].IsPresent())
        quality = quality * FallingQuality(chart.GetRect().Right - axes[2].GetBoundingRect().Right, range);
    return quality;
}

// Rates how much the bars differ in length: many bars of one length are a bar code. On a scan no two are exactly equal.
CQuality CBarChartsExtractor::calculateBarLengthsQuality(const CBarChart& chart) const {
    Kst::Check(!chart.GetBars().IsEmpty());
    int min = INT_MAX;
    int max = 0;
    for (const CSRect& bar : chart.GetBars()) {
        const int length = GetSizeAlong(bar, chart.GetBase().IsVertical);
        min = std::min(min, length);
        max = std::max(max, length);
    }
    // A digital page has exact coordinates, so half a point of difference is enough there; a scan
    // needs two points, and one point or less counts as equal.
    const CQualityRange<long long> range = isDigitalPage
        ? CQualityRange<long long>{0, ConvertPointsToPixels(Kst::rational(1, 2), resolution)}
        : CQualityRange<long long>{ConvertPointsToPixels(1, resolution), ConvertPointsToPixels(2, resolution)};
    // Few bars make up for equal lengths: one bar alone gets the full rating, while from eight on
    // the difference in length decides alone.
    return RisingQuality(max - min, range) | FallingQuality(chart.GetBars().Size(), {1, 8});
}

// Rates how much of the chart the bars fill across them; a quarter is enough.
CQuality CBarChartsExtractor::calculateCategoryCoverageQuality(const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    Kst::Check(!chart.GetBars().IsEmpty());
    const CShortInterval whole = GetExtentAcross(chart.GetRect(), isVertical);
    Kst::CArray<CShortInterval> covered;
    for (const CSRect& bar : chart.GetBars())
        covered.Add(GetExtentAcross(bar, isVertical));
    int length = 0;
    if (!whole.IsEmpty()) {
        // Parts outside the chart are cut off, and overlapping bars are merged so that no stretch
        // is counted twice.
        ClipIntervals(whole, covered);
        if (!covered.IsEmpty())
            MergeIntervals(covered, 0);
        length = CalculateIntervalsLength(covered);
    }
    // For a chart 400 pixels across the ramp ends at 101. The added 1 keeps it from having no
    // length on a tiny chart.
    return RisingQuality(length, {0, (whole.Length() + 1) / 4 + 1});
}

// Rates how much of the chart is taken up by enclosing objects; half of its area gives the worst
// rating. Objects that overlap each other are counted separately. The sum is cut to maxArea before
// it is narrowed to int.
CQuality CBarChartsExtractor::calculateEnclosingObjectsQuality(const CBarChart& chart) const {
    const CSRect& rect = chart.GetRect();
    auto found = extractedObjects->GetEnclosingObjects().FindInRect(rect);
    long long area = 0;
    for (const CRectangularObject* object : found)
        area += IntersectRects(object->GetRect(), rect).Area();
    const int maxArea = static_cast<int>(rect.Area() / 2) + 1;
    return FallingQuality(static_cast<int>(std::min<long long>(area, maxArea)), {0, maxArea});
}

}
