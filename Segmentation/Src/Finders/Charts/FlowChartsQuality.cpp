// How good a flow chart is: the quality of any chart, and how well its boxes, connectors and texts fit together.

#include "Finders/Charts/FlowChartsExtractor.h"
#include "Finders/Lines/UnderlineExpert.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Errors.h>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Joined with the connectors' rating by |, so badly attached lines lower a chart but do not rule
// it out on their own.
constexpr CQuality ConnectorsFloor = 896;
// Applied when both ends of a line have the same nearest object, and also when neither end has
// one.
constexpr CQuality SameObjectFactor = 960;
constexpr CQuality EndFloor = 768;
// Used through std::max, so pictures can never push their factor below this value.
constexpr CQuality XPicturesFloor = 768;
constexpr CQuality ZoneOnBoxFactor = 819;
// A line must reach this text quality before calculateTextBoxesQuality counts its area as text.
constexpr CQuality SureTextQuality = 921;
constexpr CQuality MinUnderlinedQuality = 512;

// The horizontal and vertical gaps are added, not combined into a diagonal: a point 20 pixels
// beside and 10 pixels below a rectangle is 30 away.
int getDistance(const CSPoint& point, const CSRect& rect) {
    return CalculateGap(point.X, point.X, rect.Left, rect.Right) +
        CalculateGap(point.Y, point.Y, rect.Top, rect.Bottom);
}

// Takes long long because the callers pass areas. Up to good the quality is full, and at bad it is
// worst.
CQuality getFall(long long value, long long good, long long bad) {
    return FallingQuality(value, {good, bad});
}

// Looks at the boxes of all elements, not just the one being rated, so a side of a neighbouring
// box is not mistaken for a connector.
bool isBoxSide(const CFlowChart& chart, const CSeparatorVariant& separator) {
    return std::ranges::any_of(chart.GetElements(), [&separator](const CFlowChartElement* element) {
        return element->HasSeparatorsBox() && element->GetSeparatorsBox().HasSeparator(separator);
    });
}

long long getTextArea(const CFlowChartElement& element) {
    long long area = 0;
    for (const CAdditionalTextBlock* block : element.GetTextBlocks())
        area += block->GetRect().Area();
    return area;
}

// Measures the text on the smaller side of a vertical separator.
long long getSmallerTextArea(const CFlowChartElement& element, const CSRect& separator) {
    long long leftArea = 0;
    long long rightArea = 0;
    for (const CAdditionalTextBlock* block : element.GetTextBlocks()) {
        const CSRect& rect = block->GetRect();
        const long long height =
            std::max(0, std::min(rect.Bottom, separator.Bottom) - std::max(rect.Top, separator.Top));
        leftArea += height * std::max(0, std::min(rect.Right, separator.Right) - rect.Left);
        rightArea += height * std::max(0, rect.Right - std::max(rect.Left, separator.Left));
    }
    return std::min(leftArea, rightArea);
}

// Whether the source document drew the side in a colour of its own.
bool isColoredSide(const CSeparatorsBoxSide& side) {
    // One separator that is not a gradient, or has no drawing information, makes the whole side
    // uncoloured. A side without separators passes, because all_of is true for an empty list.
    return std::ranges::all_of(side.Separators, [](const CSeparatorVariant& separator) {
        if (!separator.IsGradient() || separator.GetGradientSeparator()->GetXObjectInfo() == nullptr)
            return false;
        const CXObjectInfo& info = *separator.GetGradientSeparator()->GetXObjectInfo();
        for (int i = 0; i < info.Size(); i++) {
            const auto* const drawing = dynamic_cast<const CXVectorImageObjectInfo*>(info[i]);
            // Black and white do not count as colours, and neither does an object that is not a
            // vector drawing.
            if (drawing == nullptr || drawing->GetColor() == 0 || drawing->GetColor() == 0xFFFFFF)
                return false;
        }
        // Without this an empty list of objects would pass the loop and count as coloured.
        return info.Size() > 0;
    });
}

bool isColoredBox(const CSeparatorsBox& box) {
    // The count of sides has to be checked first, since four empty sides would each pass
    // isColoredSide.
    return box.GetSidesCount() > 0 && isColoredSide(box.GetLeftSide()) && isColoredSide(box.GetRightSide()) &&
        isColoredSide(box.GetTopSide()) && isColoredSide(box.GetBottomSide());
}

