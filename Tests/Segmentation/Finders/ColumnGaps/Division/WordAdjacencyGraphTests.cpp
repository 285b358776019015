/*
 * Checks the graph that joins words wherever a border of the division graph parts them: building
 * it, copying it, removing adjacencies and the memory it uses. CBorders makes a division graph
 * from pairs of letters and writes an adjacency graph back as letters. The map of nodes filled by
 * building or copying belongs to that one graph and is needed to remove adjacencies from it.
 */
#include "Finders/ColumnGaps/Division/DivisionGraph.h"
#include "Finders/ColumnGaps/Division/DivisionWord.h"
#include "Finders/ColumnGaps/Division/WordAdjacencyGraph.h"
#include "Support/Exceptions.h"

#include <gtest/gtest.h>
#include <string>

namespace {

using namespace Folian;

// The borders between words A, B, C ..., each given by the two words that it parts.
class CBorders {
public:
    CBorders(std::initializer_list<const char*> borders) : graph(nullptr) {
        CDivisionGraphNode* const from = graph.AddNode({0, 0});
        CDivisionGraphNode* const to = graph.AddNode({0, 10});
        for (const char* const border : borders) {
            // The letter is an index into the four words, so only A to D can be used.
            const CDivisionWord* const first = &words[border[0] - 'A'];
            const CDivisionWord* const second = &words[border[1] - 'A'];
            Edges.Add(graph.AddEdge(from, to, first, second));
            // The reverse edge has the same words in the same order, so building meets each border
            // twice.
            graph.AddEdge(to, from, first, second);
        }
    }

    const CDivisionGraph& GetGraph() const { return graph; }
    // Each word with its neighbours.
    std::string GetText(const CWordAdjacencyGraph& adjacency) const {
        std::string text;
        for (auto* node = adjacency.GetFirstNode(); node != nullptr; node = adjacency.GetNextNode(node)) {
            text += (text.empty() ? "" : " ") + getName(node) + ":";
            for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge))
                text += getName(edge->GetSecondNode());
        }
        return text;
    }

    Kst::CArray<CDivisionGraphEdge*> Edges; // one way each

private:
    // The words are all alike and are told apart by their address alone; getName takes the letter
    // from the position in this array.
    const CDivisionWord words[4] = {
        {CSRect(), DWK_Text}, {CSRect(), DWK_Text}, {CSRect(), DWK_Text}, {CSRect(), DWK_Text}};
    CDivisionGraph graph;

    std::string getName(const CAdjacencyGraphNode* node) const {
        return std::string(1, static_cast<char>('A' + (node->GetWord() - words)));
    }
};

}

TEST(WordAdjacencyGraph, JoinsTheWordsAtEachBorder) {
    const CBorders borders = {"BA", "BC", "AB", "CA", "DC"};
    CWordAdjacencyGraph graph;
    CWordAdjacencyGraph::CNodesMap nodes;
    graph.BuildFromDivisionGraph(borders.GetGraph(), nodes);
    // Words come in the order in which the borders first name them: B, A, C, D. AB repeats BA and
    // adds no second neighbour.
    EXPECT_EQ(borders.GetText(graph), "B:AC A:BC C:BAD D:C");
    // A graph that is already filled must not be built again.
    EXPECT_TRUE(Support::IsInternalError([&] { graph.BuildFromDivisionGraph(borders.GetGraph(), nodes); }));

    CWordAdjacencyGraph copy;
    CWordAdjacencyGraph::CNodesMap copiedNodes;
    graph.CopyTo(copy, copiedNodes);
    EXPECT_EQ(borders.GetText(copy), borders.GetText(graph));

    // These are the borders BA and DC. Each removal works both ways, so A loses B as well, and D
    // stays as a word without neighbours.
    copy.RemoveAdjacencies(copiedNodes, Kst::CArray<CDivisionGraphEdge*>{borders.Edges[0], borders.Edges[4]});
    EXPECT_EQ(borders.GetText(copy), "B:C A:C C:BA D:");
    // Here the edges come as a list of paths. AB went with BA above, and removing it once more
    // does no harm.
    copy.RemoveAdjacencies(copiedNodes, {{borders.Edges[2]}, {borders.Edges[1], borders.Edges[3]}});
    EXPECT_EQ(borders.GetText(copy), "B: A: C: D:");
    EXPECT_EQ(borders.GetText(graph), "B:AC A:BC C:BAD D:C");

    // This deletes the edge from B to A but leaves the one from A to B. A pair of which one half
    // is missing is an internal error, unlike a pair that is wholly gone.
    delete nodes.Get(borders.Edges[0]->GetFirstWord())->GetFirstOutEdge();
    EXPECT_TRUE(Support::IsInternalError([&] { graph.RemoveAdjacencies(nodes, {borders.Edges[0]}); }));
}

TEST(WordAdjacencyGraph, KeepsItsMemoryManager) {
    const CBorders borders = {"AB"};
    Kst::CHeapManager heap;
    heap.Create(0);
    Kst::CHeapManager otherHeap;
    otherHeap.Create(0);
    {
        // The graph is given its heap here and has to keep to it while another one is current. It
        // lives in a block of its own, so that its memory has been returned before the last count.
        CWordAdjacencyGraph graph(&heap);
        CWordAdjacencyGraph::CNodesMap nodes;
        const Kst::CMemoryManagerSwitcher switcher(&otherHeap);
        graph.BuildFromDivisionGraph(borders.GetGraph(), nodes);
        // Two words and the edge each way between them.
        EXPECT_EQ(heap.GetBlockCount(), 4);
    }
    EXPECT_EQ(heap.GetBlockCount(), 0);
    otherHeap.Destroy(false);
}
