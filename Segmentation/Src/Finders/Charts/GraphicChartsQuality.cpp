// How good a graphic chart is: the quality of any chart, and what speaks against line art over axes.

#include "Finders/Charts/GraphicChartsExtractor.h"
#include "Finders/Lines/UnderlineExpert.h"
#include "Objects/Charts/GraphicChart.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Rounding.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Each of these replaces the best quality as a factor when its defect is found, and the lower the
// number, the heavier the penalty. Having no axis at all costs more than lacking one pair.
constexpr CQuality AxisDefectFactor = 960;
constexpr CQuality NoAxisFactor = 896;
constexpr CQuality ForeignZoneFactor = 819;
constexpr CQuality FramedTextFactor = 819;
constexpr CQuality CutWordFactor = 512;

// A template, because separators and words come in arrays of different pointer types that share
// only the base CRectangularArea.
template <class TObjects> bool isAnyOverlapped(const TObjects& objects, const CSRect& rect) {
    return std::ranges::any_of(
        objects, [&rect](const CRectangularArea* object) { return DoRectsOverlap(object->GetRect(), rect); });
}

// Measures the line without the marks at both of its ends.
int getLineCoreWidth(const CLineFragment& line) {
    // Works on an array of pointers of its own, so that sorting and deleting leave the line as it
    // is.
    Kst::CArray<const CWordFragment*> words;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
        words.Add(word.Ptr());
    const auto dropFirstMarks = [&words] {
        int count = 0;
        // A word counts as a mark while its second quality exceeds its first. The loop stops at
        // the first proper word, so marks in the middle of the line stay.
        while (count < words.Size() && words[count]->GetSecondQuality() > words[count]->GetQuality())
            count++;
        words.DeleteAt(0, count);
    };
    SortRectObjectsByLeft(words);
    dropFirstMarks();
    // Sorting by the right edge, furthest first, lets the same function strip the other end. With
    // marks at 0 to 10 and 210 to 215 around words at 20 to 80 and 90 to 200, the width is 180.
    words.QuickSort([](const CWordFragment* a, const CWordFragment* b) { return a->GetRight() > b->GetRight(); });
    dropFirstMarks();
    return UniteRects(words).Width();
}

}

// Multiplies the general rating by factors for single traits, so one poor factor lowers the result
// however good the others are. The first concerns size: at a resolution of 300 the shorter side
// should reach 150 to 300 pixels.
CQuality CGraphicChartsExtractor::CalculateChartQuality(const CChart& anyChart) const {
    const CGraphicChart& chart = Kst::ClassCast<const CGraphicChart>(&anyChart);
    const int size = std::min(chart.GetRect().Width(), chart.GetRect().Height());
    return CSpecialChartsExtractor::CalculateChartQuality(chart) * RisingQuality(size, {resolution / 2, resolution}) *
        calculateTextLinesQuality(chart) * calculateAxesQuality(chart) * calculateObjectsSpanQuality(chart) *
        calculateFreeTextQuality(chart) * calculateInvertedZonesQuality(chart) * calculateFramedTextQuality(chart) *
        calculateCutWordsQuality(chart) * calculateUnderlinesQuality(chart) * calculateXPicturesQuality(chart);
}

// Lowers the quality for text in the chart; that at the axes does not count.
CQuality CGraphicChartsExtractor::calculateTextLinesQuality(const CGraphicChart& chart) const {
    // On a page that is not digital, nothing is held against the chart until its text has been
    // built.
    if (!isDigitalPage && !chart.IsTextBuilt())
        return CQuality::BestQuality;
    Kst::CArray<CSRect> rects;
    for (const CAdditionalTextBlock* block : chart.GetTextBlocks()) {
        const CChartAxis* const axes = chart.GetAxes().Axes;
        if (std::any_of(
                axes, axes + 4, [block](const CChartAxis& axis) { return axis.Rect.IncludesRect(block->GetRect()); }))
            continue;
        for (const Kst::CPtr<CLineFragment>& line : block->GetLines())
            rects.Add(line->GetRect());
    }
    // The text height is taken as at least 8 points, so tiny text does not make the limit below
    // too strict. The wide type keeps the product from overflowing.
    const long long height = std::max(textHeight, ConvertPointsToPixels(8, resolution));
    const long long area = chart.GetRect().Area();
    // Uniting the lines in a region counts overlapping ones once. For a height of 20 and a chart
    // of 1000 by 800, the quality falls between 51200 and 160000 pixels of text. The lower bound
    // never exceeds a tenth of the chart, which keeps it below the upper one.
    return FallingQuality(static_cast<int>(CreateRegionFromRects(rects)->GetArea()),
        {static_cast<int>(std::min(128 * height * height, area / 10)), static_cast<int>(area / 5)});
}