// Does the separator stand on one of the box's own sides?
bool isBoxBorder(const CDottedSeparator& separator, const CSeparatorsBox& box, int tolerance) {
    const bool isVertical = separator.IsVertical();
    const CShortInterval across = GetExtentAcross(separator.GetRect(), isVertical);
    const CShortInterval along = GetExtentAlong(separator.GetRect(), isVertical);
    const CShortInterval boxAlong = GetExtentAlong(box.Rect, isVertical);
    const auto isOn = [&](const CSeparatorsBoxSide& side) {
        const CShortInterval extent = GetExtentAcross(side.Rect, isVertical);
        // The separator may reach beyond the side by the tolerance in both directions. With a side
        // from 100 to 103 and a tolerance of 5, a separator from 96 to 107 still stands on it.
        return extent.Begin <= across.Begin + tolerance && across.End - tolerance <= extent.End;
    };
    // Along its direction there is no tolerance: a line that runs past the box at either end is
    // not its border.
    return boxAlong.Begin <= along.Begin && along.End <= boxAlong.End &&
        (isVertical ? isOn(box.GetRightSide()) || isOn(box.GetLeftSide())
                    : isOn(box.GetTopSide()) || isOn(box.GetBottomSide()));
}

}

// Works in stages. The number of elements and the base rating come first, then each element, then
// each pair, and only charts that survive go on to the factors that look at the whole chart. The
// argument must be a CFlowChart.
CQuality CFlowChartsExtractor::CalculateChartQuality(const CChart& anyChart) const {
    const CFlowChart& chart = Kst::ClassCast<const CFlowChart>(&anyChart);
    const Kst::CPointerArray<CFlowChartElement>& elements = chart.GetElements();
    // With no elements the quality is worst from the start, with one or two it is reduced, and
    // from three on the number no longer matters.
    CQuality quality = RisingQuality(elements.Size(), {0, 3}) * CSpecialChartsExtractor::CalculateChartQuality(chart);
    for (int i = 0; i < elements.Size() && quality > CQuality::WorstQuality; i++)
        quality = quality * calculateElementQuality(chart, *elements[i]);
    for (int i = 0; i < elements.Size() && quality > CQuality::WorstQuality; i++) {
        for (int j = i + 1; j < elements.Size(); j++)
            quality = quality * calculatePairQuality(*elements[i], *elements[j]);
    }
    // This exit also protects the later steps: they divide by the number of elements and check
    // that the elements have an area, which an empty chart could not satisfy.
    if (quality <= CQuality::WorstQuality)
        return CQuality::WorstQuality;
    quality = quality * calculateCoverageQuality(chart) * (ConnectorsFloor | calculateConnectorsQuality(chart)) *
        calculateCrossingLinesQuality(chart) * calculateTextBoxesQuality(chart) * calculateConnectionQuality(chart) *
        calculateOutsideTextQuality(chart) * calculateElementTextsQuality(chart);
    return quality * calculateUnderlinesQuality(chart) * calculateHighlightQuality(chart) *
        std::max(XPicturesFloor, calculateXPicturesQuality(chart));
}

