#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures of tables whose every row is one line of text: all long cuts between lines are borders between
// rows, and it is the columns that are tried in several ways.
class CSingleLineTableStructuresGenerator {
public:
    explicit CSingleLineTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params)
        : params(params), cuts(FilterTableCuts(params)) {}

    void Generate(CTableStructures& structures) const;

    // Whether there is at most one line of text, or a shade, between each two neighbours among the long cuts. Only the
    // rows below the first ones are looked at.
    static bool AreSingleLineRows(const CTableStructuresGeneratorsCommonParams& params,
        const CSplitPoints& horzSplitPoints, const CTableSplitPointsFilter::CBorders& borders, int firstRow);

private:
    const CTableStructuresGeneratorsCommonParams params;
    const CFilteredTableCuts cuts;

    void generateWithHeader(const CTableHeaderStructure& header, CTableStructures& structures) const;
    void generateWithoutHeader(CTableStructures& structures) const;
    CSplitPoints selectCutsBesideText() const;
    CSplitPoints selectWideCuts() const;
    void addStructure(const CTableHeaderStructure& header, const CSplitPoints& rows, const CSplitPoints& columns,
        CTableStructures& structures) const;
};

}
