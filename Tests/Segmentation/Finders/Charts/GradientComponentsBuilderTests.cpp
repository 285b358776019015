#include "Finders/Charts/GradientComponentsBuilder.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

std::vector<CSRect> build(const std::vector<CSRect>& specks, const Scrivo::IPageObjects& page) {
    CPictureFragmentsList list;
    for (const CSRect& speck : specks) {
        Kst::CPtrOwner<CPictureFragmentListNode> node = CreatePictureFragmentNode();
        node->Fragment->SetRect(speck);
        list.Append(node.Detach());
    }
    CGradientComponentsBuilder(page.GetExtractedObjects(), 8, 10).Build(list);
    std::vector<CSRect> rects;
    for (const CPictureFragmentListNode* node = list.GetFirst(); node != nullptr; node = list.GetNext(node))
        rects.push_back(node->Fragment->GetRect());
    return rects;
}

}

TEST(GradientComponentsBuilder, JoinsSpecksThatLieClose) {
    Support::CPageMaker maker;
    maker.Options.VertGradientSeparators.Add({504, 90, 506, 200});
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    struct CCase {
        std::vector<CSRect> Specks;
        std::vector<CSRect> Components;
    };
    const CCase cases[] = {
        {{{100, 100, 104, 104}, {113, 100, 117, 104}}, {{100, 100, 117, 104}}},
        {{{100, 100, 104, 104}, {114, 100, 118, 104}}, {{100, 100, 104, 104}, {114, 100, 118, 104}}},
        {{{100, 100, 104, 104}, {106, 100, 114, 104}}, {{100, 100, 104, 104}, {106, 100, 114, 104}}}, // too large
        {{{500, 100, 503, 104}, {508, 100, 511, 104}}, {{500, 100, 503, 104}, {508, 100, 511, 104}}}, // an edge between
        // The last one reaches the highest only through the lowest.
        {{{100, 112, 104, 116}, {112, 106, 116, 110}, {124, 100, 128, 104}}, {{100, 100, 128, 116}}},
    };
    for (const CCase& test : cases)
        EXPECT_EQ(build(test.Specks, *page), test.Components);
}
