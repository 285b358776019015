#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/RemovedNoise.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// From the border of the frame to a noise separator, and to one of the document; text heights.
const Kst::rational NoiseDistance(4, 365);
const Kst::rational DocumentDistance(2141, 1178);

CQuality calculateBorderQuality(const CBlackSeparator& separator, const CSRect& frame, int textHeight) {
    const int distance = CalculateBorderDistance(separator.GetRect(), frame, separator.IsVertical());
    return FallingQuality(distance, {(NoiseDistance * textHeight).Round(), (DocumentDistance * textHeight).Round()});
}

// How surely separators are noise, by what they belong to if they are not.
class CNoiseSeparatorRating {
public:
    explicit CNoiseSeparatorRating(const CComparatorsCommonData& data)
        : data(data), contextObjects(*data.ContextObjects), textHeight(contextObjects.TextHeight) {}

    std::array<CQuality, 8> Rate(const CBlackSeparator& separator) const {
        const CSRect& rect = separator.GetRect();
        const CQuality boxes = GetOppositeQuality(findBoxQuality(rect));
        const CQuality conglomerates = GetOppositeQuality(findConglomerateQuality(rect));
        const CQuality zones = rateInvertedZonesAbsence(separator);
        std::array<CQuality, 8> qualities = AppendProduct<7>({
            calculateBorderQuality(separator, data.GetFrame(), textHeight),
            ratePicturesAbsence(separator),
            FallingQuality(std::min(rect.Width(), rect.Height()), {textHeight / 2, textHeight}),
            rateTablesAbsence(separator),
            zones,
            conglomerates,
            boxes,
        });
        std::swap(qualities[4], qualities[6]); // their order in the result is not that of the product
        return qualities;
    }

private:
    const CComparatorsCommonData& data;
    const CShadowContextObjects& contextObjects;
    const int textHeight;

    static CQuality calculateCoveredShare(const CBlackSeparator& separator, const CSRect& rect) {
        const CShortInterval extent = GetExtentAlong(separator.GetRect(), separator.IsVertical());
        return CQuality(GetCommonLength(extent, GetExtentAlong(rect, separator.IsVertical())), extent.Length());
    }

    // Rates a large object beside the separator or under it.
    CQuality rateNeighbour(const CBlackSeparator& separator, const CSRect& rect, long long area) const {
        const int gap = CalculateHorzGap(separator.GetRect(), rect) + CalculateVertGap(separator.GetRect(), rect);
        const long long unit = GetSquaredTextHeight(data);
        return FallingQuality(gap, {0, textHeight}) * RisingQuality(area, {200 * unit, 500 * unit}) *
            calculateCoveredShare(separator, rect);
    }

    CQuality ratePicturesAbsence(const CBlackSeparator& separator) const {
        CQuality quality = CQuality::BestQuality;
        for (const Kst::CPtr<Image::IRegion>& picture : contextObjects.PictureRegions) {
            const CSRect rect(picture->GetBoundingRect());
            quality = quality * GetOppositeQuality(rateNeighbour(separator, rect, picture->GetArea()));
        }
        return quality;
    }

    CQuality rateInvertedZonesAbsence(const CBlackSeparator& separator) const {
        const CSRect widened = InflatedRect(separator.GetRect(), textHeight);
        auto zones = data.PageObjects->GetExtractedObjects()->GetInvertedZones().FindInRect(widened);
        CQuality quality = CQuality::BestQuality;
        for (const CInvertedZone* const zone : zones) {
            const long long area = zone->GetRegion()->GetArea();
            quality =
                quality * GetOppositeQuality(rateNeighbour(separator, zone->GetRect(), area) * zone->GetQuality());
        }
        return quality;
    }

    CQuality rateTablesAbsence(const CBlackSeparator& separator) const {
        const CSRect widened = InflatedRect(separator.GetRect(), textHeight / 5);
        CQuality quality = CQuality::BestQuality;
        for (const CTableSplitLine& table : contextObjects.TableHypotheses) {
            if (!table.Rect.Intersects(widened))
                continue;
            const CQuality share = calculateCoveredShare(separator, table.Rect);
            const CQuality tableQuality = contextObjects.TableQualities.Get(table.Id);
            quality = GetOppositeQuality(tableQuality.IsDefined() ? tableQuality * share : share) * quality;
        }
        return quality;
    }

    // Rates the frame with the most text among those that the separator meets.
    CQuality findBoxQuality(const CSRect& rect) const {
        CQuality quality = CQuality::WorstQuality;
        for (const CSeparatorsBox& box : contextObjects.SeparatorsBoxes)
            addFrame(rect, box.Rect, quality);
        return quality;
    }
    CQuality findConglomerateQuality(const CSRect& rect) const {
        CQuality quality = CQuality::WorstQuality;
        for (const CSeparatorsConglomeratesSet* const set : contextObjects.SeparatorsConglomerates)
            addFrame(rect, set->GetRect(), quality);
        return quality;
    }
    void addFrame(const CSRect& rect, const CSRect& frame, CQuality& quality) const {
        if (frame.Intersects(rect))
            quality = std::max(quality, CalculateFramedTextQuality(contextObjects, frame));
    }
};

}

CQuality CalculateNoiseSeparatorBorderQuality(const CBlackSeparator& separator, Scrivo::IPageObjects& pageObjects,
    const Image::IRegion& area, bool isDoublePagePart, int textHeight) {
    const CSRect frame =
        isDoublePagePart ? CSRect(area.GetBoundingRect()) : pageObjects.GetExtractedObjects()->GetPageRect();
    return calculateBorderQuality(separator, frame, textHeight);
}

// Compares by the noise separators that each hypothesis removes. A separator counts by its length in inches.
std::array<double, 8> CompareByRemovedSeparatorsNoise(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    const CNoiseSeparatorRating rating(data);
    return CompareMerits(pair, [&](const CShadowHypothesis& removing, const CShadowHypothesis& keeping) {
        Kst::CFastArray<const CBlackSeparator*, 64> separators;
        CRemovedArea(removing, keeping).CollectBlackSeparators(separators);
        std::array<double, 8> sums{};
        for (const CBlackSeparator* const separator : separators) {
            const CSRect& rect = separator->GetRect();
            AddQualities(rating.Rate(*separator),
                static_cast<double>(std::max(rect.Width(), rect.Height())) / data.Resolution, sums);
        }
        return sums;
    });
}

}
