/*
 * Checks that an additional text block takes its median line height by length, and that its region
 * must fit its rectangle and is kept by a copy.
 */
#include "Objects/Text/AdditionalTextBlock.h"
#include "Segmentation/Objects/Text/TextBlockMaker.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <Region.h>
#include <RegionTools.h>

using namespace Folian;
using namespace Support;

TEST(AdditionalTextBlock, WeighsLineHeightsByLength) {
    const CSRect rect(0, 0, 300, 100);
    // The lengths 100, 100 and 300 belong to the heights 10, 20 and 30. Half of the total 500 is
    // reached only within the last, hence 30, where a plain median would give 20.
    EXPECT_EQ(MakeBlock(rect, {{0, 0, 100, 10}, {0, 20, 100, 40}, {0, 50, 300, 80}}).GetMedianLineHeight(), 30);
    EXPECT_EQ(MakeBlock(rect, {{0, 0, 300, 10}, {0, 20, 100, 40}, {0, 50, 100, 80}}).GetMedianLineHeight(), 10);
    EXPECT_EQ(MakeBlock(rect, {{0, 0, 10, 90}, {20, 0, 50, 50}}, true).GetMedianLineHeight(), 10);
    EXPECT_TRUE(IsInternalError([&] { MakeBlock(rect, {}).GetMedianLineHeight(); }));
}

TEST(AdditionalTextBlock, CopiesItsRegion) {
    CAdditionalTextBlock block(CSRect(0, 0, 30, 30), true, false, false, 1);
    EXPECT_EQ(block.GetRegion()->GetBoundingRect(), block.GetRect());
    // A region must have the block's rectangle as its bounds. One of 30 by 20 is refused until a
    // strip 10 wide extends it down to 30.
    EXPECT_TRUE(IsInternalError([&] { block.SetRegion(CreateRegion({0, 0, 30, 20}).Ptr()); }));
    const Kst::CPtr<Image::IRegion> region = CreateRegion({0, 0, 30, 20});
    region->UniteRect({0, 0, 10, 30});
    block.SetRegion(region.Ptr());
    const CAdditionalTextBlock copy(block);
    block.GetRegion()->UniteRect({0, 0, 30, 30});
    EXPECT_TRUE(copy.GetRegion()->Equals(*region));
    EXPECT_EQ(copy.GetOptionalAttribute(), 1);
}
