/*
 * Checks three comparators that judge how a page falls into parts: as text columns, as text with
 * margins or as two pages. The tests build two rival readings with the fixture's helpers and
 * compare the votes with a fixed number; positive votes speak for the first reading, negative ones
 * for the second. The double page tests also draw lines with PageMaker and call Build before they
 * make text readings. Many cases come in pairs one pixel apart, to pin the exact limit of a rule.
 */
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Comparison/DoublePageComparator.h"
#include "Models/Comparison/MarginTextComparator.h"
#include "Models/Comparison/TextColumnsComparator.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Wrappers/TwoPagesDocumentModelInstance.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"
#include <PageServices.h>

using namespace Folian;

namespace {

// A split with fixed edges: left is where the left page ends, right where the right one begins.
// Its quality is the same in all tests, so the votes vary with the geometry alone.
class CTestSplit : public IDoublePageSplit {
public:
    CTestSplit(int left, int right) : left(left), right(right) {}

    CQuality GetQuality() const override { return CQuality::BestQuality; }
    int GetLeft() const override { return left; }
    int GetRight() const override { return right; }
    int GetKind() const override { return 0; }

private:
    const int left;
    const int right;
};

// Readings of a page as columns, with margins or as two pages.
class ColumnsComparators : public testing::Test {
protected:
    using CInstance = Support::CReadingsMaker::CInstance;
    using CColumn = Kst::CPtr<CTextColumnDocumentModelObject>;

    // Not const, as LinesAcrossTheGutter draws on its page and builds it; the helpers below are
    // const and only use it.
    Support::CReadingsMaker readings;

    // The ten lines begin at 100 and are 20 pixels high; at a step of 30 the last one ends at 390,
    // as in makeText.
    CColumn makeColumn(int left, int right, TParagraphAlignment alignment = PA_Left) const {
        return readings.MakeTextColumn({readings.Objects.MakeParagraph(CSRect(left, 100, right, 120), 10, alignment)});
    }
    // Ten lines of three words each.
    Support::CColumnMaker::CObject makeText(int left, int firstGap, int secondGap) const {
        const Kst::CPtr<CParagraphDocumentModelObject> paragraph =
            CParagraphDocumentModelObject::Create(readings.Objects.Page.Ptr());
        // The gaps are exact: makeText(100, 20, 20) puts words at 100, 220 and 340 and ends at
        // 440. Tests rely on this when they place something beside the text.
        const int middle = left + 100 + firstGap;
        const int right = middle + 100 + secondGap;
        for (int y = 100; y < 400; y += 30)
            paragraph->AddLine(
                readings.Objects
                    .MakeLine({CSRect(left, y, left + 100, y + 20), CSRect(middle, y, middle + 100, y + 20),
                                  CSRect(right, y, right + 100, y + 20)},
                        y, y + 20)
                    .Ptr());
        // Comes after the last AddLine, so that it works on all ten lines.
        paragraph->Calculate(TLanguageKind());
        return paragraph;
    }
    // The set as a whole gets PA_Left whatever the columns are; a test that needs another
    // alignment sets it in the paragraphs.
    CInstance makeColumns(std::initializer_list<CColumn> columns) const {
        CColumnSet columnSet;
        for (const CColumn& column : columns)
            columnSet.Columns.Add(column);
        return new CMultyColumnDocumentModelInstance(readings.Context, columnSet, 900, PA_Left);
    }
    CInstance makeAreas(std::initializer_list<CInstance> areas) const {
        return new CCompoundPageDocumentModelInstance(readings.Context, areas, 900);
    }
    // The pages run from 100 to left and from right to 1500, so the gutter is right - left pixels
    // wide and the split has the same edges.
    CInstance makeTwoPages(int left, int right) const {
        const auto makePage = [this](const CSRect& rect) -> CInstance {
            return new Support::CTestInstance(readings.Context, 900, DM_SingleColumnModel, rect);
        };
        return new CTwoPagesDocumentModelInstance(readings.Context, makePage(CSRect(100, 100, left, 1100)),
            makePage(CSRect(right, 100, 1500, 1100)), new CTestSplit(left, right), 900);
    }
};

}

