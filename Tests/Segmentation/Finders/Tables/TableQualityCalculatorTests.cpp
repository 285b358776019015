/*
 * Checks the ratings of a table one criterion at a time. The table comes from a table maker, with
 * texts, cuts and merged cells, while rules that are not part of it come from a separate page
 * maker; both reach the calculator through its params. The two rate() helpers choose a single
 * criterion by its bit, one for the table and one for its structure. 1024 stands for no doubt at
 * all, and the lower values pin down where a penalty begins, how steeply it grows and where it
 * stops.
 */
#include "Finders/Tables/TableQualityCalculator.h"
#include "Support/Exceptions.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// Lines points into the table, so the table has to live at least as long as the params.
CTableQualityCalculatorParams makeParams(const CTableStructure& table, const Support::CPageMaker& page) {
    CTableQualityCalculatorParams params;
    params.SetPage(page.Build().Ptr());
    params.Lines = &table.GetLines();
    return params;
}

int rate(const CTableStructure& table, TTableQualityCriterion criterion,
    const Support::CPageMaker& page = Support::CPageMaker()) {
    // The mask has a single bit, so no other criterion can change the value.
    return CTableQualityCalculator(table, makeParams(table, page)).CalculateTableQuality(1u << criterion).GetValue();
}

int rate(const CTableStructure& table, TTableStructureQualityCriterion criterion) {
    return CTableQualityCalculator(table, makeParams(table, Support::CPageMaker()))
        .CalculateStructureQuality(1u << criterion)
        .GetValue();
}

std::vector<int> getSteps(int from, int step, int count) {
    std::vector<int> steps;
    for (int index = 0; index < count; index++)
        steps.push_back(from + index * step);
    return steps;
}

// Lines of 20 pixels in the columns from the left one, 40 apart.
void addLines(Support::CTableMaker& maker, int left, int top, int count, int width = 80) {
    for (int index = 0; index < count; index++)
        maker.AddText({left, top + 40 * index, left + width, top + 40 * index + 20});
}

}

TEST(TableQualityCalculator, NeedsThePage) {
    const Kst::CPtr<CTableStructure> table = Support::CTableMaker({100, 100, 700, 300}).Make({400}, {200});
    CTableQualityCalculatorParams params = makeParams(*table, Support::CPageMaker());
    const CTableQualityCalculator calculator(*table, params);
    // Only bits above the named criterion are set. Where no criterion is chosen, nothing lowers
    // the quality.
    EXPECT_EQ(calculator.CalculateTableQuality(~0u << (TQC_TopRowWithLotsOfText + 1)), CQuality::BestQuality);
    EXPECT_EQ(calculator.CalculateStructureQuality(~0u << (TSC_CellsCount + 1)), CQuality::BestQuality);
    // The lines are required: without them the constructor itself has to raise an internal error,
    // before anything is rated.
    params.Lines = nullptr;
    EXPECT_TRUE(Support::IsInternalError([&] { CTableQualityCalculator(*table, params); }));
}

// A first row of one cell above two columns, open at the top.
TEST(TableQualityCalculator, DoubtsTextAboveATable) {
    const auto rateLines = [](int linesCount, bool hasBorders) {
        Support::CTableMaker maker({100, 100, 700, 500});
        maker.HasBorders = hasBorders;
        // The lines reach from 150 to 550, across the cut at 400, as text above a table would.
        addLines(maker, 150, 110, linesCount, 400);
        const Kst::CPtr<CTableStructure> table = maker.Make({400}, {320});
        // The two cells of the first row become one over the full width. As in the other tests
        // that merge cells, UpdateGrid follows before the table is rated.
        table->GetCellsForChange().MergeCells({100, 100, 700, 320});
        table->UpdateGrid();
        return rate(*table, TQC_TopFullWidthCellWithText);
    };
    EXPECT_EQ(rateLines(1, false), 1024);
    // Half way between one line, which costs nothing, and five lines, which leave nothing. Borders
    // lift the doubt whatever the number of lines.
    EXPECT_EQ(rateLines(3, false), 512);
    EXPECT_EQ(rateLines(5, false), 0);
    EXPECT_EQ(rateLines(5, true), 1024);
}

