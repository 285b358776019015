// Points are added one by one. A new point splits the triangle in which it lies into three. Then the lines opposite the
// point are tested: when it lies in the circle of the triangle behind a line, the line is flipped to the other diagonal,
// and two more lines come up for the test. Four points at infinity stand around the page, so that the search for a place
// never leaves the triangles and the border needs no rules of its own.

#include "DelaunayTriangulation.h"

#include <algorithm>
#include <cstdint>

namespace Folian {

namespace {

using CPoint = CDelaunayTriangulationPoint;

constexpr int MaxCoordinate = 32766;

constexpr int getSign(int value) {
    return (value > 0) - (value < 0);
}

// Answers the cross product of b - a and c - a: twice the area of a triangle on the page, which always fits.
constexpr int getCrossProduct(const CSPoint& a, const CSPoint& b, const CSPoint& c) {
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

// Answers the direction towards a point at infinity.
constexpr CSPoint getDirection(CPoint::TKind kind) {
    switch (kind) {
    case CPoint::K_FarLeft:
        return {-1, 0};
    case CPoint::K_FarDown:
        return {0, 1};
    case CPoint::K_FarRight:
        return {1, 0};
    case CPoint::K_FarUp:
        return {0, -1};
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

// The point after the page was turned so that the given point at infinity lies on the far right.
CPoint turnToRight(const CPoint& point, CPoint::TKind kind) {
    const int turns = (CPoint::K_FarRight - kind + 4) % 4;
    if (!point.IsFinite())
        return CPoint(static_cast<CPoint::TKind>((point.GetKind() - 1 + turns) % 4 + 1));
    const CSPoint& position = point.GetPosition();
    switch (turns) {
    case 1:
        return CSPoint(position.Y, -position.X);
    case 2:
        return CSPoint(-position.X, -position.Y);
    case 3:
        return CSPoint(-position.Y, position.X);
    default:
        return point;
    }
}

// Whether the order of a, b and c, which are of both kinds, begins with the finite points.
bool beginsWithFinitePoints(const CPoint& a, const CPoint& c) {
    return a.IsFinite() && !c.IsFinite();
}

int getOrientationWithFarPoint(const CSPoint& a, const CSPoint& b, CPoint::TKind c) {
    const CSPoint turnedA = turnToRight(a, c).GetPosition();
    const CSPoint turnedB = turnToRight(b, c).GetPosition();
    if (turnedA.Y != turnedB.Y)
        return getSign(turnedA.Y - turnedB.Y);
    return getSign(turnedA.X * turnedB.Y - turnedA.Y * turnedB.X);
}

int getOrientationWithFarPoints(const CSPoint& a, CPoint::TKind b, CPoint::TKind c) {
    switch (turnToRight(CPoint(c), b).GetKind()) {
    case CPoint::K_FarDown:
        return 1;
    case CPoint::K_FarUp:
        return -1;
    case CPoint::K_FarLeft:
        return -getSign(turnToRight(a, b).GetPosition().Y);
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

// True when the angles under which c and d see a and b, from both sides of their line, add up to more than 180 degrees;
// then each lies in the circle through the other three. The sine of the sum tells it. Its terms are the products of two
// numbers of 32 bits.
inline bool isAngleSumAbove180(const CSPoint& a, const CSPoint& b, const CSPoint& c, const CSPoint& d) {
    const int acX = a.X - c.X, acY = a.Y - c.Y, bcX = b.X - c.X, bcY = b.Y - c.Y;
    const int adX = a.X - d.X, adY = a.Y - d.Y, bdX = b.X - d.X, bdY = b.Y - d.Y;
    const std::int64_t crossC = acX * bcY - acY * bcX;
    const std::int64_t crossD = bdX * adY - bdY * adX;
    return crossC * (adX * bdX + adY * bdY) + crossD * (acX * bcX + acY * bcY) < 0;
}

// Counts a point on the border of the triangle as inside, unless it is a vertex.
bool isInFiniteCircle(const CSPoint& a, const CSPoint& b, const CSPoint& c, const CSPoint& d) {
    if (getCrossProduct(b, c, d) < 0)
        return isAngleSumAbove180(b, c, a, d);
    if (getCrossProduct(c, a, d) < 0)
        return isAngleSumAbove180(c, a, b, d);
    if (getCrossProduct(a, b, d) < 0)
        return isAngleSumAbove180(a, b, c, d);
    return true;
}

// Whether d lies in the circle through a, b and a point at infinity, which is the half plane beside the line from a to
// b.
bool isInCircleWithFarPoint(const CSPoint& a, const CSPoint& b, CPoint::TKind c, const CPoint& d) {
    if (!d.IsFinite()) {
        const CSPoint from = getDirection(c);
        const CSPoint to = getDirection(d.GetKind());
        return (to.X - from.X) * (a.Y - b.Y) - (to.Y - from.Y) * (a.X - b.X) > 0;
    }
    const CSPoint& position = d.GetPosition();
    const int side = getCrossProduct(a, b, position);
    if (side != 0)
        return side > 0;
    return std::min(a.X, b.X) <= position.X && position.X <= std::max(a.X, b.X) && std::min(a.Y, b.Y) <= position.Y &&
        position.Y <= std::max(a.Y, b.Y);
}

bool isInCircleWithFarPoints(const CSPoint& a, CPoint::TKind b, CPoint::TKind c, const CPoint& d) {
    const CSPoint turnedA = turnToRight(a, b).GetPosition();
    const CPoint turnedD = turnToRight(d, b);
    const CSPoint& position = turnedD.GetPosition();
    switch (turnToRight(CPoint(c), b).GetKind()) {
    case CPoint::K_FarDown:
        return d.IsFinite() && position.X - turnedA.X + position.Y - turnedA.Y >= 1;
    case CPoint::K_FarLeft:
        Kst::Check(turnedA.Y < 0);
        return d.IsFinite() ? position.Y > turnedA.Y : turnedD.GetKind() == CPoint::K_FarDown;
    default:
        Kst::GenerateInternalError(std::source_location::current());
    }
}

}

int CDelaunayTriangulationPoint::Orientation(const CPoint& a, const CPoint& b, const CPoint& c) {
    Kst::Check(a != b);
    if (c == a || c == b)
        return 0;
    if (a.IsFinite() && b.IsFinite() && c.IsFinite())
        return getSign(getCrossProduct(a.position, b.position, c.position));
    if (!a.IsFinite() && !b.IsFinite() && !c.IsFinite())
        return getSign(getCrossProduct(getDirection(a.kind), getDirection(b.kind), getDirection(c.kind)));
    if (!beginsWithFinitePoints(a, c))
        return Orientation(b, c, a);
    if (b.IsFinite())
        return getOrientationWithFarPoint(a.position, b.position, c.kind);
    return getOrientationWithFarPoints(a.position, b.kind, c.kind);
}

bool CDelaunayTriangulationPoint::IsInCircle(const CPoint& a, const CPoint& b, const CPoint& c, const CPoint& d) {
    if (d == a || d == b || d == c)
        return false;
    if (a.IsFinite() && b.IsFinite() && c.IsFinite())
        return d.IsFinite() && isInFiniteCircle(a.position, b.position, c.position, d.position);
    if (!a.IsFinite() && !b.IsFinite() && !c.IsFinite())
        return d.IsFinite();
    if (!beginsWithFinitePoints(a, c))
        return IsInCircle(b, c, a, d);
    if (b.IsFinite())
        return isInCircleWithFarPoint(a.position, b.position, c.kind, d);
    return isInCircleWithFarPoints(a.position, b.kind, c.kind, d);
}

namespace {

// The sides of a face go round. Tables, because a branch would be guessed wrong every third time.
constexpr int StepsToNext[] = {1, 1, -2};
constexpr int StepsToPrevious[] = {2, -1, -1};

constexpr int next(int side) {
    return side + StepsToNext[side & 3];
}
constexpr int previous(int side) {
    return side + StepsToPrevious[side & 3];
}

constexpr int getFace(int side) {
    return side >> 2;
}

}

CDelaunayTriangulation::CVerticesConstIterator& CDelaunayTriangulation::CVerticesConstIterator::Advance() {
    Kst::Check(GetCurrent() != nullptr);
    number++;
    return *this;
}

const CDelaunayTriangulationVertex* CDelaunayTriangulation::CVerticesConstIterator::GetCurrent() const {
    return number < triangulation.GetVerticesCount() ? &triangulation.GetVertex(number) : nullptr;
}

CDelaunayTriangulation::CDelaunayTriangulation(int expectedPointsCount) {
    const int expectedFacesCount = 2 + 2 * expectedPointsCount;
    vertices.SetBufferSize(FarPointsCount + expectedPointsCount);
    sideVertices.SetBufferSize(4 * expectedFacesCount);
    otherSides.SetBufferSize(4 * expectedFacesCount);
    for (const CPoint::TKind kind : {CPoint::K_FarLeft, CPoint::K_FarDown, CPoint::K_FarRight, CPoint::K_FarUp})
        vertices.Add(CVertex(CPoint(kind)));
    const int left = createFace(1, 0, 3);
    const int right = createFace(1, 3, 2);
    join(4 * left + 1, 4 * right + 2);
}

int CDelaunayTriangulation::AddPoint(const CSPoint& point, int hintFace) {
    Kst::Check(0 <= point.X && point.X <= MaxCoordinate && 0 <= point.Y && point.Y <= MaxCoordinate);
    const CPlace place = findPlace(point, hintFace);
    if (place.Vertex != -1) {
        vertices[place.Vertex].multiplicity++;
        return place.Vertex;
    }
    int vertex = -1;
    if (place.Side == NoSide) {
        vertex = splitFace(place.Face, point);
    } else {
        Kst::Check(otherSides[place.Side] != NoSide);
        vertex = splitFace(getFace(otherSides[place.Side]), point);
        splitNeighbour(place.Side);
    }
    legalize(vertex);
    return vertex;
}

// Goes from face to face towards the point. Which of two faces is found for a point between them decides how the
// triangulation is numbered from there on, so the order of the tests must not change.
CDelaunayTriangulation::CPlace CDelaunayTriangulation::findPlace(const CSPoint& point, int hintFace) const {
    CPlace place{hintFace != -1 ? hintFace : 0, NoSide, -1};
    int passedSide = NoSide; // the point lies within it
    for (int side = 4 * place.Face; side < 4 * place.Face + 3; side++) {
        if (side == passedSide)
            continue;
        const int orientation = getOrientation(sideVertices[next(side)], sideVertices[previous(side)], point);
        if (orientation > 0)
            continue;
        if (orientation == 0) {
            place.Side = side;
            continue;
        }
        passedSide = otherSides[side];
        Kst::Check(passedSide != NoSide);
        place = {getFace(passedSide), NoSide, -1};
        side = 4 * place.Face - 1;
    }
    if (place.Side != NoSide) {
        for (const int side : {next(place.Side), previous(place.Side)})
            if (vertices[sideVertices[side]].point == point)
                place.Vertex = sideVertices[side];
    }
    return place;
}

inline int CDelaunayTriangulation::getOrientation(int a, int b, const CSPoint& point) const {
    if (a >= FarPointsCount && b >= FarPointsCount)
        return getCrossProduct(vertices[a].point.GetPosition(), vertices[b].point.GetPosition(), point);
    return CPoint::Orientation(vertices[a].point, vertices[b].point, point);
}

int CDelaunayTriangulation::createFace(int a, int b, int c) {
    const int face = GetFacesCount();
    for (const int vertex : {a, b, c, -1}) {
        sideVertices.Add(vertex);
        otherSides.Add(NoSide);
    }
    vertices[a].face = vertices[b].face = vertices[c].face = face;
    return face;
}

// Makes neighbours of two faces. The second one may be missing.
inline void CDelaunayTriangulation::join(int side, int otherSide) {
    otherSides[side] = otherSide;
    if (otherSide != NoSide)
        otherSides[otherSide] = side;
}

// Splits a face at a new vertex. It keeps the side opposite its first vertex. The sides opposite the new vertex have to
// wait for `legalize`.
int CDelaunayTriangulation::splitFace(int face, const CSPoint& point) {
    const int vertex = vertices.Size();
    vertices.Add(CVertex(point));
    const int side = 4 * face;
    const int a = sideVertices[side], b = sideVertices[side + 1], c = sideVertices[side + 2];
    const int otherSideB = otherSides[side + 1];
    const int otherSideC = otherSides[side + 2];
    const int sideB = 4 * createFace(a, vertex, c);
    const int sideC = 4 * createFace(a, b, vertex);
    join(sideB, side + 1);
    join(sideB + 1, otherSideB);
    join(sideB + 2, sideC + 1);
    join(sideC, side + 2);
    join(sideC + 2, otherSideC);

    sideVertices[side] = vertex;
    vertices[a].face = getFace(sideB);
    vertices[vertex].face = face;
    for (const int newSide : {sideC + 2, sideB + 1, side})
        waitingSides.Add(newSide);
    return vertex;
}

// Splits the face behind a side on which the new vertex lies. That left a triangle without area along the side. The
// flip takes it away.
void CDelaunayTriangulation::splitNeighbour(int side) {
    const int otherSide = otherSides[side];
    flipSide(side);
    waitingSides.InsertAt(previous(side), waitingSides.Find(otherSide));
}

// Replaces the line between two faces by the other diagonal. Each face keeps the place of its vertex opposite that line.
// Answers the side of the second face that now lies opposite the vertex of the first one.
inline int CDelaunayTriangulation::flipSide(int side) {
    const int otherSide = otherSides[side];
    const int nextSide = next(side);
    const int nextOtherSide = next(otherSide);
    const int newSide = previous(otherSide);
    sideVertices[newSide] = sideVertices[side];
    sideVertices[previous(side)] = sideVertices[otherSide];

    const int passedToOther = otherSides[nextSide];
    const int passedToFace = otherSides[nextOtherSide];
    join(otherSide, passedToOther);
    join(side, passedToFace);
    join(nextSide, nextOtherSide);
    vertices[sideVertices[nextOtherSide]].face = getFace(otherSide);
    vertices[sideVertices[nextSide]].face = getFace(side);
    return newSide;
}

// Takes the waiting sides, which lie opposite the new vertex, one after the other. Each is flipped when the vertex lies
// in the circle behind it, and then the two sides that come of it are next, that of the same face first.
void CDelaunayTriangulation::legalize(int vertex) {
    while (!waitingSides.IsEmpty()) {
        const int side = waitingSides.Last();
        waitingSides.DeleteLast();
        const int a = sideVertices[next(side)];
        int b = sideVertices[previous(side)];
        while (otherSides[side] != NoSide) {
            const int c = sideVertices[otherSides[side]];
            if (!isInCircle(a, b, c, vertex))
                break;
            waitingSides.Add(flipSide(side));
            b = c;
        }
    }
}

// Is the vertex, which sees the line from a to b on its right, in the circle through these two and c, which lies behind
// the line?
inline bool CDelaunayTriangulation::isInCircle(int a, int b, int c, int vertex) const {
    const CPoint& pointA = vertices[a].point;
    const CPoint& pointB = vertices[b].point;
    const CPoint& pointC = vertices[c].point;
    const CPoint& point = vertices[vertex].point;
    if (a >= FarPointsCount && b >= FarPointsCount && c >= FarPointsCount)
        return isAngleSumAbove180(
            pointA.GetPosition(), pointB.GetPosition(), point.GetPosition(), pointC.GetPosition());
    return CPoint::IsInCircle(pointC, pointB, pointA, point);
}

namespace {

using CCoordinate = short CSPoint::*;

template <CCoordinate Axis, class TPoint> void sortAlong(TPoint* points, int count, bool isAscending) {
    if (isAscending)
        Kst::QuickSort(points, count, [](const TPoint& a, const TPoint& b) { return a.*Axis < b.*Axis; });
    else
        Kst::QuickSort(points, count, [](const TPoint& a, const TPoint& b) { return b.*Axis < a.*Axis; });
}

// Puts the points on a curve through the page: sorts the halves, and then their quarters, so that the curve enters each
// one near where it left the one before.
template <CCoordinate Axis, CCoordinate OtherAxis, class TPoint>
void sortInHilbertOrder(TPoint* points, int count, bool isAscending) {
    constexpr int SmallCount = 10;
    if (count < SmallCount)
        return;
    const int half = count / 2;
    const int firstQuarter = half / 2;
    const int thirdQuarter = half + (count - half) / 2;
    sortAlong<Axis>(points, count, isAscending);
    sortAlong<OtherAxis>(points, half, isAscending);
    sortAlong<OtherAxis>(points + half, count - half, !isAscending);
    sortInHilbertOrder<OtherAxis, Axis>(points, firstQuarter, isAscending);
    sortInHilbertOrder<Axis, OtherAxis>(points + firstQuarter, half - firstQuarter, isAscending);
    sortInHilbertOrder<Axis, OtherAxis>(points + half, thirdQuarter - half, isAscending);
    sortInHilbertOrder<OtherAxis, Axis>(points + thirdQuarter, count - thirdQuarter, !isAscending);
}

}

template <class TPoint> void SortPointsInHilbertOrder(Kst::CArray<TPoint>& points) {
    sortInHilbertOrder<&CSPoint::X, &CSPoint::Y>(points.GetPtr(), points.Size(), true);
}

template void SortPointsInHilbertOrder(Kst::CArray<CSPoint>& points);
template void SortPointsInHilbertOrder(Kst::CArray<CNumberedPoint>& points);

}
