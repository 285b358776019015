/*
 * Checks how rules that follow each other become one line, which lines cross, and how lines are
 * dropped or grouped by their crossings. CRuledArea owns the rules, adds them to the set and then
 * has the crossings found, so a test starts with a finished set. Lines are addressed by index,
 * horizontal ones from top to bottom and vertical ones from left to right in these tests.
 */
#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

using namespace Folian;

namespace {

constexpr int Along = 10;
constexpr int Across = 3;

class CRuledArea {
public:
    CSeparatorsConglomeratesSet Set;

    // Long rules are horizontal, high ones vertical.
    explicit CRuledArea(const std::vector<CSRect>& rects) {
        for (const CSRect& rect : rects) {
            rules.Add(new CBlackSeparator(rect, rect.Height() > rect.Width()));
            // The set gets a plain pointer. It stays good when the array grows, because the array
            // holds references and the separators themselves do not move.
            Set.AddBlackSeparator(rules.Last().Ptr(), Along, Across);
        }
        // Must come after the last rule, since a later rule can still lengthen a line or join two
        // of them.
        Set.FindCrossings();
    }

private:
    Kst::CArray<Kst::CPtr<CBlackSeparator>> rules;
};

// Three rows and two columns with their rules.
const std::vector<CSRect> Grid{{100, 100, 500, 102}, {100, 200, 500, 202}, {100, 300, 500, 302}, {100, 400, 500, 402},
    {100, 100, 102, 402}, {300, 100, 302, 402}, {498, 100, 500, 402}};

}

TEST(SeparatorsConglomeratesSet, JoinsRulesThatFollowEachOther) {
    // Both tolerances are exclusive. Along the line, a gap of 209 - 200 = 9 joins and 10 does not.
    // Across it, the distance is taken between the edges: 104 - 102 = 2 joins and 105 - 102 = 3
    // does not.
    const struct {
        const char* name;
        CSRect next;
        int count;
    } cases[] = {
        {"small gap", {209, 100, 300, 102}, 1},
        {"gap as wide as the tolerance", {210, 100, 300, 102}, 2},
        {"small offset", {205, 104, 300, 106}, 1},
        {"offset as wide as the tolerance", {205, 105, 300, 107}, 2},
    };
    for (const auto& test : cases) {
        const CRuledArea area({{100, 100, 200, 102}, test.next});
        EXPECT_EQ(area.Set.GetHorizontalCount(), test.count) << test.name;
    }
    // The last piece is reached only by way of the others.
    const CRuledArea area({{100, 100, 200, 102}, {305, 100, 400, 102}, {205, 100, 300, 102}});
    // The first two pieces are 105 pixels apart when they are added. The third leaves 5 pixels on
    // either side and merges them into one line.
    ASSERT_EQ(area.Set.GetHorizontalCount(), 1);
    EXPECT_EQ(area.Set.GetHorizontal(0).GetRect(), CSRect(100, 100, 400, 102));
    EXPECT_EQ(area.Set.GetHorizontal(0).GetSeparators().Size(), 3);
}

TEST(SeparatorsConglomeratesSet, FindsLinesThatCrossBothOfTwo) {
    // The line at x = 318 is the interesting one. The top rule ends at 309 and the line starts at
    // 111, below that rule's lower edge at 102, so both gaps are 9 and they still cross. The line
    // ends at 290, 10 pixels above the rule at 300, which is too far.
    CRuledArea area({{100, 300, 500, 302}, {100, 100, 309, 102}, {200, 200, 500, 202}, {498, 90, 500, 310},
        {100, 90, 102, 310}, {318, 111, 320, 290}});
    const CSeparatorsConglomeratesSet& set = area.Set;
    EXPECT_EQ(set.GetRect(), CSRect(100, 90, 500, 310));
    ASSERT_EQ(set.GetVerticalCount(), 3);
    EXPECT_EQ(set.GetVertical(1).GetRect().Left, 318);
    // The uppermost line ends before the middle one and above it, both by less than the tolerance.
    ASSERT_EQ(set.GetVerticalCrossings(1).Size(), 2);
    EXPECT_EQ(set.GetVerticalCrossings(1)[0], &set.GetHorizontal(0));
    EXPECT_EQ(set.GetVerticalCrossings(1)[1], &set.GetHorizontal(1));
    Kst::CDynamicBitSet lines;
    // Only the lowest rule reaches both outer verticals: the uppermost stops at 309 and the middle
    // one starts at 200.
    set.GetHorizontalsCrossingBoth(0, 2, lines);
    EXPECT_TRUE(lines.Count() == 1 && lines.Has(2));
    set.GetVerticalsCrossingBoth(0, 1, lines);
    EXPECT_TRUE(lines.Count() == 1 && lines.Has(1));
}

