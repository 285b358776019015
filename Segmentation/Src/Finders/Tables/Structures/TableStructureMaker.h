#pragma once

#include "Finders/Tables/Structures/TableSplitPointsFilter.h"
#include "Finders/Tables/TableHeaderStructuresGenerator.h"
#include "Finders/Tables/TableStructuresGeneratorsCommonParams.h"

namespace Folian {

// What the generators of table structures have in common.

using CTableStructures = Kst::CArray<Kst::CPtr<CTableStructure>>;

// A structure with its grid and cells, and with lines that don't run over the cuts. The cuts are sorted by position.
Kst::CPtr<CTableStructure> MakeTableStructure(const CTableStructuresGeneratorsCommonParams& params,
    TTableStructureModel model, const CTableSplitPointsFilter::CBorders& borders, const CSplitPoints& horzSplitPoints,
    const CSplitPoints& vertSplitPoints);
// The same, of lines that are cut already.
Kst::CPtr<CTableStructure> MakeTableStructureOfLines(const CTableStructuresGeneratorsCommonParams& params,
    Kst::CPtr<CLineFragments> lines, TTableStructureModel model, const CTableSplitPointsFilter::CBorders& borders,
    const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints);
// One whose rows are single lines of text, with its header and merged cells. Null without any cut.
Kst::CPtr<CTableStructure> MakeSingleLineTableStructure(const CTableStructuresGeneratorsCommonParams& params,
    TTableStructureModel model, const CTableSplitPointsFilter::CBorders& borders, const CTableHeaderStructure& header,
    const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints);

// The same table with the rows that its text shows; null when it has them already.
Kst::CPtr<CTableStructure> MakeTableStructureOfTextRows(
    const CTableStructuresGeneratorsCommonParams& params, const CTableStructure& structure);

CTableSplitPointsFilter MakeSplitPointsFilter(const CTableStructuresGeneratorsCommonParams& params);

// The cuts that are left of those of the analysis, sorted by position, without the borders of the table.
struct CFilteredTableCuts {
    CSplitPoints Rows;
    CSplitPoints Columns;
    CTableSplitPointsFilter::CBorders Borders;
};
CFilteredTableCuts FilterTableCuts(const CTableStructuresGeneratorsCommonParams& params);

// The headers that a table with these cuts may have, the best first.
void FindTableHeaders(const CTableStructuresGeneratorsCommonParams& params, const CSplitPoints& horzSplitPoints,
    const CSplitPoints& vertSplitPoints, Kst::CArray<CTableHeaderStructureHypothesis>& headers);

// Joins close cuts and puts them in order.
void NormalizeTableCuts(CSplitPoints& splitPoints, int lineHeight);

}
