#include "DivisionMaker.h"
#include "Finders/ColumnGaps/Division/DivisionGraphCreator.h"

#include <gtest/gtest.h>
#include <RegionTools.h>

namespace {

using namespace Folian;
using Support::CDivisionMaker;

std::string getText(const Kst::CArray<CSPoint>& points) {
    std::string text;
    for (const CSPoint& point : points)
        text += (text.empty() ? "" : " ") + Support::GetText(point);
    return text;
}

// Each pair of nodes with the words that it parts.
std::string getEdges(const CDivisionMaker& maker) {
    std::string text;
    for (auto* node = maker.Graph->GetFirstNode(); node != nullptr; node = maker.Graph->GetNextNode(node)) {
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge)) {
            if (node->GetPoint() > edge->GetSecondNode()->GetPoint())
                continue;
            text += Support::GetText(CDivisionPath{edge}) + " " + std::to_string(maker.GetIndex(edge->GetFirstWord())) +
                std::to_string(maker.GetIndex(edge->GetSecondWord())) + "\n";
        }
    }
    return text;
}

TEST(DivisionGraphCreator, SamplesOutlines) {
    const struct {
        CSRect Rect;
        const char* Points;
    } cases[] = {
        {{0, 0, 10, 4}, "5,2"},
        {{0, 0, 30, 10}, "10,5 20,5"},
        {{0, 0, 31, 10}, "7,5 15,5 23,5"},
        {{0, 0, 10, 30}, "5,10 5,20"},
        {{0, 0, 30, 20}, "10,0 10,19 20,0 20,19 0,10 29,10"},
    };
    for (const auto& [rect, expected] : cases) {
        Kst::CArray<CSPoint> points;
        SampleRectangleBorder(rect, 10, points);
        EXPECT_EQ(getText(points), expected);
    }

    // Two legs, joined at the bottom; the gap counts from the width of a step on.
    const Kst::CPtr<Image::IRegion> region = CreateRegion(Kst::CRect(0, 0, 5, 30));
    region->UniteRect({14, 0, 30, 30});
    region->UniteRect({0, 15, 30, 30});
    Kst::CArray<CSPoint> points;
    SampleRegionOutline(*region, 10, points);
    EXPECT_EQ(getText(points), "0,10 14,10 29,10 0,20 29,20 10,15 10,29 20,0 20,29");
}

TEST(DivisionGraphCreator, PartsWords) {
    const struct {
        Kst::CArray<CSRect> Words;
        const char* Edges;
    } cases[] = {
        {{{0, 0, 100, 20}}, ""},
        {{{0, 0, 100, 20}, {0, 60, 100, 80}}, "20,40 80,40 01\n"},
        {{{0, 0, 100, 20}, {140, 0, 240, 20}, {0, 60, 100, 80}, {140, 60, 240, 80}},
            "20,40 120,40 02\n120,40 220,40 13\n120,40 120,70 23\n120,10 120,40 01\n"},
        // A frame around a word: a ring with a way out at each corner
        {{{0, 0, 300, 20}, {0, 20, 20, 200}, {100, 100, 200, 120}, {280, 20, 300, 200}, {0, 200, 300, 220}},
            "71,71 229,71 02\n71,71 71,149 12\n229,71 290,23 03\n229,71 229,149 23\n10,23 71,71 10\n"
            "71,149 229,149 42\n229,149 290,197 43\n10,197 71,149 14\n"},
        // A word between two others: of its two sides, which join the same nodes, one gets a node more
        {{{0, 0, 20, 600}, {150, 290, 170, 310}, {300, 0, 320, 600}},
            "160,20 160,150 02\n160,150 160,450 01\n160,150 179,170 12\n160,450 179,170 12\n160,450 160,580 02\n"},
    };
    for (const auto& [words, expected] : cases) {
        CDivisionMaker maker;
        for (const CSRect& rect : words)
            maker.AddWord(rect);
        maker.CreateGraph();
        EXPECT_EQ(getEdges(maker), expected);
    }
}

}
