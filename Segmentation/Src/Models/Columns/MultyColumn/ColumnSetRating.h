#pragma once

#include "Models/Columns/ColumnSet.h"
#include "Models/Columns/MultyColumn/ColumnsArea.h"

namespace Folian {

class CMultyColumnDocumentModelInstance;

// Makes an instance of columns that were found, and rates it: how good its parts are, how well the columns match, and how
// well they explain the page. Null when one of these speaks against the columns. The quality is what was known before.
Kst::CPtr<CMultyColumnDocumentModelInstance> CreateMultyColumnInstance(
    const CColumnsArea& area, const CColumnSet& columnSet, CQuality quality);

// Whether the columns look like those of one page: by their alignment, widths and ends, and by the gaps between them.
// Tells the predominant alignment.
CQuality RateColumnsMatch(const CColumnsArea& area, const CColumnSet& columnSet, TParagraphAlignment& alignment);

// Whether no single column runs through others, no incut is out of place, and no text is left over.
CQuality RatePageStructure(const CColumnsArea& area, const CColumnSet& columnSet);

// How well the gap between two neighbouring columns keeps their lines apart.
CQuality RateIntercolumnGap(
    const CColumnsArea& area, const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right);
// Whether a line runs over both columns, like a heading, and the boundary only passes between two of its words: the halves
// stand much nearer to each other than the other lines.
bool IsLineCut(const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right);
// Bad when the tables of both columns are rather one table that a wrong boundary cuts in two.
CQuality RateSideBySideTables(
    const CColumnsArea& area, const CTextColumnDocumentModelObject& left, const CTextColumnDocumentModelObject& right);

// Pairs of lines side by side in neighbouring columns.
struct CLinePairs {
    int Apart = 0; // with a gap between them as columns have it
    int All = 0;
};
CLinePairs CountLinePairs(const CColumnsArea& area, const CColumnSet& columnSet);

}
