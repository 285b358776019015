#include "SimpleGraph.h"

namespace Folian {

CSimpleGraphEdgeBase::~CSimpleGraphEdgeBase() {
    if (!isLinked)
        return;
    nodes[0]->removeEdge(this, 0);
    nodes[1]->removeEdge(this, 1);
}

CSimpleGraphNodeBase::~CSimpleGraphNodeBase() {
    deleteEdges(0);
    deleteEdges(1);
}

CSimpleGraphEdgeBase* CSimpleGraphNodeBase::findEdgeTo(const CSimpleGraphNodeBase* target) const {
    CSimpleGraphEdgeBase* edge = firstEdges[0];
    while (edge != nullptr && edge->nodes[1] != target)
        edge = edge->next[0];
    return edge;
}

void CSimpleGraphNodeBase::appendEdge(CSimpleGraphEdgeBase* edge, int end) {
    CSimpleGraphEdgeBase* const last = lastEdges[end];
    edge->previous[end] = last;
    (last != nullptr ? last->next[end] : firstEdges[end]) = edge;
    lastEdges[end] = edge;
}

void CSimpleGraphNodeBase::removeEdge(CSimpleGraphEdgeBase* edge, int end) {
    CSimpleGraphEdgeBase* const next = edge->next[end];
    CSimpleGraphEdgeBase* const previous = edge->previous[end];
    (previous != nullptr ? previous->next[end] : firstEdges[end]) = next;
    (next != nullptr ? next->previous[end] : lastEdges[end]) = previous;
}

void CSimpleGraphNodeBase::deleteEdges(int end) {
    while (firstEdges[end] != nullptr)
        delete firstEdges[end];
}

// All edges go before the first node, so that the destructor of an edge still finds both of its nodes whole.
CSimpleGraphBase::~CSimpleGraphBase() {
    for (CSimpleGraphNodeBase* node = nodes.GetFirst(); node != nullptr; node = nodes.GetNext(node))
        node->deleteEdges(0);
}

void CSimpleGraphBase::linkEdge(CSimpleGraphEdgeBase* edge) {
    Kst::Check(edge != nullptr && !edge->isLinked && edge->nodes[0] != nullptr && edge->nodes[1] != nullptr);
    edge->nodes[0]->appendEdge(edge, 0);
    edge->nodes[1]->appendEdge(edge, 1);
    edge->isLinked = true;
}

}