TEST_F(ColumnsComparators, PagesNoFartherApartThanColumns) {
    // The columns are 30 pixels apart. Gutters of 20 and 40 speak for the columns, while 41 is too
    // wide to say anything. With two columns instead of three even a gutter of 10 gives 0.
    const CInstance columns = makeColumns({makeColumn(100, 480), makeColumn(510, 990), makeColumn(1020, 1500)});
    EXPECT_EQ(readings.Compare(CompareByTextColumns, *makeTwoPages(480, 500), *columns), -20); // gaps of 20 a column
    EXPECT_EQ(readings.Compare(CompareByTextColumns, *makeTwoPages(480, 520), *columns), -40);
    EXPECT_EQ(readings.Compare(CompareByTextColumns, *makeTwoPages(480, 521), *columns), 0);
    const CInstance twoColumns = makeColumns({makeColumn(100, 480), makeColumn(510, 990)});
    EXPECT_EQ(readings.Compare(CompareByTextColumns, *makeTwoPages(480, 490), *twoColumns), 0);
}

TEST_F(ColumnsComparators, LinesAcrossTheGutter) {
    // The lines must be on the page before Build. AddColumn returns the rectangle of its lines,
    // from which the text blocks below are made.
    const Kst::CRect across = readings.PageMaker.AddColumn(100, 100, 1500, 8);
    const Kst::CRect left = readings.PageMaker.AddColumn(100, 700, 700, 8);
    const Kst::CRect right = readings.PageMaker.AddColumn(900, 700, 1500, 8);
    readings.Build();
    const CInstance twoPages = makeTwoPages(780, 820);
    const CInstance text = readings.Make({readings.MakeText(CSRect(across))});
    EXPECT_EQ(readings.Compare(CompareByDoublePage, *text, *twoPages), 3);
    // One block over both columns, but their lines leave 700 to 900 free, so no line crosses the
    // gutter from 780 to 820. The width of the block alone must not count.
    const CInstance columns =
        readings.Make({readings.MakeText(CSRect(left.Left, left.Top, right.Right, right.Bottom))});
    EXPECT_EQ(readings.Compare(CompareByDoublePage, *columns, *twoPages), 0);
    // Twice as much for a table, when it has borders on both pages.
    const CInstance table = readings.Make({readings.MakeTable({100, 100, 1500, 350}, {500, 1000}, {})});
    EXPECT_EQ(readings.Compare(CompareByDoublePage, *table, *twoPages), 8);
    // As wide as the table before, but its borders at 300 and 500 are both on the left page, while
    // 500 and 1000 were on either side of the gutter.
    const CInstance leftTable = readings.Make({readings.MakeTable({100, 100, 1500, 350}, {300, 500}, {})});
    EXPECT_EQ(readings.Compare(CompareByDoublePage, *leftTable, *twoPages), 0);
}

// A line of 29 pixels with words 12 pixels apart, and one word more behind the gutter.
TEST_F(ColumnsComparators, WideGapsPartALineAtTheGutter) {
    // Lets each case choose the kernel height the comparator sees; cases that test something else
    // pass -1.
    class CTallReading : public Support::CTestInstance {
    public:
        CTallReading(const CDocumentModelContext& context, int height) : CTestInstance(context, 900), height(height) {}
        int GetKernelHeight() const override { return height; }

    private:
        const int height;
    };
    // A gap of 127 still counts as part of the line, 128 does not. In a gap of 200 a word between
    // the two restores the votes, but only from confidence 30 on. The last two cases pin the
    // kernel height at which 15 votes become 14.
    const struct {
        int Gap;
        int MiddleConfidence; // of a word in the gutter; -1: none
        int KernelHeight;
        int Votes;
    } cases[] = {
        {127, -1, -1, 7}, {128, -1, -1, 0}, {200, 30, -1, 7}, {200, 29, -1, 0}, {127, -1, 112, 15}, {127, -1, 113, 14}};
    for (const auto& test : cases) {
        Support::CReadingsMaker page;
        // The right edge is taken from the drawn line, so that Gap is the exact distance to the
        // next word.
        const int left = page.PageMaker.AddLine(600, 200, u"some words stand").Right;
        if (test.MiddleConfidence != -1) {
            page.PageMaker.AddLine(left + 60, 200, u"here");
            // Must be done before the next AddLine, while the word in the gutter is still the last
            // one.
            page.PageMaker.Description.Words.back().Confidence = test.MiddleConfidence;
        }
        page.PageMaker.AddLine(left + test.Gap, 200, u"behind");
        page.Build();
        const Kst::CPtr<CTallReading> text = new CTallReading(page.Context, test.KernelHeight);
        text->Layout = new CFoundLayout;
        text->Layout->GetRoot()->AddBlock(page.MakeText({500, 100, 1500, 1000}).Ptr());
        // The page edges stay 5 pixels clear of the words on both sides, so the gutter lies wholly
        // inside the gap.
        const CInstance twoPages = makeTwoPages(left + 5, left + test.Gap - 5);
        EXPECT_EQ(page.Compare(CompareByDoublePage, *text, *twoPages), test.Votes) << &test - cases;
    }
}

