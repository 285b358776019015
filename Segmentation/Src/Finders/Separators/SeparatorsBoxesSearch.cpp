/*
 * Finds rectangles framed by horizontal and vertical lines, by walking a graph of lines round four
 * corners. The constructor gives each line two nodes, one for either side it may form, and links
 * them to nodes of the next side. FindBoxes grows paths from left over top and right to bottom,
 * keeps those that lead back to their start and, if asked, adds paths with one made-up side. Nodes
 * point to the caller's lines, which have to outlive the search. CompleteOpenBoxes is a separate
 * step on finished boxes and looks for separators beside a side that has none.
 */
#include "Finders/Separators/SeparatorsBoxesSearch.h"
#include <algorithm>
#include <ArrayTools.h>
#include <cstdlib>
#include <RecognizerTools.h>
#include <RectsMap.h>
#include <RectTools.h>

namespace Folian {

namespace {

// AddLink lets a list grow to one more than this before it drops the last, hence the room for five
// in CNode::Links. The three extensions make at most 4 * 4 * 4 = 64 paths from one left line.
constexpr int MaxLinksCount = 4;

// Answers how far the position is from the nearer end of the line, inside it as well as outside.
long long getDistanceToEdge(int position, int begin, int end) {
    // For a line from 10 to 14, position 17 gives 3, position 8 gives 2 and position 11 gives
    // min(1, 3) = 1.
    if (position > end)
        return position - end;
    if (position < begin)
        return begin - position;
    return std::min(position - begin, end - position);
}

// Answers a side that is not drawn: one pixel thick and in the middle between the ends of the two lines beside it, of
// which the first is the left or upper one.
CSRect getMissingSideRect(const CSRect& a, const CSRect& b, bool isVertical, bool isFarSide) {
    if (isVertical) {
        // A real gap is needed here. In the search areOpposite ensures it by asking for at least
        // one pixel.
        Kst::Check(a.Bottom < b.Top);
        // Right ends are exclusive, so the far side steps back by one pixel: 100 and 104 give x =
        // 101, and the side ends at 102, the mean of the two.
        const int x = isFarSide ? (a.Right + b.Right) / 2 - 1 : (a.Left + b.Left) / 2;
        return {x, a.Top, x + 1, b.Bottom};
    }
    Kst::Check(a.Right < b.Left);
    const int y = isFarSide ? (a.Bottom + b.Bottom) / 2 - 1 : (a.Top + b.Top) / 2;
    return {a.Left, y, b.Right, y + 1};
}

// Along the side the rectangle may be shorter, but may stick out by no more than the tolerance at
// either end. Across it, more than half of its thickness has to lie in the side widened by twice
// the tolerance.
bool doesRunAlongSide(const CSRect& rect, const CSRect& sideRect, int tolerance, bool isVertical) {
    const auto runsAlong = [tolerance](int begin, int end, int from, int to, int sideBegin, int sideEnd, int sideFrom,
                               int sideTo) {
        // With tolerance 3 a side from 101 to 102 widens to 95 to 108. A rule from 103 to 111
        // shares 5 of its 8 pixels and passes, one from 104 to 112 shares 4 and fails.
        const int overlap = std::min(sideTo + 2 * tolerance, to) - std::max(sideFrom - 2 * tolerance, from);
        return begin >= sideBegin - tolerance && end <= sideEnd + tolerance && std::max(overlap, 0) > (to - from) / 2;
    };
    if (isVertical)
        return runsAlong(
            rect.Top, rect.Bottom, rect.Left, rect.Right, sideRect.Top, sideRect.Bottom, sideRect.Left, sideRect.Right);
    return runsAlong(
        rect.Left, rect.Right, rect.Top, rect.Bottom, sideRect.Left, sideRect.Right, sideRect.Top, sideRect.Bottom);
}

}

// Keeps the nearest link first. Equal distances stay in the order they came, as only a greater one
// is passed over. A link farther than four others goes in at the end and is dropped at once.
void CSeparatorsBoxesSearch::CNode::AddLink(const CNode* target, long long linkDistance) {
    int place = Links.Size();
    while (place > 0 && Links[place - 1].Distance > linkDistance)
        place--;
    Links.InsertAt({target, linkDistance}, place);
    if (Links.Size() > MaxLinksCount)
        Links.DeleteLast();
}

// Compares nodes, not lines: the same line has another node for the opposite side.
bool CSeparatorsBoxesSearch::CNode::IsLinkedTo(const CNode* target) const {
    return std::ranges::any_of(Links, [target](const CLink& link) { return link.Target == target; });
}

CSeparatorsBoxesSearch::CSeparatorsBoxesSearch(const CLines& horzLines, const CLines& vertLines, int distance)
    : distance(distance) {
    // Opposite sides are filled from the same lines in the same order, so an index means the same
    // line in both arrays. findJoinedNodes and addPathsWithMissingSide rely on that.
    for (int side = 0; side < SidesCount; side++) {
        for (const CSeparatorsBoxSide* line : side == LeftSide || side == RightSide ? vertLines : horzLines)
            nodes[side].Add(new CNode{line, {}});
    }
    for (int side = 0; side < SidesCount; side++)
        linkSides(side);
}

// Links each side to the next one, at the corner between them.
void CSeparatorsBoxesSearch::linkSides(int side) {
    const bool isFromVertical = side == LeftSide || side == RightSide;
    const bool isRightCorner = side == TopSide || side == RightSide;
    const bool isBottomCorner = side == RightSide || side == BottomSide;
    const Kst::CPointerArray<CNode>& targets = nodes[(side + 1) % SidesCount];
    const CRectsMap map(targets, [](const CNode* node) { return node->Line->Rect; });
    for (CNode* from : nodes[side]) {
        // A rough choice with a pixel to spare; the corner test below decides.
        const CSRect reach = InflatedRect(from->Line->Rect, static_cast<int>(distance) + 1);
        map.ForEachInRect(reach, [&](int index) {
            const CNode* const to = targets[index];
            const CSRect& horzRect = (isFromVertical ? to : from)->Line->Rect;
            const CSRect& vertRect = (isFromVertical ? from : to)->Line->Rect;
            const long long x =
                getDistanceToEdge(isRightCorner ? horzRect.Right : horzRect.Left, vertRect.Left, vertRect.Right);
            const long long y =
                getDistanceToEdge(isBottomCorner ? vertRect.Bottom : vertRect.Top, horzRect.Top, horzRect.Bottom);
            // With a distance of 5, offsets of 3 and 4 give 25 and link, while 4 and 4 give 32 and
            // do not. The link keeps the square, so no root is needed.
            if (x <= distance && y <= distance && x * x + y * y <= distance * distance)
                from->AddLink(to, x * x + y * y);
        });
    }
}

// Appends to the boxes. The closed paths have to be found first, as addPathsWithMissingSide links
// its made-up nodes into the graph and extendPaths would walk through them.
void CSeparatorsBoxesSearch::FindBoxes(bool areOpenBoxesAllowed, Kst::CArray<CSeparatorsBox>& boxes) {
    paths.DeleteAll();
    for (const CNode* node : nodes[LeftSide])
        paths.Add({{node}});
    extendPaths(TopSide);
    extendPaths(RightSide);
    extendPaths(BottomSide);
    removeOpenPaths();
    if (areOpenBoxesAllowed) {
        // The first call pairs top with bottom and fills in a right or left side, the second pairs
        // left with right and fills in a top or bottom.
        addPathsWithMissingSide(TopSide);
        addPathsWithMissingSide(LeftSide);
    }
    makeBoxes(boxes);
}

// Takes the paths one side further. The first link continues the path in its own place, the others
// branch off and are appended at the end. A path that finds no line keeps a null node and is
// removed.
void CSeparatorsBoxesSearch::extendPaths(int side) {
    Kst::CArray<CPath> branches;
    for (int i = paths.Size() - 1; i >= 0; i--) {
        const CPath path = paths[i];
        const CSeparatorsBoxSide* const oppositeLine = side == TopSide ? nullptr : path.Nodes[side - 2]->Line;
        const Kst::CArray<CLink>& links = path.Nodes[side - 1]->Links;
        for (int j = 0; j < links.Size(); j++) {
            // One line cannot be two opposite sides. If the first link is skipped here, the path
            // itself is removed and only its branches live on.
            if (links[j].Target->Line == oppositeLine)
                continue;
            CPath extendedPath = path;
            extendedPath.Nodes[side] = links[j].Target;
            if (j == 0)
                paths[i] = extendedPath;
            else
                branches.Add(extendedPath);
        }
    }
    RemoveIf(paths, [side](const CPath& path) { return path.Nodes[side] == nullptr; });
    paths.Append(branches);
}

// The way round is closed when the bottom line links back to the very node the path began with.
void CSeparatorsBoxesSearch::removeOpenPaths() {
    RemoveIf(paths, [](const CPath& path) { return !path.Nodes[BottomSide]->IsLinkedTo(path.Nodes[LeftSide]); });
}

// Finds for each line on the given side the ones opposite that a third line joins to it, in their order.
void CSeparatorsBoxesSearch::findJoinedNodes(int side, Kst::CArray<Kst::CArray<int>>& joinedNodes) const {
    const int oppositeSide = side + 2;
    Kst::CMap<const CSeparatorsBoxSide*, int> indices;
    for (int i = 0; i < nodes[side].Size(); i++)
        indices.Add(nodes[side][i]->Line, i);
    joinedNodes.DeleteAll();
    joinedNodes.SetSize(nodes[side].Size());
    const auto forEachJoined = [&](const CNode& node, const auto& action) {
        for (const CLink& link : node.Links) {
            for (const CLink& nextLink : link.Target->Links) {
                // Made-up sides are not among the indices and are passed over.
                if (const int* const index = indices.Find(nextLink.Target->Line))
                    action(*index);
            }
        }
    };
    for (int i = 0; i < nodes[side].Size(); i++) {
        forEachJoined(*nodes[side][i], [&](int other) { joinedNodes[i].Add(other); });
        // Starting from the opposite line finds the pairs joined at the other end, so the two
        // indices swap their parts.
        forEachJoined(*nodes[oppositeSide][i], [&](int other) { joinedNodes[other].Add(i); });
    }
    for (Kst::CArray<int>& joined : joinedNodes) {
        // A pair turns up more than once if both its ends are joined or several lines join it.
        std::sort(joined.begin(), joined.end());
        joined.SetSize(static_cast<int>(std::unique(joined.begin(), joined.end()) - joined.begin()));
    }
}

// Adds boxes that lack one side: of two opposite lines, the first of which stands on the given side, one end is joined
// and the other is not.
void CSeparatorsBoxesSearch::addPathsWithMissingSide(int side) {
    const int nextSide = side + 1;
    const int oppositeSide = side + 2;
    const int previousSide = (side + 3) % SidesCount;
    Kst::CArray<Kst::CArray<int>> joinedNodes; // the other pairs make no path
    findJoinedNodes(side, joinedNodes);
    for (int i = 0; i < nodes[side].Size(); i++) {
        CNode* const a = nodes[side][i];
        for (const int index : joinedNodes[i]) {
            CNode* const b = nodes[oppositeSide][index];
            if (!areOpposite(a->Line->Rect, b->Line->Rect, side))
                continue;
            CPath path;
            path.Nodes[side] = a;
            path.Nodes[nextSide] = findNodeBetween(*a, *b);
            path.Nodes[oppositeSide] = b;
            path.Nodes[previousSide] = findNodeBetween(*b, *a);
            // With both sides there the way round is closed and extendPaths deals with it; with
            // neither, two lines alone make no box.
            if ((path.Nodes[nextSide] == nullptr) == (path.Nodes[previousSide] == nullptr))
                continue;
            if (path.Nodes[nextSide] == nullptr)
                path.Nodes[nextSide] = addMissingNode(nextSide, *a, *b);
            else
                path.Nodes[previousSide] = addMissingNode(previousSide, *b, *a);
            paths.Add(path);
        }
    }
}

// Whether the lines may be opposite sides: they are long enough, apart from each other, and end at the same places.
bool CSeparatorsBoxesSearch::areOpposite(const CSRect& a, const CSRect& b, int side) const {
    // Either end may be off the common corner by the distance, so two ends may differ by twice
    // that: a distance of 5 allows 10, which is less than 11.
    const long long minLength = 2 * distance + 1;
    const long long minGap = std::max(distance, 1LL); // lines that touch leave no room for a side
    if (side == TopSide)
        return a.Width() >= minLength && b.Width() >= minLength && a.Bottom <= b.Top - minGap &&
            std::abs(a.Left - b.Left) < minLength && std::abs(a.Right - b.Right) < minLength;
    return a.Height() >= minLength && b.Height() >= minLength && a.Right <= b.Left - minGap &&
        std::abs(a.Top - b.Top) < minLength && std::abs(a.Bottom - b.Bottom) < minLength;
}

const CSeparatorsBoxesSearch::CNode* CSeparatorsBoxesSearch::findNodeBetween(const CNode& from, const CNode& to) const {
    const CNode* bestNode = nullptr;
    // A link holds at most distance * distance, so the sum of two stays below this start value and
    // no join is refused. Among equals the first one found stays.
    long long bestDistance = 2 * distance * distance + 1;
    for (const CLink& link : from.Links) {
        for (const CLink& nextLink : link.Target->Links) {
            if (nextLink.Target->Line == to.Line && link.Distance + nextLink.Distance < bestDistance) {
                bestDistance = link.Distance + nextLink.Distance;
                bestNode = link.Target;
            }
        }
    }
    return bestNode;
}

const CSeparatorsBoxesSearch::CNode* CSeparatorsBoxesSearch::addMissingNode(
    int side, CNode& previous, const CNode& next) {
    const bool isFarSide = side == RightSide || side == BottomSide;
    const bool isVertical = side == LeftSide || side == RightSide;
    // Sides follow each other clockwise, so the upper or left line comes first only before the right and the top side.
    const bool isPreviousFirst = side == RightSide || side == TopSide;
    const CSRect& a = (isPreviousFirst ? previous.Line : next.Line)->Rect;
    const CSRect& b = (isPreviousFirst ? next.Line : previous.Line)->Rect;

    auto* const line = new CSeparatorsBoxSide;
    missingSides.Add(line);
    line->Rect = getMissingSideRect(a, b, isVertical, isFarSide);
    auto* const node = new CNode{line, {}};
    missingNodes.Add(node);
    // Linked in the direction of the round, from previous over the new node to next. The distance
    // is 0 because the side is drawn to fit its ends.
    node->AddLink(&next, 0);
    previous.AddLink(node, 0);
    return node;
}

void CSeparatorsBoxesSearch::makeBoxes(Kst::CArray<CSeparatorsBox>& boxes) const {
    for (const CPath& path : paths) {
        const CSeparatorsBoxSide& left = *path.Nodes[LeftSide]->Line;
        const CSeparatorsBoxSide& top = *path.Nodes[TopSide]->Line;
        const CSeparatorsBoxSide& right = *path.Nodes[RightSide]->Line;
        const CSeparatorsBoxSide& bottom = *path.Nodes[BottomSide]->Line;
        CSeparatorsBox box;
        // The box reaches to the outer edges of its sides. Very short lines can pass the corner
        // tests and still enclose no area, and such a path gives no box.
        box.Rect = CSRect(left.Rect.Left, top.Rect.Top, right.Rect.Right, bottom.Rect.Bottom);
        box.SetSides(left, top, right, bottom);
        if (!box.Rect.IsEmpty())
            boxes.Add(box);
    }
}

void CompleteOpenBoxes(const Kst::CArray<CSeparatorVariant>& horzSeparators,
    const Kst::CArray<CSeparatorVariant>& vertSeparators, int resolution, Kst::CArray<CSeparatorsBox>& boxes) {
    const auto getRect = [](const CSeparatorVariant& separator) { return separator.GetRect(); };
    const CRectsMap horzMap(horzSeparators, getRect);
    const CRectsMap vertMap(vertSeparators, getRect);
    const auto completeSide = [&](CSeparatorsBoxSide& side, const CSRect& a, const CSRect& b, bool isVertical,
                                  bool isFarSide) {
        if (!side.Separators.IsEmpty())
            return;
        const int thickness = isVertical ? a.Height() + b.Height() : a.Width() + b.Width();
        // A quarter of both thicknesses together is half their mean: 20 and 28 give 48 / 4 = 12.
        // Thin lines get a little over one point instead.
        const int tolerance = std::max(ConvertPointsToPixels(1, resolution) + 1, thickness / 4);
        CSeparatorsBoxSide newSide;
        newSide.Rect = getMissingSideRect(a, b, isVertical, isFarSide);
        // doesRunAlongSide widens the side by twice the tolerance, so the map is asked as far out
        // and one pixel more.
        const CSRect reach = InflatedRect(newSide.Rect, 2 * tolerance + 1);
        const Kst::CArray<CSeparatorVariant>& candidates = isVertical ? vertSeparators : horzSeparators;
        (isVertical ? vertMap : horzMap).ForEachInRect(reach, [&](int index) {
            if (doesRunAlongSide(candidates[index].GetRect(), newSide.Rect, tolerance, isVertical))
                newSide.Separators.Add(candidates[index]);
        });
        // If nothing runs along it, the side stays as it was. The rectangle of the box is not
        // changed in either case.
        if (!newSide.Separators.IsEmpty())
            side = newSide;
    };
    for (CSeparatorsBox& box : boxes) {
        completeSide(box.GetLeftSide(), box.GetTopSide().Rect, box.GetBottomSide().Rect, true, false);
        completeSide(box.GetRightSide(), box.GetTopSide().Rect, box.GetBottomSide().Rect, true, true);
        completeSide(box.GetTopSide(), box.GetLeftSide().Rect, box.GetRightSide().Rect, false, false);
        completeSide(box.GetBottomSide(), box.GetLeftSide().Rect, box.GetRightSide().Rect, false, true);
    }
}

}
