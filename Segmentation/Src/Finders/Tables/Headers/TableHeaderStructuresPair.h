#pragma once

#include "Finders/Tables/Headers/TableHeaderCellPenaltiesCalculator.h"
#include "Finders/Tables/TableCellLinesExtractor.h"
#include "Objects/Tables/TableHeaderStructure.h"
#include <Comparators.h>

namespace Folian {

// Two headers of one table, with the cells that only one of them has.
class CTableHeaderStructuresPair {
public:
    using CCells = Kst::CArray<CTableHeaderCell>;

    // Both lie on the same side.
    CTableHeaderStructuresPair(const CTableHeaderStructure& first, const CTableHeaderStructure& second);

    const CTableHeaderStructure& GetFirst() const { return *first; }
    const CTableHeaderStructure& GetSecond() const { return *second; }
    const CCells& GetFirstOnlyCells() const { return firstOnlyCells; }
    const CCells& GetSecondOnlyCells() const { return secondOnlyCells; }
    CTableHeaderStructuresPair GetSwapped() const;

    // Where the first one merges what the second one splits at a cut between columns, which there lies below so many rows.
    struct CSplitRecord {
        CTableHeaderCell Cell;
        int SplitIndex;
        int CrossedLevelsCount;
    };
    void FindSplitRecords(
        const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints, Kst::CArray<CSplitRecord>& records) const;

private:
    const CTableHeaderStructure* first;
    const CTableHeaderStructure* second;
    CCells firstOnlyCells;
    CCells secondOnlyCells;
};

// What the comparators know about the table.
struct CTableHeaderContext {
    const CTableHeaderAnalysisCommonParams& Params;
    const CTableWordsGrid& Words;
    CTableCellLinesExtractor& LinesExtractor;
    CTableHeaderCellPenaltiesCalculator& PenaltiesCalculator;
    int WordSpacing; // pixels, at least 1
};

using CTableHeadersComparison = CComparison<CTableHeaderContext, CTableHeaderStructuresPair>;

}