// Rates how well text fits into the element. It may stick out a little, but not far, and no word may stand across the
// outline.
CQuality CFlowChartsExtractor::calculateElementQuality(
    const CFlowChart& chart, const CFlowChartElement& element) const {
    const CSRect outerText = element.GetOuterTextRect();
    if (outerText.IsEmpty())
        return CQuality::BestQuality;
    const CSRect text = UniteRects(element.GetTextBlocks());
    // Both conditions are needed. For an element of size 1000, the text must cover more than 200
    // of it and also be larger than 2000 in total; then the text clearly does not belong to this
    // element alone.
    if (5 * IntersectRects(element.GetRect(), text).Area() > element.GetSize() && text.Area() > 2LL * element.GetSize())
        return CQuality::WorstQuality;

    const long long point = ConvertPointsToPixels(1, resolution);
    Kst::CArray<const CWordFragment*> words;
    // The words are taken from the whole page and not from the chart, so that words which stick
    // into the element from outside are seen too.
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), outerText, words);
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* word : words) {
        const CSRect& rect = word->GetRect();
        const bool isInElement = std::ranges::any_of(chart.GetElements(),
            [&rect](const CFlowChartElement* other) { return other->GetRect().IncludesRect(rect); });
        // A word that lies completely in some element of the chart is in order, even if it is not
        // this element. A free shape is skipped when only its rectangle, and not its region,
        // touches the text.
        if (isInElement || !element.IntersectsRect(rect) ||
            (word->HasFreeShape() && !word->GetOwnRegion()->IntersectsRect(outerText)))
            continue;
        const long long innerArea = IntersectRects(rect, element.GetRect()).Area();
        // Takes the smaller of the parts inside and outside, so a word that barely enters and one
        // that barely leaves are treated alike, while a word cut in half is worst.
        const long long smallerPart = std::min(rect.Area() - innerArea, innerArea);
        // At 300 dpi a point is about 4 pixels, so the limit is about 256 pixels. A smaller part
        // of 100 then gives 156/257, and one of 256 or more gives the worst quality.
        const long long limit = 16 * point * point;
        quality = quality * (smallerPart < limit ? CQuality(limit - smallerPart, limit + 1) : CQuality::WorstQuality);
    }
    return quality;
}

// Rates how two elements lie to each other: apart, or one in the other.
CQuality CFlowChartsExtractor::calculatePairQuality(const CFlowChartElement& a, const CFlowChartElement& b) const {
    const int margin = textHeight / 2;
    // Tests go from cheap to exact: rectangles first, then the real shapes. Each early return
    // means that the two elements do not disturb each other.
    if (!DoRectsOverlap(InflatedRect(a.GetRect(), margin), b.GetRect()))
        return CQuality::BestQuality;
    const bool isRectangularA = a.HasRectangularRegion();
    const bool isRectangularB = b.HasRectangularRegion();
    if (!isRectangularA && !isRectangularB && !a.Intersects(b))
        return CQuality::BestQuality;
    // With just one free shape, its real outline is tested against the widened rectangle of the
    // other, since the bounding rectangle of a shape can overlap where the shape itself does not.
    if (isRectangularA != isRectangularB) {
        const CFlowChartElement& shape = isRectangularA ? b : a;
        if (!shape.IntersectsRect(InflatedRect((isRectangularA ? a : b).GetRect(), margin)))
            return CQuality::BestQuality;
    }
    // Boxes drawn with separators may stand close together or touch, so for them the margin is
    // dropped and only a real overlap counts.
    if (a.HasSeparatorsBox() && b.HasSeparatorsBox() && !DoRectsOverlap(a.GetRect(), b.GetRect()))
        return CQuality::BestQuality;

    const bool isFirstLarger = a.GetSize() > b.GetSize();
    const CSRect& larger = (isFirstLarger ? a : b).GetRect();
    const CSRect& smaller = (isFirstLarger ? b : a).GetRect();
    const CSRect smallerReach = InflatedRect(smaller, margin);
    // A smaller element well inside the larger one, with the margin to spare on all sides, is a
    // proper nesting.
    if (larger.IncludesRect(smallerReach))
        return CQuality::BestQuality;
    const int size = (smaller.Width() + margin) * (smaller.Height() + margin);
    const int common = static_cast<int>(IntersectRects(larger, smallerReach).Area());
    // The overlap is bad in the middle range and harmless at both ends. For a size of 1600 the
    // penalty starts above 100, is full from 400 to 1280, and is gone at 1601, where the smaller
    // element lies almost wholly in the larger. The long long factor keeps the multiplication by 4
    // from overflowing.
    const CQuality overlap = CFuzzyIntervalBase<int>(size / 16, size / 4, static_cast<int>(4LL * size / 5), size + 1)
                                 .CalculateQuality(common);
    const bool isZoneOnBox = (a.GetInvertedZone() != nullptr || b.GetInvertedZone() != nullptr) &&
        (a.HasSeparatorsBox() || b.HasSeparatorsBox());
    return GetOppositeQuality(overlap) * (isZoneOnBox ? ZoneOnBoxFactor : CQuality::BestQuality);
}

