/*
 * Checks helpers for finding the structure of tables: which words are confident enough, how far
 * apart the rows of a cell lie, which words fall into the strip beside an object, and where a set
 * of lines leaves white columns. The tests build words and line fragments from bare rectangles,
 * with no page behind them, and compare exact numbers.
 */
#include "Objects/Tables/TableTools.h"
#include <gtest/gtest.h>
#include <LineFragment.h>

using namespace Folian;

namespace {

Kst::CPtr<CWordFragment> makeWord(const CSRect& rect, int quality = 1024, int secondQuality = 0) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    word->SetSecondQuality(secondQuality);
    return word;
}

std::vector<std::pair<int, int>> toPairs(const Kst::CArray<CShortInterval>& intervals) {
    std::vector<std::pair<int, int>> pairs;
    for (const CShortInterval& interval : intervals)
        pairs.emplace_back(interval.Begin, interval.End);
    return pairs;
}

}

TEST(TableTools, ConfidentWords) {
    // A quality of 897 passes even at ten times the line height, though the strict check accepts a
    // second quality of 511 and refuses 512. At 600 the height decides: 34 passes against a line
    // height of 20 and 35 does not. At 511 even a low word fails, and so does 896 with a line
    // height of -1.
    const struct {
        int Quality, SecondQuality, Height, LineHeight;
        bool IsStrict, IsConfident;
    } cases[] = {{897, 900, 200, 20, false, true}, {897, 511, 200, 20, true, true}, {897, 512, 20, 20, true, false},
        {600, 0, 34, 20, false, true}, {600, 0, 35, 20, false, false}, {511, 0, 10, 20, false, false},
        {896, 0, 10, -1, false, false}};
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragment> word = makeWord({0, 0, 60, test.Height}, test.Quality, test.SecondQuality);
        EXPECT_EQ(IsConfidentTextWord(*word, test.IsStrict, test.LineHeight), test.IsConfident) << test.Height;
    }
}

TEST(TableTools, GapsBetweenTheRowsOfACell) {
    const auto getGap = [](const std::vector<CSRect>& rects, int lineHeight) {
        CTableCell cell({0, 0, 200, 200});
        // Holds a reference to the fragments until the gap has been measured.
        Kst::CArray<Kst::CPtr<CLineFragment>> lines;
        for (const CSRect& rect : rects) {
            lines.Add(new CLineFragment(makeWord(rect).Ptr()));
            cell.AddLine(lines.Last().Ptr());
        }
        return CalculateMaxInterlineGap(cell, lineHeight);
    };
    EXPECT_EQ(getGap({{0, 0, 90, 10}}, 10), -1);
    EXPECT_EQ(getGap({{0, 0, 90, 10}, {0, 15, 90, 25}}, 10), 5);
    // The second line overlaps the first, so together they reach down to 20. That leaves gaps of
    // 21 - 20 = 1 and 33 - 30 = 3; measured from the first line alone, the gap would be 11.
    EXPECT_EQ(getGap({{0, 0, 40, 10}, {50, 8, 90, 20}, {0, 21, 40, 30}, {0, 33, 90, 43}}, 10), 3);
    EXPECT_EQ(getGap({}, -1), -1);
}

TEST(TableTools, ObjectsInAStrip) {
    const Kst::CArray<Kst::CPtr<CWordFragment>> words = {
        makeWord({0, 0, 10, 10}), makeWord({30, 0, 40, 10}), makeWord({30, 30, 40, 40})};
    const CRectangularArea object({10, 10, 20, 20});
    EXPECT_EQ(CountObjectsInColumnStrip(object, words, 0), 0); // touching is not enough
    EXPECT_EQ(CountObjectsInColumnStrip(object, words, 1), 1);
    // A margin of 11 widens the strip to -1..31, which reaches the two words that begin at 30.
    EXPECT_EQ(CountObjectsInColumnStrip(object, words, 11), 3);
    EXPECT_EQ(CountObjectsInRowStrip(object, words, 1), 2);
    EXPECT_EQ(FindSingleObjectInColumnStrip(object, words, 1), words[0].Ptr());
    EXPECT_EQ(FindSingleObjectInColumnStrip(object, words, 0), nullptr);
    EXPECT_EQ(FindSingleObjectInRowStrip(object, words, 1), nullptr);
}

// The first row has a gap that the second one fills, the second row one of its own.
TEST(TableTools, WhiteColumns) {
    const Kst::CPtr<CLineFragment> first = new CLineFragment(makeWord({0, 0, 20, 10}).Ptr());
    first->AddWordFragment(makeWord({50, 0, 80, 10}).Ptr());
    const Kst::CPtr<CLineFragment> second = new CLineFragment(makeWord({0, 20, 40, 30}).Ptr());
    const Kst::CPtr<CLineFragment> third = new CLineFragment(makeWord({90, 20, 120, 30}).Ptr());
    const Kst::CArray<CLineFragment*> lines = {first.Ptr(), second.Ptr(), third.Ptr()};
    Kst::CArray<CShortInterval> gaps;
    CollectHorzWhiteIntervals(lines, false, gaps);
    // The second and third fragments share a row, so the white between them, 40 to 90, counts like
    // a gap inside one line.
    EXPECT_EQ(toPairs(gaps), (std::vector<std::pair<int, int>>{{20, 50}, {40, 90}}));
    gaps.DeleteAll();
    CollectHorzWhiteIntervals(lines, true, gaps);
    EXPECT_EQ(toPairs(gaps), (std::vector<std::pair<int, int>>{{20, 50}, {40, 90}, {80, 90}}));
}
