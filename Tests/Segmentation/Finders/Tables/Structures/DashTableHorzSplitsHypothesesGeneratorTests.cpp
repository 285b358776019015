#include "Finders/Tables/Structures/DashTableHorzSplitsHypothesesGenerator.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

CTableStructuresGeneratorsCommonParams makeParams(const Support::CPageMaker& maker) {
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = {100, 100, 700, 700};
    params.PageObjects = maker.Build();
    params.Lines = new CLineFragments;
    params.LineHeight = 24;
    return params;
}

CSplitPoints makeColumns(const std::vector<int>& positions) {
    CSplitPoints columns;
    for (const int position : positions)
        columns.Add(new CSplitPoint(true, {position - 1, 100, position + 1, 700}, SPK_WhiteGap));
    return columns;
}

// A cut of parts side by side, the last one up to the right edge.
Kst::CPtr<CSplitPoint> makeRow(int top, int height, const std::vector<std::pair<int, unsigned>>& parts) {
    Kst::CArray<CSplitPointPart> row;
    int left = 100;
    for (const auto& [right, kind] : parts) {
        row.Add({CSRect(left, top, right, top + height), kind});
        left = right;
    }
    return new CSplitPoint(false, row);
}

std::vector<int> getTops(const CSplitPoints& splitPoints) {
    std::vector<int> tops;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        tops.push_back(splitPoint->GetTop());
    return tops;
}

}

TEST(DashTable, HasDashesInTwoColumns) {
    Support::CPageMaker maker;
    for (int y = 150; y < 650; y += 100) {
        maker.AddHorzRule(110, y, 290);
        maker.AddHorzRule(310, y, 490);
    }
    maker.AddHorzRule(100, 690, 700);
    const CTableStructuresGeneratorsCommonParams params = makeParams(maker);
    EXPECT_TRUE(IsDashTable(makeColumns({100, 300, 500, 700}), params));
    EXPECT_FALSE(IsDashTable(makeColumns({100, 200, 300, 500, 700}), params)); // dashes in one column only
    EXPECT_TRUE(IsDashTable(makeColumns({100, 300}), params));
    EXPECT_FALSE(IsDashTable(makeColumns({300}), params));
    EXPECT_FALSE(IsDashTable(makeColumns({100, 300, 500, 700}), makeParams(Support::CPageMaker())));
}

TEST(DashTableHorzSplitsHypothesesGenerator, DoubtsDotsAndThinGaps) {
    const CTableStructuresGeneratorsCommonParams params = makeParams(Support::CPageMaker());
    const CDashTableHorzSplitsHypothesesGenerator generator(params);
    const CSplitPoints rows = {makeRow(200, 3, {{700, SPK_BlackSeparator}}), makeRow(300, 2, {{700, SPK_WhiteGap}}),
        makeRow(400, 7, {{700, SPK_WhiteGap}}), makeRow(500, 30, {{300, SPK_DottedSeparator}, {700, SPK_WhiteGap}}),
        makeRow(600, 6, {{300, SPK_DottedSeparator}})};
    CDashTableHorzSplitsHypothesesGenerator::CHypotheses hypotheses;
    generator.GenerateForDashedModel(rows, hypotheses);
    std::vector<std::vector<int>> tops;
    for (const CSplitPoints& hypothesis : hypotheses)
        tops.push_back(getTops(hypothesis));
    // Less than a point, less than a third of a line, and all that are more than dots.
    EXPECT_EQ(tops, (std::vector<std::vector<int>>{{200, 400, 500}, {200, 500}, {200, 300, 400, 500}}));
    EXPECT_EQ(hypotheses.Last()[3]->GetPartKinds(), static_cast<unsigned>(SPK_WhiteGap));

    // Without any dots there is nothing to doubt, and neither when most of the cuts are dots.
    hypotheses.DeleteAll();
    generator.GenerateForDashedModel({rows[0], rows[1]}, hypotheses);
    generator.GenerateForDashedModel({rows[4]}, hypotheses);
    EXPECT_TRUE(hypotheses.IsEmpty());
}

// A row of dots belongs to the rule beside it, when it sticks out by a point at most.
TEST(DashTableHorzSplitsHypothesesGenerator, KeepsDotsOfRules) {
    const CTableStructuresGeneratorsCommonParams params = makeParams(Support::CPageMaker());
    const auto makeRuleWithDots = [](int top, int overhang) {
        return Kst::CPtr<CSplitPoint>(new CSplitPoint(false,
            {{CSRect(200, top, 400, top + 3), SPK_BlackSeparator},
                {CSRect(200 - overhang, top, 400, top + 3), SPK_DottedSeparator},
                {CSRect(400, top, 700, top + 3), SPK_WhiteGap}}));
    };
    CDashTableHorzSplitsHypothesesGenerator::CHypotheses hypotheses;
    CDashTableHorzSplitsHypothesesGenerator(params).GenerateForDashedModel(
        {makeRuleWithDots(200, 4), makeRuleWithDots(300, 5)}, hypotheses);
    ASSERT_FALSE(hypotheses.IsEmpty());
    const CSplitPoints& rows = hypotheses.Last();
    EXPECT_NE(rows[0]->GetPartKinds() & SPK_DottedSeparator, 0u);
    EXPECT_EQ(rows[1]->GetPartKinds() & SPK_DottedSeparator, 0u);
}
