#include "Finders/Charts/Bars/AxisTextRows.h"

#include <gtest/gtest.h>

using namespace Folian;

using CRows = Kst::CArray<CShortInterval>;

TEST(AxisTextRows, JoinsRowsOfOneHeightAndStep) {
    const struct {
        CRows Rows;
        CRows Groups; // the last one first
    } cases[] = {
        {{{0, 30}, {50, 80}, {100, 130}, {150, 180}}, {{0, 180}}},
        {{{0, 30}, {50, 100}}, {{50, 100}, {0, 30}}}, // heights differ
        {{{0, 30}, {50, 80}, {100, 130}, {230, 260}, {280, 310}}, {{230, 310}, {0, 130}}}, // a wide gap
        {{{0, 30}}, {{0, 30}}},
        {{}, {}},
    };
    for (const auto& testCase : cases) {
        CRows groups;
        GroupTextRows(testCase.Rows, 300, groups);
        ASSERT_EQ(groups.Size(), testCase.Groups.Size()) << &testCase - cases;
        for (int i = 0; i < groups.Size(); i++)
            EXPECT_EQ(groups[i], testCase.Groups[i]) << &testCase - cases;
    }
}
