#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/FalseTablesMender.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <Region.h>
#include <string>
#include <utility>
#include <vector>

using namespace Folian;

namespace {

constexpr int Pitch = 60;
constexpr int ColumnWidth = 250;

// A page with a list in each column, of so many lines below a heading, and a table of the first columns and rows.
struct CPage {
    std::vector<int> Lists;
    int TableColumns;
    int TableRows = 6;
    unsigned SplitKind = SPK_WhiteGap;
    int EmptyLine = -1; // of the first list
    int LineStep = Pitch;
};

// A table with columns that begin at these places.
Kst::CPtr<CFoundTableBlock> makeTable(const CSRect& rect, const std::vector<int>& columns, unsigned splitKind) {
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
    CFoundTableBlock::CSplits splits;
    for (const int x : columns)
        splits.Add(new CSplitPoint(true, CSRect(x, rect.Top, x + 1, rect.Bottom), splitKind));
    table->SetVertSplits(splits);
    return table;
}

// What becomes of the table.
std::vector<TFoundBlockType> mend(const Support::CPageMaker& maker, const Kst::CPtr<CFoundTableBlock>& table) {
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(table.Ptr());
    const auto page = maker.Build();
    const auto recognizer = Kst::CreateObject<IPageBuilder>(u"Folian.PageBuilder")->CreateRecognizer(page.Ptr());
    CFalseTablesMender(page.Ptr(), recognizer.Ptr()).Mend(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    std::vector<TFoundBlockType> types;
    CSRect previous;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const CSRect& rect = block->GetRect();
        EXPECT_TRUE(rect.Left >= previous.Right || rect.Top >= previous.Bottom) << "the blocks follow each other";
        previous = rect;
        types.push_back(block->GetType());
    }
    return types;
}

std::vector<TFoundBlockType> mend(const CPage& page) {
    Support::CPageMaker maker;
    for (int i = 0; i < std::ssize(page.Lists); i++) {
        const int left = 100 + ColumnWidth * i;
        maker.AddLine(left, 100, u"Heading");
        for (int line = 0; line < page.Lists[i]; line++) {
            if (i > 0 || line != page.EmptyLine)
                maker.AddLine(left, 200 + page.LineStep * line, line % 2 == 0 ? u"one word" : u"another");
        }
    }
    std::vector<int> columns;
    for (int i = 1; i < page.TableColumns; i++)
        columns.push_back(80 + ColumnWidth * i);
    return mend(maker,
        makeTable({90, 60, 90 + ColumnWidth * page.TableColumns, 220 + page.LineStep * (page.TableRows - 1)}, columns,
            page.SplitKind));
}

std::vector<TFoundBlockType> texts(int count) {
    return std::vector<TFoundBlockType>(count, FBT_Text);
}
const std::vector<TFoundBlockType> table(1, FBT_Table);

}

TEST(FalseTablesMender, MakesTextOfListsSideBySide) {
    EXPECT_EQ(mend({{6, 4, 5}, 3}), texts(3));
    EXPECT_EQ(mend({{6, 4, 6}, 3}), table) << "one cell may be empty";
    EXPECT_EQ(mend({{6, 3, 5}, 3}), table) << "three lines make no list";
    EXPECT_EQ(mend({{6, 4, 5}, 3, 6, SPK_BlackSeparator}), table);
    EXPECT_EQ(mend({{6, 4, 5}, 3, 6, SPK_WhiteGap, 3}), table) << "so may cells in the middle";
    EXPECT_EQ(mend({{6, 6, 4, 5, 4}, 2, 4}), texts(2)) << "the table has only a part of the lists";
    EXPECT_EQ(mend({{6, 6, 6, 6}, 3, 4}), table);
    EXPECT_EQ(mend({{5, 5, 6}, 3}), table) << "the last row may have a text of two lines";
    EXPECT_EQ(mend({{5, 4, 6}, 3}), texts(3));
    EXPECT_EQ(mend({{6, 3}, 2}), table) << "a single list";
    EXPECT_EQ(mend({{6, 4, 5}, 3, 6, SPK_WhiteGap, -1, 80}), texts(3));
    EXPECT_EQ(mend({{6, 4, 5}, 3, 6, SPK_WhiteGap, -1, 100}), table) << "lines that stand apart are rows";
}

