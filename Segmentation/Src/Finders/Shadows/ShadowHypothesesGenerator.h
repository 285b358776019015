#pragma once

#include "Finders/Shadows/ShadowSearchContextCreator.h"

namespace Folian {

// Proposes where the document of a scanned page may end. There is an answer for each degree of trust in the objects of
// the page, and for each selection of objects that may have to be taken away; answers that repeat others are left out.
class CShadowHypothesesGenerator {
public:
    // `isCentredOnArea`: see CShadowSearchContextCreator.
    CShadowHypothesesGenerator(const Image::IRegion& analysedArea, bool isCentredOnArea,
        const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects);

    void Generate(Kst::CPointerArray<CShadowHypothesis>& hypotheses) const; // appends

    // The whole area as the document. False leaves the hypothesis as it is: there is no document.
    bool CreateBaseHypothesis(Kst::CPtrOwner<CShadowHypothesis>& hypothesis) const;

private:
    using CHypotheses = Kst::CPointerArray<CShadowHypothesis>;

    const Image::IRegion& analysedArea;
    const Scrivo::IPageObjects& pageObjects;
    const CShadowContextObjects& contextObjects;
    CShadowAreaObjects areaObjects;
    const CShadowSearchContextCreator contextCreator;

    unsigned getPresentObjects() const; // flags
    void tryLevel(const CShadowObjectScores& scores, CQuality level, Kst::CArray<CSRect>& knownAreas,
        CHypotheses& hypotheses) const;
    void tryRemoving(unsigned flags, const CShadowObjectScores& scores, CHypotheses& hypotheses) const;
    // Null when the search finds no document.
    Kst::CPtrOwner<CShadowHypothesis> createHypothesis(
        Kst::CPtrOwner<CShadowSearchContext> context, Kst::CPtrOwner<CShadowRemovedObjects> removedObjects) const;
    Kst::CPtrOwner<CShadowRemovedObjects> createRemovedObjects(unsigned flags) const;
};

}
