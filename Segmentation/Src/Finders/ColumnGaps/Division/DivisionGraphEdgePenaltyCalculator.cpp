/*
 * Gives the price of leading a column gap between two words. Pairs that leave no way between them
 * are refused first; for the rest the features are calculated and a classifier tells how surely
 * the pair is not divisible, which is scaled to a whole number.
 */
#include "DivisionGraphEdgePenaltyCalculator.h"

#include "DivisionGraphEdgeFeatures.h"
#include "DivisionWord.h"
#include <FeaturesTable.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxPenalty = 200;

// Whether overlapping words can still be parted: one of them has a free shape, and they share no pixels.
bool isWayBetween(const CDivisionWord& a, const CDivisionWord& b) {
    // Exactly one word must have its own region. Two rectangles that overlap always share pixels,
    // and two free shapes are refused even when they do not touch.
    return (a.GetOwnRegion() == nullptr) != (b.GetOwnRegion() == nullptr) && !DoWordsMeet(a, b);
}

}

// The target index is looked up in the classifier, so the classifier must stay declared before it
// in the class.
CDivisionGraphEdgePenaltyCalculator::CDivisionGraphEdgePenaltyCalculator(const IExtractedObjects& extractedObjects,
    const CSRect& areaRect, const Kst::CArray<int>& expectedGaps, int textHeight, int lineGap)
    : extractedObjects(extractedObjects),
      areaRect(areaRect),
      expectedGaps(expectedGaps),
      textHeight(textHeight),
      lineGap(lineGap),
      classifier(CClassifiersManager::GetObject().GetClassifier(u"MultyColumn", u"MC.DivisionGraphEdgeClassifier")),
      target(classifier->GetTargetIndexAssociatedWith(u"NotDivisible")) {
    // The features use the text height as the width of their ramps, so it cannot be 0. The line
    // gap may be; its feature copes with that.
    Kst::Check(textHeight >= 1);
}

int CDivisionGraphEdgePenaltyCalculator::CalculatePenalty(const CDivisionWord& a, const CDivisionWord& b) const {
    if (DoRectsOverlap(a.GetRect(), b.GetRect()) && !isWayBetween(a, b))
        return -1;
    const CDivisionGraphEdgeFeatures features = {extractedObjects, areaRect, expectedGaps, textHeight, lineGap, a, b};
    const CQuality quality = classifier->GetTargetQuality(
        CalculateFeatures<double>(classifier->GetDescription().FeaturesSet, features), target);
    // A quality of 0.37 costs 74.
    return Round(quality.ToDouble() * MaxPenalty);
}

}
