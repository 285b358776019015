#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Session/Mending/TablesInText.h"
#include "Support/PageMaker.h"
#include <functional>
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <RegionTools.h>
#include <TextOrientation.h>
#include <vector>

using namespace Folian;

namespace {

struct CText {
    int Left;
    int Line;
    const char16_t* Text;
};

constexpr int LineStep = 45;

Support::CPageMaker makePage(const std::vector<CText>& texts, int textSize = Support::CPageMaker().TextSize) {
    Support::CPageMaker maker;
    maker.TextSize = textSize;
    for (const CText& text : texts)
        maker.AddLine(text.Left, 300 + LineStep * text.Line, text.Text);
    return maker;
}

struct CTableSize {
    int RowsCount;
    int ColumnsCount;

    bool operator==(const CTableSize&) const = default;
};

using CAdd = std::function<void(Scrivo::IPageObjects&, IPageRecognizer*, CFoundLayout&)>;

// Of the tables that are taken out of the text of the whole page.
std::vector<CTableSize> takeTables(const Support::CPageMaker& maker, const CAdd& add) {
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    const Kst::CPtr<CFoundTextBlock> text = new CFoundTextBlock(CreateRegion(Kst::CRect(50, 100, 1500, 1100)).Ptr());
    text->SetTextOrientation(Kst::CreateObject<Scrivo::ITextOrientation>(u"Scrivo.TextOrientation").Ptr());
    layout->GetRoot()->AddBlock(text.Ptr());
    add(*page, recognizer.Ptr(), *layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    std::vector<CTableSize> sizes;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        if (block->GetType() != FBT_Table)
            continue;
        const auto& table = Kst::ClassCast<const CFoundTableBlock>(block);
        sizes.push_back({table.GetHorzSplitsCount() + 1, table.GetVertSplitsCount() + 1});
    }
    return sizes;
}

// None without rows.
std::vector<CTableSize> expectTable(int rowsCount, int columnsCount) {
    return rowsCount == 0 ? std::vector<CTableSize>() : std::vector<CTableSize>{{rowsCount, columnsCount}};
}

struct CCase {
    const char* Name;
    std::vector<CText> Texts;
    int RowsCount; // 0: no table
    int ColumnsCount;
};

struct CRow {
    const char16_t* Kind;
    const char16_t* Name;
    const char16_t* Note = u"";
};

struct CSection {
    std::vector<CRow> Rows;
    int NamesLeft = 500;
    int KindsGap = 12;
    int TitleSize = 30;
};

// All cells of the tables of the page.
int countCells(const std::vector<CSection>& sections) {
    Support::CPageMaker maker;
    int baseLine = 200;
    for (const CSection& section : sections) {
        maker.TextSize = section.TitleSize;
        maker.AddLine(100, baseLine, u"Things");
        maker.TextSize = 20;
        baseLine += 100;
        for (const CRow& row : section.Rows) {
            const int kindWidth = Support::CPageMaker().AddLine(0, 100, row.Kind).Width();
            maker.AddLine(section.NamesLeft - section.KindsGap - kindWidth, baseLine, row.Kind);
            maker.AddLine(section.NamesLeft, baseLine, row.Name);
            maker.AddLine(1000, baseLine, row.Note);
            baseLine += maker.GetLineStep();
        }
        baseLine += 50;
    }
    const auto add = [](Scrivo::IPageObjects& page, IPageRecognizer*, CFoundLayout& layout) {
        AddKindsWithNames(page, layout);
    };
    int count = 0;
    for (const CTableSize& table : takeTables(maker, add))
        count += table.RowsCount * table.ColumnsCount;
    return count;
}

}

