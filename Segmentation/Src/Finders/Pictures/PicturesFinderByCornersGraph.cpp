/*
 * Joins the corners that separators make into a graph and reads pictures off its connected groups.
 * FindPictures has the corners built, and buildGraph links top-left and bottom-right corners to
 * the nearest fitting corner in their row and column. The rectangle around the separators of a
 * group becomes a picture if countCornersInPlace finds enough corners where they belong. Nodes and
 * the map refer to the corners without owning them, so the corner list must outlive the graph.
 */
#include "Finders/Pictures/PicturesFinderByCornersGraph.h"

#include <algorithm>
#include <GraphConnectedComponentsFinder.h>
#include <Map.h>
#include <Page.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <Region.h>
#include <SeparatorsCorner.h>

namespace Folian {

namespace {

// Caps the distance that the caller asks for, after conversion to pixels: at 300 dots per inch 30
// points are 125 pixels, so a request for 200 becomes 125 and one for 80 stays.
constexpr int LargestEndsDistance = 30; // points
constexpr int MarginsInSide = 10; // a corner may miss its place by this part of the picture's side

class CCornerNode;

class CCornersEdge : public CSimpleGraphEdge<CCornerNode> {
public:
    using CSimpleGraphEdge::CSimpleGraphEdge;
};

class CCornerNode : public CSimpleGraphNode<CCornersEdge> {
public:
    const CSeparatorsCorner& Corner;

