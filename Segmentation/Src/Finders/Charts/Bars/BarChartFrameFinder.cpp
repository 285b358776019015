/*
 * Searches the separators around a chart's bars for a frame, either a box in perspective or a
 * plain rectangle. Both public methods first make a list of search rectangles, sorted by area,
 * from the registered area objects and one widened rectangle. The perspective search tries them
 * one by one and stops at the first frame that encloses the bars, while the rectangle search joins
 * them into one region and picks the largest fitting box. The caller's frame is written only on
 * success.
 */
#include "Finders/Charts/Bars/BarChartFrameFinder.h"

#include "Finders/Separators/SeparatorsBoxesBuilder.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <SeparatorsBoxesBuildingParams.h>

namespace Folian {

namespace {

// At 4 pixels to a point this is 10 pixels.
const Kst::rational MaxBaseDistance(5, 2); // points

// Do an edge of the one and an edge of the other, in both directions, lie together?
bool meetInCorner(const CSeparatorVariant& horz, const CSeparatorVariant& vert, int tolerance) {
    Kst::Check(horz.IsVertical() != vert.IsVertical());
    const CSRect& a = horz.GetRect();
    const CSRect& b = vert.GetRect();
    const auto areEndsNear = [tolerance](int begin1, int end1, int begin2, int end2) {
        return std::min({std::abs(begin1 - begin2), std::abs(end1 - end2), std::abs(begin1 - end2),
                   std::abs(end1 - begin2)}) <= tolerance;
    };
    return areEndsNear(a.Left, a.Right, b.Left, b.Right) && areEndsNear(a.Top, a.Bottom, b.Top, b.Bottom);
}

CSeparatorsBoxSide makeSide(const CSeparatorVariant& separator) {
    CSeparatorsBoxSide side;
    side.Rect = separator.GetRect();
    side.Separators.Add(separator);
    return side;
}

}

CBarChartFrameFinder::CBarChartFrameFinder(const IExtractedObjects* objects, int textHeight)
    : objects(objects), textHeight(textHeight), resolution(objects->GetResolution()) {
    Kst::Check(textHeight >= 1);
}

bool CBarChartFrameFinder::FindFrame(const CSRect& area, CBarChartFrame& frame) const {
    return !area.IsEmpty() &&
        findThreeDimensionalFrame(getSearchRects(area, InflatedRect(area, 2 * textHeight)), area, frame);
}

bool CBarChartFrameFinder::FindFrameForChart(const CBarChart& chart, CBarChartFrame& frame) const {
    if (chart.HasFrame() || chart.GetBars().IsEmpty())
        return false;
    const CSRect barsRect = chart.GetBarsRect();
    const Kst::CArray<CSRect> searchRects = getSearchRects(barsRect, InflatedRect(chart.GetRect(), 4 * textHeight));
    // A plain rectangle is looked for only when no box in perspective encloses the bars.
    return findThreeDimensionalFrame(searchRects, barsRect, frame) || findBoxFrame(chart, searchRects, frame);
}

// Answers the places to look for a frame around the bars, the tightest one first.
Kst::CArray<CSRect> CBarChartFrameFinder::getSearchRects(const CSRect& inner, const CSRect& lastRect) const {
    Kst::CArray<CSRect> rects;
    for (const CRectangularArea* object : areaObjects) {
        // An object may miss the bars by up to a text height, but the search reaches only a third
        // of that beyond it, enough for separators on its border.
        if (InflatedRect(object->GetRect(), textHeight).IncludesRect(inner))
            rects.Add(InflatedRect(object->GetRect(), textHeight / 3));
    }
    // Added in any case, so the list is never empty. It is sorted along with the others by area.
    rects.Add(lastRect);
    rects.QuickSort([](const CSRect& a, const CSRect& b) { return a.Area() < b.Area(); });
    return rects;
}

bool CBarChartFrameFinder::findThreeDimensionalFrame(
    const Kst::CArray<CSRect>& searchRects, const CSRect& inner, CBarChartFrame& frame) const {
    return std::ranges::any_of(searchRects, [&](const CSRect& rect) {
        CBarChartFrame found;
        // A local frame is filled first, so that one which does not enclose the bars leaves the
        // caller's untouched and the next rectangle is tried.
        if (!findThreeDimensionalFrame(rect, found) || !found.Box.Rect.IncludesRect(inner))
            return false;
        frame = found;
        return true;
    });
}

// Finds the outline of a box in perspective: its front edges meet at the bottom left, and those of the back wall, which
// is shifted up and to the right, at the top right. No separator joins them.
bool CBarChartFrameFinder::findThreeDimensionalFrame(const CSRect& rect, CBarChartFrame& frame) const {
    Kst::CArray<CSeparatorVariant> horz;
    Kst::CArray<CSeparatorVariant> vert;
    CollectBarSeparators(*objects, rect, false, false, horz);
    CollectBarSeparators(*objects, rect, true, false, vert);
    // This also ensures that min_element below has something to point to.
    if (horz.Size() < 2 || vert.Size() < 2)
        return false;
    const auto findFirst = [](const Kst::CArray<CSeparatorVariant>& separators, auto isBefore) {
        return *std::ranges::min_element(separators, isBefore);
    };
    using CVariant = CSeparatorVariant;
    // The outermost separator on each of the four sides is taken, so a stray line further out
    // makes this rectangle fail, and a tighter one may still succeed.
    const CVariant top = findFirst(horz, [](const CVariant& a, const CVariant& b) { return a.GetTop() < b.GetTop(); });
    const CVariant bottom =
        findFirst(horz, [](const CVariant& a, const CVariant& b) { return a.GetBottom() > b.GetBottom(); });
    const CVariant left =
        findFirst(vert, [](const CVariant& a, const CVariant& b) { return a.GetLeft() < b.GetLeft(); });
    const CVariant right =
        findFirst(vert, [](const CVariant& a, const CVariant& b) { return a.GetRight() > b.GetRight(); });

    const int tolerance = 4 * textHeight / 5;
    const int cornerTolerance = textHeight / 4;
    // The shift of the back wall is measured at two opposite corners, which must agree. Take a
    // front from (100, 200) to (500, 500) and a back wall moved 60 right and 40 up: the top line
    // starts at x 160, 60 from the left edge, and the right edge stands at x 560, 60 from the end
    // of the bottom line. The vertical gaps are both 40.
    const int depthX = CalculateHorzGap(top.GetRect(), left.GetRect());
    const int depthY = CalculateVertGap(top.GetRect(), left.GetRect());
    const bool isBox = std::abs(top.GetWidth() - bottom.GetWidth()) <= tolerance &&
        std::abs(left.GetHeight() - right.GetHeight()) <= tolerance &&
        std::abs(CalculateHorzGap(right.GetRect(), bottom.GetRect()) - depthX) <= tolerance &&
        std::abs(depthY - CalculateVertGap(right.GetRect(), bottom.GetRect())) <= tolerance &&
        3 * depthY <= 2 * left.GetHeight() && meetInCorner(bottom, left, tolerance) &&
        meetInCorner(top, right, cornerTolerance) && !meetInCorner(bottom, right, cornerTolerance) &&
        (!meetInCorner(top, left, cornerTolerance) || hasInnerEdge(top, left));
    if (!isBox)
        return false;
    frame.Type = BCF_ThreeDimensional;
    frame.Box.SetSides(makeSide(left), makeSide(top), makeSide(right), makeSide(bottom));
    frame.Box.Rect = {left.GetLeft(), top.GetTop(), right.GetRight(), bottom.GetBottom()};
    return true;
}

// Is the left edge of the back wall drawn?
bool CBarChartFrameFinder::hasInnerEdge(const CSeparatorVariant& top, const CSeparatorVariant& left) const {
    const int tolerance = 4 * textHeight / 5;
    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*objects, InflatedRect(top.GetRect(), 0, tolerance), true, false, separators);
    return std::ranges::any_of(separators, [&](const CSeparatorVariant& separator) {
        // The left half of the top line is asked for because the right edge meets that line too,
        // at its other end.
        return separator.GetRect() != left.GetRect() && separator.GetCenterX() < top.GetCenterX() &&
            meetInCorner(top, separator, tolerance);
    });
}