TEST_F(ColumnsComparators, NotesInTheMargin) {
    // The notes end at 200 and the text begins at 260, with ten lines each at the same heights.
    const CColumn notes = makeColumn(100, 200);
    const CInstance main = readings.MakeColumn({readings.Objects.MakeParagraph({260, 100, 1000, 120}, 10)});
    const CInstance marginText =
        new CMarginTextDocumentModelInstance(readings.Context, notes.Ptr(), nullptr, main.Ptr(), 900);

    // A column of its own is as good as a margin; a little better.
    EXPECT_EQ(readings.Compare(CompareByMarginText, *marginText, *makeColumns({notes, makeColumn(260, 1000)})), -10);
    // Lines of the column that hold neither notes nor text: they were read one below the other.
    const CInstance mixed = readings.MakeColumn({readings.Objects.MakeParagraph({100, 90, 1000, 130}, 7)});
    EXPECT_EQ(readings.Compare(CompareByMarginText, *marginText, *mixed), 20);
    EXPECT_EQ(readings.Compare(CompareByMarginText, *marginText, *marginText), 0);
}

// Each line of the other reading holds a note and the line of text beside it.
TEST_F(ColumnsComparators, NotesReadAsPartsOfLines) {
    // On the left, the votes against a margin weaken with distance: 60 pixels, three line heights,
    // give -40 and 200 give -10, as much as separate columns do above. On the right the sign
    // changes between 30 and 31 pixels, just beyond one and a half line heights.
    const struct {
        bool IsLeft;
        int Gap; // lines are 20 pixels high
        int Votes;
    } cases[] = {
        {true, 60, -40}, // near enough to be the beginning of the line
        {true, 130, -25},
        {true, 200, -10},
        {true, 9, -100},
        {false, 31, 20},
        {false, 30, -10},
    };
    for (const auto& test : cases) {
        // One word of each line is the note, the other two are text, 100 + 10 + 100 = 210 pixels
        // wide. With the note on the left, the text begins at 200 + Gap. With the note on the
        // right, the text fills 100 to 310 and the note begins at 310 + Gap. The margin reading
        // must use these same places, or the two would not describe one page.
        const CInstance lines =
            readings.MakeColumn({makeText(100, test.IsLeft ? test.Gap : 10, test.IsLeft ? 10 : test.Gap)});
        const int left = test.IsLeft ? 200 + test.Gap : 100;
        const CInstance main =
            readings.MakeColumn({readings.Objects.MakeParagraph(CSRect(left, 100, left + 210, 120), 10)});
        const CColumn notes = test.IsLeft ? makeColumn(100, 200) : makeColumn(310 + test.Gap, 410 + test.Gap);
        const CInstance marginText = new CMarginTextDocumentModelInstance(readings.Context,
            test.IsLeft ? notes.Ptr() : nullptr, test.IsLeft ? nullptr : notes.Ptr(), main.Ptr(), 900);
        EXPECT_EQ(readings.Compare(CompareByMarginText, *marginText, *lines), test.Votes) << test.Gap;
        // Wrapped as the only area of a page, the same lines must get the same votes.
        EXPECT_EQ(readings.Compare(CompareByMarginText, *marginText, *makeAreas({lines})), test.Votes) << test.Gap;
    }
}

