#pragma once

#include "Finders/Tables/TableHeaderAnalysisCommonParams.h"
#include "Objects/Tables/TableHeaderStructure.h"
#include <IrregularGrid.h>

namespace Folian {

// Finds a header, on top or at the left, that one rule closes off from the body, when it has a cell over several columns,
// or rows. Appends it. The grid is that of the table's split points. The quick analysis finds none.
void GenerateVexlorHeader(const CTableHeaderAnalysisCommonParams& params, const CIrregularGridBody& grid, bool isTop,
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures);

}
