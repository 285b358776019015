#pragma once

#include "SimpleGraph.h"

#include <Array.h>
#include <HashTable.h>

namespace Folian {

enum TGraphDirection { GD_Out = 0, GD_In = 1, GD_Both = 2 };

// Divides the nodes of a graph into groups that edges join.
class CGraphConnectedComponentsFinder {
public:
    // Each component begins with the first node, in the order of the graph, that no component before it holds, and has
    // all others that can be reached from there along edges followed in the given direction. `components` must be empty.
    template <class TNode, class TEdge>
    static void Find(const CSimpleGraph<TNode, TEdge>& graph, TGraphDirection direction,
        Kst::CArray<Kst::CArray<TNode*>>& components) {
        Kst::Check(components.IsEmpty());
        Kst::CHashTable<TNode*> taken;
        Kst::CArray<TNode*> waiting;
        for (TNode* start = graph.GetFirstNode(); start != nullptr; start = graph.GetNextNode(start)) {
            if (taken.Has(start))
                continue;
            components.Add({});
            waiting.Add(start);
            while (!waiting.IsEmpty()) {
                TNode* const node = waiting.Last();
                waiting.DeleteLast();
                if (!taken.Add(node))
                    continue;
                components.Last().Add(node);
                if (direction != GD_In)
                    for (TEdge* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge))
                        waiting.Add(edge->GetSecondNode());
                if (direction != GD_Out)
                    for (TEdge* edge = node->GetFirstInEdge(); edge != nullptr; edge = node->GetNextInEdge(edge))
                        waiting.Add(edge->GetFirstNode());
            }
        }
    }
};

}