// Finds the largest box around the bars with a side on their base line.
bool CBarChartFrameFinder::findBoxFrame(
    const CBarChart& chart, const Kst::CArray<CSRect>& searchRects, CBarChartFrame& frame) const {
    const CSRect barsRect = chart.GetBarsRect();
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(searchRects);
    // Separators deep among the bars are kept out of the search. A rim of one text height inside
    // the bars' rectangle stays, so that sides close to the bars, such as the base line, are still
    // found.
    region->SubtractRect(InflatedRect(barsRect, -textHeight));

    CSeparatorsBoxesBuilder builder(region.Ptr(), resolution, {}, {});
    // Doubtful boxes are kept as well, since the choice among them is made below.
    builder.GetParams().SetOpenBoxesAllowed(true);
    builder.GetParams().SetConflictingBoxesKept(true);
    builder.GetParams().SetCrossedBoxesKept(true);
    builder.AddBlackSeparators(true, *objects);
    builder.AddGradientSeparators(true, *objects);
    Kst::CArray<CSeparatorsBox> boxes;
    builder.BuildBoxes(boxes, nullptr);

    const int tolerance = ConvertPointsToPixels(MaxBaseDistance, resolution);
    const CSeparatorsBox* largest = nullptr;
    for (const CSeparatorsBox& box : boxes) {
        // The base line must lie on a side of the box, so a box around the whole chart with its
        // labels is passed over even if it is larger. Of boxes with equal area the first one
        // stays.
        if (InflatedRect(box.Rect, tolerance).IncludesRect(barsRect) && !box.GetInnerRect().IsEmpty() &&
            chart.GetBase().GetDistance(box.Rect) <= tolerance &&
            (largest == nullptr || box.Rect.Area() > largest->Rect.Area()))
            largest = &box;
    }
    if (largest == nullptr)
        return false;
    // Copies the box, as largest points into the local array.
    frame = {BCF_Box, *largest};
    return true;
}

}
