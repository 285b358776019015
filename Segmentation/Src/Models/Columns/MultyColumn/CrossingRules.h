#pragma once

#include "Models/Columns/MultyColumn/SpanningRegions.h"

namespace Folian {

// Whether a rule inside a region across columns shows that the region belongs to them: it cuts the text of a column, or is
// as long as a table beside it.
bool HasRuleThroughColumns(const CColumnsArea& area, const Image::IRegion& region, const CTextColumns& columns);

}
