#pragma once

#include "DivisionGraph.h"

namespace Folian {

// Finds the white paths that run down between two text columns near a given place. They come from pieces of white that
// are not joined; between them something lies across the gap.
class CIntercolumnPathesFinder {
public:
    // Words beyond the window, which is a range of x, are not parted. With narrow gaps a short piece of white may be
    // thinner. The graph must outlive the paths.
    CIntercolumnPathesFinder(
        const CDivisionGraph& graph, const CShortInterval& window, int textHeight, bool areGapsNarrow);

    // The array must be empty and gets paths of the graph, from top to bottom; none when there is no gap.
    void FindPathes(Kst::CArray<CDivisionPath>& paths) const;

private:
    class CComponent;
    using CComponents = Kst::CPointerArray<CComponent>;

    const CDivisionGraph& graph;
    const CShortInterval window;
    const int textHeight;
    const bool areGapsNarrow;

    bool isIntercolumnEdge(const CDivisionGraphEdge& edge) const;
    void filterComponents(CComponents& components) const;
    bool isUseless(const CComponent& component) const;
    bool isSeparatingText(const CComponent& component, bool isStrict) const;
    int chooseMainComponent(const CComponents& components) const;
    int pickNearestComponent(const CComponents& components, const Kst::CArray<int>& indices) const;
    CShortInterval calculateCorridor(const CDivisionPath& path) const;
};

}
