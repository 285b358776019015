#include "Finders/Tables/Hypotheses/TableHypothesesByWhiteRectsFinder.h"
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr int LineHeight = 30;
constexpr CSRect Area(0, 0, 1600, 1200);

struct CCells {
    int Columns = 5;
    int Rows = 3;
    int Gap = 100;
    int Width = 100;
    int Height = 20;
    int Step = 60;
    int Shift = 0; // of each row to the right of the one above
    int LastWidth = 100; // in the last row
    int LastColumnDrop = 0; // the last column begins so much lower
    int Quality = 1024;
};

void addLine(CLineFragments& lines, const CSRect& rect, int quality = 1024) {
    const Kst::CPtr<CWordFragment> word = new CWordFragment(rect);
    word->SetQuality(quality);
    lines.AddObject(new CLineFragment(word.Ptr()));
}

Kst::CPtr<CLineFragments> makeLines(const CCells& cells) {
    const Kst::CPtr<CLineFragments> lines = new CLineFragments;
    for (int row = 0; row < cells.Rows; row++) {
        const int width = row == cells.Rows - 1 && cells.LastWidth != 100 ? cells.LastWidth : cells.Width;
        for (int column = 0; column < cells.Columns; column++) {
            const int left = 100 + column * (cells.Width + cells.Gap) + row * cells.Shift;
            const int top = 100 + row * cells.Step + (column == cells.Columns - 1 ? cells.LastColumnDrop : 0);
            addLine(*lines, CSRect(left, top, left + width, top + cells.Height), cells.Quality);
        }
    }
    return lines;
}

Kst::CArray<CTableSplitLine> find(
    const CLineFragments& lines, int lineHeight = LineHeight, bool isDigital = false, const CSRect& area = Area) {
    Support::CPageMaker maker;
    maker.Options.InfoKind = isDigital ? 2 : 0;
    Kst::CArray<CTableSplitLine> hypotheses;
    CTableHypothesesByWhiteRectsFinder(area, maker.Build().Ptr(), lines, lineHeight).FindHypotheses(hypotheses);
    return hypotheses;
}

}

TEST(TableHypothesesByWhiteRectsFinder, FindsColumnsOfShortLines) {
    const struct {
        const char* Name;
        CCells Cells;
        bool IsFound;
    } cases[] = {
        {"five columns", {}, true},
        {"four columns have three gaps", {.Columns = 4}, false},
        {"two rows", {.Rows = 2}, false},
        {"wide enough gaps", {.Gap = 40}, true},
        {"narrow gaps", {.Gap = 39}, false},
        {"short lines", {.Columns = 5, .Gap = 40, .Width = 299, .LastWidth = 299}, true},
        {"running text", {.Columns = 5, .Gap = 40, .Width = 300, .LastWidth = 300}, false},
        {"rows in reach", {.Step = 319}, true},
        {"rows far apart", {.Step = 320}, false},
        {"aligned on the left only", {.Gap = 130, .LastWidth = 170}, true},
        {"steps to the right", {.Shift = 14}, true},
        {"large steps to the right", {.Shift = 30}, false},
        {"readable", {.Quality = 341}, true},
        {"hardly readable", {.Quality = 340}, false},
        {"last gap over nearly the same rows", {.LastColumnDrop = 9}, true},
        {"neighbours hardly beside each other", {.LastColumnDrop = 11}, false},
    };
    for (const auto& test : cases)
        EXPECT_EQ(find(*makeLines(test.Cells)).Size(), test.IsFound ? 1 : 0) << test.Name;
}

TEST(TableHypothesesByWhiteRectsFinder, TakesGapsByThePageAndTheLineHeight) {
    const struct {
        int Gap;
        int LineHeight;
        bool IsDigital;
        bool IsFound;
    } cases[] = {
        {24, 30, true, true},
        {23, 30, true, false},
        {24, 30, false, false},
        {54, -1, false, true}, // ten points are 41 pixels
        {53, -1, false, false},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(find(*makeLines({.Gap = test.Gap}), test.LineHeight, test.IsDigital).Size(), test.IsFound ? 1 : 0)
            << test.Gap << ' ' << test.LineHeight;
    }
    EXPECT_TRUE(find(*makeLines({}), LineHeight, false, {0, 0, 700, 1200}).IsEmpty());
}

// A title may run across the gaps, but nothing may jut into one.
TEST(TableHypothesesByWhiteRectsFinder, LooksAtLinesInTheGaps) {
    const struct {
        CSRect Line;
        bool IsFound;
    } cases[] = {
        {{150, 130, 245, 150}, true},
        {{150, 130, 244, 150}, false},
        {{150, 130, 1000, 150}, true},
        {{150, 130, 200, 150}, true},
    };
    for (const auto& test : cases) {
        const Kst::CPtr<CLineFragments> lines = makeLines({});
        addLine(*lines, test.Line, 0);
        EXPECT_EQ(find(*lines).Size(), test.IsFound ? 1 : 0) << test.Line.Right;
    }
}

TEST(TableHypothesesByWhiteRectsFinder, ReachesAroundWholeLines) {
    const Kst::CPtr<CLineFragments> lines = makeLines({});
    addLine(*lines, {1050, 250, 1300, 270}, 0); // reached by the next one only
    addLine(*lines, {990, 235, 1060, 255}, 0);
    addLine(*lines, {100, 240, 200, 260}, 0); // touches the last row, and the line before makes the table higher
    addLine(*lines, {100, 270, 200, 290}, 0);
    const Kst::CArray<CTableSplitLine> hypotheses = find(*lines);
    ASSERT_EQ(hypotheses.Size(), 1);
    EXPECT_EQ(hypotheses[0].Rect, CSRect(100, 100, 1300, 270));
    EXPECT_EQ(hypotheses[0].Kind, THK_WhiteRects);
}

// Tables above one another, of which the lower one begins out of reach.
TEST(TableHypothesesByWhiteRectsFinder, TellsTablesApart) {
    const Kst::CPtr<CLineFragments> upperLines = makeLines({});
    const Kst::CPtr<CLineFragments> lines = makeLines({});
    for (const CLineFragment* line : *upperLines) {
        CSRect rect = line->GetRect();
        rect.OffsetRect(0, 500);
        addLine(*lines, rect);
    }
    const Kst::CArray<CTableSplitLine> hypotheses = find(*lines);
    ASSERT_EQ(hypotheses.Size(), 2);
    EXPECT_EQ(hypotheses[0].Rect, CSRect(100, 100, 1000, 240));
    EXPECT_EQ(hypotheses[1].Rect, CSRect(100, 600, 1000, 740));
    EXPECT_NE(hypotheses[0].Id, hypotheses[1].Id);
}
