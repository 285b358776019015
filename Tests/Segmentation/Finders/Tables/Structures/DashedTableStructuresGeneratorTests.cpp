#include "Finders/Lines/LinesBuilderForTableAnalysis.h"
#include "Finders/Tables/TableAnalyzer.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

using namespace Folian;

namespace {

// Five rows below the names of the columns. Every other one has the given text in place of numbers.
Kst::CPtr<CTableStructure> analyse(const char16_t* dash) {
    const CSRect rect(100, 100, 1000, 700);
    Support::CPageMaker maker;
    maker.AddGrid({100, 400, 700, 997}, {100, 160, 697});
    for (const int x : {120, 430, 730})
        maker.AddLine(x, 145, u"name");
    for (int row = 0; row < 5; row++) {
        maker.AddLine(120, 220 + 100 * row, u"village");
        for (const int x : {430, 730})
            maker.AddLine(x, 220 + 100 * row, row % 2 == 0 ? u"317" : dash);
    }
    const Kst::CPtr<Scrivo::IPageObjects> page = maker.Build();
    const Kst::CPtr<CLineFragments> lines =
        CLinesBuilderForTableAnalysis(CreateRegion(rect).Ptr(), page.Ptr()).BuildLines();
    return CTableAnalyzer(rect, page.Ptr(), nullptr, 0, lines.Ptr(), {}).Analyze(1u << TSM_DashedTableModel);
}

}

// Rows of dots where there is no number are in the cells, not between them.
TEST(DashedTableStructuresGenerator, KeepsDashesInTheirRows) {
    const Kst::CPtr<CTableStructure> table = analyse(u"....................");
    ASSERT_TRUE(table != nullptr);
    EXPECT_EQ(table->GetModel(), TSM_DashedTableModel);
    EXPECT_EQ(table->GetRowsCount(), 6);
    EXPECT_EQ(table->GetColumnsCount(), 3);
    EXPECT_EQ(table->GetCells().GetCellsCount(), 18);
    EXPECT_EQ(Support::GetCellAt(*table, 500, 320).GetRect(), CSRect(401, 261, 701, 366)); // the dots are at 317

    EXPECT_EQ(analyse(u"318"), nullptr);
}