TEST(TablesInText, PartsArgumentsFromNames) {
    const CText name = {100, 1, u"int move("};
    const CText from = {250, 1, u"Point from,"};
    const std::vector<CCase> cases = {
        {"two arguments", {name, from, {250, 2, u"Point to);"}, {100, 3, u"moves a thing"}}, 2, 2},
        {"a bracket among them", {name, from, {250, 2, u"Filter(*) of,"}, {250, 3, u"..."}, {280, 3, u");"}}, 3, 2},
        {"brackets below each other and a far word",
            {{100, 1, u"int move"}, {234, 1, u"("}, from, {500, 1, u"in"}, {250, 2, u"Point to"}, {234, 3, u")"}}, 3,
            4},
        {"one argument", {name, {250, 1, u"Point to);"}, {250, 2, u"moves a thing"}}, 0, 0},
        {"no bracket", {{100, 1, u"int move"}, from, {250, 2, u"Point to);"}}, 0, 0},
        {"a bracket that stays open", {name, from, {250, 2, u"Point to"}}, 0, 0},
        {"a statement of a program", {{100, 0, u"int step;"}, name, from, {250, 2, u"Point to);"}}, 0, 0},
        {"a line that begins elsewhere", {name, from, {180, 2, u"Point over,"}, {250, 3, u"Point to);"}}, 0, 0},
        {"a remark in brackets", {{230, 1, u"("}, from, {250, 2, u"Point to)"}}, 0, 0},
    };
    for (const CCase& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        EXPECT_EQ(takeTables(makePage(testCase.Texts), AddArgumentTables),
            expectTable(testCase.RowsCount, testCase.ColumnsCount));
    }
}

TEST(TablesInText, FindsTextsThatBeginAtOnePlace) {
    const CText title = {100, 0, u"Parameters"};
    const CText shortName = {150, 1, u"to"};
    const CText shortText = {250, 1, u"is where it goes"};
    const CText longName = {150, 2, u"speed"};
    const CText longText = {250, 2, u"tells how fast it goes"};
    const struct {
        const char* Name;
        std::vector<CText> Texts;
        int RowsCount;
    } cases[] = {
        {"two names", {title, shortName, shortText, longName, longText, {100, 3, u"Returns"}}, 2},
        {"a text of two lines",
            {title, shortName, shortText, {250, 2, u"and stays"}, {150, 3, u"speed"}, {250, 3, u"tells how fast"}}, 2},
        {"names with colons", {title, {150, 1, u"to:"}, shortText, {150, 2, u"path"}, {228, 2, u":"}, longText}, 2},
        {"names of one width", {title, {150, 1, u"pause"}, shortText, longName, longText}, 0},
        {"text of another place", {title, shortName, {240, 1, u"is where it goes"}, longName, longText}, 0},
        {"lines that go on below", {title, shortName, shortText, longName, longText, {150, 3, u"and much more"}}, 0},
        {"lines that begin above", {{150, 0, u"and much more"}, shortName, shortText, longName, longText}, 0},
        {"columns that begin above",
            {{100, 0, u"a"}, {150, 0, u"from"}, {250, 0, u"is where"}, shortName, shortText, longName, longText}, 0},
        {"a line between them that begins before the names",
            {title, shortName, shortText, {100, 2, u"of"}, {150, 3, u"speed"}, {250, 3, u"tells how fast"}}, 0},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        EXPECT_EQ(takeTables(makePage(testCase.Texts), AddNamedTexts), expectTable(testCase.RowsCount, 2));
    }
}

TEST(TablesInText, FindsTablesWhoseNamesBeginAtOnePlace) {
    const std::vector<CRow> calls = {{u"picture", u"make"}, {u"none", u"remove"}};
    const std::vector<CRow> types = {{u"constant", u"type"}, {u"", u"model"}};
    const struct {
        const char* Name;
        std::vector<CSection> Sections;
        int CellsCount;
    } cases[] = {
        {"two tables", {{calls}, {types}}, 8},
        {"a table and a single row", {{calls}, {{{u"constant", u"size"}}}}, 4},
        {"notes far behind the names", {{calls}, {{{u"none", u"run", u"last"}, {u"none", u"remove", u"first"}}}}, 10},
        {"a table alone", {{calls}}, 0},
        {"names that begin at two places", {{calls}, {types, 520}}, 0},
        {"kinds far from their names", {{calls}, {types, 500, 40}}, 0},
        {"kinds that all begin at one place", {{{{u"none", u"run"}, {u"none", u"remove"}}}, {{{u"none", u"size"}}}}, 0},
        {"kinds as narrow as bullets", {{calls}, {{{u"o", u"size"}, {u"o", u"mover"}}}}, 0},
        {"bullets and numbers", {{calls}, {{{u". 2.1", u"size"}, {u". 2.2", u"mover"}}}}, 0},
        {"titles as large as the rows", {{calls}, {types, 500, 12, 20}}, 0},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        EXPECT_EQ(countCells(testCase.Sections), testCase.CellsCount);
    }
}

