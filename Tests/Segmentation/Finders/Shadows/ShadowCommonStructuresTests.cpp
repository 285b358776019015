#include "Finders/Shadows/ShadowCommonStructures.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

const CSRect PageRect(0, 0, 1000, 1400);

}

TEST(ShadowCommonStructures, BordersSweepARectangleAndJoinTheirIntervals) {
    const CShadowDocumentBorderHypothesis vertical(7, 3, PageRect, {{20, 30}, {10, 20}, {31, 40}}, true);
    EXPECT_EQ(vertical.Rect, CSRect(3, 0, 8, 1400));
    ASSERT_EQ(vertical.Intervals.Size(), 2);
    EXPECT_EQ(vertical.Intervals[0], CShortInterval(10, 30));
    EXPECT_EQ(vertical.Intervals[1], CShortInterval(31, 40));
    EXPECT_EQ(CShadowDocumentBorderHypothesis(7, 3, PageRect, {}, false).Rect, CSRect(0, 3, 1000, 8));
}

TEST(ShadowCommonStructures, BordersTellTheirSides) {
    const CShadowDocumentBorderHypothesis vertical(100, 200, PageRect, {}, true);
    EXPECT_EQ(vertical.GetSide(149, 700, PageRect), 1);
    EXPECT_EQ(vertical.GetSide(150, 700, PageRect), 0);
    EXPECT_EQ(vertical.GetSide(151, 700, PageRect), -1);
    const CShadowDocumentBorderHypothesis horizontal(100, 200, PageRect, {}, false);
    EXPECT_EQ(horizontal.GetSide(500, 149, PageRect), -1);
    EXPECT_EQ(horizontal.GetSide(500, 151, PageRect), 1);
}

TEST(ShadowCommonStructures, CacheKeepsTheShapesOfWords) {
    CWordRegionRectsCache cache;
    const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(0, 0, 30, 20));
    EXPECT_TRUE(Support::IsInternalError([&] { cache.GetRects(*word); }));
    const Kst::CArray<CSRect> rects{{0, 0, 30, 10}, {0, 10, 10, 20}};
    word->SetOwnRegion(CreateRegionFromRects(rects).Ptr());
    const Kst::CArray<CSRect>& found = cache.GetRects(*word);
    ASSERT_EQ(found.Size(), 2);
    EXPECT_EQ(found[1], rects[1]);
    EXPECT_EQ(&cache.GetRects(*word), &found);
}
