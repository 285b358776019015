/*
 * Checks which marks on a page count as signs of a shadow. Every case starts from the same column
 * of text, adds its own marks and asks `HasShadowSigns` about the whole page. The cases come in
 * near pairs, so that each shows which single property makes the difference.
 */
#include "Finders/Shadows/ShadowSigns.h"
#include "Segmentation/Finders/Shadows/ShadowSceneMaker.h"
#include <functional>
#include <gtest/gtest.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>

using namespace Folian;

TEST(ShadowSigns, AreInkAtTheEdgeAndHoles) {
    const struct {
        const char* Name;
        std::function<void(Support::CPageMaker&)> Add;
        bool Expected;
    } cases[] = {
        {"nothing", [](Support::CPageMaker&) {}, false},
        {"a dark border",
            [](Support::CPageMaker& page) {
                // Reaches the right edge, at x 1600, over the full height. The thin rule of the
                // next case is as long but stands clear of that edge, and is no sign.
                page.AddBlackRect({1580, 0, 1600, 1200});
            },
            true},
        {"a rule from edge to edge", [](Support::CPageMaker& page) { page.AddVertRule(1550, 0, 1200, 4); }, false},
        {"cut text", [](Support::CPageMaker& page) { page.AddColumn(1450, 200, 1600, 14); }, true},
        {"two holes", // six millimetres wide
            [](Support::CPageMaker& page) {
                Support::AddDisc(page, {100, 200, 170, 270});
                Support::AddDisc(page, {100, 1000, 170, 1070});
            },
            true},
        {"one spot",
            [](Support::CPageMaker& page) {
                // Same size and distance from the edge as the holes above, but without a second
                // one in line with it.
                Support::AddDisc(page, {100, 300, 170, 370});
            },
            false},
        {"two spots far inside",
            [](Support::CPageMaker& page) {
                // A pair like the two holes, only 200 pixels further from the edge: the distance
                // alone decides.
                Support::AddDisc(page, {300, 200, 370, 270});
                Support::AddDisc(page, {300, 1000, 370, 1070});
            },
            false},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.AddColumn(400, 200, 1300, 14);
        test.Add(maker);
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        EXPECT_EQ(HasShadowSigns(*page, *CreateRegion(page->GetImageRect())), test.Expected) << test.Name;
    }
}
