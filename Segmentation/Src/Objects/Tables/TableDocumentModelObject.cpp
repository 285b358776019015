/*
 * Wraps a table structure as an object of the page, whose rectangle also covers the captions.
 * Create only stores the structure and its quality; CalculateTableInfo must follow before
 * GetTableInfo may be called, and again whenever a caption changes, since that marks the info as
 * outdated.
 */
#include "Objects/Tables/TableDocumentModelObject.h"

#include <Errors.h>
#include <Region.h>

namespace Folian {

CTableDocumentModelObject::CTableDocumentModelObject(Scrivo::IPageObjects* pageObjects)
    : CCaptionedDocumentModelObject(MOT_Table, pageObjects) {
}

CTableDocumentModelObject::~CTableDocumentModelObject() = default;

Kst::CPtr<CTableDocumentModelObject> CTableDocumentModelObject::Create(
    CTableStructure* structure, CQuality quality, bool isExtracted, Scrivo::IPageObjects* pageObjects) {
    const Kst::CPtr<CTableDocumentModelObject> table = new CTableDocumentModelObject(pageObjects);
    table->info.Structure = structure;
    table->info.Quality = quality;
    table->info.IsExtracted = isExtracted;
    return table;
}

void CTableDocumentModelObject::CalculateTableInfo() {
    info.Rect = info.Structure->GetRect();
    // The info keeps the bare table, while the object takes the rectangle widened by the captions.
    SetRect(uniteWithCaptions(info.Rect));
    quality = info.Quality;
    isInfoCalculated = true;
}

const CTableDocumentModelObject::CTableInfo& CTableDocumentModelObject::GetTableInfo() const {
    Kst::Check(isInfoCalculated);
    return info;
}

void CTableDocumentModelObject::AddHandwrittenMarkRegion(Image::IRegion* region) {
    Kst::Check(region != nullptr);
    handwrittenMarkRegions.Add(region);
}

}
