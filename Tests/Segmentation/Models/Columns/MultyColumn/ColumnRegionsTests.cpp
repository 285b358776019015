#include "Models/Columns/MultyColumn/ColumnRegions.h"

#include "TestArea.h"
#include <gtest/gtest.h>

using namespace Folian;

// What spans the columns takes the text beside it along when there is little of it.
TEST(ColumnRegions, LeaveOutWhatSpansThem) {
    Support::CPageMaker maker;
    Support::AddEvenColumns(maker, 2); // the first one from 100 to 780, ten words a line
    Support::CTestArea page(maker);
    ASSERT_TRUE(page.Area.Prepare());
    CEvenSlots slots;
    ASSERT_TRUE(CEvenSlotsBuilder(page.Area, 2).Build(slots));

    const int lineTop = 290;
    const int lineBottom = 340;
    const struct {
        CSRect Group;
        bool IsLeftKept;
        bool IsRightKept;
    } cases[] = {
        {{90, lineTop, 400, lineBottom}, false, true}, // nothing on the left
        {{250, lineTop, 400, lineBottom}, false, true}, // few words on the left
        {{500, lineTop, 650, lineBottom}, true, false}, // few words on the right
        {{250, lineTop, 650, lineBottom + 200}, true, true}, // some lines of text on both sides
    };
    for (const auto& test : cases) {
        CEvenSlots slotsWithGroup = slots;
        slotsWithGroup.Groups.Add({test.Group, {}});
        CRegions regions;
        CColumnRegionsCreator(page.Area, slotsWithGroup).Create(regions);
        ASSERT_EQ(regions.Size(), 2);
        const Image::IRegion& region = *regions[0];
        EXPECT_FALSE(region.IntersectsRect(test.Group)) << &test - cases;
        EXPECT_EQ(region.IntersectsRect({90, lineTop, test.Group.Left, lineBottom}), test.IsLeftKept) << &test - cases;
        EXPECT_EQ(region.IntersectsRect({test.Group.Right, lineTop, 790, lineBottom}), test.IsRightKept)
            << &test - cases;
        EXPECT_TRUE(region.ContainsRect({100, 100, 780, lineTop}));
        EXPECT_TRUE(regions[1]->IsRectangular());
    }
}
