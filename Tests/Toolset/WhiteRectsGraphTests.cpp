#include <gtest/gtest.h>
#include <SeparatedObject.h>
#include <string>
#include <WhiteRectsGraph.h>

namespace {

using namespace Folian;
using CCreator = CWhiteRectsGraphCreator<CSeparatedObject>;

// The tops of the white rectangles, each with those of the ones below it.
std::string getEdges(const Kst::CArray<CSRect>& rects) {
    Kst::CArray<CSeparatedObject> objects;
    for (const CSRect& rect : rects)
        objects.Add(CSeparatedObject(rect));
    const Kst::CArray<const CSeparatedObject*> pointers = MakeSeparatedObjectPointers(objects);
    Kst::CArray<CCreator::CWhiteRect> whiteRects;
    CWhiteRectsFinder<CSeparatedObject>::FindWhiteRects(pointers, whiteRects);
    const auto graph = CCreator::Create(pointers, whiteRects);

    std::string text;
    for (auto* node = graph->GetFirstNode(); node != nullptr; node = graph->GetNextNode(node)) {
        EXPECT_EQ(node->GetLeftObject()->GetRect().Right, node->GetRect().Left);
        EXPECT_EQ(node->GetRightObject()->GetRect().Left, node->GetRect().Right);
        text += (text.empty() ? "" : " ") + std::to_string(node->GetRect().Top) + ">";
        for (auto* edge = node->GetFirstOutEdge(); edge != nullptr; edge = node->GetNextOutEdge(edge))
            text += std::to_string(edge->GetSecondNode()->GetRect().Top) + ",";
    }
    return text;
}

}

TEST(WhiteRectsGraph, LeadsDownThroughWhiteSpace) {
    // Two columns of three lines.
    const Kst::CArray<CSRect> lines = {
        {0, 0, 40, 10}, {60, 0, 100, 10}, {0, 20, 40, 30}, {60, 20, 100, 30}, {0, 40, 40, 50}, {60, 40, 100, 50}};
    EXPECT_EQ(getEdges(lines), "0>20, 20>40, 40>");

    Kst::CArray<CSRect> withTitle = lines;
    withTitle.Add({0, 32, 100, 38}); // between the second and the third line
    EXPECT_EQ(getEdges(withTitle), "0>20, 20> 40>");

    // The next gap begins one row below the first row of the other.
    EXPECT_EQ(getEdges({{0, 0, 40, 1}, {60, 0, 100, 1}, {0, 1, 30, 9}, {70, 1, 100, 9}}), "0>1, 1>");
}