CQuality CFlowChartsExtractor::calculateCoverageQuality(const CFlowChart& chart) const {
    CRects rects;
    for (const CFlowChartElement* element : chart.GetElements())
        rects.Add(element->GetRect());
    const int area = static_cast<int>(chart.GetRect().Area());
    // Both sparse and crowded charts lose. For a chart area of 32000 the quality is full between
    // 1001 and 24000 and falls to worst at 32001. The area is taken from a region, so that
    // overlapping elements are not counted twice.
    return CFuzzyIntervalBase<int>(0, area / 32 + 1, static_cast<int>(3LL * area / 4), area + 1)
        .CalculateQuality(static_cast<int>(CreateRegionFromRects(rects)->GetArea()));
}

// Looks for the object near one end of a line. The search stops at the first object within 7
// points, so the result is an object that is near enough and not always the closest one.
CFlowChartsExtractor::CAttachment CFlowChartsExtractor::calculateEndAttachment(
    const CFlowChart& chart, const CSPoint& end) const {
    const int nearDistance = ConvertPointsToPixels(7, resolution);
    // Also the limit of the search: at 300 dpi, 7 points are about 29 pixels, and objects 116 or
    // more pixels away are ignored, which leaves the pointer null.
    int minDistance = 4 * nearDistance;
    const void* nearest = nullptr;
    const auto findIn = [&](const auto& objects) {
        for (const auto* object : objects) {
            const int distance = getDistance(end, object->GetRect());
            if (distance < minDistance) {
                minDistance = distance;
                nearest = object;
            }
            if (minDistance <= nearDistance)
                return true;
        }
        return false;
    };
    // Elements are searched before text blocks. The distance carries over, so a text block
    // replaces an element only if it is closer, and is not looked at when an element is already
    // near enough.
    if (findIn(chart.GetElements()) || findIn(chart.GetTextBlocks()))
        return {CQuality::BestQuality, nearest};
    return {FallingQuality(minDistance, {nearDistance, 4 * nearDistance}) | EndFloor, nearest};
}

CQuality CFlowChartsExtractor::calculateEndsQuality(
    const CFlowChart& chart, const CSPoint& first, const CSPoint& second) const {
    const CAttachment firstEnd = calculateEndAttachment(chart, first);
    const CAttachment secondEnd = calculateEndAttachment(chart, second);
    const CQuality quality = firstEnd.Quality * secondEnd.Quality;
    // A line that starts and ends at the same object connects nothing, so it loses a little even
    // if both ends are well attached.
    return firstEnd.Object == secondEnd.Object ? quality * SameObjectFactor : quality;
}

// Rates whether separators lead from one object to another, or are small.
CQuality CFlowChartsExtractor::calculateConnectorsQuality(const CFlowChart& chart) const {
    CQuality quality = CQuality::BestQuality;
    // Ends may also be attached to text blocks, so before the text is built a good connector could
    // look loose.
    if (!chart.IsTextBuilt())
        return quality;
    const auto rate = [&](const auto& separators) {
        for (const CPageSeparator* separator : separators) {
            const CSRect& rect = separator->GetRect();
            const int x = (rect.Left + rect.Right) / 2;
            const int y = (rect.Top + rect.Bottom) / 2;
            // The ends are the middles of the short sides, so the thickness of the line does not
            // shift them.
            const CQuality endsQuality = separator->IsVertical()
                ? calculateEndsQuality(chart, {x, rect.Top}, {x, rect.Bottom})
                : calculateEndsQuality(chart, {rect.Left, y}, {rect.Right, y});
            // The better of the two ratings counts, so a loose line of small size does little
            // harm.
            if (endsQuality < CQuality::BestQuality)
                quality = quality * std::max(endsQuality, calculateWordSizeQuality(chart, rect));
        }
    };
    rate(chart.GetDottedSeparators());
    rate(chart.GetBlackSeparators());
    return quality;
}

