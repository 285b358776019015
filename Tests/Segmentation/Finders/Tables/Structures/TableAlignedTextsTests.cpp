#include "Finders/Tables/Structures/TableAlignedTexts.h"
#include <gtest/gtest.h>
#include <vector>

using namespace Folian;

namespace {

constexpr int LineHeight = 40;
constexpr CSRect Table(100, 100, 900, 400);

void addLine(int top, const std::vector<CShortInterval>& words, CLineFragments& lines) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    for (const CShortInterval& interval : words) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(interval.Begin, top, interval.End, top + 30));
        word->SetQuality(CQuality::BestQuality);
        line->AddWordFragment(word.Ptr());
    }
    lines.AddObject(line.Ptr());
}

}

// A name and a text of three words in each row. The usual space is 10 wide.
TEST(TableAlignedTexts, BeginAtOnePlaceBehindNamesOfDifferentWidths) {
    const struct {
        int FirstNameEnd;
        int SecondNameEnd;
        int SecondTextBegin;
        bool HasOtherColumn;
        int CutsCount;
    } cases[] = {{280, 290, 300, false, 1}, {281, 290, 300, false, 0}, {280, 293, 300, false, 0},
        {280, 290, 305, false, 1}, {280, 290, 306, false, 0}, {287, 287, 300, false, 0}, {287, 287, 300, true, 2},
        {289, 289, 300, true, 1}};
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(120, {{120, test.FirstNameEnd}, {300, 400}, {410, 500}, {510, 590}}, lines);
        addLine(180, {{120, test.SecondNameEnd}, {test.SecondTextBegin, 430}, {440, 560}, {570, 640}}, lines);
        CSplitPoints splitPoints;
        if (test.HasOtherColumn) {
            splitPoints.Add(new CSplitPoint(true, {700, 100, 800, 400}, SPK_WhiteGap));
            splitPoints[0]->SetQuality(CQuality::BestQuality);
        }
        AddCutsBeforeAlignedTexts(Table, lines, LineHeight, splitPoints);
        EXPECT_EQ(splitPoints.Size(), test.CutsCount)
            << test.FirstNameEnd << " " << test.SecondNameEnd << " " << test.SecondTextBegin;
    }
}

TEST(TableAlignedTexts, MakeTheCutBeforeThemBetter) {
    CLineFragments lines;
    addLine(120, {{120, 200}, {300, 400}, {410, 500}, {510, 590}}, lines);
    addLine(180, {{120, 290}, {300, 430}, {440, 560}, {570, 640}}, lines);
    CSplitPoints splitPoints = {new CSplitPoint(true, {285, 100, 302, 400}, SPK_WhiteGap)};
    splitPoints[0]->SetQuality(100);
    AddCutsBeforeAlignedTexts(Table, lines, LineHeight, splitPoints);
    ASSERT_EQ(splitPoints.Size(), 1);
    EXPECT_GT(splitPoints[0]->GetQuality(), 700);
}

// The titles of sections run over the columns, but bullets have no texts, and other columns no titles.
TEST(TableAlignedTexts, BeginBelowTitlesOfSections) {
    const struct {
        int RowsCount;
        int TitlesCount;
        int NamesEnd;
        int TextsBegin;
        int TitleSpace;
        int CutsCount;
    } cases[] = {{3, 3, 285, 300, 10, 1}, {3, 4, 285, 300, 10, 0}, {2, 2, 285, 300, 10, 0}, {3, 1, 285, 299, 10, 0},
        {4, 4, 285, 300, 10, 1}, {3, 3, 159, 300, 10, 0}, {3, 3, 160, 300, 10, 1}, {3, 3, 285, 300, 19, 1},
        {3, 3, 285, 300, 20, 0}};
    for (const auto& test : cases) {
        CLineFragments lines;
        int top = 100;
        for (int i = 0; i < test.TitlesCount; i++, top += 40)
            addLine(top, {{120, 200}, {210, 330}, {340, 450 + 9 * i}, {450 + 9 * i + test.TitleSpace, 600}}, lines);
        for (int i = 0; i < test.RowsCount; i++, top += 40)
            addLine(top, {{120, test.NamesEnd}, {test.TextsBegin, 350 + 9 * i}, {360 + 9 * i, 500}, {510, 590}}, lines);
        CSplitPoints splitPoints;
        AddCutsBeforeAlignedTexts({100, 100, 900, 500}, lines, LineHeight, splitPoints);
        EXPECT_EQ(splitPoints.Size(), test.CutsCount) << test.RowsCount << " " << test.TitlesCount << " "
                                                      << test.NamesEnd << " " << test.TextsBegin << test.TitleSpace;
    }
}

