#include "Finders/Tables/Structures/TableStructureMaker.h"

#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <algorithm>
#include <gtest/gtest.h>

using namespace Folian;

// Five rows of two columns; each dark title is one text that begins in the first column.
TEST(TableStructureMaker, MergesRowsOfDarkTitles) {
    const struct {
        const char* What;
        std::vector<int> DarkRows;
        int SecondWordLeft;
        bool IsMenuBeside;
        int CellsCount;
    } cases[] = {{"two titles", {0, 2}, 105, false, 8}, {"one title", {2}, 105, false, 10},
        {"mostly dark rows", {0, 2, 4}, 105, false, 10}, {"titles of columns", {0, 2}, 121, false, 10},
        {"dark menu beside the rows", {0, 2}, 105, true, 10}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 200, 250});
        for (int i = 0; i < 5; i++) {
            const bool isDark = std::find(test.DarkRows.begin(), test.DarkRows.end(), i) != test.DarkRows.end();
            const int top = 50 * i + 15;
            maker.AddText({10, top, isDark ? 95 : 60, top + 20})->SetInverted(isDark || (test.IsMenuBeside && i == 1));
            maker.AddText({isDark ? test.SecondWordLeft : 130, top, 180, top + 20})->SetInverted(isDark);
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({100}, {50, 100, 150, 200});
        EXPECT_EQ(MergeDarkTitles(*table), test.CellsCount != 10) << test.What;
        EXPECT_EQ(table->GetCells().GetCellsCount(), test.CellsCount) << test.What;
    }
}

// The white between the lines of two columns was one cell. The texts that go on there are still two.
TEST(TableStructureMaker, KeepsColumnsWhereWhiteWasMerged) {
    Support::CTableMaker maker({0, 0, 500, 190});
    maker.Kind = SPK_WhiteGap;
    maker.HasBorders = false;
    for (const int top : {0, 66, 132}) {
        maker.AddText({10, top, 80, top + 20});
        for (const int left : {170, 340}) {
            maker.AddText({left, top, left + 140, top + 20});
            maker.AddText({left, top + 30, left + 140, top + 50});
        }
    }
    CTableStructuresGeneratorsCommonParams params;
    params.PageObjects = Support::CPageMaker().Build();
    params.Rect = {0, 0, 500, 190};
    params.LineHeight = 20;
    const Kst::CPtr<CTableStructure> lines = maker.Make({150, 325}, {22, 30, 58});
    lines->GetCellsForChange().MergeCells({150, 22, 500, 30});
    lines->UpdateGrid();
    const Kst::CPtr<CTableStructure> table = MakeTableStructureOfTextRows(params, *lines);
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(table->GetCells().GetCellsCount(), 9);
}
