#include "Finders/Charts/ChartsExtractor.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Charts/FlowChart.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

using CObjects = Kst::CArray<Kst::CPtr<CChartDocumentModelObject>>;

CObjects extract(const Scrivo::IPageObjects& page) {
    CObjects objects;
    const Kst::CPtr<Image::IRegion> area = CreateRegion(page.GetImageRect());
    CChartsExtractor extractor(
        area.Ptr(), const_cast<Scrivo::IPageObjects*>(&page), page.GetPageInfo(), nullptr, false);
    extractor.SetCollectChartTexts(true);
    extractor.Extract(objects);
    return objects;
}

void addBox(Support::CPageMaker& maker, int left, int top, const char16_t* text) {
    maker.AddGrid({left, left + 300}, {top, top + 120});
    maker.AddLine(left + 60, top + 70, text);
}

}

TEST(ChartsExtractor, FindsJoinedBoxes) {
    Support::CPageMaker maker;
    addBox(maker, 200, 200, u"first");
    addBox(maker, 700, 200, u"second");
    addBox(maker, 700, 500, u"third");
    addBox(maker, 200, 500, u"fourth");
    maker.AddHorzRule(505, 260, 698);
    maker.AddVertRule(850, 325, 498);
    maker.AddHorzRule(505, 560, 698);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CObjects objects = extract(*page);
    ASSERT_EQ(objects.Size(), 1);
    const CChart& chart = objects[0]->GetChart();
    ASSERT_EQ(chart.GetType(), CT_Flow);
    EXPECT_EQ(Kst::ClassCast<const CFlowChart>(&chart).GetElements().Size(), 4);
    EXPECT_EQ(objects[0]->GetTexts().Size(), 4);
}

// Such arrows are smaller than a word.
TEST(ChartsExtractor, FindsBoxesJoinedByShortArrows) {
    for (const bool hasArrows : {false, true}) {
        Support::CPageMaker maker;
        for (const int top : {200, 400}) {
            for (const int left : {200, 560, 920}) {
                addBox(maker, left, top, u"element");
                if (hasArrows && left < 920) {
                    maker.AddBlackRect({left + 308, top + 60, left + 340, top + 63});
                    maker.AddBlackRect({left + 340, top + 54, left + 350, top + 69});
                }
            }
        }
        const CObjects objects = extract(*maker.Build());
        ASSERT_EQ(objects.Size(), hasArrows ? 1 : 0);
        if (hasArrows) {
            EXPECT_EQ(Kst::ClassCast<const CFlowChart>(&objects[0]->GetChart()).GetElements().Size(), 6);
        }
    }
}

TEST(ChartsExtractor, TakesNoTextForAChart) {
    Support::CPageMaker maker;
    maker.AddColumn(100, 100, 1500, 12);
    maker.AddGrid({100, 500, 900, 1300}, {800, 870, 940, 1010, 1080});
    for (int y = 850; y < 1080; y += 70) {
        for (int x = 120; x < 1300; x += 400)
            maker.AddLine(x, y, u"cell text");
    }
    EXPECT_TRUE(extract(*maker.Build()).IsEmpty());
}
