#include "Finders/Charts/SpecialChartsExtractor.h"
#include "Objects/Charts/GraphicChart.h"
#include "Support/ListedObjects.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <vector>

using namespace Folian;

namespace {

// Starts from given rectangles; qualities are given too, unless they are to be calculated.
class CTestExtractor : public CSpecialChartsExtractor {
public:
    CTestExtractor(Scrivo::IPageObjects* page, const std::vector<CSRect>& rects, const std::vector<int>& qualities,
        CLineFragments* lines = nullptr, int textHeight = 30)
        : CSpecialChartsExtractor(CreateRegion({0, 0, 1600, 1200}).Ptr(), page, lines, textHeight),
          rects(rects),
          qualities(qualities) {}

    using CSpecialChartsExtractor::GrowChart;
    CQuality CalculateChartQuality(const CChart& chart) const override {
        for (std::size_t i = 0; i < qualities.size(); i++) {
            if (chart.GetRect() == rects[i])
                return qualities[i];
        }
        return CSpecialChartsExtractor::CalculateChartQuality(chart);
    }

protected:
    void CreateHypotheses() override {
        for (const CSRect& rect : rects) {
            charts.Add(new CGraphicChart);
            charts.Last()->SetRect(rect);
        }
    }
    bool ShouldMergeCharts(const CChart& a, const CChart& b) const override {
        return qualities.empty() && CSpecialChartsExtractor::ShouldMergeCharts(a, b);
    }

private:
    const std::vector<CSRect> rects;
    const std::vector<int> qualities;
};

std::vector<CSRect> extract(
    Scrivo::IPageObjects* page, const std::vector<CSRect>& rects, const std::vector<int>& qualities = {}) {
    CTestExtractor extractor(page, rects, qualities);
    extractor.Extract();
    std::vector<CSRect> found;
    for (const Kst::CPtr<CChart>& chart : extractor.GetCharts())
        found.push_back(chart->GetRect());
    return found;
}

}

TEST(SpecialChartsExtractor, KeepsTheBestCharts) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CSRect first(100, 100, 400, 400);
    const CSRect second(300, 100, 700, 400); // overlaps the first and the third
    const CSRect third(600, 100, 900, 400);
    using CRects = std::vector<CSRect>;
    EXPECT_EQ(extract(page.Ptr(), {first, third}, {594, 593}), CRects({first}));
    EXPECT_EQ(extract(page.Ptr(), {first, second, third}, {700, 800, 600}), CRects({second}));
    EXPECT_EQ(extract(page.Ptr(), {first, second, third}, {800, 700, 750}), CRects({first, third}));
    // The second brings the other two together.
    EXPECT_EQ(extract(page.Ptr(), {first, third, second}), CRects({{100, 100, 900, 400}}));
}

TEST(SpecialChartsExtractor, GrowsOverSeparators) {
    Support::CPageMaker maker;
    maker.AddHorzRule(390, 705, 1010); // meets the plot, the next one meets this one
    maker.AddVertRule(1011, 500, 800);
    maker.AddHorzRule(390, 900, 1010);
    const std::vector<CSRect> charts = extract(maker.Build().Ptr(), {{400, 300, 1000, 704}});
    ASSERT_EQ(charts.size(), 1u);
    EXPECT_EQ(charts[0].Left, 390);
    EXPECT_EQ(charts[0].Right, 1014);
    EXPECT_EQ(charts[0].Bottom, 800);
}

TEST(SpecialChartsExtractor, MeasuresSeparatorsThatRunOut) {
    const CSRect chart(100, 100, 500, 400);
    const struct {
        CSRect Separator;
        bool IsVertical;
        int Overlap;
    } cases[] = {
        {{150, 200, 450, 203}, false, 0}, // inside
        {{50, 200, 300, 203}, false, 200},
        {{50, 200, 700, 203}, false, 400},
        {{50, 100, 300, 103}, false, 0}, // along the border
        {{200, 50, 203, 150}, true, 50},
    };
    for (const auto& test : cases)
        EXPECT_EQ(CalculateSeparatorOverlap(chart, test.Separator, test.IsVertical), test.Overlap);
}

TEST(SpecialChartsExtractor, GroupsTheLinesOfAText) {
    Support::CPageMaker maker;
    maker.AddColumn(450, 400, 900, 3);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (CLineFragment* line : page->GetExtractedObjects()->GetLineFragments())
        lines->AddObject(line);
    ASSERT_EQ(lines->Size(), 3);
    for (const bool isGrouped : {true, false}) {
        CTestExtractor extractor(page.Ptr(), {{400, 300, 1000, 704}}, {1000}, lines.Ptr());
        extractor.SetTextGrouping(isGrouped);
        extractor.Extract();
        ASSERT_EQ(extractor.GetCharts().Size(), 1);
        EXPECT_EQ(extractor.GetCharts()[0]->GetTextBlocks().Size(), isGrouped ? 1 : 3);
    }
}

// Two of the words that follow each other are near enough; the last one and sure text stay outside.
TEST(SpecialChartsExtractor, GrowsOverUnreadWordsNearby) {
    const Kst::CPtr<Support::CListedPage> page = new Support::CListedPage(1000, 1000);
    Support::CListedObjects& objects = *page->Objects;
    objects.AddWord({100, 100, 200, 200}, 0);
    objects.AddWord({203, 120, 230, 150}, 0);
    objects.AddWord({234, 150, 260, 180}, 0);
    objects.AddWord({265, 150, 280, 170}, 0);
    objects.AddWord({150, 203, 190, 230}, 943);
    CTestExtractor extractor(page.Ptr(), {{100, 100, 200, 200}}, {});
    const Kst::CPtr<CGraphicChart> chart = new CGraphicChart;
    chart->AddWordFragment(objects.GetWordFragments()[0]);
    EXPECT_TRUE(extractor.GrowChart(*chart));
    EXPECT_EQ(chart->GetRect(), CSRect(100, 100, 260, 200));
}

TEST(SpecialChartsExtractor, LinesThatRunOutOfAChartCost) {
    const Kst::CPtr<Support::CListedPage> page = new Support::CListedPage(1000, 1000);
    page->Objects->AddHorzRule({300, 200, 500, 204});
    page->Objects->AddHorzDots({380, 250, 430, 252});
    const CTestExtractor extractor(page.Ptr(), {}, {}, nullptr, 20);
    const Kst::CPtr<CGraphicChart> chart = new CGraphicChart;
    chart->SetRect({100, 100, 400, 300});
    EXPECT_EQ(extractor.CalculateChartQuality(*chart), CQuality(651));
}