CQuality CGraphicChartsExtractor::calculateAxesQuality(const CGraphicChart& chart) const {
    const CChartAxes& axes = chart.GetAxes();
    if (!axes.HasAnyAxis())
        return NoAxisFactor;
    CQuality quality = CQuality::BestQuality;
    if (!axes.HasFirstPairAxis() || !axes.HasSecondPairAxis())
        quality = quality * AxisDefectFactor;
    // However many axes are crossed, the penalty applies once; it does add to the one for a
    // missing pair.
    if (isAxisCrossed(chart, CS_Left) || isAxisCrossed(chart, CS_Right) || isAxisCrossed(chart, CS_Bottom) ||
        isAxisCrossed(chart, CS_Top))
        quality = quality * AxisDefectFactor;
    return quality;
}

// Whether a line crosses the axis at an end where another axis stands, and is no part of that axis.
bool CGraphicChartsExtractor::isAxisCrossed(const CGraphicChart& chart, int side) const {
    const CChartAxis* const axes = chart.GetAxes().Axes;
    const CChartAxis& axis = axes[side];
    if (!axis.IsPresent())
        return false;
    const CSRect& rect = axis.Rect;
    const auto isCrossedAt = [&](const CChartAxis& other, const CSRect& box) {
        // With no axis on that side there is no corner to overshoot, so a line there is not held
        // against the chart.
        if (!other.IsPresent())
            return false;
        Kst::CArray<const CBlackSeparator*> separators;
        CollectObjectsIntersectingRect(
            axis.IsVertical ? extractedObjects->GetHorzBlackSeparators() : extractedObjects->GetVertBlackSeparators(),
            box, separators);
        // A separator inside the rectangle of the other axis is that axis itself, which naturally
        // meets this one.
        return std::ranges::any_of(separators,
            [&other](const CBlackSeparator* separator) { return !other.Rect.IncludesRect(separator->GetRect()); });
    };
    if (axis.IsVertical) {
        // The boxes reach past the ends by about the thickness of the axis. For an axis from 100
        // to 104 across and from 50 to 400 down, the upper box spans 96 to 108 across and 45 to 55
        // down.
        const int width = rect.Width();
        return isCrossedAt(
                   axes[CS_Top], {rect.Left - width, rect.Top - width - 1, rect.Right + width, rect.Top + width + 1}) ||
            isCrossedAt(axes[CS_Bottom],
                {rect.Left - width, rect.Bottom - width - 1, rect.Right + width, rect.Bottom + width + 1});
    }
    const int height = rect.Height();
    return isCrossedAt(axes[CS_Left],
               {rect.Left - height - 1, rect.Top - height, rect.Left + height + 1, rect.Bottom + height}) ||
        isCrossedAt(axes[CS_Right], {rect.Right, rect.Top - height, rect.Right + height + 1, rect.Bottom + height});
}

// Looks for single objects that span a fair part of the chart, since a mere scatter of small
// pieces is a poor drawing. The widest and the tallest may be different objects, but both measures
// have to be good. In a chart of 600 by 300 the width rates between 100 and 120 and the height
// between 50 and 60.
CQuality CGraphicChartsExtractor::calculateObjectsSpanQuality(const CGraphicChart& chart) const {
    int width = 0;
    int height = 0;
    const auto measure = [&](const auto& objects) {
        for (const CRectangularArea* object : objects) {
            width = std::max(width, object->GetRect().Width());
            height = std::max(height, object->GetRect().Height());
        }
    };
    measure(chart.GetBlackSeparators());
    measure(chart.GetDottedSeparators());
    measure(chart.GetWordFragments());
    const CSRect& rect = chart.GetRect();
    return RisingQuality(height, {rect.Height() / 6, rect.Height() / 5}) *
        RisingQuality(width, {rect.Width() / 6, rect.Width() / 5});
}