TEST(SeparatorsConglomeratesSet, KnowsTheCrossingsOfManyLines) {
    constexpr int LinesCount = 30;
    // A fixed seed gives the same rules in each run.
    std::mt19937 random(1);
    std::vector<CSRect> rules;
    for (int i = 1; i <= LinesCount; i++) {
        const int begin = 50 + static_cast<int>(random() % 2000);
        const int end = begin + 200 + static_cast<int>(random() % 1000);
        // Neighbouring lines are 100 pixels apart, far beyond the tolerance across, so none are
        // joined and the counts stay at LinesCount.
        rules.push_back({begin, 100 * i, end, 100 * i + 2});
        rules.push_back({100 * i, begin, 100 * i + 2, end});
    }
    const CRuledArea area(rules);
    const CSeparatorsConglomeratesSet& set = area.Set;
    ASSERT_EQ(set.GetHorizontalCount(), LinesCount);
    ASSERT_EQ(set.GetVerticalCount(), LinesCount);
    std::vector<std::vector<const CSeparatorsConglomerate*>> horizontalCrossings(LinesCount);
    std::vector<std::vector<const CSeparatorsConglomerate*>> verticalCrossings(LinesCount);
    for (int i = 0; i < LinesCount; i++) {
        CSRect horizontal = set.GetHorizontal(i).GetRect();
        // Repeats the crossing rule by brute force: both lines grow by the tolerance along their
        // own direction and then have to overlap. A gap of 9 still overlaps, one of 10 only
        // touches and does not count.
        horizontal.InflateRect(Along, 0);
        for (int j = 0; j < LinesCount; j++) {
            CSRect vertical = set.GetVertical(j).GetRect();
            vertical.InflateRect(0, Along);
            if (!horizontal.Intersects(vertical))
                continue;
            // Filled by rising index, so the comparison below checks the order of the crossings as
            // well.
            horizontalCrossings[i].push_back(&set.GetVertical(j));
            verticalCrossings[j].push_back(&set.GetHorizontal(i));
        }
    }
    const auto areEqual = [](const auto& found, const auto& expected) {
        return std::equal(found.begin(), found.end(), expected.begin(), expected.end());
    };
    for (int i = 0; i < LinesCount; i++) {
        EXPECT_TRUE(areEqual(set.GetHorizontalCrossings(i), horizontalCrossings[i])) << i;
        EXPECT_TRUE(areEqual(set.GetVerticalCrossings(i), verticalCrossings[i])) << i;
    }
}

TEST(SeparatorsConglomeratesSet, WeaklyCrossedLinesGoWithThoseThatOnlyTheyCross) {
    std::vector<CSRect> rules = Grid;
    rules.push_back({600, 80, 900, 82}); // crosses the next two, which cross nothing else
    rules.push_back({700, 50, 702, 150});
    rules.push_back({800, 50, 802, 150});
    rules.push_back({100, 700, 500, 702});
    CRuledArea area(rules);
    // The verticals at 700 and 800 have one crossing each and go. The rule at 80 had two, but both
    // were with them, so it goes too, as does the lone rule at 700. Grid stays, with three or four
    // crossings per line.
    area.Set.RemoveWeaklyCrossed(2);
    EXPECT_EQ(area.Set.GetHorizontalCount(), 4);
    EXPECT_EQ(area.Set.GetVerticalCount(), 3);
    // The rows of Grid cross only three columns and fall below 4. That leaves the columns, which
    // had four crossings, with none.
    area.Set.RemoveWeaklyCrossed(4);
    EXPECT_EQ(area.Set.GetHorizontalCount() + area.Set.GetVerticalCount(), 0);
}

TEST(SeparatorsConglomeratesSet, GroupsHoldConnectedLines) {
    std::vector<CSRect> rules{{100, 700, 500, 702}, {100, 700, 102, 900}, {900, 50, 902, 150}};
    rules.insert(rules.end(), Grid.begin(), Grid.end());
    CRuledArea area(rules);
    Kst::CPointerArray<CSeparatorsConglomeratesSet> groups;
    area.Set.BuildConnectedGroups(groups);
    // The lines move into the groups, so the original set is left empty.
    EXPECT_EQ(area.Set.GetHorizontalCount() + area.Set.GetVerticalCount(), 0);
    ASSERT_EQ(groups.Size(), 3);
    // Grid comes first although its rules were added last. The single vertical rule comes last
    // although it starts highest on the page.
    EXPECT_EQ(groups[0]->GetRect(), CSRect(100, 100, 500, 402));
    // Crossings are still known inside a group: the middle column crosses four rows.
    EXPECT_EQ(groups[0]->GetVerticalCrossings(1).Size(), 4);
    EXPECT_EQ(groups[1]->GetRect(), CSRect(100, 700, 500, 900));
    EXPECT_EQ(groups[2]->GetRect(), CSRect(900, 50, 902, 150));
}
