#pragma once

#include "Models/Columns/MultyColumn/ColumnReader.h"

namespace Folian {

// What was found beside the columns may consist of several things: a headline and the table below it, a picture that goes
// on above the columns. Cuts such regions where they have holes for a column, between the blocks of the page, and at the
// first and last row of the columns. No word is cut.
void DivideOtherRegions(const CColumnsArea& area, const CRegions& columns, CRegions& others);

}
