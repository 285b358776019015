#pragma once

#include "ColumnBoundary.h"
#include "DivisionGraphTools.h"

namespace Folian {

class CDividedArea;

// Builds one side of a column from the pieces of the gap beside it. Where the gap is interrupted, the boundary goes
// around an incut or, without a way around, jumps.
class CColumnBoundaryBuilder {
public:
    // The area must outlive the builder.
    CColumnBoundaryBuilder(const CDividedArea& area, const CShortInterval& column, bool isRightBoundary);

    // Null: the column has no such boundary.
    Kst::CPtrOwner<CColumnBoundary> Build(const CIntercolumnPathes& pathes) const;

private:
    const CDividedArea& area;
    const CShortInterval column;
    const bool isRightBoundary;

    // Boundaries are looked for in a copy of the graph around the column.
    void copyGraph(const CIntercolumnPathes& pathes, CDivisionGraphCopier& copier) const;
    bool isNearColumn(const CDivisionGraphEdge& edge) const;
    void removeClosedEdges(const CIntercolumnPathes& localPathes, const CDivisionGraph& localGraph) const;
    bool isOpen(const CDivisionGraphEdge& edge) const;
    bool buildLocalBoundary(
        const CDivisionGraph& localGraph, const CIntercolumnPathes& localPathes, CColumnBoundary& boundary) const;
};

}
