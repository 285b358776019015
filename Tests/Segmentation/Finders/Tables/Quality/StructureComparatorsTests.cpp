#include "Finders/Tables/Quality/StructureComparators.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

constexpr int LineHeight = 20;

// Compares two structures of a table at (100, 100) to (700, 500) on a page.
class StructureComparators : public testing::Test {
protected:
    Support::CPageMaker page;
    Support::CTableMaker maker{{100, 100, 700, 500}};

    void addText(std::initializer_list<CSRect> rects) {
        for (const CSRect& rect : rects)
            maker.AddText(rect);
    }
    Kst::CPtr<CTableStructure> make(const std::vector<int>& columns, const std::vector<int>& rows) const {
        return make(maker, columns, rows);
    }
    static Kst::CPtr<CTableStructure> make(
        const Support::CTableMaker& maker, const std::vector<int>& columns, const std::vector<int>& rows) {
        const Kst::CPtr<CTableStructure> table = maker.Make(columns, rows);
        for (CTableCell* cell = table->GetCellsForChange().GetFirstCell(); cell != nullptr;
             cell = table->GetCellsForChange().GetNextCell(*cell))
            cell->SetContentRect(cell->GetLinesRect());
        return table;
    }
    static void merge(CTableStructure& table, const CSRect& rect) {
        table.GetCellsForChange().MergeCells(rect);
        table.UpdateGrid();
    }

    template <class TCompare, class... TMode>
    int compare(const Kst::CPtr<CTableStructure>& first, const Kst::CPtr<CTableStructure>& second, TCompare function,
        TMode... mode) const {
        CTableStructuresGeneratorsCommonParams params;
        params.Rect = first->GetRect();
        params.Lines = &first->GetLines();
        params.LineHeight = LineHeight;
        params.WordHeight = LineHeight;
        params.PageObjects = page.Build();
        const CTableStructuresComparisonContext context(params);
        const CTableStructuresPair pair(first.Ptr(), second.Ptr());
        const int score = function(CTableStructuresComparison{context, pair}, mode...);
        EXPECT_EQ(function(CTableStructuresComparison{context, pair.GetSwapped()}, mode...), -score);
        return score;
    }
};

std::vector<int> getRows(int count) {
    std::vector<int> rows;
    for (int i = 1; i <= count; i++)
        rows.push_back(100 + 30 * i);
    return rows;
}

}

TEST_F(StructureComparators, Shape) {
    addText({{120, 110, 180, 130}, {420, 110, 480, 130}, {120, 310, 180, 330}, {420, 310, 480, 330}});
    const Kst::CPtr<CTableStructure> regular = make({400}, {300});
    const Kst::CPtr<CTableStructure> merged = make({400}, {300});
    merge(*merged, {100, 100, 700, 300});
    const Kst::CPtr<CTableStructure> withEmptyRow = make({400}, {200, 300});
    EXPECT_EQ(compare(regular, merged, CompareByTableSimplicity, TSP_RegularStructure), 1);
    EXPECT_EQ(compare(regular, merged, CompareByTableSimplicity, TSP_AllCellsHaveText), 0);
    EXPECT_EQ(compare(regular, withEmptyRow, CompareByTableSimplicity, TSP_AllCellsHaveText), 1);

    // Both cells of the row are empty, below one cut and above the next.
    EXPECT_EQ(compare(regular, withEmptyRow, CompareByEmptyRows, ERM_EmptyRow), 5);
    EXPECT_EQ(compare(regular, withEmptyRow, CompareByEmptyRows, ERM_EmptyCellsRatio), 2);
    EXPECT_EQ(compare(regular, make({400}, {310}), CompareByEmptyRows, ERM_EmptyRow), 0); // no common cut
}

// The header at the bottom of one structure holds rows of the other.
TEST_F(StructureComparators, HeadersAtTheBottom) {
    const auto rateRows = [this](int count) {
        const Kst::CPtr<CTableStructure> rows = make({400}, getRows(count));
        const Kst::CPtr<CTableStructure> header = make({400}, {115});
        header->SetHeader(THM_UnModeled, 0, 0, 0, 1);
        return compare(rows, header, CompareByLargeFalseBottomHeader);
    };
    EXPECT_EQ(rateRows(3), 0); // the first one ends above the header
    EXPECT_EQ(rateRows(4), 14); // one of seven steps
    EXPECT_EQ(rateRows(10), 100);
}

// Cuts through cells without text.
TEST_F(StructureComparators, SeparatorsInsideCells) {
    const Kst::CPtr<CTableStructure> whole = make({400}, {});
    const Kst::CPtr<CTableStructure> cut = make({400}, {200, 300, 400});
    EXPECT_EQ(compare(whole, cut, CompareByExplicitSeparatorInsideCells), 0); // the cuts run over both cells
    const Kst::CPtr<CTableStructure> column = make({}, {});
    EXPECT_EQ(compare(column, make({}, {200, 300, 400}), CompareByExplicitSeparatorInsideCells), 50); // 3 of 6
    addText({{150, 250, 250, 270}});
    EXPECT_EQ(compare(make({}, {}), make({}, {200, 300, 400}), CompareByExplicitSeparatorInsideCells), 0);
}

