#include "Objects/Tables/IndependentCellsAgglomerate.h"

#include "Objects/Tables/TableStructure.h"
#include <InstanceCounter.h>

namespace Folian {

namespace {

CInstanceCounter agglomeratesCounter;

}

CIndependentCellsAgglomerate::CIndependentCellsAgglomerate(
    CTableStructure* structure, CQuality quality, Scrivo::IPageObjects* pageObjects)
    : CDocumentModelObject(MOT_IndependentCellsAgglomerate, agglomeratesCounter.TakeId(), pageObjects),
      structure(structure),
      quality(quality) {
    SetRect(this->structure->GetRect());
}

CIndependentCellsAgglomerate::~CIndependentCellsAgglomerate() = default;

Kst::CPtr<CIndependentCellsAgglomerate> CIndependentCellsAgglomerate::Clone() const {
    return new CIndependentCellsAgglomerate(structure.Ptr(), quality, GetPageObjects());
}

}
