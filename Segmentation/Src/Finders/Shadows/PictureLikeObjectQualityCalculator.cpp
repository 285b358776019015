/*
 * Rates how well a rectangle passes for a picture, as a product of qualities for text, size, share
 * of the area and isolation, so one poor factor pulls the whole down. Some sources of candidates
 * are also rated by the marks and ink inside, and some are spared or judged differently in a
 * factor. Isolation and the classifier come last and are skipped once the product is under the
 * threshold of the caller.
 */
#include "Finders/Shadows/PictureLikeObjectQualityCalculator.h"

#include "Finders/Shadows/ShadowTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RegionTools.h>
#include <UnicodeString.h>

namespace Folian {

namespace {

const CQualityRange<Kst::rational> ComponentsShare = {
    Kst::rational::FromDouble(0.18771321544365324), Kst::rational::FromDouble(0.591694512938923)}; // of the rectangle
const CQualityRange<Kst::rational> ForeignInkShare = {
    Kst::rational::FromDouble(0.002033039744181407), Kst::rational::FromDouble(0.10650188616732573)}; // of its own ink
const CQualityRange<Kst::rational> AreaShare = {
    Kst::rational::FromDouble(0.42940594368559426), Kst::rational::FromDouble(0.7958068482789132)};
const CQualityRange<Kst::rational> UnreadWordsShare = {Kst::rational(7, 10), 1};
const Kst::rational MinWhiteMargin = Kst::rational::FromDouble(0.4986754026676548); // text heights
constexpr CQualityRange<long long> Side = {4, 39}; // text heights

}

// Members are set up in the order of their declaration. textCalculator takes pageRegion and
// textHeight, and pageRegion takes extractedObjects, so these must be declared before their users.
CPictureLikeObjectQualityCalculator::CPictureLikeObjectQualityCalculator(
    const Image::IRegion& area, Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects)
    : areaSize(area.GetArea()),
      extractedObjects(*pageObjects.GetExtractedObjects()),
      contextObjects(contextObjects),
      textHeight(contextObjects.TextHeight),
      isCjk(IsCjkLanguageKind(pageObjects.GetPageInfo()->GetLanguageKind())),
      pageRegion(CreateRegion(extractedObjects.GetPageRect())),
      textCalculator(pageObjects, *pageRegion, textHeight),
      classifier(&pageObjects) {
}

CQuality CPictureLikeObjectQualityCalculator::CalculateQuality(
    const CPictureLikeObject& object, CQuality threshold) const {
    const CSRect& rect = object.Rect;
    // The area is a divisor further down, so an empty rectangle has to leave here.
    if (rect.IsEmpty())
        return CQuality::WorstQuality;
    Kst::CArray<const CWordFragment*> words;
    CZones zones;
    CollectWordsAndInvertedZonesInsideRect(extractedObjects, textHeight, rect, words, zones);
    CQuality quality = textCalculator.CalculateSizeQuality(rect) * textCalculator.CalculateQuality(rect, words) *
        GetOppositeQuality(calculateTextQuality(object));
    // Compares by the order of the enumeration: moving a PLS_ value changes which candidates are
    // rated by cover and ink.
    if (object.Source >= PLS_OneCorner) {
        CComponents components;
        CollectRasterComponentsInsideRect(extractedObjects, textHeight, rect, components);
        quality =
            quality * calculateCoverQuality(rect, components, zones) * calculateInkQuality(rect, components, zones);
    }
    const CQuality sizeQuality = calculateSizeQuality(object);
    quality = quality * sizeQuality * calculateAreaQuality(rect);
    // What is returned here lacks the factors below, so it serves to reject the candidate and not
    // to rank it against finished ones.
    if (quality < threshold)
        return quality;

    const CQuality isolation = calculateIsolationQuality(rect);
    if (isInPageCorner(rect))
        quality = quality * (isolation | sizeQuality);
    // The classifier is joined to the isolation by |, which can add nothing to the best quality,
    // so its run is saved.
    if (isolation == CQuality::BestQuality)
        return quality;
    return quality * (isolation | classifier.GetPictureQuality(*CreateRegion(rect), u"Pictures.PictureDescriptive"));
}

CQuality CPictureLikeObjectQualityCalculator::calculateTextQuality(const CPictureLikeObject& object) const {
    const CQuality minLineQuality = isCjk ? 257 : 850;
    auto lines = contextObjects.HorizontalLines->FindInRect(object.Rect);
    contextObjects.VerticalLines->GetObjectsIntersectingRect(object.Rect, lines);
    RemoveIf(lines, [&](const CLineFragment* line) { return line->GetTextQuality() < minLineQuality; });
    const CQualityRange<long long> weights = isCjk ? CQualityRange<long long>{2, 28} : CQualityRange<long long>{20, 73};
    const CQuality quality = RisingQuality(CalculateTextWeightInRect(object.Rect, lines), weights);
    // For this source, badly read words weaken the evidence for text. CalculateQuality takes the
    // opposite of the result, so the picture gains by them.
    return object.Source == PLS_GradientSides ? GetOppositeQuality(calculateUnreadWordsQuality(object.Rect)) * quality
                                              : quality;
}

CQuality CPictureLikeObjectQualityCalculator::calculateUnreadWordsQuality(const CSRect& rect) const {
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    long long unreadArea = 0;
    // The worse a word was read, the more of its area counts. With 8500 such pixels in a rectangle
    // of 10000 the share is 0.85, midway between 0.7 and 1.
    for (const CWordFragment* const word : words)
        unreadArea += GetOppositeQuality(word->GetQuality()).Scale(word->GetRect().Area());
    return RisingQuality(Kst::rational(unreadArea, rect.Area()), UnreadWordsShare);
}

// Rates how much of the rectangle the marks inside fill.
CQuality CPictureLikeObjectQualityCalculator::calculateCoverQuality(
    const CSRect& rect, const CComponents& components, const CZones& zones) const {
    // Rectangles that overlap are counted twice, so the share can exceed 1. The ramp ends near
    // 0.59 anyway.
    long long coveredArea = 0;
    for (const CRasterComponent* const component : components)
        coveredArea += component->GetRect().Area();
    for (const CInvertedZone* const zone : zones)
        coveredArea += zone->GetRect().Area();
    return RisingQuality(Kst::rational(coveredArea, rect.Area()), ComponentsShare);
}

// Rates how little ink there is beside that of the given marks.
CQuality CPictureLikeObjectQualityCalculator::calculateInkQuality(
    const CSRect& rect, const CComponents& components, const CZones& zones) const {
    const int ownInk =
        CountBlackPixelsInInvertedZones(extractedObjects, zones) + SumBlackPixelsOfComponents(components);
    if (ownInk == 0)
        return CQuality::WorstQuality;
    // If the marks add up to more than is counted in the rectangle, the limit of 0 keeps the share
    // from going negative. With 5000 own and 5200 counted pixels it is 0.04, within the ramp.
    const int foreignInk = std::max(CountPageBlackPixelsInRect(rect, extractedObjects) - ownInk, 0);
    return FallingQuality(Kst::rational(foreignInk, ownInk), ForeignInkShare);
}

CQuality CPictureLikeObjectQualityCalculator::calculateSizeQuality(const CPictureLikeObject& object) const {
    if (object.Source == PLS_BlackSides)
        return CQuality::BestQuality;
    // The shorter side decides, so a long thin strip rates low. With a text height of 30 the ramp
    // runs from 120 to 1170 pixels.
    return RisingQuality(
        std::min(object.Rect.Width(), object.Rect.Height()), {Side.First * textHeight, Side.Second * textHeight});
}

// Lowers the quality for a picture that takes the whole area.
CQuality CPictureLikeObjectQualityCalculator::calculateAreaQuality(const CSRect& rect) const {
    // In an area of 1000000 pixels the ramp runs from about 429000 to about 796000.
    return FallingQuality(
        static_cast<int>(rect.Area()), {(areaSize * AreaShare.First).Round(), (areaSize * AreaShare.Second).Round()});
}

CQuality CPictureLikeObjectQualityCalculator::calculateIsolationQuality(const CSRect& rect) const {
    return CalculateRectIsolationQuality(rect, *contextObjects.NonTextImage, *contextObjects.TransposedNonTextImage,
        textHeight * textHeight, textHeight, {(textHeight * MinWhiteMargin).Round(), textHeight});
}

bool CPictureLikeObjectQualityCalculator::isInPageCorner(const CSRect& rect) const {
    const CSRect pageRect = extractedObjects.GetPageRect();
    // Half the text height is cut to a whole number and must not be reached: with 31, a distance
    // of 14 is near and 15 is not.
    const auto isNear = [this](int a, int b) { return std::abs(a - b) < textHeight / 2; };
    return (isNear(pageRect.Left, rect.Left) || isNear(pageRect.Right, rect.Right)) &&
        (isNear(pageRect.Top, rect.Top) || isNear(pageRect.Bottom, rect.Bottom));
}

}
