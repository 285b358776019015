// What the steps that follow each other do to the cells of a finished grid.

#include "Finders/Tables/Cells/ByWhiteGapTableCellsSplitter.h"
#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"
#include "Finders/Tables/Cells/EmptyTableCellsMerger.h"
#include "Finders/Tables/Cells/IrregularTableCellsMerger.h"
#include "Finders/Tables/Cells/TableCellsMergerByExistingStructure.h"
#include "Finders/Tables/Cells/TableRowsMerger.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

using CRects = std::vector<CSRect>;

// Two columns of 150 and three rows of 40.
constexpr CSRect Rect(0, 0, 300, 120);
const std::vector<int> Columns = {150};
const std::vector<int> Rows = {40, 80};

}

TEST(TableCellsMergerByExistingStructure, FollowsOtherCells) {
    const Support::CTableMaker maker(Rect);
    const Kst::CPtr<CTableStructure> pattern = maker.Make(Columns, Rows);
    pattern->GetCellsForChange().MergeCells({0, 0, 300, 40});
    pattern->GetCellsForChange().MergeCells({150, 40, 300, 120});
    const Kst::CPtr<CTableStructure> table = maker.Make(Columns, Rows);
    CTableCellsMergerByExistingStructure(pattern->GetCells(), *table).Merge();
    EXPECT_EQ(Support::GetCellRects(*table),
        CRects({{0, 0, 300, 40}, {0, 40, 150, 80}, {150, 40, 300, 120}, {0, 80, 150, 120}}));
}

// The rule between the first two rows is drawn from the left up to `end`; the text height is 20.
TEST(IrregularTableCellsMerger, CrossesCutsThatAreHardlyDrawn) {
    const struct {
        int TextHeight, End;
        unsigned Kind;
        bool KeepsGradients;
        bool AreMerged;
    } cases[] = {{20, 25, SPK_BlackSeparator, true, true}, {20, 26, SPK_BlackSeparator, true, false}, // a sixth of 148
        {75, 75, SPK_BlackSeparator, true, true}, {75, 76, SPK_BlackSeparator, true, false}, // half
        {20, 30, SPK_GradientSeparator, true, false}, {20, 24, SPK_GradientSeparator, false, true},
        {20, 150, SPK_WhiteGap, true, true}, {20, 150, SPK_ThinObject, true, false}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 150, 80});
        maker.TextHeight = test.TextHeight;
        maker.Kind = test.Kind;
        const Kst::CPtr<CTableStructure> table =
            maker.MakeFromSplits({}, {maker.MakePartialSplitPoint(false, 40, 0, test.End)});
        CIrregularTableCellsMerger merger(*table);
        merger.KeepGradientSplits = test.KeepsGradients;
        merger.Merge();
        EXPECT_EQ(table->GetCells().GetCellsCount(), test.AreMerged ? 1 : 2) << test.End << ' ' << test.Kind;
    }
}

// The line begins in the first cell and ends `overhang` pixels beyond the cut.
TEST(CommonTextTableCellsMerger, MergesOverTextThatRunsOn) {
    const struct {
        unsigned Kind;
        int Overhang;
        bool HasNeighbourText;
        bool AreMerged;
    } cases[] = {{SPK_WhiteGap, 3, true, false}, {SPK_WhiteGap, 4, true, true}, // a sixth of the text height
        {SPK_WhiteGap, 1, false, true}, {SPK_WhiteGap, 0, false, false}, {SPK_BlackSeparator, 4, false, false}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 300, 40});
        maker.Kind = test.Kind;
        maker.AddText({20, 10, 150 + test.Overhang, 30});
        if (test.HasNeighbourText)
            maker.AddText({200, 10, 280, 30});
        const Kst::CPtr<CTableStructure> table = maker.Make(Columns, {});
        CCommonTextTableCellsMerger(*table, false).Merge();
        EXPECT_EQ(table->GetCells().GetCellsCount(), test.AreMerged ? 1 : 2) << test.Overhang;
    }
}

TEST(CommonTextTableCellsMerger, MergesAllThatALineCrosses) {
    Support::CTableMaker maker({0, 0, 300, 80});
    maker.Kind = SPK_WhiteGap;
    maker.AddText({20, 50, 280, 70});
    maker.AddText({20, 10, 280, 30}); // of the header
    const Kst::CPtr<CTableStructure> table = maker.Make({100, 200}, {40});
    table->SetHeader(THM_Explicit, 0, 1, 0, 0);
    CCommonTextTableCellsMerger(*table, false).Merge();
    EXPECT_EQ(table->GetCells().GetCellsCount(), 4);
    CCommonTextTableCellsMerger merger(*table, false);
    merger.MergeHeaderCells = true;
    merger.Merge();
    EXPECT_EQ(table->GetCells().GetCellsCount(), 2);
}

