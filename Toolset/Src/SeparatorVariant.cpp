#include <SeparatorVariant.h>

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
    CSeparatorKinds kinds, Kst::CArray<CSeparatorVariant>& variants) {
    if (isVertical)
        CollectVertSeparatorVariants(extractedObjects, rect, kinds, variants);
    else
        CollectHorzSeparatorVariants(extractedObjects, rect, kinds, variants);
}

void CollectHorzSeparatorVariants(const IExtractedObjects& extractedObjects, const CSRect& rect, CSeparatorKinds kinds,
    Kst::CArray<CSeparatorVariant>& variants) {
    if (kinds.Has(SK_Black))
        collectVariants(extractedObjects.GetHorzBlackSeparators(), rect, variants);
    if (kinds.Has(SK_Dotted))
        collectVariants(extractedObjects.GetHorzDottedSeparators(), rect, variants);
    if (kinds.Has(SK_Gradient))
        collectVariants(extractedObjects.GetHorzGradientSeparators(), rect, variants);
}

void CollectVertSeparatorVariants(const IExtractedObjects& extractedObjects, const CSRect& rect, CSeparatorKinds kinds,
    Kst::CArray<CSeparatorVariant>& variants) {
    if (kinds.Has(SK_Black))
        collectVariants(extractedObjects.GetVertBlackSeparators(), rect, variants);
    if (kinds.Has(SK_Dotted))
        collectVariants(extractedObjects.GetVertDottedSeparators(), rect, variants);
    if (kinds.Has(SK_Gradient))
        collectVariants(extractedObjects.GetVertGradientSeparators(), rect, variants);
    if (kinds.Has(SK_White))
        collectVariants(extractedObjects.GetVertWhiteSeparators(), rect, variants);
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
