/*
 * Rebuilds the rows of a table from its text lines and gives the result back only if its row count
 * is plausible, the structure can be completed and it holds as many keys as before. A key is a
 * cell with lines that starts at the table's left edge.
 */
#include "Finders/Tables/KeyTableRows.h"

#include "Finders/Tables/Quality/ComparisonTools.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"
#include "Finders/Tables/TableAnalyzer.h"
#include <ExtractedObjects.h>

namespace Folian {

namespace {

int countKeys(const CTableStructure& table) {
    int count = 0;
    ForEachCell(table,
        [&](const CTableCell& cell) { count += cell.GetLeft() == table.GetLeft() && !cell.GetLinesRect().IsEmpty(); });
    return count;
}

}

Kst::CPtr<CTableStructure> FollowTextsOfKeys(const CTableStructure& table, Scrivo::IPageObjects* pageObjects) {
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = table.GetRect();
    params.LineHeight = table.GetTextHeight();
    params.PageObjects = pageObjects;
    const Kst::CPtr<CTableStructure> changed = MakeTableStructureOfTextRows(params, table);
    if (changed == nullptr)
        return nullptr;
    const int count = changed->GetRowsCount();
    const int ownCount = table.GetRowsCount();
    // Of 4 rows, 4 or 6 to 8 new ones pass and 5 is refused.
    const bool isFitting = count == ownCount || (2 * count >= 3 * ownCount && count <= 2 * ownCount);
    // The keys are counted after CompleteStructure has succeeded on the new structure.
    return isFitting &&
            CTableAnalyzer::CompleteStructure(*changed, *pageObjects->GetExtractedObjects(), params.IsDigitalPage()) &&
            countKeys(*changed) == countKeys(table)
        ? changed
        : nullptr;
}

}
