#include "Models/Columns/MultyColumn/OuterParts.h"

#include "TestArea.h"
#include <gtest/gtest.h>

using namespace Folian;

TEST(OuterParts, GrowUpToTheirObstacles) {
    Support::CTestArea page{Support::CPageMaker()};
    page.Area.TextRect = {100, 100, 1500, 1100}; // 3/2 points around it are 6 pixels
    const CSRect part(400, 200, 800, 300);
    const struct {
        Kst::CArray<CSRect> Incuts;
        Kst::CArray<CSRect> Obstacles;
        CSRect Grown;
    } cases[] = {
        {{}, {}, {94, 94, 1506, 1106}}, {{}, {{100, 350, 1500, 1000}}, {94, 94, 1506, 350}}, // below it
        {{}, {{100, 350, 1500, 1000}, {900, 250, 1000, 260}}, {94, 94, 900, 350}},
        {{}, {{100, 350, 1500, 1000}, {900, 310, 1000, 320}}, part}, // neither below nor beside it, but in the way
        {{{900, 250, 1000, 260}}, {}, {94, 94, 1506, 1106}}, // it takes the incut up
        {{{900, 250, 1600, 260}}, {}, {94, 94, 900, 1106}}, // which sticks out
    };
    for (const auto& test : cases)
        EXPECT_EQ(GrowPartRect(page.Area, part, test.Incuts, test.Obstacles), test.Grown) << &test - cases;
}

TEST(OuterParts, AreLowBesideTheColumnsButForLargeLines) {
    Support::CPageMaker maker;
    maker.TextSize = 60;
    const CSRect headline(maker.AddLine(100, 200, u"A headline"));
    maker.TextSize = 20;
    maker.AddColumn(100, 400, 1500, 10);
    Support::CTestArea page(maker);
    ASSERT_TRUE(page.Area.Prepare());
    const CSRect part(90, headline.Top - 10, 1510, headline.Bottom + 10);
    EXPECT_TRUE(IsPartLowEnough(page.Area, part, 2 * part.Height()));
    EXPECT_TRUE(IsPartLowEnough(page.Area, part, part.Height())); // without the line hardly anything is left
    EXPECT_FALSE(IsPartLowEnough(page.Area, {90, 390, 1510, 900}, 500)); // small lines
}
