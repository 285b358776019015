#include "Finders/Tables/Structures/TitledTableMaker.h"

#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

struct CLine {
    int Left;
    const char16_t* Text;
    bool IsNextBeside = false; // the next text stands on the same base line
    int Rise = 0; // above the base line
};

struct CCase {
    const char* What;
    std::vector<CLine> Lines;
    int RowsCount; // 0: no table
    int CellsCount;
    int RuleLeft = 100;
    int TitleLeft = 100;
    int Right = 1000; // of the area, beyond which lines may reach
};

Kst::CPtr<CTableStructure> makeTable(
    const Support::CPageMaker& maker, int bottom, int right = 1000, int ruleLeft = 100) {
    const CSRect rect(100, 100, 1000, bottom);
    CTableStructuresGeneratorsCommonParams params;
    params.Rect = CSRect(100, 100, right, bottom);
    params.PageObjects = maker.Build();
    params.Lines = CLinesBuilderForTableAnalysis(CreateRegion(rect).Ptr(), params.PageObjects.Ptr()).BuildLines();
    params.LineHeight = 30;
    params.WordHeight = 20;
    params.HorzSplitPoints.Add(new CSplitPoint(false, {ruleLeft, 160, 1000, 163}, SPK_BlackSeparator));
    return MakeTitledTableStructure(params);
}

// Rows of 50 pixels below a title and a rule up to 1000.
Kst::CPtr<CTableStructure> makeTable(const CCase& test) {
    Support::CPageMaker maker;
    maker.AddLine(test.TitleLeft, 140, u"Harbour");
    int baseLine = 210;
    for (const CLine& line : test.Lines) {
        maker.AddLine(line.Left, baseLine - line.Rise, line.Text);
        baseLine += line.IsNextBeside ? 0 : 50;
    }
    return makeTable(maker, baseLine, test.Right, test.RuleLeft);
}

}

