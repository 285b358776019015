/*
 * Checks that poor lines do not sway the typical height while a good one is there, and what comes
 * out for no lines.
 */
#include "Finders/TextColumns/TypicalKernelHeight.h"
#include "Segmentation/Objects/Text/LineMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

TEST(TypicalKernelHeight, GoodLinesCountMore) {
    const Support::CLineMaker maker;
    CLineObjects lines;
    // Without lines the result is a twelfth of the second argument: 96 / 12 = 8 and 300 / 12 = 25.
    EXPECT_EQ(CalculateTypicalKernelHeight(lines, 96), 8);
    EXPECT_EQ(CalculateTypicalKernelHeight(lines, 300), 25);
    lines.Add(maker.MakeLine({0, 0, 100, 10}));
    for (const int top : {20, 50, 80, 110}) {
        lines.Add(maker.MakeLine({0, top, 100, top + 20}));
        lines.Last()->SetExternalQuality(0);
        EXPECT_EQ(CalculateTypicalKernelHeight(lines, 300), 10);
    }
    lines.Add(maker.MakeLine({0, 140, 100, 160}));
    EXPECT_EQ(CalculateTypicalKernelHeight(lines, 300), 20);
}
