/*
 * Measures shared by several comparisons: the distance to a frame, text cut by a structure, the
 * area kept and the quality of a chart. They hold no state and work in pixels or qualities, which
 * the callers weigh.
 */
#include "Finders/Shadows/Comparison/ShadowMeasures.h"

#include <algorithm>
#include <cstdlib>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

int CalculateBorderDistance(const CSRect& rect, const CSRect& frame, bool isVertical) {
    const CShortInterval extent = GetExtentAcross(rect, isVertical);
    const CShortInterval frameExtent = GetExtentAcross(frame, isVertical);
    return std::min(std::abs(frameExtent.Begin - extent.Begin), std::abs(frameExtent.End - extent.End));
}

CQuality CalculateUncutTextQuality(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines, int tolerance) {
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* const line : lines) {
        // Doubtful lines may be no text, so cutting them proves nothing.
        if (line->GetTextQuality() < MinSureLineQuality)
            continue;
        const bool isVertical = line->IsVertical();
        const CShortInterval text = GetExtentAlong(line->GetRect(), isVertical);
        const CShortInterval structure = GetExtentAlong(rect, isVertical);
        const int distance = tolerance * GetSizeAcross(line->GetRect(), isVertical);
        const CShortInterval core(structure.Begin + distance, structure.End - distance);
        const bool isOutside = text.Begin < structure.Begin - distance || text.End > structure.End + distance;
        if (isOutside && GetCommonLength(text, core) > 0)
            quality = quality * GetOppositeQuality(line->GetTextQuality());
    }
    return quality;
}

long long CalculateKeptAreaDifference(const CShadowHypothesesPair& pair, const CSRect& rect) {
    return IntersectRects(rect, pair.First.FinderResult->Rect).Area() -
        IntersectRects(rect, pair.Second.FinderResult->Rect).Area();
}

CQuality CalculateChartQuality(const CChart& chart) {
    return RisingQuality(chart.GetQuality().GetValue(), {307, 921});
}

}