TEST(TablesInText, FindsFieldsInRowsThatStandApart) {
    const CText kind = {100, 0, u"Kind:"};
    const CText boat = {400, 0, u"boat"};
    const CText since = {100, 2, u"Since:"};
    const std::vector<CCase> cases = {
        {"two names", {kind, boat, since, {400, 2, u"March"}}, 2, 2},
        {"a row without a name, whose text goes on", {kind, boat, {400, 2, u"goes to"}, {400, 3, u"town"}}, 2, 2},
        {"rows as close as lines", {kind, boat, {100, 1, u"Since:"}, {400, 1, u"March"}}, 0, 0},
        {"names without colons", {{100, 0, u"Kind"}, boat, {100, 2, u"Since"}, {400, 2, u"March"}}, 0, 0},
        {"texts that begin at two places", {kind, boat, since, {420, 2, u"March"}}, 0, 0},
        {"texts close to their names", {kind, {200, 0, u"boat"}, {100, 2, u"Sort:"}, {200, 2, u"sail"}}, 0, 0},
        {"one row", {kind, boat}, 0, 0},
    };
    const auto add = [](Scrivo::IPageObjects& page, IPageRecognizer* recognizer, CFoundLayout& layout) {
        AddSpacedFields(page, recognizer, layout);
    };
    for (const CCase& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        EXPECT_EQ(
            takeTables(makePage(testCase.Texts, 24), add), expectTable(testCase.RowsCount, testCase.ColumnsCount));
    }
}

TEST(TablesInText, FindsTablesBelowCentredTitles) {
    const struct {
        const char* Name;
        int RowsCount = 3; // 0: no table
        int TitlesShift = 0;
        int SecondNameLeft = 100;
        bool IsLastTitleWide = false;
        bool HasSecondRow = true;
        int KnownColumns = 0; // of a table that was found there; 0: none
    } cases[] = {
        {.Name = "columns a space apart"},
        {.Name = "titles beside the middle", .RowsCount = 0, .TitlesShift = 6},
        {.Name = "names that begin at two places", .RowsCount = 0, .SecondNameLeft = 108},
        {.Name = "a title as wide as its column", .RowsCount = 0, .IsLastTitleWide = true},
        {.Name = "a single row", .RowsCount = 0, .HasSecondRow = false},
        {.Name = "a table that lacks a column", .KnownColumns = 1},
        {.Name = "a table with all columns", .RowsCount = 2, .KnownColumns = 2},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        Support::CPageMaker maker;
        const CSRect name = CSRect(maker.AddLine(100, 345, u"a long name of things"));
        const int textLeft = name.Right + 8;
        const CSRect text = CSRect(maker.AddLine(textLeft, 345, u"tells what they are"));
        if (testCase.HasSecondRow) {
            maker.AddLine(testCase.SecondNameLeft, 390, u"other");
            maker.AddLine(textLeft, 390, u"is more");
        }
        const auto addTitle = [&](const CSRect& column, const char16_t* title) {
            const int width = Support::CPageMaker().AddLine(0, 100, title).Width();
            maker.AddLine((column.Left + column.Right - width) / 2 + testCase.TitlesShift, 300, title);
        };
        addTitle(name, u"Name");
        addTitle(text, testCase.IsLastTitleWide ? u"tells what they are" : u"Use");
        const auto add = [&](Scrivo::IPageObjects& page, IPageRecognizer*, CFoundLayout& layout) {
            if (testCase.KnownColumns != 0) {
                const CSRect rect(100, 270, text.Right, 400);
                const Kst::CPtr<CFoundTableBlock> known = new CFoundTableBlock(rect);
                known->SetHorzSplits({new CSplitPoint(false, {rect.Left, 305, rect.Right, 306}, SPK_WhiteGap)});
                if (testCase.KnownColumns == 2)
                    known->SetVertSplits({new CSplitPoint(true, {name.Right, 270, textLeft, 400}, SPK_WhiteGap)});
                layout.GetRoot()->AddBlock(known.Ptr());
            }
            EXPECT_EQ(AddTablesBelowCentredTitles(page, layout), testCase.KnownColumns == 1);
        };
        EXPECT_EQ(takeTables(maker, add), expectTable(testCase.RowsCount, 2));
    }
}

