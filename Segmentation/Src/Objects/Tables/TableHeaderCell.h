#pragma once

#include "Objects/Tables/SplitPoint.h"
#include <GridRange.h>

namespace Folian {

// A cell of a table's header: its place on the page and in the grid that the split points of the table make. The split
// point i lies between the rows, or columns, i and i + 1.
struct CTableHeaderCell {
    CSRect Rect;
    CGridRange Range;

    // Null for the border of the table.
    CSplitPoint* GetSplitPointBelow(const Kst::CArray<Kst::CPtr<CSplitPoint>>& horzSplitPoints) const;
};

}
