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
