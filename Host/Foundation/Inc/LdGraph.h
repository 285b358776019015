#pragma once

#include "Array.h"

namespace Tovik {

[[noreturn]] void ThrowInternalError();

// A graph whose arcs all lead to higher nodes, so that one pass over the nodes visits every arc after those before it.
// TArc has the int members From and To. The graph owns its arcs.
template <class TArc> class CLdGraph {
public:
    explicit CLdGraph(int nodeCount) {
        if (nodeCount < 0)
            ThrowInternalError();
        nodes.SetSize(nodeCount);
    }

    int GetNodeCount() const { return nodes.Size(); }

    // An arc that does not lead to a higher node of the graph is an internal error, and stays with the caller.
    void InsertArc(TArc* arc) {
        if (arc->From < 0 || arc->To <= arc->From || arc->To >= nodes.Size())
            ThrowInternalError();
        arcs.Add(arc);
        nodes[arc->From].Outgoing.Add(arc);
        nodes[arc->To].Incoming.Add(arc);
    }

    // The arcs in the order of insertion.
    const Kst::CArray<TArc*>& GetOutgoingArcs(int node) const { return getNode(node).Outgoing; }
    const Kst::CArray<TArc*>& GetIncomingArcs(int node) const { return getNode(node).Incoming; }

private:
    struct CNode {
        Kst::CArray<TArc*> Outgoing;
        Kst::CArray<TArc*> Incoming;
    };

    Kst::CPointerArray<TArc> arcs;
    Kst::CArray<CNode> nodes;

    const CNode& getNode(int index) const {
        if (index < 0 || index >= nodes.Size())
            ThrowInternalError();
        return nodes[index];
    }
};

}
