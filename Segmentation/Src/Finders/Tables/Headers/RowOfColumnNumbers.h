#pragma once

#include "Finders/Tables/Headers/TableHeaderTools.h"
#include "Objects/Tables/TableHeaderStructure.h"

namespace Folian {

// Finds headers that have a row of column numbers on top: it looks for the header of the table below that row. Appends.
void GenerateHeadersWithRowOfColumnNumbers(const CTableHeaderAnalysisCommonParams& params, const CTableWordsGrid& words,
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures);

}
