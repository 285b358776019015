#pragma once

#include <Array.h>
#include <Map.h>
#include <Rect.h>
#include <span>

namespace Folian {

// A piece of the border between two cells of a diagram.
struct CVoronoiEdge {
    int Neighbour; // the point behind it
    CSPoint FirstEnd;
    CSPoint SecondEnd;
};

// Divides an area into cells around points: a place belongs to the point that is nearest.
//
//     CVoronoiDiagram diagram;
//     for (const CSPoint& point : points)
//         diagram.AddPoint(point);
//     diagram.BuildVoronoiDiagram(area);
//     for (int i = 0; i < diagram.GetPointsCount(); i++)
//         for (const CVoronoiEdge& edge : diagram.GetEdges(i))
class CVoronoiDiagram {
public:
    static constexpr int NoGroup = -1;

    // Answers the number of the point: they count from 0, and a point that is there already keeps its number and group.
    // All points come before the build.
    int AddPoint(const CSPoint& point, int group = NoGroup);
    int GetPointsCount() const { return points.Size(); }
    const CSPoint& GetPoint(int number) const { return points[number]; }
    int GetGroup(int number) const { return groups[number]; }

    // Must be called once. All points lie in the area.
    void BuildVoronoiDiagram(const CSRect& area);

    // The border of the point's cell, apart from the border of the area and the borders inside its group. Each edge is known to both of its neighbours,
    // with the same two ends in the same order. They are pixels of the area, and never the same one.
    std::span<const CVoronoiEdge> GetEdges(int number) const;

private:
    Kst::CArray<CSPoint> points;
    Kst::CArray<int> groups;
    Kst::CMap<CSPoint, int> numbers;
    // Those of point i are [firstEdges[i], firstEdges[i + 1]).
    Kst::CArray<CVoronoiEdge> edges;
    Kst::CArray<int> firstEdges;
};

}
