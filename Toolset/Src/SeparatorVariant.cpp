#include <SeparatorVariant.h>

#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>

namespace Folian {

namespace {

template <class T>
void collectVariants(
    const CRectangularObjectsContainer<T>& separators, const CSRect& rect, Kst::CArray<CSeparatorVariant>& variants) {
    Kst::CFastArray<const T*, 64> found;
    separators.GetObjectsIntersectingRect(rect, found);
    for (const T* separator : found)
        variants.Add(separator);
}

bool areIntervalsClose(int beginA, int endA, int beginB, int endB, int tolerance) {
    return std::abs(beginA - beginB) < tolerance && std::abs(endA - endB) < tolerance;
}

int getDistanceOfCentres(int beginA, int endA, int beginB, int endB) {
    return std::abs((beginA + endA) / 2 - (beginB + endB) / 2);
}

}

bool ContainsSeparatorVariant(const Kst::CArray<CSeparatorVariant>& variants, const CSeparatorVariant& variant) {
    return variants.Find(variant) != -1;
}

void CollectSeparatorVariants(const IExtractedObjects& extractedObjects, const CSRect& rect, bool isVertical,
    bool withBlack, bool withDotted, bool withGradient, bool withWhite, Kst::CArray<CSeparatorVariant>& variants) {
    if (withBlack) {
        collectVariants(
            isVertical ? extractedObjects.GetVertBlackSeparators() : extractedObjects.GetHorzBlackSeparators(), rect,
            variants);
    }
    if (withDotted) {
        collectVariants(
            isVertical ? extractedObjects.GetVertDottedSeparators() : extractedObjects.GetHorzDottedSeparators(), rect,
            variants);
    }
    if (withGradient) {
        collectVariants(
            isVertical ? extractedObjects.GetVertGradientSeparators() : extractedObjects.GetHorzGradientSeparators(),
            rect, variants);
    }
    if (withWhite && isVertical)
        collectVariants(extractedObjects.GetVertWhiteSeparators(), rect, variants);
}

void CollectSeparatorVariantsOfFirstSet(const IExtractedObjects& extractedObjects, const CSRect& rect, bool withBlack,
    bool withDotted, bool withGradient, Kst::CArray<CSeparatorVariant>& variants) {
    CollectSeparatorVariants(extractedObjects, rect, false, withBlack, withDotted, withGradient, false, variants);
}

void CollectSeparatorVariantsOfSecondSet(const IExtractedObjects& extractedObjects, const CSRect& rect, bool withBlack,
    bool withDotted, bool withGradient, bool withWhite, Kst::CArray<CSeparatorVariant>& variants) {
    CollectSeparatorVariants(extractedObjects, rect, true, withBlack, withDotted, withGradient, withWhite, variants);
}

void CollectSeparatorVariants(const IExtractedObjects& extractedObjects, const CSRect& rect, bool isVertical,
    CSeparatorKinds kinds, Kst::CArray<CSeparatorVariant>& variants) {
    const auto isWanted = [kinds](TSeparatorKind kind) { return std::ranges::find(kinds, kind) != kinds.end(); };
    CollectSeparatorVariants(extractedObjects, rect, isVertical, isWanted(SK_Black), isWanted(SK_Dotted),
        isWanted(SK_Gradient), isWanted(SK_White), variants);
}

void CollectSeparatorVariantsOfFirstSet(const IExtractedObjects& extractedObjects, const CSRect& rect,
    CSeparatorKinds kinds, Kst::CArray<CSeparatorVariant>& variants) {
    CollectSeparatorVariants(extractedObjects, rect, false, kinds, variants);
}

void CollectSeparatorVariantsOfSecondSet(const IExtractedObjects& extractedObjects, const CSRect& rect,
    CSeparatorKinds kinds, Kst::CArray<CSeparatorVariant>& variants) {
    CollectSeparatorVariants(extractedObjects, rect, true, kinds, variants);
}

bool AreSeparatorsParallelAndApart(
    const CSeparatorVariant& a, const CSeparatorVariant& b, int tolerance, int distance) {
    return a.IsVertical() == b.IsVertical() &&
        AreRectsParallelAndApart(a.GetRect(), b.GetRect(), a.IsVertical(), tolerance, distance);
}

bool AreRectsParallelAndApart(const CSRect& a, const CSRect& b, bool isVertical, int tolerance, int distance) {
    if (isVertical) {
        return areIntervalsClose(a.Top, a.Bottom, b.Top, b.Bottom, tolerance) &&
            getDistanceOfCentres(a.Left, a.Right, b.Left, b.Right) > distance;
    }
    return areIntervalsClose(a.Left, a.Right, b.Left, b.Right, tolerance) &&
        getDistanceOfCentres(a.Top, a.Bottom, b.Top, b.Bottom) > distance;
}

}
