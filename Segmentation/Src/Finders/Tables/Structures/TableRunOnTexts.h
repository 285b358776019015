#pragma once

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableStructure.h"

namespace Folian {

// A line that stands in a cell over several columns, though a word of it begins where each column does: little white is
// left between the texts of these columns there.
struct CRunOnText {
    const CTableCell* Cell;
    const CLineFragment* Line;
    Kst::CArray<int> Begins; // of the words, from left to right; none where another line begins
};

// The columns are the cuts of the structure; those that a text reaches over are replaced.
Kst::CArray<CRunOnText> FindRunOnTexts(const CTableStructure& structure, CSplitPoints& columns);

}
