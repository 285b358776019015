#include "Finders/Shadows/PunchHoles.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

using namespace Folian;

TEST(PunchHoles, AreRoundAndFarApartInOneLine) {
    struct CCase {
        const char* Name;
        std::vector<Kst::CPoint> Places; // of 70 pixels, about six millimetres
        bool AreRound;
        bool Expected;
    };
    const CCase cases[] = {
        {"at the left", {{100, 300}, {100, 1245}}, true, true},
        {"at the top", {{300, 100}, {1245, 100}}, true, true},
        {"four", {{1490, 100}, {1490, 850}, {1490, 1600}, {1490, 2350}}, true, true},
        {"checkboxes", {{100, 300}, {100, 1245}}, false, false},
        {"a single one", {{100, 300}}, true, false},
        {"letters in a column", {{100, 300}, {100, 500}, {100, 1245}}, true, false},
        {"out of line", {{100, 300}, {130, 1245}}, true, false},
        {"far from the side", {{300, 300}, {300, 1245}}, true, false},
    };
    for (const CCase& test : cases) {
        Support::CPageMaker maker(1660, 2500);
        maker.AddColumn(500, 400, 1300, 30);
        for (const Kst::CPoint& place : test.Places) {
            const Kst::CRect rect(place.X, place.Y, place.X + 70, place.Y + 70);
            if (test.AreRound)
                Support::AddDisc(maker, rect);
            else
                maker.AddBlackRect(rect);
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const Kst::CArray<CSRect> holes = FindPunchHoles(*page, *CreateRegion(page->GetImageRect()));
        EXPECT_EQ(holes.Size(), test.Expected ? static_cast<int>(test.Places.size()) : 0) << test.Name;
    }
}
