#pragma once

#include <Rect.h>
#include <SimpleGraph.h>

namespace Kst {
class IMemoryManager;
}

namespace Folian {

// An obstacle between columns: a word of a line (kind 0) or something else.
class CDivisionWord {
public:
    CDivisionWord(const CSRect& rect, int kind) : rect(rect), kind(kind) {}

    const CSRect& GetRect() const { return rect; }
    int GetKind() const { return kind; }

private:
    CSRect rect;
    int kind;
};

class CDivisionGraphEdge;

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

private:
    const CDivisionWord* firstWord;
    const CDivisionWord* secondWord;
};

// The lines of white space between the words of an area. Nodes and edges live under the memory manager of the graph,
// null being the default one. The words belong to others.
class CDivisionGraph : public CSimpleGraph<CDivisionGraphNode, CDivisionGraphEdge> {
public:
    explicit CDivisionGraph(Kst::IMemoryManager* memoryManager) : memoryManager(memoryManager) {}

    CDivisionGraphNode* AddNode(const CSPoint& point);
    CDivisionGraphEdge* AddEdge(CDivisionGraphNode* from, CDivisionGraphNode* to, const CDivisionWord* firstWord,
        const CDivisionWord* secondWord);

private:
    Kst::IMemoryManager* const memoryManager;
};

}
