#pragma once

#include <Quality.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CProbabilityImage;
class IPageGrayImage;

// How likely the page is a business document, by the top left part of its image. Without an image it is none. The answer
// is remembered until the analyses of this thread have ended.
CQuality GetBusinessDocumentProbability(IPageGrayImage* documentImage);
void ResetBusinessDocumentProbability();

bool IsBusinessDocument(const Scrivo::IPageObjects* pageObjects);

// Whether the probability is, somewhere in the region, higher than the fraction (between 0 and 1) on the mean of a window.
// Region and window size are in page coordinates.
bool HasDenseProbabilityWindow(const CProbabilityImage& probabilityImage, const Kst::CSize& windowSize,
    const Image::IRegion& region, double fraction);

}
