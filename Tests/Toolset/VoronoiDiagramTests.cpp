/*
 * Tests the diagram that divides an area into cells, one for each distinct point, and lists for a
 * point its neighbours with the two ends of the common border. Points are added first, then the
 * diagram is built once for an area, and only then can edges be read. The helpers turn edges into
 * text, so that the expected values also fix the order of the edges and of their ends.
 */
#include <cmath>
#include <gtest/gtest.h>
#include <string>
#include <Support/Exceptions.h>
#include <VoronoiDiagram.h>

namespace {

using namespace Folian;

std::string getText(const CSPoint& point) {
    return std::to_string(point.X) + "," + std::to_string(point.Y);
}

// Gives "neighbour: first end second end" for each edge. The point must be in the diagram, as the
// search for its number stops only at a match.
std::string getEdges(const CVoronoiDiagram& diagram, const CSPoint& point) {
    int number = 0;
    while (diagram.GetPoint(number) != point)
        number++;
    std::string text;
    for (const CVoronoiEdge& edge : diagram.GetEdges(number))
        text += (text.empty() ? "" : "; ") + getText(diagram.GetPoint(edge.Neighbour)) + ": " + getText(edge.FirstEnd) +
            " " + getText(edge.SecondEnd);
    return text;
}

const CSRect Area(0, 0, 100, 100);

CVoronoiDiagram build(const CSRect& area, std::initializer_list<CSPoint> points) {
    CVoronoiDiagram diagram;
    for (const CSPoint& point : points)
        diagram.AddPoint(point);
    diagram.BuildVoronoiDiagram(area);
    return diagram;
}

// This is the square of the distance, and callers take the root. In the largest area used here it
// stays below 29900² + 32717², about 1.96 billion, which fits in 32 bits with a sign.
long long getDistance(const CSPoint& a, const CSPoint& b) {
    return (a.X - b.X) * (a.X - b.X) + (a.Y - b.Y) * (a.Y - b.Y);
}

}

TEST(VoronoiDiagram, EdgesEndAtTheBorder) {
    const CVoronoiDiagram two = build(Area, {{10, 50}, {30, 50}, {10, 50}});
    // The point given twice is kept once. The border lies halfway at column 20 and ends at row 99,
    // since the bottom of the area, 100, is exclusive.
    EXPECT_EQ(two.GetPointsCount(), 2);
    EXPECT_EQ(getEdges(two, {10, 50}), "30,50: 20,0 20,99");
    EXPECT_EQ(getEdges(two, {30, 50}), "10,50: 20,0 20,99");

    const CVoronoiDiagram three = build(Area, {{10, 50}, {20, 50}, {30, 50}});
    EXPECT_EQ(getEdges(three, {20, 50}), "10,50: 15,0 15,99; 30,50: 25,0 25,99");
    EXPECT_EQ(getEdges(three, {30, 50}), "20,50: 25,0 25,99");
}

TEST(VoronoiDiagram, LeavesOutBordersInsideAGroup) {
    CVoronoiDiagram diagram;
    diagram.AddPoint({10, 50}, 1);
    diagram.AddPoint({20, 50}, 1);
    diagram.AddPoint({30, 50}, 2);
    diagram.AddPoint({10, 50}, 2);
    diagram.BuildVoronoiDiagram(Area);
    // The point 10,50 was added again with group 2 but keeps the group of its first time.
    EXPECT_EQ(diagram.GetGroup(0), 1);
    // Its one neighbour is in the same group, so no edge is left. The point 20,50 keeps just the
    // border to group 2.
    EXPECT_EQ(getEdges(diagram, {10, 50}), "");
    EXPECT_EQ(getEdges(diagram, {20, 50}), "30,50: 25,0 25,99");
}