// Only one cell of the first row has text.
TEST(TableQualityCalculator, DoubtsAFirstRowOfOneLongText) {
    // Each line after the second costs a quarter, but never more than a half: six lines are rated
    // as four.
    for (const auto& [linesCount, expected] :
        std::vector<std::pair<int, int>>{{2, 1024}, {3, 768}, {4, 512}, {6, 512}}) {
        Support::CTableMaker maker({100, 100, 700, 500});
        maker.HasBorders = false;
        addLines(maker, 150, 110, linesCount);
        const Kst::CPtr<CTableStructure> table = maker.Make({400}, {360});
        // The content rectangle is the same for all counts, so only the number of lines makes the
        // difference.
        Support::GetCellAt(*table, 200, 200).SetContentRect({150, 110, 230, 340});
        EXPECT_EQ(rate(*table, TQC_TopRowWithLotsOfText), expected) << linesCount;
        // Content in the second cell of the row is enough to lift the doubt, even though no line
        // was added there.
        Support::GetCellAt(*table, 500, 200).SetContentRect({450, 110, 530, 340});
        EXPECT_EQ(rate(*table, TQC_TopRowWithLotsOfText), 1024) << linesCount;
    }
}

// Text in all cells but those of a block at the top left.
TEST(TableQualityCalculator, DoubtsAnEmptyBlockAtTheTop) {
    const auto rateBlock = [](int rowsCount, int columnsCount, bool hasBorders) {
        Support::CTableMaker maker({100, 100, 700, 700});
        maker.HasBorders = hasBorders;
        for (int row = 0; row < 6; row++) {
            for (int column = 0; column < 6; column++) {
                // A cell stays empty only if both its row and its column belong to the block.
                if (row >= rowsCount || column >= columnsCount)
                    addLines(maker, 110 + 100 * column, 140 + 100 * row, 1);
            }
        }
        return rate(*maker.Make(getSteps(200, 100, 5), getSteps(200, 100, 5)), TQC_TopEmptyRect);
    };
    // Of the 36 cells, an empty block of 4 or a whole empty row of 6 costs nothing, one of 8 a
    // third, and one of 16 a half. With borders even the largest one is accepted.
    EXPECT_EQ(rateBlock(2, 2, false), 1024);
    EXPECT_EQ(rateBlock(2, 4, false), 682);
    EXPECT_EQ(rateBlock(1, 6, false), 1024);
    EXPECT_EQ(rateBlock(4, 4, false), 512);
    EXPECT_EQ(rateBlock(4, 4, true), 1024);
}

// Marks that were hardly read leave the block empty.
TEST(TableQualityCalculator, TellsTextFromMarks) {
    // The limit lies between 340 and 341. Only the first row has words, so if they don't count as
    // text, the table is empty from the top down.
    for (const auto& [quality, expected] : std::vector<std::pair<int, int>>{{340, 512}, {341, 1024}}) {
        Support::CTableMaker maker({100, 100, 700, 700});
        maker.HasBorders = false;
        for (int column = 0; column < 6; column++) {
            maker.AddText({110 + 100 * column, 140, 190 + 100 * column, 160})
                ->GetWordFragments()
                .First()
                ->SetQuality(quality);
        }
        EXPECT_EQ(rate(*maker.Make(getSteps(200, 100, 5), getSteps(200, 100, 5)), TQC_TopEmptyRect), expected)
            << quality;
    }
}

