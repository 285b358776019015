#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CDottedSeparator;

// The objects of the page that lie in the analysed area.
struct CShadowAreaObjects {
    Kst::CArray<CWordFragment*> Words;
    Kst::CArray<CBlackSeparator*> BlackSeparators;
    Kst::CArray<CDottedSeparator*> DottedSeparators;
    Kst::CArray<CInvertedZone*> InvertedZones;
};

// Says for each search for the document what surely belongs to it and what surely does not. Large words and inverted
// zones that reach over such a border are cut there, so that the search can keep one part and drop the other.
class CShadowSearchContextCreator {
public:
    // `isCentredOnArea`: noise separators are grouped around the centre of the area, otherwise of the page.
    CShadowSearchContextCreator(const Image::IRegion& analysedArea, const Scrivo::IPageObjects& pageObjects,
        bool isCentredOnArea, const CShadowContextObjects& contextObjects, const CShadowAreaObjects& areaObjects);

    // The whole area is the document.
    Kst::CPtrOwner<CShadowSearchContext> CreateBaseSearchContext() const;
    // What belongs to the document when the score of its objects must reach the level.
    Kst::CArray<CSRect> GetInnerAreas(const CShadowObjectScores& scores, CQuality level) const;
    // The document has the objects whose score reaches the level, and nothing of what is removed.
    Kst::CPtrOwner<CShadowSearchContext> CreateSearchContext(
        const CShadowObjectScores& scores, CQuality level, const CShadowRemovedObjects& removedObjects) const;
    // The document is the text kernel with the boxes around it.
    Kst::CPtrOwner<CShadowSearchContext> CreateKernelSearchContext(
        const CShadowObjectScores& scores, CQuality level) const;
    // The document is what the noise separators enclose; null when there is no such place.
    Kst::CPtrOwner<CShadowSearchContext> CreateNoiseSeparatorsSearchContext() const;

private:
    const Image::IRegion& analysedArea;
    const CSRect areaRect;
    const CSRect pageRect;
    const bool isCentredOnArea;
    const CShadowContextObjects& contextObjects;
    const CShadowAreaObjects& areaObjects;

    Kst::CPtrOwner<CShadowSearchContext> createContext() const;
    void addRemovedAreas(const CShadowRemovedObjects& removedObjects, Kst::CArray<CSRect>& areas) const;
    void addBorderBand(const CShadowDocumentBorderHypothesis* border, bool isNear, Kst::CArray<CSRect>& areas) const;
    void fillContainers(CShadowSearchContext& context) const;
};

}