CQuality CGraphicChartsExtractor::calculateFreeTextQuality(const CGraphicChart& chart) const {
    if (!chart.IsTextBuilt())
        return CQuality::BestQuality;
    // Capped at 20 points, so that large text does not stretch the distance at which a text still
    // belongs to a drawing.
    const int margin = std::min(2 * textHeight, ConvertPointsToPixels(20, resolution));
    const int size = margin / 2;
    Kst::CArray<const CWordFragment*> largeWords;
    for (const CWordFragment* word : chart.GetWordFragments()) {
        if (std::max(word->GetRect().Width(), word->GetRect().Height()) >= size)
            largeWords.Add(word);
    }
    long long freeArea = 0;
    for (const CAdditionalTextBlock* block : chart.GetTextBlocks()) {
        const CSRect& rect = block->GetRect();
        const CSRect reach = InflatedRect(rect, margin);
        // Text is free when no separator or large word lies within the margin, or when the block
        // is too thick for a label. With a margin of 40 the size is 20, and a block more than 80
        // pixels thick counts as free whatever is near it.
        if (std::min(rect.Width(), rect.Height()) > 4 * size ||
            (!isAnyOverlapped(chart.GetBlackSeparators(), reach) &&
                !isAnyOverlapped(chart.GetDottedSeparators(), reach) && !isAnyOverlapped(largeWords, reach)))
            freeArea += rect.Area();
    }
    // Measured in squares of the text height, so the limits hold at any resolution. For a height
    // of 20 they are 40000 and 80000 pixels.
    return FallingQuality(static_cast<int>(freeArea / textHeight / textHeight), {100, 200});
}

CQuality CGraphicChartsExtractor::calculateInvertedZonesQuality(const CGraphicChart& chart) const {
    const CSRect& rect = chart.GetRect();
    Kst::CArray<const CInvertedZone*> zones;
    CollectObjectsIntersectingRect(extractedObjects->GetInvertedZones(), rect, zones);
    const bool isAnyForeign = std::ranges::any_of(zones, [&rect](const CInvertedZone* zone) {
        if (rect.IncludesRect(zone->GetRect()))
            return false;
        const long long innerArea = GetObjectAreaInRect(*zone, rect);
        // A zone is foreign if at most two thirds of it lie in the chart: of 900 pixels, 600
        // inside make it foreign and 601 do not. A free-shaped zone whose rectangle meets the
        // chart but whose region does not is passed over.
        return (!zone->HasFreeShape() || innerArea > 0) &&
            3 * innerArea <= 2 * GetObjectAreaInRect(*zone, zone->GetRect());
    });
    return isAnyForeign ? ForeignZoneFactor : CQuality::BestQuality;
}

// Lowers the quality for a frame with little besides text in it.
CQuality CGraphicChartsExtractor::calculateFramedTextQuality(const CGraphicChart& chart) const {
    // An empty rectangle stands both for text that is not built yet and for a missing frame;
    // neither is penalised.
    const CSRect frame = chart.IsTextBuilt() ? findSeparatorsFrame(chart) : CSRect();
    if (frame.IsEmpty())
        return CQuality::BestQuality;
    const Kst::CPtr<Image::IRegion> text = CreateRegion();
    for (const CAdditionalTextBlock* block : chart.GetTextBlocks()) {
        if (frame.IncludesRect(block->GetRect()))
            text->UniteRect(block->GetRect());
    }
    long long drawingArea = 0;
    for (const CWordFragment* word : chart.GetWordFragments()) {
        // Words within the text blocks are the text itself; only the others count as drawing. The
        // limit below is five squares of the text height, or 2000 pixels at a height of 20.
        if (!IsObjectInsideRegion(*word, *text))
            drawingArea += word->GetRect().Area();
    }
    return drawingArea < 5LL * textHeight * textHeight ? FramedTextFactor : CQuality::BestQuality;
}

