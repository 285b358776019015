/*
 * Checks the functions that recognise special kinds of small tables, mostly by the distances
 * between texts, and how such a sign raises a table's quality. In most tests a table maker gives
 * the texts and cuts of the table, and a page maker separately gives what lies around it, such as
 * rules and the text that follows. The defaults of each case structure describe a typical example,
 * and a case changes the few values that matter. Many cases come in pairs one pixel apart, on both
 * sides of a limit, so changing a default can shift several cases at once.
 */
#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Finders/Tables/TableSigns.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageRecognizer.h>
#include <Region.h>

using namespace Folian;

namespace {

// The defaults describe a table that passes. The cases name their fields, and C++ wants them in
// the order of declaration, so a new field has to go where that order still holds.
struct CCase {
    const char* Description;
    bool IsTitled = false;
    // The title ends at 130, so 80 makes it 50 high, which is the limit.
    int TitleTop = 110;
    // The title begins at 110. At 860 it takes 750 pixels, three quarters of the table's width of
    // 1000; one more is too long.
    int TitleRight = 860;
    // The limit is 30 to the right of the title. One pixel more fails, unless a text across both
    // columns follows in a last row.
    int NameLeft = 140;
    // The text may begin up to 30 pixels after the end of the name. The cut between the columns is
    // made 10 pixels before it.
    int TextLeft = 280;
    int NextTop = 225; // of the text that follows
    // Decides how far away the text has to be. Below the last text, which ends at 190, a text at
    // 141 needs 35 pixels and one at 140 needs 50; at 112, nearly below the title, 20 are enough.
    int NextLeft = 141;
    // The table ends at 1100, and the rule may go on for 20 pixels beyond it.
    int RuleRight = 1120;
    // The kind of the cuts in the table. The rule on the page is drawn in any case, so it is the
    // kind of the cut that decides.
    unsigned RuleKind = SPK_BlackSeparator;
    bool HasSecondTitleLine = false;
    // Eight words still pass as a name, nine are a text.
    int NameWords = 1;
    // From 200 the rule covers 900 of the table's 1000 pixels, and a text may then follow after
    // 20. From 201 it is too short for that.
    int EndLeft = 0; // of a rule below the table; 0: none
    int TextBottom = 190;
    // At 113 it is a text of the table; at 112 it begins so close to the title's 110 that it is a
    // title itself.
    int WideLeft = 0; // of a text across both columns in a last row; 0: none
    // A name has to be at least 10 pixels wide: from 140 to 150 it passes, to 149 it is a bullet.
    int NameRight = 250;
    // Title and body have to stand on the same ground. Both may be dark, but not the body alone.
    bool IsBodyDark = false;
    bool IsTitleDark = false;
};

// Builds the table and its surroundings from one case. The page gets only the rules and the text
// that follows, not the texts of the table, which the function has to take from the table itself.
bool isTitled(const CCase& test) {
    const CSRect tableRect(100, 70, 1100, test.WideLeft == 0 ? 210 : 250);
    Support::CTableMaker maker(tableRect);
    maker.Kind = test.RuleKind;
    maker.AddText(CSRect(110, test.TitleTop, test.TitleRight, 130))->SetInverted(test.IsTitleDark);
    if (test.HasSecondTitleLine)
        maker.AddText(CSRect(110, 135, 300, 155));
    CLineFragment* const name = maker.AddText(CSRect(test.NameLeft, 170, test.NameRight, 190));
    name->SetInverted(test.IsBodyDark);
    // The further words are 3 pixels wide and 5 apart, and go from the right end to the left. All
    // of them lie within the name, so its rectangle stays the same and only the number of words
    // grows.
    for (int i = 1; i < test.NameWords; i++)
        name->AddWordFragment(new CWordFragment(CSRect(250 - 5 * i, 170, 253 - 5 * i, 190)));
    maker.AddText(CSRect(test.TextLeft, 170, 700, test.TextBottom))->SetInverted(test.IsBodyDark);
    if (test.WideLeft != 0)
        maker.AddText(CSRect(test.WideLeft, 210, 700, 230));
    const Kst::CPtr<CTableStructure> table =
        maker.Make({test.TextLeft - 10}, test.WideLeft == 0 ? std::vector<int>{160} : std::vector<int>{160, 200});
    // The title stands in one cell across both columns, and so does the text of the last row if
    // there is one. The cut between the columns matters only for the row of name and text.
    table->GetCellsForChange().MergeCells(CSRect(100, 70, 1100, 160));
    if (test.WideLeft != 0)
        table->GetCellsForChange().MergeCells(CSRect(100, 200, 1100, 250));
    table->UpdateGrid();

    Support::CPageMaker page;
    page.AddHorzRule(100, 160, test.RuleRight);
    if (test.EndLeft != 0)
        page.AddHorzRule(test.EndLeft, 200, 1100);
    const Kst::CRect next = {test.NextLeft, test.NextTop, 400, test.NextTop + 20};
    // The text is drawn and also listed as a word at the same place, so that it can be found among
    // the extracted objects of the page.
    page.AddBlackRect(next);
    page.Description.Words.push_back({next, u"Text"});
    return IsTitledTable(*table, *page.Build()->GetExtractedObjects());
}

// Runs the real table analysis, at level 0 and with all structure models, on one rectangle of a
// page. The cells then follow from what is drawn there, not from given cuts. The caller has to
// keep the page.
Kst::CPtr<CTableStructure> analyze(const Kst::CRect& rect, Scrivo::IPageObjects& page) {
    const auto area = Kst::CreateObject<Image::IRegion>(u"Image.Region");
    area->UniteRect(rect);
    const Kst::CPtr<CLineFragments> lines = CLinesBuilderForTableAnalysis(area.Ptr(), &page).BuildLines();
    const Kst::CPtr<IPageRecognizer> recognizer =
        Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(&page);
    CTableAnalyzer analyzer(CSRect(rect), &page, recognizer.Ptr(), 0, lines.Ptr(), {});
    analyzer.AnalysisLevel = 0;
    return analyzer.Analyze(AllTableStructureModels);
}

}

