#include "Objects/Charts/FlowChart.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include <gtest/gtest.h>
#include <PageAreas.h>

using namespace Folian;

namespace {

const Support::CLineMaker maker;

CSeparatorsBox makeBox(const CSRect& rect) {
    CSeparatorsBox box;
    box.Rect = rect;
    return box;
}

Kst::CPtr<CFlowChart> makeChart(const std::vector<CSRect>& boxes) {
    Kst::CPtr<CFlowChart> chart = new CFlowChart;
    for (const CSRect& box : boxes)
        chart->AddSeparatorsBoxElement(makeBox(box));
    return chart;
}

}

TEST(FlowChart, KeepsElementsBySize) {
    const Kst::CPtr<CFlowChart> chart = makeChart({{0, 0, 10, 5}, {20, 0, 24, 5}, {30, 0, 35, 10}});
    ASSERT_EQ(chart->GetElements().Size(), 3);
    EXPECT_EQ(chart->GetElements()[0]->GetRect(), CSRect(20, 0, 24, 5));
    EXPECT_EQ(chart->GetElements()[1]->GetRect(), CSRect(0, 0, 10, 5));
    EXPECT_EQ(chart->GetRect(), CSRect(0, 0, 35, 10));

    const Kst::CPtr<CFlowChart> other = makeChart({{30, 0, 35, 10}, {50, 0, 60, 5}});
    chart->Merge(*other);
    EXPECT_EQ(chart->GetElements().Size(), 4); // one was in both
    EXPECT_TRUE(other->GetElements().IsEmpty());
}

TEST(FlowChart, GivesItsObjectsToTheElements) {
    const Kst::CPtr<CFlowChart> chart = makeChart({{100, 100, 200, 150}, {400, 100, 500, 150}, {0, 0, 640, 320}});
    const Kst::CPtr<CBlackSeparator> border = new CBlackSeparator({110, 90, 190, 92}, false);
    const Kst::CPtr<CBlackSeparator> notBorder = new CBlackSeparator({110, 89, 190, 91}, false);
    const Kst::CPtr<CBlackSeparator> inner = new CBlackSeparator({110, 120, 190, 122}, false);
    const Kst::CPtr<CWordFragment> word = maker.MakeWord({420, 105, 440, 110});
    chart->AddBlackSeparators({border.Ptr(), notBorder.Ptr(), inner.Ptr()});
    chart->AddWordFragment(word.Ptr());
    Kst::CPointerArray<CAdditionalTextBlock> blocks;
    blocks.Add(new CAdditionalTextBlock(Support::MakeBlock({410, 120, 480, 130}, {{410, 120, 480, 130}})));
    blocks.Add(new CAdditionalTextBlock(Support::MakeBlock({210, 120, 390, 130}, {{210, 120, 390, 130}})));
    chart->SetTextBlocks(std::move(blocks));
    chart->Finalize();

    ASSERT_EQ(chart->GetElements().Size(), 2); // without the frame
    const CFlowChartElement& left = *chart->GetElements()[0];
    const CFlowChartElement& right = *chart->GetElements()[1];
    ASSERT_EQ(chart->GetBlackSeparators().Size(), 1);
    EXPECT_EQ(chart->GetBlackSeparators()[0], notBorder.Ptr());
    ASSERT_EQ(left.GetBlackSeparators().Size(), 1);
    EXPECT_EQ(left.GetBlackSeparators()[0], inner.Ptr());
    EXPECT_EQ(right.GetWordFragments().Size(), 1);
    EXPECT_FALSE(left.HasText());
    EXPECT_TRUE(right.HasText());
    EXPECT_EQ(chart->GetTextBlocks().Size(), 1);
}

TEST(FlowChart, KnowsTextThatSticksOut) {
    const struct {
        CSRect Text;
        CSRect Outer;
    } cases[] = {
        {{110, 110, 190, 140}, {}},
        {{110, 80, 190, 140}, {110, 80, 190, 100}},
        {{110, 120, 190, 170}, {110, 150, 190, 170}},
        {{110, 80, 190, 170}, {110, 80, 190, 170}},
        {{80, 110, 190, 140}, {80, 110, 100, 140}},
        {{120, 110, 230, 140}, {200, 110, 230, 140}},
        {{80, 80, 190, 140}, {80, 80, 190, 140}},
    };
    for (const auto& test : cases) {
        CFlowChartElement element(makeBox({100, 100, 200, 150}));
        element.AddTextBlock(new CAdditionalTextBlock(Support::MakeBlock(test.Text, {test.Text})));
        EXPECT_EQ(element.GetOuterTextRect(), test.Outer);
    }
}
