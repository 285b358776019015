/*
 * Checks the votes of CompareByCharts when one reading has a chart and the other cuts, swallows or
 * loses it. Positive votes speak for the first reading, here the one with the chart, and 0 favours
 * neither. The fixture builds the chart at a fixed place, the tests build the rival reading around
 * that place, and compare passes both through the shared readings object.
 */
#include "FoundLayout/FoundChartBlock.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Comparison/ChartsComparator.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/GraphicChart.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

// 400 by 200 pixels; the votes expected below depend on how the rivals overlap this rectangle.
const CSRect ChartRect(200, 200, 600, 400);

class ChartsComparator : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;

    Support::CReadingsMaker readings;

    // Callers lower the quality to see how far the votes depend on it.
    CInstance makeChart(int quality = 1024) const {
        const Kst::CPtr<CGraphicChart> chart = new CGraphicChart;
        chart->SetRect(ChartRect);
        chart->SetQuality(quality);
        return readings.Make({new CFoundChartBlock(chart.Ptr(), CreateRegion(Kst::CRect(ChartRect)).Ptr())});
    }
    // The region is set on a copy of the context, so that areas of one page can differ in it. The
    // layout starts empty, and the tests fill Objects or Wrapped afterwards.
    Kst::CPtr<Support::CTestInstance> makeArea(TDocumentModel model, const CSRect& rect) const {
        CDocumentModelContext context = readings.Context;
        context.SetAnalysedArea(CreateRegion(Kst::CRect(rect)).Ptr());
        const Kst::CPtr<Support::CTestInstance> instance = new Support::CTestInstance(context, 900, model);
        instance->Layout = new CFoundLayout;
        return instance;
    }
    int compare(const CDocumentModelInstance& first, const CDocumentModelInstance& second) const {
        return readings.Compare(CompareByCharts, first, second);
    }
};

}

TEST_F(ChartsComparator, IncutsMustNotCutCharts) {
    // An incut from 400 covers the right half of the chart, which ends at 600. One from 600 only
    // touches its edge and one from 150 to 650 holds it whole, so both give 0. At quality 256 the
    // cut that gave 16 gives -2.
    const struct {
        CSRect Incut;
        int Quality;
        int Votes;
    } cases[] = {
        {{150, 150, 650, 450}, 1024, 0}, // around the chart
        {{400, 150, 650, 450}, 1024, 16}, {{400, 150, 650, 450}, 256, -2}, {{600, 150, 650, 450}, 1024, 0}, // beside it
    };
    for (const auto& test : cases) {
        const auto column = readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 100, 900, 120}, 3)});
        column->SetRegion(CreateRegion(Kst::CRect(100, 100, 400, 900)).Ptr());
        CIncutEntry incut;
        incut.Incut.SetRect(test.Incut);
        // The chart in the incut keeps its full quality in each case; only that of the first
        // reading varies.
        incut.Instance = makeChart();
        const CInstance page = new CSingleColumnDocumentModelInstance(readings.Context, column.Ptr(), {incut}, 900);
        EXPECT_EQ(compare(*makeChart(test.Quality), *page), test.Votes) << test.Incut.Left << " " << test.Quality;
    }
}

TEST_F(ChartsComparator, APictureMustNotSwallowCharts) {
    const auto page = makeArea(DM_OnePictureModel, {0, 0, 1600, 1200});
    page->Objects.Add(readings.Objects.MakePicture({200, 200, 600, 600}));
    EXPECT_EQ(compare(*makeChart(300), *page), 32); // half of the picture, whatever the quality
}

TEST_F(ChartsComparator, PartsOfAPageMustNotSplitCharts) {
    // The second part list begins at 500, below the chart, and gives the full 78. In the third the
    // part ends at 400 and holds the left half. In the fourth, borders at 300 and 500 cut the
    // chart's width into 100, 200 and 100.
    const struct {
        std::vector<CSRect> Parts;
        int Votes;
    } cases[] = {
        {{{100, 100, 700, 500}, {100, 500, 700, 900}}, 0}, // one holds it
        {{{100, 500, 700, 900}}, 78},
        {{{100, 100, 400, 500}}, 10},
        {{{100, 100, 300, 500}, {300, 100, 500, 500}, {500, 100, 700, 500}}, 36},
    };
    for (const auto& test : cases) {
        std::vector<Kst::CPtr<Support::CTestInstance>> parts;
        const auto page = makeArea(DM_CompoundPageModel, {0, 0, 1600, 1200});
        for (const CSRect& rect : test.Parts) {
            // Wrapped is given a plain pointer, while parts holds an owning one until the
            // comparison is over.
            parts.push_back(makeArea(DM_SingleColumnModel, rect));
            page->Wrapped.Add(parts.back().Ptr());
        }
        EXPECT_EQ(compare(*makeChart(), *page), test.Votes) << test.Parts.size();
    }
}

TEST_F(ChartsComparator, MarginsHoldNoCharts) {
    // The margin overlaps the chart from 200 to 300, which is 100 of its 400 pixels. The 78 are
    // the votes for a chart that no part holds, and 78 / 4 = 19.5 becomes 20.
    const auto margin = readings.MakeTextColumn({readings.Objects.MakePicture({100, 100, 300, 900})});
    const CInstance page =
        new CMarginTextDocumentModelInstance(readings.Context, margin.Ptr(), nullptr, readings.Make({}).Ptr(), 900);
    EXPECT_EQ(compare(*makeChart(), *page), 20); // a quarter of 78
}

TEST_F(ChartsComparator, ColumnsMustNotPartBars) {
    // The bars stand at 220 to 280 and at 520 to 580. A border at 400 parts them, one at 590
    // leaves both in the first column. The parting counts only when a box frames the bars.
    const auto makeBars = [&](bool hasFrame) {
        const Kst::CPtr<CBarChart> chart = new CBarChart({true, false, 390});
        chart->SetRect(ChartRect);
        chart->SetQuality(1024);
        chart->AddBars({{220, 250, 280, 390}, {520, 300, 580, 390}});
        if (hasFrame) {
            CBarChartFrame frame;
            frame.Type = BCF_Box;
            frame.Box.Rect = ChartRect;
            chart->SetFrame(frame);
        }
        const auto object = CChartDocumentModelObject::Create(chart.Ptr(), readings.Objects.Page.Ptr());
        object->UpdateRect();
        return readings.MakeColumn({object});
    };
    const auto makeColumns = [&](int gap) {
        CColumnSet columnSet;
        columnSet.Columns.Add(readings.MakeTextColumn({readings.Objects.MakePicture({200, 100, gap, 900})}));
        columnSet.Columns.Add(readings.MakeTextColumn({readings.Objects.MakePicture({gap, 100, 600, 900})}));
        return CInstance(new CMultyColumnDocumentModelInstance(readings.Context, columnSet, 900, PA_None));
    };
    EXPECT_EQ(compare(*makeBars(true), *makeColumns(400)), 20);
    EXPECT_EQ(compare(*makeBars(false), *makeColumns(400)), 0);
    EXPECT_EQ(compare(*makeBars(true), *makeColumns(590)), 0); // both stand in one column
}

// Against an empty reading the votes fall from 8 to 1 as the quality drops from 1024 to 400. Two
// equal charts built separately give 0, so they need not be the same object.
TEST_F(ChartsComparator, ALostChartCountsByItsQuality) {
    EXPECT_EQ(compare(*makeChart(), *readings.Make({})), 8);
    EXPECT_EQ(compare(*makeChart(400), *readings.Make({})), 1);
    EXPECT_EQ(compare(*makeChart(), *makeChart()), 0);
}
