#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures of tables with dashes in their cells or between their rows, which look like rules, or hide them.
class CDashedTableStructuresGenerator {
public:
    explicit CDashedTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params) : params(params) {}

    void Generate(CTableStructures& structures) const;

private:
    const CTableStructuresGeneratorsCommonParams params;

    void findRowCandidates(CSplitPoints& splitPoints) const;
    Kst::CPtr<CTableStructure> createStructure(const CTableHeaderStructure& header,
        const CTableSplitPointsFilter::CBorders& borders, const CSplitPoints& headerRows, const CSplitPoints& bodyRows,
        const CSplitPoints& columns) const;
};

}
