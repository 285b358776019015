#include "Finders/Shadows/NoiseInvertedZoneTester.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

bool isNoise(const Support::CShadowScene& scene, const CInvertedZone& zone) {
    return CNoiseInvertedZoneTester(*scene.Page, scene.ContextObjects).IsNoise(zone);
}

}

TEST(NoiseInvertedZoneTester, TakesZonesAlongTheSidesOfThePage) {
    const struct {
        CSRect Zone;
        bool IsNoise;
    } cases[] = {
        {{20, 0, 80, 1400}, true}, // a text height away
        {{21, 0, 80, 1400}, false}, {{920, 0, 980, 1400}, true}, {{920, 0, 979, 1400}, false},
        {{0, 300, 60, 1000}, true}, // half as long as the side
        {{0, 300, 60, 999}, false}, {{200, 0, 700, 50}, true}, {{200, 0, 699, 50}, false},
        {{200, 1350, 700, 1400}, true}, {{0, 600, 900, 700}, false}, // only its end is at the side
        {{400, 0, 500, 1300}, false}, {{300, 500, 700, 900}, false}, {{0, 0, 300, 300}, true}, // a corner
    };
    for (const auto& c : cases) {
        Support::CShadowScene scene;
        EXPECT_EQ(isNoise(scene, *scene.AddInvertedZone(c.Zone)), c.IsNoise) << c.Zone.Left << ' ' << c.Zone.Top;
    }
}

// One row in five may be away from it.
TEST(NoiseInvertedZoneTester, FollowsTheSideOfThePage) {
    for (const bool isWide : {false, true}) {
        for (const bool isFar : {false, true}) {
            for (const int cut : {200, 201}) {
                Support::CShadowScene scene;
                const int side = isWide ? 1400 : 1000;
                const Kst::CRect wholeRect = isFar ? Kst::CRect(side - 80, 0, side, 1000) : Kst::CRect(0, 0, 80, 1000);
                const Kst::CRect cutRect = isFar ? Kst::CRect(side - 21, 0, side, cut) : Kst::CRect(0, 0, 21, cut);
                const Kst::CPtr<Image::IRegion> region = CreateRegion(wholeRect);
                region->SubtractRect(cutRect);
                if (isWide)
                    region->Transpose();
                CInvertedZone* const zone = scene.AddInvertedZone(CSRect(region->GetBoundingRect()));
                zone->SetOwnRegion(region.Ptr());
                EXPECT_EQ(isNoise(scene, *zone), cut == 200) << isWide << isFar;
            }
        }
    }
}

TEST(NoiseInvertedZoneTester, SparesZonesWithInvertedText) {
    const struct {
        int TextQuality;
        bool IsInverted;
        bool IsNoise;
    } cases[] = {{512, true, true}, {513, true, false}, {1024, false, true}};
    for (const auto& c : cases) {
        for (const bool isVertical : {false, true}) {
            Support::CShadowScene scene;
            const Kst::CPtr<CLineFragment> line =
                new CLineFragment(scene.AddWord(isVertical ? CSRect(10, 10, 30, 200) : CSRect(10, 10, 200, 30)));
            line->GetWordFragments()[0]->SetQuality(c.TextQuality);
            line->SetInverted(c.IsInverted);
            (isVertical ? scene.ContextObjects.VerticalLines : scene.ContextObjects.HorizontalLines)
                ->AddObject(line.Ptr());
            EXPECT_EQ(isNoise(scene, *scene.AddInvertedZone({0, 0, 1000, 100})), c.IsNoise) << c.TextQuality;
        }
    }
}
