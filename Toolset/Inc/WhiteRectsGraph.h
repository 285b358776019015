#pragma once

#include "SimpleGraph.h"
#include "WhiteRectsFinder.h"

#include <Object.h>

#include <utility>

namespace Folian {

// Appends (index of the upper, index of the lower white rectangle) for each two that white space joins.
void FindWhiteRectsBelow(
    const Kst::CArray<CSRect>& objects, const Kst::CArray<CSRect>& whiteRects, Kst::CArray<std::pair<int, int>>& pairs);

// Joins the white rectangles between the objects of an area to a graph: its edges lead down from each one to those that
// follow below it with no object between.
//
//     CWhiteRectsFinder<CSeparatedObject>::FindWhiteRects(objects, whiteRects);
//     const auto graph = CWhiteRectsGraphCreator<CSeparatedObject>::Create(objects, whiteRects);
template <class T> class CWhiteRectsGraphCreator {
public:
    using CWhiteRect = typename CWhiteRectsFinder<T>::CWhiteRect;

    class CWhiteRectsGraphEdge;

    class CWhiteRectsGraphNode : public CSimpleGraphNode<CWhiteRectsGraphEdge>, public CWhiteRect {
    public:
        explicit CWhiteRectsGraphNode(const CWhiteRect& whiteRect) : CWhiteRect(whiteRect) {}
    };

    class CWhiteRectsGraphEdge : public CSimpleGraphEdge<CWhiteRectsGraphNode> {
    public:
        using CSimpleGraphEdge<CWhiteRectsGraphNode>::CSimpleGraphEdge;
    };

    using CWhiteRectsGraph = CSimpleGraph<CWhiteRectsGraphNode, CWhiteRectsGraphEdge>;

    // The nodes are in the order of the white rectangles. Every object must have a width.
    static Kst::CPtrOwner<CWhiteRectsGraph> Create(
        const Kst::CArray<const T*>& objects, const Kst::CArray<CWhiteRect>& whiteRects) {
        Kst::CArray<CSRect> objectRects;
        for (const T* const object : objects)
            objectRects.Add(object->GetRect());

        Kst::CPtrOwner<CWhiteRectsGraph> graph(new CWhiteRectsGraph);
        Kst::CArray<CWhiteRectsGraphNode*> nodes;
        Kst::CArray<CSRect> rects;
        for (const CWhiteRect& whiteRect : whiteRects) {
            nodes.Add(new CWhiteRectsGraphNode(whiteRect));
            graph->AddNode(nodes.Last());
            rects.Add(whiteRect.GetRect());
        }
        Kst::CArray<std::pair<int, int>> pairs;
        FindWhiteRectsBelow(objectRects, rects, pairs);
        for (const auto& [upper, lower] : pairs)
            graph->LinkEdge(new CWhiteRectsGraphEdge(nodes[upper], nodes[lower]));
        return graph;
    }
};

}