CSRect CGraphicChartsExtractor::findSeparatorsFrame(const CGraphicChart& chart) const {
    const CSRect frame = UniteRects(chart.GetBlackSeparators());
    // The cap at a third of the shorter side keeps the bands at opposite edges apart in a small
    // chart.
    const int tolerance = std::min(textHeight / 2, std::min(chart.GetRect().Width(), chart.GetRect().Height()) / 3);
    bool hasSide[2][2] = {}; // vertical? at the end?
    for (const CBlackSeparator* separator : chart.GetBlackSeparators()) {
        const bool isVertical = separator->IsVertical();
        // Compares positions across the separator: with a frame from 0 to 500 and a tolerance of
        // 10, a vertical one that ends at 8 marks the left side, one that starts at 495 the right,
        // and one at 250 neither.
        const CShortInterval extent = GetExtentAcross(separator->GetRect(), isVertical);
        const CShortInterval frameExtent = GetExtentAcross(frame, isVertical);
        if (extent.End <= frameExtent.Begin + tolerance)
            hasSide[isVertical][0] = true;
        else if (extent.Begin >= frameExtent.End - tolerance)
            hasSide[isVertical][1] = true;
    }
    const int sidesCount = hasSide[0][0] + hasSide[0][1] + hasSide[1][0] + hasSide[1][1];
    // Three sides are enough, so a frame that is open on one side still counts.
    return sidesCount >= 3 ? frame : CSRect();
}

// One large word that the chart's border cuts through is enough for the penalty. Both its sides
// must be at least as long as the resolution, and a free-shaped word must meet the chart with its
// region, not just with its rectangle.
CQuality CGraphicChartsExtractor::calculateCutWordsQuality(const CGraphicChart& chart) const {
    const CSRect& rect = chart.GetRect();
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), rect, words);
    const bool isAnyCut = std::ranges::any_of(words, [&](const CWordFragment* word) {
        return word->GetRasterInfo() != nullptr &&
            std::min(word->GetRect().Width(), word->GetRect().Height()) >= resolution &&
            !rect.IncludesRect(word->GetRect()) &&
            (!word->HasFreeShape() || word->GetOwnRegion()->IntersectsRect(rect));
    });
    return isAnyCut ? CutWordFactor : CQuality::BestQuality;
}

// Lowers the quality for underlined text beside drawings, which speaks for a page of notes and sketches.
CQuality CGraphicChartsExtractor::calculateUnderlinesQuality(const CGraphicChart& chart) const {
    // The test for null also protects calculateUnderlinedTextQuality, which uses lines without a
    // check of its own. A left axis exempts the chart.
    if (lines == nullptr || isDigitalPage || chart.GetAxes().Axes[CS_Left].IsPresent())
        return CQuality::BestQuality;
    Kst::CArray<const CWordFragment*> drawings;
    for (const CWordFragment* word : chart.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        if (std::max(rect.Width(), rect.Height()) >= 2 * textHeight && IsGraphicWordFragment(*word, textHeight))
            drawings.Add(word);
    }
    int rate = 0;
    bool isAnyBesideDrawing = false;
    for (const CBlackSeparator* separator : chart.GetBlackSeparators()) {
        const CSRect& rect = separator->GetRect();
        const int length = std::max(rect.Width(), rect.Height());
        // Only horizontal rules of a plausible length are considered: from 80 to 400 pixels at a
        // text height of 20.
        if (separator->IsVertical() || length < 4 * textHeight || length > 20 * textHeight)
            continue;
        const CQuality quality = calculateUnderlinedTextQuality(*separator);
        // An undefined quality means that no line of text stands on this rule, which differs from
        // one that reads badly.
        if (!quality.IsDefined())
            continue;
        // A perfect underline adds 10 and one of quality 512 adds 5. Since the quality falls
        // between 6 and 16, a single middling underline does no harm, but two perfect ones reach
        // 20.
        rate += DivideRounded(10LL * quality.GetValue(), 1024);
        // Shortened at both ends and widened up and down, so a drawing that only touches the tip
        // of the rule is not beside it. As the rule is at least four text heights long, the
        // rectangle cannot vanish.
        const CSRect reach = InflatedRect(rect, -(textHeight / 2), textHeight);
        isAnyBesideDrawing |= std::ranges::any_of(drawings, [&reach](const CWordFragment* word) {
            return DoRectsOverlap(word->GetRect(), reach) &&
                (!word->HasFreeShape() || word->GetOwnRegion()->IntersectsRect(reach));
        });
    }
    // Underlines count only if at least one of them has a drawing beside it; otherwise the sum is
    // dropped.
    return isAnyBesideDrawing ? FallingQuality(rate, {6, 16}) : CQuality::BestQuality;
}

