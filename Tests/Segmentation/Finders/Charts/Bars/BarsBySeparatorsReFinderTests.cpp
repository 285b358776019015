#include "Finders/Charts/Bars/BarsBySeparatorsReFinder.h"

#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <Support/PageMaker.h>

using namespace Folian;

TEST(BarsBySeparatorsReFinder, FindsOutlinedBarsBesideFilledOnes) {
    Support::CPageMaker maker;
    maker.AddHorzRule(300, 800, 1560, 4);
    CBarsHypothesis hypothesis{{true, false, 800}, 110, {}};
    const int heights[] = {430, 250, 510, 330, 220};
    for (int i = 0; i < 5; i++) {
        const int left = 340 + 240 * i;
        const int top = 770 - heights[4 - i];
        hypothesis.Bars.Add({left, 800 - heights[i], left + 110, 800});
        maker.AddBlackRect(hypothesis.Bars.Last());
        maker.AddGrid({left + 120, left + 230}, {top, 797});
    }
    const Kst::CPtr<CBarChart> chart = CreateBarChart({300, 200, 1560, 804}, hypothesis);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const IExtractedObjects* const objects = page->GetExtractedObjects();

    Kst::CArray<CSRect> bars;
    ASSERT_TRUE(CBarsBySeparatorsReFinder(objects, false).FindBars(*chart, objects->GetPageRect(), bars));
    ASSERT_EQ(bars.Size(), 5);
    for (int i = 0; i < 5; i++) {
        EXPECT_NEAR(bars[i].Left, 460 + 240 * i, 3);
        EXPECT_NEAR(bars[i].Top, 770 - heights[4 - i], 3);
    }
    chart->AddBars(bars);
    EXPECT_FALSE(CBarsBySeparatorsReFinder(objects, false).FindBars(*chart, objects->GetPageRect(), bars));
}
