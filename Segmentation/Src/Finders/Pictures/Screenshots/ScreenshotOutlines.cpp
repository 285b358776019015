/*
 * Finds the separators that may outline a window or a button and sorts them onto the four sides of
 * a box. The constructor turns the edges of inverted zones into separators one pixel thick.
 * CollectSeparatorsNear joins them with the black and gradient separators of the page, and MakeBox
 * keeps those that run along a side. The two Build methods differ in their tolerances and in what
 * they filter out. Zone edges are handed out by pointer, so this object has to outlive the boxes.
 */
#include "Finders/Pictures/Screenshots/ScreenshotOutlines.h"

#include "Finders/Pictures/Screenshots/ScreenshotsArea.h"
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Far above the limits of 10 and 8 in CScreenshotsArea::IsSharpEdge, so zone edges pass there as
// sharp.
constexpr int ZoneEdgeStrength = 128;

// Answers where most of the zone ends, as its outline need not be straight.
CShortInterval getTypicalExtent(const CInvertedZone& zone, bool isVertical) {
    if (!zone.HasFreeShape())
        return GetExtentAlong(zone.GetRect(), isVertical);
    Kst::CArray<Kst::CRect> rects;
    zone.GetOwnRegion()->GetRects(rects);
    // Take rows 0 to 10 with a width of 30 above rows 10 to 40 with a width of 100. The begins sum
    // up to 30 at 0 and 70 at 10, the ends to 100 at 40 alone, so the medians give 10 to 40 and
    // the narrow top is ignored.
    Kst::CArray<CWeightedValue> begins;
    Kst::CArray<CWeightedValue> ends;
    for (const Kst::CRect& rect : rects) {
        const CShortInterval extent = GetExtentAlong(CSRect(rect), isVertical);
        const int weight = isVertical ? rect.Width() : rect.Height();
        // Where one rectangle goes on as another they cancel out.
        begins.Append({{extent.Begin, weight}, {extent.End, -weight}});
        ends.Append({{extent.End, weight}, {extent.Begin, -weight}});
    }
    for (Kst::CArray<CWeightedValue>* values : {&begins, &ends}) {
        SortAndMergeValueCounts(*values);
        RemoveIf(*values, [](const CWeightedValue& value) { return value.Weight < 1; });
        // A median needs at least one value, so the bounding rectangle stands in when nothing is
        // left.
        if (values->IsEmpty())
            return GetExtentAlong(zone.GetRect(), isVertical);
    }
    return {CalculateWeightedMedian(begins), CalculateWeightedMedian(ends)};
}

// Finds the side of the rectangle that the separator runs along.
CSeparatorsBoxSide* findSide(const CSRect& rect, const CSRect& separator, bool isVertical, int along, int across,
    CSeparatorsBoxSide& nearSide, CSeparatorsBoxSide& farSide) {
    const CShortInterval span = GetExtentAlong(rect, isVertical);
    const CShortInterval extent = GetExtentAlong(separator, isVertical);
    // More than half of the separator has to run beside the rectangle. With a tolerance of 10 and
    // a span of 100 to 200, a separator from 95 to 160 passes: it sticks out by 5, and 60 of its
    // 65 pixels are common.
    if (span.Begin - extent.Begin > along || extent.End - span.End > along ||
        GetCommonLength(span, extent) < extent.Length() / 2 + 1)
        return nullptr;
    const CShortInterval sides = GetExtentAlong(rect, !isVertical);
    const CShortInterval position = GetExtentAlong(separator, !isVertical);
    // The thickness is added because a thick separator may lie on either side of the edge. With a
    // thickness of 2 and a tolerance of 3, up to 4 pixels are accepted. The near side is tried
    // first and wins in a very narrow rectangle.
    const int distance = position.Length() + across;
    if (std::abs(sides.Begin - position.Begin) < distance)
        return &nearSide;
    return std::abs(sides.End - position.End) < distance ? &farSide : nullptr;
}

}

CScreenshotOutlines::CScreenshotOutlines(const CScreenshotsArea& area) : area(area) {
    auto zones = area.ExtractedObjects.GetInvertedZones().FindInRect(area.Rect);
    for (const CInvertedZone* zone : zones)
        addZoneEdges(*zone);
}

