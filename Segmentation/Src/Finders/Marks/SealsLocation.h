#pragma once

#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include <ProbabilityImage.h>

namespace Folian {

class IExtractedObjects;
struct CObjectsLocationParams;

// Appends what a probability image of the page shows in the area: signatures on that of handwriting, else seals.
void LocateSeals(Scrivo::IPageObjects* pageObjects, const Image::IRegion& area, TProbabilityImageType type,
    const CObjectsLocationParams& params, CSealObjects& seals);

// Does any word that meets the rectangle, so high at least, look like handwriting?
bool HasHandwritingLikeWord(const IExtractedObjects& extractedObjects, const CSRect& rect, int minHeight);

}
