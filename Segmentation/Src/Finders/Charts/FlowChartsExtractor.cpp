// How flow charts grow together from their elements. What may be an element stands in FlowChartCandidates.cpp.

#include "Finders/Charts/FlowChartsExtractor.h"

#include "Objects/Charts/FlowChart.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// Words up to this quality do not keep two charts apart in ShouldMergeCharts.
constexpr CQuality MaxMarkQuality = 384;

// Does the connector reach the box without running far into it?
bool endsAt(const CSRect& connector, const CSRect& box, int distance) {
    // The box must begin or end within twice the distance of one end of the connector. With a
    // distance of 10, a level line from 100 to 300 may reach a box that starts at 290, but not one
    // from 200 to 400 whose top and bottom are far from it.
    return DoRectsOverlap(InflatedRect(connector, distance), box) &&
        (connector.Left + 2 * distance >= box.Right || box.Left >= connector.Right - 2 * distance ||
            connector.Top + 2 * distance >= box.Bottom || box.Top >= connector.Bottom - 2 * distance);
}

}

// Gathers all candidates up front, and CreateHypotheses then uses them up. cleanUpCandidates has
// to come last, because it judges boxes by the zones collected just before.
CFlowChartsExtractor::CFlowChartsExtractor(
    const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight)
    : CSpecialChartsExtractor(area, pageObjects, lines, textHeight) {
    findBoxes();
    removeCrowdedBoxes();
    collectOutlinesAndZones();
    cleanUpCandidates();
}

CFlowChartsExtractor::~CFlowChartsExtractor() = default;

// Each round starts a chart from the first candidate left and lets it grow. Boxes come first, so
// an outline or a zone starts a chart of its own only if no earlier chart has taken it.
void CFlowChartsExtractor::CreateHypotheses() {
    const auto createCharts = [this](auto& candidates, const auto& addElement) {
        while (!candidates.IsEmpty()) {
            const Kst::CPtr<CFlowChart> chart = new CFlowChart;
            addElement(*chart, candidates.First());
            // Has to happen before completeChart, as the element overlaps its own chart and would
            // be absorbed a second time.
            candidates.DeleteAt(0);
            completeChart(*chart);
            charts.Add(chart);
        }
    };
    createCharts(boxes, [](CFlowChart& chart, const CSeparatorsBox& box) { chart.AddSeparatorsBoxElement(box); });
    createCharts(outlines, [](CFlowChart& chart, const CWordFragment* word) { chart.AddWordFragmentElement(word); });
    createCharts(zones, [](CFlowChart& chart, const CInvertedZone* zone) { chart.AddInvertedZoneElement(zone); });
}

// Every element added can enlarge the chart's rectangle and bring others within reach, so overlaps
// are exhausted before links are tried, and a new link starts it all again. This ends because each
// successful step takes a candidate away.
void CFlowChartsExtractor::completeChart(CFlowChart& chart) {
    do {
        while (absorbOverlapping(chart)) {}
    } while (addLinkedBoxes(chart));
}

bool CFlowChartsExtractor::absorbOverlapping(CFlowChart& chart) {
    bool isAnyAdded = false;
    const auto absorb = [&](auto& candidates, const auto& getRect, const auto& addElement) {
        // The predicate has a side effect: it adds the candidate to the chart as it reports it for
        // removal. The chart's rectangle is read afresh each time, so growth counts at once for
        // later candidates, and the caller's next round catches earlier ones.
        RemoveIf(candidates, [&](const auto& candidate) {
            if (!DoRectsOverlap(getRect(candidate), chart.GetRect()))
                return false;
            addElement(candidate);
            return isAnyAdded = true;
        });
    };
    const auto getObjectRect = [](const CRectangularArea* object) -> const CSRect& { return object->GetRect(); };
    absorb(
        boxes, [](const CSeparatorsBox& box) -> const CSRect& { return box.Rect; },
        [&](const CSeparatorsBox& box) { chart.AddSeparatorsBoxElement(box); });
    absorb(outlines, getObjectRect, [&](const CWordFragment* word) { chart.AddWordFragmentElement(word); });
    absorb(zones, getObjectRect, [&](const CInvertedZone* zone) { chart.AddInvertedZoneElement(zone); });
    return isAnyAdded;
}