void CScreenshotOutlines::addZoneEdges(const CInvertedZone& zone) {
    const CSRect& rect = zone.GetRect();
    const CShortInterval rows = getTypicalExtent(zone, true);
    addEdge({rect.Left, rows.Begin, rect.Right, rows.Begin + 1}, false);
    // Ends are exclusive, so the last row of the zone starts one before its end.
    addEdge({rect.Left, rows.End - 1, rect.Right, rows.End}, false);
    // A zone lower than a window may be gives just its upper and lower edges.
    if (rect.Height() < area.TallLimit)
        return;
    const CShortInterval columns = getTypicalExtent(zone, false);
    addEdge({columns.Begin, rect.Top, columns.Begin + 1, rect.Bottom}, true);
    addEdge({columns.End - 1, rect.Top, columns.End, rect.Bottom}, true);
}

void CScreenshotOutlines::addEdge(const CSRect& rect, bool isVertical) {
    // An edge that leaves the region in part is dropped whole, not cut.
    if (!area.Region->ContainsRect(rect))
        return;
    const Kst::CPtr<CGradientSeparator> edge = new CGradientSeparator(rect, isVertical, CQuality::BestQuality);
    edge->SetStrength(ZoneEdgeStrength);
    zoneEdges.Add(edge);
}

void CScreenshotOutlines::MakeBox(const CSRect& rect, const CSeparators& horizontal, const CSeparators& vertical,
    int along, int across, CSeparatorsBox& box) const {
    // Separators left from an earlier use would otherwise stay on the sides.
    box = {};
    box.Rect = rect;
    const auto addToSides = [&](const CSeparators& separators, bool isVertical, CSeparatorsBoxSide& nearSide,
                                CSeparatorsBoxSide& farSide) {
        for (const CSeparatorVariant& separator : separators) {
            CSeparatorsBoxSide* const side =
                findSide(rect, separator.GetRect(), isVertical, along, across, nearSide, farSide);
            if (side != nullptr)
                side->Separators.Add(separator);
        }
        // The rectangle of a side is brought up to date after its last separator has been added.
        nearSide.RecalculateRect();
        farSide.RecalculateRect();
    };
    addToSides(horizontal, false, box.GetTopSide(), box.GetBottomSide());
    addToSides(vertical, true, box.GetLeftSide(), box.GetRightSide());
}

bool CScreenshotOutlines::BuildLooseBox(const CSRect& rect, CSeparatorsBox& box) const {
    // With a text height of 30 separators may lie about 5 pixels off and stick out by 15.
    const int across = area.TextHeight / 6;
    const CSRect searchRect = InflatedRect(rect, across);
    CSeparators horizontal;
    CollectSeparatorsNear(searchRect, false, horizontal);
    CSeparators vertical;
    CollectSeparatorsNear(searchRect, true, vertical);
    // On failure the box is left as it was. Success does not promise four covered sides, since the
    // lists may hold separators that MakeBox then turns down.
    if (horizontal.IsEmpty() || vertical.IsEmpty())
        return false;
    MakeBox(rect, horizontal, vertical, area.TextHeight / 2, across, box);
    return true;
}

void CScreenshotOutlines::BuildBoxAroundObject(const CSRect& object, int along, int across, CSeparatorsBox& box) const {
    const CSRect searchRect = InflatedRect(object, across);
    CSeparators horizontal;
    CollectSeparatorsNear(searchRect, false, horizontal);
    // A horizontal separator thicker than a third of the object, more than 10 pixels for one 30
    // high, is taken for something other than its border. Vertical ones are not filtered.
    RemoveIf(horizontal,
        [&object](const CSeparatorVariant& separator) { return separator.GetHeight() > object.Height() / 3; });
    CSeparators vertical;
    CollectSeparatorsNear(searchRect, true, vertical);
    MakeBox(object, horizontal, vertical, along, across, box);
}

void CScreenshotOutlines::CollectSeparatorsNear(const CSRect& rect, bool isVertical, CSeparators& separators) const {
    if (isVertical)
        CollectSeparatorVariantsOfSecondSet(area.ExtractedObjects, rect, {SK_Black, SK_Gradient}, separators);
    else
        CollectSeparatorVariantsOfFirstSet(area.ExtractedObjects, rect, {SK_Black, SK_Gradient}, separators);
    // Zone edges are added by direction alone, wherever they lie; MakeBox sorts out the distant
    // ones. The list is added to and not emptied first.
    for (const Kst::CPtr<CGradientSeparator>& edge : zoneEdges) {
        if (edge->IsVertical() == isVertical)
            separators.Add(edge.Ptr());
    }
}

}