TEST(FalseTablesMender, MakesTextOfAMenuBesideATitle) {
    const auto mendTitle = [](int size, unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        for (int i = 0; i < 4; i++)
            maker.AddLine(100, 200 + Pitch * i, u"chapter");
        maker.AddLine(700, 380, u"some more text");
        maker.TextSize = size;
        maker.AddLine(700, 230, u"Title of a page");
        return mend(maker, makeTable({90, 120, 1500, 400}, {600}, splitKind));
    };
    EXPECT_EQ(mendTitle(47), texts(2));
    EXPECT_EQ(mendTitle(45), table);
    EXPECT_EQ(mendTitle(47, SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfPiecesOfPageColumns) {
    struct CColumns {
        int MenuLines; // the table holds the first three
        int TextLines;
        int ShiftedLines = 100; // one of so many, so that the text has no even steps
        int WideLine = -1; // of the text, across both columns
        unsigned SplitKind = SPK_WhiteGap;
    };
    const auto mendColumns = [](const CColumns& columns) {
        Support::CPageMaker maker;
        for (int i = 0; i < columns.MenuLines; i++)
            maker.AddLine(100, 200 + Pitch * i, u"chapter");
        for (int i = 0; i < columns.TextLines; i++) {
            const int shift = i % columns.ShiftedLines == columns.ShiftedLines - 1 ? Pitch / 3 : 0;
            maker.AddLine(i == columns.WideLine ? 250 : 600, 200 + Pitch * i + shift, u"some more text of the page");
        }
        return mend(maker, makeTable({90, 160, 1500, 350}, {450}, columns.SplitKind));
    };
    EXPECT_EQ(mendColumns({3, 13, 2}), texts(2)) << "text goes on beside a menu";
    EXPECT_EQ(mendColumns({3, 12, 2}), table);
    EXPECT_EQ(mendColumns({3, 13, 2, 12}), table) << "the white ends too early";
    EXPECT_EQ(mendColumns({3, 13, 2, -1, SPK_BlackSeparator}), table);
    EXPECT_EQ(mendColumns({7, 3}), texts(2)) << "a list goes on beside text";
    EXPECT_EQ(mendColumns({6, 3}), table);
    EXPECT_EQ(mendColumns({13, 13}), table) << "these are rows";
    EXPECT_EQ(mendColumns({7, 17, 8}), table) << "so are these, though some have no name";
}

TEST(FalseTablesMender, MakesTextOfColumnsWithoutLevelRows) {
    // In each row a text of two lines stands beside one of a line, so much lower.
    const auto mendRows = [](const std::vector<int>& shifts, unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        const int count = static_cast<int>(shifts.size());
        const Kst::CPtr<CFoundTableBlock> rows = makeTable({90, 160, 1200, 160 + 150 * count}, {450}, splitKind);
        CFoundTableBlock::CSplits splits;
        for (int i = 0; i < count; i++) {
            const int top = 170 + 150 * i;
            const Kst::CRect texts[] = {{100, top, 300, top + 80}, {500, top + shifts[i], 800, top + shifts[i] + 30}};
            maker.Description.Words.push_back({{100, top, 300, top + 30}, u"harbour", 95});
            maker.Description.Words.push_back({{100, top + 50, 300, top + 80}, u"bridges", 95});
            maker.Description.Words.push_back({texts[1], u"something", 95});
            for (const int column : {0, 1}) {
                rows->AddCell(new CFoundTableCell(
                    CSRect(texts[column]), column - 1, i - 1, column == 0 ? 0 : -1, i < count - 1 ? i : -1));
            }
            if (i > 0)
                splits.Add(new CSplitPoint(false, CSRect(90, top - 10, 1200, top - 9), SPK_WhiteGap));
        }
        rows->SetHorzSplits(splits);
        rows->BuildCellIndex();
        return mend(maker, rows);
    };
    EXPECT_EQ(mendRows({0, 13, 37}), texts(2));
    EXPECT_EQ(mendRows({0, 13}), table) << "too few rows";
    EXPECT_EQ(mendRows({0, 25, 50}), table) << "level with the first line, the middle and the last line";
    EXPECT_EQ(mendRows({13, 13, 13}), table) << "as much lower in all rows";
    EXPECT_EQ(mendRows({9, 34, 59, 13, 37}), texts(2)) << "three of five rows are level";
    EXPECT_EQ(mendRows({9, 34, 59, 13, 37, 0}), table) << "four of six";
    EXPECT_EQ(mendRows({0, 13, 37}, SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfMenusAtADarkFoot) {
    const auto mendFoot = [](int darkTop, int darkBottom, unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        maker.AddDarkArea({50, darkTop, 1550, darkBottom});
        for (int i = 0; i < 14; i++)
            maker.AddLine(100, 100 + Pitch * i, u"the text of the page");
        for (int i = 0; i < 6; i++)
            maker.AddLine(100 + 400 * (i % 2), 960 + Pitch * (i / 2), u"a place");
        maker.AddLine(100, 1150, u"the last line");
        return mend(maker, makeTable({90, 920, 1500, 1100}, {450}, splitKind));
    };
    EXPECT_EQ(mendFoot(910, 1190), texts(2));
    EXPECT_EQ(mendFoot(910, 1110), table) << "light ground follows";
    EXPECT_EQ(mendFoot(50, 1190), table) << "all of the page is dark";
    EXPECT_EQ(mendFoot(910, 1190, SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfWhatStandsBelowTitlesOnDarkGround) {
    // A bar in every other row.
    const auto mendBars = [](int rowsCount, int barTextsCount, int otherTextsCount, bool areBarsDark = true) {
        Support::CPageMaker maker;
        const int bottom = 200 + 100 * rowsCount;
        const Kst::CPtr<CFoundTableBlock> rows = makeTable({90, 200, 1200, bottom}, {800}, SPK_WhiteGap);
        CFoundTableBlock::CSplits splits;
        for (int row = 0; row < rowsCount; row++) {
            const int top = 200 + 100 * row;
            const bool isBar = row % 2 == 0;
            if (isBar && areBarsDark)
                maker.AddDarkArea({90, top + 10, 1200, top + 90});
            for (const int column : {0, 1}) {
                const bool hasText = column < (isBar ? barTextsCount : otherTextsCount);
                const Kst::CRect text = hasText ? maker.AddLine(100 + 800 * column, top + 60, u"text") : Kst::CRect();
                rows->AddCell(new CFoundTableCell(
                    CSRect(text), column - 1, row - 1, column == 0 ? 0 : -1, row < rowsCount - 1 ? row : -1));
            }
            if (row > 0)
                splits.Add(new CSplitPoint(false, CSRect(90, top, 1200, top + 1), SPK_WhiteGap));
        }
        rows->SetHorzSplits(splits);
        rows->BuildCellIndex();
        return mend(maker, rows);
    };
    EXPECT_EQ(mendBars(4, 2, 1), texts(6));
    EXPECT_EQ(mendBars(4, 2, 1, false), table);
    EXPECT_EQ(mendBars(4, 2, 2), table) << "striped rows";
    EXPECT_EQ(mendBars(4, 1, 2), table) << "parts of a table below their titles";
    EXPECT_EQ(mendBars(3, 2, 1), table) << "a remark between two rows";
    EXPECT_EQ(mendBars(2, 2, 1), table);
}

TEST(FalseTablesMender, MakesOneTextOfWhatIsPreformatted) {
    const auto mendLines = [](const std::vector<std::pair<const char16_t*, const char16_t*>>& lines) {
        Support::CPageMaker maker;
        for (int i = 0; i < std::ssize(lines); i++) {
            maker.AddLine(100, 200 + Pitch * i, lines[i].first);
            maker.AddLine(300, 200 + Pitch * i, lines[i].second);
        }
        const CSRect rect(90, 150, 1200, 230 + Pitch * static_cast<int>(lines.size() - 1));
        return mend(maker, makeTable(rect, {270}, SPK_WhiteGap));
    };
    EXPECT_EQ(mendLines({{u"+----+", u"name"}, {u"one", u"two"}, {u"+====+", u"three"}}), texts(1));
    EXPECT_EQ(mendLines({{u"+----+", u"name"}, {u"one", u"two"}, {u"------", u"three"}}), table);
    EXPECT_EQ(mendLines({{u">>>", u"one"}, {u">>>", u"two"}, {u">>>", u"three"}}), texts(1));
    EXPECT_EQ(mendLines({{u">>>", u"one"}, {u"<<<", u"two"}, {u">>>", u"three"}}), table);
    EXPECT_EQ(mendLines({{u"a", u"1"}, {u"*", u"2"}, {u"*", u"3"}, {u"*", u"4"}, {u"*", u"5"}}), texts(1));
    EXPECT_EQ(mendLines({{u"a", u"1"}, {u"*", u"2"}, {u"*", u"3"}, {u"*", u"4"}}), table) << "not all are marks";
    EXPECT_EQ(mendLines({{u"int", u"one"}, {u"int", u"two"}, {u"int", u"three"}}), table);
    EXPECT_EQ(mendLines({{u">>>", u"one"}, {u">>>", u"two"}}), table) << "too few lines";
    EXPECT_EQ(mendLines({{u"int", u"one;"}, {u"bool", u"two;"}, {u"char", u"three;"}}), texts(1));
    EXPECT_EQ(mendLines({{u"int;", u"one"}, {u"bool;", u"two;"}, {u"char;", u"three;"}}), table);
    EXPECT_EQ(mendLines({{u"int;", u"one;"}, {u"bool;", u"two;"}, {u"char;", u"three;"}}), table)
        << "statements beside each other";
    EXPECT_EQ(mendLines({{u"a", u"1,"}, {u"b", u"2;"}, {u"c", u"3,"}, {u"d", u"4;"}, {u"e", u"5,"}, {u"f", u"6;"}}),
        texts(1));
    EXPECT_EQ(
        mendLines({{u"a", u"1,"}, {u"b", u"2;"}, {u"c", u"3,"}, {u"d", u"4;"}, {u"e", u"5"}, {u"f", u"6;"}}), table);
    EXPECT_EQ(mendLines({{u"one", u"//one"}, {u"two", u"two"}, {u"three", u"/*"}}), texts(1));
    EXPECT_EQ(mendLines({{u"one", u"//one"}, {u"two", u"two"}, {u"three", u"/three"}}), table);
    EXPECT_EQ(mendLines({{u"8.", u"one"}, {u"9.", u"two"}, {u"10.", u"three"}}), texts(1));
    EXPECT_EQ(mendLines({{u"8", u"one"}, {u"9", u"two"}, {u"10", u"three"}}), table);
    EXPECT_EQ(mendLines({{u"8.", u"one"}, {u"10.", u"two"}, {u"11.", u"three"}}), table);
}

TEST(FalseTablesMender, ReadsNoColumnOutsideOfTheTable) {
    Support::CPageMaker maker;
    for (const int top : {200, 260, 320}) {
        maker.AddLine(100, top, u"one");
        maker.AddLine(400, top, u"two");
    }
    for (const int column : {50, 1250})
        EXPECT_EQ(mend(maker, makeTable({90, 180, 1200, 380}, {column}, SPK_WhiteGap)), table);
}

TEST(FalseTablesMender, MakesTextOfMonospacedWordsWithSingleSpaces) {
    const auto mendWords = [](double spaces, int firstWidth = 20) {
        Support::CPageMaker maker;
        const auto addWord = [&maker](int left, int top, int width, const char16_t* text) {
            const int length = Kst::CUnicodeString(text).Length();
            maker.Description.Words.push_back({{left, top, left + width * length - 3, top + 25}, text, 95});
        };
        const int column = static_cast<int>(100 + 20 * (7 + spaces));
        for (int i = 0; i < 4; i++) {
            addWord(100, 200 + Pitch * i, firstWidth, i % 2 == 0 ? u"include" : u"imports");
            addWord(column, 200 + Pitch * i, 20, i % 2 == 0 ? u"another" : u"header");
        }
        return mend(maker, makeTable({90, 180, 600, 450}, {column - 5}, SPK_WhiteGap));
    };
    EXPECT_EQ(mendWords(1), texts(1));
    EXPECT_EQ(mendWords(2), table);
    EXPECT_EQ(mendWords(0.5), table) << "closer than a space of this font";
    EXPECT_EQ(mendWords(1, 18), table) << "not monospaced";
}

TEST(FalseTablesMender, MakesTextOfDeclarationsThatBeginWithOneWord) {
    const auto mendDeclarations = [](const std::vector<const char16_t*>& words, int gap,
                                      unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        for (int i = 0; i < std::ssize(words); i++) {
            const int right = maker.AddLine(100, 200 + Pitch * i, words[i]).Right;
            maker.AddLine(right + gap, 200 + Pitch * i, i % 2 == 0 ? u"bridge" : u"old harbour");
        }
        return mend(maker, makeTable({90, 150, 900, 520}, {205}, splitKind));
    };
    EXPECT_EQ(mendDeclarations({u"module", u"module", u"module", u"import", u"assert"}, 15), texts(1));
    EXPECT_EQ(mendDeclarations({u"module", u"module", u"import"}, 15), table) << "too few";
    EXPECT_EQ(mendDeclarations({u"module", u"module", u"module", u"import", u"assert", u"return"}, 15), table);
    EXPECT_EQ(mendDeclarations({u"module", u"module", u"module"}, 30), table) << "more than a space";
    EXPECT_EQ(mendDeclarations({u"module", u"module", u"module"}, 15, SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfAListingWithSmallNumbers) {
    struct CListing {
        int NumberHeight = 18;
        int Numbers = 4;
        int Remarks = 3;
        int Shift = 0; // of every second number
        int FirstNumber = 98;
        int NumbersStep = 1;
    };
    const auto mendListing = [](const CListing& listing) {
        Support::CPageMaker maker;
        const auto addWord = [&maker](int left, int top, int height, const std::u16string& text) {
            maker.Description.Words.push_back({{left, top, left + 60, top + height}, text.c_str(), 95});
        };
        for (int i = 0; i < listing.Numbers + listing.Remarks; i++) {
            addWord(300, 200 + Pitch * i, 25, i % 2 == 0 ? u"one" : u"another");
            if (i >= listing.Numbers)
                continue;
            std::u16string number;
            for (const char digit : std::to_string(listing.FirstNumber + listing.NumbersStep * i))
                number += static_cast<char16_t>(digit);
            addWord(100 + i % 2 * listing.Shift, 200 + Pitch * i, listing.NumberHeight, number);
        }
        return mend(
            maker, makeTable({90, 180, 600, 200 + Pitch * (listing.Numbers + listing.Remarks)}, {270}, SPK_WhiteGap));
    };
    EXPECT_EQ(mendListing({}), texts(1));
    EXPECT_EQ(mendListing({19}), table) << "these may be entries";
    EXPECT_EQ(mendListing({18, 3, 0}), table) << "too few";
    EXPECT_EQ(mendListing({18, 4, 4}), table) << "most lines have no number";
    EXPECT_EQ(mendListing({18, 4, 3, 19}), table) << "no column of numbers";
    EXPECT_EQ(mendListing({18, 4, 3, 0, 98, 2}), table) << "they do not count the lines";
}

TEST(FalseTablesMender, MakesTextOfTypedColumnsOnAPageInPrint) {
    struct CTyped {
        int PrintSpace = 18; // between the words of the text above
        int Shift = 0; // of every second line
        int Step = 45;
        int Lines = 10;
        int Numbers = 0; // in the last column
        int LastWidth = 20; // of a character in the last column
        int TextWords = 0; // in a printed line above, in the table
        unsigned SplitKind = SPK_WhiteGap;
        int TitleSpace = 0; // between the words of a title above the first column
        int WordSpace = 0; // before a second word in the first column of all lines but the first
    };
    const auto mendTyped = [](const CTyped& typed) {
        Support::CPageMaker maker;
        const auto addWord = [&maker](int left, int top, int width, const char16_t* text) {
            const int length = Kst::CUnicodeString(text).Length();
            maker.Description.Words.push_back({{left, top, left + width * length - 3, top + 25}, text, 95});
        };
        for (int i = 0; i < 3; i++)
            addWord(100 + (116 + typed.PrintSpace) * i, 60, 17, u"heading");
        for (int i = 0; i < typed.Lines; i++) {
            const int shift = i % 2 == 0 ? 0 : typed.Shift;
            addWord(100 + shift, 200 + typed.Step * i, 20, i % 3 == 0 ? u"include" : u"word");
            addWord(500 + shift, 200 + typed.Step * i, typed.LastWidth,
                i < typed.Numbers ? u"1024"
                    : i % 3 == 1  ? u"another"
                                  : u"header");
            if (typed.WordSpace > 0 && i > 0)
                addWord(
                    100 + shift + 20 * (i % 3 == 0 ? 7 : 4) - 3 + typed.WordSpace, 200 + typed.Step * i, 20, u"name");
        }
        for (int i = 0; i < typed.TextWords; i++)
            addWord(100 + 110 * i, 140, 17, u"print");
        if (typed.TitleSpace > 0) {
            addWord(100, 155, 20, u"new");
            addWord(157 + typed.TitleSpace, 155, 20, u"names");
        }
        const CSRect rect(
            90, typed.TextWords == 0 && typed.TitleSpace == 0 ? 180 : 130, 800, 200 + typed.Step * typed.Lines);
        return mend(maker, makeTable(rect, {400}, typed.SplitKind));
    };
    EXPECT_EQ(mendTyped({}), texts(1));
    EXPECT_EQ(mendTyped({.PrintSpace = 20}), table) << "all of the page is typed";
    EXPECT_EQ(mendTyped({.Shift = 10}), texts(1)) << "not on one grid";
    EXPECT_EQ(mendTyped({.Lines = 2}), texts(1));
    EXPECT_EQ(mendTyped({.Lines = 2, .Numbers = 1}), texts(1));
    EXPECT_EQ(mendTyped({.Lines = 2, .Numbers = 2}), table) << "two words may be of one width by chance";
    EXPECT_EQ(mendTyped({.Lines = 2, .TextWords = 6}), texts(1)) << "running text above";
    EXPECT_EQ(mendTyped({.Lines = 2, .TextWords = 5}), table);
    EXPECT_EQ(mendTyped({.Step = 52}), texts(1));
    EXPECT_EQ(mendTyped({.Step = 54}), table) << "too much white between the lines";
    EXPECT_EQ(mendTyped({.Step = 31}), table) << "lines too close";
    EXPECT_EQ(mendTyped({.TitleSpace = 20}), texts(1));
    EXPECT_EQ(mendTyped({.TitleSpace = 18}), table) << "a title in print";
    EXPECT_EQ(mendTyped({.WordSpace = 20}), texts(1));
    EXPECT_EQ(mendTyped({.WordSpace = 18}), table) << "names in print of one width";
    EXPECT_EQ(mendTyped({.LastWidth = 18}), table) << "a column in another print";
    EXPECT_EQ(mendTyped({.SplitKind = SPK_BlackSeparator}), table);
}

TEST(FalseTablesMender, MakesTextOfLinesWithLinks) {
    const auto mendLinks = [](const std::vector<const char16_t*>& links, unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        for (int i = 0; i < std::ssize(links); i++) {
            maker.AddLine(100, 200 + Pitch * i, u"menu");
            maker.AddLine(400, 200 + Pitch * i, u"the name of something");
            maker.AddLine(1000, 200 + Pitch * i, links[i]);
        }
        return mend(maker, makeTable({90, 150, 1200, 410}, {350, 950}, splitKind));
    };
    EXPECT_EQ(mendLinks({u"[source]", u"[source]", u"more text"}), texts(2));
    EXPECT_EQ(mendLinks({u"[source]", u"[source]", u"[target]"}), table);
    EXPECT_EQ(mendLinks({u"[source]", u"[source]", u"more", u"text"}), table);
    EXPECT_EQ(mendLinks({u"[12]", u"[12]", u"[12]"}), table);
    EXPECT_EQ(mendLinks({u"source", u"source", u"source"}), table);
    EXPECT_EQ(mendLinks({u"[source]", u"[source]"}, SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfOneRow) {
    const auto mendRows = [](int firstCount, int secondCount, unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        const Kst::CPtr<CFoundTableBlock> rows = makeTable({90, 60, 1200, 260}, {400, 800}, splitKind);
        CFoundTableBlock::CSplits splits;
        splits.Add(new CSplitPoint(false, CSRect(90, 160, 1200, 161), SPK_BlackSeparator));
        rows->SetHorzSplits(splits);
        for (int column = 0; column < 3; column++) {
            const int left = 100 + 400 * column;
            for (const int row : {0, 1}) {
                const bool hasText = column < (row == 0 ? firstCount : secondCount);
                const Kst::CRect text = hasText ? maker.AddLine(left, 120 + 100 * row, u"text") : Kst::CRect();
                rows->AddCell(new CFoundTableCell(CSRect(text), column - 1, row - 1, column < 2 ? column : -1, -row));
            }
        }
        return mend(maker, rows);
    };
    EXPECT_EQ(mendRows(1, 3), texts(2));
    EXPECT_EQ(mendRows(3, 1), texts(2));
    EXPECT_EQ(mendRows(2, 3), table);
    EXPECT_EQ(mendRows(1, 2), table);
    EXPECT_EQ(mendRows(1, 3, SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfABarOfLinks) {
    const auto mendBar = [](int count, int gap, std::vector<int> columns, bool hasLineBelow = false) {
        Support::CPageMaker maker;
        int right = 100 - gap;
        for (int i = 0; i < count; i++)
            right = maker.AddLine(right + gap, 100, u"link").Right;
        if (hasLineBelow)
            maker.AddLine(100, 150, u"more");
        return mend(maker, makeTable({90, 60, 1200, 180}, columns, SPK_BlackSeparator));
    };
    EXPECT_EQ(mendBar(4, 60, {900}), texts(1));
    EXPECT_EQ(mendBar(3, 60, {900}), table);
    EXPECT_EQ(mendBar(4, 20, {900}), table) << "words of one text";
    EXPECT_EQ(mendBar(5, 60, {800, 900}), table);
    EXPECT_EQ(mendBar(6, 60, {800, 900}), texts(1));
    EXPECT_EQ(mendBar(4, 60, {900}, true), table);
}

TEST(FalseTablesMender, MakesTextOfLinksBetweenStrokes) {
    const auto mendLinks = [](int strokesCount, int strokeWidth = 3, int rowsCount = 1) {
        Support::CPageMaker maker;
        int right = maker.AddLine(100, 100, u"link").Right;
        const int top = maker.Description.Words.front().Rect.Top;
        for (int i = 0; i < strokesCount; i++) {
            Scrivo::CDescribedWord stroke = maker.Description.Words.front();
            stroke.Rect = {right + 15, top, right + 15 + strokeWidth, top + 24};
            stroke.Text = u"|";
            maker.Description.Words.push_back(stroke);
            right = maker.AddLine(stroke.Rect.Right + 15, 100, u"link").Right;
        }
        const Kst::CPtr<CFoundTableBlock> bar = makeTable({90, 60, 1200, 180}, {900}, SPK_WhiteGap);
        CFoundTableBlock::CSplits splits;
        for (int row = 1; row < rowsCount; row++)
            splits.Add(new CSplitPoint(false, CSRect(90, 110 + 10 * row, 1200, 111 + 10 * row), SPK_WhiteGap));
        bar->SetHorzSplits(splits);
        bar->AddCell(new CFoundTableCell(CSRect(100, top, right, top + 24), -1, -1, 0, rowsCount > 1 ? 0 : -1));
        return mend(maker, bar);
    };
    EXPECT_EQ(mendLinks(3), texts(1));
    EXPECT_EQ(mendLinks(2), table);
    EXPECT_EQ(mendLinks(3, 5), table) << "letters";
    EXPECT_EQ(mendLinks(3, 3, 4), table);
}

TEST(FalseTablesMender, MakesTextOfFieldsInText) {
    const auto mendFields = [](int pitch, int gap, const char16_t* lastName = u"third:",
                                unsigned splitKind = SPK_WhiteGap, int textPitch = 0,
                                const char16_t* secondName = u"second:", const char16_t* firstName = u"first:") {
        Support::CPageMaker maker;
        for (int i = 0; textPitch > 0 && i < 4; i++)
            maker.AddLine(100, 600 + textPitch * i, u"some lines of running text below all this");
        const char16_t* const names[] = {firstName, secondName, lastName};
        int left = 0;
        for (int i = 0; i < 3; i++)
            left = std::max<int>(left, maker.AddLine(100, 200 + pitch * i, names[i]).Right);
        for (int i = 0; i < 3; i++)
            maker.AddLine(left + gap, 200 + pitch * i, u"what is said of it");
        return mend(maker, makeTable({90, 160, 1200, 215 + 2 * pitch}, {left + gap / 2}, splitKind));
    };
    EXPECT_EQ(mendFields(50, 40), texts(1));
    EXPECT_EQ(mendFields(80, 40), table);
    EXPECT_EQ(mendFields(50, 100), table);
    EXPECT_EQ(mendFields(50, 40, u"third"), table);
    EXPECT_EQ(mendFields(50, 40, u"third:", SPK_WhiteGap, 0, u"second"), texts(1)) << "a name of two lines";
    EXPECT_EQ(mendFields(50, 40, u"third:", SPK_WhiteGap, 0, u"second", u"first"), table);
    EXPECT_EQ(mendFields(50, 40, u"third:", SPK_BlackSeparator), table);
    EXPECT_EQ(mendFields(50, 40, u"third:", SPK_WhiteGap, 46), texts(1));
    EXPECT_EQ(mendFields(50, 40, u"third:", SPK_WhiteGap, 43), table) << "the lines of running text are closer";
}

TEST(FalseTablesMender, MakesTextOfWhatStandsBelowLettersOfAnIndex) {
    const auto mendIndex = [](int letterHeight, int besideTop, unsigned splitKind = SPK_WhiteGap,
                               const char16_t* letter = u"E") {
        Support::CPageMaker maker;
        for (const int top : {200, 260, 440, 500}) {
            maker.Description.Words.push_back({{100, top, 250, top + 25}, u"bridge", 95});
            maker.Description.Words.push_back({{400, top, 550, top + 25}, u"harbour", 95});
        }
        maker.Description.Words.push_back({{700, besideTop, 800, besideTop + 25}, u"more", 95});
        maker.Description.Words.push_back({{100, 340, 130, 340 + letterHeight}, letter, 95});
        return mend(maker, makeTable({90, 160, 1200, 560}, {370}, splitKind));
    };
    EXPECT_EQ(mendIndex(30, 200), texts(5));
    EXPECT_EQ(mendIndex(29, 200), table) << "a letter as the others";
    EXPECT_EQ(mendIndex(30, 350), table) << "a row";
    EXPECT_EQ(mendIndex(30, 200, SPK_BlackSeparator), table);
    EXPECT_EQ(mendIndex(30, 200, SPK_WhiteGap, u"}"), table);
    EXPECT_EQ(mendIndex(30, 200, SPK_WhiteGap, u"up"), table) << "a short word";
}

TEST(FalseTablesMender, MakesTextOfAFieldWithAList) {
    const auto mendField = [](const char16_t* name, const char16_t* second, unsigned splitKind = SPK_WhiteGap) {
        Support::CPageMaker maker;
        maker.AddLine(100, 200, name);
        maker.AddLine(400, 200, u"* what is said of it");
        maker.AddLine(400, 200 + Pitch, second);
        return mend(maker, makeTable({90, 160, 1200, 220 + Pitch}, {370}, splitKind));
    };
    EXPECT_EQ(mendField(u"names:", u"* something else"), texts(1));
    EXPECT_EQ(mendField(u"names", u"* something else"), table);
    EXPECT_EQ(mendField(u"names:", u"- something else"), table) << "no list";
    EXPECT_EQ(mendField(u"names:", u"* something else", SPK_BlackSeparator), table);
}

TEST(FalseTablesMender, MakesTextOfTheColumnsOfAnIndex) {
    const auto mendIndex = [](const char16_t* firstDots, const char16_t* secondDots, int linesCount = 2) {
        Support::CPageMaker maker;
        for (int i = 0; i < 4; i++) {
            const int top = 200 + Pitch * i;
            maker.AddLine(100, top, i < linesCount ? firstDots : u"a name");
            maker.AddLine(500, top, u"12, 34");
            maker.AddLine(700, top, i < linesCount ? secondDots : u"another");
            maker.AddLine(1100, top, u"56");
        }
        return mend(maker, makeTable({90, 150, 1200, 410}, {490, 690, 1090}, SPK_WhiteGap));
    };
    EXPECT_EQ(mendIndex(u"name . .", u"other ....."), texts(2));
    EXPECT_EQ(mendIndex(u"name . .", u"other . .", 1), table);
    EXPECT_EQ(mendIndex(u"name ...", u"other ..."), table) << "something is left out";
    EXPECT_EQ(mendIndex(u"name . .", u"other"), table) << "a single column";
}
