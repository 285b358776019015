#pragma once

#include "IteratorBase.h"

#include <Array.h>
#include <Rect.h>

namespace Folian {

// A point of the page, or one of four that lie infinitely far away, all equally far.
class CDelaunayTriangulationPoint {
public:
    enum TKind { K_Finite = 0, K_FarLeft = 1, K_FarDown = 2, K_FarRight = 3, K_FarUp = 4 };

    constexpr CDelaunayTriangulationPoint(const CSPoint& position) : position(position) {}
    constexpr explicit CDelaunayTriangulationPoint(TKind kind) : kind(kind), position(-32768, -32768) {}

    constexpr bool IsFinite() const { return kind == K_Finite; }
    constexpr TKind GetKind() const { return kind; }
    constexpr const CSPoint& GetPosition() const { return position; } // of a finite point

    constexpr bool operator==(const CDelaunayTriangulationPoint&) const = default;

    // Tells on which side of the line from a to b the point c lies: 1 when the three turn from the x axis to the y
    // axis, 0 on the line. The points a and b differ.
    static int Orientation(const CDelaunayTriangulationPoint& a, const CDelaunayTriangulationPoint& b,
        const CDelaunayTriangulationPoint& c);
    // Does d lie strictly inside the circle through a, b and c, whose orientation is 1?
    static bool IsInCircle(const CDelaunayTriangulationPoint& a, const CDelaunayTriangulationPoint& b,
        const CDelaunayTriangulationPoint& c, const CDelaunayTriangulationPoint& d);

private:
    TKind kind = K_Finite;
    CSPoint position;
};

// Vertices and faces are named by their numbers, which never change.
class CDelaunayTriangulationVertex {
public:
    explicit CDelaunayTriangulationVertex(const CDelaunayTriangulationPoint& point) : point(point) {}

    const CDelaunayTriangulationPoint& GetPoint() const { return point; }
    int GetMultiplicity() const { return multiplicity; } // how often the point was added
    int GetFace() const { return face; } // one of those around the vertex

private:
    friend class CDelaunayTriangulation;

    CDelaunayTriangulationPoint point;
    int multiplicity = 1;
    int face = -1;
};

// A triangle whose vertices have the orientation 1.
class CDelaunayTriangulationFace {
public:
    int GetVertex(int index) const { return vertices[checkIndex(index)]; }
    // The face across the side that lies opposite the vertex; -1 at the outer border.
    int GetNeighbour(int index) const { return otherSides[checkIndex(index)] >> 2; }
    // Tells which one this vertex is. It must be one.
    int FindVertex(int vertex) const {
        const int index = vertices[0] == vertex ? 0 : vertices[1] == vertex ? 1 : 2;
        Kst::Check(vertices[index] == vertex);
        return index;
    }

private:
    friend class CDelaunayTriangulation;

    const int* vertices;
    const int* otherSides;

    CDelaunayTriangulationFace(const int* vertices, const int* otherSides)
        : vertices(vertices), otherSides(otherSides) {}

    static int checkIndex(int index) {
        Kst::Check(0 <= index && index < 3);
        return index;
    }
};

// The triangles between points of a page whose circles hold no other point. The four points at infinity belong to it, so
// that every other point has triangles all around. All decisions are exact; they can be, because positions have 16 bits.
//
//     SortPointsInHilbertOrder(points);
//     CDelaunayTriangulation triangulation(points.Size());
//     int face = -1;
//     for (const CSPoint& point : points)
//         face = triangulation.GetVertex(triangulation.AddPoint(point, face)).GetFace();
class CDelaunayTriangulation {
public:
    // Walks over the vertices of the page, in the order in which their points were first added.
    class CVerticesConstIterator : public IIteratorBase<const CDelaunayTriangulationVertex> {
    public:
        explicit CVerticesConstIterator(const CDelaunayTriangulation& triangulation) : triangulation(triangulation) {}

        CVerticesConstIterator& Advance() override;
        const CDelaunayTriangulationVertex* GetCurrent() const override;
        int GetNumber() const { return number; }

    private:
        const CDelaunayTriangulation& triangulation;
        int number = FarPointsCount;
    };

    explicit CDelaunayTriangulation(int expectedPointsCount = 0);

    // Answers the vertex of the point, which is an old one when the point is there already. The coordinates are from 0
    // to 32766. The search for the place starts at the hint, a face that had better be near, or -1.
    int AddPoint(const CSPoint& point, int hintFace = -1);

    int GetVerticesCount() const { return vertices.Size(); }
    const CDelaunayTriangulationVertex& GetVertex(int vertex) const { return vertices[vertex]; }
    int GetFacesCount() const { return sideVertices.Size() / 4; }
    // Holds until a point is added.
    CDelaunayTriangulationFace GetFace(int face) const { return {&sideVertices[face * 4], &otherSides[face * 4]}; }

private:
    using CPoint = CDelaunayTriangulationPoint;
    using CVertex = CDelaunayTriangulationVertex;

    static constexpr int NoSide = -1;
    static constexpr int FarPointsCount = 4; // the first vertices

    struct CPlace {
        int Face;
        int Side; // the point lies on this one
        int Vertex; // the point is this one; -1: none
    };

    // A side of a face is named by 4 * face + the index of the vertex that lies opposite.
    Kst::CArray<CVertex> vertices;
    Kst::CArray<int> sideVertices; // opposite each side
    Kst::CArray<int> otherSides; // the same line as a side of the neighbour
    Kst::CArray<int> waitingSides;

    CPlace findPlace(const CSPoint& point, int hintFace) const;
    int getOrientation(int a, int b, const CSPoint& point) const;
    bool isInCircle(int a, int b, int c, int vertex) const;

    int createFace(int a, int b, int c);
    void join(int side, int otherSide);
    int splitFace(int face, const CSPoint& point);
    void splitNeighbour(int side);
    int flipSide(int side);
    void legalize(int vertex);
};

struct CNumberedPoint : CSPoint {
    int Number;
};

// Puts points that lie near each other on the page near each other in the array. `TPoint` is one of the two classes.
template <class TPoint> void SortPointsInHilbertOrder(Kst::CArray<TPoint>& points);
extern template void SortPointsInHilbertOrder(Kst::CArray<CSPoint>& points);
extern template void SortPointsInHilbertOrder(Kst::CArray<CNumberedPoint>& points);

}
