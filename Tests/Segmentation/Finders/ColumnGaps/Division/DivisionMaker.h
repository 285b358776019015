/*
 * Builds division graphs for tests from words placed by hand, and writes points and paths as text
 * to compare. Words are added first; CreateGraph then builds the graph from them and gives its
 * edges one penalty, which a test may change afterwards. The maker owns both, so it has to outlive
 * the paths found in its graph.
 */
#pragma once

#include "Finders/ColumnGaps/Division/DivisionGraphCreator.h"
#include "Finders/ColumnGaps/Division/DivisionGraphTools.h"
#include "Finders/ColumnGaps/Division/DivisionWord.h"

#include <string>

namespace Support {

// Words at any place, and the graph of the white between them:
//
//     Support::CDivisionMaker maker;
//     maker.AddLines(100, 400, 100, 10);
//     maker.AddLines(450, 750, 100, 10);
//     maker.CreateGraph();
class CDivisionMaker {
public:
    static constexpr int TextHeight = 20;

    // Declared before Graph, so the words are destroyed after the graph whose edges point to them.
    Kst::CPointerArray<Folian::CDivisionWord> Words;
    Kst::CPtrOwner<Folian::CDivisionGraph> Graph;

    Folian::CDivisionWord& AddWord(const CSRect& rect, int quality = 1024, int markQuality = 0) {
        Words.Add(new Folian::CDivisionWord(rect, Folian::DWK_Text));
        Words.Last()->SetTextQuality(quality);
        Words.Last()->SetMarkQuality(markQuality);
        return *Words.Last();
    }
    // Lines of text as wide as the column.
    void AddLines(int left, int right, int top, int count, int step = 2 * TextHeight) {
        // With the default step, 10 lines from top 100 begin at 100, 140 and so on to 460, and the
        // last one ends at 480.
        for (int i = 0; i < count; i++)
            AddWord(CSRect(left, top + i * step, right, top + i * step + TextHeight));
    }

    // Every way costs the same for its length.
    Folian::CDivisionGraph& CreateGraph(int penalty = 10) {
        // Words added after this call are not in the graph until it is called again, which
        // replaces the old graph.
        Graph = Folian::CreateDivisionGraph(Words, TextHeight, nullptr);
        for (auto* node = Graph->GetFirstNode(); node != nullptr; node = Graph->GetNextNode(node)) {
            for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge))
                edge->SetPenalty(penalty);
        }
        return *Graph;
    }

    int GetIndex(const Folian::CDivisionWord* word) const { return Words.Find(word); }
};

inline std::string GetText(const CSPoint& point) {
    return std::to_string(point.X) + "," + std::to_string(point.Y);
}
inline std::string GetText(const Folian::CDivisionPath& path) {
    // The first point comes from the start of the first edge and the others from the end of each
    // edge, so a path of n edges gives n + 1 points.
    std::string text = path.IsEmpty() ? "none" : GetText(path.First()->GetFirstNode()->GetPoint());
    for (const Folian::CDivisionGraphEdge* const edge : path)
        text += " " + GetText(edge->GetSecondNode()->GetPoint());
    return text;
}

}
