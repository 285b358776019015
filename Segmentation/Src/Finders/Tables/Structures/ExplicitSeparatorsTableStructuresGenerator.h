#pragma once

#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures whose rows and columns are all drawn. It works without text, too.
class CExplicitSeparatorsTableStructuresGenerator {
public:
    // Without any other model a table may also be one row, one column or one cell.
    CExplicitSeparatorsTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params, bool isOnlyModel)
        : params(params), isOnlyModel(isOnlyModel) {}

    void Generate(CTableStructures& structures) const;

private:
    using CHypotheses = Kst::CArray<CSplitPoints>;

    const CTableStructuresGeneratorsCommonParams params;
    const bool isOnlyModel;

    void collectSplitPoints(const CSplitPoints& allSplitPoints, bool areVertical, CSplitPoints& splitPoints) const;
    void addHypotheses(const CSplitPoints& splitPoints, const CSplitPoints& crossing, CHypotheses& hypotheses) const;
    bool isLong(const CSplitPoint& splitPoint, const CSplitPoints& crossing) const;
    bool isLoose(const CSplitPoint& splitPoint, const CSplitPoints& crossing) const;

    void addStructures(const CSplitPoints& rows, const CSplitPoints& columns, CTableStructures& structures) const;
    bool hasLargeBottomCell(const CTableStructure& structure) const;
    Kst::CPtr<CTableStructure> createStructure(CSplitPoints rows, CSplitPoints columns, bool shouldMerge) const;
    int countHeaderRows(const CTableStructure& structure) const;
};

}