CQuality CGraphicChartsExtractor::calculateUnderlinedTextQuality(const CBlackSeparator& separator) const {
    // The search reaches further sideways than up and down because the text may be longer than its
    // rule. Lines taller than four text heights are then removed.
    auto candidates = lines->FindInRect(InflatedRect(separator.GetRect(), 4 * textHeight, textHeight));
    RemoveIf(candidates, [this](const CLineFragment* line) { return line->GetRect().Height() > 4 * textHeight; });
    const CUnderlineExpert expert(extractedObjects.Ptr());
    CQuality quality;
    for (const CLineFragment* line : candidates) {
        if (!expert.IsUnderline(&separator, {line->GetRect(), line->GetWordFragments()}))
            continue;
        const Kst::rational proportion(getLineCoreWidth(*line), line->GetRect().Height());
        const CQuality shapeQuality = RisingQuality(proportion, {1, Kst::rational(5, 2)});
        // The worst quality is among the values so that a line that is underlined but reads badly
        // still gives a defined result. Without any such line the quality stays undefined, which
        // the caller relies on.
        quality = std::max({quality, CQuality::WorstQuality, shapeQuality * line->GetTextQuality()});
    }
    return quality;
}

CQuality CGraphicChartsExtractor::calculateXPicturesQuality(const CGraphicChart& chart) const {
    if (isDigitalPage || !pageObjects->IsSourceImageSynthetic())
        return CQuality::BestQuality;
    long long weight = 0;
    long long picturesWeight = 0;
    for (const CWordFragment* word : chart.GetWordFragments()) {
        // Words weigh by area and by how far their quality is from 1024. A word of 1000 pixels and
        // quality 256 weighs 750, while one of quality 1024 weighs nothing.
        const int doubt = std::abs(1024 - word->GetQuality().GetValue());
        const int wordWeight = DivideRounded(word->GetRect().Area() * doubt, 1024);
        weight += wordWeight;
        if (word->IsXPicture() && isConfidentXPicture(*word))
            picturesWeight += wordWeight;
    }
    // Without any weight both bounds of the falling quality below would be zero.
    if (weight == 0)
        return CQuality::BestQuality;
    const long long area = chart.GetRect().Area();
    // The quality falls as pictures take from half to all of the weight. The second term works
    // against this when their weight comes to between 80 and 100 percent of the chart's area, that
    // is, when they nearly fill it.
    return FallingQuality(picturesWeight, {weight / 2, weight}) | RisingQuality(picturesWeight, {8 * area / 10, area});
}

bool CGraphicChartsExtractor::isConfidentXPicture(const CWordFragment& picture) const {
    Kst::CArray<const CWordFragment*> words;
    CollectObjectsIntersectingRect(extractedObjects->GetWordFragments(), picture.GetRect(), words);
    // The picture may be among the words collected, so it has to be excluded here, or its own X
    // object could count against it.
    const bool isAnyOther = std::ranges::any_of(
        words, [&picture](const CWordFragment* word) { return word != &picture && word->GetXObjectInfo() != nullptr; });
    // The picture must be the only X object in its place, and at least one word there must have a
    // quality above 819.
    return !isAnyOther &&
        std::ranges::any_of(words, [](const CWordFragment* word) { return word->GetQuality() > 819; });
}

}
