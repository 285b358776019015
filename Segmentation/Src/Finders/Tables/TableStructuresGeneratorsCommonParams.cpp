/*
 * Reads the kind and resolution of the page from PageObjects on each call, so PageObjects must be
 * set before.
 */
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

}
