#pragma once

#include "Finders/Tables/AccountingNumbersHypothesesFinder.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures of accounts. White space between a currency symbol and its amount is no border between columns, so
// it looks for the columns anew, without the cuts that run through amounts.
class CAccountingNumbersColumnsTableStructuresGenerator {
public:
    explicit CAccountingNumbersColumnsTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params)
        : params(params) {}

    void Generate(CTableStructures& structures) const; // nothing when no cut runs through an amount

private:
    const CTableStructuresGeneratorsCommonParams params;

    void findColumnCuts(CSplitPoints& splitPoints) const;
    bool removeCutsThroughNumbers(
        const Kst::CArray<CAccountingNumberHypothesis>& numbers, CSplitPoints& splitPoints) const;
    void generateWithHeader(
        const CFilteredTableCuts& cuts, const CTableHeaderStructure& header, CTableStructures& structures) const;
    void generateWithoutHeader(const CFilteredTableCuts& cuts, CTableStructures& structures) const;
    void addStructure(const CFilteredTableCuts& cuts, const CTableHeaderStructure& header, const CSplitPoints& rows,
        const CSplitPoints& columns, CTableStructures& structures) const;
};

}
