#include "VoronoiDiagram.h"

#include "DelaunayTriangulation.h"
#include "Histogram.h"
#include "RectTools.h"

#include <Rounding.h>

#include <cstdint>
#include <optional>

namespace Folian {

namespace {

struct CRealPoint {
    double X;
    double Y;
};

CSPoint roundPoint(double x, double y) {
    return {Round(x), Round(y)};
}

// The ends of the edges are the centres of the circles around the triangles between the points.
class CEndsFinder {
public:
    CEndsFinder(const CDelaunayTriangulation& triangulation, const CSRect& area)
        : triangulation(triangulation),
          left(area.Left),
          top(area.Top),
          right(area.Right - 1),
          bottom(area.Bottom - 1) {}

    // The end of the edge between two points that lies towards one of the two faces that have both. Seen from p to q, the
    // face is on the left. None: the edge ends before it enters the area.
    std::optional<CSPoint> FindEnd(const CSPoint& p, const CSPoint& q, const CDelaunayTriangulationFace& face) const;

private:
    const CDelaunayTriangulation& triangulation;
    // The pixels of the area.
    const int left, top, right, bottom;

    bool isInArea(const CRealPoint& point) const {
        return left <= point.X && point.X <= right && top <= point.Y && point.Y <= bottom;
    }
    const CDelaunayTriangulationPoint& getPoint(const CDelaunayTriangulationFace& face, int index) const {
        return triangulation.GetVertex(face.GetVertex(index)).GetPoint();
    }
    CSPoint findExit(const CRealPoint& start, int directionX, int directionY) const;
};

CRealPoint getCircumcentre(const CSPoint& a, const CSPoint& b, const CSPoint& c) {
    const std::int64_t ax = 2 * (c.X - a.X), ay = 2 * (c.Y - a.Y);
    const std::int64_t bx = 2 * (c.X - b.X), by = 2 * (c.Y - b.Y);
    const std::int64_t determinant = ay * bx - ax * by;
    Kst::Check(determinant != 0);
    const auto getSquare = [](const CSPoint& point) {
        return std::int64_t(point.X) * point.X + std::int64_t(point.Y) * point.Y;
    };
    const double sumA = static_cast<double>(getSquare(c) - getSquare(a));
    const double sumB = static_cast<double>(getSquare(c) - getSquare(b));
    return {(ay * sumB - by * sumA) / determinant, (bx * sumA - ax * sumB) / determinant};
}

std::optional<CSPoint> CEndsFinder::FindEnd(
    const CSPoint& p, const CSPoint& q, const CDelaunayTriangulationFace& face) const {
    const int dx = q.X - p.X;
    const int dy = q.Y - p.Y;
    const CDelaunayTriangulationPoint& a = getPoint(face, 0);
    const CDelaunayTriangulationPoint& b = getPoint(face, 1);
    const CDelaunayTriangulationPoint& c = getPoint(face, 2);
    if (a.IsFinite() && b.IsFinite() && c.IsFinite()) {
        const CRealPoint centre = getCircumcentre(a.GetPosition(), b.GetPosition(), c.GetPosition());
        if (isInArea(centre))
            return roundPoint(centre.X, centre.Y);
        if (dx * (centre.Y - p.Y) - dy * (centre.X - p.X) >= 0)
            return std::nullopt;
    }
    return findExit({dx * 0.5 + p.X, dy * 0.5 + p.Y}, dy, -dx);
}

// Finds where a way that starts in the area leaves it.
CSPoint CEndsFinder::findExit(const CRealPoint& start, int directionX, int directionY) const {
    Kst::Check(isInArea(start) && (directionX != 0 || directionY != 0));
    if (start.X == left || start.X == right || start.Y == top || start.Y == bottom)
        return roundPoint(start.X, start.Y);

    // Positive for a corner to the left of the way.
    const auto getSide = [&](int x, int y) { return (x - start.X) * directionY - (y - start.Y) * directionX; };
    const double topLeft = getSide(left, top);
    const double topRight = getSide(right, top);
    const double bottomRight = getSide(right, bottom);
    const double bottomLeft = getSide(left, bottom);
    const double offset = directionY * start.X - directionX * start.Y;
    const auto getX = [&](int y) {
        Kst::Check(directionY != 0);
        return (y * directionX + offset) / directionY;
    };
    const auto getY = [&](int x) {
        Kst::Check(directionX != 0);
        return (x * directionY - offset) / directionX;
    };
    if (topLeft >= 0 && topRight < 0)
        return roundPoint(getX(top), top);
    if (topRight >= 0 && bottomRight < 0)
        return roundPoint(right, getY(right));
    if (bottomRight >= 0 && bottomLeft < 0)
        return roundPoint(getX(bottom), bottom);
    return roundPoint(left, getY(left));
}

}

int CVoronoiDiagram::AddPoint(const CSPoint& point, int group) {
    Kst::Check(firstEdges.IsEmpty());
    if (const int* const number = numbers.Find(point))
        return *number;
    points.Add(point);
    groups.Add(group);
    return numbers.Add(point, points.Size() - 1);
}

void CVoronoiDiagram::BuildVoronoiDiagram(const CSRect& area) {
    Kst::Check(firstEdges.IsEmpty());
    Kst::CArray<CNumberedPoint> sortedPoints;
    sortedPoints.SetBufferSize(points.Size());
    for (const CSPoint& point : points) {
        Kst::Check(area.Left <= point.X && point.X < area.Right && area.Top <= point.Y && point.Y < area.Bottom);
        sortedPoints.Add({point, sortedPoints.Size()});
    }
    SortPointsInHilbertOrder(sortedPoints);

    CDelaunayTriangulation triangulation(points.Size());
    int face = -1;
    for (const CNumberedPoint& point : sortedPoints)
        face = triangulation.GetVertex(triangulation.AddPoint(point, face)).GetFace();
    // The vertices of the points follow those at infinity.
    const int firstVertex = triangulation.GetVerticesCount() - sortedPoints.Size();

    struct CSide {
        int Points[2];
        CSPoint Ends[2];
    };
    Kst::CArray<CSide> sides;
    sides.SetBufferSize(3 * points.Size());
    firstEdges.SetSize(points.Size() + 1);
    const CEndsFinder finder(triangulation, area);
    for (int vertex = firstVertex; vertex < triangulation.GetVerticesCount(); vertex++) {
        const CNumberedPoint& point = sortedPoints[vertex - firstVertex];
        const int firstFace = triangulation.GetVertex(vertex).GetFace();
        face = firstFace;
        do {
            const CDelaunayTriangulationFace current = triangulation.GetFace(face);
            const int index = current.FindVertex(vertex);
            const int nextFace = current.GetNeighbour((index + 1) % 3);
            const int neighbour = current.GetVertex((index + 2) % 3);
            face = nextFace;
            // Vertices before this one have made their edges already.
            if (neighbour < vertex)
                continue;
            const CNumberedPoint& other = sortedPoints[neighbour - firstVertex];
            if (groups[point.Number] != NoGroup && groups[point.Number] == groups[other.Number])
                continue;
            const std::optional<CSPoint> first = finder.FindEnd(point, other, current);
            const std::optional<CSPoint> second = finder.FindEnd(other, point, triangulation.GetFace(nextFace));
            if (first && second && *first != *second) {
                sides.Add({{point.Number, other.Number}, {*first, *second}});
                firstEdges[point.Number]++;
                firstEdges[other.Number]++;
            }
        } while (face != firstFace);
    }

    // Each place of a point's edges is counted down to the first one, so the last edges come first.
    AccumulateInPlace(firstEdges.GetPtr(), 0, firstEdges.Size());
    edges.SetSize(firstEdges.Last());
    for (int i = sides.Size() - 1; i >= 0; i--) {
        const CSide& side = sides[i];
        for (const int end : {0, 1})
            edges[--firstEdges[side.Points[end]]] = {side.Points[1 - end], side.Ends[0], side.Ends[1]};
    }
}

std::span<const CVoronoiEdge> CVoronoiDiagram::GetEdges(int number) const {
    Kst::Check(number >= 0 && number < points.Size() && !firstEdges.IsEmpty());
    return {edges.begin() + firstEdges[number], edges.begin() + firstEdges[number + 1]};
}

}
