#pragma once

#include "Finders/Tables/Headers/VexlorHeaderArea.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"

namespace Folian {

// Proposes structures of drawn tables whose header, on top, at the left or both, is closed off from the body by a rule and
// divided by rules and white space together. The quick analysis gets none.
class CVexlorHeaderTableStructuresGenerator {
public:
    CVexlorHeaderTableStructuresGenerator(
        const CTableStructuresGeneratorsCommonParams& params, bool hasTopHeader, bool hasLeftHeader)
        : params(params), hasTopHeader(hasTopHeader), hasLeftHeader(hasLeftHeader) {}

    void Generate(CTableStructures& structures) const;

private:
    using CBorders = CTableSplitPointsFilter::CBorders;

    const CTableStructuresGeneratorsCommonParams params;
    const bool hasTopHeader;
    const bool hasLeftHeader;

    Kst::CPtr<CSplitPoint> findHeaderBorder(bool isTop, const CFilteredTableCuts& cuts) const;
    void generateBodies(
        const CSRect& rect, const CSplitPoints& rows, const CSplitPoints& columns, CTableStructures& bodies) const;
    Kst::CPtr<CTableStructure> makeStructure(const CTableStructure& body, const CBorders& tableBorders) const;

    bool addHeaderSplitPoints(const CVexlorHeaderArea& area, const CSplitPoint* tableBorder, CSplitPoint* headerBorder,
        CSplitPoints& splitPoints) const;
    bool canDivideHeader(const CVexlorHeaderArea& area, const CSplitPoint& splitPoint, const CSplitPoint* tableBorder,
        const CSplitPoint& headerBorder) const;
    Kst::CPtr<CTableHeaderStructure> findHeader(bool isTop, const CSRect& rect, const CSplitPoint& headerBorder,
        const CSplitPoints& rows, const CSplitPoints& columns) const;
    bool isCrossedByText(const CSplitPoint& splitPoint) const;
};

}
