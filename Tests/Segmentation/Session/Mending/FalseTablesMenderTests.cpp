#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/Mending/FalseTablesMender.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <ObjectFactory.h>
#include <PageBuilder.h>
#include <PageRecognizer.h>
#include <Region.h>
#include <vector>

using namespace Folian;

namespace {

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

std::vector<TFoundBlockType> texts(int count) {
    return std::vector<TFoundBlockType>(count, FBT_Text);
}
const std::vector<TFoundBlockType> table(1, FBT_Table);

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