// Where four cells meet, two of them touch in a point only. Graphs are built in the order of the edges.
TEST(VoronoiDiagram, EdgesHaveTheirFixedOrder) {
    CVoronoiDiagram diagram;
    for (int y = 10; y < 100; y += 20)
        for (int x = 10; x < 100; x += 20)
            diagram.AddPoint({x, y});
    diagram.BuildVoronoiDiagram(Area);
    // This cell reaches from 40 to 60 both ways. The cell of 30,30 meets it at 40,40 alone, and
    // such a neighbour is not listed.
    EXPECT_EQ(
        getEdges(diagram, {50, 50}), "30,50: 40,40 40,60; 50,30: 40,40 60,40; 70,50: 60,40 60,60; 50,70: 60,60 40,60");
    // The neighbour above comes first here, while for 50,50 it was the left one, so the order is
    // fixed for each point but is no common turn around the cell.
    EXPECT_EQ(
        getEdges(diagram, {30, 70}), "30,50: 40,60 20,60; 50,70: 40,80 40,60; 10,70: 20,80 20,60; 30,90: 40,80 20,80");
    EXPECT_EQ(getEdges(diagram, {90, 90}), "90,70: 80,80 99,80; 70,90: 80,99 80,80");
}

TEST(VoronoiDiagram, EndsAreAsFarFromBothPoints) {
    unsigned random = 1;
    const auto take = [&](int limit) {
        random = random * 1664525 + 1013904223;
        // The low bits of such a generator repeat after short periods, so the lowest 8 are
        // dropped.
        return static_cast<int>((random >> 8) % limit);
    };
    const CSRect area(100, 50, 30000, 32767);
    CVoronoiDiagram diagram;
    for (int i = 0; i < 300; i++)
        diagram.AddPoint(CSPoint(area.Left + take(area.Width()), area.Top + take(area.Height())));
    diagram.BuildVoronoiDiagram(area);
    for (int i = 0; i < diagram.GetPointsCount(); i++) {
        const CSPoint& point = diagram.GetPoint(i);
        // True of this fixed set of points; in general one edge is possible, as with the two
        // points of the first test.
        EXPECT_GE(diagram.GetEdges(i).size(), 2U);
        for (const CVoronoiEdge& edge : diagram.GetEdges(i)) {
            for (const CSPoint& end : {edge.FirstEnd, edge.SecondEnd}) {
                const double distance = std::sqrt(getDistance(end, point));
                // Ends have whole coordinates. Rounding by half a unit in X and Y moves an end by
                // up to 0.71, so its two distances can differ by up to 1.41.
                EXPECT_NEAR(distance, std::sqrt(getDistance(end, diagram.GetPoint(edge.Neighbour))), 1.5);
                // No point may be clearly nearer to the end than the cell's own, or the end would
                // belong to another cell.
                for (int j = 0; j < diagram.GetPointsCount(); j++)
                    EXPECT_GT(std::sqrt(getDistance(end, diagram.GetPoint(j))), distance - 1.5);
            }
        }
    }
}

TEST(VoronoiDiagram, RefusesWrongUse) {
    // The right and bottom of the area are exclusive, so 100 is already outside.
    for (const CSPoint& point : {CSPoint(100, 0), CSPoint(0, 100), CSPoint(-1, 0)})
        EXPECT_TRUE(Support::IsInternalError([&] { build(Area, {point}); }));
    CVoronoiDiagram diagram;
    EXPECT_EQ(diagram.AddPoint({1, 1}), 0);
    EXPECT_EQ(diagram.AddPoint({2, 1}), 1);
    // A point that is already there gives back its first number, and no new number is used up.
    EXPECT_EQ(diagram.AddPoint({1, 1}), 0);
    EXPECT_TRUE(Support::IsInternalError([&] { diagram.GetEdges(0); }));
    diagram.BuildVoronoiDiagram(Area);
    EXPECT_TRUE(Support::IsInternalError([&] { diagram.BuildVoronoiDiagram(Area); }));
    EXPECT_TRUE(Support::IsInternalError([&] { diagram.AddPoint({3, 1}); }));
    // The two distinct points have the numbers 0 and 1.
    EXPECT_TRUE(Support::IsInternalError([&] { diagram.GetEdges(2); }));
}
