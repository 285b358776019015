/*
 * Rates words set apart by a pair of shadow hypotheses, so that the pair can be compared by how
 * much of them looks like noise. Ramps for place, shape and, in one of the ratings, reading
 * quality are multiplied, so one bad feature spoils the product. Touching the text kernel forces
 * the worst rating, as do pictures and text lines in the one rating and separator frames in the
 * other. One comparison hands its rating function on; the other sums eight values over the words.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/RemovedNoise.h"
#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <QualityRamps.h>

namespace Folian {

namespace {

// From the border of the page to noise, and to text; text heights.
const Kst::rational NoiseDistance(38, 755);
// With a text height of 30 pixels the ramp for nearness runs from 2 to 50 pixels: 38 / 755 * 30 is
// about 1.5, and 1411 / 846 * 30 about 50.
const Kst::rational TextDistance(1411, 846);
constexpr CQualityRange<long long> WordQuality{0, 562};
// Longer side by shorter side, cut to a whole number: 100 by 30 counts as 3, where the ramp
// begins.
constexpr CQualityRange<long long> WordElongation{3, 10};

bool intersectsKernel(const CWordFragment& word, const CShadowContextObjects& contextObjects) {
    return GetObjectAreaInRect(word, contextObjects.TextKernel->Rect) > 0;
}

bool isInPicture(const CWordFragment& word, const CShadowContextObjects& contextObjects) {
    return std::ranges::any_of(contextObjects.PictureRegions,
        [&](const Kst::CPtr<Image::IRegion>& region) { return DoesObjectIntersectRegion(word, *region); });
}

// Whether the mark stands in a text line that is large against it.
bool isInLine(const CSRect& rect, const CShadowContextObjects& contextObjects) {
    Kst::CFastArray<const CLineFragment*, 16> lines;
    CollectContextLines(contextObjects, rect, lines);
    // A mark of 10 by 40 pixels needs a line of more than 2000, so a line that consists of little
    // but the mark itself does not protect it.
    return std::ranges::any_of(
        lines, [&](const CLineFragment* line) { return line->GetRect().Area() > 5 * rect.Area(); });
}

CQuality rateElongatedMark(const CWordFragment& word, const CComparatorsCommonData& data) {
    const CSRect& rect = word.GetRect();
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    // The mark must be at least as high as wide, and one connected piece without holes. Without
    // raster data this cannot be told, so such a word gets the worst quality too.
    if (rect.Width() > rect.Height() || info == nullptr || info->Holes != 0 || info->GetComponents().Size() != 1)
        return CQuality::WorstQuality;
    const CShadowContextObjects& contextObjects = *data.ContextObjects;
    const int textHeight = contextObjects.TextHeight;
    const CQuality nearness = FallingQuality(CalculateBorderDistance(rect, data.PageRect, true), {0, 5 * textHeight});
    const CQuality smallness = FallingQuality(rect.Height(), {0, 3 * textHeight});
    const CQuality elongation = RisingQuality(Kst::rational(rect.Height(), rect.Width()), {2, 3});
    const CQuality quality = nearness * smallness * elongation;
    // A mark that the ramps already rule out skips the searches through pictures and lines, as ||
    // stops at the first true operand.
    const bool isContent = quality == CQuality::WorstQuality || intersectsKernel(word, contextObjects) ||
        isInPicture(word, contextObjects) || isInLine(rect, contextObjects);
    return isContent ? CQuality::WorstQuality : quality;
}

bool isInAnyBox(const CWordFragment& word, const CShadowContextObjects& contextObjects) {
    return std::ranges::any_of(contextObjects.SeparatorsBoxes,
        [&](const CSeparatorsBox& box) { return GetObjectAreaInRect(word, box.Rect) > 0; });
}
bool isInAnyConglomerate(const CWordFragment& word, const CShadowContextObjects& contextObjects) {
    return std::ranges::any_of(contextObjects.SeparatorsConglomerates,
        [&](const CSeparatorsConglomeratesSet* set) { return GetObjectAreaInRect(word, set->GetRect()) > 0; });
}

// How surely a word is noise, by each of its features and by all of them together. Frames around it count against it.
std::array<double, 8> rateNoiseWord(const CWordFragment& word, const CComparatorsCommonData& data) {
    const CSRect& rect = word.GetRect();
    const CShadowContextObjects& contextObjects = *data.ContextObjects;
    const auto rateNearness = [&](bool isVertical) {
        return FallingQuality(CalculateBorderDistance(rect, data.PageRect, isVertical),
            {(NoiseDistance * contextObjects.TextHeight).Round(), (TextDistance * contextObjects.TextHeight).Round()});
    };
    const CQuality badness = FallingQuality(word.GetQuality().GetValue(), WordQuality);
    const CQuality sideNearness = rateNearness(true);
    const CQuality topNearness = rateNearness(false);
    const CQuality elongation =
        RisingQuality(std::max(rect.Width(), rect.Height()) / std::min(rect.Width(), rect.Height()), WordElongation);
    const CQuality kernel = intersectsKernel(word, contextObjects) ? CQuality::WorstQuality : CQuality::BestQuality;
    const bool isInBox = isInAnyBox(word, contextObjects);
    const bool isInConglomerate = isInAnyConglomerate(word, contextObjects);
    // A box or conglomerate overrules the features, however good they are. The kernel does the
    // same as a factor of the product.
    const CQuality quality = isInBox || isInConglomerate ? CQuality::WorstQuality
                                                         : elongation * (topNearness * sideNearness * badness) * kernel;
    // The order matters to the caller, which adds the values up by position. The two frame values
    // are 0 or -1, and the last value is the overall rating.
    return {badness.ToDouble(), sideNearness.ToDouble(), topNearness.ToDouble(), elongation.ToDouble(),
        kernel.ToDouble(), -1.0 * isInBox, -1.0 * isInConglomerate, quality.ToDouble()};
}

}

// Compares by small upright marks that stand alone at the left and right border.
int CompareByRemovedSmallElongatedNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareRemovedNoiseWords(
        pair, data, [&](const CWordFragment& word) { return rateElongatedMark(word, data); });
}

std::array<double, 8> CompareByRemovedWordNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    return CompareMerits(pair, [&](const CShadowHypothesis& removing, const CShadowHypothesis& keeping) {
        Kst::CFastArray<const CWordFragment*, 64> words;
        CRemovedArea(removing, keeping).CollectWords(words);
        std::array<double, 8> sums{};
        for (const CWordFragment* const word : words) {
            // Small words are left out by their longer side: with a text height of 30 pixels, 59
            // is skipped and 60 counts.
            if (std::max(word->GetRect().Width(), word->GetRect().Height()) < 2 * data.ContextObjects->TextHeight)
                continue;
            const std::array<double, 8> values = rateNoiseWord(*word, data);
            // Sums, not averages, so many words weigh more than one: two words inside separator
            // boxes bring the sixth value to -2. Without words all eight stay 0.
            std::transform(sums.begin(), sums.end(), values.begin(), sums.begin(), std::plus());
        }
        return sums;
    });
}

}
