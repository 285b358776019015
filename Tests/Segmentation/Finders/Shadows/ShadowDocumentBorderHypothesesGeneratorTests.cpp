#include "Finders/Shadows/ShadowDocumentBorderHypothesesGenerator.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

TEST(ShadowDocumentBorderHypothesesGenerator, FindsTheEdgesOfThePaper) {
    // The paper lies on a darker ground that shows at the left and at the bottom.
    Support::CPageMaker maker(1000, 1400);
    maker.AddColumn(300, 200, 800, 16);
    maker.AddShade({0, 0, 150, 1400}, 110);
    maker.AddShade({150, 1250, 1000, 1400}, 110);
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const CShadowDocumentBorderHypothesesGenerator generator(*page, 30, {300, 200, 800, 1000});
    Kst::CPtrOwner<CShadowDocumentBorderHypothesis> left, right, top, bottom;
    generator.FindVerticalBorders(left, right);
    generator.FindHorizontalBorders(top, bottom);
    ASSERT_NE(left, nullptr);
    EXPECT_NEAR(left->Start, 150, 3);
    EXPECT_EQ(left->Start, left->End);
    ASSERT_EQ(left->Intervals.Size(), 1);
    EXPECT_NEAR(left->Intervals[0].Length(), 1250, 10);
    ASSERT_NE(bottom, nullptr);
    EXPECT_NEAR(bottom->Start, 1250, 3);
    EXPECT_FALSE(bottom->IsVertical);
    EXPECT_EQ(right, nullptr);
    EXPECT_EQ(top, nullptr);
}

TEST(ShadowDocumentBorderHypothesesGenerator, RatesBordersByWhatElseTheyMayBe) {
    const auto rate = [](Support::CShadowScene& scene, int length, int end = 100) {
        const CShadowDocumentBorderHypothesis border(100, end, {0, 0, 1000, 1400}, {CShortInterval(0, length)}, true);
        return CShadowDocumentBorderHypothesesGenerator(*scene.Page, 20, {300, 200, 800, 1000})
            .CalculateBorderQuality(scene.ContextObjects, border, true);
    };
    Support::CShadowScene scene;
    EXPECT_EQ(rate(scene, 200), CQuality::WorstQuality);
    EXPECT_EQ(rate(scene, 300), 512);
    EXPECT_EQ(rate(scene, 400), CQuality::BestQuality);

    // Seven tenths of it may be the side of a picture.
    scene.ContextObjects.PictureLikeObjects.Add({CSRect(109, 0, 500, 700), 0, 1024});
    EXPECT_EQ(rate(scene, 1000), 512);
    scene.ContextObjects.PictureLikeObjects[0].Rect.Left = 111; // too far away
    EXPECT_EQ(rate(scene, 1000), CQuality::BestQuality);

    // Lines that begin at the border do not speak against it, but those that it cuts do.
    scene.AddLine(CSRect(81, 500, 400, 525));
    EXPECT_EQ(rate(scene, 1000), CQuality::BestQuality);
    scene.AddLine(CSRect(80, 600, 400, 625));
    EXPECT_EQ(rate(scene, 1000), 1024 - 1000);
    EXPECT_EQ(rate(scene, 1000, 121), CQuality::BestQuality); // a leaning border is judged by its length alone
}