CQuality CFlowChartsExtractor::calculateCrossingLinesQuality(const CFlowChart& chart) const {
    const int tolerance = ConvertPointsToPixels(1, resolution) + 1;
    const auto isCrossed = [tolerance](const CFlowChartElement* element) {
        const auto& separators = element->GetDottedSeparators();
        return std::ranges::any_of(separators, [&](const CDottedSeparator* separator) {
            const bool isVertical = separator->IsVertical();
            const CSRect& rect = separator->GetRect();
            // Only lines completely inside the element matter, and the sides of its own box are
            // left out, because they would otherwise cross every dotted box.
            if (!element->GetRect().IncludesRect(rect) ||
                (element->HasSeparatorsBox() && isBoxBorder(*separator, element->GetSeparatorsBox(), tolerance)))
                return false;
            // A line must be longer than half of the element in its own direction to divide it;
            // shorter dashes are ignored.
            return GetSizeAlong(rect, isVertical) > GetSizeAlong(element->GetRect(), isVertical) / 2;
        });
    };
    const auto count = std::ranges::count_if(chart.GetElements(), isCrossed);
    // Counts elements and not lines, so a box with many dotted lines counts once. Two such
    // elements are free, and five make the chart worst.
    return FallingQuality(static_cast<int>(count), {2, 5});
}

// Lowers the quality for boxes full of good text that white space divides: these are a table or a text column.
CQuality CFlowChartsExtractor::calculateTextBoxesQuality(const CFlowChart& chart) const {
    CQuality quality = CQuality::BestQuality;
    if (lines == nullptr)
        return quality;
    for (const CFlowChartElement* element : chart.GetElements()) {
        const CSRect& rect = element->GetRect();
        Kst::CArray<const CWhiteSeparator*> separators;
        if (element->HasSeparatorsBox())
            CollectObjectsIntersectingRect(extractedObjects->GetVertWhiteSeparators(), rect, separators);
        if (separators.IsEmpty())
            continue;
        auto textLines = lines->FindInRect(rect);
        CSRect text;
        for (const CLineFragment* line : textLines) {
            if (rect.IncludesRect(line->GetRect()) && line->GetTextQuality() >= SureTextQuality)
                text.UnionRect(line->GetRect());
        }
        if (text.IsEmpty())
            continue;
        // The search also returned separators that only touch the box. Those that leave it are
        // dropped here, since space between boxes says nothing about the text inside.
        RemoveIf(
            separators, [&rect](const CWhiteSeparator* separator) { return !rect.IncludesRect(separator->GetRect()); });
        const long long size = element->GetSize();
        // Either factor is enough to save the box: few separators, or text that leaves room. For a
        // size of 40000 the text costs nothing up to 30000, and only with 40000 and three
        // separators is the box at its worst.
        quality = quality * (FallingQuality(separators.Size(), {0, 3}) | getFall(text.Area(), 3 * size / 4, size));
    }
    return quality;
}

// Rates whether the elements are connected: most have something at their outline that comes from outside, or are
// outlines with text.
CQuality CFlowChartsExtractor::calculateConnectionQuality(const CFlowChart& chart) const {
    if (!chart.IsTextBuilt())
        return CQuality::BestQuality;
    const int margin = std::max(resolution / 25, 1);
    int connectedCount = 0;
    int textOutlinesCount = 0;
    for (const CFlowChartElement* element : chart.GetElements()) {
        textOutlinesCount += element->GetWordFragment() != nullptr && element->HasText();
        const CSRect& rect = element->GetRect();
        // Widened so that a line which stops just short of the outline is still found, but kept
        // within the chart so that ink around it does not connect anything.
        const CSRect reach = IntersectRects(InflatedRect(rect, margin), chart.GetRect());
        const CRects ink = collectForeignInk(chart, reach);
        connectedCount += std::ranges::any_of(ink, [&](const CSRect& foreign) {
            const CSRect common = IntersectRects(foreign, rect);
            // Ink that lies mostly in the element in both directions is its content and not a
            // connector. For an inverted zone, ink that encloses the whole zone is left out too,
            // as it is likely to be the zone itself.
            const bool isAbsorbed = (2 * common.Width() > foreign.Width() && 2 * common.Height() > foreign.Height()) ||
                (element->GetInvertedZone() != nullptr && foreign.IncludesRect(rect));
            // Foreign ink must be at least a twelfth of an inch long, 25 pixels at 300 dpi, so
            // that specks do not connect elements.
            return std::max(foreign.Width(), foreign.Height()) >= resolution / 12 && DoRectsOverlap(foreign, reach) &&
                !isAbsorbed;
        });
    }
    const int count = chart.GetElements().Size();
    // One of the two shares is enough. With 8 elements, 4 text outlines or 6 connected elements
    // give full quality, while 2 outlines and 4 connections give the worst.
    return RisingQuality(Kst::rational(textOutlinesCount, count), {Kst::rational(1, 4), Kst::rational(1, 2)}) |
        RisingQuality(Kst::rational(connectedCount, count), {Kst::rational(1, 2), Kst::rational(3, 4)});
}

