#include "Finders/Tables/Hypotheses/AlignedTexts.h"
#include "Support/PageMaker.h"
#include <algorithm>
#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr int LineHeight = 20;

using CWordLefts = std::vector<int>; // of words 50 wide

void addLine(int top, const CWordLefts& lefts, CLineFragments& lines) {
    const Kst::CPtr<CLineFragment> line = new CLineFragment;
    for (const int left : lefts) {
        const Kst::CPtr<CWordFragment> word = new CWordFragment(CSRect(left, top, left + 50, top + 20));
        word->SetQuality(CQuality::BestQuality);
        line->AddWordFragment(word.Ptr());
    }
    lines.AddObject(line.Ptr());
}

void cut(const CLineFragments& lines, const Kst::CArray<CSRect>& headings, bool withNarrowSpaces,
    Kst::CArray<CSRect>& texts) {
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    CutLinesIntoAlignedTexts(lines, *page->GetExtractedObjects(), LineHeight, headings, withNarrowSpaces, texts);
}

int countTexts(
    const CLineFragments& lines, const Kst::CArray<CSRect>& headings, int top, bool withNarrowSpaces = false) {
    Kst::CArray<CSRect> texts;
    cut(lines, headings, withNarrowSpaces, texts);
    return static_cast<int>(
        std::count_if(texts.begin(), texts.end(), [top](const CSRect& text) { return text.Top == top; }));
}

}

// The usual space is 10 wide.
TEST(AlignedTexts, CutsLinesWhereOtherTextsBegin) {
    const struct {
        const char* Description;
        CWordLefts Line;
        CWordLefts OtherLine;
        int OtherTop = 130;
        int TextsCount;
    } cases[] = {
        {.Description = "wide spaces", .Line = {100, 166}, .OtherLine = {100, 166}, .TextsCount = 2},
        {.Description = "usual spaces", .Line = {100, 165}, .OtherLine = {100, 165}, .TextsCount = 1},
        {.Description = "usual space above a wide one", .Line = {100, 160}, .OtherLine = {90, 160}, .TextsCount = 2},
        {.Description = "wide space above a line", .Line = {100, 166}, .OtherLine = {166}, .TextsCount = 2},
        {.Description = "usual space above a line", .Line = {100, 160}, .OtherLine = {160}, .TextsCount = 1},
        {.Description = "nearly below each other", .Line = {100, 170}, .OtherLine = {172}, .TextsCount = 2},
        {.Description = "at places of their own", .Line = {100, 170}, .OtherLine = {173}, .TextsCount = 1},
        {.Description = "near", .Line = {100, 160}, .OtherLine = {90, 160}, .OtherTop = 179, .TextsCount = 2},
        {.Description = "far away", .Line = {100, 160}, .OtherLine = {90, 160}, .OtherTop = 180, .TextsCount = 1},
    };
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(400, {100, 160, 220, 280, 340, 400, 460}, lines);
        addLine(100, test.Line, lines);
        addLine(test.OtherTop, test.OtherLine, lines);
        EXPECT_EQ(countTexts(lines, {}, 100), test.TextsCount) << test.Description;
    }
}

// White parts them from the names. A line between the rows may cross it where it stands close to one of them.
TEST(AlignedTexts, CutsLinesInHighRows) {
    const struct {
        int OtherTop;
        int CrossingTop; // 0: none
        int TextsCount;
    } cases[] = {{259, 0, 2}, {260, 0, 1}, {250, 150, 2}, {250, 151, 1}, {250, 199, 1}, {250, 200, 2}};
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(600, {100, 160, 220, 280, 340, 400, 460}, lines);
        addLine(100, {100, 166}, lines);
        addLine(test.OtherTop, {100, 166}, lines);
        if (test.CrossingTop != 0)
            addLine(test.CrossingTop, {90, 150, 210}, lines);
        EXPECT_EQ(countTexts(lines, {}, 100), test.TextsCount) << test.OtherTop << ' ' << test.CrossingTop;
    }
}

TEST(AlignedTexts, CutsLinesBehindNamesThatEndAtOnePlace) {
    for (const int begin : {90, 91, 109, 110}) {
        CLineFragments lines;
        addLine(400, {100, 160, 220, 280}, lines);
        addLine(100, {100, 160}, lines);
        addLine(130, {begin, 100, 160}, lines);
        EXPECT_EQ(countTexts(lines, {}, 100, true), begin == 90 ? 2 : 1) << begin;
        EXPECT_EQ(countTexts(lines, {}, 100, false), 1) << begin;
    }
}

