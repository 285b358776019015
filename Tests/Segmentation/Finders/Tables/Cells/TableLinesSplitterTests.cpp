#include "Finders/Tables/Cells/TableLinesSplitter.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

Kst::CPtr<CLineFragment> makeLine(const std::vector<std::pair<int, int>>& words, int top) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    for (const auto& [left, right] : words)
        line->AddWordFragment(new CWordFragment({left, top, right, top + 20}));
    line->setBaseLinesByWordFragments();
    return line;
}

// The left and right ends of the lines of a table that is 400 wide. The line height is 20.
std::vector<std::pair<int, int>> split(const std::vector<std::vector<std::pair<int, int>>>& rows,
    const std::vector<int>& cuts = {200}, const CSplitPoints& rowCuts = {}) {
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (int i = 0; i < static_cast<int>(rows.size()); i++)
        lines->AddObject(makeLine(rows[i], 10 + 40 * i).Ptr());
    const CSRect rect(0, 0, 400, 200);
    CSplitPoints splitPoints;
    for (const int x : cuts)
        splitPoints.Add(new CSplitPoint(true, {x - 10, 0, x + 10, 200}, SPK_WhiteGap));
    const CTableLinesSplitter splitter(rect, 20, rowCuts, splitPoints);
    const Kst::CPtr<CLineFragments> result = splitter.Split(*lines);
    EXPECT_EQ(result == lines, result->Size() == lines->Size());
    std::vector<std::pair<int, int>> ends;
    for (const CLineFragment* line : *result)
        ends.emplace_back(line->GetLeft(), line->GetRight());
    return ends;
}

using CEnds = std::vector<std::pair<int, int>>;

}

TEST(TableLinesSplitter, CutsLinesBetweenWordsOfTwoColumns) {
    // A second row with a wide white gap confirms the cut.
    EXPECT_EQ(split({{{10, 180}, {220, 300}}, {{10, 100}}, {{220, 300}}}),
        CEnds({{220, 300}, {10, 180}, {10, 100}, {220, 300}}));
    // Everywhere the words stand closer than two lines are high.
    EXPECT_EQ(split({{{10, 190}, {210, 300}}, {{10, 190}}, {{210, 300}}}).size(), 4u);
}

TEST(TableLinesSplitter, LeavesLinesWithAWordOnTheCut) {
    EXPECT_EQ(split({{{10, 100}, {150, 250}}, {{220, 300}}}).size(), 2u);
    EXPECT_EQ(split({{{10, 100}, {220, 300}}}).size(), 1u); // nothing beside it speaks for two columns
}

// Nothing speaks for the second cut, but the first line was cut there with the first one.
TEST(TableLinesSplitter, KeepsCutsThatWereConfirmedOnce) {
    EXPECT_EQ(split({{{10, 180}, {220, 280}, {320, 390}}, {{220, 290}}, {{220, 290}, {310, 390}}}, {200, 300}),
        CEnds({{320, 390}, {220, 280}, {10, 180}, {220, 290}, {220, 390}}));
}
