#include "Objects/Charts/Chart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/GraphicChart.h"
#include "Objects/Text/Caption.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/UnconstrainedText.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>

using namespace Folian;

namespace {

const Support::CLineMaker maker;

class CTestChart : public CChart {
public:
    explicit CTestChart(TChartType type = CT_Graphic) : type(type) {}
    TChartType GetType() const override { return type; }
    using CChart::detachTextBlock;
    int MergedCharts = 0;

protected:
    void mergeWith(CChart&) override { MergedCharts++; }

private:
    const TChartType type;
};

Kst::CPtr<CLineFragment> makeLine(const CSRect& rect) {
    return new CLineFragment(maker.MakeWord(rect).Ptr());
}

void setTextBlocks(CChart& chart, const CAdditionalTextBlock& block) {
    Kst::CPointerArray<CAdditionalTextBlock> blocks;
    blocks.Add(new CAdditionalTextBlock(block));
    chart.SetTextBlocks(std::move(blocks));
}

}

TEST(Chart, KeepsLinesInOrderAndOnce) {
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    EXPECT_EQ(chart->GetMedianTextHeight(), -1);
    const CSRect rects[] = {{50, 0, 90, 10}, {0, 50, 100, 70}, {0, 0, 100, 10}, {0, 0, 100, 9}};
    for (const CSRect& rect : rects) {
        const Kst::CPtr<CLineFragment> line = makeLine(rect);
        EXPECT_TRUE(chart->AddLine(line.Ptr()));
        EXPECT_FALSE(chart->AddLine(line.Ptr()));
        EXPECT_FALSE(chart->AddWordFragmentAsLine(maker.MakeWord(rect).Ptr()));
    }
    EXPECT_EQ(chart->GetRect(), CSRect(0, 0, 100, 70));
    ASSERT_EQ(chart->GetTextBlocks().Size(), 4);
    for (int i = 0; i < 4; i++)
        EXPECT_EQ(chart->GetTextBlocks()[i]->GetRect(), rects[3 - i]);
    EXPECT_EQ(chart->GetMedianTextHeight(), 10); // 9, 10, 10 and 20, by 100, 40, 100 and 100
}

TEST(Chart, GivesUpTheWordsOfItsText) {
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    const Kst::CPtr<CWordFragment> inside = maker.MakeWord({10, 10, 20, 20});
    const Kst::CPtr<CWordFragment> inCorner = maker.MakeWord({60, 60, 70, 70});
    const Kst::CPtr<CWordFragment> outside = maker.MakeWord({90, 10, 110, 20});
    chart->AddWordFragments({inside.Ptr(), inCorner.Ptr(), outside.Ptr()});
    EXPECT_FALSE(chart->AddWordFragment(inside.Ptr()));
    EXPECT_TRUE(Support::IsInternalError([&] { chart->Finalize(); }));

    CAdditionalTextBlock block = Support::MakeBlock({0, 0, 100, 100}, {{0, 0, 100, 20}});
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 100, 50});
    region->UniteRect({0, 50, 50, 100});
    block.SetRegion(region.Ptr());
    setTextBlocks(*chart, block);
    chart->Finalize();
    ASSERT_EQ(chart->GetWordFragments().Size(), 2);
    EXPECT_EQ(chart->GetWordFragments()[0], inCorner);
    EXPECT_EQ(chart->GetWordFragments()[1], outside);
    EXPECT_TRUE(Support::IsInternalError([&] { chart->AddLine(makeLine({0, 0, 10, 10}).Ptr()); }));
    EXPECT_TRUE(Support::IsInternalError([&] { chart->RemoveWordFragment(2); }));
}

TEST(Chart, TakesOverAnotherChart) {
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    const Kst::CPtr<CTestChart> other = new CTestChart;
    const Kst::CPtr<CWordFragment> word = maker.MakeWord({0, 20, 10, 30});
    const Kst::CPtr<CBlackSeparator> rule = new CBlackSeparator({0, 100, 200, 102}, false);
    for (const Kst::CPtr<CTestChart>& one : {chart, other}) {
        one->AddLine(makeLine({0, 0, 100, 10}).Ptr());
        one->AddWordFragment(word.Ptr());
        one->SetQuality(500);
    }
    other->AddBlackSeparators({rule.Ptr()});
    other->AddLine(makeLine({0, 0, 50, 10}).Ptr());

    chart->Merge(*other);
    EXPECT_EQ(chart->GetRect(), CSRect(0, 0, 200, 102));
    EXPECT_EQ(chart->GetTextBlocks().Size(), 2);
    EXPECT_EQ(chart->GetWordFragments().Size(), 1);
    EXPECT_TRUE(chart->GetBlackSeparators().Has(rule.Ptr()));
    EXPECT_EQ(chart->MergedCharts, 1);
    EXPECT_FALSE(chart->GetQuality().IsDefined());
    EXPECT_TRUE(other->GetTextBlocks().IsEmpty() && other->GetWordFragments().IsEmpty());
    EXPECT_TRUE(Support::IsInternalError([&] { chart->Merge(*Kst::CPtr<CTestChart>(new CTestChart(CT_Bar))); }));
}

