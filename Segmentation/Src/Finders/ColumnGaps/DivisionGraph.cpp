/*
 * Creates nodes and edges of the division graph and links them in, with the graph's own memory
 * manager switched on.
 */
#include "Finders/ColumnGaps/DivisionGraph.h"

#include <MemoryManagers.h>

namespace Folian {

CDivisionGraphNode* CDivisionGraph::AddNode(const CSPoint& point) {
    const Kst::CMemoryManagerSwitcher switcher(memoryManager);
    auto* const node = new CDivisionGraphNode(point);
    CSimpleGraph::AddNode(node);
    return node;
}

CDivisionGraphEdge* CDivisionGraph::AddEdge(
    CDivisionGraphNode* from, CDivisionGraphNode* to, const CDivisionWord* firstWord, const CDivisionWord* secondWord) {
    // Must stand before the allocation, or the edge would come from whichever manager the caller
    // has current.
    const Kst::CMemoryManagerSwitcher switcher(memoryManager);
    auto* const edge = new CDivisionGraphEdge(from, to, firstWord, secondWord);
    LinkEdge(edge);
    return edge;
}

}
