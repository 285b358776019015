/*
 * Checks three tools that work on hand-built division graphs: copying an edge pair while leaving
 * out closed directions, sorting branches to the sides of a path, and taking the median x of a
 * path. Graphs are made from bare points, with words given to the edges only where the copier
 * needs them to tell a direction. Results are turned into text with Support::GetText, so an
 * expected string fixes the order of nodes and edges as well as their presence.
 */
#include "DivisionMaker.h"
#include "Finders/ColumnGaps/Division/DivisionGraphTools.h"
#include "Support/Exceptions.h"

#include <gtest/gtest.h>

namespace {

using namespace Folian;

TEST(DivisionGraphTools, CopiesOpenDirections) {
    const CSRect first(0, 0, 10, 10);
    const CSRect right(20, 0, 30, 10);
    const CSRect below(0, 20, 10, 30);
    const CSRect diagonal(20, 20, 30, 30);
    const unsigned all = CD_LeftAlongLines | CD_UpBetweenNeighbours | CD_DownBetweenNeighbours;
    const struct {
        CSRect Second;
        // The edge from 5,5 to 0,9 goes down and to the left, its reverse up and to the right.
        // Between words side by side, closing the way up drops 0,9-5,5. Between words one above
        // the other the same edges count as running along lines, so closing up and down changes
        // nothing and only the way left, 5,5-0,9, is dropped. Words that stand diagonally close
        // neither.
        unsigned ClosedDirections;
        const char* Edges;
    } cases[] = {
        {right, CD_None, "5,5-0,9 0,9-5,5"},
        {right, CD_UpBetweenNeighbours, "5,5-0,9"},
        {right, CD_DownBetweenNeighbours, "0,9-5,5"},
        {right, all, ""},
        {below, CD_UpBetweenNeighbours | CD_DownBetweenNeighbours, "5,5-0,9 0,9-5,5"},
        {below, all, "0,9-5,5"},
        {diagonal, all, "5,5-0,9 0,9-5,5"},
    };
    for (const auto& [second, closedDirections, expected] : cases) {
        const CDivisionWord firstWord(first, DWK_Text);
        const CDivisionWord secondWord(second, DWK_Text);
        CDivisionGraph graph(nullptr);
        CDivisionGraphNode* const from = graph.AddNode({5, 5});
        graph.AddEdgePair(from, graph.AddNode({0, 9}), &firstWord, &secondWord);
        from->GetFirstOutEdge()->SetPenalty(3);
        // Both directions get the penalty, because the loop below checks it on whichever edges
        // were copied.
        FindReverseEdge(*from->GetFirstOutEdge())->SetPenalty(3);

        CDivisionGraph target(nullptr);
        CDivisionGraphCopier copier(target, closedDirections);
        copier.CopyEdgePair(*from->GetFirstOutEdge());
        std::string edges;
        for (auto* node = target.GetFirstNode(); node != nullptr; node = target.GetNextNode(node)) {
            for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
                edges += (edges.empty() ? "" : " ") + Support::GetText(node->GetPoint()) + "-" +
                    Support::GetText(edge->GetSecondNode()->GetPoint());
                // The penalty 3 is multiplied by 11 for this step of 5 across and 4 down, so 33 is
                // expected in both directions.
                EXPECT_EQ(edge->GetAbsolutePenalty(), 3 * (6 + 5));
            }
        }
        EXPECT_EQ(edges, expected);
        // This also runs for the case without edges, so the start node has to be copied, as the
        // first one, even when both its edges are closed.
        EXPECT_EQ(copier.GetOriginals().Get(target.GetFirstNode()), from);
    }
}

// A path from the first point to the last one, and branches from each point to others.
class CBranches {
public:
    CBranches(std::initializer_list<CSPoint> path) : graph(nullptr) {
        for (const CSPoint& point : path) {
            CDivisionGraphNode* const node = graph.AddNode(point);
            if (!nodes.IsEmpty()) {
                graph.AddEdgePair(nodes.Last(), node, nullptr, nullptr);
                // AddEdgePair links both ways; the path takes just the edge that leads onwards.
                Path.Add(nodes.Last()->FindEdgeTo(node));
            }
            nodes.Add(node);
        }
    }

    void AddBranch(int index, const CSPoint& end) {
        graph.AddEdgePair(nodes[index], graph.AddNode(end), nullptr, nullptr);
    }

    std::string GetSideEdges(bool isRight) const {
        Kst::CArray<CDivisionGraphEdge*> edges;
        CollectSideEdges(Path, isRight, edges);
        std::string text;
        for (const CDivisionGraphEdge* const edge : edges)
            text += (text.empty() ? "" : " ") + Support::GetText(edge->GetSecondNode()->GetPoint());
        return text;
    }

    CDivisionPath Path;

private:
    CDivisionGraph graph;
    CDivisionNodes nodes;
};

// The path runs down the page, and right means the greater x: 60,60 is on the right of the middle
// point and 40,40 on the left. The first and last points have no step before or after them to part
// the sides, so their branches are in both lists.
TEST(DivisionGraphTools, TellsTheSidesOfAPath) {
    CBranches straight = {{50, 0}, {50, 50}, {50, 100}};
    straight.AddBranch(0, {40, 0});
    straight.AddBranch(1, {40, 40});
    straight.AddBranch(1, {60, 60});
    straight.AddBranch(2, {60, 100});
    EXPECT_EQ(straight.GetSideEdges(true), "40,0 60,60 60,100") << "both sides at the ends";
    EXPECT_EQ(straight.GetSideEdges(false), "40,0 40,40 60,100");

    // At a bend to the right the way straight on is on the left.
    CBranches bent = {{50, 0}, {50, 50}, {100, 50}};
    bent.AddBranch(1, {50, 100});
    bent.AddBranch(1, {100, 40});
    bent.AddBranch(1, {0, 50});
    EXPECT_EQ(bent.GetSideEdges(true), "100,40");
    EXPECT_EQ(bent.GetSideEdges(false), "50,100 0,50");
    // The mirrored bend: the way straight on is now on the right, and the left keeps just 0,40,
    // which lies between the step that comes in and the one that leaves.
    CBranches bentLeft = {{50, 0}, {50, 50}, {0, 50}};
    bentLeft.AddBranch(1, {50, 100});
    bentLeft.AddBranch(1, {0, 40});
    EXPECT_EQ(bentLeft.GetSideEdges(true), "50,100");
    EXPECT_EQ(bentLeft.GetSideEdges(false), "0,40");
}

TEST(DivisionGraphTools, MeasuresWherePathsRun) {
    const CBranches path = {{10, 0}, {40, 10}, {20, 20}, {90, 30}};
    // The interval picks points by x and excludes its end. {0, 50} leaves 10, 20 and 40, with 20
    // in the middle; {11, 90} leaves 20 and 40, of which the greater is taken; {11, 20} leaves
    // none and gives -1.
    EXPECT_EQ(GetPathMedianX(path.Path, {0, 50}), 20);
    EXPECT_EQ(GetPathMedianX(path.Path, {11, 90}), 40);
    EXPECT_EQ(GetPathMedianX(path.Path, {11, 20}), -1);
}

}
