#pragma once

#include "Finders/Tables/Hypotheses/KeyRowsArea.h"

namespace Folian {

// A short line at the beginning of a rule, with white above and beside it.
void FindKeyRowsHeadings(const CTableHypothesesSearch& search, CLineRects& headings);

// Texts indented below a heading with a rule, or below a line in bolder print. These append.
void FindKeyRowsSections(const CKeyRowsArea& area, Kst::CArray<CKeyRowsTable>& tables);
// Rows with titles in the middle above their columns. These append.
void FindRowsBelowCentredTitles(const CKeyRowsArea& area, Kst::CArray<CKeyRowsTable>& tables);

}
