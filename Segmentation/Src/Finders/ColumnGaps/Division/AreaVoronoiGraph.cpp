/*
 * Turns the Voronoi diagram of the object points into numbered points and lines that are linked to
 * each other. AddObject gives the points of one object a common group number; Build then computes
 * the diagram, merges equal edge ends into one point through a map and keeps one line between two
 * points. Each line adds two sides to the chains of its ends, which isLine follows to find
 * duplicates.
 */
#include "AreaVoronoiGraph.h"

#include <RectTools.h>

namespace Folian {

void CAreaVoronoiGraph::AddObject(const Kst::CArray<CSPoint>& objectPoints) {
    for (const CSPoint& point : objectPoints)
        diagram.AddPoint(point, objectsCount);
    objectsCount++;
}

void CAreaVoronoiGraph::Build() {
    Kst::Check(points.IsEmpty());
    CSRect rect;
    for (int i = 0; i < diagram.GetPointsCount(); i++) {
        const CSPoint& point = diagram.GetPoint(i);
        rect.UnionRect(CSRect(point.X, point.Y, point.X + 1, point.Y + 1));
    }
    diagram.BuildVoronoiDiagram(rect);

    Kst::CMap<CSPoint, int> indices(Kst::UpperPrimeNumber(2 * diagram.GetPointsCount()));
    for (int i = 0; i < diagram.GetPointsCount(); i++) {
        for (const CVoronoiEdge& edge : diagram.GetEdges(i)) {
            // An edge is taken from the smaller of its two points, so that it does not count again
            // when seen from the other one.
            if (diagram.GetPoint(edge.Neighbour) < diagram.GetPoint(i))
                continue;
            const int from = getPoint(edge.FirstEnd, indices);
            const int to = getPoint(edge.SecondEnd, indices);
            if (!isLine(from, to))
                addLine({{from, to}, {diagram.GetGroup(i), diagram.GetGroup(edge.Neighbour)}});
        }
    }
}

int CAreaVoronoiGraph::getPoint(const CSPoint& point, Kst::CMap<CSPoint, int>& indices) {
    if (const int* const index = indices.Find(point))
        return *index;
    points.Add(point);
    firstSides.Add(-1);
    lastSides.Add(-1);
    return indices.Add(point, points.Size() - 1);
}

bool CAreaVoronoiGraph::isLine(int from, int to) const {
    for (int side = firstSides[from]; side != -1; side = nextSides[side]) {
        if (lines[side / 2].Ends[1 - side % 2] == to)
            return true;
    }
    return false;
}

void CAreaVoronoiGraph::addLine(const CLine& line) {
    lines.Add(line);
    appendSide(line.Ends[0]);
    appendSide(line.Ends[1]);
}

void CAreaVoronoiGraph::appendSide(int point) {
    const int side = nextSides.Size();
    nextSides.Add(-1);
    (firstSides[point] == -1 ? firstSides[point] : nextSides[lastSides[point]]) = side;
    lastSides[point] = side;
}

}
