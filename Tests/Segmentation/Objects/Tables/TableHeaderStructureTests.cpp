/*
 * Checks the header cells of a table, which are given as ranges of rows and columns, against the
 * split points between those rows and columns. Headers at the top and bottom are crossed by
 * vertical split points, a header at the left by horizontal ones. The tests count crossed levels,
 * search for cells by where they end, and turn models into names.
 */
#include "Objects/Tables/TableHeaderStructure.h"

#include <gtest/gtest.h>
#include <Support/Exceptions.h>

using namespace Folian;

namespace {

using CSplitPoints = Kst::CArray<Kst::CPtr<CSplitPoint>>;

CSplitPoints makeSplitPoints(bool isVertical, int count) {
    CSplitPoints splitPoints;
    for (int i = 1; i <= count; i++)
        splitPoints.Add(new CSplitPoint(isVertical, {i * 10, i * 10, i * 10 + 5, i * 10 + 5}, SPK_BlackSeparator));
    return splitPoints;
}

}

TEST(TableHeaderStructure, CountsTheLevelsWhereASplitPointIsCrossed) {
    const CSplitPoints vertSplitPoints = makeSplitPoints(true, 3);
    const CSplitPoints horzSplitPoints = makeSplitPoints(false, 3);
    const struct {
        TTableHeaderSide Side;
        CGridRange Range; // of the merged cell
        int Counts[3];
        bool IsFirstHidden;
    } cases[] = {
        {TCS_Top, {0, 0, 0, 2}, {1, 1, 0}, false},
        {TCS_Top, {0, 1, 0, 2}, {2, 2, 0}, true},
        {TCS_Left, {0, 2, 0, 0}, {1, 1, 0}, false},
        {TCS_Left, {0, 1, 0, 1}, {2, 0, 0}, true},
        {TCS_Bottom, {3, 3, 2, 3}, {0, 0, 1}, false},
    };
    // A range holds first row, last row, first column and last column, with the ends included.
    // Split point i lies between columns i and i + 1, or between such rows. For {0, 1, 0, 2},
    // columns 0 to 2 cross the points 0 and 1 on two levels. As the header has just two levels,
    // the first point is hidden entirely.
    for (const auto& c : cases) {
        const CSplitPoints& splitPoints = c.Side == TCS_Left ? horzSplitPoints : vertSplitPoints;
        const CSplitPoints& otherSplitPoints = c.Side == TCS_Left ? vertSplitPoints : horzSplitPoints;
        const CTableHeaderStructure header(THM_Explicit, c.Side, 2, {{{}, c.Range}}, splitPoints);
        for (int i = 0; i < 3; i++)
            EXPECT_EQ(header.GetCrossedLevelsCount(splitPoints[i].Ptr()), c.Counts[i]) << c.Side << ", " << i;
        EXPECT_EQ(header.IsSplitPointHidden(splitPoints[0].Ptr()), c.IsFirstHidden);
        // Split points are recognised by position and not by address, so a copy of the first is
        // found. The fourth, at 40, is unknown and gives -1.
        const CSplitPoints sameSplitPoints = makeSplitPoints(c.Side != TCS_Left, 4);
        EXPECT_EQ(header.GetCrossedLevelsCount(sameSplitPoints[0].Ptr()), c.Counts[0]);
        EXPECT_EQ(header.GetCrossedLevelsCount(sameSplitPoints[3].Ptr()), -1);
        EXPECT_TRUE(Support::IsInternalError([&] { header.GetCrossedLevelsCount(otherSplitPoints[0].Ptr()); }));
        EXPECT_TRUE(Support::IsInternalError([&] { header.GetCrossedLevelsCount(nullptr); }));
        EXPECT_TRUE(
            Support::IsInternalError([&] { CTableHeaderStructure(THM_Explicit, c.Side, 2, {}, otherSplitPoints); }));
    }
    EXPECT_TRUE(Support::IsInternalError([&] { CTableHeaderStructure(THM_Explicit, TCS_Top, 0, {}, {}); }));
}

TEST(TableHeaderStructure, FindsCellsByTheirEnds) {
    const CTableHeaderStructure top(THM_Explicit, TCS_Top, 2, {{{}, {0, 0, 0, 2}}, {{}, {1, 1, 0, 1}}}, {});
    EXPECT_TRUE(top.HasCellEndingAt({0, 0, 0, 0}, 2));
    // The cell of row 0 runs on to column 2. The one that ends in column 1 lies in row 1, so it is
    // found only when the range includes that row.
    EXPECT_FALSE(top.HasCellEndingAt({0, 0, 0, 0}, 1));
    EXPECT_TRUE(top.HasCellEndingAt({0, 1, 0, 0}, 1));
    const CTableHeaderStructure left(THM_Explicit, TCS_Left, 1, {{{}, {0, 3, 0, 0}}}, {});
    EXPECT_TRUE(left.HasCellEndingAt({0, 0, 0, 0}, 3));
    EXPECT_FALSE(left.HasCellEndingAt({0, 0, 1, 1}, 3));

    const CSplitPoints rows = makeSplitPoints(false, 2);
    EXPECT_EQ((CTableHeaderCell{{}, {0, 1, 0, 0}}.GetSplitPointBelow(rows)), rows[1].Ptr());
    // Two split points make the rows 0 to 2. Below the last row there is no split point, and row 3
    // does not exist.
    EXPECT_EQ((CTableHeaderCell{{}, {0, 2, 0, 0}}.GetSplitPointBelow(rows)), nullptr);
    EXPECT_TRUE(Support::IsInternalError([&] { CTableHeaderCell{{}, {0, 3, 0, 0}}.GetSplitPointBelow(rows); }));
}

TEST(TableHeaderStructure, NamesModels) {
    EXPECT_EQ(GetTableHeaderStructureModelNames(0b110), u"Explicit, Dendritic");
    EXPECT_EQ(GetTableHeaderStructureModelNames(0), u"");
    EXPECT_EQ(GetTableHeaderStructureModelName(THM_UnModeled), u"UnModeled");
    EXPECT_EQ(GetTableHeaderStructureModelName(THM_VexlorModel), u"VexlorModel");
}
