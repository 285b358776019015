#pragma once

#include <Array.h>
#include <Map.h>
#include <SimpleGraph.h>

namespace Folian {

class CAdjacencyGraphEdge;
class CDivisionGraph;
class CDivisionGraphEdge;
class CDivisionWord;

class CAdjacencyGraphNode : public CSimpleGraphNode<CAdjacencyGraphEdge> {
public:
    explicit CAdjacencyGraphNode(const CDivisionWord* word) : word(word) {}

    const CDivisionWord* GetWord() const { return word; }

private:
    const CDivisionWord* word;
};

class CAdjacencyGraphEdge : public CSimpleGraphEdge<CAdjacencyGraphNode> {
public:
    using CSimpleGraphEdge::CSimpleGraphEdge;
};

// Tells which words of an area are neighbours, that is, have no other word between them. The division of the area into
// columns then cuts them apart. Two neighbours have one edge each way.
//
// The caller keeps the map from the words to their nodes and passes it to every operation.
class CWordAdjacencyGraph : public CSimpleGraph<CAdjacencyGraphNode, CAdjacencyGraphEdge> {
public:
    using CNodesMap = Kst::CMap<const CDivisionWord*, CAdjacencyGraphNode*>;

    // Nodes and edges are allocated by the manager that is current then,
    CWordAdjacencyGraph() = default;
    // or always by this one; null: the default one.
    explicit CWordAdjacencyGraph(Kst::IMemoryManager* memoryManager);

    CAdjacencyGraphNode* AddNode(const CDivisionWord* word);
    CAdjacencyGraphNode* GetOrAddNode(const CDivisionWord* word, CNodesMap& nodes);

    // Words are neighbours when an edge of the division graph runs between them. The graph and the map must be empty.
    void BuildFromDivisionGraph(const CDivisionGraph& divisionGraph, CNodesMap& nodes);
    // Copies the nodes and edges in their order. The target and the map, which is for its nodes, must be empty.
    void CopyTo(CWordAdjacencyGraph& target, CNodesMap& targetNodes) const;

    // The words on both sides of each edge are neighbours no longer, if they were.
    void RemoveAdjacencies(const CNodesMap& nodes, const Kst::CArray<CDivisionGraphEdge*>& edges);
    void RemoveAdjacencies(const CNodesMap& nodes, const Kst::CArray<Kst::CArray<CDivisionGraphEdge*>>& paths);

private:
    Kst::IMemoryManager* memoryManager = nullptr; // null: the current one

    Kst::IMemoryManager* getMemoryManager() const;
    void addEdge(CAdjacencyGraphNode* from, CAdjacencyGraphNode* to);
};

}
