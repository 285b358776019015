#pragma once

#include <Array.h>
#include <Rect.h>
#include <SimpleGraph.h>

namespace Kst {
class IMemoryManager;
}

namespace Folian {

class CDivisionGraphEdge;
class CDivisionWord;

class CDivisionGraphNode : public CSimpleGraphNode<CDivisionGraphEdge> {
public:
    explicit CDivisionGraphNode(const CSPoint& point) : point(point) {}

    const CSPoint& GetPoint() const { return point; }

private:
    CSPoint point;
};

// Runs between two words. The edge back names them in the same order.
class CDivisionGraphEdge : public CSimpleGraphEdge<CDivisionGraphNode> {
public:
    CDivisionGraphEdge(CDivisionGraphNode* from, CDivisionGraphNode* to, const CDivisionWord* firstWord,
        const CDivisionWord* secondWord)
        : CSimpleGraphEdge(from, to), firstWord(firstWord), secondWord(secondWord) {}

    const CDivisionWord* GetFirstWord() const { return firstWord; }
    const CDivisionWord* GetSecondWord() const { return secondWord; }

    // What it costs to part the two words, -1 while unknown; and the same for the length of the edge, by which ways are
    // compared.
    int GetPenalty() const { return penalty; }
    int GetAbsolutePenalty() const { return absolutePenalty; }
    void SetPenalty(int newPenalty);

private:
    const CDivisionWord* firstWord;
    const CDivisionWord* secondWord;
    int penalty = -1;
    int absolutePenalty = -1;
};

using CDivisionPath = Kst::CArray<CDivisionGraphEdge*>; // each edge begins where the last one ended

// The lines of white space between the words of an area. Nodes and edges live under the memory manager of the graph,
// null being the default one. The words belong to others.
class CDivisionGraph : public CSimpleGraph<CDivisionGraphNode, CDivisionGraphEdge> {
public:
    explicit CDivisionGraph(Kst::IMemoryManager* memoryManager) : memoryManager(memoryManager) {}

    CDivisionGraphNode* AddNode(const CSPoint& point);
    CDivisionGraphEdge* AddEdge(CDivisionGraphNode* from, CDivisionGraphNode* to, const CDivisionWord* firstWord,
        const CDivisionWord* secondWord);
    // Adds an edge from one node to the other, and one back.
    void AddEdgePair(
        CDivisionGraphNode* a, CDivisionGraphNode* b, const CDivisionWord* firstWord, const CDivisionWord* secondWord);

private:
    Kst::IMemoryManager* const memoryManager;
};

}
