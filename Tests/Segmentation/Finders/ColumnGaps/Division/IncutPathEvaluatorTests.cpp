#include "DivisionMaker.h"
#include "Finders/ColumnGaps/Division/IncutPathEvaluator.h"

#include <gtest/gtest.h>
#include <optional>

namespace {

using namespace Folian;

// What stands on both sides of one step of a path.
struct CStep {
    int Penalty = 10;
    int IncutRight = 400; // the incut's word ends here, and the text begins at 450
    int BodyHeight = 20;
    int Quality = 1024;
    int MarkQuality = 0;
};

// Of a path that runs straight down between incut words on the left and text on the right, or mirrored.
std::optional<int> evaluate(const std::vector<CStep>& steps, bool isRightBoundary = false, int dx = 0) {
    const auto place = [isRightBoundary](int left, int top, int right, int bottom) {
        return isRightBoundary ? CSRect(900 - right, top, 900 - left, bottom) : CSRect(left, top, right, bottom);
    };
    Kst::CPointerArray<CDivisionWord> words;
    CDivisionGraph graph(nullptr);
    CDivisionPath path;
    CDivisionGraphNode* last = graph.AddNode({425, 0});
    int y = 0;
    for (const CStep& step : steps) {
        words.Add(new CDivisionWord(place(200, y, step.IncutRight, y + 30), DWK_Object));
        words.Add(new CDivisionWord(place(450, y, 800, y + step.BodyHeight), DWK_Text));
        words.Last()->SetTextQuality(step.Quality);
        words.Last()->SetMarkQuality(step.MarkQuality);
        y += 100;
        CDivisionGraphNode* const next = graph.AddNode({last->GetPoint().X + dx, y});
        graph.AddEdgePair(last, next, words[words.Size() - 2], words.Last());
        path.Add(last->FindEdgeTo(next));
        path.Last()->SetPenalty(step.Penalty);
        last = next;
    }
    CWordAdjacencyGraph adjacencyGraph;
    CWordAdjacencyGraph::CNodesMap adjacency;
    adjacencyGraph.BuildFromDivisionGraph(graph, adjacency);
    const CDivisionMeasures measures = {20, 20, 300, {}};
    const CIncutPathEvaluator evaluator(adjacency, measures, isRightBoundary);
    EXPECT_EQ(&evaluator.GetTextWord(*path.First()), words[1]);
    int score = 0;
    return evaluator.Evaluate(path, score) ? std::optional(score) : std::nullopt;
}

TEST(IncutPathEvaluator, WantsUsualTextBesideTheIncut) {
    const CStep good;
    // Text of the usual height costs 2.
    EXPECT_EQ(evaluate({good, good, good}), -2);
    EXPECT_EQ(evaluate({good, good, good}, true), -2);

    const CStep badCut = {.Penalty = 151};
    EXPECT_EQ(evaluate({good, badCut, badCut}), -602);
    EXPECT_EQ(evaluate({badCut, badCut, badCut}), std::nullopt);
    EXPECT_EQ(evaluate({{.Penalty = 150}, {.Penalty = 150}, {.Penalty = 150}}), -2);

    // Text of another height
    const CStep large = {.BodyHeight = 30};
    const CStep tooLarge = {.BodyHeight = 31};
    EXPECT_EQ(evaluate({large, large, large}), -5);
    EXPECT_EQ(evaluate({tooLarge, tooLarge, tooLarge}), std::nullopt);
    EXPECT_EQ(evaluate({good, good, {.BodyHeight = 51}}), -32) << "a single large word is odd";

    // Things read badly on the side of the text
    const CStep doubtful = {.IncutRight = 391, .Quality = 340};
    EXPECT_EQ(evaluate({good, good, doubtful}), -202);
    EXPECT_EQ(evaluate({good, good, {.IncutRight = 390, .Quality = 340}}), -2) << "far from the incut";
    EXPECT_EQ(evaluate({good, good, {.IncutRight = 421, .Quality = 340}}), std::nullopt) << "too near";
    EXPECT_EQ(evaluate({good, doubtful, doubtful, doubtful}), std::nullopt);

    // Each step aside
    EXPECT_EQ(evaluate({good, good, good}, false, 25), -3);
}

}
