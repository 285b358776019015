#pragma once

#include "Finders/Tables/Hypotheses/KeyRowsArea.h"

namespace Folian {

// A short line at the beginning of a rule, with white above and beside it.
void FindKeyRowsHeadings(const CTableHypothesesSearch& search, CLineRects& headings);

// Appends texts that are indented below a heading with a rule.
void FindKeyRowsSections(const CKeyRowsArea& area, Kst::CArray<CKeyRowsTable>& tables);
}
