#include "Models/Comparison/BrokenTablesComparator.h"
#include "Models/Wrappers/RunningTitlesDocumentModelInstance.h"
#include "Objects/Text/RunningTitleDocumentModelObject.h"
#include "Segmentation/Models/Comparison/ReadingsMaker.h"

using namespace Folian;

namespace {

// A table of cells of 100 by 60 pixels, its lower right corner at the last split.
Kst::CPtr<CFoundTableBlock> makeTable(int columnsCount, int rowsCount, unsigned kind = SPK_BlackSeparator) {
    const CSRect rect(100, 100, 100 + 100 * columnsCount, 100 + 60 * rowsCount);
    Support::CTableMaker maker(rect);
    maker.Kind = kind;
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock(rect);
    CFoundTableBlock::CSplits columns;
    for (int i = 1; i < columnsCount; i++)
        columns.Add(maker.MakeSplitPoint(true, 100 + 100 * i));
    CFoundTableBlock::CSplits rows;
    for (int i = 1; i < rowsCount; i++)
        rows.Add(maker.MakeSplitPoint(false, 100 + 60 * i));
    table->SetVertSplits(columns);
    table->SetHorzSplits(rows);
    for (int row = 0; row < rowsCount; row++) {
        for (int column = 0; column < columnsCount; column++)
            table->AddCell(new CFoundTableCell(
                {}, column - 1, row - 1, column == columnsCount - 1 ? -1 : column, row == rowsCount - 1 ? -1 : row));
    }
    table->BuildCellIndex();
    return table;
}

}

TEST(BrokenTablesComparator, CountsRegularCellsThatAreLost) {
    const struct {
        int ColumnsCount;
        int RowsCount;
        int LongWordLeft; // over the border of two cells
        int Votes;
    } cases[] = {{2, 8, 0, 0}, {3, 3, 0, 0}, {3, 5, 0, 0}, {3, 6, 0, 18}, {4, 4, 0, 16}, {5, 5, 0, 50}, {4, 4, 150, 0}};
    for (const auto& test : cases) {
        Support::CReadingsMaker readings;
        for (int row = 0; row < test.RowsCount; row++) {
            for (int column = 0; column < test.ColumnsCount; column++)
                readings.PageMaker.AddLine(125 + 100 * column, 140 + 60 * row, u"one");
        }
        if (test.LongWordLeft != 0)
            readings.PageMaker.AddLine(test.LongWordLeft, 158, u"harbour");
        readings.Build();
        const auto table = readings.Make({makeTable(test.ColumnsCount, test.RowsCount)});
        const auto text = readings.Make({readings.MakeText({100, 100, 700, 700})});
        EXPECT_EQ(readings.Compare(CompareByBrokenTables, *table, *text), test.Votes)
            << test.ColumnsCount << " x " << test.RowsCount;
        EXPECT_EQ(readings.Compare(CompareByBrokenTables, *table, *table), 0);
    }
}

// Two columns of text stand where the table has its first and its last column.
TEST(BrokenTablesComparator, AsksWhatColumnsCutATable) {
    const Support::CReadingsMaker readings;
    const auto makeColumn = [&readings](int left, int right, int top) {
        return readings.MakeTextColumn({readings.Objects.MakeParagraph(CSRect(left, top, right, top + 20), 8)});
    };
    const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>> columns = {
        makeColumn(110, 290, 110), makeColumn(310, 490, 110)};
    const CInstancesComparisonContext context = {readings.Context};
    // Four rules through both, less 5 as these are well-formed columns.
    EXPECT_EQ(RateTableCutByColumns(context, *makeTable(4, 5), columns), 4 * 22 - 5);
    // White cuts run through the lines of both.
    EXPECT_LT(RateTableCutByColumns(context, *makeTable(4, 5, SPK_WhiteGap), columns), 0);
    EXPECT_EQ(RateTableCutByColumns(context, *makeTable(4, 5), {columns.First()}), 0);
    // A frame around both makes them cells, with one rule through them.
    const Kst::CPtr<CFoundTableBlock> framed = makeTable(4, 5);
    const Support::CTableMaker maker(framed->GetRect());
    framed->SetLeftBorder(maker.MakeSplitPoint(true, 100).Ptr());
    framed->SetTopBorder(maker.MakeSplitPoint(false, 100).Ptr());
    framed->SetRightBorder(maker.MakeSplitPoint(true, 500).Ptr());
    framed->SetBottomBorder(maker.MakeSplitPoint(false, 400).Ptr());
    EXPECT_EQ(RateTableCutByColumns(context, *framed, columns), 4 * 22 + 65 - 5);
    // One that leaves the gap between them free says the same as they do.
    const auto parted = Support::CReadingsMaker::MakeTable({100, 100, 500, 400}, {290, 310}, {250});
    EXPECT_EQ(RateTableCutByColumns(context, *parted, columns), 22 - 5 - 80);
}

// A border of two areas runs through the second column.
TEST(BrokenTablesComparator, AsksWhereAreasCutATable) {
    const Support::CReadingsMaker readings;
    const auto rate = [&readings](int borderX, int rowsCount, unsigned kind) {
        Kst::CArray<Support::CReadingsMaker::CInstance> areas;
        for (const CSRect& rect : {CSRect(0, 0, borderX, 1200), CSRect(borderX, 0, 1600, 1200)}) {
            CDocumentModelContext context = readings.Context;
            context.SetAnalysedArea(CreateRegion(rect).Ptr());
            areas.Add(new Support::CTestInstance(context, 900));
        }
        return RateTableCutByAreas(
            {readings.Context}, *makeTable(3, rowsCount, kind), *readings.Context.GetAnalysedArea(), areas);
    };
    EXPECT_EQ(rate(250, 4, SPK_BlackSeparator), 9); // through its rules
    EXPECT_EQ(rate(250, 4, SPK_WhiteGap), -96);
    EXPECT_EQ(rate(250, 7, SPK_WhiteGap), -26); // the more rows, the less a clean cut says
    EXPECT_EQ(rate(250, 8, SPK_WhiteGap), 0);
    EXPECT_EQ(rate(400, 4, SPK_BlackSeparator), 0); // beside it
}
