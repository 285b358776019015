#include "Finders/Tables/Structures/TableStructureMaker.h"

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
