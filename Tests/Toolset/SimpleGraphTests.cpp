/*
 * Tests a graph of places joined by directed roads, the search for shortest paths in it and the
 * search for its connected components. CMap builds a graph from short strings, and helpers turn
 * paths and components back into text, so that an expected result such as "ABCD4" shows both the
 * way and its length. Places and roads are created with new and go with the graph: deleting a
 * place or the whole map deletes the roads attached, which CRoad::Count makes visible.
 */
#include <DijkstraPathFinder.h>
#include <GraphConnectedComponentsFinder.h>
#include <gtest/gtest.h>
#include <SimpleGraph.h>
#include <string>
#include <Support/Exceptions.h>

namespace {

using namespace Folian;

// CPlace and CRoad each name the other as a template argument of their base, so one has to be
// declared ahead.
class CRoad;

class CPlace : public CSimpleGraphNode<CRoad> {
public:
    explicit CPlace(char name) : Name(name) {}
    char Name;
};

class CRoad : public CSimpleGraphEdge<CPlace> {
public:
    CRoad(CPlace* from, CPlace* to, int length) : CSimpleGraphEdge(from, to), length(length) { Count++; }
    ~CRoad() override { Count--; }
    int GetLength() const { return length; }

    // The number of roads alive, raised by the constructor and lowered by the destructor, which
    // shows the deletions that the graph makes by itself.
    static inline int Count = 0;

private:
    int length;
};

// The places A, B, C ... and the roads between them, given as "AB5": from A to B, 5 long; "AB-": closed.
class CMap : public CSimpleGraph<CPlace, CRoad> {
public:
    // The places must exist before the roads, since Link looks up both ends by name. Their order
    // also decides where the search for components starts.
    CMap(int placesCount, std::initializer_list<const char*> roads) {
        for (int i = 0; i < placesCount; i++)
            AddNode(new CPlace(static_cast<char>('A' + i)));
        for (const char* const road : roads)
            Link(road);
    }
    CRoad* Link(const char* road) {
        // A length is one digit, 0 to 9. The -1 of "AB-" marks a road that the path finder does
        // not take.
        CRoad* const edge = new CRoad(Get(road[0]), Get(road[1]), road[2] == '-' ? -1 : road[2] - '0');
        LinkEdge(edge);
        return edge;
    }
    // The place must be in the map, as the loop ends only when the name matches.
    CPlace* Get(char name) const {
        CPlace* place = GetFirstNode();
        while (place->Name != name)
            place = GetNextNode(place);
        return place;
    }
    std::string GetRoadsFrom(char name) const {
        std::string text;
        const CPlace* const place = Get(name);
        for (CRoad* road = place->GetFirstOutEdge(); road != nullptr; road = place->GetNextOutEdge(road))
            text += road->GetSecondNode()->Name;
        return text;
    }
    std::string GetRoadsTo(char name) const {
        std::string text;
        const CPlace* const place = Get(name);
        for (CRoad* road = place->GetFirstInEdge(); road != nullptr; road = place->GetNextInEdge(road))
            text += road->GetFirstNode()->Name;
        return text;
    }
};

using CPathFinder = CDijkstraPathFinder<CPlace, CRoad, CLengthInfoByMethod<CRoad, &CRoad::GetLength>>;

// The first road gives both its ends and each later one just its second, so AB, BC becomes "ABC".
// An empty path gives an empty text.
std::string getPathText(const Kst::CArray<CRoad*>& path) {
    std::string text;
    for (const CRoad* const road : path)
        text += text.empty() ? std::string{road->GetFirstNode()->Name, road->GetSecondNode()->Name}
                             : std::string{road->GetSecondNode()->Name};
    return text;
}

// Starts at A and returns the path followed by its length. The targets are single letters, and
// their order can matter when two are equally near.
std::string findNearest(const CMap& map, const char* targets) {
    Kst::CArray<CPlace*> places;
    for (; *targets != '\0'; targets++)
        places.Add(map.Get(*targets));
    CPathFinder finder(map.Get('A'));
    Kst::CArray<CRoad*> path;
    const int length = finder.FindPathToNearest(places, path);
    return getPathText(path) + std::to_string(length);
}

std::string getComponents(const CMap& map, TGraphDirection direction) {
    Kst::CArray<Kst::CArray<CPlace*>> components;
    CGraphConnectedComponentsFinder::Find(map, direction, components);
    std::string text;
    for (const Kst::CArray<CPlace*>& component : components) {
        text += text.empty() ? "" : " ";
        for (const CPlace* const place : component)
            text += place->Name;
    }
    return text;
}

}

