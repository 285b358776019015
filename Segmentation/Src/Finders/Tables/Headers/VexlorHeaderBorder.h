#pragma once

#include "Finders/Tables/Headers/VexlorHeaderArea.h"

namespace Folian {

// Rules that divide a header begin inside it: below a heading of several columns, or beside one of several rows.
struct CVexlorHeaderParts {
    Kst::CArray<CSplitPointPart> Crossed; // these go on through the border into the body
    Kst::CArray<CSplitPointPart> Free; // these touch no other rule; only in headers on top
};

CVexlorHeaderParts FindVexlorHeaderParts(const CVexlorHeaderArea& area);

// The drawn parts of a cut from the edge of the table on.
Kst::CArray<CSplitPointPart> GetDrawnPartsByDepth(const CVexlorHeaderArea& area, const CSplitPoint& splitPoint);

// The index of the border among the cuts that may be it: the rule through the whole table that most parts reach first.
// -1: the header has none.
int FindVexlorHeaderBorder(const CVexlorHeaderArea& area, const CVexlorHeaderParts& parts);

}
