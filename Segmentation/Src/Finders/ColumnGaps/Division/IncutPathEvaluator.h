#pragma once

#include "DivisionGraph.h"
#include "DivisionMeasures.h"
#include "WordAdjacencyGraph.h"

#include <HashTable.h>

namespace Folian {

// Judges a path that leads the boundary of a column around an incut, that is an object that reaches into the column from
// this side. The path runs down, with words of the incut on one side and the column's text on the other.
class CIncutPathEvaluator {
public:
    // The right boundary of a column has its incuts on the right. What is given must outlive the evaluator.
    CIncutPathEvaluator(
        const CWordAdjacencyGraph::CNodesMap& adjacency, const CDivisionMeasures& measures, bool isRightBoundary)
        : adjacency(adjacency), measures(measures), isRightBoundary(isRightBoundary) {}

    // These tell apart the two words that an edge parts.
    const CDivisionWord& GetIncutWord(const CDivisionGraphEdge& edge) const;
    const CDivisionWord& GetTextWord(const CDivisionGraphEdge& edge) const;

    // Whether the path does not cut too much text apart.
    bool IsPassable(const CDivisionPath& path) const;
    // Scores the path as a boundary, 0 at best. False: it is none.
    bool Evaluate(const CDivisionPath& path, int& score) const;

private:
    using CWords = Kst::CArray<const CDivisionWord*>;
    using CWordsSet = Kst::CHashTable<const CDivisionWord*>;
    struct CCost {
        bool IsAcceptable = false;
        int Value = 0;
    };

    const CWordAdjacencyGraph::CNodesMap& adjacency;
    const CDivisionMeasures& measures;
    const bool isRightBoundary;

    bool isIncutWordFirst(const CDivisionGraphEdge& edge) const;
    int countBadCuts(const CDivisionPath& path, bool areTallWordsStrict) const;
    int countDoubtfulText(const CDivisionPath& path) const;
    CCost rateText(const CDivisionPath& path, const CWordsSet& textWords) const;
    CCost rateTextHeights(const CWords& words) const;
    CWords collectFacingText(const CDivisionPath& path) const;
    const CDivisionWord* findLargerNeighbour(const CDivisionWord& word) const;
};

}
