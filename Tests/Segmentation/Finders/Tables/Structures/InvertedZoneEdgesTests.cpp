#include "Finders/Tables/Structures/InvertedZoneEdges.h"
#include <gtest/gtest.h>
#include <PageAreas.h>
#include <RegionTools.h>

using namespace Folian;

TEST(InvertedZoneEdges, AreThoseOfMostOfTheZone) {
    CInvertedZone zone(CSRect(0, 0, 600, 70));
    EXPECT_EQ(GetInvertedZoneEdges(zone, false), CShortInterval(0, 70));

    const auto setRects = [&zone](const Kst::CArray<CSRect>& rects) {
        zone.SetOwnRegion(CreateRegionFromRects(rects).Ptr());
    };
    setRects({{0, 0, 600, 40}, {0, 40, 100, 70}}); // a dark row with a tab below it
    EXPECT_EQ(GetInvertedZoneEdges(zone, false), CShortInterval(0, 40));
    EXPECT_EQ(GetInvertedZoneEdges(zone, true), CShortInterval(0, 600));
    setRects({{0, 0, 600, 40}, {0, 40, 320, 70}});
    EXPECT_EQ(GetInvertedZoneEdges(zone, false), CShortInterval(0, 70));
}

TEST(InvertedZoneEdges, SignsInALineHaveNone) {
    constexpr int LineHeight = 30;
    EXPECT_TRUE(IsSignInLine(CInvertedZone(CSRect(400, 150, 640, 210)), LineHeight));
    EXPECT_FALSE(IsSignInLine(CInvertedZone(CSRect(400, 150, 641, 210)), LineHeight));
    EXPECT_FALSE(IsSignInLine(CInvertedZone(CSRect(400, 150, 640, 211)), LineHeight));
}
