#include "Finders/Tables/Structures/TableColumnCuts.h"

#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr int LineHeight = 40;

void addLine(CLineFragments& lines, const CSRect& rect, bool isInverted) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetInverted(isInverted);
    const Kst::CPtr<CLineFragment> line = new CLineFragment(word.Ptr());
    line->SetInverted(isInverted);
    lines.AddObject(line.Ptr());
}

}

// A narrow cut stays beside a wide one, when a column of signs begins behind it.
TEST(TableColumnCuts, KeepNarrowOnesBeforeSigns) {
    const struct {
        const char* What;
        int SignsCount;
        bool AreNamesInverted;
        bool HasPlainText; // below the signs
        int CutsCount;
    } cases[] = {{"signs", 3, false, false, 2}, {"few signs", 2, false, false, 1}, {"dark ground", 3, true, false, 1},
        {"signs in text", 3, false, true, 1}, {"text", 0, false, true, 1}};
    for (const auto& test : cases) {
        CLineFragments lines;
        for (int row = 0; row < 4; row++) {
            addLine(lines, {0, 50 * row, 100, 50 * row + 40}, false);
            addLine(lines, {500, 50 * row, 600, 50 * row + 40}, test.AreNamesInverted);
            if (row < test.SignsCount)
                addLine(lines, {630, 50 * row + 5, 700, 50 * row + 30}, true);
            else if (test.HasPlainText)
                addLine(lines, {630, 50 * row, 700, 50 * row + 40}, false);
        }
        CSplitPoints cuts;
        cuts.Add(new CSplitPoint(true, {100, 0, 500, 190}, SPK_WhiteGap));
        cuts.Add(new CSplitPoint(true, {600, 0, 630, 190}, SPK_WhiteGap));
        for (const Kst::CPtr<CSplitPoint>& cut : cuts)
            cut->SetQuality(CQuality::BestQuality);
        const CSplitPoints strong = SelectStrongColumnCuts(cuts, {0, 0, 700, 190}, lines, LineHeight, true);
        // None, as all are strong.
        EXPECT_EQ(strong.IsEmpty() ? 2 : strong.Size(), test.CutsCount) << test.What;
    }
}

// A narrow cut stays beside a wide one, when words begin at one place behind texts of different lengths.
TEST(TableColumnCuts, KeepNarrowOnesBeforeAlignedWords) {
    const struct {
        const char* What;
        int WordsCount;
        int ShortEnd; // of every second text before the words
        int LastBegin; // of the last word
        int CrossingEnd; // of the text in the row below
        int CutsCount;
    } cases[] = {{"column", 4, 580, 630, 600, 2}, {"few words", 3, 580, 630, 600, 1},
        {"texts of one length", 4, 581, 630, 600, 1}, {"words at two places", 4, 580, 635, 600, 1},
        {"text across", 4, 580, 630, 640, 1}, {"far texts", 4, 509, 630, 600, 1}};
    for (const auto& test : cases) {
        CLineFragments lines;
        for (int row = 0; row < 5; row++) {
            addLine(lines, {0, 50 * row, 100, 50 * row + 40}, false);
            const int end = row == 4 ? test.CrossingEnd : row % 2 == 0 ? 600 : test.ShortEnd;
            addLine(lines, {500, 50 * row, end, 50 * row + 40}, false);
            if (row < test.WordsCount)
                addLine(
                    lines, {row == test.WordsCount - 1 ? test.LastBegin : 630, 50 * row, 700, 50 * row + 40}, false);
        }
        CSplitPoints cuts;
        cuts.Add(new CSplitPoint(true, {100, 0, 500, 240}, SPK_WhiteGap));
        cuts.Add(new CSplitPoint(true, {600, 0, 630, 240}, SPK_WhiteGap));
        for (const Kst::CPtr<CSplitPoint>& cut : cuts)
            cut->SetQuality(CQuality::BestQuality);
        const CSplitPoints strong = SelectStrongColumnCuts(cuts, {0, 0, 700, 240}, lines, LineHeight, true);
        // None, as all are strong.
        EXPECT_EQ(strong.IsEmpty() ? 2 : strong.Size(), test.CutsCount) << test.What;
    }
}
