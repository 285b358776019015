/*
 * Builds the object for a piece of handwriting from its region and two qualities, and gives access
 * to that region.
 */
#include "Objects/Marks/HandwrittenMarkDocumentModelObject.h"
#include <RegionTools.h>

namespace Folian {

CHandwrittenMarkDocumentModelObject::CHandwrittenMarkDocumentModelObject(
    Image::IRegion* region, CQuality textQuality, CQuality pictureQuality, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_HandwrittenMark, pageObjects),
      region(region),
      textQuality(textQuality),
      pictureQuality(pictureQuality) {
    // An empty region has no bounds to take a rectangle from, so this is tested before the region
    // is changed or measured.
    Kst::Check(!this->region->IsEmpty());
    NormalizeRegion(*region);
    SetRect(CSRect(region->GetBoundingRect()));
}

CHandwrittenMarkDocumentModelObject::~CHandwrittenMarkDocumentModelObject() = default;

const Image::IRegion* CHandwrittenMarkDocumentModelObject::GetRegion() const {
    return region.Ptr();
}

bool CHandwrittenMarkDocumentModelObject::IsRectangular() const {
    return region->IsRectangular();
}

}
