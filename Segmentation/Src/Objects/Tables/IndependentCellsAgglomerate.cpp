/*
 * Wraps a table structure and its quality as a page object: the rectangle is taken from the
 * structure once, at construction, and a clone is a new object around the same structure pointer.
 */
#include "Objects/Tables/IndependentCellsAgglomerate.h"

#include "Objects/Tables/TableStructure.h"

namespace Folian {

CIndependentCellsAgglomerate::CIndependentCellsAgglomerate(
    CTableStructure* structure, CQuality quality, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_IndependentCellsAgglomerate, pageObjects), structure(structure), quality(quality) {
    SetRect(this->structure->GetRect());
}

CIndependentCellsAgglomerate::~CIndependentCellsAgglomerate() = default;

Kst::CPtr<CIndependentCellsAgglomerate> CIndependentCellsAgglomerate::Clone() const {
    return new CIndependentCellsAgglomerate(structure.Ptr(), quality, GetPageObjects());
}

}