TEST_F(ColumnsComparators, StraightEdgesSpeakForColumns) {
    const CInstance oneColumn = readings.MakeColumn({readings.Objects.MakeParagraph({100, 100, 1500, 120}, 10)});
    // Only the alignment changes, the places stay. Justified text has two straight edges and gives
    // 20 votes for the columns, right-aligned text has one and gives 10, centred text has none.
    for (const auto& [alignment, votes] :
        std::vector<std::pair<TParagraphAlignment, int>>{{PA_Justified, -20}, {PA_Right, -10}, {PA_Centre, 0}}) {
        const CInstance columns = makeColumns({makeColumn(100, 780, alignment), makeColumn(820, 1500, alignment)});
        EXPECT_EQ(readings.Compare(CompareByTextColumns, *oneColumn, *columns), votes);
    }
}

TEST_F(ColumnsComparators, GapsLikeThoseBetweenWordsSpeakAgainstColumns) {
    const CInstance oneColumn = readings.MakeColumn({readings.Objects.MakeParagraph({100, 100, 1500, 120}, 10)});
    const struct {
        int Gap; // between the columns, where words are 20 apart
        int Votes; // up to ten for each of twenty lines
    } cases[] = {{0, 200}, {15, 100}, {30, 0}};
    for (const auto& test : cases) {
        // The first column ends at 440, so the second begins exactly Gap pixels behind it. A line
        // gives 10 votes at a gap of 0, 5 at 15 and none at 30.
        const CInstance columns = makeColumns({readings.MakeTextColumn({makeText(100, 20, 20)}),
            readings.MakeTextColumn({makeText(440 + test.Gap, 20, 20)})});
        EXPECT_EQ(readings.Compare(CompareByTextColumns, *oneColumn, *columns), test.Votes) << test.Gap;
    }
}

TEST_F(ColumnsComparators, TableRulesThroughColumns) {
    const CInstance columns = makeColumns({makeColumn(100, 780), makeColumn(820, 1500)});
    const auto compare = [&](const CSRect& rect) {
        // No vertical splits and a single horizontal one, so the outer borders and the rule at 250
        // are all that can meet the columns.
        const Kst::CPtr<CTableStructure> structure = Support::CTableMaker(rect).Make({}, {250});
        const auto table = CTableDocumentModelObject::Create(structure.Ptr(), 900, true, readings.Objects.Page.Ptr());
        table->CalculateTableInfo();
        return readings.Compare(CompareByTextColumns, *readings.MakeColumn({table}), *columns);
    };
    EXPECT_EQ(compare({90, 90, 1510, 410}), 12); // only the middle one is at their height
    // This table lies inside the first column, from 110 to 770, so its rules part no columns and
    // the votes turn in favour of them.
    EXPECT_EQ(compare({110, 90, 770, 410}), -2);
}

TEST_F(ColumnsComparators, LinesThatRunOnAtAnIncut) {
    CIncutEntry entry;
    // Begins where the second word of makeText(100, 20, 20) does, at 220, so each line of the
    // rival reading runs on into the incut.
    entry.Incut.SetRect({220, 100, 420, 400});
    entry.Incut.SetRight(true);
    const CColumn column = readings.MakeTextColumn({readings.Objects.MakeParagraph({100, 100, 210, 120}, 10)});
    // Each of the ten lines gives 10 votes while the gap at the incut equals that between words, 5
    // at 30 pixels and none at 40, twice the normal gap.
    const CInstance withIncut = new CSingleColumnDocumentModelInstance(readings.Context, column.Ptr(), {entry}, 900);
    // The gap at the incut, beside one of 20 pixels.
    for (const auto& [gap, votes] : std::vector<std::pair<int, int>>{{20, 100}, {30, 50}, {40, 0}})
        EXPECT_EQ(
            readings.Compare(CompareByTextColumns, *readings.MakeColumn({makeText(100, gap, 20)}), *withIncut), votes);
}

