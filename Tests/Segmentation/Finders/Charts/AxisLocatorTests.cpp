#include "Finders/Charts/AxisLocator.h"
#include "Objects/Charts/GraphicChart.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>
#include <Separators.h>

using namespace Folian;

namespace {

constexpr int TextHeight = 30;

struct CLocation {
    bool IsFound;
    CSRect Rect;
};

CLocation locateBelow(const Support::CPageMaker& maker, const CSRect& plot, bool isClipped = false) {
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CGraphicChart> chart = new CGraphicChart;
    chart->SetRect(plot);
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 1600, 1200});
    CAxisLocator locator(area.Ptr(), page->GetExtractedObjects(), nullptr, TextHeight);
    locator.SetClipBySeparators(isClipped);
    const bool isFound = locator.LocateHorizontalAxisLabels(*chart, false);
    return {isFound, chart->GetRect()};
}

}

TEST(AxisLocator, FindsNumbersBelowTheChart) {
    const CSRect plot(400, 300, 1000, 700);
    Support::CPageMaker maker;
    const Kst::CRect labels = maker.AddLine(420, 740, u"10 20 30 40 50");
    maker.AddLine(420, 1000, u"text");
    const CLocation location = locateBelow(maker, plot);
    EXPECT_TRUE(location.IsFound);
    EXPECT_EQ(location.Rect.Bottom, labels.Bottom);

    maker.AddHorzRule(350, 705, 1050);
    EXPECT_FALSE(locateBelow(maker, plot, true).IsFound);

    Support::CPageMaker emptyMaker;
    emptyMaker.AddLine(420, 1000, u"text");
    EXPECT_FALSE(locateBelow(emptyMaker, plot).IsFound);
}

TEST(AxisLocator, FindsDrawnAxesThatFormACorner) {
    Support::CPageMaker maker;
    maker.AddVertRule(390, 290, 713);
    maker.AddHorzRule(390, 710, 1010);
    maker.AddHorzRule(390, 270, 1010); // a frame above, apart from the left axis
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 1600, 1200});
    const CAxisLocator locator(area.Ptr(), page->GetExtractedObjects(), nullptr, TextHeight);
    const CBlackSeparator* left = nullptr;
    const CBlackSeparator* top = nullptr;
    const CBlackSeparator* bottom = nullptr;
    locator.FindAxisSeparators({400, 300, 1000, 700}, left, top, bottom);
    ASSERT_NE(left, nullptr);
    ASSERT_NE(bottom, nullptr);
    EXPECT_EQ(top, nullptr);
    EXPECT_NEAR(left->GetLeft(), 390, 2);
    EXPECT_NEAR(bottom->GetTop(), 710, 2);
}

// The numbers make a column close to the chart, the turned title stands beyond it.
TEST(AxisLocator, FindsNumbersAndTitleBesideTheChart) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker(1000, 1000, 72).Build();
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, 1000, 1000});
    const CSRect title(256, 180, 266, 310);
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (const CSRect& rect : {CSRect(276, 110, 292, 120), CSRect(276, 170, 292, 180), CSRect(276, 230, 292, 240),
             CSRect(276, 290, 292, 300), CSRect(276, 350, 292, 360), title}) {
        const Kst::CPtr<CLineFragment> line = new CLineFragment;
        line->SetRect(rect);
        lines->AddObject(line.Ptr());
    }
    const Kst::CPtr<CGraphicChart> chart = new CGraphicChart;
    chart->SetRect({300, 100, 600, 400});
    CAxisLocator(area.Ptr(), page->GetExtractedObjects(), lines.Ptr(), 10).LocateAxesTexts(*chart);
    const CChartAxis& axis = chart->GetAxes().Axes[0];
    EXPECT_EQ(axis.Labels.Rect, CSRect(276, 110, 292, 360));
    EXPECT_EQ(axis.Title.Rect, title);
    EXPECT_EQ(chart->GetAxes().GetAxesCount(), 1);
    EXPECT_EQ(chart->GetRect(), CSRect(256, 100, 600, 400));
}