TEST(SimpleGraph, EdgesKeepTheirOrderAndLeaveBothNodes) {
    CMap map(4, {"AB1", "AC1", "AD1", "BA1", "DB1"});
    EXPECT_EQ(map.GetRoadsFrom('A'), "BCD");
    EXPECT_EQ(map.GetRoadsTo('B'), "AD");
    EXPECT_EQ(map.Get('A')->FindEdgeTo(map.Get('D'))->GetSecondNode(), map.Get('D'));
    EXPECT_EQ(map.Get('C')->FindEdgeTo(map.Get('A')), nullptr);

    // Deleting a road takes it out of the lists of both its places. When linked again it goes to
    // the end, so BCD becomes BD and then BDC.
    delete map.Get('A')->FindEdgeTo(map.Get('C'));
    EXPECT_EQ(map.GetRoadsFrom('A'), "BD");
    EXPECT_EQ(map.GetRoadsTo('C'), "");
    map.Link("AC1");
    EXPECT_EQ(map.GetRoadsFrom('A'), "BDC");
    // The road from A to B is among the roads into B, not those out of it, so B cannot continue
    // from it.
    EXPECT_TRUE(
        Support::IsInternalError([&] { map.Get('B')->GetNextOutEdge(map.Get('A')->FindEdgeTo(map.Get('B'))); }));
}

TEST(SimpleGraph, EdgesGoWithTheirNodes) {
    {
        CMap map(3, {"AB1", "BC1", "BB1", "AB2", "CA1", "AA1"});
        delete map.Get('B');
        // Both roads AB, BC and the loop BB go with B, which leaves CA and AA. The loop is in both
        // lists of B and must still be deleted just once.
        EXPECT_EQ(CRoad::Count, 2);
        EXPECT_EQ(map.GetRoadsFrom('A'), "A");
        EXPECT_EQ(map.GetRoadsTo('C'), "");
        EXPECT_EQ(map.GetNodesCount(), 2);
        delete new CRoad(map.Get('A'), map.Get('C'), 1); // was never linked
    }
    // The end of the map has deleted the two roads that were left.
    EXPECT_EQ(CRoad::Count, 0);
}

TEST(DijkstraPathFinder, FindsTheNearestTarget) {
    // Shortest lengths from A: B 1, C 1 + 2 = 3 instead of 4 directly, D 3 + 1 = 4 instead of 1 +
    // 7 = 8, and E and F also 4 over roads of length 0. Of the two roads to G, one is closed.
    const CMap map(7, {"AB1", "AC4", "BC2", "BD7", "CD1", "DE0", "EF0", "AG-", "AG9"});
    EXPECT_EQ(findNearest(map, "D"), "ABCD4");
    EXPECT_EQ(findNearest(map, "DC"), "ABC3");
    EXPECT_EQ(findNearest(map, "GB"), "AB1");
    EXPECT_EQ(findNearest(map, "G"), "AG9");
    // A is itself a target, so the path is empty and its length 0.
    EXPECT_EQ(findNearest(map, "DA"), "0");
    // The path ends at the first target on its way, though F and E are as near.
    EXPECT_EQ(findNearest(map, "FE"), "ABCDE4");
    EXPECT_EQ(findNearest(map, "FD"), "ABCD4");
    EXPECT_EQ(findNearest(map, "F"), "ABCDEF4");
    // The road to B is closed and the one between A and C leads the wrong way. When no target can
    // be reached, the path stays empty and the length is -1.
    EXPECT_EQ(findNearest(CMap(3, {"AB-", "CA1"}), "BC"), "-1");
}

