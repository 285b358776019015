/*
 * Works out one side of a column on a reduced copy of the division graph and translates the result
 * back to the nodes and edges of the area. After the copying, buildLocalBoundary removes the edges
 * that are closed to a boundary and follows the pieces of the gap from top to bottom. Between two
 * pieces, and towards the top and bottom of the area, it asks the path finder for a way around an
 * incut and falls back to a jump. Pieces are cut where such a way meets them, so that the parts
 * join node to node.
 */
#include "ColumnBoundaryBuilder.h"

#include "DividedArea.h"
#include "PartialIncutsPathFinder.h"
#include <algorithm>
#include <cmath>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxGraphSize = 100000; // nodes and edges, times the logarithm of the nodes
constexpr int MaxPenalty = 199;
constexpr int MaxPenaltyBesideTallWord = 125;

// The logarithm is the natural one: 5000 nodes with 10000 edges give 15000 * 8.5, about 128000,
// which is too large; 2000 nodes with 6000 edges give about 61000, which is not. An edge and its
// reverse count separately.
bool isLarge(const CDivisionGraph& graph) {
    int size = 0;
    for (auto* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        size++;
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge))
            size++;
    }
    return size > 0 && Round(std::log(graph.GetNodesCount()) * size) > MaxGraphSize;
}

// These cut a path off behind, or before, the place where it meets a node. Where it only touches the node nothing is
// left.
void cutBehind(const CDivisionGraphNode* node, CDivisionPath& path) {
    // The search runs from the end, so the last edge that arrives at the node stays. The path must
    // not be empty; if no edge arrives there, the node has to be the path's beginning, and the
    // path becomes empty.
    int size = path.Size();
    while (size > 0 && path[size - 1]->GetSecondNode() != node)
        size--;
    Kst::Check(size > 0 || path.First()->GetFirstNode() == node);
    path.SetSize(size);
}
void cutBefore(const CDivisionGraphNode* node, CDivisionPath& path) {
    int begin = 0;
    while (begin < path.Size() && path[begin]->GetFirstNode() != node)
        begin++;
    Kst::Check(begin < path.Size() || path.Last()->GetSecondNode() == node);
    path.DeleteAt(0, begin);
}

CDivisionGraphNode* findOriginal(const CDivisionNodesMap& originals, const CDivisionGraphNode* node) {
    return node == nullptr ? nullptr : originals.Get(node);
}

}

CColumnBoundaryBuilder::CColumnBoundaryBuilder(
    const CDividedArea& area, const CShortInterval& column, bool isRightBoundary)
    : area(area), column(column), isRightBoundary(isRightBoundary) {
    Kst::Check(!column.IsEmpty());
}

Kst::CPtrOwner<CColumnBoundary> CColumnBoundaryBuilder::Build(const CIntercolumnPathes& pathes) const {
    // Edges are deleted during the search, so it runs in a copy. The copier has to live until the
    // end, since its maps lead the found parts back to the original nodes and edges.
    Kst::CStackManager arena;
    CDivisionGraph localGraph(&arena);
    CDivisionGraphCopier copier(localGraph, CD_UpBetweenNeighbours);
    copyGraph(pathes, copier);
    CIntercolumnPathes localPathes;
    MapPaths(pathes, copier.GetCopies(), localPathes);

    CColumnBoundary localBoundary;
    if (!buildLocalBoundary(localGraph, localPathes, localBoundary))
        return {};
    Kst::CPtrOwner<CColumnBoundary> boundary(new CColumnBoundary);
    for (int i = 0; i < localBoundary.GetPartsCount(); i++) {
        const CColumnBoundary::CPart& part = localBoundary.GetPart(i);
        CDivisionPath path;
        MapPath(part.Path, copier.GetOriginals(), path);
        if (part.Kind == CColumnBoundary::K_Segment)
            boundary->AddSegment(path);
        else if (part.Kind == CColumnBoundary::K_IncutPath)
            boundary->AddIncutPath(path);
        else
            boundary->AddJump(
                findOriginal(copier.GetOriginals(), part.Begin), findOriginal(copier.GetOriginals(), part.End));
    }
    return boundary;
}

