#pragma once

#include "Finders/Tables/TableQualityCalculator.h"
#include <Array.h>
#include <SeparatorsBox.h>

namespace Folian {

// How sure it is that a table found in a box of separators is a group of cells that stand by themselves: framed all
// around, each with text of its own. The boxes are all that were found; those inside this one speak against it.
CQuality CalculateAgglomerateQuality(const CTableStructure& structure, const CSeparatorsBox& box,
    const Kst::CArray<CSeparatorsBox>& boxes, const CTableQualityCalculatorParams& params);

}
