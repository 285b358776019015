#pragma once

#include "Finders/Separators/SeparatorsBoxCreatorByRect.h"
#include "Finders/Shadows/ShadowContextObjects.h"
#include <HashTable.h>
#include <PageObjectsSource.h>
#include <SeparatorVariant.h>

namespace Folian {

// Finds what looks like a picture on a scan and so is no shadow: what separators or white space frame.
class CPictureLikeObjectsExtractor {
public:
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    // The context has its lines, text height and the images without text.
    CPictureLikeObjectsExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, const CShadowContextObjects& contextObjects);

    // The best come first. The regions are those of pictures: all of them, and those free of sure text.
    void Extract(Kst::CArray<CPictureLikeObject>& objects, CRegions& freeRegions, CRegions& allRegions);

private:
    using CObjects = Kst::CArray<CPictureLikeObject>;
    using CRects = Kst::CArray<CSRect>;
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const IExtractedObjects& extractedObjects;
    const CShadowContextObjects& contextObjects;
    const int textHeight;
    Kst::CHashTable<const CRectangularArea*> usedSeparators; // in the boxes found so far

    CSeparators collectSeparators(bool isGradient, bool isVertical, const CSRect& rect) const;
    void buildSeparatorsBoxes(bool isGradient, bool areBuiltFromCorners, CObjects& objects);
    void findFrames(bool isGradient, CObjects& objects) const;
    void findFramedCorners(CObjects& objects) const;
    void buildPictures(CRects& rects, CRegions& regions) const;
    void buildBoxesAround(const CRects& rects, bool arePictures, CObjects& objects) const;
    bool isIsolated(const CSRect& rect) const;
    void rateObjects(CObjects& objects) const;
    void collectFreeRegions(const CRegions& regions, CRegions& freeRegions) const;
};

}