TEST(TableSigns, TitledTables) {
    const CCase cases[] = {
        {.Description = "title, rule, name and text", .IsTitled = true},
        {.Description = "long title", .TitleRight = 861},
        {.Description = "high title", .IsTitled = true, .TitleTop = 80},
        {.Description = "title of a page", .TitleTop = 79},
        {.Description = "two lines above the rule", .HasSecondTitleLine = true},
        {.Description = "no rule", .RuleKind = SPK_WhiteGap},
        {.Description = "rule that goes on", .RuleRight = 1121},
        {.Description = "indented row", .NameLeft = 141},
        {.Description = "name of eight words", .IsTitled = true, .NameWords = 8},
        {.Description = "long text", .NameWords = 9},
        {.Description = "texts far apart", .TextLeft = 281},
        {.Description = "text goes on below", .NextTop = 224},
        {.Description = "another row", .NextTop = 239, .NextLeft = 140},
        {.Description = "indented text far below", .IsTitled = true, .NextTop = 240, .NextLeft = 140},
        {.Description = "next title", .IsTitled = true, .NextTop = 210, .NextLeft = 112},
        {.Description = "next title close below", .NextTop = 209, .NextLeft = 112},
        {.Description = "text below a rule", .IsTitled = true, .NextTop = 210, .EndLeft = 200},
        {.Description = "text below a short rule", .NextTop = 210, .EndLeft = 201},
        {.Description = "next title in the table", .NextTop = 210, .EndLeft = 200, .TextBottom = 180},
        {.Description = "text across both columns", .IsTitled = true, .NextTop = 265, .WideLeft = 113},
        {.Description = "the same below an indented row",
            .IsTitled = true,
            .NameLeft = 141,
            .NextTop = 265,
            .WideLeft = 113},
        {.Description = "text goes on below it", .NextTop = 264, .WideLeft = 113},
        {.Description = "second title", .NextTop = 265, .WideLeft = 112},
        {.Description = "short name", .IsTitled = true, .TextLeft = 180, .NameRight = 150},
        {.Description = "bullet", .TextLeft = 179, .NameRight = 149},
        {.Description = "dark ground below the title", .IsBodyDark = true},
        {.Description = "dark ground", .IsTitled = true, .IsBodyDark = true, .IsTitleDark = true},
    };
    for (const CCase& test : cases)
        EXPECT_EQ(isTitled(test), test.IsTitled) << test.Description;
}

