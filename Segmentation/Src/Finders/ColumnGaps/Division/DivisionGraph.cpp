/*
 * Allocates the nodes and edges of a division graph under its memory manager and scales the
 * penalty of an edge by its length.
 */
#include "DivisionGraph.h"

#include <cstdlib>
#include <MemoryManagers.h>

namespace Folian {

void CDivisionGraphEdge::SetPenalty(int newPenalty) {
    penalty = newPenalty;
    if (penalty == -1) {
        absolutePenalty = -1;
        return;
    }
    const CSPoint& from = GetFirstNode()->GetPoint();
    const CSPoint& to = GetSecondNode()->GetPoint();
    // The length adds up both distances, each with 1 more, so that it is not zero even between
    // equal points. From (10, 20) to (40, 25) a penalty of 3 becomes 3 * (31 + 6) = 111.
    absolutePenalty = penalty * (std::abs(from.X - to.X) + 1 + std::abs(from.Y - to.Y) + 1);
}

CDivisionGraphNode* CDivisionGraph::AddNode(const CSPoint& point) {
    const Kst::CMemoryManagerSwitcher switcher(memoryManager);
    auto* const node = new CDivisionGraphNode(point);
    CSimpleGraph::AddNode(node);
    return node;
}

CDivisionGraphEdge* CDivisionGraph::AddEdge(
    CDivisionGraphNode* from, CDivisionGraphNode* to, const CDivisionWord* firstWord, const CDivisionWord* secondWord) {
    const Kst::CMemoryManagerSwitcher switcher(memoryManager);
    auto* const edge = new CDivisionGraphEdge(from, to, firstWord, secondWord);
    LinkEdge(edge);
    return edge;
}

void CDivisionGraph::AddEdgePair(
    CDivisionGraphNode* a, CDivisionGraphNode* b, const CDivisionWord* firstWord, const CDivisionWord* secondWord) {
    AddEdge(a, b, firstWord, secondWord);
    AddEdge(b, a, firstWord, secondWord);
}

}