    explicit CCornerNode(const CSeparatorsCorner& corner) : Corner(corner) {}
};

using CCornersGraph = CSimpleGraph<CCornerNode, CCornersEdge>;
using CNodesMap = Kst::CMap<const CRectangularArea*, CCornerNode*>;

// Finds the first corner of a type in a strip that leads away from another one. Corners of other types do not block it.
template <class Less>
const CRectangularArea* findNearest(
    const CRectangularAreasMapBody& corners, const CSRect& strip, TSeparatorsCornerType type, const Less& isNearer) {
    // The areas found are not taken to be in order of distance, so all of them are compared. Of
    // two equally near corners the one found first stays.
    CFoundAreas found;
    corners.FindAreasInRect(strip, found);
    const CRectangularArea* nearest = nullptr;
    for (const CRectangularArea* area : found) {
        if (static_cast<const CSeparatorsCorner*>(area)->GetType() == type &&
            (nearest == nullptr || isNearer(area->GetRect(), nearest->GetRect())))
            nearest = area;
    }
    return nearest;
}

// Either member is null when no corner of the fitting type lies in that direction.
struct CPartners {
    const CRectangularArea* InRow;
    const CRectangularArea* InColumn;
};

// Searches along the two sides that meet in the corner. Each strip is as thick as the corner
// itself and runs from its edge to the bounds: a top-left corner at 100 to 110 across, in bounds
// that end at 1000, looks for a top-right one from 110 to 1000. Other corner types fail the check.
CPartners findPartners(const CSeparatorsCorner& corner, const CRectangularAreasMapBody& corners, const CSRect& bounds) {
    const CSRect& rect = corner.GetRect();
    if (corner.GetType() == SCT_TopLeft) {
        return {findNearest(corners, {rect.Right, rect.Top, bounds.Right, rect.Bottom}, SCT_TopRight,
                    [](const CSRect& a, const CSRect& b) { return a.Left < b.Left; }),
            findNearest(corners, {rect.Left, rect.Bottom, rect.Right, bounds.Bottom}, SCT_BottomLeft,
                [](const CSRect& a, const CSRect& b) { return a.Top < b.Top; })};
    }
    Kst::Check(corner.GetType() == SCT_BottomRight);
    return {findNearest(corners, {bounds.Left, rect.Top, rect.Left, rect.Bottom}, SCT_BottomLeft,
                [](const CSRect& a, const CSRect& b) { return a.Right > b.Right; }),
        findNearest(corners, {rect.Left, bounds.Top, rect.Right, rect.Top}, SCT_TopRight,
            [](const CSRect& a, const CSRect& b) { return a.Bottom > b.Bottom; })};
}

void buildGraph(const Kst::CPointerArray<CSeparatorsCorner>& corners, const CSRect& bounds, CCornersGraph& graph) {
    CRectangularAreasMapBody places(corners.Size());
    CNodesMap nodes;
    // All corners must be in the map before the first search, or a corner could miss a partner
    // that is added after it.
    for (const CSeparatorsCorner* corner : corners) {
        places.AddObject(corner);
        CCornerNode* const node = new CCornerNode(*corner);
        graph.AddNode(node);
        nodes.Set(corner, node);
    }
    for (CCornerNode* node = graph.GetFirstNode(); node != nullptr; node = graph.GetNextNode(node)) {
        const TSeparatorsCornerType type = node->Corner.GetType();
        // These two types are enough: the top and left sides start at a top-left corner, the
        // bottom and right sides at a bottom-right one, so each side of a frame is searched once.
        if (type != SCT_TopLeft && type != SCT_BottomRight)
            continue;
        const CPartners partners = findPartners(node->Corner, places, bounds);
        for (const CRectangularArea* partner : {partners.InRow, partners.InColumn}) {
            // A corner without partners keeps its node and later forms a group of its own.
            if (partner != nullptr)
                graph.LinkEdge(new CCornersEdge(node, nodes.Get(partner)));
        }
    }
}

// Tells how many of the picture's four corners are there.
int countCornersInPlace(const Kst::CArray<CCornerNode*>& nodes, const CSRect& picture) {
    // For a picture 400 wide the margin is 40. With its left side at 100, a top-left corner at 130
    // to 140 still counts across, as 90 <= 100 < 180; one at 150 to 160 does not, as its range
    // starts at 110. The vertical test must hold too.
    const int marginX = picture.Width() / MarginsInSide;
    const int marginY = picture.Height() / MarginsInSide;
    // Indexed by corner type, so the four types must have the values 0 to 3. Several corners of
    // one type, as adjoining frames have, count once.
    bool isFound[4] = {};
    for (const CCornerNode* node : nodes) {
        const TSeparatorsCornerType type = node->Corner.GetType();
        const int x = type == SCT_TopLeft || type == SCT_BottomLeft ? picture.Left : picture.Right;
        const int y = type == SCT_TopLeft || type == SCT_TopRight ? picture.Top : picture.Bottom;
        const CSRect& rect = node->Corner.GetRect();
        if (rect.Left - marginX <= x && x < rect.Right + marginX && rect.Top - marginY <= y &&
            y < rect.Bottom + marginY)
            isFound[type] = true;
    }
    return static_cast<int>(std::count(std::begin(isFound), std::end(isFound), true));
}

}

CPicturesFinderByCornersGraph::CPicturesFinderByCornersGraph(const Scrivo::IPageObjects& pageObjects,
    const Image::IRegion& area, int maxEndsDistance, const Kst::CArray<CSeparatorVariant>& vertSeparators,
    const Kst::CArray<CSeparatorVariant>& horzSeparators)
    : area(&area),
      maxEndsDistance(std::min(maxEndsDistance,
          ConvertPointsToPixels(LargestEndsDistance, pageObjects.GetExtractedObjects()->GetResolution()))),
      minCornersInPlace(pageObjects.GetTextLayer() == nullptr ? 2 : 1),
      vertSeparators(vertSeparators),
      horzSeparators(horzSeparators) {
}

CPicturesFinderByCornersGraph::~CPicturesFinderByCornersGraph() = default;

void CPicturesFinderByCornersGraph::FindPictures(Kst::CArray<CSRect>& pictures) const {
    // Declared before the graph and therefore destroyed after it, which keeps the references in
    // the nodes valid.
    Kst::CPointerArray<CSeparatorsCorner> corners;
    CSeparatorsCornersBuilder(horzSeparators, vertSeparators, maxEndsDistance).BuildCorners(corners);
    CCornersGraph graph;
    buildGraph(corners, CSRect(area->GetBoundingRect()), graph);

    Kst::CArray<Kst::CArray<CCornerNode*>> groups;
    // Edges lead away from top-left and bottom-right corners. Following them both ways is what
    // brings these two into one group through a top-right or bottom-left corner that they share.
    CGraphConnectedComponentsFinder::Find(graph, GD_Both, groups);
    for (const Kst::CArray<CCornerNode*>& group : groups) {
        CSRect picture = {};
        for (const CCornerNode* node : group)
            picture.UnionRect(node->Corner.GetSeparatorsRect());
        if (countCornersInPlace(group, picture) >= minCornersInPlace)
            pictures.Add(picture);
    }
}

}