// Two rows of three cells. The text is given by column and the left edges of its lines, -1 for none.
TEST(TableRowsMerger, JoinsRowsInWhichOneCellGoesOn) {
    const struct {
        const char* What;
        std::vector<int> Upper, Lower;
        int Gap;
        unsigned Kind;
        bool AreMerged;
    } cases[] = {{"a wrapped cell", {10, 110, 210}, {10, -1, -1}, 6, SPK_WhiteGap, true},
        {"a rule between", {10, 110, 210}, {10, -1, -1}, 6, SPK_BlackSeparator, false},
        {"two wrapped cells", {10, 110, 210}, {10, 110, -1}, 6, SPK_WhiteGap, false},
        {"a new first cell", {-1, 110, 210}, {10, -1, -1}, 6, SPK_WhiteGap, false},
        {"a new last cell", {10, 110, -1}, {-1, -1, 210}, 6, SPK_WhiteGap, true},
        {"an empty row", {10, 110, 210}, {-1, -1, -1}, 6, SPK_WhiteGap, true},
        {"a wide gap", {10, 110, 210}, {10, -1, -1}, 21, SPK_WhiteGap, false},
        {"an indented second line", {10, 110, 210}, {21, -1, -1}, 6, SPK_WhiteGap, false},
        {"an indented first line", {30, 110, 210}, {10, -1, -1}, 6, SPK_WhiteGap, true}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 300, 80});
        maker.Kind = test.Kind;
        for (int column = 0; column < 3; column++) {
            if (test.Upper[column] != -1)
                maker.AddText({test.Upper[column], 40 - test.Gap / 2 - 20, 100 * column + 95, 40 - test.Gap / 2});
            const int top = 40 + test.Gap - test.Gap / 2;
            if (test.Lower[column] != -1)
                maker.AddText({test.Lower[column], top, 100 * column + 95, top + 20});
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({100, 200}, {40});
        CTableRowsMerger(*table, false).Merge();
        EXPECT_EQ(table->GetRowsCount(), test.AreMerged ? 1 : 2) << test.What;
    }
}

// Rows that were merged go on with further ones.
TEST(TableRowsMerger, MergesLongTextsRowByRow) {
    Support::CTableMaker maker({0, 0, 300, 150});
    maker.Kind = SPK_WhiteGap;
    for (int row = 0; row < 6; row++)
        maker.AddText({110, 25 * row + 2, 195, 25 * row + 22});
    for (const int row : {0, 4})
        maker.AddText({10, 25 * row + 2, 95, 25 * row + 22});
    const Kst::CPtr<CTableStructure> table = maker.Make({100, 200}, {25, 50, 75, 100, 125});
    CTableRowsMerger(*table, false).Merge();
    EXPECT_EQ(Support::GetCellRects(*table),
        CRects({{0, 0, 100, 100}, {100, 0, 200, 100}, {200, 0, 300, 100}, {0, 100, 100, 150}, {100, 100, 200, 150},
            {200, 100, 300, 150}}));
}

// An empty column between two full ones; in `textRows` of its rows there is text after all.
TEST(EmptyTableCellsMerger, RemovesEmptyColumns) {
    const struct {
        int RowsCount, TextRows;
        bool IsRemoved;
    } cases[] = {{5, 0, true}, {5, 1, true}, {5, 2, false}, {4, 1, false}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 300, 40 * test.RowsCount});
        std::vector<int> rows;
        for (int row = 0; row < test.RowsCount; row++) {
            if (row > 0)
                rows.push_back(40 * row);
            maker.AddText({10, 40 * row + 10, 90, 40 * row + 30});
            maker.AddText({210, 40 * row + 10, 290, 40 * row + 30});
            if (row < test.TextRows)
                maker.AddText({110, 40 * row + 10, 190, 40 * row + 30});
        }
        // The rules beside the column are drawn in its first row only.
        Kst::CArray<Kst::CPtr<CSplitPoint>> columns = {
            maker.MakePartialSplitPoint(true, 100, 0, 40), maker.MakePartialSplitPoint(true, 200, 0, 40)};
        Kst::CArray<Kst::CPtr<CSplitPoint>> rowSplits;
        for (const int row : rows)
            rowSplits.Add(maker.MakeSplitPoint(false, row));
        const Kst::CPtr<CTableStructure> divided = maker.MakeFromSplits(columns, rowSplits);
        CEmptyTableCellsMerger(*divided).Merge();
        const int cellsCount = 3 * test.RowsCount - (test.IsRemoved ? test.RowsCount - 1 : 0);
        EXPECT_EQ(divided->GetCells().GetCellsCount(), cellsCount) << test.RowsCount << ' ' << test.TextRows;
    }
}