// Eight cuts between rows, of which some cross a last column ten lines wide.
TEST(TableQualityCalculator, DoubtsAnOpenLastColumn) {
    const auto rateColumn = [](int crossingCount, int width, bool hasBorders) {
        Support::CTableMaker maker({100, 100, 500 + width, 1000});
        maker.HasBorders = hasBorders;
        const Kst::CPtr<CTableStructure> table = maker.Make({500}, getSteps(200, 100, 8));
        // The cells of the last column become one from this height to the bottom. Only the first
        // crossingCount cuts still pass through the column; with 0 none does.
        table->GetCellsForChange().MergeCells({500, 100 + 100 * crossingCount, 500 + width, 1000});
        table->UpdateGrid();
        return rate(*table, TQC_RightColumnWithWhiteBorders);
    };
    EXPECT_EQ(rateColumn(0, 200, false), 0);
    // Each cut that crosses the column takes away a third of the doubt, so three are enough.
    EXPECT_EQ(rateColumn(1, 200, false), 342);
    EXPECT_EQ(rateColumn(3, 200, false), 1024);
    // The width matters too: at 150 instead of 200 only half of the doubt is left.
    EXPECT_EQ(rateColumn(0, 150, false), 512);
    EXPECT_EQ(rateColumn(0, 200, true), 1024);
}

// Rules that run out of the table.
TEST(TableQualityCalculator, CountsSeparatorsThatStickOut) {
    const auto rateRules = [](int count, int left) {
        Support::CPageMaker page;
        for (int index = 0; index < count; index++)
            page.AddHorzRule(left, 250 + 100 * index, 900);
        return rate(*Support::CTableMaker({200, 200, 1000, 900}).Make({}, {}), TQC_StickingOutSeparators, page);
    };
    // Two rules count as 8, and (8 - 2) / (20 - 2) is a third, which leaves 682 of 1024. Five
    // rules count as 20 and reach the end of the range.
    EXPECT_EQ(rateRules(2, 100), 682); // four each, from 2 to 20
    EXPECT_EQ(rateRules(5, 100), 0);
    // The table begins at 200, so these rules stick out by 10 pixels, less than the 15 that are
    // three quarters of a line of 20.
    EXPECT_EQ(rateRules(5, 190), 1024); // by less than three quarters of a line
}

// Rules inside a table that are no cuts.
TEST(TableQualityCalculator, CountsFreeSeparators) {
    const auto rateRules = [](int count, const std::vector<int>& cuts, bool hasSecondaryThresholds) {
        Support::CPageMaker page;
        // The rules begin one pixel before 300, 400 and so on, so that cuts made at these places
        // lie on them.
        for (int index = 0; index < count; index++)
            page.AddVertRule(299 + 100 * index, 300, 800);
        const Kst::CPtr<CTableStructure> table = Support::CTableMaker({200, 200, 1000, 900}).Make(cuts, {});
        CTableQualityCalculatorParams params = makeParams(*table, page);
        params.SecondaryThresholds = hasSecondaryThresholds;
        return CTableQualityCalculator(*table, params).CalculateTableQuality(1u << TQC_FreeSeparators).GetValue();
    };
    // Two rules count as 8, and (8 - 3) / (16 - 3) is 5/13, which leaves 630 of 1024. Four rules
    // count as 16 and leave nothing.
    EXPECT_EQ(rateRules(2, {}, false), 630); // four each, from 3 to 16
    EXPECT_EQ(rateRules(4, {}, false), 0);
    // The same four rules are accepted with the secondary thresholds.
    EXPECT_EQ(rateRules(4, {}, true), 1024);
    EXPECT_EQ(rateRules(4, {300, 400, 500, 600}, false), 1024);
}

TEST(TableQualityCalculator, DoubtsCellsWithFewTallLines) {
    const auto rateCell = [](int linesCount, int height) {
        Support::CTableMaker maker({100, 100, 700, 600});
        addLines(maker, 120, 120, linesCount);
        maker.AddText({250, 120, 350, 120 + height});
        return rate(*maker.Make({400}, {500}), TQC_NonUniformCellsText);
    };
    // The doubt needs both: at least four usual lines in the cell, and a text beside them that is
    // higher than 80 pixels, four times a line. One doubtful cell of four costs a quarter.
    EXPECT_EQ(rateCell(4, 81), 768); // one of four cells
    EXPECT_EQ(rateCell(4, 80), 1024);
    EXPECT_EQ(rateCell(3, 81), 1024);
}

