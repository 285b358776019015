/*
 * Measures how far the comparator favours a larger table over a smaller one that covers just its
 * first three rows. makeTable builds both, and the test raises the quality of the larger against
 * the smaller step by step until IsFirstBetter turns true. The lead reached there is compared with
 * the expected one, so a changed weighting shows up as a shifted number.
 */
#include "Finders/Tables/Extraction/HypothesesComparator.h"
#include "Support/PageMaker.h"
#include "Support/TableMaker.h"
#include <gtest/gtest.h>

using namespace Folian;
using namespace Folian::TablesExtractor;

namespace {

constexpr int PartRowsCount = 3;

// Two columns and rows of 50 pixels. The texts of the rows from `PartRowsCount` on may lie across both columns.
CFoundTable makeTable(int rowsCount, bool hasCrossingTexts, bool isFramed, int quality) {
    const CSRect rect(100, 100, 500, 100 + 50 * rowsCount);
    Support::CTableMaker maker(rect);
    maker.Kind = SPK_WhiteGap;
    Kst::CArray<Kst::CPtr<CSplitPoint>> rows;
    for (int row = 0; row < rowsCount; row++) {
        const int top = 100 + 50 * row;
        if (row > 0)
            rows.Add(maker.MakeSplitPoint(false, top));
        if (hasCrossingTexts && row >= PartRowsCount) {
            maker.AddText({150, top + 15, 450, top + 35});
        } else {
            maker.AddText({150, top + 15, 250, top + 35});
            maker.AddText({350, top + 15, 450, top + 35});
        }
    }
    const Kst::CPtr<CSplitPoint> column = maker.MakeSplitPoint(true, 300);
    // The splits inside are already made as white gaps; only what MakeFromSplits adds itself can
    // take this kind.
    maker.Kind = isFramed ? SPK_BlackSeparator : SPK_WhiteGap;
    CFoundTable table;
    table.Structure = maker.MakeFromSplits({column}, rows);
    CTableCellsStructure& cells = table.Structure->GetCellsForChange();
    // The column runs through the full height, so the two cells under a crossing text must become
    // one before the segments are calculated. Row 3 merges 100 to 500 at a height of 250 to 300.
    for (int row = PartRowsCount; hasCrossingTexts && row < rowsCount; row++)
        cells.MergeCells({100, 100 + 50 * row, 500, 150 + 50 * row});
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        cell->SetContentRect(cell->GetLinesRect());
    table.Structure->GetGridForChange().CalculateSegments(cells);
    table.Structure->SetQuality(CQuality::BestQuality);
    table.FinalQuality = table.Quality = quality;
    table.EmptyRowsPenalty = table.EmptyColumnsPenalty = CQuality::BestQuality;
    return table;
}

}

// How much better the larger table must be, in percent, to win over the one that is its upper part.
TEST(HypothesesComparator, AsksWhetherTheRestGoesOn) {
    const struct {
        int RowsCount;
        bool HasCrossingTexts;
        bool IsFramed;
        int Lead;
    } cases[] = {
        {3, false, false, 0}, {4, false, false, -3}, {20, false, false, -54}, {4, true, false, 12},
        {20, true, false, 58}, {20, true, true, 20}, // a frame is hardly a piece of something
    };
    const Kst::CPtr<Scrivo::IPageObjects> page = Support::CPageMaker().Build();
    const CHypothesesComparator comparator(page.Ptr(), CSRect(0, 0, 1600, 1200));
    for (const auto& test : cases) {
        int lead = -100;
        const auto isBetter = [&] {
            // The cap lets only one side lose quality: a lead of 12 gives 1024 against 901, a lead
            // of -3 gives 993 against 1024.
            const auto getQuality = [](int percent) { return 1024 * std::min(percent, 100) / 100; };
            return comparator.IsFirstBetter(
                makeTable(test.RowsCount, test.HasCrossingTexts, test.IsFramed, getQuality(100 + lead)),
                makeTable(PartRowsCount, false, false, getQuality(100 - lead)));
        };
        // Stops at the smallest lead that wins, or at 100 if none below it does.
        while (lead < 100 && !isBetter())
            lead++;
        EXPECT_EQ(lead, test.Lead) << test.RowsCount << ' ' << test.HasCrossingTexts << ' ' << test.IsFramed;
    }
}