// As the stars behind types: they stand at one place, too.
TEST(AlignedTexts, KeepsMarksThatEndNames) {
    const struct {
        int MarkWidth;
        int MarkHeight;
        bool HasTexts;
        int TextsCount;
    } cases[] = {{10, 15, true, 2}, {11, 15, true, 3}, {10, 16, true, 3}, {10, 15, false, 2}};
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(400, {100, 160, 220, 280}, lines);
        for (const int begin : {90, 40}) {
            addLine(100 + begin, {begin, 100}, lines);
            CLineFragment& line = *lines[lines.Size() - 1];
            line.AddWordFragment(Kst::CPtr<CWordFragment>(
                new CWordFragment(CSRect(160, 100 + begin, 160 + test.MarkWidth, 100 + begin + test.MarkHeight)))
                                     .Ptr());
            if (test.HasTexts)
                line.AddWordFragment(
                    Kst::CPtr<CWordFragment>(new CWordFragment(CSRect(180, 100 + begin, 250, 120 + begin))).Ptr());
        }
        EXPECT_EQ(countTexts(lines, {}, 190, true), test.TextsCount)
            << test.MarkWidth << " " << test.MarkHeight << " " << test.HasTexts;
    }
}

// Lines between those of other names are cut, too, but not ones that are further away.
TEST(AlignedTexts, CutsLinesBehindNamesOfOneWidth) {
    const struct {
        int OtherBegin;
        int LastTop;
        int TextsCount;
    } cases[] = {{90, 209, 2}, {91, 209, 1}, {90, 210, 1}};
    for (const auto& test : cases) {
        CLineFragments lines;
        addLine(400, {100, 160, 220, 280}, lines);
        addLine(100, {test.OtherBegin, 100, 160}, lines);
        for (const int top : {135, 170, test.LastTop})
            addLine(top, {100, 160}, lines);
        EXPECT_EQ(countTexts(lines, {}, test.LastTop, true), test.TextsCount) << test.OtherBegin << " " << test.LastTop;
    }
}

TEST(AlignedTexts, CutsASingleLineBelowAHeading) {
    for (const int headingBottom : {60, 59}) {
        CLineFragments lines;
        addLine(400, {100, 160, 220, 280}, lines);
        addLine(100, {100, 166}, lines);
        EXPECT_EQ(countTexts(lines, {CSRect(90, 30, 500, headingBottom)}, 100), headingBottom == 60 ? 2 : 1);
    }
}

TEST(AlignedTexts, LeavesBulletsOut) {
    for (const int quality : {511, 512}) {
        CLineFragments lines;
        const Kst::CPtr<CWordFragment> bullet = new CWordFragment(CSRect(100, 100, 110, 120));
        bullet->SetSecondQuality(quality);
        const Kst::CPtr<CLineFragment> line = new CLineFragment(bullet.Ptr());
        line->AddWordFragment(Kst::CPtr<CWordFragment>(new CWordFragment(CSRect(120, 100, 200, 120))).Ptr());
        lines.AddObject(line.Ptr());
        Kst::CArray<CSRect> texts;
        cut(lines, {}, false, texts);
        ASSERT_EQ(texts.Size(), 1);
        EXPECT_EQ(texts.First().Left, quality == 512 ? 120 : 100);
    }
}

TEST(AlignedTexts, KeepsABracketInALineOfItsOwn) {
    const struct {
        CSRect Mark;
        bool IsKept;
    } cases[] = {{{100, 100, 106, 118}, true}, {{100, 100, 106, 117}, false}, {{100, 100, 107, 118}, false}};
    for (const auto& test : cases) {
        const Kst::CPtr<CWordFragment> mark = new CWordFragment(test.Mark);
        mark->SetSecondQuality(512);
        CLineFragments lines;
        lines.AddObject(new CLineFragment(mark.Ptr()));
        EXPECT_EQ(countTexts(lines, {}, 100), test.IsKept) << test.Mark.Right << " " << test.Mark.Bottom;
    }
}

TEST(AlignedTexts, KeepsSignsWithTheTextBehindThem) {
    for (const bool isSign : {false, true}) {
        CLineFragments lines;
        for (const int top : {100, 130, 160}) {
            addLine(top, {100, 170, 230, 290}, lines);
            lines[lines.Size() - 1]->GetWordFragments().First()->SetInverted(isSign);
        }
        EXPECT_EQ(countTexts(lines, {}, 130), isSign ? 1 : 2);
    }
}
