/*
 * Compares how much handwriting-like noise two hypotheses remove. For each handwritten text whose
 * kept area differs between them, seven features rate how surely it is no part of the document:
 * its own two qualities, the absence of charts, textures and printed lines around it, its
 * independence of long lines, and its size. These ratings and their product are added up with the
 * signed area as weight. The result has one sum per feature and a last one for the product.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/ShadowMeasures.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageAreas.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 819;
constexpr CQualityRange<long long> ElongationOfText{10, 17};

CQuality rateChartsAbsence(const CSRect& rect, const CShadowContextObjects& contextObjects) {
    CQuality quality = CQuality::BestQuality;
    for (const Kst::CPtr<CChart>& chart : contextObjects.Charts) {
        // Only a chart of more than twice the area can have the handwriting as a part. Several
        // such charts lower the quality one after another.
        if (chart->GetRect().Intersects(rect) && chart->GetRect().Area() > 2 * rect.Area())
            quality = quality * GetOppositeQuality(CalculateChartQuality(*chart));
    }
    return quality;
}

CQuality rateTextureAbsence(const CSRect& rect, const IExtractedObjects& extractedObjects) {
    auto textures = extractedObjects.GetTextureAreas().FindInRect(rect);
    Kst::CFastArray<CSRect, 16> rects;
    for (const CTextureArea* const texture : textures)
        rects.Add(texture->GetRect());
    // The rectangles are joined to a region first, so that overlapping textures are not subtracted
    // twice. If they cover 25000 of 100000 pixels, 3/4 remains.
    return CQuality(rect.Area() - CreateRegionFromRects(rects)->GetPixelCountInRect(rect), rect.Area());
}

// Lowers the quality for sure text lines in the handwriting, which show that it is print.
CQuality rateTextAbsence(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines) {
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* const line : lines) {
        if (line->GetTextQuality() < MinLineQuality)
            continue;
        // The share of the line, not of the handwriting: a short line wholly inside counts in
        // full, a long one that is merely touched counts little.
        const CQuality share(IntersectRects(line->GetRect(), rect).Area(), line->GetRect().Area());
        quality = quality * GetOppositeQuality(share * line->GetTextQuality());
    }
    return quality;
}

// Lowers the quality for long lines of which the handwriting is a small part: they show that it is print, too.
CQuality rateIndependence(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines, int tolerance) {
    CQuality quality = CQuality::BestQuality;
    for (const CLineFragment* const line : lines) {
        const CSRect& lineRect = line->GetRect();
        // The tolerance lets the handwriting stick out of the line a little and still be taken for
        // a part of it.
        if (!InflatedRect(lineRect, tolerance).IncludesRect(rect))
            continue;
        // A whole number, rounded down. A line of 1000 x 50 has 20, beyond the end of the ramp; if
        // the handwriting covers 100 x 50 of it, the share is 0.9 and a tenth of the quality is
        // left.
        const int elongation =
            std::max(lineRect.Width(), lineRect.Height()) / std::min(lineRect.Width(), lineRect.Height());
        const CQuality share(lineRect.Area() - IntersectRects(lineRect, rect).Area(), lineRect.Area());
        quality = quality * GetOppositeQuality(share * RisingQuality(elongation, ElongationOfText));
    }
    return quality;
}

CQuality rateSize(const CSRect& rect, const CSRect& pageRect) {
    // On a page 2400 wide, the quality falls between widths of 600 and 1200. Height is rated
    // likewise, and being too large in one direction is enough to lower the product.
    return FallingQuality(rect.Width(), {pageRect.Width() / 4, pageRect.Width() / 2}) *
        FallingQuality(rect.Height(), {pageRect.Height() / 4, pageRect.Height() / 2});
}

// How surely it is no part of the document, by each of its features and by all of them together.
std::array<CQuality, 8> rateHandwriting(const CHandwrittenText& text, const CComparatorsCommonData& data) {
    const CSRect& rect = text.GetRect();
    auto lines = data.ContextObjects->HorizontalLines->FindInRect(rect);
    // The order of the features fixes the elements of the result; the product of the seven becomes
    // the eighth.
    return AppendProduct<7>({
        text.PictureQuality,
        text.TextQuality,
        rateChartsAbsence(rect, *data.ContextObjects),
        rateTextureAbsence(rect, *data.PageObjects->GetExtractedObjects()),
        rateTextAbsence(rect, lines),
        rateIndependence(rect, lines, ConvertPointsToPixels(1, data.Resolution)),
        rateSize(rect, data.PageRect),
    });
}

}

std::array<double, 8> CompareByRemovedHWTextNoise(
    const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    std::array<double, 8> sums{};
    const Kst::CList<CHandwrittenText>& texts = data.ContextObjects->HandwrittenTexts;
    for (const CHandwrittenText* text = texts.GetFirst(); text != nullptr; text = texts.GetNext(text)) {
        // Negated to turn kept area into removed area. The sign tells which hypothesis removes
        // more, so texts removed by different hypotheses work against each other in the sums.
        const long long area = -CalculateKeptAreaDifference(pair, text->GetRect());
        // Where both keep the same area, the text cannot tell them apart and its rating is spared.
        if (area != 0)
            AddQualities(rateHandwriting(*text, data), ConvertToSquareInches(area, data), sums);
    }
    return sums;
}

}
