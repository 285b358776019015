/*
 * Draws lists side by side, lays a table over the first of them and compares the types of the
 * blocks that CFalseTablesMender leaves. A single table block means that the table stayed, one
 * text block for each of its columns that it was taken apart. The cases vary the length of the
 * lists, the kind of the splits and the share of the lists that the table covers.
 */
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundTableBlock.h"
#include "Session/FalseTablesMender.h"
#include "Support/PageMaker.h"
#include <gtest/gtest.h>
#include <Region.h>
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
    // -1 equals no line number, so by default nothing is left out.
    int EmptyLine = -1; // of the first list
};

std::vector<TFoundBlockType> mend(const CPage& page) {
    Support::CPageMaker maker;
    for (int i = 0; i < std::ssize(page.Lists); i++) {
        const int left = 100 + ColumnWidth * i;
        maker.AddLine(left, 100, u"Heading");
        for (int line = 0; line < page.Lists[i]; line++) {
            if (i > 0 || line != page.EmptyLine)
                maker.AddLine(left, 200 + Pitch * line, line % 2 == 0 ? u"one word" : u"another");
        }
    }
    // The table ends 20 pixels below the baseline of its last row: six rows end at 520, four at
    // 400, and longer lists run on below it.
    const CSRect rect(90, 60, 90 + ColumnWidth * page.TableColumns, 220 + Pitch * (page.TableRows - 1));
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
    CFoundTableBlock::CSplits splits;
    for (int i = 1; i < page.TableColumns; i++) {
        const int x = 80 + ColumnWidth * i;
        splits.Add(new CSplitPoint(true, CSRect(x, rect.Top, x + 1, rect.Bottom), page.SplitKind));
    }
    table->SetVertSplits(splits);
    const Kst::CPtr<CFoundLayout> layout = new CFoundLayout;
    layout->GetRoot()->AddBlock(table.Ptr());
    CFalseTablesMender(maker.Build().Ptr()).Mend(*layout);

    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout->GetLeafBlocks(blocks);
    std::vector<TFoundBlockType> types;
    int right = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        // Fails on blocks that overlap or do not come from left to right.
        EXPECT_GE(block->GetRect().Left, right) << "the blocks follow each other";
        right = block->GetRect().Right;
        types.push_back(block->GetType());
    }
    return types;
}

}

TEST(FalseTablesMender, MakesTextOfListsSideBySide) {
    const std::vector<TFoundBlockType> table(1, FBT_Table);
    const auto texts = [](int count) { return std::vector<TFoundBlockType>(count, FBT_Text); };
    EXPECT_EQ(mend({{6, 4, 5}, 3}), texts(3));
    EXPECT_EQ(mend({{6, 4, 6}, 3}), table) << "one cell may be empty";
    EXPECT_EQ(mend({{6, 2, 5}, 3}), table) << "two lines make no list";
    EXPECT_EQ(mend({{6, 4, 5}, 3, 6, SPK_BlackSeparator}), table);
    EXPECT_EQ(mend({{6, 4, 5}, 3, 6, SPK_WhiteGap, 3}), table) << "so may cells in the middle";
    // This table ends at x = 590 and y = 400. Three lists stand to the right of it, and the last
    // two lines of the first two lists go on below.
    EXPECT_EQ(mend({{6, 6, 4, 5, 4}, 2, 4}), texts(2)) << "the table has only a part of the lists";
    EXPECT_EQ(mend({{6, 6, 6, 6}, 3, 4}), table);
}
