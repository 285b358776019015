/*
 * Decides whether a picture is preferred to a screenshot or to a chart that claims the same place
 * on the page. Both entry points are chains of tests in which the first decisive one returns, so
 * later tests see just the pairs left open: strong structural evidence comes first, then
 * containment in a much larger rectangle, and quality near the end. For a bar chart two opposite
 * questions are asked in turn, whether the chart accounts for the picture and, failing that,
 * whether the picture holds too much that the chart leaves over. Lengths given in points are
 * scaled by the resolution of the context, and no state is kept between calls.
 */
#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <RleImageTools.h>
#include <Rounding.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// At 300 dpi these 8 points are about 33 pixels; hasWindowHeader uses them as a floor under the
// height of a line.
constexpr int MinWindowLineHeight = 8; // points
constexpr int MinPictureRunLength = 4; // points
constexpr int BarsTolerance = 3; // points
const CQuality BarsExplainPictureQuality = 921;
const CQuality PictureOutweighsBarsQuality = 716;

// The length of the separators inside a rectangle, without those on its edges.
int measureInnerSeparators(const CConflictContext& context, const CSRect& rect) {
    // One point of slack lets a separator that runs slightly beside an edge still count as the
    // edge itself, so a frame does not count as its own content.
    const int tolerance = ConvertPointsToPixels(1, context.Resolution);
    int length = 0;
    for (bool isVertical : {false, true}) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(
            *context.PageObjects->GetExtractedObjects(), rect, isVertical, {SK_Black, SK_Gradient}, separators);
        const CShortInterval edges = CSplitPoint::GetExtentAcross(isVertical, rect);
        for (const CSeparatorVariant& separator : separators) {
            Kst::Check(!separator.GetRect().IsEmpty());
            const CShortInterval extent = CSplitPoint::GetExtentAcross(isVertical, separator.GetRect());
            // The edge is passed as an interval without length, so the gap is measured from the
            // nearer side of the separator and its thickness does not matter.
            const bool isOnEdge = CalculateGap(extent.Begin, extent.End, edges.Begin, edges.Begin) < tolerance ||
                CalculateGap(extent.Begin, extent.End, edges.End, edges.End) < tolerance;
            if (!isOnEdge)
                length += CSplitPoint::GetExtentAlong(isVertical, separator.GetRect()).Length();
        }
    }
    return length;
}

// Whether the header strip of a window is light on dark.
bool isHeaderInverted(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot) {
    const CSRect& header = screenshot.GetHeaderRect();
    auto zones = context.PageObjects->GetExtractedObjects()->GetInvertedZones().FindInRect(header);
    // The zones are united into one rectangle first, so gaps between them count as inverted too:
    // two zones at the far ends of the strip cover all of it.
    return IntersectRects(UniteRects(zones), header).Area() > 3 * header.Area() / 4;
}

// Whether the window has a high header that differs from the page. A light one also needs lines in the window below it.
bool hasWindowHeader(const CConflictContext& context, const CScreenshotDocumentModelObject& screenshot) {
    if (screenshot.GetHeaderHeight() <= context.Distance || !IsScreenshotToned(context, screenshot))
        return false;
    if (!screenshot.IsHeaderFound() || isHeaderInverted(context, screenshot))
        return true;
    const int lineHeight = std::max(
        {ConvertPointsToPixels(MinWindowLineHeight, context.Resolution), context.Distance, screenshot.GetTextHeight()});
    // The ramp scales with the tallest of the three heights. With a line height of 20 pixels it
    // runs from 400 to 1000 pixels of separators, and a rating just above the worst is enough.
    return RateLarge(measureInnerSeparators(context, screenshot.GetExtendedRect()), 20 * lineHeight, 50 * lineHeight) >
        CQuality::WorstQuality;
}

// Whether the common part of picture and chart consists of thin lines, as graphs do.
bool isLineArt(const CConflictContext& context, const CSRect& rect) {
    const IExtractedObjects& objects = *context.PageObjects->GetExtractedObjects();
    // At 300 dpi the limit is about 17 pixels. The rectangle is cut to the page before the run
    // lengths are read.
    return CalculateMeanRunLength(*objects.GetRunLengthImage(), IntersectRects(rect, objects.GetPageRect())) <
        ConvertPointsToPixels(Kst::rational(MinPictureRunLength), context.Resolution);
}