// In the first map B is 1 away and C 2, so D is first reached over B, 1 + 2 = 3. The way over C, 2
// + 1, is no shorter and does not replace it, although the road to C was linked first.
TEST(DijkstraPathFinder, KeepsTheEdgeThatCameFirst) {
    // Both ways to D are 3 long. B is settled before C; E gets a shorter way while it waits.
    EXPECT_EQ(findNearest(CMap(4, {"AC2", "AB1", "CD1", "BD2"}), "D"), "ABD3");
    EXPECT_EQ(findNearest(CMap(5, {"AE9", "AB1", "BC1", "CD1", "DE1"}), "E"), "ABCDE4");
    // B and C are both 2 away; the answer is C, which is the first target though its road is the
    // second.
    EXPECT_EQ(findNearest(CMap(3, {"AB2", "AC2"}), "CB"), "AC2");
}

TEST(DijkstraPathFinder, GoesAsFarAsItIsAsked) {
    const CMap map(4, {"AB1", "BC1", "CD1"});
    CPathFinder finder(map.Get('A'));
    while (!finder.IsSettled(map.Get('C')))
        finder.Step();
    EXPECT_FALSE(finder.IsSettled(map.Get('D')));
    Kst::CArray<CRoad*> path;
    // A path is given out once its end is settled. D is still waiting, and a shorter way to it
    // could yet turn up.
    EXPECT_TRUE(Support::IsInternalError([&] { finder.GetPathTo(map.Get('D'), path); }));
    finder.GetPathTo(map.Get('C'), path);
    EXPECT_EQ(getPathText(path), "ABC");
    // D was the last one waiting, so this step finishes the search and another is an error.
    finder.Step();
    EXPECT_TRUE(finder.IsFinished());
    EXPECT_TRUE(Support::IsInternalError([&] { finder.Step(); }));
}

TEST(DijkstraPathFinder, GoesBackward) {
    const CMap map(6, {"BA1", "CB0", "CA4", "DC2", "ED0", "FE1", "AF1"});
    const auto findNearest = [&map](const char* targets) {
        Kst::CArray<CPlace*> places;
        for (; *targets != '\0'; targets++)
            places.Add(map.Get(*targets));
        // The last argument makes the search follow roads against their direction, so it finds the
        // ways that lead to A.
        CDijkstraPathFinder<CPlace, CRoad, CLengthInfoByMethod<CRoad, &CRoad::GetLength>, true> finder(map.Get('A'));
        Kst::CArray<CRoad*> path;
        const int length = finder.FindPathToNearest(places, path);
        return getPathText(path) + std::to_string(length);
    };
    // The path is still listed in the direction of travel, from the target to A: 1 + 0 + 2 + 0 + 1
    // = 4. The road AF is 1 long but leads away from A and is of no use.
    EXPECT_EQ(findNearest("F"), "FEDCBA4");
    EXPECT_EQ(findNearest("CB"), "BA1") << "begins at the last target on the way";
    EXPECT_EQ(findNearest("ED"), "DCBA3");
}

TEST(GraphConnectedComponentsFinder, FollowsTheDirection) {
    const CMap map(6, {"AC1", "AD1", "DE1", "BC1", "EA1"});
    // B leads to C, but C already belongs to the first component, so B is left alone. In one
    // direction the result thus depends on which place comes first.
    EXPECT_EQ(getComponents(map, GD_Out), "ADEC B F");
    // Against the roads, A leads to E and E to D. C is not reached from A now and starts a
    // component of its own.
    EXPECT_EQ(getComponents(map, GD_In), "AED B C F");
    EXPECT_EQ(getComponents(map, GD_Both), "AEDCB F");
}
