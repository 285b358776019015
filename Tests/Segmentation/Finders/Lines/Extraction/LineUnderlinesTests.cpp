/*
 * Checks which rules on a page become fragments of a text line. The rules have to be drawn before
 * the maker is created, because its constructor builds the page; the lines are added by hand
 * afterwards. JoinUnderlines then gets all records at once, and a joined rule shows as one more
 * fragment of its line.
 */
#include "Finders/Lines/Extraction/LineUnderlines.h"
#include "LineRecordsMaker.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;
using Support::CLineRecordsMaker;

TEST(LineUnderlines, BecomeFragmentsOfTheirLine) {
    // Two lines with the kernels [100, 120) and [150, 170) from 100 to 300.
    const struct {
        const char* Name;
        // A rule 3 rows under the base line is joined, and so is one on the base line that begins
        // 5 pixels after the last word. Rules 22 rows below the base line at 120 or 15 rows below
        // the one at 170 are not. The table has the same horizontal rule as the first case, but a
        // vertical one crosses it.
        std::vector<Kst::CRect> Rules;
        int UpperCount, LowerCount; // of rules joined
    } cases[] = {
        {"under all words", {{100, 123, 300, 125}}, 1, 0},
        {"under each line", {{100, 123, 300, 125}, {100, 173, 300, 175}}, 1, 1},
        {"of a table", {{100, 123, 300, 125}, {200, 10, 202, 390}}, 0, 0},
        {"to be filled in", {{305, 119, 700, 121}}, 1, 0},
        {"between the lines", {{305, 142, 700, 144}}, 0, 0},
        {"far below", {{100, 185, 300, 187}}, 0, 0},
    };
    for (const auto& test : cases) {
        Support::CPageMaker page(800, 400);
        for (const Kst::CRect& rule : test.Rules)
            page.AddBlackRect(rule);
        CLineRecordsMaker maker(page);
        const CLineRecord& upper = maker.AddLine(100, 120, {{100, 100, 190, 120}, {200, 100, 300, 120}});
        const CLineRecord& lower = maker.AddLine(150, 170, {{100, 150, 190, 170}, {200, 150, 300, 170}});
        JoinUnderlines(maker.Context, maker.Records);
        EXPECT_EQ(upper.Fragments.Size(), 2 + test.UpperCount) << test.Name;
        EXPECT_EQ(lower.Fragments.Size(), 2 + test.LowerCount) << test.Name;
        if (test.UpperCount > 0) {
            // The rule comes after the words in the list, and its worst quality keeps it apart
            // from text.
            const CWordFragment& underline = *upper.Fragments.Last();
            EXPECT_EQ(underline.GetRect(), CSRect(test.Rules.front()));
            EXPECT_EQ(underline.GetQuality(), CQuality::WorstQuality);
            EXPECT_NE(underline.GetRasterInfo(), nullptr);
        }
    }
}

TEST(LineUnderlines, AreFoundAtTheEndOfTheWidestPages) {
    Support::CPageMaker page(32767, 200);
    page.AddHorzRule(32300, 119, 32590, 2);
    CLineRecordsMaker maker(page);
    // The line ends 47 pixels before 32767, the largest signed 16-bit number, so a wider reach to
    // the right must not wrap. The rule stands before the word and moves the left edge of the line
    // to 32300.
    const CLineRecord& record = maker.AddLine(100, 120, {{32600, 100, 32720, 120}});
    JoinUnderlines(maker.Context, maker.Records);
    ASSERT_EQ(record.Fragments.Size(), 2);
    EXPECT_EQ(record.GetRect().Left, 32300);
}

TEST(LineUnderlines, OfDotsAddEveryDot) {
    Support::CPageMaker page(400, 200);
    // Draws nine dots, at 305, 315 and so on to 385, so the last one ends at 388 like the
    // separator below. They have to give nine fragments, not one for the whole row.
    for (int x = 305; x < 390; x += 10)
        page.AddBlackRect({x, 117, x + 3, 120});
    Scrivo::CDescribedSeparator dots;
    dots.Rect = {305, 117, 388, 120};
    dots.IsDotted = true;
    page.Description.Separators.push_back(dots);
    CLineRecordsMaker maker(page);
    const CLineRecord& record = maker.AddLine(100, 120, {{100, 100, 300, 120}});
    JoinUnderlines(maker.Context, maker.Records);
    EXPECT_EQ(record.Fragments.Size(), 1 + 9);
}
