#include "Finders/Charts/ChartsJudge.h"
#include "Finders/Charts/SpecialChartsExtractor.h"
#include "Objects/Charts/FlowChart.h"
#include "Objects/Charts/GraphicChart.h"
#include "Support/ListedObjects.h"
#include <gtest/gtest.h>

using namespace Folian;

// Boxes that lie in the drawing speak for it, even if the flow chart is worse; with one outside the drawing wins.
TEST(ChartsJudge, AFlowChartKeepsThePlaceWhereItsBoxesAre) {
    const Kst::CPtr<Support::CListedPage> page = new Support::CListedPage(1000, 1000);
    for (const bool isBoxOutside : {false, true}) {
        const Kst::CPtr<CFlowChart> flowChart = new CFlowChart;
        for (const CSRect& rect : {CSRect(10, 10, 100, 80),
                 isBoxOutside ? CSRect(330, 10, 390, 80) : CSRect(200, 10, 300, 80), CSRect(10, 150, 100, 250)}) {
            CSeparatorsBox box;
            box.Rect = rect;
            flowChart->AddSeparatorsBoxElement(box);
        }
        flowChart->SetRect({0, 0, 400, 300});
        flowChart->SetQuality(600);
        const Kst::CPtr<CGraphicChart> drawing = new CGraphicChart;
        drawing->SetRect({0, 0, 320, 300});
        drawing->SetQuality(800);
        const CChartsJudge judge(*page, 10);
        CSpecialChartsExtractor::CCharts charts;
        charts.Add(flowChart.Ptr());
        charts.Add(drawing.Ptr());
        RemoveOverlappingCharts(
            charts, [&judge](const CChart& a, const CChart& b) { return judge.IsFirstPreferred(a, b); });
        ASSERT_EQ(charts.Size(), 1);
        EXPECT_EQ(charts[0]->GetType(), isBoxOutside ? CT_Graphic : CT_Flow);
    }
}
