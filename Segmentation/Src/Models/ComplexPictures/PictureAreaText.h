#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"
#include <ObjectsExtraction.h>

namespace Folian {

// Text on and around the pictures of a page.

// The words of one polarity that lie in the region and in the analysed area.
CWords CollectWordsInRegion(const CComplexPicturesPage& page, const Image::IRegion& region, bool isInverted);

// Joins words to lines that do not cross separators. On pictures even weak separators count.
Kst::CPtr<CLineFragments> BuildLinesInRect(const CWords& words, const CSRect& rect, Scrivo::IPageObjects& pageObjects,
    ILinesExtractionParams& params, IObjectsExtractionOptions* options, bool isOnPicture);

// Finds the lines outside the seeds and their typical height.
void ReadTextOutsideSeeds(const Kst::CArray<Kst::CPtr<Image::IRegion>>& seeds, CComplexPicturesPage& page);

// Whether a part of the page is text rather than picture. With a region, only that part of the rectangle counts.
bool IsTextArea(const CComplexPicturesPage& page, const CSRect& rect, const Image::IRegion* region);

// Whether a picture has so much text on it that it must be read as text of the page.
bool HasTextInside(const CComplexPicturesPage& page, const Image::IRegion& picture);

// Whether a surely read line reaches into the rectangle that is no part of the picture.
bool HasTextLineOutside(const CComplexPicturesPage& page, const CSRect& rect, const CPictureRegion& picture);

}