TEST_F(StructureComparators, RowsBetweenLines) {
    maker.Kind = SPK_WhiteGap;
    // Three lines in each column, the last one far below.
    for (const int left : {120, 420}) {
        for (const int top : {110, 140, 300})
            maker.AddText({left, top, left + 200, top + LineHeight});
    }
    EXPECT_EQ(compare(make({400}, {220}), make({400}, {}), CompareByHorzSplits), 2);
    EXPECT_EQ(
        compare(make({400}, {135}), make({400}, {}), CompareByHorzSplits), -2); // long lines that begin at one edge
    EXPECT_EQ(compare(make({400}, {220}), make({300}, {}), CompareByHorzSplits), 0); // other columns
}

// Text above the cut on the left and below it on the right.
TEST_F(StructureComparators, TextBesideEmptyAreas) {
    maker.Kind = SPK_WhiteGap;
    addText({{120, 110, 320, 130}, {420, 410, 620, 430}});
    const auto rateGap = [this](int height) {
        const Kst::CPtr<CTableStructure> cut = maker.MakeFromSplits({maker.MakeSplitPoint(true, 400)},
            {new CSplitPoint(false, {100, 300 - height / 2, 700, 300 + height / 2}, SPK_WhiteGap)});
        for (const int x : {200, 500})
            Support::GetCellAt(*cut, x, x == 200 ? 200 : 400).SetContentRect({x, 200, x + 10, 210});
        return compare(cut, make({400}, {}), CompareByMissedHorzSplits, MHS_TextSeparatedFromEmptyArea);
    };
    EXPECT_EQ(rateGap(10), 0);
    EXPECT_EQ(rateGap(16), 60);
    EXPECT_EQ(rateGap(20), 100);
}

TEST_F(StructureComparators, Columns) {
    maker.Kind = SPK_WhiteGap;
    for (const int top : {110, 210, 310}) {
        maker.AddText({120, top, 220, top + LineHeight});
        maker.AddText({400, top, 600, top + LineHeight});
    }
    const Kst::CPtr<CTableStructure> cut = make({300}, {200, 300});
    const Kst::CPtr<CTableStructure> uncut = make({}, {200, 300});
    EXPECT_EQ(compare(cut, uncut, CompareByVertSplits, VSM_Votes), 3); // one for each row
    EXPECT_EQ(compare(cut, uncut, CompareByVertSplits, VSM_WideVertSplitLoss), 7); // nine lines wide, from 6 to 12
    // A cut through the text of the right column.
    EXPECT_EQ(compare(cut, make({300, 500}, {200, 300}), CompareByVertSplits, VSM_TextCut), 30);
    EXPECT_EQ(compare(cut, cut, CompareByVertSplits, VSM_Votes), 0);
}

// A cell of the header over two columns that a rule closes.
TEST_F(StructureComparators, ParentCells) {
    addText({{380, 110, 420, 130}, {180, 160, 220, 180}, {580, 160, 620, 180}, {180, 310, 220, 330}});
    const auto makeHeader = [this](int rowsCount) {
        const Kst::CPtr<CTableStructure> table = make({400}, {150, 200});
        merge(*table, {100, 100, 700, 150});
        table->SetHeader(THM_UnModeled, 0, rowsCount, 0, 0);
        return table;
    };
    EXPECT_EQ(compare(makeHeader(2), makeHeader(0), CompareByHeader, SHM_ParentCells), 100);
    EXPECT_EQ(compare(makeHeader(2), makeHeader(1), CompareByHeader, SHM_ParentCells), 0); // both have it
}

// A tall narrow column of lines far apart is one of numbers.
TEST_F(StructureComparators, ColumnsOfNumbers) {
    const auto rateCell = [this](int linesCount, int width, int step) {
        Support::CTableMaker cellMaker({100, 100, 700, 500});
        for (int i = 0; i < linesCount; i++)
            cellMaker.AddText({150, 110 + i * step, 150 + width, 110 + i * step + LineHeight});
        const Kst::CPtr<CTableStructure> table = cellMaker.Make({}, {});
        CTableStructuresGeneratorsCommonParams params;
        params.Rect = table->GetRect();
        params.Lines = &table->GetLines();
        params.LineHeight = LineHeight;
        params.PageObjects = page.Build();
        return RateUnsplittedDigitsCell(CTableStructuresComparisonContext(params), Support::GetCellAt(*table, 400, 300))
            .GetValue();
    };
    EXPECT_EQ(rateCell(1, 40, 40), 1024);
    EXPECT_EQ(rateCell(2, 40, 40), 921);
    EXPECT_EQ(rateCell(5, 40, 40), 0);
    EXPECT_EQ(rateCell(5, 200, 40), 1024); // ten lines wide
    EXPECT_EQ(rateCell(5, 40, 25), 512); // a quarter of a line apart
}
