#include "Finders/Charts/Bars/3DBarsFinder.h"
#include "Finders/Charts/Bars/BarChartFrameFinder.h"
#include <ExtractedObjects.h>
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <Support/PageMaker.h>

using namespace Folian;

namespace {

constexpr int TextHeight = 24;

// The front edges of a box, its back wall, shifted up and to the right, and three columns on the floor.
void addBox(Support::CPageMaker& maker, int wallTop = 250) {
    Kst::CArray<CSRect>& horz = maker.Options.HorzGradientSeparators;
    Kst::CArray<CSRect>& vert = maker.Options.VertGradientSeparators;
    vert.Add({100, 300, 102, 700});
    horz.Add({100, 700, 900, 702});
    horz.Add({160, wallTop, 960, wallTop + 2});
    vert.Add({958, wallTop, 960, 650});
    for (const int left : {200, 400, 600}) {
        const int top = 700 - left / 2;
        vert.Add({left, top, left + 2, 698});
        vert.Add({left + 58, top, left + 60, 698});
        horz.Add({left, top, left + 60, top + 2});
        vert.Add({left + 85, top - 20, left + 87, 678}); // of the side face
    }
}

bool findFrame(const IExtractedObjects* objects, CBarChartFrame& frame) {
    const CRectangularObject drawing({100, 250, 960, 702});
    CBarChartFrameFinder finder(objects, TextHeight);
    finder.AddAreaObjects(Kst::CArray<const CRectangularObject*>{&drawing});
    return finder.FindFrame({200, 400, 700, 700}, frame);
}

}

TEST(ThreeDimensionalBarsFinder, FindsColumnsWithTheirSideFaces) {
    Support::CPageMaker maker;
    addBox(maker);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CBarChartFrame frame;
    ASSERT_TRUE(findFrame(page->GetExtractedObjects(), frame));
    EXPECT_EQ(frame.Type, BCF_ThreeDimensional);
    EXPECT_EQ(frame.Box.Rect, CSRect(100, 250, 960, 702));

    CBarsHypothesis result;
    bool isBaseIrregular = true;
    ASSERT_TRUE(C3DBarsFinder(page->GetExtractedObjects(), TextHeight, frame).FindBars(result, isBaseIrregular));
    EXPECT_FALSE(isBaseIrregular);
    EXPECT_EQ(result.Base.BaseLine, 698);
    EXPECT_NEAR(result.BarWidth, 60, 4);
    ASSERT_EQ(result.Bars.Size(), 3);
    SortBars(result.Bars, true);
    EXPECT_EQ(result.Bars[1].Left, 400);
    EXPECT_EQ(result.Bars[1].Right, 487);
}

TEST(ThreeDimensionalBarsFinder, WantsABackWallAsHighAsTheFront) {
    Support::CPageMaker maker;
    addBox(maker, 225);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    CBarChartFrame frame;
    EXPECT_FALSE(findFrame(page->GetExtractedObjects(), frame));
}
