#include "Finders/Tables/ContinuationBonusCalculator.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;

namespace {

// A table of two columns and rows 50 pixels high, with a word in each cell. In rows from `crossedFrom` on one word lies
// over both columns.
Kst::CPtr<CTableStructure> makeTable(
    int top, int bottom, int crossedFrom = 1000, int right = 400, int left = 0, unsigned kind = SPK_WhiteGap) {
    Support::CTableMaker maker({left, top, right, bottom});
    maker.Kind = kind;
    maker.HasBorders = false;
    std::vector<int> rows;
    for (int y = top; y < bottom; y += 50) {
        if (y > top)
            rows.push_back(y);
        if (y >= crossedFrom) {
            maker.AddText({50, y + 15, 350, y + 35});
            continue;
        }
        for (int x = left; x < right; x += 200)
            maker.AddText({x + 50, y + 15, x + 150, y + 35});
    }
    std::vector<int> columns;
    for (int x = left + 200; x < right; x += 200)
        columns.push_back(x);
    const Kst::CPtr<CTableStructure> table = maker.Make(columns, rows);
    for (int y = crossedFrom; y < bottom; y += 50)
        table->GetCellsForChange().MergeCells({0, y, right, y + 50});
    for (CTableCell* cell = table->GetCellsForChange().GetFirstCell(); cell != nullptr;
         cell = table->GetCellsForChange().GetNextCell(*cell))
        cell->SetContentRect(cell->GetLinesRect());
    table->GetGridForChange().CalculateSegments(table->GetCells());
    return table;
}

}

TEST(ContinuationBonusCalculator, AsksWhetherColumnsGoOn) {
    const auto getBonus = [](const Kst::CPtr<CTableStructure>& large, const Kst::CPtr<CTableStructure>& small) {
        return TablesExtractor::CContinuationBonusCalculator(*large, *small, 300).CalculateVerticalBonus();
    };
    const Kst::CPtr<CTableStructure> small = makeTable(0, 150);
    EXPECT_EQ(getBonus(makeTable(0, 150), small), 0); // no more rows
    EXPECT_EQ(getBonus(makeTable(0, 200), small), 8); // two cells, both close to the smaller table
    EXPECT_EQ(getBonus(makeTable(0, 250), small), 14); // and two more
    EXPECT_EQ(getBonus(makeTable(0, 1000), small), 60);
    EXPECT_EQ(getBonus(makeTable(0, 250, 150), small), -13); // one text in each row runs through the cut
    EXPECT_EQ(getBonus(makeTable(0, 250, 1000, 400, 0, SPK_BlackSeparator), small), 28); // the cut is drawn
}

TEST(ContinuationBonusCalculator, AsksWhetherRowsGoOn) {
    const Kst::CPtr<CTableStructure> small = makeTable(0, 150);
    const auto getBonus = [&small](const Kst::CPtr<CTableStructure>& large) {
        return TablesExtractor::CContinuationBonusCalculator(*large, *small, 300).CalculateHorizontalBonus();
    };
    EXPECT_EQ(getBonus(makeTable(0, 150)), 0);
    EXPECT_EQ(getBonus(makeTable(0, 150, 1000, 600)), 10); // two cuts with text above and below them
    EXPECT_EQ(getBonus(makeTable(0, 150, 1000, 800)), 20);
}

// The smaller table is the middle column. A rule that runs on into the first one speaks for the larger table.
TEST(ContinuationBonusCalculator, FollowsRulesIntoTheNextColumn) {
    const auto getBonus = [](unsigned kind) {
        const Kst::CPtr<CTableStructure> large = makeTable(0, 100, 1000, 600, 0, kind);
        const Kst::CPtr<CTableStructure> small = makeTable(0, 100, 1000, 400, 200, kind);
        return TablesExtractor::CContinuationBonusCalculator(*large, *small, 300).CalculateHorizontalBonus();
    };
    EXPECT_EQ(getBonus(SPK_WhiteGap), 10);
    EXPECT_EQ(getBonus(SPK_GradientSeparator), 20);
    EXPECT_EQ(getBonus(SPK_BlackSeparator), 40);
}