// Cells that are merged over the cuts.
TEST(TableQualityCalculator, DoubtsCutsThroughCells) {
    Support::CTableMaker maker({100, 100, 700, 500});
    maker.Kind = SPK_WhiteGap;
    const Kst::CPtr<CTableStructure> table = maker.Make({300, 500}, {200, 300, 400});
    EXPECT_EQ(rate(*table, TQC_TransparentHorzSplits), 1024);
    EXPECT_EQ(rate(*table, TQC_TransparentVertSplits), 1024);
    // The merged cell hides 400 pixels of the horizontal cut at 200 and 200 pixels of the vertical
    // cut at 300.
    table->GetCellsForChange().MergeCells({100, 100, 500, 300});
    table->UpdateGrid();
    // (400 - 150) / (2400 - 150) is a ninth. As no more than a quarter can be lost, a ninth of 256
    // is taken off, which leaves 996.
    EXPECT_EQ(rate(*table, TQC_TransparentHorzSplits), 996); // 400 from 150 to 2400; at least three quarters
    EXPECT_EQ(rate(*table, TQC_TransparentVertSplits), 832); // 200 of 400, from 133
}

TEST(TableQualityCalculator, PenalizesEmptyRowsAndColumns) {
    Support::CTableMaker maker({100, 100, 400, 400});
    maker.Kind = SPK_WhiteGap;
    const Kst::CPtr<CTableStructure> table = maker.Make({200, 300}, {200, 300});
    const CTableQualityCalculator calculator(*table, makeParams(*table, Support::CPageMaker()));
    CQuality rows;
    CQuality columns;
    calculator.CalculateEmptyRowsAndColumnsPenalties(rows, columns);
    // Each count halves the quality. The three empty rows count 2 + 1 + 2 = 5 times, and 1024 / 32
    // is 32.
    EXPECT_EQ(rows, CQuality(32)); // the first and the last count twice
    // Fills the first column only: no row is empty any more, but two columns still are.
    for (const int y : {150, 250, 350})
        Support::GetCellAt(*table, 150, y).SetContentRect({110, y - 30, 190, y + 30});
    // The results of the first call have to be replaced, not multiplied further, or the rows could
    // not return to the best quality.
    calculator.CalculateEmptyRowsAndColumnsPenalties(rows, columns);
    EXPECT_EQ(rows, CQuality::BestQuality);
    // The middle column counts once and the last one twice: 1024 / 8 is 128.
    EXPECT_EQ(columns, CQuality(128));
}

TEST(TableStructureQuality, WantsSeveralRowsAndColumns) {
    Support::CTableMaker maker({100, 100, 700, 500});
    EXPECT_EQ(
        rate(*maker.Make({300, 500}, {}), TSC_CellsCount), 384); // a half for one row, three quarters for three cells
    EXPECT_EQ(rate(*maker.Make({300, 500}, {300}), TSC_CellsCount), 1024);
    maker.Kind = SPK_WhiteGap;
    // With white gaps the number of rows and columns is rated: 2 + 3 = 5, and (5 + 2) / (8 + 2) of
    // 1024 is 716.
    EXPECT_EQ(rate(*maker.Make({300, 500}, {300}), TSC_CellsCount), 716); // five rows and columns, from -2 to 8
}

TEST(TableStructureQuality, DoubtsRowsOfOneCell) {
    // The height is that of a first row whose two cells are merged into one. A low row is taken as
    // a title within the table, a high one loses about half.
    for (const auto& [height, expected] : std::vector<std::pair<int, int>>{{130, 1024}, {266, 513}}) {
        const Kst::CPtr<CTableStructure> table = Support::CTableMaker({100, 100, 700, 500}).Make({400}, {100 + height});
        table->GetCellsForChange().MergeCells({100, 100, 700, 100 + height});
        table->UpdateGrid();
        EXPECT_EQ(rate(*table, TSC_Grid), expected) << height;
    }
}

