#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian {

// The cuts before texts that a column has besides others, in few of its rows: they begin at one place, far behind the
// others or as signs in light print on dark ground, and nothing runs across. From left to right.
Kst::CArray<Kst::CPtr<CSplitPoint>> FindSparseColumnCuts(const CTableStructure& structure);

}
