#pragma once

#include "Models/Columns/MultyColumn/ColumnReader.h"
#include "Models/Columns/MultyColumn/EvenSlots.h"

namespace Folian {

// What stands above and below the columns, over all of them: a headline, a footnote. Against the columns it must be low,
// but for two lines of large type.
struct COuterParts {
    Kst::CPtr<CDocumentModelInstance> Upper; // or null
    Kst::CPtr<CDocumentModelInstance> Lower;
};

// Reads the parts above and below the columns. False when one is too high or makes no sense as one text. Incuts that
// become a part of it are included in `usedIncuts`; those that are in it already belong to the columns.
bool ReadOuterParts(const CColumnsArea& area, CNestedAnalysis& nestedAnalysis, const CRegions& columns,
    const Kst::CArray<CSpanningGroup>& groups, Kst::CDynamicBitSet& usedIncuts, COuterParts& parts);

// Whether a part is low against the columns: before it is read, by the blocks in it, and after that.
bool IsPartLowEnough(const CColumnsArea& area, const CSRect& partRect, int columnsHeight);
bool IsPartLowEnough(const CDocumentModelInstance& part, int columnsHeight);

// The height of the tallest lines of a part, which must be one column. When it has no more lines, its whole height.
int SumTallestLineHeights(const CDocumentModelInstance& part, int linesCount);

// The largest rectangle around the given one that reaches no obstacle, or the same when there is none. What it takes up
// whole is no obstacle among the incuts.
CSRect GrowPartRect(const CColumnsArea& area, const CSRect& rect, const Kst::CArray<CSRect>& incutRects,
    const Kst::CArray<CSRect>& obstacles);

}