TEST(Chart, ForgetsTheLinesOfBlocksThatAMergeDrops) {
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    const Kst::CPtr<CTestChart> other = new CTestChart;
    const Kst::CPtr<CLineFragment> lines[] = {makeLine({0, 0, 100, 10}), makeLine({0, 0, 100, 10})};
    chart->AddLine(lines[0].Ptr());
    other->AddLine(lines[1].Ptr());
    chart->Merge(*other);
    ASSERT_EQ(chart->GetTextBlocks().Size(), 1);
    const CLineFragment* const kept = chart->GetTextBlocks()[0]->GetLines()[0].Ptr();
    for (const Kst::CPtr<CLineFragment>& line : lines) {
        line->SetRect({0, 20, 100, 30}); // as a new line at the address of the old one
        EXPECT_EQ(chart->AddLine(line.Ptr()), line != kept);
    }
}

TEST(Chart, KeepsTheTextHeightOfBlocksThatItGivesAway) {
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    chart->AddLine(makeLine({0, 0, 100, 10}).Ptr());
    const Kst::CPtrOwner<CAdditionalTextBlock> block(chart->detachTextBlock(0));
    EXPECT_EQ(block->GetRect(), CSRect(0, 0, 100, 10));
    EXPECT_TRUE(chart->GetTextBlocks().IsEmpty());
    EXPECT_EQ(chart->GetMedianTextHeight(), 10);
}

TEST(ChartDocumentModelObject, HoldsTheChartWithTextsAndCaptions) {
    const Kst::CPtr<CTestChart> chart = new CTestChart;
    chart->AddWordFragment(maker.MakeWord({50, 50, 100, 100}).Ptr());
    chart->SetQuality(700);
    const auto object = CChartDocumentModelObject::Create(chart.Ptr(), maker.Page.Ptr());
    EXPECT_TRUE(object->GetRect().IsEmpty());
    EXPECT_EQ(object->GetChartRect(), CSRect(50, 50, 100, 100));

    object->AddText(CUnconstrainedText::CreateFromAdditionalTextBlock(
        Support::MakeBlock({40, 50, 90, 60}, {{40, 50, 90, 60}}), false, maker.Page.Ptr())
                        .Ptr());
    object->SetCaption(
        new CCaption(
            CParagraphDocumentModelObject::CreateFromLine(maker.MakeLine({50, 110, 90, 120}).Ptr(), PA_Left).Ptr()),
        1);
    object->UpdateRect();
    const auto clone = object->Clone();
    for (const auto& one : {object, clone}) {
        EXPECT_EQ(one->GetChartRect(), CSRect(40, 50, 100, 100));
        EXPECT_EQ(one->GetRect(), CSRect(40, 50, 100, 120));
        EXPECT_EQ(one->GetQuality(), CQuality(700));
    }
    EXPECT_EQ(clone->GetTexts()[0], object->GetTexts()[0]);
    EXPECT_NE(&clone->GetCaption(1), &object->GetCaption(1));
}

TEST(GraphicChart, KnowsLineArtByItsSizeAndInk) {
    const auto isGraphic = [](const CSRect& rect, int blackPixels) {
        const Kst::CPtr<CWordFragment> word = maker.MakeWord(rect);
        const Kst::CPtr<CRasterComponent> component = new CRasterComponent(rect);
        component->BlackPixels = blackPixels;
        word->SetRasterInfo(new CRasterObjectInfo);
        word->GetRasterInfo()->AddComponent(component.Ptr());
        return IsGraphicWordFragment(*word, 20);
    };
    EXPECT_TRUE(isGraphic({0, 0, 21, 100}, 420));
    EXPECT_FALSE(isGraphic({0, 0, 21, 100}, 421));
    EXPECT_FALSE(isGraphic({0, 0, 20, 100}, 0));
    EXPECT_FALSE(IsGraphicWordFragment(*maker.MakeWord({0, 0, 21, 100}), 20));
}

TEST(GraphicChart, TakesTheLongerAxes) {
    const auto makeChart = [](std::initializer_list<std::pair<int, CSRect>> axes) {
        const Kst::CPtr<CGraphicChart> chart = new CGraphicChart;
        for (const auto& [side, rect] : axes) {
            CChartAxis axis;
            axis.Rect = rect;
            axis.IsVertical = side % 2 == 0;
            chart->SetAxis(side, axis);
        }
        return chart;
    };
    const auto chart = makeChart({{0, {10, 10, 12, 90}}, {3, {10, 90, 50, 92}}});
    const auto other = makeChart({{0, {20, 10, 22, 90}}, {2, {95, 10, 97, 90}}, {3, {10, 95, 90, 97}}});
    chart->Merge(*other);
    EXPECT_EQ(chart->GetRect(), CSRect(10, 10, 97, 97));
    EXPECT_EQ(chart->GetAxes().Axes[0].Rect, CSRect(10, 10, 12, 90)); // of equal length
    EXPECT_EQ(chart->GetAxes().Axes[2].Rect, CSRect(95, 10, 97, 90));
    EXPECT_EQ(chart->GetAxes().Axes[3].Rect, CSRect(10, 95, 90, 97));
    EXPECT_EQ(other->GetAxes().GetAxesCount(), 1);

    CChartAxis vertical;
    vertical.Rect = {0, 0, 2, 50};
    EXPECT_TRUE(Support::IsInternalError([&] { chart->SetAxis(0, vertical); })); // it has one
    EXPECT_TRUE(Support::IsInternalError([&] { chart->SetAxis(1, vertical); }));
}