// Lists of one column: a title, a rule and two indented lines below.
TEST(TableSigns, TitledLists) {
    struct CList {
        const char* Description;
        bool IsFound = false;
        // As for titled tables, three quarters of the table's width is the limit: 750 pixels from
        // 110.
        int TitleRight = 860;
        // The indent is counted from the title at 110 and may be 15 to 50 pixels.
        int TextLeft = 125;
        // The last line ends at 400. A gap of 40, two heights of a line, is still within a text; a
        // wider one makes it a menu.
        int WordLeft = 0; // of a second word in the last line; 0: none
        // The last line ends at 200, so 35 pixels are wanted below it.
        int NextTop = 235; // of the text that follows
        unsigned RuleKind = SPK_BlackSeparator;
        // The rule below the title begins at 100. An upright rule 10 pixels before it belongs to a
        // frame, one 20 pixels before it does not.
        int EdgeLeft = 0; // of an upright rule; 0: none
        bool IsDark = false;
    };
    const CList cases[] = {
        {.Description = "title, rule and indented texts", .IsFound = true},
        {.Description = "long title", .TitleRight = 861},
        {.Description = "no rule", .RuleKind = SPK_WhiteGap},
        {.Description = "hardly indented", .TextLeft = 124},
        {.Description = "deeply indented", .IsFound = true, .TextLeft = 160},
        {.Description = "indented further", .TextLeft = 161},
        {.Description = "rule of a frame", .EdgeLeft = 90},
        {.Description = "edge apart from the rule", .IsFound = true, .EdgeLeft = 80},
        {.Description = "dark ground", .IsDark = true},
        {.Description = "words two heights apart", .IsFound = true, .WordLeft = 440},
        {.Description = "menu", .WordLeft = 441},
        {.Description = "text goes on below", .NextTop = 234},
    };
    for (const CList& test : cases) {
        Support::CTableMaker maker(CSRect(100, 100, 1100, 220));
        maker.AddText(CSRect(110, 110, test.TitleRight, 130));
        CLineFragment* const text = maker.AddText(CSRect(test.TextLeft, 145, 500, 165));
        if (test.IsDark)
            text->SetInverted(true);
        maker.AddText(CSRect(test.TextLeft, 180, 400, 200));
        if (test.WordLeft != 0)
            maker.AddText(CSRect(test.WordLeft, 180, 600, 200));
        maker.Kind = test.RuleKind;
        // A split point takes the kind that is set when it is made. The one below the title has to
        // be made first, before the kind is changed for the white between the lines.
        const Kst::CPtr<CSplitPoint> rule = maker.MakeSplitPoint(false, 140);
        maker.Kind = SPK_WhiteGap;
        const Kst::CPtr<CTableStructure> table = maker.MakeFromSplits({}, {rule, maker.MakeSplitPoint(false, 172)});

        Support::CPageMaker page;
        if (test.EdgeLeft != 0)
            page.AddVertRule(test.EdgeLeft, 140, 600);
        const Kst::CRect next = {100, test.NextTop, 400, test.NextTop + 20};
        page.AddBlackRect(next);
        page.Description.Words.push_back({next, u"Text"});
        EXPECT_EQ(IsTitledList(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

TEST(TableSigns, HeadedRows) {
    struct CHeadedRow {
        const char* Description;
        bool IsFound = false;
        // Only the titles have this size; at 20 they are like the row below and the table has no
        // heading.
        int TitleSize = 26; // larger type has thicker strokes
        // The title above begins at 500. A shift of 12 is accepted, one of 30 is not.
        int SecondLeft = 500;
        // The row stands at 200. A line at 265 is close enough to be the next row, one at 320 is
        // not.
        int NextLine = 320;
        int NextLeft = 100;
        bool IsDark = false;
    };
    const CHeadedRow cases[] = {
        {.Description = "titles and one row", .IsFound = true},
        {.Description = "plain titles", .TitleSize = 20},
        {.Description = "row that begins a little further in", .IsFound = true, .SecondLeft = 512},
        {.Description = "row that begins elsewhere", .SecondLeft = 530},
        {.Description = "text goes on below", .NextLine = 265},
        {.Description = "dark ground", .IsDark = true},
        {.Description = "text beside", .NextLine = 200, .NextLeft = 700},
        {.Description = "text directly above", .NextLine = 104, .NextLeft = 300},
    };
    for (const CHeadedRow& test : cases) {
        Support::CPageMaker maker;
        // The area reaches beyond the analysed rectangle on all sides, so titles and row are both
        // on dark ground.
        if (test.IsDark)
            maker.AddDarkArea({60, 60, 700, 230});
        // The size holds for the lines added after it, so it is set back to 20 before the row and
        // the text outside are added.
        maker.TextSize = test.TitleSize;
        maker.AddLine(100, 140, u"harbour");
        maker.AddLine(500, 140, u"people");
        maker.TextSize = 20;
        maker.AddLine(100, 200, u"bridge");
        maker.AddLine(test.SecondLeft, 200, u"boats");
        maker.AddLine(test.NextLeft, test.NextLine, u"morning");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();

        const Kst::CPtr<CTableStructure> table = analyze({80, 100, 660, 220}, *page);
        // The sign is only worth checking on a table of two rows and two columns, and here the
        // analysis itself finds the cells. If it finds others, the test stops.
        ASSERT_EQ(table->GetCells().GetCellsCount(), 4) << test.Description;
        EXPECT_EQ(IsHeadedRow(*table, *page->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// Tables in which the second column has a title but hardly any text. The titles are plain
// rectangles here, so the thickness of their strokes plays no part.
TEST(TableSigns, HeadedLists) {
    struct CHeadedList {
        const char* Description;
        bool IsFound = false;
        // At least two names are needed. Their number also matters for the distance below: 34
        // pixels are too few after seven names but enough after eight.
        int NamesCount = 8;
        // The first names get a text. One among eight is accepted, two are not.
        int TextsCount = 1;
        // The first title begins at 110, and names that begin 11 pixels further in no longer stand
        // below it.
        int NameLeft = 110;
        // The first title ends at 290. A second one at 309 is only 19 pixels away, less than the
        // height of a line, and both are one text.
        int TitleLeft = 500;
        int NextLeft = 110;
        int NextDistance = 50; // below the last name
    };
    const CHeadedList cases[] = {
        {.Description = "a text for one of the names", .IsFound = true},
        {.Description = "two texts", .TextsCount = 2},
        {.Description = "two names", .IsFound = true, .NamesCount = 2, .TextsCount = 0},
        {.Description = "one name", .NamesCount = 1, .TextsCount = 0},
        {.Description = "indented names", .NameLeft = 121},
        {.Description = "titles that are one text", .TitleLeft = 309},
        {.Description = "text goes on below", .NamesCount = 7, .NextDistance = 34},
        {.Description = "the same below many names", .IsFound = true, .NextDistance = 34},
        {.Description = "text beside", .NextLeft = 760, .NextDistance = -30},
    };
    for (const CHeadedList& test : cases) {
        const int bottom = 140 + 40 * test.NamesCount;
        Support::CTableMaker maker({100, 100, 700, bottom});
        maker.Kind = SPK_WhiteGap;
        maker.AddText({110, 110, 290, 130});
        maker.AddText(CSRect(test.TitleLeft, 110, 650, 130));
        std::vector<int> rows;
        for (int i = 0; i < test.NamesCount; i++) {
            // A cut above each name, so the table has one row more than there are names, the first
            // for the titles.
            rows.push_back(140 + 40 * i);
            maker.AddText(CSRect(test.NameLeft, rows[i] + 10, 290, rows[i] + 30));
            if (i < test.TextsCount)
                maker.AddText(CSRect(500, rows[i] + 10, 600, rows[i] + 30));
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({300}, rows);
        table->UpdateGrid();

        Support::CPageMaker page;
        // The last name ends 10 pixels above the bottom of the table. With eight names the bottom
        // is 460 and the name ends at 450, so a distance of 50 puts the text at 500. A negative
        // one puts it beside the last name.
        const int top = bottom - 10 + test.NextDistance;
        const Kst::CRect next = {test.NextLeft, top, test.NextLeft + 100, top + 20};
        page.AddBlackRect(next);
        page.Description.Words.push_back({next, u"Text"});
        EXPECT_EQ(IsHeadedTable(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// Tables with a text in every row, which need titles in larger type. The title may have two lines
// but not three, and the texts have to begin near their title.
TEST(TableSigns, HeadedTables) {
    const struct {
        int TitleSize;
        int TextLeft;
        int TitleLines;
        bool IsFound;
    } cases[] = {{26, 500, 1, true}, {20, 500, 1, false}, {26, 525, 1, false}, {26, 500, 2, true}, {26, 500, 3, false}};
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.TextSize = test.TitleSize;
        // The lines of the title grow upwards, at 186, 140 and 94, so the last one keeps its
        // distance to the rows below.
        for (int line = 0; line < test.TitleLines; line++)
            maker.AddLine(100, 186 - 46 * line, u"harbour");
        maker.AddLine(500, 140, u"people");
        maker.TextSize = 20;
        for (const int top : {250, 300, 350}) {
            maker.AddLine(100, top, u"bridge");
            maker.AddLine(test.TextLeft, top, u"boats");
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        Support::CTableMaker tableMaker({80, 40, 660, 370});
        tableMaker.Kind = SPK_WhiteGap;
        // The table is made with given cuts, but from the words found on the drawn page. The
        // raster info has to be copied with them, as a plain rectangle says nothing about the
        // thickness of strokes.
        for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments()) {
            CWordFragment& copy = *tableMaker.AddText(word->GetRect())->GetWordFragments().First();
            copy.SetRasterInfo(word->GetRasterInfo());
        }
        const Kst::CPtr<CTableStructure> table = tableMaker.Make({400}, {205, 265, 315});
        table->UpdateGrid();
        EXPECT_EQ(IsHeadedTable(*table, *page->GetExtractedObjects()), test.IsFound)
            << test.TitleSize << " " << test.TextLeft << " " << test.TitleLines;
    }
}

// Two short rows of name and text with a narrow gap between them, below a title of one or two
// words.
TEST(TableSigns, TablesOfNames) {
    struct CNames {
        const char* Description;
        bool IsFound = false;
        // The flag for a gap after names is needed; the same table with a usual white gap is
        // refused.
        unsigned Kind = SPK_WhiteGap | SPK_NamesGap;
        // The names begin at 160. A title at 140 is far enough to the left, one at 151 is not.
        int TitleLeft = 140;
        // Without words there is no title, and with three it is a line of text.
        int TitleWords = 1;
        // The last row ends at 220. At 240 the text is one line away and goes on, unless it is the
        // next title.
        int NextTop = 265; // of the text that follows
        // Close below, it passes as the next title only near the left edge of the title at 140:
        // 143 does, 144 does not.
        int NextLeft = 160;
        // Three words are too many for a title, so even at the title's left edge they are text
        // that goes on.
        int NextWords = 1;
    };
    const CNames cases[] = {
        {.Description = "names below a title", .IsFound = true},
        {.Description = "usual gap", .Kind = SPK_WhiteGap},
        {.Description = "no indent", .TitleLeft = 151},
        {.Description = "title of two words", .IsFound = true, .TitleWords = 2},
        {.Description = "line of text", .TitleWords = 3},
        {.Description = "no title", .TitleWords = 0},
        {.Description = "text goes on below", .NextTop = 240},
        {.Description = "next title", .IsFound = true, .NextTop = 240, .NextLeft = 143},
        {.Description = "begins elsewhere", .NextTop = 240, .NextLeft = 144},
        {.Description = "text below", .NextTop = 240, .NextLeft = 140, .NextWords = 3},
    };
    for (const CNames& test : cases) {
        Support::CTableMaker maker(CSRect(150, 165, 710, 230));
        maker.Kind = test.Kind;
        for (const int top : {170, 200}) {
            maker.AddText(CSRect(160, top, 250, top + 20));
            maker.AddText(CSRect(260, top, 700, top + 20));
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({255}, {195});
        Support::CPageMaker page;
        // Each word is drawn and listed by itself, because the number of words decides between a
        // title and a line of text.
        const auto addWord = [&page](const Kst::CRect& rect) {
            page.AddBlackRect(rect);
            page.Description.Words.push_back({rect, u"Text"});
        };
        for (int i = 0; i < test.TitleWords; i++)
            addWord({test.TitleLeft + 60 * i, 140, test.TitleLeft + 60 * i + 50, 160});
        for (int i = 0; i < test.NextWords; i++)
            addWord({test.NextLeft + 60 * i, test.NextTop, test.NextLeft + 60 * i + 50, test.NextTop + 20});
        EXPECT_EQ(IsTableOfNames(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// The widest name begins where the title does.
TEST(TableSigns, TablesOfNamesBelowABoldTitle) {
    // The same sign with a title that is larger than the names but not to the left of them. Size,
    // left edge and distance to the names all have to fit, and moving the title from base 128 to
    // 134 brings it too close.
    const struct {
        const char* Description;
        bool IsFound = false;
        int TitleSize = 30;
        int TitleLeft = 100;
        int TitleBase = 128;
        const char16_t* Title = u"boats harbour";
        int NextBase = 335;
    } cases[] = {
        {.Description = "title", .IsFound = true},
        {.Description = "plain line", .TitleSize = 20},
        {.Description = "title further right", .TitleLeft = 120},
        {.Description = "title right above", .TitleBase = 134},
        {.Description = "line of text", .Title = u"boats and people of the harbour"},
        {.Description = "text goes on below", .NextBase = 325},
    };
    for (const auto& test : cases) {
        Support::CPageMaker maker;
        maker.TextSize = test.TitleSize;
        maker.AddLine(test.TitleLeft, test.TitleBase, test.Title);
        maker.TextSize = 20;
        for (const int base : {210, 240}) {
            // The shorter name begins 40 pixels further right, so the title at 100 can be compared
            // only with the longer one at 105.
            maker.AddLine(base == 210 ? 105 : 145, base, base == 210 ? u"bridge" : u"boat");
            maker.AddLine(300, base, u"people");
        }
        maker.AddLine(100, test.NextBase, u"people of the harbour");
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        Support::CTableMaker tableMaker({95, 180, 660, 250});
        tableMaker.Kind = SPK_WhiteGap | SPK_NamesGap;
        tableMaker.TextHeight = 29;
        for (CWordFragment* word : page->GetExtractedObjects()->GetWordFragments()) {
            // Only the words of the two rows go into the table. The title above and the text below
            // stay on the page, where they are looked for as its surroundings.
            if (word->GetTop() < 180 || word->GetBottom() > 250)
                continue;
            CWordFragment& copy = *tableMaker.AddText(word->GetRect())->GetWordFragments().First();
            copy.SetRasterInfo(word->GetRasterInfo());
        }
        const Kst::CPtr<CTableStructure> table = tableMaker.Make({280}, {217});
        EXPECT_EQ(IsTableOfNames(*table, *page->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// Tables whose texts stand a little lower than their names. This sign needs no page, only the
// table.
TEST(TableSigns, StaggeredTables) {
    struct CStaggered {
        const char* Description;
        bool IsFound = false;
        // A line is 20 pixels high. The stagger may be from 10 to 30, half a line to one and a
        // half.
        int Stagger = 15; // of the texts below their names
        // The names begin at 110, so 190 is an indent of 80, four lines. One pixel less makes
        // texts below terms.
        int TextLeft = 300;
        // Texts from 300 to 339 are only 39 pixels wide, less than two lines, and may be bits of a
        // picture.
        int TextRight = 600;
        // A name that ends at 291 leaves only 9 pixels before the texts at 300.
        int NameRight = 250;
        // From the top of one row to that of the next. At 54 the rows are as close as the lines of
        // a text.
        int RowHeight = 80;
        bool HasSecondName = false; // below the first one
    };
    const CStaggered cases[] = {
        {.Description = "texts lower than their names", .IsFound = true},
        {.Description = "least stagger", .IsFound = true, .Stagger = 10},
        {.Description = "words of one line", .Stagger = 9},
        {.Description = "most stagger", .IsFound = true, .Stagger = 30},
        {.Description = "another line", .Stagger = 31},
        {.Description = "least indent", .IsFound = true, .TextLeft = 190, .NameRight = 150},
        {.Description = "texts indented below terms", .TextLeft = 189, .NameRight = 150},
        {.Description = "name that reaches the texts", .NameRight = 291},
        {.Description = "columns of text", .RowHeight = 54},
        {.Description = "bits of a picture", .TextRight = 339},
        {.Description = "names of two lines", .HasSecondName = true},
    };
    for (const CStaggered& test : cases) {
        Support::CTableMaker maker(CSRect(100, 100, 700, 100 + 2 * test.RowHeight));
        maker.Kind = SPK_WhiteGap;
        for (const int top : {105, 105 + test.RowHeight}) {
            maker.AddText(CSRect(110, top, test.NameRight, top + 20));
            maker.AddText(CSRect(test.TextLeft, top + test.Stagger, test.TextRight, top + 20 + test.Stagger));
        }
        if (test.HasSecondName)
            maker.AddText(CSRect(110, 130, test.NameRight, 150));
        const Kst::CPtr<CTableStructure> table = maker.Make({test.TextLeft - 5}, {100 + test.RowHeight});
        table->UpdateGrid();
        EXPECT_EQ(IsStaggeredTable(*table), test.IsFound) << test.Description;
    }
}

// Tables without rules whose two rows are set apart by white. They need a text close above, and
// free space below and beside.
TEST(TableSigns, SpacedTables) {
    struct CSpaced {
        const char* Description;
        bool IsFound = false;
        // Lines are 20 pixels high, so 40 leaves the height of a line between the rows, and 39 too
        // little.
        int RowHeight = 40;
        // With a second line in the cell the distances are compared. At 142 the lines are 12
        // pixels apart and the rows 23, which is enough; at 143 it is 13 and 22, and the lines may
        // be rows themselves.
        int LineTop = 0; // of a second line in the first row; 0: none
        // The first text ends at 500. A word up to 40 pixels further belongs to the line, beyond
        // that to another column.
        int WordLeft = 0; // of a second word in it; 0: none
        // May differ from the first text, at 300, by no more than 10 pixels.
        int SecondLeft = 310; // of the text below
        // The text begins at 300, so the white between the columns has to be 25 pixels wide.
        int NameRight = 275;
        // The names begin at 110. A text that ends at 90 is just above them; one that ends at 60
        // is too far away to count.
        int TitleBottom = 90;
        int NextDistance = 30; // of the text that follows
        int NextLeft = 110;
        bool IsDark = false;
    };
    const CSpaced cases[] = {
        {.Description = "rows far apart", .IsFound = true},
        {.Description = "lines of a text", .RowHeight = 39},
        {.Description = "rows further apart than lines",
            .IsFound = true,
            .RowHeight = 75,
            .LineTop = 142,
            .NextDistance = 33},
        {.Description = "lines that are rows", .RowHeight = 75, .LineTop = 143, .NextDistance = 33},
        {.Description = "words of a line", .IsFound = true, .WordLeft = 540},
        {.Description = "words of two columns", .WordLeft = 541},
        {.Description = "text that begins elsewhere", .SecondLeft = 311},
        {.Description = "narrow gap", .NameRight = 276},
        {.Description = "nothing above", .TitleBottom = 60},
        {.Description = "text goes on below", .NextDistance = 29},
        {.Description = "text beside", .NextDistance = -60, .NextLeft = 680},
        {.Description = "dark ground", .IsDark = true},
    };
    for (const CSpaced& test : cases) {
        const int secondTop = 110 + test.RowHeight;
        Support::CTableMaker maker(CSRect(100, 100, 660, secondTop + 30));
        maker.Kind = SPK_WhiteGap;
        for (const int top : {110, secondTop}) {
            maker.AddText(CSRect(110, top, test.NameRight, top + 20))->SetInverted(test.IsDark);
            maker.AddText(CSRect(top == 110 ? 300 : test.SecondLeft, top, 500, top + 20));
        }
        if (test.LineTop != 0)
            maker.AddText(CSRect(300, test.LineTop, 500, test.LineTop + 20));
        if (test.WordLeft != 0)
            maker.AddText(CSRect(test.WordLeft, 110, 600, 130));
        const Kst::CPtr<CTableStructure> table = maker.Make({290}, {secondTop - 5});
        table->UpdateGrid();

        Support::CPageMaker page;
        // Counted from the end of the second row. A distance of -60 with rows 40 apart gives 110,
        // the height of the first row, for the text beside the table.
        const int nextTop = secondTop + 20 + test.NextDistance;
        for (const Kst::CRect& rect : {Kst::CRect{110, test.TitleBottom - 20, 300, test.TitleBottom},
                 Kst::CRect{test.NextLeft, nextTop, test.NextLeft + 100, nextTop + 20}}) {
            page.AddBlackRect(rect);
            page.Description.Words.push_back({rect, u"Text"});
        }
        EXPECT_EQ(IsSpacedTable(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// A line is 16 high, and each row 40. Names begin at 110, texts at 400.
TEST(TableSigns, UnevenLists) {
    struct CList {
        const char* Description;
        bool IsFound = false;
        std::vector<int> NamedRows;
        std::vector<int> TextRows;
        // Moves only the name in row 5 down, which makes the distances between the names uneven.
        int LastNameShift = 0;
        // Names only 60 pixels wide, to 170, are taken for numbers of lines. At 370 they come too
        // close to the texts at 400.
        int NameRight = 300;
        // Texts only 30 pixels wide, to 430, are marks behind the entries of a menu.
        int TextRight = 800;
        // The row may be the second text of a name, but not the one that stands beside the name
        // itself. -1: none.
        int LongRow = -1; // with a text of two lines
        bool AreNamesDark = false;
        // A text beside the list spoils it, but a mark of 15 by 15 pixels at the same height does
        // not.
        CSRect Other = {100, 500, 300, 520}; // text outside
    };
    const std::vector<int> all = {0, 1, 2, 3, 4, 5};
    const CList cases[] = {
        {.Description = "some names with a text", .IsFound = true, .NamedRows = all, .TextRows = {1, 4}},
        {.Description = "one alone", .IsFound = true, .NamedRows = all, .TextRows = {4}},
        {.Description = "all", .NamedRows = all, .TextRows = all},
        {.Description = "uneven distances", .NamedRows = all, .TextRows = {1, 4}, .LastNameShift = 8},
        {.Description = "numbers of lines", .NamedRows = all, .TextRows = {1, 4}, .NameRight = 170},
        {.Description = "marks behind a menu", .NamedRows = all, .TextRows = {1, 4}, .TextRight = 430},
        {.Description = "another name below", .NamedRows = all, .TextRows = {1, 4}, .Other = {110, 340, 300, 356}},
        {.Description = "text beside", .NamedRows = all, .TextRows = {1, 4}, .Other = {20, 145, 70, 165}},
        {.Description = "mark beside",
            .IsFound = true,
            .NamedRows = all,
            .TextRows = {1, 4},
            .Other = {50, 145, 65, 160}},
        {.Description = "several texts", .IsFound = true, .NamedRows = {0, 3}, .TextRows = all},
        {.Description = "text beside a dark menu", .NamedRows = {0, 3}, .TextRows = all, .AreNamesDark = true},
        {.Description = "most texts with a name", .NamedRows = {0, 1, 3, 4}, .TextRows = all},
        {.Description = "first text without a name", .NamedRows = {1, 4}, .TextRows = all},
        {.Description = "second text of two lines",
            .IsFound = true,
            .NamedRows = {0, 4},
            .TextRows = all,
            .LongRow = 1},
        {.Description = "first text of two lines", .NamedRows = {0, 4}, .TextRows = all, .LongRow = 4},
        {.Description = "close to the texts", .NamedRows = {0, 3}, .TextRows = all, .NameRight = 370},
    };
    for (const CList& test : cases) {
        Support::CTableMaker maker(CSRect(100, 100, 900, 350));
        const auto getTop = [](int row) { return 110 + 40 * row; };
        for (const int row : test.NamedRows) {
            const int top = getTop(row) + (row == 5 ? test.LastNameShift : 0);
            maker.AddText(CSRect(110, top, test.NameRight, top + 16))->SetInverted(test.AreNamesDark);
        }
        for (const int row : test.TextRows)
            maker.AddText(CSRect(400, getTop(row), test.TextRight, getTop(row) + 16));
        if (test.LongRow != -1)
            maker.AddText(CSRect(400, getTop(test.LongRow) + 20, test.TextRight, getTop(test.LongRow) + 36));
        // The cuts are the same in all cases and lie between the rows: row 0 ends at 126, its cut
        // is at 148, and row 1 begins at 150.
        const Kst::CPtr<CTableStructure> table = maker.Make({390}, {148, 188, 228, 268, 308});
        Support::CPageMaker page;
        page.AddBlackRect(Kst::CRect(test.Other));
        page.Description.Words.push_back({Kst::CRect(test.Other), u"Text"});
        EXPECT_EQ(IsUnevenList(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// Two rows whose cells have several lines. The rows have to be further apart than the lines within
// them.
TEST(TableSigns, TablesOfLines) {
    struct CLines {
        const char* Description;
        bool IsFound = false;
        // 16 is a third more than the distance between lines, and 15 is already too little.
        int RowsGap = 16; // from line to line there are 12 pixels
        // Two to four lines are accepted; one is too few, and five are a column of text.
        int LinesCount = 2; // of the last cell
        // The names end at 250. The white has to be as wide as a line is high, 20 pixels, so 269
        // is too near.
        int TextLeft = 300;
        int NextLeft = 110; // of the text that follows
        int NextTop = 300;
        bool IsDark = false;
    };
    const CLines cases[] = {
        {.Description = "rows further apart than lines", .IsFound = true},
        {.Description = "rows as lines", .RowsGap = 15},
        {.Description = "cell of one line", .LinesCount = 1},
        {.Description = "cell of several lines", .IsFound = true, .LinesCount = 4},
        {.Description = "column of text", .LinesCount = 5},
        {.Description = "narrow white", .TextLeft = 269},
        {.Description = "text below", .NextTop = 250},
        {.Description = "text beside", .NextLeft = 680, .NextTop = 130},
        {.Description = "dark ground", .IsDark = true},
    };
    for (const CLines& test : cases) {
        const int secondTop = 162 + test.RowsGap;
        // The first cell of the second row has two lines in any case, so the table is never lower
        // than these.
        const int bottom = secondTop + 32 * std::max(test.LinesCount, 2);
        Support::CTableMaker maker(CSRect(100, 100, 660, bottom));
        maker.Kind = SPK_WhiteGap;
        for (const int top : {110, 142, secondTop, secondTop + 32})
            maker.AddText(CSRect(110, top, 250, top + 20))->SetInverted(test.IsDark);
        for (const int top : {110, 142})
            maker.AddText(CSRect(test.TextLeft, top, 500, top + 20));
        for (int i = 0; i < test.LinesCount; i++)
            maker.AddText(CSRect(test.TextLeft, secondTop + 32 * i, 500, secondTop + 32 * i + 20));
        const Kst::CPtr<CTableStructure> table = maker.Make({260}, {170});
        table->UpdateGrid();

        Support::CPageMaker page;
        // Each line beyond the second moves the text down by 32 as well. Its distance to the table
        // stays the same, and a case changes only the number of lines.
        const int nextTop = test.NextTop + (test.LinesCount > 2 ? 32 * (test.LinesCount - 2) : 0);
        const Kst::CRect next(test.NextLeft, nextTop, test.NextLeft + 100, nextTop + 20);
        page.AddBlackRect(next);
        page.Description.Words.push_back({next, u"Text"});
        EXPECT_EQ(IsTableOfLines(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// The distance to the following text is compared with that between the titles and the row. Titles
// that end at 120 leave 10 pixels, and a text 26 below the row passes while 25 fails. Titles that
// end at 100 leave 30, and then 40 pass while 38 fail.
TEST(TableSigns, RowsBelowCentredTitles) {
    const struct {
        const char* Description;
        int TitlesTop;
        int NextTop;
        bool AreTitlesDark;
        bool IsFound;
    } cases[] = {
        {"single row", 100, 176, false, true},
        {"first of several rows", 100, 175, false, false},
        {"row far below the titles", 80, 190, false, true},
        {"as far from the next row", 80, 188, false, false},
        {"captions of pictures", 100, 176, true, false},
    };
    for (const auto& test : cases) {
        Support::CTableMaker maker(CSRect(100, 80, 554, 150));
        maker.Kind = SPK_WhiteGap;
        // Each title is 40 pixels wide and centred over its cell: 150 is the middle of the text
        // from 100 to 200, and 380 that of the text from 206 to 554.
        for (const int left : {130, 360})
            maker.AddText(CSRect(left, test.TitlesTop, left + 40, test.TitlesTop + 20))
                ->SetInverted(test.AreTitlesDark);
        maker.AddText(CSRect(100, 130, 200, 150));
        maker.AddText(CSRect(206, 130, 554, 150));
        const Kst::CPtr<CTableStructure> table = maker.Make({203}, {125});
        table->UpdateGrid();
        Support::CPageMaker page;
        const Kst::CRect next(110, test.NextTop, 300, test.NextTop + 20);
        page.AddBlackRect(next);
        page.Description.Words.push_back({next, u"Text"});
        EXPECT_EQ(IsRowBelowCentredTitles(*table, *page.Build()->GetExtractedObjects()), test.IsFound)
            << test.Description;
    }
}

// Grids of two by two cells with text in each, between crossing rules that end with the table.
TEST(TableSigns, RuledGrids) {
    const struct {
        const char* Description;
        int TextsCount = 4;
        unsigned Kind = SPK_BlackSeparator;
        // Rules may stick out by 5 pixels at the right and at the bottom. From 6 on they lead to
        // further cells outside the table.
        int RuleRight = 500;
        int RuleBottom = 200;
        bool IsFound = false;
    } cases[] = {
        {.Description = "text in all cells", .IsFound = true},
        {.Description = "cell without text", .TextsCount = 3},
        {.Description = "white between cells", .Kind = SPK_WhiteGap},
        {.Description = "ends that stick out a little", .RuleRight = 505, .RuleBottom = 205, .IsFound = true},
        {.Description = "further columns", .RuleRight = 506},
        {.Description = "further rows", .RuleBottom = 206},
    };
    for (const auto& test : cases) {
        Support::CTableMaker maker(CSRect(100, 100, 500, 200));
        for (int i = 0; i < test.TextsCount; i++) {
            // The texts fill the upper row first, from left to right, so with three of them the
            // last cell is empty.
            const int left = i % 2 == 0 ? 110 : 310;
            const int top = i < 2 ? 115 : 165;
            maker.AddText(CSRect(left, top, left + 100, top + 20));
        }
        maker.Kind = test.Kind;
        const Kst::CPtr<CTableStructure> table = maker.Make({300}, {150});
        Support::CPageMaker page;
        // Both rules are drawn on the page whatever the kind of the cuts, so "white between cells"
        // is refused for its cuts alone.
        page.AddHorzRule(100, 150, test.RuleRight);
        page.AddVertRule(300, 100, test.RuleBottom);
        EXPECT_EQ(IsRuledGrid(*table, *page.Build()->GetExtractedObjects()), test.IsFound) << test.Description;
    }
}

// A sign lifts the quality to a fixed value of its own, 576 for the headed row and 960 for the
// list. It does so only from a least quality on, 358 and 77, and never lowers one that is already
// higher.
TEST(TableSigns, RaiseQuality) {
    Support::CPageMaker maker;
    maker.TextSize = 26;
    maker.AddLine(100, 140, u"harbour");
    maker.AddLine(500, 140, u"people");
    maker.TextSize = 20;
    maker.AddLine(100, 200, u"bridge");
    maker.AddLine(500, 200, u"boats");
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CTableStructure> headedRow = analyze({80, 80, 660, 220}, *page);

    Support::CTableMaker listMaker(CSRect(100, 100, 1100, 220));
    listMaker.AddText(CSRect(110, 110, 860, 130));
    listMaker.AddText(CSRect(125, 145, 500, 165));
    // Made before the kind is changed, so that this cut keeps the default kind of the maker and
    // not that of a white gap.
    const Kst::CPtr<CSplitPoint> rule = listMaker.MakeSplitPoint(false, 140);
    listMaker.Kind = SPK_WhiteGap;
    const Kst::CPtr<CTableStructure> list = listMaker.MakeFromSplits({}, {rule});
    const Kst::CPtr<Scrivo::IPageObjects> emptyPage = Support::CPageMaker().Build();

    const struct {
        // The cases hold references only. The pointers above own the tables and pages and have to
        // stay until the loop has ended.
        const CTableStructure& Table;
        Scrivo::IPageObjects& Page;
        int Quality;
        int Raised;
    } cases[] = {
        {*headedRow, *page, 357, 357},
        {*headedRow, *page, 358, 576},
        {*headedRow, *page, 577, 577},
        {*list, *emptyPage, 76, 76},
        {*list, *emptyPage, 77, 960},
        {*list, *emptyPage, 961, 961},
    };
    for (const auto& test : cases)
        EXPECT_EQ(RaiseQualityBySigns(test.Quality, test.Table, *test.Page.GetExtractedObjects()), test.Raised)
            << test.Quality;
}