// Copies the gap itself, what leaves it towards the column, and what lies near the column.
void CColumnBoundaryBuilder::copyGraph(const CIntercolumnPathes& pathes, CDivisionGraphCopier& copier) const {
    Kst::CHashTable<const CDivisionGraphEdge*> copiedEdges;
    const auto copy = [&](const CDivisionGraphEdge* edge) {
        if (copiedEdges.Has(edge))
            return;
        copier.CopyEdgePair(*edge);
        // The copier makes both directions at once, so the reverse edge is marked too; otherwise
        // it could be copied a second time.
        copiedEdges.Add(edge);
        copiedEdges.Add(FindReverseEdge(*edge));
    };

    CDivisionNodesSet pathNodes;
    for (const CDivisionPath& path : pathes) {
        CollectPathNodes(path, pathNodes);
        for (const CDivisionGraphEdge* const edge : path)
            copy(edge);
    }
    for (const CDivisionPath& path : pathes) {
        Kst::CArray<CDivisionGraphEdge*> sideEdges;
        CollectSideEdges(path, !isRightBoundary, sideEdges);
        for (const CDivisionGraphEdge* const edge : sideEdges) {
            if (isNearColumn(*edge))
                copy(edge);
        }
    }
    // Edges that touch a node of the gap are left to the steps above. What leaves the gap on the
    // side away from the column thus stays out of the copy.
    const CDivisionGraph& graph = area.GetGraph();
    for (auto* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        if (pathNodes.Has(node))
            continue;
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            const CDivisionGraphNode* const other = edge->GetSecondNode();
            if (node->GetPoint() < other->GetPoint() && !pathNodes.Has(other) && isNearColumn(*edge))
                copier.CopyEdgePair(*edge);
        }
    }
}

// Whether the edge lies near the column, judged by the word that reaches less far towards the boundary.
bool CColumnBoundaryBuilder::isNearColumn(const CDivisionGraphEdge& edge) const {
    const CSRect& first = edge.GetFirstWord()->GetRect();
    const CSRect& second = edge.GetSecondWord()->GetRect();
    // For a column from 200 to 600 the tenth is 40: at a right boundary the smaller right edge
    // must lie in 240 to 640, at a left boundary the larger left edge in 160 to 560.
    const int tenth = column.Length() / 10;
    if (isRightBoundary) {
        const int right = std::min(first.Right, second.Right);
        return column.Begin + tenth <= right && right <= column.End + tenth;
    }
    const int left = std::max(first.Left, second.Left);
    return column.Begin - tenth <= left && left <= column.End - tenth;
}

// Removes the edges that a boundary must not take; those of the gap itself stay.
void CColumnBoundaryBuilder::removeClosedEdges(
    const CIntercolumnPathes& localPathes, const CDivisionGraph& localGraph) const {
    Kst::CHashTable<const CDivisionGraphEdge*> pathEdges;
    for (const CDivisionPath& path : localPathes) {
        for (const CDivisionGraphEdge* const edge : path)
            pathEdges.Add(edge);
    }
    for (auto* node = localGraph.GetFirstNode(); node != nullptr; node = localGraph.GetNextNode(node)) {
        CDivisionGraphEdge* next = nullptr;
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = next) {
            // The successor is read before the edge may be deleted. A path holds one direction of
            // an edge, so the reverse of a gap edge has no exemption and goes when it is not open.
            next = node->GetNextOutEdge(edge);
            if (!pathEdges.Has(edge) && !isOpen(*edge))
                delete edge;
        }
    }
}

bool CColumnBoundaryBuilder::isOpen(const CDivisionGraphEdge& edge) const {
    const CDivisionWord& first = *edge.GetFirstWord();
    const CDivisionWord& second = *edge.GetSecondWord();
    const int textHeight = area.GetTextHeight();
    if (edge.GetPenalty() > MaxPenalty || DoWordsMeet(first, second))
        return false;

    // Pieces of one picture
    const int horzGap = CalculateHorzGap(first.GetRect(), second.GetRect());
    // With a text height of 30, no boundary passes between two doubtful words whose bodies are
    // both higher than 20 and whose gap is under 45 in both directions.
    const int gap = std::max(horzGap, CalculateVertGap(first.GetRect(), second.GetRect()));
    const bool areLarge = 3 * std::min(first.GetBodyHeight(), second.GetBodyHeight()) > 2 * textHeight;
    if (first.IsDoubtful() && second.IsDoubtful() && areLarge && gap < 3 * textHeight / 2)
        return false;

    if (!AreSideBySide(first, second))
        return true;
    // The column lies to the left of its right boundary and to the right of its left one, which
    // tells which word is the column's. If that word is taller than two text heights, the edge
    // needs a lower penalty and, when the word is doubtful, a horizontal gap of at least one and a
    // half text heights.
    const bool isFirstLeft = first.GetRect().Left < second.GetRect().Left;
    const CDivisionWord& columnWord = isFirstLeft == isRightBoundary ? first : second;
    if (columnWord.GetBodyHeight() <= 2 * textHeight)
        return true;
    return edge.GetPenalty() <= MaxPenaltyBesideTallWord && !(columnWord.IsDoubtful() && horzGap < 3 * textHeight / 2);
}

