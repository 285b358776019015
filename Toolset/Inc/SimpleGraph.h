#pragma once

#include <List.h>

namespace Folian {

class CSimpleGraphNodeBase;

// The untyped core of CSimpleGraph; see there.
class CSimpleGraphEdgeBase {
public:
    CSimpleGraphEdgeBase(const CSimpleGraphEdgeBase&) = delete;
    CSimpleGraphEdgeBase& operator=(const CSimpleGraphEdgeBase&) = delete;
    virtual ~CSimpleGraphEdgeBase(); // leaves both nodes

protected:
    CSimpleGraphEdgeBase(CSimpleGraphNodeBase* first, CSimpleGraphNodeBase* second) : nodes{first, second} {}

    CSimpleGraphNodeBase* getNode(int end) const { return nodes[end]; }

private:
    friend class CSimpleGraphNodeBase;
    friend class CSimpleGraphBase;

    // An edge is in two lists, and its end is the index of each: 0 the outgoing edges of its first node, 1 the incoming
    // edges of its second one.
    CSimpleGraphNodeBase* nodes[2];
    CSimpleGraphEdgeBase* next[2] = {};
    CSimpleGraphEdgeBase* previous[2] = {};
    bool isLinked = false;
};

class CSimpleGraphNodeBase : public Kst::CListNode<CSimpleGraphNodeBase> {
public:
    CSimpleGraphNodeBase(const CSimpleGraphNodeBase&) = delete;
    CSimpleGraphNodeBase& operator=(const CSimpleGraphNodeBase&) = delete;
    ~CSimpleGraphNodeBase() override; // with all its edges

protected:
    CSimpleGraphNodeBase() = default;

    CSimpleGraphEdgeBase* getFirstEdge(int end) const { return firstEdges[end]; }
    CSimpleGraphEdgeBase* getNextEdge(const CSimpleGraphEdgeBase* edge, int end) const {
        Kst::Check(edge->isLinked && edge->nodes[end] == this);
        return edge->next[end];
    }
    CSimpleGraphEdgeBase* findEdgeTo(const CSimpleGraphNodeBase* target) const;

private:
    friend class CSimpleGraphEdgeBase;
    friend class CSimpleGraphBase;

    CSimpleGraphEdgeBase* firstEdges[2] = {};
    CSimpleGraphEdgeBase* lastEdges[2] = {};

    void appendEdge(CSimpleGraphEdgeBase* edge, int end);
    void removeEdge(CSimpleGraphEdgeBase* edge, int end);
    void deleteEdges(int end);
};

class CSimpleGraphBase {
public:
    CSimpleGraphBase(const CSimpleGraphBase&) = delete;
    CSimpleGraphBase& operator=(const CSimpleGraphBase&) = delete;
    virtual ~CSimpleGraphBase();

protected:
    CSimpleGraphBase() = default;

    Kst::CList<CSimpleGraphNodeBase> nodes;

    static void linkEdge(CSimpleGraphEdgeBase* edge);
};

// The bases of the nodes and edges of a graph.
template <class TEdge> class CSimpleGraphNode : public CSimpleGraphNodeBase {
public:
    // Edges come in the order in which they were linked; null at the end.
    TEdge* GetFirstOutEdge() const { return static_cast<TEdge*>(getFirstEdge(0)); }
    TEdge* GetNextOutEdge(const TEdge* edge) const { return static_cast<TEdge*>(getNextEdge(edge, 0)); }
    TEdge* GetFirstInEdge() const { return static_cast<TEdge*>(getFirstEdge(1)); }
    TEdge* GetNextInEdge(const TEdge* edge) const { return static_cast<TEdge*>(getNextEdge(edge, 1)); }

    // The first outgoing edge that ends there, else null.
    TEdge* FindEdgeTo(const CSimpleGraphNodeBase* target) const { return static_cast<TEdge*>(findEdgeTo(target)); }
};

template <class TNode> class CSimpleGraphEdge : public CSimpleGraphEdgeBase {
public:
    CSimpleGraphEdge(TNode* first, TNode* second) : CSimpleGraphEdgeBase(first, second) {}

    TNode* GetFirstNode() const { return static_cast<TNode*>(getNode(0)); }
    TNode* GetSecondNode() const { return static_cast<TNode*>(getNode(1)); }
};

// A directed graph that owns its nodes and edges. Nodes and edges carry what their user gives them:
//
//     class CCorner : public CSimpleGraphNode<CSide> { ... };
//     class CSide : public CSimpleGraphEdge<CCorner> { ... };
//     using CCornersGraph = CSimpleGraph<CCorner, CSide>;
//
//     for (CCorner* corner = graph.GetFirstNode(); corner != nullptr; corner = graph.GetNextNode(corner))
//         for (CSide* side = corner->GetFirstOutEdge(); side != nullptr; side = corner->GetNextOutEdge(side))
//
// Deleting an edge takes it out of both nodes, and deleting a node deletes its edges. Several edges between two nodes
// and edges back to the same node are allowed.
template <class TNode, class TEdge> class CSimpleGraph : public CSimpleGraphBase {
public:
    // Nodes come in the order in which they were added; null at the end.
    TNode* GetFirstNode() const { return static_cast<TNode*>(nodes.GetFirst()); }
    TNode* GetNextNode(const TNode* node) const { return static_cast<TNode*>(nodes.GetNext(node)); }
    int GetNodesCount() const { return nodes.Size(); }

    void AddNode(TNode* node) { nodes.Append(node); }
    // The edge is new and names its two nodes.
    void LinkEdge(TEdge* edge) { linkEdge(edge); }
};

}
