#include "Finders/Tables/TextsBelowNames.h"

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

Kst::CPtr<CTableStructure> PartTextsBelowNames(const CTableStructure& table, Scrivo::IPageObjects* pageObjects) {
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = table.GetRect();
    params.LineHeight = table.GetTextHeight();
    params.PageObjects = pageObjects;
    const Kst::CPtr<CTableStructure> changed = MakeTableStructureOfTextRows(params, table);
    return changed != nullptr && 2 * changed->GetRowsCount() >= 3 * table.GetRowsCount() &&
            changed->GetRowsCount() <= 2 * table.GetRowsCount() &&
            CTableAnalyzer::CompleteStructure(*changed, *pageObjects->GetExtractedObjects(), params.IsDigitalPage()) &&
            countKeys(*changed) == countKeys(table)
        ? changed
        : nullptr;
}

}
