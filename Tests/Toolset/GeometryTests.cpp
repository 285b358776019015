/*
 * Checks the bounding rectangle of a polygon as points are added, and the side of a directed line
 * on which a point lies.
 */
#include <Polygon.h>
#include <ShortLine.h>

#include <gtest/gtest.h>

#include "Support/Exceptions.h"

using namespace Gavrel::Geometry;

TEST(Polygon, KnowsPixelsOfItsPoints) {
    CPolygon polygon;
    EXPECT_EQ(polygon.GetBoundingRect(), Kst::CRect());
    polygon.AddPoint({3, 4});
    // A point covers a whole pixel, so right and bottom are one past the largest coordinates.
    EXPECT_EQ(polygon.GetBoundingRect(), Kst::CRect(3, 4, 4, 5));

    // The copy must keep its one point when the original grows.
    const CPolygon copy = polygon;
    polygon.AddPoint({-2, 10});
    EXPECT_EQ(polygon.GetBoundingRect(), Kst::CRect(-2, 4, 4, 11));
    EXPECT_EQ(copy.GetBoundingRect(), Kst::CRect(3, 4, 4, 5));
    EXPECT_EQ(copy.GetPoints().Size(), 1);
    EXPECT_EQ(CPolygon(polygon.GetPoints()).GetBoundingRect(), polygon.GetBoundingRect());
}

TEST(ShortLine, TellsSideOfPoint) {
    const CShortLine line(CSPoint(0, 0), CSPoint(10, 0));
    EXPECT_EQ(line.GetSide(CSPoint(5, 3)), 1);
    EXPECT_EQ(line.GetSide(CSPoint(5, -3)), -1);
    EXPECT_EQ(line.GetSide(CSPoint(20, 0)), 0);
    // Corners of the largest page, where the products are large.
    EXPECT_EQ(CShortLine(CSPoint(0, 32767), CSPoint(32767, 0)).GetSide(CSPoint(32767, 32767)), 1);
    // The cross product is 65535 * 32767 = 2147385345, just below INT_MAX.
    EXPECT_EQ(CShortLine(CSPoint(-32768, 0), CSPoint(32767, 0)).GetSide(CSPoint(0, 32767)), 1);
    // Two equal points give no direction, hence no sides.
    EXPECT_TRUE(Support::IsInternalError([] { CShortLine(CSPoint(7, 7), CSPoint(7, 7)); }));
}