TEST(TitledTableMaker, FindsNamesAndTexts) {
    const CCase cases[] = {
        {"names and texts", {{120, u"ship", true}, {300, u"large boats"}, {130, u"sea", true}, {300, u"water"}}, 3, 5},
        {"a text below a name", {{120, u"ship", true}, {300, u"large boats"}, {300, u"on the water"}}, 3, 5},
        {"one that goes on below a full line",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the harbour"}, {300, u"evening"}}, 2, 3},
        {"a text below a full line that ends with a bracket",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the (harbour)"}, {300, u"evening light"}},
            3, 5},
        {"the same two lines below the name",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the harbour"},
                {300, u"of the old village and all the people in the (sea)"}, {300, u"evening light"}},
            3, 5},
        {"a single word below the bracket",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the (harbour)"}, {300, u"evening"}}, 2, 3},
        {"another bracket below it",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the (harbour)"}, {300, u"(evening light"}},
            2, 3},
        {"the same beside a text that goes on and ends otherwise",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the harbour"}, {300, u"evening"},
                {120, u"ship", true}, {300, u"all the large boats that stand in the (harbour)"},
                {300, u"evening light"}},
            3, 5},
        {"the same, and a text that surely stands below its name",
            {{120, u"ship", true}, {300, u"all the large boats that stand in the harbour"}, {300, u"evening"},
                {120, u"ship", true}, {300, u"all the large boats that stand in the (harbour)"},
                {300, u"evening light"}, {120, u"ship", true}, {300, u"boats"}, {300, u"sea"}},
            7, 13},
        {"a bracket alone", {{120, u"ship", true}, {300, u"large boats ("}, {300, u")"}, {300, u"water"}}, 3, 5},
        {"a raised mark behind a name",
            {{120, u"ship", true}, {240, u"-", true, 18}, {300, u"large boats"}, {130, u"sea", true}, {300, u"water"}},
            3, 5},
        {"indented lines and a closing mark",
            {{120, u"ship", true}, {300, u"boats {"}, {330, u"small"}, {330, u"large"}, {300, u"}"}, {300, u"water"}},
            3, 5},
        {"a text below a full line, as below most names",
            {{120, u"ship", true}, {300, u"boats"}, {300, u"sea"}, {120, u"ship", true}, {300, u"boats"}, {300, u"sea"},
                {120, u"ship", true}, {300, u"all the large boats that stand in the harbour"}, {300, u"evening"}},
            7, 13},
        {"a full line that goes on to its bracket, beside them",
            {{120, u"ship", true}, {300, u"boats"}, {300, u"sea"}, {120, u"ship", true}, {300, u"boats"}, {300, u"sea"},
                {120, u"ship", true}, {300, u"all the large boats that stand in the harbour"}, {300, u"(evening)"}},
            6, 11},
        {"a text across both columns",
            {{120, u"ship", true}, {300, u"large boats"}, {120, u"boats of the other harbour"}}, 3, 4},
        {"one with a word where the texts begin",
            {{120, u"ship", true}, {300, u"large boats"}, {120, u"ship", true}, {300, u"water"},
                {138, u"boathouse of the harbour"}},
            4, 6},
        {"the same below a single name",
            {{120, u"ship", true}, {300, u"large boats"}, {138, u"boathouse of the harbour"}}, 3, 4},
        {"a short one alone", {{120, u"harbour", true}, {300, u"large boats"}, {120, u"sea"}}, 3, 4},
        {"a name alone", {{120, u"harbour", true}, {300, u"large boats"}, {120, u"harbour"}}, 3, 5},
        {"the next title",
            {{120, u"ship", true}, {300, u"large boats"}, {100, u"Village"}, {120, u"ship", true}, {300, u"boats"}}, 2,
            3},
        {"words of a text", {{120, u"large boats"}, {120, u"large boats on the water"}}, 0, 0},
        {"a remark before the names", {{100, u"boats of the harbour"}, {120, u"ship", true}, {300, u"large boats"}}, 3,
            4},
        {"two lines before them",
            {{100, u"boats of the harbour"}, {100, u"and the sea"}, {120, u"ship", true}, {300, u"large boats"}}, 0, 0},
        {"text that is not indented", {{102, u"ship", true}, {300, u"large boats"}}, 0, 0},
        {"names far from the title", {{221, u"ship", true}, {400, u"large boats"}}, 0, 0},
        {"a text far behind the others", {{120, u"ship", true}, {300, u"boats"}, {430, u"large boats"}}, 0, 0},
        {"a short rule", {{120, u"ship", true}, {300, u"large boats"}}, 0, 0, 200},
        {"a title in the middle", {{220, u"ship", true}, {400, u"large boats"}}, 0, 0, 100, 200},
        {"texts outside of the area", {{120, u"all the large boats that stand", true}, {520, u"large boats"}}, 0, 0,
            100, 100, 400},
    };
    for (const CCase& test : cases) {
        const Kst::CPtr<CTableStructure> table = makeTable(test);
        EXPECT_EQ(table == nullptr ? 0 : table->GetRowsCount(), test.RowsCount) << test.What;
        EXPECT_EQ(table == nullptr ? 0 : table->GetCells().GetCellsCount(), test.CellsCount) << test.What;
    }
}

// The parts of a declaration have names and texts of their own, which make no columns.
TEST(TitledTableMaker, FindsColumnsBesidePartsInBrackets) {
    struct CParts {
        const char* What;
        const char16_t* End;
        int EndLeft = 120;
        int TextsLeft = 400;
    };
    const CParts cases[] = {
        {.What = "bracket and name", .End = u") water"},
        {.What = "brackets alone", .End = u"))"},
        {.What = "no other bracket", .End = u"water", .TextsLeft = 230},
        {.What = "bracket of something else", .End = u") water", .EndLeft = 110, .TextsLeft = 230},
    };
    for (const CParts& test : cases) {
        const Kst::CPtr<CTableStructure> table = makeTable({test.What,
            {{120, u"ship", true}, {400, u"boats"}, {120, u"sea ("}, {140, u"ship", true}, {230, u"boats"},
                {140, u"ship", true}, {230, u"boats"}, {test.EndLeft, test.End}},
            6, 0});
        ASSERT_NE(table, nullptr) << test.What;
        const CSRect& gap = table->GetGrid().GetVertSplits().First()->GetSplitPoint().GetRect();
        EXPECT_EQ(gap.Right, test.TextsLeft) << test.What;
    }
}

TEST(TitledTableMaker, BeginsRowsAtBoldPrint) {
    struct CPrintedRow {
        const char* What;
        int TextSize;
        const char16_t* TextAbove;
        int RowsCount;
        int TextSizeAbove = 26;
    };
    const CPrintedRow cases[] = {
        {"bold", 26, u"(of the old village and all the people there)so", 4},
        {"light", 20, u"(of the old village and all the people there)so", 3},
        {"bold in open brackets", 26, u"(of the old village and all the people there", 3},
        {"bold without brackets above", 26, u"of the old village and all the people there so", 3},
        {"all in one print", 20, u"(of the old village and all the people there)so", 3, 20},
    };
    for (const CPrintedRow& test : cases) {
        Support::CPageMaker maker;
        maker.AddLine(100, 140, u"Harbour");
        const auto addText = [&maker](int baseLine, int textSize, const char16_t* text) {
            maker.TextSize = textSize;
            const int right = maker.AddLine(300, baseLine, u"boats").Right;
            maker.TextSize = 20;
            maker.AddLine(right + maker.GetWordSpace(), baseLine, text);
        };
        maker.AddLine(120, 210, u"ship");
        addText(210, test.TextSizeAbove, u"on the water");
        maker.AddLine(120, 260, u"ship");
        addText(260, test.TextSizeAbove, test.TextAbove);
        addText(310, test.TextSize, u"in the light");
        EXPECT_EQ(makeTable(maker, 360)->GetRowsCount(), test.RowsCount) << test.What;
    }
}

// Names of one width 36 pixels before their texts, below a title in larger print. Capitals are 29 pixels high.
TEST(TitledTableMaker, FindsBoldTitlesWithoutRule) {
    struct CBoldTitle {
        const char* What;
        bool IsFound = false;
        int TitleSize = 28;
        const char16_t* Title = u"Harbour";
        int TitleBottom = 140;
        int NameLeft = 120;
        const char16_t* Name = u"ship";
        const char16_t* SecondName = u"ship";
        int Gap = 36;
        int RowsCount = 2;
        int LineHeight = 30;
        int TitleGap = 0; // before a second word
        int WordGap = 11; // in the texts
    };
    const CBoldTitle cases[] = {
        {.What = "larger title", .IsFound = true},
        {.What = "print of the rows", .TitleSize = 20},
        {.What = "title close to the rows", .TitleBottom = 165},
        {.What = "title far above", .TitleBottom = 90},
        {.What = "rows that begin where the title does", .NameLeft = 100},
        {.What = "rows further in", .IsFound = true, .NameLeft = 220},
        {.What = "rows far to the right", .NameLeft = 221},
        {.What = "names that end at two places", .SecondName = u"shipping"},
        {.What = "marks of a list", .Name = u"i", .SecondName = u"i"},
        {.What = "narrow white", .Gap = 30},
        {.What = "narrow white beside many names", .Gap = 30, .RowsCount = 5},
        {.What = "wide white", .Gap = 76},
        {.What = "larger lines elsewhere", .IsFound = true, .LineHeight = 45},
        {.What = "a row above the others", .TitleSize = 24, .LineHeight = 45, .TitleGap = 42},
        {.What = "one row", .IsFound = true, .RowsCount = 1},
        {.What = "one row of a sentence", .RowsCount = 1, .WordGap = 32},
        {.What = "several rows of wide spaces", .IsFound = true, .WordGap = 32},
        {.What = "one row with a long name", .Name = u"shippingharbourvillage", .RowsCount = 1},
    };
    for (const CBoldTitle& test : cases) {
        Support::CPageMaker maker;
        maker.TextSize = test.TitleSize;
        const Kst::CRect title = maker.AddLine(100, test.TitleBottom, test.Title);
        if (test.TitleGap > 0)
            maker.AddLine(title.Right + test.TitleGap, test.TitleBottom, test.Title);
        maker.TextSize = 20;
        int baseLine = 210;
        int textsLeft = 0;
        for (int i = 0; i < test.RowsCount; i++, baseLine += 50) {
            const Kst::CRect name = maker.AddLine(test.NameLeft, baseLine, i == 1 ? test.SecondName : test.Name);
            textsLeft = std::max(textsLeft, name.Right + test.Gap);
        }
        for (int i = 0; i < test.RowsCount; i++) {
            int left = textsLeft;
            for (const char16_t* word : {u"large", u"boats", u"on", u"the", u"water"})
                left = maker.AddLine(left, 210 + 50 * i, word).Right + test.WordGap;
        }
        const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
        const CSRect rect(100, 50, 1400, baseLine);
        const Kst::CPtr<CLineFragments> lines =
            CLinesBuilderForTableAnalysis(CreateRegion(rect).Ptr(), page.Ptr()).BuildLines();
        EXPECT_EQ(HasProminentTitle(rect, *lines, test.LineHeight, *page->GetExtractedObjects()), test.IsFound)
            << test.What;
    }
}
