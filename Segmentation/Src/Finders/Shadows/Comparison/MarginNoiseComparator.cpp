#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/RemovedNoise.h"
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

CQuality rateInvertedZonesAbsence(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    auto zones = extractedObjects.GetInvertedZones().FindInRect(rect);
    CQuality quality = CQuality::BestQuality;
    for (const CInvertedZone* const zone : zones) {
        const CQuality share(IntersectRects(zone->GetRect(), rect).Area(), zone->GetRect().Area());
        quality = quality * GetOppositeQuality(zone->GetQuality() * share);
    }
    return quality;
}

CQuality rateWord(const CWordFragment& word, const CComparatorsCommonData& data) {
    const CSRect& rect = word.GetRect();
    const auto rateNearness = [&](bool isVertical) {
        return FallingQuality(
            CalculateBorderDistance(rect, data.PageRect, isVertical), {0, 2 * data.ContextObjects->TextHeight});
    };
    const CSRect& kernel = data.ContextObjects->TextKernel->Rect;
    const int kernelArea = static_cast<int>(kernel.Area());
    const CQuality size =
        RisingQuality(static_cast<int>(IntersectRects(rect, kernel).Area()), {kernelArea / 5, kernelArea});
    const CQuality quality = size * (rateNearness(true) * rateNearness(false));
    return quality == CQuality::WorstQuality
        ? quality
        : quality * rateInvertedZonesAbsence(rect, *data.PageObjects->GetExtractedObjects());
}

}

// Compares by a shadow around the page, which is read as one word that reaches from a corner over much of the text.
int CompareByRemovedMarginNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareRemovedNoiseWords(pair, data, [&](const CWordFragment& word) { return rateWord(word, data); });
}

}
