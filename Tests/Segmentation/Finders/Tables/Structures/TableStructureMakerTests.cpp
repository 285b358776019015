/*
 * Builds a table cut by lines, with one white strip merged across two columns, and checks that its
 * rows of text still come out with three columns.
 */
#include "Finders/Tables/Structures/TableStructureMaker.h"

#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <algorithm>
#include <gtest/gtest.h>

using namespace Folian;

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
    // The strip from 22 to 30 lies between the first and second lines of the two right columns.
    lines->GetCellsForChange().MergeCells({150, 22, 500, 30});
    lines->UpdateGrid();
    const Kst::CPtr<CTableStructure> table = MakeTableStructureOfTextRows(params, *lines);
    ASSERT_NE(table, nullptr);
    // Three names, each beside two texts of two lines, make three rows of three cells.
    EXPECT_EQ(table->GetCells().GetCellsCount(), 9);
}
