#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Titles that stand in the middle above the columns of a single row, as narrow as the white between these may be.
struct CCentredTitles {
    CShortInterval Gap; // to the row
    Kst::CArray<CShortInterval> ColumnGaps; // one less than titles
};

// Whether the region holds nothing but such titles with their row.
bool FindCentredTitles(
    const CSRect& region, const CLineFragments& lines, int lineHeight, CCentredTitles* titles = nullptr);
// The structure of such a region; null when it holds something else.
Kst::CPtr<CTableStructure> MakeTableStructureBelowCentredTitles(const CTableStructuresGeneratorsCommonParams& params);

}
