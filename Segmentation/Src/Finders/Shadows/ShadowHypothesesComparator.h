#pragma once

#include "Finders/Shadows/Comparison/ShadowPairFeatures.h"
#include <Classification.h>

namespace Folian {

// Tells which of two answers to where the document ends is the better one.
class CShadowHypothesesComparator {
public:
    using CHypotheses = Kst::CPointerArray<CShadowHypothesis>;

    // The hypotheses are those that will be compared. The context objects must outlive the comparator.
    CShadowHypothesesComparator(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, bool isDoublePagePart,
        const CShadowContextObjects& contextObjects, bool findHandwriting, IPageRecognizer* recognizer,
        const CHypotheses& hypotheses);
    ~CShadowHypothesesComparator();

    bool IsFirstBetter(const CShadowHypothesis& first, const CShadowHypothesis& second);
    // Is the second one no real choice beside the first, because both are nearly the same?
    bool ShouldDropSecond(const CShadowHypothesis& first, const CShadowHypothesis& second);
    // Does the hypothesis lose something that surely belongs to the document and that the reference keeps?
    bool IsDecisivelyWorse(const CShadowHypothesis& hypothesis, const CShadowHypothesis& reference) const;

private:
    CComparatorsCommonData data;
    Kst::CPtr<IClassifier> classifier;
    Kst::CMap<long long, CShadowPairFeatures> knownFeatures; // by the ids of both

    void collectDisputedLines(const CHypotheses& hypotheses);
    void addDisputedLines(const Image::IRegion& region);
    CShadowPairFeatures getFeatures(const CShadowHypothesis& first, const CShadowHypothesis& second);
    CQuality calculateFirstQuality(const CShadowHypothesis& first, const CShadowHypothesis& second);
    bool isContentDifferenceSignificant(const CSRect& first, const CSRect& second) const;
};

}