bool coversMostOf(const CSRect& common, const CSRect& rect) {
    // The comparison is strict: of an area of 1000, 950 is not enough and 951 is. An empty
    // rectangle is not covered, since 0 is not greater than 0.
    return 100 * common.Area() > 95 * rect.Area();
}

bool doBarsStickOut(const CConflictContext& context, const CBarChart& chart, const CSRect& rect) {
    const CSRect bars = UniteRects(chart.GetBars());
    const int tolerance = ConvertPointsToPixels(BarsTolerance, context.Resolution);
    // The extent is taken in the direction in which the bars follow one another, which is vertical
    // for horizontal bars. With a tolerance of 12 and a rectangle beginning at 100, bars that
    // begin at 87 stick out and bars that begin at 88 do not.
    const CShortInterval barsExtent = CSplitPoint::GetExtentAlong(chart.IsHorizontal(), bars);
    const CShortInterval extent = CSplitPoint::GetExtentAlong(chart.IsHorizontal(), rect);
    return barsExtent.Begin + tolerance < extent.Begin || extent.End < barsExtent.End - tolerance;
}

// How much of the picture is only the labels of the axes.
CQuality rateLabelsInPicture(
    const CConflictContext& context, const CPictureDocumentModelObject& picture, const CBarChart& chart) {
    Kst::CArray<CSRect> labels;
    for (const CChartAxis& axis : chart.GetAxes().Axes) {
        if (axis.IsPresent())
            labels.Add(axis.Labels.Rect);
    }
    // The area is judged in absolute terms and not as a share of the picture: a distance of 10
    // gives a ramp from 1000 to 4000 pixels. Widening before the multiplication keeps the square
    // from overflowing an int.
    const long long unit = static_cast<long long>(context.Distance) * context.Distance;
    return RateLarge(
        CreateRegionFromRects(labels)->GetCommonArea(*picture.GetPictureRect().Region), 10 * unit, 40 * unit);
}

CQuality rateLinesInFrame(const CConflictContext& context, const CBarChart& chart) {
    const CSeparatorsBox& frame = chart.GetFrame().Box;
    // Compares the lines inside with the perimeter of the frame, which must not be zero. A frame
    // of 200 by 100 has a perimeter of 600, so 3000 pixels of inner lines give 5, the middle of
    // the ramp.
    const Kst::rational ratio(
        measureInnerSeparators(context, frame.GetInnerRect()), 2 * (frame.Rect.Width() + frame.Rect.Height()));
    return RisingQuality(ratio, {4, 6});
}

bool doesBarChartExplainPicture(
    const CConflictContext& context, const CPictureDocumentModelObject& picture, const CBarChart& chart) {
    // Axes from both pairs settle the matter before frames and labels are looked at.
    if (chart.GetAxes().HasFirstPairAxis() && chart.GetAxes().HasSecondPairAxis())
        return true;
    const bool hasFrame = chart.GetFrame().Type != BCF_None;
    const CSRect& frameRect = chart.GetFrame().Box.Rect;
    const CSRect& pictureRect = picture.GetPictureRect().Rect;
    const bool hasBox = picture.HasSeparatorsBox();
    // A picture with its own box of separators needs no comparison with the chart's frame. Without
    // one, the two must be shown below to be the same rectangle.
    bool isFrameOfPicture = hasBox;
    if (!hasBox) {
        const Image::IRegion& region = *picture.GetPictureRect().Region;
        // The bounding rectangle stands for the region just when the region is rectangular; an
        // irregular one would seem to match a frame that it does not fill.
        if (hasFrame && region.IsRectangular()) {
            const CSRect bounds(region.GetBoundingRect());
            const CSRect common = IntersectRects(bounds, frameRect);
            // Coverage is tested both ways, because a small frame deep inside a large picture
            // would pass the test for the frame alone.
            isFrameOfPicture = coversMostOf(common, bounds) && coversMostOf(common, frameRect);
        }
        // With no box, no matching frame and no XPictures there is little to weigh, so one axis or
        // a frame is enough for the chart.
        if (!isFrameOfPicture && picture.GetXPictures().IsEmpty())
            return chart.GetAxes().HasAnyAxis() || hasFrame;
    }
    if (isFrameOfPicture && doBarsStickOut(context, chart, hasBox ? pictureRect : frameRect))
        return true;
    // A picture may have a box while the chart has no frame, so hasFrame is tested again before
    // the frame is measured.
    const CQuality linesQuality =
        isFrameOfPicture && hasFrame ? rateLinesInFrame(context, chart) : CQuality::WorstQuality;
    return (linesQuality | rateLabelsInPicture(context, picture, chart)) > BarsExplainPictureQuality;
}

