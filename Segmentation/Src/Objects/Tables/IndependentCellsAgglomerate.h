#pragma once

#include "Objects/DocumentModelObject.h"
#include <Quality.h>

namespace Folian {

class CTableStructure;

// Cells of text in a frame of separators that stand by themselves on the page.
class CIndependentCellsAgglomerate : public CDocumentModelObject {
public:
    CIndependentCellsAgglomerate(CTableStructure* structure, CQuality quality, Scrivo::IPageObjects* pageObjects);
    ~CIndependentCellsAgglomerate() override;

    // Another object, of the same structure.
    Kst::CPtr<CIndependentCellsAgglomerate> Clone() const;

    const CTableStructure& GetTableStructure() const { return *structure; }
    CQuality GetQuality() const { return quality; }

private:
    Kst::CPtr<CTableStructure> structure;
    CQuality quality;
};

}
