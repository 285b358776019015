/*
 * Wraps a checkmark as an object of the document model, with the region fetched once at
 * construction and the rectangle taken from its bounds.
 */
#include "Objects/Marks/CheckmarkDocumentModelObject.h"
#include <PageAreas.h>
#include <Region.h>

namespace Folian {

// The checkmark must not be null, as it is asked for its region at once.
CCheckmarkDocumentModelObject::CCheckmarkDocumentModelObject(
    CCheckmark* checkmark, Scrivo::IPageObjects* pageObjects, bool isChecked)
    : CDocumentModelObject(MOT_Checkmark, pageObjects),
      checkmark(checkmark),
      region(this->checkmark->GetRegion()),
      isChecked(isChecked) {
    SetRect(CSRect(region->GetBoundingRect()));
}

CCheckmarkDocumentModelObject::~CCheckmarkDocumentModelObject() = default;

const Image::IRegion* CCheckmarkDocumentModelObject::GetRegion() const {
    return region.Ptr();
}

CCheckmark* CCheckmarkDocumentModelObject::GetCheckmark() const {
    return checkmark.Ptr();
}

}