bool CColumnBoundaryBuilder::buildLocalBoundary(
    const CDivisionGraph& localGraph, const CIntercolumnPathes& localPathes, CColumnBoundary& boundary) const {
    // The adjacency is taken before edges are removed, so that it is built from the closed ones
    // too.
    CWordAdjacencyGraph adjacencyGraph;
    CWordAdjacencyGraph::CNodesMap adjacency;
    adjacencyGraph.BuildFromDivisionGraph(localGraph, adjacency);
    removeClosedEdges(localPathes, localGraph);
    if (isLarge(localGraph))
        return false;
    CDivisionNodes topNodes, bottomNodes;
    for (auto* node = localGraph.GetFirstNode(); node != nullptr; node = localGraph.GetNextNode(node)) {
        if (node->GetPoint().Y == area.GetGraphTop())
            topNodes.Add(node);
        if (node->GetPoint().Y == area.GetGraphBottom())
            bottomNodes.Add(node);
    }
    CDivisionGraphNode* const firstNode = localPathes.First().First()->GetFirstNode();
    const int top = firstNode->GetPoint().Y;
    const int bottom = localPathes.Last().Last()->GetSecondNode()->GetPoint().Y;
    if (top >= bottom)
        return false;

    const CPartialIncutsPathFinder finder(
        localGraph, adjacency, area.GetMeasures(), area.GetExtractedObjects(), isRightBoundary);
    // The current piece can be cut twice: at its beginning by the way that arrives and at its end
    // by the way that leaves. It is added only when both are known, because the parts must join.
    CDivisionPath current = localPathes.First();
    if (top > area.GetGraphTop()) {
        CDivisionPath incutPath;
        if (finder.FindPathFromTop(topNodes, current, incutPath)) {
            cutBefore(incutPath.Last()->GetSecondNode(), current);
            boundary.AddIncutPath(incutPath);
        } else {
            boundary.AddJump(nullptr, firstNode);
        }
    }
    for (int i = 1; i < localPathes.Size(); i++) {
        CDivisionPath next = localPathes[i];
        CDivisionPath incutPath;
        if (finder.FindPathBetween(current, next, incutPath)) {
            cutBehind(incutPath.First()->GetFirstNode(), current);
            cutBefore(incutPath.Last()->GetSecondNode(), next);
        }
        // Nothing is left when the ways before and behind the piece meet it at one node. The
        // boundary is given up then, as two parts other than segments may not follow each other.
        if (current.IsEmpty())
            return false;
        boundary.AddSegment(current);
        if (incutPath.IsEmpty())
            boundary.AddJump(current.Last()->GetSecondNode(), next.First()->GetFirstNode());
        else
            boundary.AddIncutPath(incutPath);
        current = std::move(next);
    }
    // A gap that reaches the bottom row needs neither a way nor a jump to close it.
    const bool reachesBottom = bottom >= area.GetGraphBottom();
    CDivisionPath incutPath;
    if (!reachesBottom && !current.IsEmpty() && finder.FindPathToBottom(current, bottomNodes, incutPath))
        cutBehind(incutPath.First()->GetFirstNode(), current);
    if (current.IsEmpty())
        return false;
    boundary.AddSegment(current);
    if (!incutPath.IsEmpty())
        boundary.AddIncutPath(incutPath);
    else if (!reachesBottom)
        boundary.AddJump(current.Last()->GetSecondNode(), nullptr);
    return true;
}

}
