#pragma once

#include "Finders/Pictures/PictureClassifier.h"
#include "Finders/Pictures/PictureQualityCalculator.h"
#include "Finders/Shadows/ShadowContextObjects.h"
#include <PageObjectsSource.h>

namespace Folian {

// Tells how much a place of a scan looks like a picture: large, but not as large as the page, without much text, its ink
// made of large marks, and white around it.
class CPictureLikeObjectQualityCalculator {
public:
    // The context has its lines, text height and the images without text.
    CPictureLikeObjectQualityCalculator(
        const Image::IRegion& area, Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects);

    // What needs the image is only looked at when the rest reaches the threshold.
    CQuality CalculateQuality(const CPictureLikeObject& object, CQuality threshold) const;

private:
    const long long areaSize;
    const IExtractedObjects& extractedObjects;
    const CShadowContextObjects& contextObjects;
    const int textHeight;
    const bool isCjk;
    const Kst::CPtr<Image::IRegion> pageRegion;
    const CPictureQualityCalculator textCalculator;
    mutable CPictureClassifier classifier;

    using CComponents = Kst::CArray<const CRasterComponent*>;
    using CZones = Kst::CArray<const CInvertedZone*>;

    CQuality calculateTextQuality(const CPictureLikeObject& object) const;
    CQuality calculateUnreadWordsQuality(const CSRect& rect) const;
    CQuality calculateCoverQuality(const CSRect& rect, const CComponents& components, const CZones& zones) const;
    CQuality calculateInkQuality(const CSRect& rect, const CComponents& components, const CZones& zones) const;
    CQuality calculateSizeQuality(const CPictureLikeObject& object) const;
    CQuality calculateAreaQuality(const CSRect& rect) const;
    CQuality calculateIsolationQuality(const CSRect& rect) const;
    bool isInPageCorner(const CSRect& rect) const;
};

}