// Measures what the chart does not explain of the objects in the picture, by their weight.
int measureUncoveredWeight(const CConflictContext& context, const CPicturePart& picture, const CBarChart& chart) {
    auto objects = context.PageObjects->GetExtractedObjects()->GetWeightedObjects().FindInRect(picture.Rect);
    long long weight = 0;
    for (const CWeightedObject* object : objects) {
        const CSRect& rect = object->GetRect();
        long long coveredArea = 0;
        // Overlaps are summed without merging the covers, so a place under both a bar and a word
        // counts twice and the sum may exceed the area of the object.
        const auto addCover = [&](const CSRect& cover) { coveredArea += IntersectRects(cover, rect).Area(); };
        for (const CWordFragment* word : chart.GetWordFragments())
            addCover(word->GetRect());
        for (const CSRect& bar : chart.GetBars())
            addCover(bar);
        for (const CChartAxis& axis : chart.GetAxes().Axes) {
            if (!axis.IsPresent())
                continue;
            addCover(axis.Rect);
            addCover(axis.Labels.Rect);
            addCover(axis.Title.Rect);
        }
        const long long area = rect.Area();
        // The strict comparison skips fully covered objects and also those of zero area, which
        // would divide by zero. An object of area 200 and weight 50 with 140 covered adds 60 * 50
        // / 200 = 15.
        if (coveredArea < area && picture.Region->IntersectsRect(rect))
            weight += Round(static_cast<double>(area - coveredArea) * object->GetWeight() / static_cast<double>(area));
    }
    return static_cast<int>(std::min<long long>(weight, INT_MAX));
}

// How much of the frame's sides is black.
Kst::rational calculateBlackShare(const CSeparatorsBox& box) {
    long long length = 0;
    long long blackLength = 0;
    for (const CSeparatorsBoxSide* side :
        {&box.GetLeftSide(), &box.GetTopSide(), &box.GetRightSide(), &box.GetBottomSide()}) {
        for (const CSeparatorVariant& separator : side->Separators) {
            const int separatorLength = std::max(separator.GetWidth(), separator.GetHeight());
            length += separatorLength;
            blackLength += separator.IsBlack() ? separatorLength : 0;
        }
    }
    // Testing the black length also covers a box without separators, where the total length would
    // be a zero denominator.
    return blackLength > 0 ? Kst::rational(blackLength, length) : Kst::rational();
}