CFlowChartsExtractor::CRects CFlowChartsExtractor::collectForeignInk(
    const CFlowChart& chart, const CSRect& rect) const {
    CRects ink;
    for (const bool isVertical : {false, true}) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(*extractedObjects, rect, isVertical, {SK_Black, SK_Dotted}, separators);
        for (const CSeparatorVariant& separator : separators) {
            if (!isBoxSide(chart, separator))
                ink.Add(separator.GetRect());
        }
    }
    // Strokes have fewer than five black runs per row on average, where text tends to have more.
    // They must also leave at least 5% of their rectangle white, unless they are thin: a solid
    // block is no connector, but a solid bar is.
    const auto isStroke = [this](const CSRect& stroke, const CRasterCounters& counters) {
        return counters.RowRuns < 5 * stroke.Height() &&
            (20LL * counters.BlackPixels <= 19 * stroke.Area() ||
                std::min(stroke.Width(), stroke.Height()) <= resolution / 12);
    };
    // Words above this quality are taken as real text. On a standard page the limit is higher, so
    // more words are allowed to be strokes.
    const CQuality maxQuality = isStandardPage ? 964 : 512;
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), rect, words);
    for (const CWordFragment* word : words) {
        if (word->GetQuality() <= maxQuality &&
            (word->GetRasterInfo() == nullptr || isStroke(word->GetRect(), *word->GetRasterInfo())))
            ink.Add(word->GetRect());
    }
    // Short arrows are too small for a word fragment of their own.
    Kst::CArray<const CRasterComponent*> components;
    CollectObjectsIntersectingRect(extractedObjects->GetRasterComponents(), rect, components);
    for (const CRasterComponent* component : components) {
        if (isStroke(component->GetRect(), *component))
            ink.Add(component->GetRect());
    }
    return ink;
}

CQuality CFlowChartsExtractor::calculateOutsideTextQuality(const CFlowChart& chart) const {
    long long elementsArea = 0;
    for (const CFlowChartElement* element : chart.GetElements())
        elementsArea += element->GetRect().Area();
    // Guards the division below; CalculateChartQuality has already turned away charts without
    // elements.
    Kst::Check(elementsArea > 0);
    long long textArea = 0;
    for (const CAdditionalTextBlock* block : chart.GetTextBlocks()) {
        textArea += block->GetRect().Area();
        for (const CFlowChartElement* element : chart.GetElements())
            textArea -= IntersectRects(block->GetRect(), element->GetRect()).Area();
    }
    // Text outside may cover as much area as the elements without loss. With elements of 10000,
    // the quality falls from 10000 and is worst at 25000.
    return FallingQuality(Kst::rational(textArea, elementsArea), {1, Kst::rational(5, 2)});
}

CQuality CFlowChartsExtractor::calculateElementTextsQuality(const CFlowChart& chart) const {
    if (!chart.IsTextBuilt())
        return CQuality::BestQuality;
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CFlowChartElement* element : chart.GetElements()) {
        const long long textArea = getTextArea(*element);
        // Elements with more text weigh more. The added 1 keeps the weight above zero for an
        // element without text.
        pieces.Add({calculateElementTextQuality(*element, textArea), textArea + 1});
    }
    return CQuality::CombineGeometricQualities(pieces);
}

