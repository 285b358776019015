#pragma once

#include <Array.h>
#include <Map.h>
#include <Rect.h>

namespace Folian {

// A piece of the border between two cells of a diagram.
struct CVoronoiEdge {
    CSPoint Neighbour; // the point behind it
    CSPoint FirstEnd;
    CSPoint SecondEnd;
};

// Divides an area into cells around points: a place belongs to the point that is nearest.
//
//     CVoronoiDiagram diagram(area);
//     for (const CSPoint& point : points)
//         diagram.AddPoint(point);
//     diagram.BuildVoronoiDiagram();
//     for (const CVoronoiEdge& edge : diagram.GetEdges(points[0]))
class CVoronoiDiagram {
public:
    using CEdges = Kst::CFastArray<CVoronoiEdge, 8>;

    explicit CVoronoiDiagram(const CSRect& area) : area(area) {}

    // The point lies in the area. Added again, it counts but changes nothing. All points come before the build.
    void AddPoint(const CSPoint& point);
    int GetPointsCount() const { return points.Size(); }

    // To be called once.
    void BuildVoronoiDiagram();

    // The border of the point's cell, apart from the border of the area. Each edge is known to both of its neighbours,
    // with the same two ends in the same order. They are pixels of the area, and never the same one.
    const CEdges& GetEdges(const CSPoint& point) const { return edges.Get(point); }

private:
    CSRect area;
    bool isBuilt = false;
    Kst::CArray<CSPoint> points;
    Kst::CMap<CSPoint, CEdges> edges;
};

}
