/*
 * Checks that an incut of a text column is on one side at most, and that its shape is its
 * rectangle until a region is set.
 */
#include "Objects/Text/TextColumnIncut.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;

TEST(TextColumnIncut, HasOneSide) {
    CTextColumnIncut incut;
    EXPECT_FALSE(incut.IsLeft() || incut.IsRight());
    incut.SetRight(true);
    // Clearing one side leaves the other alone, while setting one clears the other.
    incut.SetLeft(false);
    EXPECT_TRUE(incut.IsRight());
    incut.SetLeft(true);
    EXPECT_TRUE(incut.IsLeft());
    EXPECT_FALSE(incut.IsRight());
    incut.SetLeft(false);
    EXPECT_FALSE(incut.IsLeft());
}

TEST(TextColumnIncut, GivesItsShape) {
    CTextColumnIncut incut;
    incut.SetRect({10, 20, 30, 40});
    EXPECT_EQ(incut.GetRegion()->GetBoundingRect(), Kst::CRect(10, 20, 30, 40));
    const Kst::CPtr<Image::IRegion> region = CreateRegion({10, 20, 15, 40});
    incut.SetRegion(region.Ptr());
    // Pointers are compared: the copy shares the region.
    EXPECT_EQ(CTextColumnIncut(incut).GetRegion(), region);
}
