#include "Finders/Charts/Bars/BarChartTools.h"

#include <gtest/gtest.h>
#include <Support/Exceptions.h>
#include <WordFragment.h>

using namespace Folian;

TEST(BarChartTools, MakesAChartOfTheBarsOfAFinder) {
    const CBarsHypothesis hypothesis{{true, false, 100}, 9, {{10, 50, 20, 100}, {0, 40, 8, 100}}};
    const Kst::CPtr<CBarChart> chart = CreateBarChart({}, hypothesis);
    ASSERT_EQ(chart->GetBars().Size(), 2);
    EXPECT_EQ(chart->GetBars()[0], CSRect(0, 40, 8, 100));
    EXPECT_EQ(chart->GetRect(), CSRect(0, 40, 20, 100));
    EXPECT_EQ(chart->GetBarWidth(), 9);
    EXPECT_FALSE(chart->IsHorizontal());
    EXPECT_TRUE(Support::IsInternalError([] { CreateBarChart({}, {{true, false, 100}, 9, {}}); }));
}

// More than three quarters of the known bar must be covered, however wide the new one is.
TEST(BarChartTools, TellsBarsThatRepeatAKnownOne) {
    const Kst::CArray<CSRect> bars{{0, 0, 8, 50}};
    EXPECT_FALSE(HasOverlappingBar(true, {2, 0, 20, 50}, bars));
    EXPECT_TRUE(HasOverlappingBar(true, {1, 0, 20, 50}, bars));
    EXPECT_FALSE(HasOverlappingBar(true, {1, 50, 20, 90}, bars));
    Kst::CArray<CSRect> selected;
    SelectNonOverlappingBars(true, {{1, 0, 20, 50}, {30, 0, 40, 50}, {31, 0, 41, 50}}, bars, selected);
    EXPECT_EQ(selected.Size(), 2);
}

TEST(BarChartTools, WantsBarsOnOneLineAndOneLongBar) {
    const Kst::CArray<CSRect> bars{{0, 60, 8, 100}, {10, 80, 18, 103}};
    EXPECT_FALSE(AreBarsAlignedAndLong(bars, {true, false, 100}, 3, 40));
    EXPECT_TRUE(AreBarsAlignedAndLong(bars, {true, false, 100}, 4, 40));
    EXPECT_FALSE(AreBarsAlignedAndLong(bars, {true, false, 100}, 4, 41));
    EXPECT_FALSE(AreBarsAlignedAndLong(bars, {true, true, 60}, 4, 40)); // their tops
}

TEST(BarChartTools, KeepsWordsThatMayBeBars) {
    const struct {
        CSRect Word;
        int BaseLine;
        bool IsKept;
    } cases[] = {
        {{0, 10, 20, 99}, 99, true}, // reaches the line within a thirteenth of the width
        {{0, 10, 20, 99}, 100, false}, {{0, 10, 12, 99}, 99, false}, // too thin
        {{0, 10, 52, 99}, 99, true}, {{0, 10, 53, 99}, 99, false}, // more than four bars
        {{0, 60, 20, 99}, 99, true}, {{0, 61, 20, 99}, 99, false}, // too short
    };
    for (const auto& testCase : cases) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(testCase.Word);
        Kst::CArray<CWordFragment*> words{word.Ptr()};
        FilterBarLikeWords(13, testCase.BaseLine, true, words);
        EXPECT_EQ(!words.IsEmpty(), testCase.IsKept) << &testCase - cases;
    }
}

TEST(BarChartTools, FindsTheLastLevelOfAHistogram) {
    EXPECT_EQ(FindLastLevelCrossing({5, 5, 5, 1}, 5), 2);
    EXPECT_EQ(FindLastLevelCrossing({1, 3, 3, 3, 0}, 3), 3);
    EXPECT_EQ(FindLastLevelCrossing({0, 1, 3, 3, 3, 0}, 3), 2);
    EXPECT_EQ(FindLastLevelCrossing({7, 0, 0}, 5), -1);
}
