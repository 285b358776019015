#pragma once

#include "Finders/TextColumns/Analysis/Arc.h"
#include "Finders/TextColumns/Analysis/ArcsComparer.h"

namespace Folian::TextColumnAnalysis {

// Connects the cuts of a column by the strips that it may consist of. From each cut that can be reached from the top up to
// three strips lead on, to the cuts that end them best.
//
//     const Kst::CPtrOwner<CLinearDivisionGraph> graph = CLinearDivisionGraphBuilder(services, splitPoints).BuildGraph();
class CLinearDivisionGraphBuilder {
public:
    // There must be two cuts at least, and the first and last one are edges of the area.
    CLinearDivisionGraphBuilder(const CArcsServices& services, const Kst::CPointerArray<CSplitPoint>& splitPoints);
    ~CLinearDivisionGraphBuilder();

    Kst::CPtrOwner<CLinearDivisionGraph> BuildGraph() const;

private:
    const CArcsServices services;
    const Kst::CPointerArray<CSplitPoint>& splitPoints;
    const CArcsComparer comparer;

    Kst::CArray<int> findArcEnds(int from) const;
    Kst::CPtrOwner<CArc> createArc(int from, int to) const;
};

}
