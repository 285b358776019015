/*
 * Helps to search a part of a division graph and to bring the result back. The copier builds a
 * smaller graph pair by pair and leaves out edges in closed directions; its two maps lead from
 * node to copy and back. Nodes and paths are translated through such a map, edges being found
 * again by their end nodes. The other functions read finished paths: their nodes, the edges that
 * branch off on one side and their median position.
 */
#include "DivisionGraphTools.h"

#include "DivisionWord.h"
#include <Histogram.h>

namespace Folian {

namespace {

struct CVector {
    int X;
    int Y;

    CVector(const CDivisionGraphNode* from, const CDivisionGraphNode* to)
        : X(to->GetPoint().X - from->GetPoint().X), Y(to->GetPoint().Y - from->GetPoint().Y) {}
};

// Calculated in 64 bits, as the product of two differences need not fit an int. With y growing
// down the page, a negative result for a vector that points down means that the other one points
// towards larger x.
long long getCrossProduct(const CVector& a, const CVector& b) {
    return static_cast<long long>(a.X) * b.Y - static_cast<long long>(a.Y) * b.X;
}

// Whether `branch` leaves the path, which comes from `previous` and goes on to `next`, on its right.
bool isRightOfPath(const CDivisionGraphNode* previous, const CDivisionGraphNode* node, const CDivisionGraphNode* next,
    const CDivisionGraphNode* branch) {
    const CVector back(node, previous);
    const CVector forth(node, next);
    const CVector aside(node, branch);
    const long long turn = getCrossProduct(back, forth);
    // The path goes straight on, or back to where it came from. Going straight, both products have
    // the same sign; going back, they have opposite ones, so no branch is on the right then. A
    // branch along the line itself is not on the right either.
    if (turn == 0)
        return getCrossProduct(forth, aside) < 0 && getCrossProduct(CVector(previous, node), aside) < 0;
    const bool isNegative = turn < 0;
    // Whether the branch lies in the narrower angle between the two arms of the path.
    const bool isBetween =
        (getCrossProduct(back, aside) < 0) == isNegative && (getCrossProduct(aside, forth) < 0) == isNegative;
    // The sign of the turn tells which side the narrower angle is on. A path that comes down from
    // (0, -10) and goes on to (10, 0) gives a turn of 100, so that angle is on the right, and a
    // branch to (5, -5) lies in it. With a negative turn the angle is on the left, and what lies
    // outside it is on the right.
    return isBetween != isNegative;
}

}

void MapNodes(const CDivisionNodes& nodes, const CDivisionNodesMap& map, CDivisionNodes& mappedNodes) {
    for (const CDivisionGraphNode* const node : nodes) {
        if (CDivisionGraphNode* const* const mappedNode = map.Find(node))
            mappedNodes.Add(*mappedNode);
    }
}

void MapPath(const CDivisionPath& path, const CDivisionNodesMap& map, CDivisionPath& mappedPath) {
    for (const CDivisionGraphEdge* const edge : path) {
        // The maps know only nodes, so the edge is looked up from its mapped ends, in the same
        // direction.
        CDivisionGraphEdge* const mappedEdge =
            map.Get(edge->GetFirstNode())->FindEdgeTo(map.Get(edge->GetSecondNode()));
        // Fails when the other graph lacks the edge. A copy may lack edges whose direction was
        // closed, so a path of the original need not have a counterpart there.
        Kst::Check(mappedEdge != nullptr);
        mappedPath.Add(mappedEdge);
    }
}

void MapPaths(
    const Kst::CArray<CDivisionPath>& paths, const CDivisionNodesMap& map, Kst::CArray<CDivisionPath>& mappedPaths) {
    for (const CDivisionPath& path : paths) {
        // The empty path is added first and then filled in place, which keeps the order of the
        // paths.
        mappedPaths.Add({});
        MapPath(path, map, mappedPaths.Last());
    }
}

void CollectPathNodes(const CDivisionPath& path, CDivisionNodesSet& nodes) {
    // An edge starts where the one before it ends, so the first nodes are enough, with the end of
    // the last edge added: A-B, B-C gives A, B and then C.
    for (const CDivisionGraphEdge* const edge : path)
        nodes.Add(edge->GetFirstNode());
    if (!path.IsEmpty())
        nodes.Add(path.Last()->GetSecondNode());
}

CDivisionGraphEdge* FindReverseEdge(const CDivisionGraphEdge& edge) {
    CDivisionGraphEdge* const reverse = edge.GetSecondNode()->FindEdgeTo(edge.GetFirstNode());
    // Both directions name their two words in the same order; the words do not change places with
    // the nodes.
    Kst::Check(reverse != nullptr && reverse->GetFirstWord() == edge.GetFirstWord() &&
        reverse->GetSecondWord() == edge.GetSecondWord());
    return reverse;
}

void CDivisionGraphCopier::CopyEdgePair(const CDivisionGraphEdge& edge) {
    const CDivisionGraphEdge& reverse = *FindReverseEdge(edge);
    // Only the absolute penalties must agree. The penalty of each direction is copied on its own
    // below.
    Kst::Check(reverse.GetAbsolutePenalty() == edge.GetAbsolutePenalty());
    // The nodes are copied before the directions are checked, so they exist in the target even if
    // both edges turn out to be closed.
    CDivisionGraphNode* const from = getCopy(edge.GetFirstNode());
    CDivisionGraphNode* const to = getCopy(edge.GetSecondNode());
    if (!isClosed(edge))
        target.AddEdge(from, to, edge.GetFirstWord(), edge.GetSecondWord())->SetPenalty(edge.GetPenalty());
    if (!isClosed(reverse))
        target.AddEdge(to, from, edge.GetFirstWord(), edge.GetSecondWord())->SetPenalty(reverse.GetPenalty());
}

CDivisionGraphNode* CDivisionGraphCopier::getCopy(CDivisionGraphNode* node) {
    // A new entry starts as null and is filled through the reference. This way a node that many
    // edges share is copied just once.
    CDivisionGraphNode*& copy = copies.GetOrAdd(node);
    if (copy == nullptr) {
        copy = target.AddNode(node->GetPoint());
        originals.Add(copy, node);
    }
    return copy;
}

bool CDivisionGraphCopier::isClosed(const CDivisionGraphEdge& edge) const {
    const CSPoint& from = edge.GetFirstNode()->GetPoint();
    const CSPoint& to = edge.GetSecondNode()->GetPoint();
    // Words that are placed diagonally are neither stacked nor side by side, so edges between them
    // are never closed. An edge that runs straight up or down does not count as leading left.
    const bool isLeftClosed = (closedDirections & CD_LeftAlongLines) != 0;
    if (isLeftClosed && from.X > to.X && AreStacked(*edge.GetFirstWord(), *edge.GetSecondWord()))
        return true;
    // A level edge counts as leading down. With only the upward direction closed, the edge from y
    // 300 to y 200 between neighbours is dropped and its reverse one stays.
    const unsigned direction = from.Y > to.Y ? CD_UpBetweenNeighbours : CD_DownBetweenNeighbours;
    return (closedDirections & direction) != 0 && AreSideBySide(*edge.GetFirstWord(), *edge.GetSecondWord());
}

void CollectSideEdges(const CDivisionPath& path, bool isRight, Kst::CArray<CDivisionGraphEdge*>& edges) {
    const auto collect = [&](CDivisionGraphNode* node, const CDivisionGraphNode* previous,
                             const CDivisionGraphNode* next) {
        for (CDivisionGraphEdge* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            const CDivisionGraphNode* const branch = edge->GetSecondNode();
            // These edges lead along the path itself, onwards or back.
            if (branch == previous || branch == next)
                continue;
            const bool isEnd = previous == nullptr || next == nullptr;
            // An end has only one neighbour on the path, so there are no sides to tell apart. This
            // must be tested first, as isRightOfPath reads both neighbours.
            if (isEnd || isRightOfPath(previous, node, next, branch) == isRight)
                edges.Add(edge);
        }
    };
    // For a path A-B-C this visits A without a previous node and B between A and C; C follows
    // below without a next one.
    for (int i = 0; i < path.Size(); i++)
        collect(path[i]->GetFirstNode(), i > 0 ? path[i - 1]->GetFirstNode() : nullptr, path[i]->GetSecondNode());
    if (!path.IsEmpty())
        collect(path.Last()->GetSecondNode(), path.Last()->GetFirstNode(), nullptr);
}

int GetPathsMedianX(const Kst::CArray<CDivisionPath>& paths, const CShortInterval& interval) {
    Kst::CArray<int> positions;
    const auto add = [&](const CDivisionGraphNode* node) {
        const int x = node->GetPoint().X;
        // The end of the interval is not part of it. A node on several paths is counted once for
        // each of them, which gives shared stretches more weight in the median.
        if (interval.Begin <= x && x < interval.End)
            positions.Add(x);
    };
    for (const CDivisionPath& path : paths) {
        for (const CDivisionGraphEdge* const edge : path)
            add(edge->GetSecondNode());
        // The loop adds only the ends of the edges, so the start of the path is still to come.
        if (!path.IsEmpty())
            add(path.First()->GetFirstNode());
    }
    return positions.IsEmpty() ? -1 : CalculateMedian(positions);
}

int GetPathMedianX(const CDivisionPath& path, const CShortInterval& interval) {
    return GetPathsMedianX({path}, interval);
}

}
