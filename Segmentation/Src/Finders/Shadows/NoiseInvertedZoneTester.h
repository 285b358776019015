#pragma once

#include "Finders/Shadows/ShadowContextObjects.h"
#include <PageObjectsSource.h>

namespace Folian {

// Tells the dark edges of a scan from inverted zones that belong to the document: they run along a side of the page and
// hold no text, or they surround everything.
class CNoiseInvertedZoneTester {
public:
    // The context has its kernel, lines and text height.
    CNoiseInvertedZoneTester(const Scrivo::IPageObjects& pageObjects, const CShadowContextObjects& contextObjects);

    bool IsNoise(const CInvertedZone& zone) const;

private:
    IExtractedObjects& extractedObjects;
    Scrivo::IPageInfo& pageInfo;
    const CSRect pageRect;
    const CShadowContextObjects& contextObjects;
    const int textHeight;

    bool isAroundSpeckledKernel(const CInvertedZone& zone) const;
    bool isAlongPageSide(const CInvertedZone& zone) const;
    int countRowsAwayFromSide(const Image::IRegion& region, bool isNearSide, int farSide) const;
    bool hasInvertedText(const CLineFragments& lines, const CSRect& rect) const;
    Kst::CPtr<CLineFragments> buildZoneLines(const CInvertedZone& zone) const;
};

}
