#pragma once

#include "Finders/Tables/Hypotheses/KeyRowsArea.h"

namespace Folian {

// Extends tables of names and texts by what belongs to them but is in no row of both.
class CKeyRowsExtender : private CKeyRowsArea {
public:
    explicit CKeyRowsExtender(const CKeyRowsArea& area) : CKeyRowsArea(area) {}

    // Extends the table to the end of its lowest cell: the last cells of the columns end at different rows.
    CSRect FinishCells(CSRect table) const;
    // Extends the table by further names that have no texts.
    CSRect ExtendByNames(const CSRect& table, int position) const;
    // Appends the table extended in each way that changes it. `position` is where the texts behind the names begin.
    void FindLarger(const CSRect& table, int position, CLineRects& larger) const;

private:
    // Whether the line stands close below the other one, or closer than the rows are to each other.
    bool isNextLine(const CSRect& other, const CSRect& line, const CSRect& table) const;
    // Extends the table by what stands right before some of the names, as the way of a parameter.
    CSRect extendByMarks(const CSRect& table) const;
    // Extends the table by texts that hardly begin at one place, one beside each row.
    CSRect extendByLastColumn(const CSRect& table) const;
    // Extends the table by far texts that begin at one place beside some of the rows, with white all around them. They
    // may have more lines than the names.
    CSRect extendBySparseColumn(const CSRect& table, int position) const;
    // Extends the table by the next two lines above when one stands over the names and one over their texts.
    CSRect extendByCentredTitles(const CSRect& table, int position) const;
    // Extends the table to whole names. Texts in the middle of their rows have names that begin above the first one and
    // end below the last one. It is seen where all rows stand apart.
    CSRect completeRows(const CSRect& table, int position) const;
};

}
