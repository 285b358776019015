#include "Finders/Shadows/FacingPageCutter.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <PageObjectsSource.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

constexpr int Width = 1500;
constexpr int Height = 1200;

// What is left of the page in a row.
CShortInterval findPage(const Support::CPageMaker& maker, int y) {
    const Kst::CPtr<Image::IRegion> area = CreateRegion({0, 0, Width, Height});
    CutFacingPagesOff(*maker.Build(), *area);
    area->IntersectRect({0, y, Width, y + 1});
    const CSRect row(area->GetBoundingRect());
    return CShortInterval(row.Left, row.Right);
}

}

TEST(FacingPageCutter, CutsAtRoughBandsThroughTheWholeScan) {
    struct CCase {
        const char* Name;
        int Middle;
        int Height;
        int Roughness;
        CShortInterval Page;
    };
    const CCase cases[] = {
        {"at the left", 300, Height, 40, {335, Width}},
        {"at the right", 1200, Height, 40, {0, 1165}},
        {"in the middle of a double page", 750, Height, 40, {0, Width}},
        {"with the straight edges of a rule", 300, Height, 0, {0, Width}},
        {"as long as a picture", 300, Height - 40, 40, {0, Width}},
    };
    for (const CCase& test : cases) {
        Support::CPageMaker maker(Width, Height);
        maker.AddColumn(500, 200, 1000, 10);
        Support::AddFold(maker, test.Middle, test.Height, 0, test.Roughness);
        const CShortInterval page = findPage(maker, 600);
        EXPECT_NEAR(page.Begin, test.Page.Begin, 8) << test.Name;
        EXPECT_NEAR(page.End, test.Page.End, 8) << test.Name;
    }
}

TEST(FacingPageCutter, FollowsTheLeanOfThePage) {
    for (const int angle : {-3, 3}) {
        Support::CPageMaker maker(Width, Height);
        maker.AddColumn(500, 200, 1000, 10);
        const double slope = std::tan(angle * std::numbers::pi / 180);
        Support::AddFold(maker, 250, Height, slope);
        maker.Options.SkewAngle = angle;
        EXPECT_NEAR(findPage(maker, 100).Begin, 285 + 100 * slope, 8);
        EXPECT_NEAR(findPage(maker, 1100).Begin, 285 + 1100 * slope, 8);
    }
}
