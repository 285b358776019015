#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian {

// The cuts between the columns that stand only between words of one text: where they part words, these are as close as
// others, and elsewhere text runs over them or is none behind them.
Kst::CArray<const CSplitPoint*> FindCutsInWordGaps(const CTableStructure& structure);

}