TEST(TablesInText, FindsTablesBelowTabs) {
    const std::vector<CText> simple = {
        {100, 290, u"Kind"}, {500, 290, u"Name"}, {100, 340, u"boat"}, {500, 340, u"sea"}};
    const struct {
        const char* Name;
        std::vector<CText> Texts; // with their base lines
        int RowsCount;
        int ColumnsCount = 2;
        int GroundRight = 230;
        bool IsGroundKnown = true;
        int TabLeft = 100;
        const char16_t* ChosenTab = u"";
    } cases[] = {
        {"a tab", simple, 2},
        {.Name = "letters up to the edge of the ground", .Texts = simple, .RowsCount = 2, .IsGroundKnown = false},
        {.Name = "a light tab before it",
            .Texts = simple,
            .RowsCount = 2,
            .GroundRight = 330,
            .TabLeft = 200,
            .ChosenTab = u"All"},
        {.Name = "a dark tab further right", .Texts = simple, .RowsCount = 0, .GroundRight = 330, .TabLeft = 200},
        {.Name = "a light text far before it",
            .Texts = simple,
            .RowsCount = 0,
            .GroundRight = 630,
            .TabLeft = 500,
            .ChosenTab = u"All"},
        {.Name = "a bar across the page", .Texts = simple, .RowsCount = 0, .GroundRight = 1200},
        {"titles that begin elsewhere", {{150, 290, u"Kind"}, {500, 290, u"Name"}, {150, 340, u"boat"}}, 0},
        {"lines in rows that stand apart",
            {{100, 290, u"Kind"}, {500, 290, u"Name"}, {100, 325, u"of it"}, {100, 400, u"boat"}, {500, 400, u"sea"},
                {100, 435, u"ship"}, {500, 435, u"lake"}},
            2},
        {"lines below the first column",
            {{100, 290, u"Kind"}, {500, 290, u"Name"}, {100, 325, u"boat"}, {500, 325, u"sea"}, {500, 360, u"lake"}},
            2},
        {"titles in the middle and an empty column",
            {{100, 290, u"Kind"}, {560, 290, u"Name"}, {900, 290, u"Note"}, {100, 340, u"boat"},
                {400, 340, u"all boats of the village"}},
            2, 3},
        {"a text below two titles",
            {{100, 290, u"Kind"}, {500, 290, u"Name"}, {100, 340, u"all the large boats of the old harbour"}}, 0},
        {"text far below", {{100, 290, u"Kind"}, {500, 290, u"Name"}, {100, 440, u"boat"}, {500, 440, u"sea"}}, 0},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.Name);
        Support::CPageMaker maker;
        const Kst::CRect ground = maker.AddDarkArea({testCase.TabLeft - 15, 200, testCase.GroundRight, 245});
        if (testCase.IsGroundKnown)
            maker.Description.InvertedZones.push_back(ground);
        maker.AddLine(100, 232, testCase.ChosenTab);
        maker.AddLine(testCase.TabLeft, 232, u"Things");
        for (const CText& text : testCase.Texts)
            maker.AddLine(text.Left, text.Line, text.Text);
        const auto add = [](Scrivo::IPageObjects& page, IPageRecognizer*, CFoundLayout& layout) {
            AddTablesBelowTabs(page, layout);
        };
        EXPECT_EQ(takeTables(maker, add), expectTable(testCase.RowsCount, testCase.ColumnsCount));
    }
}

TEST(TablesInText, EndsTablesAtTheNextTab) {
    for (const int secondLeft : {100, 500}) {
        Support::CPageMaker maker;
        for (const CText& tab : {CText{100, 172, u"Things"}, CText{secondLeft, 376, u"Others"}}) {
            maker.Description.InvertedZones.push_back(
                maker.AddDarkArea({tab.Left - 15, tab.Line - 32, tab.Left + 130, tab.Line + 8}));
            maker.AddLine(tab.Left, tab.Line, tab.Text);
        }
        for (const int line : {240, 290, 340, 410, 460}) {
            maker.AddLine(100, line, u"Kind");
            maker.AddLine(500, line, u"Name");
            maker.AddLine(800, line, u"Note");
        }
        const auto add = [](Scrivo::IPageObjects& page, IPageRecognizer*, CFoundLayout& layout) {
            AddTablesBelowTabs(page, layout);
        };
        EXPECT_EQ(takeTables(maker, add).size(), secondLeft == 100 ? 2 : 0) << secondLeft;
    }
}