// Lines 20 pixels high, three of them from 100 to 180 and three below the gap.
TEST_F(ColumnsComparators, AreasThatAreOneColumn) {
    const auto makePart = [this](int left, int top, int height = 20) {
        return readings.MakeColumn({readings.Objects.MakeParagraph({left, top, left + 600, top + height}, 3)});
    };
    const CInstance column = readings.MakeColumn({readings.Objects.MakeParagraph({100, 100, 700, 120}, 20)});
    // With lines of 20 pixels, a gap below one line height gives 6 votes and one below two line
    // heights gives 4; at 40 the areas are favoured by 1. Lines of 24 pixels still pass for the
    // same text, those of 25 do not. A part at 800 is beside the first one, which ends at 700, and
    // cannot continue it.
    const struct {
        int Left;
        int Gap;
        int LineHeight;
        int Votes;
    } cases[] = {{100, 19, 20, 6}, {100, 20, 20, 4}, {100, 39, 20, 4}, {100, 40, 20, -1}, {100, 19, 24, 6},
        {100, 19, 25, 1}, {800, 19, 20, 1}};
    for (const auto& test : cases) {
        const CInstance areas = makeAreas({makePart(100, 100), makePart(test.Left, 180 + test.Gap, test.LineHeight)});
        EXPECT_EQ(readings.Compare(CompareByTextColumns, *column, *areas), test.Votes)
            << test.Left << ' ' << test.Gap << ' ' << test.LineHeight;
    }
    // A single area, or two that start at the same height side by side, leaves nothing to join.
    EXPECT_EQ(readings.Compare(CompareByTextColumns, *column, *makeAreas({makePart(100, 100)})), 0);
    EXPECT_EQ(readings.Compare(CompareByTextColumns, *column, *makeAreas({makePart(100, 100), makePart(800, 100)})), 0);
}

// One area holds both columns, the other one stands beside it.
TEST_F(ColumnsComparators, AreasBesideColumns) {
    // The line of the upper part ends at 120, so the white above the columns is top - 120 pixels
    // high.
    const auto compare = [this](int top, int left, int width) {
        CColumnSet columnSet;
        for (const int columnLeft : {100, 520})
            columnSet.Columns.Add(readings.MakeTextColumn(
                {readings.Objects.MakeParagraph(CSRect(columnLeft, top, columnLeft + 380, top + 20), 3)}));
        columnSet.UpperPart = readings.MakeColumn({readings.Objects.MakeParagraph({100, 100, 900, 120}, 1)});
        const CInstance columns = new CMultyColumnDocumentModelInstance(readings.Context, columnSet, 900, PA_Left);
        // Covers both columns, from 100 to 900, so a side area that begins at 900 just touches it.
        const CInstance area =
            new Support::CTestInstance(readings.Context, 900, DM_SingleColumnModel, {100, 100, 900, 1100});
        const CInstance side =
            readings.MakeColumn({readings.Objects.MakeParagraph({left, 100, left + width, 120}, 10)});
        return readings.Compare(CompareByTextColumns, *columns, *makeAreas({area, side}));
    };
    EXPECT_EQ(compare(279, 900, 380), 8 + 8); // the columns begin below one line and 159 pixels of white
    // White of 160 and 319 pixels adds 4 votes, 320 adds 2 and 640 adds none; the other 8 come
    // from the likeness of the side area to the columns.
    EXPECT_EQ(compare(280, 900, 380), 8 + 4);
    EXPECT_EQ(compare(439, 900, 380), 8 + 4);
    EXPECT_EQ(compare(440, 900, 380), 8 + 2);
    EXPECT_EQ(compare(760, 900, 380), 8);
    EXPECT_EQ(compare(760, 900, 455), 8);
    // 456 is exactly 1.2 times the column width of 380; from there on the width no longer counts
    // as alike.
    EXPECT_EQ(compare(760, 900, 456), 4); // only the size of the text is the same
    // One pixel of overlap with the area is enough to lose all votes.
    EXPECT_EQ(compare(760, 899, 380), 0);
}
