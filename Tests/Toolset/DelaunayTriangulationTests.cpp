/*
 * Checks a Delaunay triangulation on pseudorandom points against determinants written out here, in
 * which points at infinity become very distant finite ones. First the point predicates are
 * compared alone; then whole triangulations are built point by point, and their faces must turn
 * the right way, link back to each other and have empty circles.
 */
#include <DelaunayTriangulation.h>
#include <gtest/gtest.h>
#include <set>
#include <Support/Exceptions.h>

namespace {

using namespace Folian;
using CPoint = CDelaunayTriangulationPoint;

// Positions that are far enough away stand for the points at infinity.
struct CFarPoint {
    // The circle determinant multiplies a squared distance of about 10^18 by a cross product,
    // which 64 bits cannot hold.
    __int128 X;
    __int128 Y;

    CFarPoint(const CPoint& point) {
        constexpr int Distance = 1000000000;
        // The kind is the index: 0 keeps the point's own position, and 1 to 4 are far out at
        // negative X, positive Y, positive X and negative Y.
        const int xs[] = {point.GetPosition().X, -Distance, 0, Distance, 0};
        const int ys[] = {point.GetPosition().Y, 0, Distance, 0, -Distance};
        X = xs[point.GetKind()];
        Y = ys[point.GetKind()];
    }
};

int getSign(__int128 value) {
    return (value > 0) - (value < 0);
}

int getExpectedOrientation(const CFarPoint& a, const CFarPoint& b, const CFarPoint& c) {
    return getSign((b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X));
}

// 1 inside, 0 on the circle.
int getExpectedPlaceInCircle(const CFarPoint& a, const CFarPoint& b, const CFarPoint& c, const CFarPoint& d) {
    // Moving d to the origin leaves a 3 by 3 determinant. Its sign means inside only if a, b, c
    // have orientation 1: (1, 0), (0, 1), (-1, 0) around (0, 0) give 1 + 0 + 1 = 2, hence 1.
    const __int128 ax = a.X - d.X, ay = a.Y - d.Y, bx = b.X - d.X, by = b.Y - d.Y, cx = c.X - d.X, cy = c.Y - d.Y;
    return getSign((ax * ax + ay * ay) * (bx * cy - by * cx) + (bx * bx + by * by) * (cx * ay - cy * ax) +
        (cx * cx + cy * cy) * (ax * by - ay * bx));
}

class CRandom {
public:
    int Take(int limit) {
        // Unsigned overflow wraps, and the fixed start repeats the same sequence in each run. The
        // low 8 bits are dropped, as they have short periods in such a generator.
        state = state * 1664525 + 1013904223;
        return static_cast<int>((state >> 8) % limit);
    }
    CPoint TakePoint(int size) {
        return Take(3) == 0 ? CPoint(static_cast<CPoint::TKind>(1 + Take(4))) : CPoint(CSPoint(Take(size), Take(size)));
    }

private:
    unsigned state = 1;
};

void expectDelaunay(const CDelaunayTriangulation& triangulation) {
    for (int i = 0; i < triangulation.GetFacesCount(); i++) {
        const CDelaunayTriangulationFace face = triangulation.GetFace(i);
        const auto getPoint = [&](int index) { return triangulation.GetVertex(face.GetVertex(index)).GetPoint(); };
        ASSERT_EQ(CPoint::Orientation(getPoint(0), getPoint(1), getPoint(2)), 1);
        for (int j = 0; j < 3; j++) {
            const int neighbour = face.GetNeighbour(j);
            if (neighbour == -1)
                continue;
            const CDelaunayTriangulationFace other = triangulation.GetFace(neighbour);
            // Neighbour j lies across the edge opposite vertex j. For a face A, B, C and its
            // neighbour 0 with vertices C, B, D, B is found at 1, so the link back is at 2,
            // opposite D.
            const int back = (other.FindVertex(face.GetVertex((j + 1) % 3)) + 1) % 3;
            ASSERT_EQ(other.GetNeighbour(back), i);
        }
        if (!getPoint(0).IsFinite() || !getPoint(1).IsFinite() || !getPoint(2).IsFinite())
            continue;
        CDelaunayTriangulation::CVerticesConstIterator iterator(triangulation);
        // The face's own corners and other points on the circle give 0, which is allowed.
        for (; iterator.GetCurrent() != nullptr; iterator.Advance())
            ASSERT_LE(
                getExpectedPlaceInCircle(getPoint(0), getPoint(1), getPoint(2), iterator.GetCurrent()->GetPoint()), 0);
    }
}

}

TEST(DelaunayTriangulation, PointsAtInfinityAreTheLimitOfFarOnes) {
    CRandom random;
    for (int i = 0; i < 50000; i++) {
        // The 4 by 4 grid often yields equal, collinear and cocircular points; the large one
        // yields large products.
        const int size = i % 2 == 0 ? 4 : 32767;
        const CPoint a = random.TakePoint(size);
        const CPoint b = random.TakePoint(size);
        const CPoint c = random.TakePoint(size);
        const CPoint d = random.TakePoint(size);
        if (a == b)
            continue;
        const int orientation = CPoint::Orientation(a, b, c);
        ASSERT_EQ(orientation, getExpectedOrientation(a, b, c));
        const int farPointsCount = !a.IsFinite() + !b.IsFinite() + !c.IsFinite();
        // The determinant's sign depends on the turn, and with two far corners the chosen distance
        // would shape the circle.
        if (orientation == 1 && farPointsCount < 2 && d.IsFinite()) {
            ASSERT_EQ(CPoint::IsInCircle(a, b, c, d), getExpectedPlaceInCircle(a, b, c, d) > 0);
        }
    }
}

TEST(DelaunayTriangulation, CirclesHoldNoOtherPoint) {
    CRandom random;
    for (int i = 0; i < 300; i++) {
        // A width or height of 1 puts all points on one line.
        const int width = 1 << random.Take(15);
        const int height = 1 << random.Take(15);
        Kst::CArray<CSPoint> points;
        std::multiset<CSPoint> expected;
        for (int j = random.Take(60); j >= 0; j--) {
            points.Add(CSPoint(random.Take(width), random.Take(height)));
            expected.insert(points.Last());
        }
        if (i % 2 == 0)
            SortPointsInHilbertOrder(points);
        CDelaunayTriangulation triangulation;
        for (const CSPoint& point : points) {
            const int vertex = triangulation.AddPoint(point);
            ASSERT_EQ(triangulation.GetVertex(vertex).GetPoint(), CPoint(point));
        }
        expectDelaunay(triangulation);

        CDelaunayTriangulation::CVerticesConstIterator iterator(triangulation);
        for (; iterator.GetCurrent() != nullptr; iterator.Advance()) {
            const CDelaunayTriangulationVertex& vertex = *iterator.GetCurrent();
            // Erasing by value removes all equal points at once, so the number removed must be the
            // vertex's multiplicity.
            ASSERT_EQ(
                expected.erase(vertex.GetPoint().GetPosition()), static_cast<std::size_t>(vertex.GetMultiplicity()));
        }
        ASSERT_TRUE(expected.empty());
    }
}

TEST(DelaunayTriangulation, RefusesPointsOutsideThePage) {
    for (const CSPoint& point : {CSPoint(32767, 0), CSPoint(0, 32767), CSPoint(-1, 0), CSPoint(0, -1)})
        EXPECT_TRUE(Support::IsInternalError([&] { CDelaunayTriangulation().AddPoint(point); }));
}
