/*
 * Rates words as blots of noise and hands that rating to CompareRemovedNoiseWords, which compares
 * the two hypotheses of a pair by it. A word rates high when it is poorly recognized, thick and
 * close to the page border, with no picture nearby and no large components filling it. The ratings
 * are multiplied, so one that fails outright clears the word of being noise.
 */
#include "Finders/Shadows/Comparison/ShadowComparators.h"

#include "Finders/Shadows/Comparison/RemovedNoise.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// Words up to 614 count fully as noise, those from 921 on not at all.
constexpr CQualityRange<long long> NoiseWordQuality{614, 921};

CQuality ratePictureDistance(const CSRect& rect, const CShadowContextObjects& contextObjects) {
    const int textHeight = contextObjects.TextHeight;
    CQuality quality = CQuality::BestQuality;
    const auto addPicture = [&](const CSRect& picture) {
        const auto rateGap = [&](int gap) { return FallingQuality(gap, {textHeight / 4, textHeight}); };
        // A picture is close only if it is near in both directions. With a text height of 40, a
        // gap up to 10 is fully close and one of 40 no longer is.
        const CQuality closeness = rateGap(CalculateHorzGap(rect, picture)) * rateGap(CalculateVertGap(rect, picture));
        // One picture right beside the word is enough to bring the quality down to the worst;
        // without pictures it stays best.
        quality = quality * GetOppositeQuality(closeness);
    };
    for (const CPictureLikeObject& picture : contextObjects.PictureLikeObjects)
        addPicture(picture.Rect);
    for (const Kst::CPtr<Image::IRegion>& picture : contextObjects.TextFreePictureRegions)
        addPicture(CSRect(picture->GetBoundingRect()));
    return quality;
}

// What large components cover of the rectangle.
CQuality calculateComponentsShare(const CSRect& rect, const CComparatorsCommonData& data) {
    auto components = data.PageObjects->GetExtractedObjects()->GetExtraRasterComponents().FindInRect(rect);
    const int minSize = ConvertPointsToPixels(1, data.Resolution);
    CSRect componentsRect;
    for (const CRasterComponent* const component : components) {
        // Specks are left out because the box around all components is measured, and a few
        // scattered ones would stretch it over the whole word.
        if (std::max(component->GetRect().Width(), component->GetRect().Height()) >= minSize)
            componentsRect.UnionRect(component->GetRect());
    }
    const int area = static_cast<int>(rect.Area());
    // For a word of 900 pixels the share starts to count above 300 and is full at 900.
    return RisingQuality(static_cast<int>(IntersectRects(componentsRect, rect).Area()), {area / 3, area});
}

CQuality rateWord(const CWordFragment& word, const CComparatorsCommonData& data) {
    if (word.GetRasterInfo() == nullptr)
        return CQuality::WorstQuality;
    const CSRect& rect = word.GetRect();
    const int textHeight = data.ContextObjects->TextHeight;
    const CQuality nearness = FallingQuality(CalculateBorderDistance(rect, data.PageRect, true), {0, 5 * textHeight});
    // The smaller side decides, so long thin strokes don't pass as blots.
    const CQuality size = RisingQuality(std::min(rect.Width(), rect.Height()), {textHeight / 2, textHeight});
    const CQuality badness = FallingQuality(word.GetQuality().GetValue(), NoiseWordQuality);
    const CQuality quality = badness * (size * nearness * ratePictureDistance(rect, *data.ContextObjects));
    // The search for components is spared when the word is already ruled out.
    return quality == CQuality::WorstQuality ? quality
                                             : quality * GetOppositeQuality(calculateComponentsShare(rect, data));
}

}

// Compares by the blots that binarization leaves at the left and right border of a page that was binarized in more than
// one way.
int CompareByRemovedBinarizationNoise(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data) {
    if (data.PageObjects->GetExtractedObjects()->GetBinarizedImage(2) == nullptr)
        return 0;
    return CompareRemovedNoiseWords(pair, data, [&](const CWordFragment& word) { return rateWord(word, data); });
}

}