// Here only boxes can join over a gap; outlines and zones have to overlap the chart in
// absorbOverlapping.
bool CFlowChartsExtractor::addLinkedBoxes(CFlowChart& chart) {
    const CSRect chartRect = chart.GetRect(); // the new ones do not link others yet
    const int count = boxes.Size();
    RemoveIf(boxes, [&](const CSeparatorsBox& box) {
        const bool isBoxLinked = isLinked(chartRect, box.Rect);
        if (isBoxLinked)
            chart.AddSeparatorsBoxElement(box);
        return isBoxLinked;
    });
    return boxes.Size() != count;
}

// Whether the box is close to the chart, or a line in the gap leads from the chart to the box.
bool CFlowChartsExtractor::isLinked(const CSRect& chart, const CSRect& box) const {
    // Boxes may stand twice as far away sideways as vertically and still count as close.
    const int width = textHeight;
    const int height = textHeight / 2;
    if (DoRectsOverlap(InflatedRect(chart, width, height), box))
        return true;
    CSRect gap = UniteRects(chart, box);
    // Cuts the box off the common rectangle but leaves the chart in it. With a text height of 20,
    // a chart from 0 to 100 and a box below from 200 to 300 give a gap from 0 to 200. For a box
    // placed diagonally the next step trims the other direction as well.
    if (chart.Top - (height - 1) >= box.Bottom || box.Top >= chart.Bottom + (height - 1)) {
        if (box.Bottom <= chart.Top)
            gap.Top = box.Bottom;
        else
            gap.Bottom = box.Top;
    }
    if (chart.Left - (width - 1) >= box.Right || box.Left >= chart.Right + (width - 1)) {
        if (box.Right <= chart.Left)
            gap.Left = box.Right;
        else
            gap.Right = box.Left;
    }
    return !gap.IsEmpty() && hasConnector(gap, chart, box);
}

// A connector must lie within the gap, touch the chart and end at the box, each with a little
// tolerance. Separators are accepted on position alone, while words must also have the shape of a
// stroke.
bool CFlowChartsExtractor::hasConnector(const CSRect& gap, const CSRect& chart, const CSRect& box) const {
    const int tolerance = textHeight / 3;
    const int distance = ConvertPointsToPixels(4, resolution);
    const CSRect gapReach = InflatedRect(gap, tolerance);
    const auto isConnector = [&](const CRectangularArea* object) {
        const CSRect& rect = object->GetRect();
        return gapReach.IncludesRect(rect) && DoRectsOverlap(InflatedRect(rect, tolerance), chart) &&
            endsAt(rect, box, distance);
    };
    // The gap to a far box can hold half of the page, but what leads to the box ends beside it.
    const CSRect boxSide = IntersectRects(gap, InflatedRect(box, distance));
    Kst::CArray<const CRectangularArea*> separators;
    CollectObjectsIntersectingRect(extractedObjects->GetHorzBlackSeparators(), boxSide, separators);
    CollectObjectsIntersectingRect(extractedObjects->GetVertBlackSeparators(), boxSide, separators);
    CollectObjectsIntersectingRect(extractedObjects->GetHorzDottedSeparators(), boxSide, separators);
    CollectObjectsIntersectingRect(extractedObjects->GetVertDottedSeparators(), boxSide, separators);
    if (std::ranges::any_of(separators, isConnector))
        return true;
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), boxSide, words);
    return std::ranges::any_of(
        words, [&](const CWordFragment* word) { return isConnector(word) && isConnectorShape(*word); });
}

