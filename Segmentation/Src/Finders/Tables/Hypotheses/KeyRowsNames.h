#pragma once

#include "Finders/Tables/Hypotheses/KeyRowsArea.h"

namespace Folian {

// Finds the next texts before those of a column, each beside one of them or between it and the next. Wide spaces of
// monospaced text may cut off words of a name, which are joined when asked for.
void FindKeyRowsNames(
    const CKeyRowsArea& area, const CLineRects& texts, CLineRects& names, bool shouldJoinWords = false);

// Tells rows of names and texts from lines of text and numbered lists. Amounts may stand far from their names. `titles`
// are those right above the two columns; they are looked for above narrow names only.
bool AreKeyRows(const CKeyRowsArea& area, const CLineRects& names, const CLineRects& texts, bool areAmounts,
    bool haveHeading, CSRect& titles);

// Whether lines that are no columns stand directly above or below.
bool IsPartOfText(const CKeyRowsArea& area, const CLineRects& texts);

}
