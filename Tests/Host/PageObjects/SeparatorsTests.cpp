#include <gtest/gtest.h>
#include <PageObjects.h>
#include <Region.h>

#include <ObjectFactory.h>

namespace Folian {
namespace {

TEST(Separators, BlackThicknessIsInkForEachPixelOfLength) {
    for (const bool isVertical : {false, true}) {
        CBlackSeparator separator(isVertical ? CSRect{10, 0, 16, 100} : CSRect{0, 10, 100, 16}, isVertical);
        EXPECT_EQ(separator.EstimateThickness(), 6);
        separator.SetRasterInfo(new CRasterObjectInfo);
        separator.GetRasterInfo()->BlackPixels = 250;
        EXPECT_EQ(separator.EstimateThickness(), Kst::rational(5, 2));
    }
}

TEST(Separators, DotsGiveTheMeasuresOfARow) {
    CDottedSeparator separator(CSRect{0, 0, 100, 4}, false);
    separator.SetDots(new CRasterComponents);
    EXPECT_EQ(separator.GetDots(), nullptr);
    EXPECT_EQ(separator.CalculateDotPeriod(), -1);
    EXPECT_EQ(separator.CalculateDotLength(), -1);
    EXPECT_EQ(separator.EstimateThickness(), 4);

    const Kst::CPtr<CRasterComponents> dots = new CRasterComponents;
    for (const CSRect& dot : {CSRect{30, 0, 33, 2}, {0, 0, 3, 2}, {10, 0, 13, 2}, {19, 0, 24, 3}, {70, 0, 73, 2}})
        dots->AddObject(new CRasterComponent(dot));
    separator.SetDots(dots.Ptr());
    EXPECT_EQ(separator.CalculateDotPeriod(), 11); // of 9, 10, 11, 40
    EXPECT_EQ(separator.CalculateDotLength(), 3);
    EXPECT_EQ(separator.EstimateThickness(), Kst::rational(11, 5));
}

TEST(RasterInfo, AddsUpItsComponents) {
    CRasterObjectInfo info;
    for (const short length : {5, 3}) {
        const Kst::CPtr<CRasterComponent> component = new CRasterComponent;
        component->BlackPixels = 10;
        component->RowRuns = 4;
        component->MaxRowRun = length;
        component->MaxColumnRun = 2;
        info.AddComponent(component.Ptr());
    }
    info.Transpose();
    EXPECT_EQ(info.BlackPixels, 20);
    EXPECT_EQ(info.ColumnRuns, 8);
    EXPECT_EQ(info.MaxColumnRun, 5);
    EXPECT_EQ(info.MaxRowRun, 2);
    EXPECT_EQ(info.GetComponents().Size(), 2);
}

TEST(RegionObject, HasARegionWithAndWithoutAShape) {
    CTextureArea area(CSRect{0, 0, 10, 10});
    EXPECT_EQ(area.GetRegion()->GetArea(), 100);
    EXPECT_FALSE(area.HasFreeShape());
    const Kst::CPtr<Image::IRegion> region = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    area.SetOwnRegion(region.Ptr());
    region->SetRect({0, 0, 5, 5});
    EXPECT_FALSE(area.HasFreeShape());
    region->UniteRect({0, 5, 10, 10});
    EXPECT_TRUE(area.HasFreeShape());
    EXPECT_EQ(CTextureArea(area).GetRegion(), region);
}

TEST(InvertedZone, BordersFollowTheShape) {
    Kst::CArray<CSRect> horizontal;
    Kst::CArray<CSRect> vertical;
    CInvertedZone().GetBorderRects(horizontal, vertical);
    EXPECT_TRUE(horizontal.IsEmpty() && vertical.IsEmpty());

    CInvertedZone zone(CSRect{0, 0, 20, 10});
    zone.GetBorderRects(horizontal, vertical);
    zone.SetOwnRegion(Kst::CreateObject<Image::IRegion>(u"Image.Region").Ptr());
    zone.GetOwnRegion()->UniteRect({5, 0, 8, 10}); // a cross with a hole in its right arm
    zone.GetOwnRegion()->UniteRect({0, 3, 20, 6});
    zone.GetOwnRegion()->SubtractRect({19, 4, 20, 5});
    zone.GetBorderRects(horizontal, vertical);
    const CSRect expected[2][4] = {{{0, 0, 20, 1}, {0, 9, 20, 10}, {5, 0, 8, 1}, {5, 9, 8, 10}},
        {{0, 0, 1, 10}, {19, 0, 20, 10}, {0, 3, 1, 6}, {19, 3, 20, 6}}};
    ASSERT_EQ(horizontal.Size(), 4);
    ASSERT_EQ(vertical.Size(), 4);
    for (int i = 0; i < 4; i++) {
        EXPECT_EQ(horizontal[i], expected[0][i]);
        EXPECT_EQ(vertical[i], expected[1][i]);
    }
}

}
}