// Rates whether the text of an element hangs together, so that no sure separator divides it.
CQuality CFlowChartsExtractor::calculateElementTextQuality(const CFlowChartElement& element, long long textArea) const {
    if (!element.HasText())
        return CQuality::BestQuality;
    const auto& blocks = element.GetTextBlocks();
    const bool isInversionMixed = std::ranges::any_of(
        blocks, [&](const CAdditionalTextBlock* block) { return block->IsInverted() != blocks.First()->IsInverted(); });
    // Normal and inverted text in one element start at half, because they rarely belong to the
    // same box.
    CQuality quality = isInversionMixed ? 512 : 1024;
    const auto rate = [&](const auto& separators, long long limit) {
        for (const CPageSeparator* separator : separators) {
            const CQuality certainty = std::max(CQuality::WorstQuality, separator->GetQuality());
            // The certainty is squared, so doubtful separators hardly count: half certainty
            // becomes a quarter and leaves three quarters. A separator with no text on one side
            // does no harm, however sure it is.
            quality = quality *
                (GetOppositeQuality(certainty * certainty) |
                    getFall(getSmallerTextArea(element, separator->GetRect()), 0, limit));
        }
    };
    Kst::CArray<const CWhiteSeparator*> whiteSeparators;
    CollectObjectsIntersectingRect(extractedObjects->GetVertWhiteSeparators(), element.GetRect(), whiteSeparators);
    // An even split leaves about half of the text on the smaller side, so here it is nearly worst.
    // For gradient separators the limit is twice as high, and the same split costs only about
    // half.
    rate(whiteSeparators, textArea / 2 + 1);
    Kst::CArray<const CGradientSeparator*> gradientSeparators;
    CollectObjectsIntersectingRect(
        extractedObjects->GetVertGradientSeparators(), element.GetRect(), gradientSeparators);
    rate(gradientSeparators, textArea + 1);
    return quality;
}

CQuality CFlowChartsExtractor::calculateUnderlinesQuality(const CFlowChart& chart) const {
    if (!chart.IsTextBuilt())
        return CQuality::BestQuality;
    const CUnderlineExpert expert(extractedObjects.Ptr());
    int count = 0;
    for (const CFlowChartElement* element : chart.GetElements()) {
        if (!element->HasSeparatorsBox())
            continue;
        for (const CBlackSeparator* separator : element->GetBlackSeparators()) {
            const CSRect& rect = separator->GetRect();
            const auto isUnderlined = [&](const Kst::CPtr<CLineFragment>& line) {
                const CSRect& lineRect = line->GetRect();
                const int overlap =
                    std::max(0, std::min(rect.Right, lineRect.Right) - std::max(rect.Left, lineRect.Left));
                return line->GetTextQuality() > MinUnderlinedQuality && overlap < lineRect.Width() / 10 &&
                    expert.IsUnderline(separator, CUnderlineExpert::CLineInfo(*line));
            };
            // Counts pairs of a separator and a text block, so several matching lines in one block
            // count once. The distance check comes first and spares the expert blocks that are far
            // from the separator.
            count += static_cast<int>(
                std::ranges::count_if(element->GetTextBlocks(), [&](const CAdditionalTextBlock* block) {
                    return DoRectsOverlap(rect, InflatedRect(block->GetRect(), 5 * textHeight)) &&
                        std::ranges::any_of(block->GetLines(), isUnderlined);
                }));
        }
    }
    return FallingQuality(count, {0, 4});
}

// Lowers the quality for coloured boxes of the height of a line, which are highlighted text.
CQuality CFlowChartsExtractor::calculateHighlightQuality(const CFlowChart& chart) const {
    const int height = chart.GetMedianTextHeight();
    // Colours are only known for pages that were not scanned, and -1 means that there is no text
    // height to compare with.
    if (!chart.IsTextBuilt() || !pageObjects->IsSourceImageSynthetic() || height == -1)
        return CQuality::BestQuality;
    long long highlightedArea = 0;
    for (const CFlowChartElement* element : chart.GetElements()) {
        if (element->HasSeparatorsBox() && isColoredBox(element->GetSeparatorsBox()))
            highlightedArea +=
                FallingQuality(element->GetRect().Height(), {height, 2 * height}).Scale(element->GetRect().Area());
    }
    // Up to a tenth of the chart may be highlighted without loss; from a third on the quality is
    // worst.
    return getFall(highlightedArea, chart.GetRect().Area() / 10, chart.GetRect().Area() / 3);
}

CQuality CFlowChartsExtractor::calculateXPicturesQuality(const CFlowChart& chart) const {
    long long picturesArea = 0;
    for (const CWordFragment* word : chart.GetWordFragments())
        picturesArea += word->IsXPicture() ? word->GetRect().Area() : 0;
    // Every picture costs something, as the fall starts at zero, but the caller limits the loss
    // with XPicturesFloor.
    return getFall(picturesArea, 0, chart.GetRect().Area());
}

}