TEST(TableStructureQuality, CountsEmptyCells) {
    const auto rateTable = [](int filledColumnsCount, TTableStructureQualityCriterion criterion) {
        Support::CTableMaker maker({100, 100, 600, 600});
        maker.Kind = SPK_WhiteGap;
        maker.HasBorders = false;
        // Columns are filled from the right, so the empty ones are at the left edge.
        for (int column = 5 - filledColumnsCount; column < 5; column++) {
            for (int row = 0; row < 5; row++)
                addLines(maker, 110 + 100 * column, 140 + 100 * row, 1);
        }
        const Kst::CPtr<CTableStructure> table = maker.Make(getSteps(200, 100, 4), getSteps(200, 100, 4));
        // The content of each cell is set by hand to the area of its lines, so that cells with and
        // without lines can be told apart.
        for (CTableCellsStructure::CIterator it = table->GetCellsForChange().GetIterator(); it.GetCurrent() != nullptr;
             it.Advance())
            it.GetCurrent()->SetContentRect(it.GetCurrent()->GetLinesRect());
        return rate(*table, criterion);
    };
    EXPECT_EQ(rateTable(5, TSC_EmptyBounds), 1024);
    // (3 - 2) / (13 - 2) is 1/11, which leaves 930 of 1024.
    EXPECT_EQ(rateTable(4, TSC_EmptyBounds), 930); // three cells between the corners, from 2 to 13
    EXPECT_EQ(rateTable(5, TSC_EmptyCells), 1024);
    // (15 - 6) / (62 - 6) is 9/56, which leaves 859 of 1024.
    EXPECT_EQ(rateTable(2, TSC_EmptyCells), 859); // 15 of 25, from 6 to 62
    // The same range would leave more than a half for 25 empty cells, so a table without text is a
    // case of its own.
    EXPECT_EQ(rateTable(0, TSC_EmptyCells), 0);
}

// Two cells of two lines each, one below the other: the space between them should be larger than that in them.
TEST(TableStructureQuality, ComparesTheSpaceBetweenLines) {
    for (const auto& [gap, expected] : std::vector<std::pair<int, int>>{{10, 683}, {20, 853}, {30, 1024}}) {
        Support::CTableMaker maker({100, 100, 700, 300});
        maker.Kind = SPK_WhiteGap;
        // The lines in a cell are 10 pixels apart, from 120 to 130, and the cells are apart by the
        // gap, from 150 on. An equal gap gives two thirds, and one three times as large gives all.
        for (const int top : {100, 130, 150 + gap, 180 + gap})
            maker.AddText({150, top, 250, top + 20});
        EXPECT_EQ(rate(*maker.Make({}, {150 + gap / 2}), TSC_InterCellsInterline), expected) << gap;
    }
}

TEST(TableStructureQuality, DoubtsRulesThatEndBeforeTheRightEdge) {
    Support::CTableMaker maker({100, 100, 700, 500});
    maker.HasBorders = false;
    const Kst::CArray<Kst::CPtr<CSplitPoint>> columns = {maker.MakeSplitPoint(true, 400)};
    const auto rateRule = [&](int right) {
        // The cut between the rows begins at the left edge of the table, 100, and ends before the
        // right edge, 700. At 688 it is too short and two fifths are lost.
        return rate(*maker.MakeFromSplits(columns, {maker.MakePartialSplitPoint(false, 300, 100, right)}),
            TSC_RightWhiteBordersForNonExplicitTable);
    };
    EXPECT_EQ(rateRule(688), 614);
    EXPECT_EQ(rateRule(689), 1024); // half a line before it
}
