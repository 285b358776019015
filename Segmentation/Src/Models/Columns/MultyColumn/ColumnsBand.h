#pragma once

#include "Models/Columns/MultyColumn/ColumnsArea.h"

namespace Folian {

// The text rectangle, divided at the horizontal white gaps nearest to its middle.
struct CColumnsBand {
    CSRect Upper; // empty without a gap above the columns
    CSRect Columns; // with separators and words at its edges that belong to it
    CSRect Lower;
};

// Finds the rows of the columns. False when they would take too little of the height.
bool FindColumnsBand(const CColumnsArea& area, CColumnsBand& band);

}
