#pragma once

#include "DivisionGraph.h"

#include <DijkstraPathFinder.h>
#include <HashTable.h>
#include <Map.h>

namespace Folian {

// Parts of a division graph are copied to search them for ways of a certain kind, and the ways found are taken back.

using CDivisionNodes = Kst::CArray<CDivisionGraphNode*>;
using CDivisionNodesSet = Kst::CHashTable<const CDivisionGraphNode*>;
using CDivisionNodesMap = Kst::CMap<const CDivisionGraphNode*, CDivisionGraphNode*>; // from one graph to another

using CEdgeLengthByPenalty = CLengthInfoByMethod<CDivisionGraphEdge, &CDivisionGraphEdge::GetAbsolutePenalty>;
using CCheapestPathFinder = CDijkstraPathFinder<CDivisionGraphNode, CDivisionGraphEdge, CEdgeLengthByPenalty>;
using CBackwardPathFinder = CDijkstraPathFinder<CDivisionGraphNode, CDivisionGraphEdge, CEdgeLengthByPenalty, true>;

// These append. A node without a counterpart is left out,
void MapNodes(const CDivisionNodes& nodes, const CDivisionNodesMap& map, CDivisionNodes& mappedNodes);
// but every edge of a path must have one.
void MapPath(const CDivisionPath& path, const CDivisionNodesMap& map, CDivisionPath& mappedPath);
void MapPaths(
    const Kst::CArray<CDivisionPath>& paths, const CDivisionNodesMap& map, Kst::CArray<CDivisionPath>& mappedPaths);

void CollectPathNodes(const CDivisionPath& path, CDivisionNodesSet& nodes);

// The edge between the same nodes and words that leads back; there must be one.
CDivisionGraphEdge* FindReverseEdge(const CDivisionGraphEdge& edge);

// Directions that are closed to a search. Between words of which one stands above the other an edge follows a text line,
// between words side by side it leads through a gap in a line or between columns.
enum TClosedDirections { CD_None = 0, CD_LeftAlongLines = 1, CD_UpBetweenNeighbours = 2, CD_DownBetweenNeighbours = 4 };

// Copies parts of a graph.
class CDivisionGraphCopier {
public:
    CDivisionGraphCopier(CDivisionGraph& target, unsigned closedDirections)
        : target(target), closedDirections(closedDirections) {}

    // The edge, its reverse one and their nodes, as far as the directions are open, with their penalties.
    void CopyEdgePair(const CDivisionGraphEdge& edge);

    const CDivisionNodesMap& GetCopies() const { return copies; }
    const CDivisionNodesMap& GetOriginals() const { return originals; }

private:
    CDivisionGraph& target;
    const unsigned closedDirections;
    CDivisionNodesMap copies;
    CDivisionNodesMap originals;

    CDivisionGraphNode* getCopy(CDivisionGraphNode* node);
    bool isClosed(const CDivisionGraphEdge& edge) const;
};

// The edges that leave a path towards larger x, or smaller x, when the path runs down the page; at its two ends those of
// both sides.
void CollectSideEdges(const CDivisionPath& path, bool isRight, Kst::CArray<CDivisionGraphEdge*>& edges);

// The median x of the nodes in the interval; -1 without any.
int GetPathsMedianX(const Kst::CArray<CDivisionPath>& paths, const CShortInterval& interval);
int GetPathMedianX(const CDivisionPath& path, const CShortInterval& interval);

}
