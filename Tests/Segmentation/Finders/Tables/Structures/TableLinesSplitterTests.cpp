#include "Finders/Tables/Structures/TableLinesSplitter.h"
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

// The left and right ends of the lines of a table of two columns, cut at 200. The line height is 20.
std::vector<std::pair<int, int>> split(const std::vector<std::vector<std::pair<int, int>>>& rows) {
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (int i = 0; i < static_cast<int>(rows.size()); i++)
        lines->AddObject(makeLine(rows[i], 10 + 40 * i).Ptr());
    const CSRect rect(0, 0, 400, 200);
    const CTableLinesSplitter splitter(rect, 20, {}, {new CSplitPoint(true, {190, 0, 210, 200}, SPK_WhiteGap)});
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