TEST(EmptyTableCellsMerger, DropsWhiteCutsWithNothingBesideThem) {
    Support::CTableMaker maker({0, 0, 300, 80});
    maker.Kind = SPK_WhiteGap;
    maker.AddText({10, 10, 90, 30});
    maker.AddText({10, 50, 90, 70});
    maker.AddText({110, 10, 190, 30});
    const Kst::CPtr<CTableStructure> table = maker.Make({100, 200}, {40});
    CEmptyTableCellsMerger(*table).Merge();
    EXPECT_EQ(Support::GetCellRects(*table),
        CRects({{0, 0, 100, 40}, {100, 0, 300, 40}, {0, 40, 100, 80}, {100, 40, 300, 80}}));
}

// A drawn frame with a white cut inside.
TEST(EmptyTableCellsMerger, MergesWhatOneFrameHolds) {
    for (const bool hasSecondText : {false, true}) {
        Support::CTableMaker maker({0, 0, 300, 120});
        for (const int row : {0, 1, 2})
            maker.AddText({10, 40 * row + 10, 90, 40 * row + 30});
        for (const int row : {0, 2})
            maker.AddText({210, 40 * row + 10, 290, 40 * row + 30});
        if (hasSecondText)
            maker.AddText({210, 50, 290, 70});
        // No rule in the second row.
        const Kst::CPtr<CSplitPoint> column = new CSplitPoint(true,
            {{{149, 0, 151, 40}, SPK_BlackSeparator}, {{149, 40, 151, 80}, SPK_WhiteGap},
                {{149, 80, 151, 120}, SPK_BlackSeparator}});
        const Kst::CPtr<CTableStructure> table =
            maker.MakeFromSplits({column}, {maker.MakeSplitPoint(false, 40), maker.MakeSplitPoint(false, 80)});
        CEmptyTableCellsMerger(*table).Merge();
        EXPECT_EQ(table->GetCells().GetCellsCount(), hasSecondText ? 6 : 5);
    }
}

// The second row has two frames of twelve columns each.
TEST(EmptyTableCellsMerger, MergesLongFrames) {
    constexpr int ColumnsCount = 24;
    Support::CTableMaker maker({0, 0, 60 * ColumnsCount, 120});
    for (int column = 0; column < ColumnsCount; column++) {
        for (const int row : {0, 2})
            maker.AddText({60 * column + 10, 40 * row + 10, 60 * column + 50, 40 * row + 30});
    }
    for (const int column : {3, 20})
        maker.AddText({60 * column + 10, 50, 60 * column + 50, 70});
    Kst::CArray<Kst::CPtr<CSplitPoint>> columns;
    for (int column = 1; column < ColumnsCount; column++) {
        const int x = 60 * column;
        const TSplitPointPartKind kind = column == ColumnsCount / 2 ? SPK_BlackSeparator : SPK_WhiteGap;
        columns.Add(new CSplitPoint(true,
            {{{x - 1, 0, x + 1, 40}, SPK_BlackSeparator}, {{x - 1, 40, x + 1, 80}, kind},
                {{x - 1, 80, x + 1, 120}, SPK_BlackSeparator}}));
    }
    const Kst::CPtr<CTableStructure> table =
        maker.MakeFromSplits(columns, {maker.MakeSplitPoint(false, 40), maker.MakeSplitPoint(false, 80)});
    CEmptyTableCellsMerger(*table).Merge();
    EXPECT_EQ(table->GetCells().GetCellsCount(), 2 * ColumnsCount + 2);
}

TEST(ByWhiteGapTableCellsSplitter, CutsColumnsAtACommonGap) {
    const struct {
        const char* What;
        int Gap, RowsWithGap, HeaderShift;
        bool IsCut;
    } cases[] = {{"as it should be", 40, 3, 0, true}, {"a narrow gap", 30, 3, 0, false},
        {"a gap of one and a half text heights", 31, 3, 0, true}, {"in one row", 40, 1, 0, false},
        {"in two rows", 40, 2, 0, true}, {"header beside it", 40, 3, 16, false}};
    for (const auto& test : cases) {
        Support::CTableMaker maker({0, 0, 300, 160});
        maker.Kind = SPK_WhiteGap;
        maker.AddText({100 + test.HeaderShift, 10, 200 + test.HeaderShift, 30});
        for (int row = 1; row <= 3; row++) {
            const int gap = row <= test.RowsWithGap ? test.Gap : 0;
            maker.AddText({20, 40 * row + 10, 150 - gap / 2, 40 * row + 30});
            maker.AddText({150 + gap - gap / 2, 40 * row + 10, 280, 40 * row + 30});
        }
        const Kst::CPtr<CTableStructure> table = maker.Make({}, {40, 80, 120});
        CByWhiteGapTableCellsSplitter(*table).Split();
        EXPECT_EQ(table->GetColumnsCount(), test.IsCut ? 2 : 1) << test.What;
    }
}
