#include "Finders/Tables/TableStructuresGeneratorsCommonParams.h"

#include <ExtractedObjects.h>
#include <PageKind.h>

namespace Folian {

bool CTableStructuresGeneratorsCommonParams::IsDigitalPage() const {
    return Folian::IsDigitalPage(*PageObjects->GetPageInfo());
}

int CTableStructuresGeneratorsCommonParams::GetResolution() const {
    return PageObjects->GetExtractedObjects()->GetResolution();
}

Kst::CPtr<CTableStructure> CTableStructuresGeneratorsCommonParams::CreateStructure(
    TTableStructureModel model, int textHeight) const {
    return new CTableStructure(Rect, textHeight, model, Lines, nullptr, RowBands, ColumnBands, GetResolution());
}

}
