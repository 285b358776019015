/*
 * Checks that a line running over two columns is found and parted at the place where the second
 * column begins in other rows. The tests lay out plain rows and one joined text, build a table
 * with a cut at 182, and merge the cells under the joined text before searching. The search
 * returns the texts and also fills a list of column cuts. One test varies the spaces and places of
 * the words, the other the lines within one joined text.
 */
#include "Finders/Tables/Structures/TableRunOnTexts.h"

#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <WordFragment.h>

using namespace Folian;

// A line over two columns is parted where a word begins in the place of the second one, unless it only stands behind a
// usual space and is no title of the columns.
TEST(TableRunOnTexts, AreFoundByWhereTheColumnBegins) {
    constexpr int ColumnLeft = 200;
    // The words of the plain rows stand 10 apart, which makes 10 the usual space: a name ending at
    // 190 before a text at 200 is not parted, while 180 and 196 leave spaces of 20 and 4 and are.
    const struct {
        const char* What;
        int NameRight;
        int TextLeft;
        int TextsCount; // in other rows
        bool IsFound;
        bool IsTitle = false;
    } cases[] = {
        {"a wide space", 180, ColumnLeft, 3, true},
        {"beyond the cut", 183, ColumnLeft, 3, true},
        {"a narrow space", 196, ColumnLeft, 3, true},
        {"a usual space", 190, ColumnLeft, 3, false},
        {"a usual space between titles", 190, ColumnLeft, 3, true, true},
        {"elsewhere", 180, ColumnLeft + 8, 3, false},
        {"a single text", 180, ColumnLeft, 1, false},
    };
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 500, 160});
        maker.Kind = SPK_WhiteGap;
        maker.HasBorders = false;
        const auto addLine = [&maker](std::initializer_list<std::pair<int, int>> words, int top) {
            CLineFragment* const line = maker.AddText({words.begin()->first, top, words.begin()->second, top + 20});
            for (const auto* word = words.begin() + 1; word != words.end(); word++) {
                const Kst::CPtr<CWordFragment> next = new CWordFragment({word->first, top, word->second, top + 20});
                line->AddWordFragment(next.Ptr());
            }
        };
        for (int row = 0; row < 3; row++) {
            // The flag counts as 0 or 1. With a title the plain rows move down by 40 to leave the
            // top free for it, otherwise the joined line stands below them at 120.
            addLine({{0, 40}, {50, 100}}, 40 * (row + test.IsTitle));
            if (row < test.TextsCount)
                addLine({{ColumnLeft, 240}, {250, 300}, {310, 350}}, 40 * (row + test.IsTitle));
        }
        addLine({{0, test.NameRight}, {test.TextLeft, 300}}, test.IsTitle ? 0 : 120);
        const Kst::CPtr<CTableStructure> table = maker.Make({182}, {30, 70, 110});
        // Only the row of the joined line becomes a single cell over both columns. The grid is
        // updated after the merge and before the search reads the table.
        table->GetCellsForChange().MergeCells(test.IsTitle ? CSRect(0, 0, 500, 30) : CSRect(0, 110, 500, 160));
        table->UpdateGrid();
        CSplitPoints columns;
        const Kst::CArray<CRunOnText> texts = FindRunOnTexts(*table, columns);
        ASSERT_EQ(texts.Size(), test.IsFound) << test.What;
        // One column cut is expected even when no text is found.
        ASSERT_EQ(columns.Size(), 1) << test.What;
        if (!test.IsFound)
            continue;
        EXPECT_EQ(texts.First().Begins.First(), ColumnLeft) << test.What;
        // A name may end at 183, past the cut at 182, so the returned cut has to lie between the
        // end of the name and the column.
        EXPECT_GE(columns.First()->GetPosition(), test.NameRight) << test.What;
        EXPECT_LE(columns.First()->GetPosition(), ColumnLeft) << test.What;
    }
}

// Each line of a text over two columns must be parted there, or stand in one of them.
TEST(TableRunOnTexts, MayHaveSeveralLines) {
    for (const bool isThroughCut : {false, true}) {
        Support::CTableMaker maker({0, 0, 500, 200});
        maker.Kind = SPK_WhiteGap;
        maker.HasBorders = false;
        for (const int top : {0, 40, 80}) {
            maker.AddText({0, top, 100, top + 20});
            maker.AddText({200, top, 350, top + 20});
        }
        for (const int top : {120, 145}) {
            const Kst::CPtr<CWordFragment> next = new CWordFragment({200, top, 300, top + 20});
            maker.AddText({0, top, 180, top + 20})->AddWordFragment(next.Ptr());
        }
        // The lines at 120 and 145 have a word beginning at 200. The third is a single word that
        // either ends at 150, within the first column, or runs on to 250 with no place to part it,
        // and that alone rejects the whole text.
        maker.AddText({0, 170, isThroughCut ? 250 : 150, 190});
        const Kst::CPtr<CTableStructure> table = maker.Make({182}, {30, 70, 110});
        table->GetCellsForChange().MergeCells({0, 110, 500, 200});
        table->UpdateGrid();
        CSplitPoints columns;
        EXPECT_EQ(FindRunOnTexts(*table, columns).IsEmpty(), isThroughCut);
    }
}
