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

// Names and texts below a title, with a rule between them, have too few columns to be regular.
TEST(BrokenTablesComparator, MissesTablesWithRuledTitles) {
    const struct {
        const char* What;
        int ColumnsCount;
        bool IsTitleWhole;
        unsigned SecondCut;
        int OtherTableTop;
        int Votes;
    } cases[] = {
        {"lost", 2, true, SPK_WhiteGap, 0, 15},
        {"lost by more than half", 2, true, SPK_WhiteGap, 191, 15},
        {"found for the most part", 2, true, SPK_WhiteGap, 190, 0},
        {"names of columns", 2, false, SPK_WhiteGap, 0, 0},
        {"ruled rows", 2, true, SPK_BlackSeparator, 0, 0},
        {"three columns", 3, true, SPK_WhiteGap, 0, 0},
    };
    for (const auto& test : cases) {
        Support::CReadingsMaker readings;
        readings.Build();
        const Kst::CPtr<CFoundTableBlock> table = makeTable(test.ColumnsCount, 3);
        Support::CTableMaker maker(table->GetRect());
        const Kst::CPtr<CSplitPoint> rule = maker.MakeSplitPoint(false, 160);
        maker.Kind = test.SecondCut;
        table->SetHorzSplits({rule, maker.MakeSplitPoint(false, 220)});
        if (test.IsTitleWhole)
            table->AddCell(new CFoundTableCell({}, -1, -1, -1, 0));
        const auto text = test.OtherTableTop == 0
            ? readings.Make({readings.MakeText(table->GetRect())})
            : readings.Make({readings.MakeTable({100, test.OtherTableTop, 300, 280}, {200}, {220})});
        EXPECT_EQ(readings.Compare(CompareByBrokenTables, *readings.Make({table}), *text), test.Votes) << test.What;
    }
}

// Rows 60 pixels apart, of which the last one holds a single text that the other reading takes for a running title.
TEST(BrokenTablesComparator, KeepsTheLastRowAtTheDistanceOfTheOthers) {
    const struct {
        int RowsCount;
        int LastDistance;
        bool IsInverted;
        bool IsRow;
    } cases[] = {
        {4, 60, false, true}, {4, 75, false, true}, {4, 76, false, false}, {3, 60, false, false}, {4, 60, true, false}};
    for (const auto& test : cases) {
        const Support::CReadingsMaker readings;
        std::vector<int> borders;
        for (int row = 1; row < test.RowsCount; row++)
            borders.push_back(100 + 60 * row);
        const Kst::CPtr<CFoundTableBlock> table =
            Support::CReadingsMaker::MakeTable({100, 100, 300, 120 + 60 * test.RowsCount}, {200}, borders);
        CSRect text;
        for (int row = 0; row < test.RowsCount; row++) {
            const bool isLast = row == test.RowsCount - 1;
            const int top = 110 + 60 * row + (isLast ? test.LastDistance - 60 : 0);
            text = CSRect(110, top, 190, top + 20);
            table->AddCell(new CFoundTableCell(text, -1, row - 1, 0, isLast ? -1 : row));
            table->AddCell(new CFoundTableCell(
                isLast ? CSRect() : CSRect(210, top, 290, top + 20), 0, row - 1, -1, isLast ? -1 : row));
        }
        table->BuildCellIndex();

        const auto title = CRunningTitleDocumentModelObject::Create(readings.Objects.Page.Ptr());
        const auto line = readings.Objects.MakeLine(text);
        line->SetInverted(test.IsInverted);
        title->SetInverted(test.IsInverted);
        title->AddLine(line.Ptr());
        title->Complete();
        CRunningTitles titles;
        titles.Bottom.Add(title);
        const Kst::CPtr<CDocumentModelInstance> titled = new CRunningTitlesDocumentModelInstance(
            readings.Context, titles, readings.Make({readings.MakeText({100, 900, 500, 1000})}), 900);
        EXPECT_EQ(readings.Compare(CompareByBrokenTables, *readings.Make({table}), *titled), test.IsRow ? 12 : -1)
            << test.RowsCount << " rows, " << test.LastDistance;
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
    const CInstancesComparisonContext context = {readings.Context, {1600, 1200}};
    // Four rules through both, less 5 as these are well-formed columns.
    EXPECT_EQ(RateTableCutByColumns(context, *makeTable(4, 5), columns), 4 * 22 - 5);
    // White cuts run through the lines of both.
    EXPECT_LT(RateTableCutByColumns(context, *makeTable(4, 5, SPK_WhiteGap), columns), 0);
    EXPECT_EQ(RateTableCutByColumns(context, *makeTable(4, 5), {columns.First()}), 0);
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
            {readings.Context, {}}, *makeTable(3, rowsCount, kind), *readings.Context.GetAnalysedArea(), areas);
    };
    EXPECT_EQ(rate(250, 4, SPK_BlackSeparator), 9); // through its rules
    EXPECT_EQ(rate(250, 4, SPK_WhiteGap), -96);
    EXPECT_EQ(rate(250, 7, SPK_WhiteGap), -26); // the more rows, the less a clean cut says
    EXPECT_EQ(rate(250, 8, SPK_WhiteGap), 0);
    EXPECT_EQ(rate(400, 4, SPK_BlackSeparator), 0); // beside it
}
