#pragma once

#include "Finders/Tables/Hypotheses/KeyRowsArea.h"

namespace Folian {

// Collects texts that begin at one place, from top to bottom. A column ends at a line that runs into it, at a heading and
// at much white. Those that only rows across all columns, names or white part are also joined; these come last.
void FindKeyRowsColumns(const CKeyRowsArea& area, Kst::CArray<CLineRects>& columns, Kst::CArray<CLineRects>& joined);

// Collects short texts that end at one place but begin at different ones, as prices and times do. Each is widened to the
// left edge of the widest.
void FindKeyRowsAmounts(const CKeyRowsArea& area, Kst::CArray<CLineRects>& columns);

}
