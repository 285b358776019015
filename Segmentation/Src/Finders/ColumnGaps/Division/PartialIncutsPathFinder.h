#pragma once

#include "DivisionGraphTools.h"
#include "DivisionMeasures.h"
#include "WordAdjacencyGraph.h"

namespace Folian {

class IExtractedObjects;

// Leads the boundary of a column around an incut, that is an object that reaches into the column from the side of the
// boundary. The gap between the columns is cut into pieces there; each question asks for the connection between two of
// them, or to the top or bottom of the area.
//
// The cheapest way often runs through the incut. So ways around more and more of the words that may belong to it are
// tried too, and the best one of all is taken.
class CPartialIncutsPathFinder {
public:
    // What is given must outlive the finder.
    CPartialIncutsPathFinder(const CDivisionGraph& graph, const CWordAdjacencyGraph::CNodesMap& adjacency,
        const CDivisionMeasures& measures, const IExtractedObjects& extractedObjects, bool isRightBoundary);

    // The path runs down and leaves the first piece, and meets the second one, where it wants to. False: there is none,
    // and `path`, which must be empty, stays so.
    bool FindPathFromTop(const CDivisionNodes& topNodes, const CDivisionPath& next, CDivisionPath& path) const;
    bool FindPathBetween(const CDivisionPath& previous, const CDivisionPath& next, CDivisionPath& path) const;
    bool FindPathToBottom(const CDivisionPath& previous, const CDivisionNodes& bottomNodes, CDivisionPath& path) const;

private:
    class CSearch;

    const CDivisionGraph& graph;
    const CWordAdjacencyGraph::CNodesMap& adjacency;
    const CDivisionMeasures measures;
    const IExtractedObjects& extractedObjects;
    const bool isRightBoundary;
};

}
