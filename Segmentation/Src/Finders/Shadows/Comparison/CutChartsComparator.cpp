#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MaxPictureWordQuality = 101;

// Share of the page.
const Kst::rational MaxChartSize(441, 1027);
const Kst::rational MinWholePageSize(873, 1097);

CQuality rateSize(const CSRect& rect, const CSRect& pageRect) {
    return FallingQuality(static_cast<int>(rect.Area()),
        {(MaxChartSize * pageRect.Area()).Round(), (MinWholePageSize * pageRect.Area()).Round()});
}

// Whether a side of the rectangle runs through an inverted zone, and so lies in the wrong place.
bool dividesInvertedZone(const CSRect& rect, const IExtractedObjects& extractedObjects, int tolerance) {
    auto zones = extractedObjects.GetInvertedZones().FindInRect(rect);
    const CSRect widened = InflatedRect(rect, tolerance);
    return std::ranges::any_of(zones, [&](const CInvertedZone* zone) {
        const CSRect& zoneRect = zone->GetRect();
        const bool isInside = zoneRect.Left + tolerance < rect.Right && rect.Left < zoneRect.Right - tolerance &&
            zoneRect.Top + tolerance < rect.Bottom && rect.Top < zoneRect.Bottom - tolerance;
        return isInside && !widened.IncludesRect(zoneRect);
    });
}

// Whether the rectangle lies in a picture, which is read as a word of low quality.
bool isInPicture(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    return std::ranges::any_of(words, [&](const CWordFragment* word) {
        return word->GetQuality() <= MaxPictureWordQuality && word->GetRect().IncludesRect(rect) &&
            word->GetRegion()->IntersectsRect(rect);
    });
}

bool hasSeparatorsOfBothKinds(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    Kst::CFastArray<CSeparatorVariant, 64> separators;
    CollectSeparatorVariantsOfSecondSet(extractedObjects, rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    if (separators.IsEmpty())
        return false;
    separators.DeleteAll();
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    return !separators.IsEmpty();
}

// Lowers the quality for long graphics, which are rather rules or margins, above all high ones.
CQuality rateElongation(const CChart& chart) {
    if (chart.GetType() != CT_Graphic)
        return CQuality::BestQuality;
    const int width = chart.GetRect().Width();
    const int height = chart.GetRect().Height();
    const CQuality quality = FallingQuality(Kst::rational(std::max(width, height), std::min(width, height)), {2, 5});
    return height > width ? quality * quality : quality;
}

CQuality rateText(const CSRect& rect, const CShadowContextObjects& contextObjects) {
    Kst::CFastArray<const CLineFragment*, 64> lines;
    CollectContextLines(contextObjects, rect, lines);
    return CalculateUncutTextQuality(rect, lines, 1);
}

// How surely it is a chart, by each of its features and by all of them together.
std::array<CQuality, 8> rateChart(const CChart& chart, const CComparatorsCommonData& data) {
    const CSRect& rect = chart.GetRect();
    const IExtractedObjects& extractedObjects = *data.PageObjects->GetExtractedObjects();
    const auto rateAbsence = [](bool isThere) { return isThere ? CQuality::WorstQuality : CQuality::BestQuality; };
    return AppendProduct<7>({
        CalculateChartQuality(chart),
        rateSize(rect, data.PageRect),
        rateAbsence(dividesInvertedZone(rect, extractedObjects, data.ContextObjects->TextHeight)),
        rateAbsence(isInPicture(rect, extractedObjects)),
        rateAbsence(!hasSeparatorsOfBothKinds(rect, extractedObjects)),
        rateElongation(chart),
        rateText(rect, *data.ContextObjects),
    });
}

}

// Compares by the charts that one hypothesis cuts off and the other one keeps. Each counts by its area in square
// inches.
std::array<double, 8> CompareByCharts(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    std::array<double, 8> sums{};
    for (const Kst::CPtr<CChart>& chart : data.ContextObjects->Charts) {
        const long long area = CalculateKeptAreaDifference(pair, chart->GetRect());
        if (area != 0)
            AddQualities(rateChart(*chart, data), ConvertToSquareInches(area, data), sums);
    }
    return sums;
}

}