TEST(TableAlignedTexts, MayBeginBehindTheirColumnTitle) {
    CLineFragments lines;
    addLine(100, {{120, 270}, {290, 400}}, lines);
    addLine(140, {{120, 200}, {210, 330}, {340, 450}, {460, 600}}, lines);
    for (int i = 0; i < 3; i++)
        addLine(180 + 40 * i, {{120, 200}, {300, 350 + 9 * i}, {360 + 9 * i, 500}, {510, 590}}, lines);
    CSplitPoints splitPoints;
    AddCutsBeforeAlignedTexts(Table, lines, LineHeight, splitPoints);
    ASSERT_EQ(splitPoints.Size(), 1);
    EXPECT_EQ(splitPoints[0]->GetRect(), CSRect(270, 100, 290, 400));
}

// It stands far from its name, and behind those that have none.
TEST(TableAlignedTexts, MayBeOnlyOne) {
    const struct {
        int TextBegin;
        int LongestEnd;
        int NamesCount;
        int CutsCount;
    } cases[] = {{320, 300, 3, 1}, {320, 310, 3, 0}, {279, 240, 3, 0}, {280, 240, 3, 1}, {320, 300, 2, 0}};
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(110, {{120, 200}, {test.TextBegin, 420}, {430, 520}}, lines);
        for (int i = 1; i < test.NamesCount; i++)
            addLine(110 + 60 * i, {{120, test.LongestEnd - 50 * (i - 1)}}, lines);
        CSplitPoints splitPoints;
        AddCutsBeforeAlignedTexts(Table, lines, LineHeight, splitPoints);
        EXPECT_EQ(splitPoints.Size(), test.CutsCount) << test.TextBegin << " " << test.LongestEnd;
    }
}

// A title of each column, and a row whose first text has a space between 400 and 440.
TEST(TableAlignedTexts, HaveSpacesThatAreNoCuts) {
    const struct {
        const char* Description;
        bool IsRemoved = false;
        int FirstTitleEnd = 359;
        int SecondTitleBegin = 600;
        int CutEnd = 440;
        bool HasSecondRow = false;
    } cases[] = {
        {.Description = "space", .IsRemoved = true},
        {.Description = "title that ends there", .FirstTitleEnd = 360},
        {.Description = "next title near by", .SecondTitleBegin = 518},
        {.Description = "wide gap", .CutEnd = 441},
        {.Description = "gap of two rows", .HasSecondRow = true},
    };
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(120, {{120, test.FirstTitleEnd}, {test.SecondTitleBegin, 700}}, lines);
        addLine(180, {{120, 400}, {test.CutEnd, 500}, {600, 800}}, lines);
        if (test.HasSecondRow)
            addLine(240, {{120, 400}, {440, 500}, {600, 800}}, lines);
        CSplitPoints splitPoints = {new CSplitPoint(true, {400, 100, test.CutEnd, 400}, SPK_WhiteGap),
            new CSplitPoint(true, {500, 100, 600, 400}, SPK_WhiteGap)};
        RemoveCutsInsideTexts(Table, lines, LineHeight, splitPoints);
        EXPECT_EQ(splitPoints.Size(), test.IsRemoved ? 1 : 2) << test.Description;
    }
}