// Whether the word looks like a stroke that joins boxes: it has little ink, and hardly more runs than it is long.
bool CFlowChartsExtractor::isConnectorShape(const CWordFragment& word) const {
    // The counterpart of isOutline: a closed ring has about two runs per row and column and fails
    // the last condition. A word of 100 by 60 may have up to 200 column runs and 120 row runs, but
    // must also keep to 150 or to 90 in one of them.
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    return info != nullptr && info->BlackPixels <= ConvertPointsToPixels(3, resolution) * (width + height) &&
        info->Holes <= 1 && info->ColumnRuns <= 2 * width && info->RowRuns <= 2 * height &&
        (info->ColumnRuns <= (3 * width + 1) / 2 || info->RowRuns <= (3 * height + 1) / 2);
}

// Measures against the single elements first, and leaves whatever is not close to one of them to
// the base class.
bool CFlowChartsExtractor::IsNearChart(const CChart& chart, const CSRect& rect) const {
    const CSRect reach = InflatedRect(rect, textHeight / 2);
    const Kst::CPointerArray<CFlowChartElement>& elements = Kst::ClassCast<const CFlowChart>(&chart).GetElements();
    return std::ranges::any_of(elements,
               [&reach](const CFlowChartElement* element) { return DoRectsOverlap(element->GetRect(), reach); }) ||
        CSpecialChartsExtractor::IsNearChart(chart, rect);
}

// Charts merge when they stand close together, or not far apart without text between them.
bool CFlowChartsExtractor::ShouldMergeCharts(const CChart& a, const CChart& b) const {
    const CSRect& rectA = a.GetRect();
    const CSRect& rectB = b.GetRect();
    // With a text height of 20, charts merge regardless of text up to about 80 pixels apart
    // sideways and 40 vertically; up to 160 the words between them decide.
    if (DoRectsOverlap(InflatedRect(rectA, 4 * textHeight, 2 * textHeight), rectB))
        return true;
    if (!DoRectsOverlap(InflatedRect(rectA, 8 * textHeight), rectB))
        return false;
    const CSRect whole = UniteRects(rectA, rectB);
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), whole, words);
    // A word counts when it lies within the common rectangle and wholly in neither chart, so one
    // that sticks out of a chart's edge prevents the merge too.
    return std::ranges::none_of(words, [&](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        return word->GetQuality() > MaxMarkQuality && whole.IncludesRect(rect) && !rectA.IncludesRect(rect) &&
            !rectB.IncludesRect(rect);
    });
}

// The outlines of the elements part texts, and so do the separators.
void CFlowChartsExtractor::GetTextBarriers(const CChart& chart, Kst::CArray<CSRect>& barriers) const {
    for (const CFlowChartElement* element : Kst::ClassCast<const CFlowChart>(&chart).GetElements()) {
        const CSRect& rect = element->GetRect();
        // The four strips are one pixel thick and lie just outside the element, so words inside it
        // do not meet them. An element from 10 to 50 gets its left strip from 9 to 10.
        barriers.Add({rect.Left - 1, rect.Top, rect.Left, rect.Bottom});
        barriers.Add({rect.Left, rect.Top - 1, rect.Right, rect.Top});
        barriers.Add({rect.Right, rect.Top, rect.Right + 1, rect.Bottom});
        barriers.Add({rect.Left, rect.Bottom, rect.Right, rect.Bottom + 1});
    }
    CSpecialChartsExtractor::GetTextBarriers(chart, barriers);
}

// Drops bad charts and those of a single box.
void CFlowChartsExtractor::FilterCharts(bool isBeforeTexts) {
    RemoveIf(charts, [](const Kst::CPtr<CChart>& chart) {
        const Kst::CPointerArray<CFlowChartElement>& elements = Kst::ClassCast<const CFlowChart>(chart).GetElements();
        // A lone element survives if it is the outline of a word, or if the chart has at least two
        // black separators. This runs ahead of the base class, which then filters just the charts
        // that are left.
        return chart->GetBlackSeparators().Size() <= 1 &&
            (elements.IsEmpty() || (elements.Size() == 1 && elements.First()->GetWordFragment() == nullptr));
    });
    CSpecialChartsExtractor::FilterCharts(isBeforeTexts);
}

}