// Whether the chart is hardly more than a frame, and there is a lot in it that is no bar.
bool doesPictureOutweighBarChart(const CConflictContext& context, const CPictureDocumentModelObject& picture,
    const CChartDocumentModelObject& chartObject, const CBarChart& chart) {
    if (chart.GetAxes().GetAxesCount() >= 2)
        return false;
    const CSeparatorsBox& frame = chart.GetFrame().Box;
    const CSRect innerRect = frame.GetInnerRect();
    const Kst::CPtr<Image::IRegion> graphics = CreateGraphicsRegion(context, innerRect);
    // Bars are taken out first, so that what is left is the content a bar chart cannot account
    // for.
    graphics->SubtractRegion(*CreateRegionFromRects(chart.GetBars()));
    const CQuality graphicsQuality = RateLarge(graphics->GetArea(), frame.Rect.Area() / 3, 7 * frame.Rect.Area() / 10);

    // Doubt grows as the chart's quality moves away from 1024 and as the picture's quality rises.
    // It is multiplied by itself below, so that slight doubt adds little.
    const CQuality doubt = CQuality(std::abs(1024 - chartObject.GetQuality().GetValue())) * picture.GetQuality();
    CQuality quality = graphicsQuality | doubt * doubt;
    if (picture.GetXPictures().IsEmpty()) {
        // The square of the distance plus one is the least weight that starts to count. With a
        // distance of 10 and a region of 16000 pixels the ramp runs from 101 to 1101.
        const long long minWeight = static_cast<long long>(context.Distance) * context.Distance + 1;
        quality = RateLarge(measureUncoveredWeight(context, picture.GetPictureRect(), chart), minWeight,
                      minWeight + picture.GetPictureRect().Region->GetArea() / 16) |
            quality;
    } else {
        quality = quality | 256;
    }

    const int barWidth = chart.GetBarWidth();
    Kst::Check(barWidth != 0);
    const int length = CSplitPoint::GetExtentAlong(chart.IsHorizontal(), innerRect).Length();
    // Counts how many more bars would fit into the frame: a length of 300 with 5 bars of width 20
    // leaves room for (300 - 100) / 20 = 10. The check above guards this division.
    const int gapsCount = (length - barWidth * chart.GetBars().Size()) / barWidth;
    // A frame whose sides are mostly black speaks for the chart, so the rating falls once the
    // black share passes one half and is gone at three quarters.
    quality = (quality | RateLarge(gapsCount, 3, 10)) *
        FallingQuality(calculateBlackShare(frame), {Kst::rational(1, 2), Kst::rational(3, 4)});
    // This is joined after the multiplication, so a black frame cannot cancel it.
    if (!chart.GetAxes().HasFirstPairAxis())
        quality = quality | graphicsQuality * 512;
    return quality > PictureOutweighsBarsQuality;
}

}

bool PreferPictureToScreenshot(const CConflictContext& context, const CPictureDocumentModelObject& picture,
    const CScreenshotDocumentModelObject& screenshot) {
    const bool hasButtons = !screenshot.GetButtons().IsEmpty();
    const bool hasSureHeader = screenshot.GetHeaderHeight() > 0 &&
        (screenshot.HasConfidentHeader() || screenshot.GetDocumentImage() != nullptr);
    // Buttons together with a sure header that was found decide before the header is measured,
    // whatever the sizes and qualities.
    if (hasButtons && hasSureHeader && screenshot.IsHeaderFound())
        return false;
    if (hasWindowHeader(context, screenshot))
        return false;
    const CSRect& pictureRect = picture.GetPictureRect().Rect;
    if (IsInsideMuchLarger(screenshot.GetRect(), pictureRect))
        return true;
    if (IsInsideMuchLarger(pictureRect, screenshot.GetRect()))
        return false;
    // A picture inside the window is taken as part of its content when there are buttons, unless
    // the picture has a frame of its own.
    if (screenshot.GetRect().IncludesRect(pictureRect) && hasButtons && !picture.HasSeparatorsBox())
        return false;
    // The comparison is strict, so equal qualities leave the screenshot in place.
    return screenshot.GetQuality() < picture.GetQuality();
}

bool PreferPictureToChart(const CConflictContext& context, const CPictureDocumentModelObject& picture,
    const CChartDocumentModelObject& chart) {
    const TChartType type = chart.GetChart().GetType();
    if (type == CT_Bar) {
        const CBarChart& barChart = Kst::ClassCast<const CBarChart>(&chart.GetChart());
        // The order matters: a picture that the chart explains returns here and is not weighed
        // against the chart below.
        if (doesBarChartExplainPicture(context, picture, barChart))
            return false;
        if (doesPictureOutweighBarChart(context, picture, chart, barChart))
            return true;
    }
    const CSRect& pictureRect = picture.GetPictureRect().Rect;
    const CSRect& chartRect = chart.GetRect();
    if (IsInsideMuchLarger(chartRect, pictureRect))
        return true;
    if (chartRect.IncludesRect(pictureRect) &&
        (IsAreaMuchLarger(chartRect.Area(), pictureRect.Area()) ||
            !IsQualityClearlyLower(picture.GetQuality(), chart.GetQuality())))
        return false;
    if (chart.GetQuality() > picture.GetQuality())
        return false;
    const CSRect common = IntersectRects(picture.GetRect(), chartRect);
    // At this point the picture is at least as good as the chart, so it wins unless a graphic
    // chart shares thin lines with it. The test for an empty common part comes first, so that no
    // mean is taken over nothing.
    return type != CT_Graphic || common.IsEmpty() || !isLineArt(context, common);
}

}
