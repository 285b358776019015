/*
 * Builds and edits the graph of neighbouring words from the edges of a division graph. Building
 * creates a node when a word first appears and links each new pair both ways; copying rebuilds the
 * nodes and then the edges in another graph; removal cuts the pairs that given edges part. The
 * code relies on the two directions of a pair existing together, so edges have to be added and
 * deleted in twos.
 */
#include "WordAdjacencyGraph.h"

#include "DivisionGraph.h"

#include <MemoryManagers.h>

namespace Folian {

// Null is replaced here because a stored null means the manager current at each allocation, not
// the default one.
CWordAdjacencyGraph::CWordAdjacencyGraph(Kst::IMemoryManager* memoryManager)
    : memoryManager(memoryManager != nullptr ? memoryManager : Kst::GetDefaultMemoryManager()) {
}

CAdjacencyGraphNode* CWordAdjacencyGraph::AddNode(const CDivisionWord* word) {
    const Kst::CMemoryManagerSwitcher switcher(getMemoryManager());
    CAdjacencyGraphNode* const node = new CAdjacencyGraphNode(word);
    CSimpleGraph::AddNode(node);
    return node;
}

CAdjacencyGraphNode* CWordAdjacencyGraph::GetOrAddNode(const CDivisionWord* word, CNodesMap& nodes) {
    // The reference points into the map, so the new node is entered by the assignment below;
    // AddNode itself leaves the map alone.
    CAdjacencyGraphNode*& node = nodes.GetOrAdd(word);
    if (node == nullptr)
        node = AddNode(word);
    return node;
}

void CWordAdjacencyGraph::BuildFromDivisionGraph(const CDivisionGraph& divisionGraph, CNodesMap& nodes) {
    Kst::Check(GetFirstNode() == nullptr && nodes.IsEmpty());
    for (auto* place = divisionGraph.GetFirstNode(); place != nullptr; place = divisionGraph.GetNextNode(place)) {
        for (auto* border = place->GetFirstOutEdge(); border != nullptr; border = place->GetNextOutEdge(border)) {
            CAdjacencyGraphNode* const first = GetOrAddNode(border->GetFirstWord(), nodes);
            CAdjacencyGraphNode* const second = GetOrAddNode(border->GetSecondWord(), nodes);
            // Several edges can run between the same two words. Testing one direction is enough,
            // as both are added together.
            if (first->FindEdgeTo(second) != nullptr)
                continue;
            addEdge(first, second);
            addEdge(second, first);
        }
    }
}

void CWordAdjacencyGraph::CopyTo(CWordAdjacencyGraph& target, CNodesMap& targetNodes) const {
    Kst::Check(target.GetFirstNode() == nullptr && targetNodes.IsEmpty());
    // All nodes are needed before the first edge, which may lead to a node further on in the
    // order.
    for (auto* node = GetFirstNode(); node != nullptr; node = GetNextNode(node))
        targetNodes.Set(node->GetWord(), target.AddNode(node->GetWord()));

    CAdjacencyGraphNode* copy = target.GetFirstNode();
    for (auto* node = GetFirstNode(); node != nullptr; node = GetNextNode(node), copy = target.GetNextNode(copy))
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge))
            target.addEdge(copy, targetNodes.Get(edge->GetSecondNode()->GetWord()));
}

void CWordAdjacencyGraph::RemoveAdjacencies(const CNodesMap& nodes, const Kst::CArray<CDivisionGraphEdge*>& edges) {
    for (const CDivisionGraphEdge* const border : edges) {
        CAdjacencyGraphNode* const first = nodes.Get(border->GetFirstWord());
        CAdjacencyGraphNode* const second = nodes.Get(border->GetSecondWord());
        CAdjacencyGraphEdge* const forward = first->FindEdgeTo(second);
        CAdjacencyGraphEdge* const backward = second->FindEdgeTo(first);
        // Both may be null, when an earlier edge between the same words has already removed the
        // pair; the deletes then do nothing.
        Kst::Check((forward == nullptr) == (backward == nullptr));
        delete forward;
        delete backward;
    }
}

void CWordAdjacencyGraph::RemoveAdjacencies(
    const CNodesMap& nodes, const Kst::CArray<Kst::CArray<CDivisionGraphEdge*>>& paths) {
    for (const Kst::CArray<CDivisionGraphEdge*>& path : paths)
        RemoveAdjacencies(nodes, path);
}

Kst::IMemoryManager* CWordAdjacencyGraph::getMemoryManager() const {
    return memoryManager != nullptr ? memoryManager : Kst::CMemoryManagerSwitcher::CurrentManager();
}

void CWordAdjacencyGraph::addEdge(CAdjacencyGraphNode* from, CAdjacencyGraphNode* to) {
    const Kst::CMemoryManagerSwitcher switcher(getMemoryManager());
    LinkEdge(new CAdjacencyGraphEdge(from, to));
}

}
