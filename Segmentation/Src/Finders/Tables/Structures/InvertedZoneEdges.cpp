#include "Finders/Tables/Structures/InvertedZoneEdges.h"

#include <Histogram.h>
#include <Region.h>
#include <RegionTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// In line heights
constexpr int MaxSignHeight = 2;
constexpr int MaxSignWidth = 8;

// Finds the first or last edge among the zone's rectangles. Edges that touching rectangles have in common cancel out.
int findEdge(const Kst::CArray<CSRect>& rects, bool isVertical, bool isFirst) {
    Kst::CArray<CWeightedValue> edges;
    for (const CSRect& rect : rects) {
        const int begin = isVertical ? rect.Left : rect.Top;
        const int end = isVertical ? rect.Right : rect.Bottom;
        const int length = GetSizeAlong(rect, isVertical);
        edges.Add({begin, isFirst ? length : -length});
        edges.Add({end, isFirst ? -length : length});
    }
    SortAndMergeValueCounts(edges);
    Kst::CArray<CWeightedValue> outerEdges;
    for (const CWeightedValue& edge : edges) {
        if (edge.Weight >= 1)
            outerEdges.Add(edge);
    }
    return CalculateWeightedMedian(outerEdges);
}

}

CShortInterval GetInvertedZoneEdges(const CInvertedZone& zone, bool areVertical) {
    const CSRect& zoneRect = zone.GetRect();
    if (!zone.HasFreeShape() || zone.GetOwnRegion()->IsEmpty())
        return areVertical ? CShortInterval(zoneRect.Left, zoneRect.Right)
                           : CShortInterval(zoneRect.Top, zoneRect.Bottom);
    Kst::CArray<CSRect> rects;
    GetRegionRects(*zone.GetOwnRegion(), rects);
    return {findEdge(rects, areVertical, true), findEdge(rects, areVertical, false)};
}

bool IsSignInLine(const CInvertedZone& zone, int lineHeight) {
    return zone.GetRect().Height() <= MaxSignHeight * lineHeight && zone.GetRect().Width() <= MaxSignWidth * lineHeight;
}

}
