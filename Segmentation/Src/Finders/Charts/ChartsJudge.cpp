/*
 * Decides which of two charts is to be kept when they compete for the same place. Charts of one
 * type are compared by quality alone. For each mixed pair one method compares in a fixed
 * direction, flow before graphic before bar, and IsFirstPreferred turns the question round for the
 * opposite order. These methods first look at structure, such as the area of the bars, separators
 * or enclosed labels, and fall back on the qualities when that settles nothing. The judge keeps a
 * reference to the extracted objects, so the page objects must outlive it.
 */
#include "Finders/Charts/ChartsJudge.h"

#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Charts/GraphicChart.h"
#include <algorithm>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <TextExtents.h>

namespace Folian {

namespace {

constexpr CQuality SureEvidence = 819;
constexpr CQuality InnerElementFactor = 896;

// Whether both rectangles are nearly the same.
bool isMutualOverlap(const CSRect& a, const CSRect& b) {
    const long long common = IntersectRects(a, b).Area();
    // The common part must exceed 80 percent of both. A box of 100 by 100 inside one of 100 by 130
    // shares 10000 with it, less than the 10400 needed, so they differ.
    return 10 * common > 8 * a.Area() && 10 * common > 8 * b.Area();
}

CQuality getRise(long long value, long long low, long long high) {
    return RisingQuality(value, {low, high});
}

int getBarLength(const CBarChart& chart, const CSRect& bar) {
    // The size along a standing bar is its height, hence the negation.
    return GetSizeAlong(bar, !chart.IsHorizontal());
}

int getBarLengthSpread(const CBarChart& chart) {
    // Callers must have ruled out a chart without bars; there would be no first one to start from.
    Kst::Check(!chart.GetBars().IsEmpty());
    int shortest = getBarLength(chart, chart.GetBars().First());
    int longest = shortest;
    for (const CSRect& bar : chart.GetBars()) {
        shortest = std::min(shortest, getBarLength(chart, bar));
        longest = std::max(longest, getBarLength(chart, bar));
    }
    return longest - shortest;
}

long long getBarsArea(const CBarChart& chart) {
    long long area = 0;
    for (const CSRect& bar : chart.GetBars())
        area += bar.Area();
    return area;
}

// Answers the quality of the other chart, lowered for each element of the flow chart that lies in it.
CQuality discountByInnerElements(const CFlowChart& flow, const CChart& other) {
    CQuality factor = CQuality::BestQuality;
    for (const CFlowChartElement* element : flow.GetElements()) {
        if (other.GetRect().IncludesRect(element->GetRect()))
            factor = factor * InnerElementFactor;
    }
    return other.GetQuality() * factor;
}

}

CChartsJudge::CChartsJudge(const Scrivo::IPageObjects& pageObjects, int textHeight)
    : extractedObjects(*pageObjects.GetExtractedObjects()),
      resolution(extractedObjects.GetResolution()),
      textHeight(textHeight) {
}

bool CChartsJudge::IsFirstPreferred(const CChart& a, const CChart& b) const {
    // At equal quality neither chart is preferred, whichever comes first.
    if (a.GetType() == b.GetType())
        return a.GetQuality() > b.GetQuality();
    const auto getFlow = [](const CChart& chart) -> const CFlowChart& {
        return Kst::ClassCast<const CFlowChart>(&chart);
    };
    const auto getGraphic = [](const CChart& chart) -> const CGraphicChart& {
        return Kst::ClassCast<const CGraphicChart>(&chart);
    };
    const auto getBar = [](const CChart& chart) -> const CBarChart& { return Kst::ClassCast<const CBarChart>(&chart); };
    if (a.GetType() == CT_Flow)
        return b.GetType() == CT_Graphic ? isFlowPreferredToGraphic(getFlow(a), getGraphic(b))
                                         : isFlowPreferredToBar(getFlow(a), getBar(b));
    if (a.GetType() == CT_Graphic && b.GetType() != CT_Flow)
        return isGraphicPreferredToBar(getGraphic(a), getBar(b));
    // The swapped call ends in one of the branches above, so this goes only one level deep.
    // Because of the negation a tie falls to the same chart in both orders: flow has to be
    // strictly better than graphic or bar, and graphic strictly better than bar.
    return !IsFirstPreferred(b, a);
}

template <class TWords> CSRect CChartsJudge::getGraphicWordsRect(const TWords& words) const {
    CSRect rect;
    for (const CWordFragment* word : words) {
        if (IsGraphicWordFragment(*word, textHeight))
            rect.UnionRect(word->GetRect());
    }
    return rect;
}

bool CChartsJudge::isFlowPreferredToGraphic(const CFlowChart& flow, const CGraphicChart& graphic) const {
    // One box with text whose line art spans more than a third of its size is enough to decide for
    // the graphic chart, whatever the qualities are.
    for (const CFlowChartElement* element : flow.GetElements()) {
        if (element->HasSeparatorsBox() && element->HasText() &&
            getGraphicWordsRect(element->GetWordFragments()).Area() > element->GetSize() / 3)
            return false;
    }
    return flow.GetQuality() > discountByInnerElements(flow, graphic);
}

bool CChartsJudge::isGraphicPreferredToBar(const CGraphicChart& graphic, const CBarChart& bar) const {
    // Evidence for bars is asked first and wins if both kinds are found.
    if (hasBarEvidence(graphic, bar))
        return false;
    if (hasGraphicEvidence(graphic, bar))
        return true;
    const long long barArea = bar.GetRect().Area();
    const long long graphicArea = graphic.GetRect().Area();
    // A difference in size of more than two and a half times decides before quality does: a bar
    // chart of 10000 loses to a graphic chart of more than 25000.
    if (5 * barArea / 2 < graphicArea)
        return true;
    if (5 * graphicArea / 2 < barArea)
        return false;
    // The number of bars strengthens the bar chart. The bonus grows between 3 and 6 bars and is at
    // most half of the full quality.
    const CQuality bonus = RisingQuality(bar.GetBars().Size(), {3, 6}).GetValue() / 2;
    return graphic.GetQuality() > (bar.GetQuality() | bonus);
}

// Whether there are bars that fill more than the line art, of different lengths or in colour.
bool CChartsJudge::hasBarEvidence(const CGraphicChart& graphic, const CBarChart& bar) const {
    const long long graphicArea = getGraphicWordsRect(graphic.GetWordFragments()).Area();
    // The bars have to fill several times the area of the line art: if that is 1000, the quality
    // rises between 3000 and 4000.
    const CQuality areaQuality = getRise(getBarsArea(bar), 3 * graphicArea, 4 * graphicArea);
    if (hasColoredBars(bar))
        return areaQuality > SureEvidence;
    // Without colour the bars must differ in length as well. At a text height of 20 the quality
    // rises between a spread of 5 and one of 10.
    return areaQuality * RisingQuality(getBarLengthSpread(bar), {textHeight / 4, textHeight / 2}) > SureEvidence;
}

bool CChartsJudge::hasColoredBars(const CBarChart& bar) const {
    // This is true for a chart without bars, so hasBarEvidence returns before it asks for the
    // spread of their lengths, which needs at least one.
    return std::ranges::all_of(bar.GetBars(), [this](const CSRect& rect) {
        Kst::CArray<const CColoredObject*> objects;
        CollectObjectsIntersectingRect(extractedObjects.GetColoredObjects(), rect, objects);
        return std::ranges::any_of(objects, [&rect](const CColoredObject* object) {
            // White objects do not count. The overlap is compared with the larger of both areas,
            // so a coloured background that reaches far beyond the bar is not mistaken for its
            // filling.
            return object->GetColor() != 0xFFFFFF &&
                IntersectRects(object->GetRect(), rect).Area() >
                3 * std::max(object->GetRect().Area(), rect.Area()) / 4;
        });
    });
}

bool CChartsJudge::hasGraphicEvidence(const CGraphicChart& graphic, const CBarChart& bar) const {
    const int count = bar.GetBars().Size();
    // Both the spread of the lengths and the share of capped bars below need at least one bar.
    if (count == 0)
        return true;
    const CSRect wordsRect = getGraphicWordsRect(graphic.GetWordFragments());
    const long long graphicArea = wordsRect.Area();
    const long long barsArea = getBarsArea(bar);
    const long long barSquare = static_cast<long long>(bar.GetBarWidth()) * bar.GetBarWidth();
    const CQuality evenBarsQuality = FallingQuality(getBarLengthSpread(bar), {textHeight / 4, textHeight / 2});
    // Either the line art spans several times the area of the bars, or it is only larger than a
    // few squares of the bar width, but then the bars must have nearly the same length.
    CQuality quality = getRise(graphicArea, 3 * barsArea, 4 * barsArea) |
        (getRise(graphicArea, 2 * barSquare, 3 * barSquare) * evenBarsQuality);

    const CSRect barsRect = UniteRects(bar.GetBars());
    if (barsRect.Intersects(wordsRect)) { // the bars may be a grid behind the line art
        int alongBars = 0;
        int acrossBars = 0;
        countSeparatorRuns(bar, UniteRects(barsRect, wordsRect), alongBars, acrossBars);
        // Where both overlap, the evidence is kept only as far as separators speak for a grid or
        // the bars are few. For 8 bars the ramp for separators along them runs from 6 to 16, which
        // is two for each bar.
        quality = quality *
            (RisingQuality(acrossBars, {-1, 5}) | RisingQuality(alongBars, {3 * count / 4, 2 * count}) |
                FallingQuality(count, {3, 8}));
    }
    // Bars with no line at the free end speak for a grid. Of 12 bars, up to 4 may be capped
    // without loss, while 6 leave nothing; then only a small number of bars can still keep the
    // evidence up.
    const CQuality openBarsQuality =
        FallingQuality(Kst::rational(countCappedBars(bar), count), {Kst::rational(1, 3), Kst::rational(1, 2)});
    return (openBarsQuality | FallingQuality(count, {2, 8})) * quality > SureEvidence;
}

int CChartsJudge::countLongSeparators(const CSRect& rect, bool isVertical, int minLength) const {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariants(extractedObjects, rect, isVertical, {SK_Black, SK_Gradient}, separators);
    Kst::CArray<CShortInterval> intervals;
    for (const CSeparatorVariant& separator : separators) {
        if (GetSizeAlong(separator.GetRect(), isVertical) >= minLength)
            intervals.Add(GetExtentAcross(separator.GetRect(), isVertical));
    }
    // Separators are reduced to their extents across and merged, so pieces of one broken line
    // count once. Pieces at 10 to 12, 11 to 13 and 40 to 42 make two runs.
    RemoveEmptyIntervals(intervals);
    MergeIntervals(intervals, 0);
    return intervals.Size();
}

void CChartsJudge::countSeparatorRuns(const CBarChart& bar, const CSRect& rect, int& alongBars, int& acrossBars) const {
    alongBars = countLongSeparators(rect, true, bar.GetBarWidth());
    acrossBars = countLongSeparators(rect, false, 4 * bar.GetBarWidth());
    // For lying bars the vertical separators are those that run across, and the horizontal ones
    // run along.
    if (bar.IsHorizontal())
        std::swap(alongBars, acrossBars);
}

// Counts the bars with a line of their own at the free end.
int CChartsJudge::countCappedBars(const CBarChart& bar) const {
    const bool areCapsVertical = bar.IsHorizontal();
    const int maxGap = ConvertPointsToPixels(1, resolution);
    return static_cast<int>(std::ranges::count_if(bar.GetBars(), [&](const CSRect& rect) {
        const CShortInterval along = GetExtentAlong(rect, areCapsVertical);
        const CShortInterval across = GetExtentAcross(rect, areCapsVertical);
        // The free end is the one opposite the base.
        const int edge = bar.IsBaseAtStart() ? across.End : across.Begin;
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(
            extractedObjects, rect, areCapsVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
        return std::ranges::any_of(separators, [&](const CSeparatorVariant& separator) {
            const CShortInterval separatorAcross = GetExtentAcross(separator.GetRect(), areCapsVertical);
            const CShortInterval separatorAlong = GetExtentAlong(separator.GetRect(), areCapsVertical);
            const int overlap = GetCommonLength(along, separatorAlong);
            // A cap touches the free end, covers more than 80 percent of the bar's width and is
            // less than twice as long as the covered part. At a bar 20 wide, a line covering 17
            // fits if it is shorter than 34; an axis or grid line across several bars is too long.
            return CalculateGap(edge - 1, edge + 1, separatorAcross.Begin, separatorAcross.End) < maxGap &&
                4 * along.Length() < 5 * overlap && separatorAlong.Length() < 2 * overlap;
        });
    }));
}

bool CChartsJudge::isFlowPreferredToBar(const CFlowChart& flow, const CBarChart& bar) const {
    const bool hasFrame = bar.GetFrame().Type != BCF_None;
    Kst::CArray<const CFlowChartElement*> otherElements;
    for (const CFlowChartElement* element : flow.GetElements()) {
        const CSRect& rect = element->GetRect();
        // Boxes that nearly coincide with a bar or with the frame are explained by the bar chart.
        // Only the remaining elements can speak for a flow chart.
        const bool isBar = element->HasSeparatorsBox() &&
            ((hasFrame && isMutualOverlap(rect, bar.GetFrame().Box.Rect)) ||
                std::ranges::any_of(
                    bar.GetBars(), [&rect](const CSRect& barRect) { return isMutualOverlap(rect, barRect); }));
        if (!isBar)
            otherElements.Add(element);
    }
    if (otherElements.IsEmpty())
        return false;
    if (bar.GetAxes().HasAnyAxis()) {
        const CChartAxis* const axes = bar.GetAxes().Axes;
        // A bar chart with an axis gives way only if it has no frame and a box of the flow chart
        // encloses the labels of an axis. Qualities are not compared in this case.
        return !hasFrame && std::any_of(axes, axes + 4, [&otherElements](const CChartAxis& axis) {
            return axis.IsPresent() && std::ranges::any_of(otherElements, [&axis](const CFlowChartElement* element) {
                return element->HasSeparatorsBox() && element->GetRect().IncludesRect(axis.Labels.Rect);
            });
        });
    }
    if (hasFrame) {
        // The frame is widened by the text height, but at least by one point, so elements that
        // stick out a little still count as contents of the bar chart.
        const int margin = std::max(textHeight, ConvertPointsToPixels(1, resolution));
        const CSRect frame = InflatedRect(bar.GetFrame().Box.Rect, margin);
        if (std::ranges::all_of(otherElements,
                [&frame](const CFlowChartElement* element) { return frame.IncludesRect(element->GetRect()); }))
            return false;
    }
    return flow.GetQuality() > discountByInnerElements(flow, bar);
}

}
