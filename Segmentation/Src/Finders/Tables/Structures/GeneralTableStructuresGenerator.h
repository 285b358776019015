#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures for any table, by separators and white gaps. The thicknesses of the gaps fall into groups, the gaps
// between lines and those between rows; one set of rows is tried for each border between two groups.
class CGeneralTableStructuresGenerator {
public:
    explicit CGeneralTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params);

    void Generate(CTableStructures& structures) const;

private:
    using CHypotheses = Kst::CArray<CSplitPoints>;

    const CTableStructuresGeneratorsCommonParams params;
    CSplitPoints horzSplitPoints; // without the borders
    CSplitPoints vertSplitPoints;
    CTableSplitPointsFilter::CBorders borders;

    void generateForHeader(const CTableHeaderStructure& header, CTableStructures& structures) const;

    void findRowHypotheses(const CSplitPoints& bodySplitPoints, CHypotheses& hypotheses) const;
    bool findThicknessThresholds(
        const CSplitPoints& freeGaps, const CSplitPoints& touchingGaps, Kst::CArray<int>& thresholds) const;
    void addHypothesis(CSplitPoints splitPoints, CHypotheses& hypotheses) const;

    void findColumnHypotheses(const CTableHeaderStructure& header, CHypotheses& hypotheses) const;
    CSplitPoints selectLongColumnCuts() const;
    bool removeWeakColumnCuts(const CTableHeaderStructure& header, CSplitPoints& splitPoints) const;

    Kst::CPtr<CTableStructure> createStructure(
        const CTableHeaderStructure& header, const CSplitPoints& rows, const CSplitPoints& columns) const;
};

}
