/*
 * Checks a table block on a small grid with a merged top row: where its cells lie, which cells are
 * neighbours, and that a clone is independent of its source. The tests get the same table from one
 * helper, which sets the splits, adds the cells and builds the cell index last. A cell names its
 * sides by split number, and the block turns these into page rectangles and grid ranges. GetCells
 * keeps the order of adding, so the tests pick cells by that index and not by their place on the
 * page.
 */
#include "FoundLayout/FoundTableBlock.h"
#include "Support/Exceptions.h"
#include <gtest/gtest.h>
#include <RegionTools.h>

#include <vector>

using namespace Folian;

namespace {

// Three rows and two columns; the cell at the top goes over both.
//
//     +---0---+
//     | 1 | 2 |
//     | 3 | 4 |
Kst::CPtr<CFoundTableBlock> makeTable() {
    const auto makeSplits = [](bool areVertical, std::vector<int> positions) {
        CFoundTableBlock::CSplits splits;
        for (const int position : positions) {
            // A separator is one pixel thick and runs across the whole table, so the vertical one
            // at 40 is (40, 0, 41, 90).
            splits.Add(new CSplitPoint(areVertical,
                areVertical ? CSRect(position, 0, position + 1, 90) : CSRect(0, position, 100, position + 1),
                SPK_BlackSeparator));
        }
        return splits;
    };
    const Kst::CPtr<CFoundTableBlock> table = new CFoundTableBlock({0, 0, 100, 90});
    table->SetVertSplits(makeSplits(true, {40}));
    table->SetHorzSplits(makeSplits(false, {30, 60}));
    // In another order than that of the page.
    table->AddCell(new CFoundTableCell({}, -1, -1, -1, 0));
    // The numbers are the splits at the left, top, right and bottom, with -1 for the edge of the
    // table. Here left split 0 is x = 40 and top split 1 is y = 60, which gives (40, 60, 100, 90).
    table->AddCell(new CFoundTableCell({}, 0, 1, -1, -1));
    table->AddCell(new CFoundTableCell({}, 0, 0, -1, 1));
    table->AddCell(new CFoundTableCell({}, -1, 1, 0, -1));
    table->AddCell(new CFoundTableCell({}, -1, 0, 0, 1));
    table->BuildCellIndex();
    return table;
}

}

TEST(FoundTableBlock, KnowsThePlaceOfItsCells) {
    const Kst::CPtr<CFoundTableBlock> table = makeTable();
    const auto& cells = table->GetCells();
    EXPECT_EQ(table->GetCellRect(*cells[0]), CSRect(0, 0, 100, 30));
    // A range holds the first and last row, then the first and last column, both ends included:
    // row 0, columns 0 to 1.
    EXPECT_EQ(table->GetCellGridPosition(*cells[0]), (CGridRange{0, 0, 0, 1}));
    EXPECT_EQ(table->GetCellRect(*cells[1]), CSRect(40, 60, 100, 90));
    EXPECT_EQ(table->GetCellGridPosition(*cells[1]), (CGridRange{2, 2, 1, 1}));
    // Its top is split 1 at y = 60 and its bottom split 0 at y = 30, so no row lies between them.
    const Kst::CPtr<CFoundTableCell> cellWithoutRows = new CFoundTableCell({}, -1, 1, -1, 0);
    EXPECT_TRUE(Support::IsInternalError([&] { table->GetCellGridPosition(*cellWithoutRows); }));
    // From x = 10 to x = 10 there is no width, and the constructor must refuse such a rectangle.
    EXPECT_TRUE(Support::IsInternalError([] { new CFoundTableBlock({10, 10, 10, 20}); }));
}

TEST(FoundTableBlock, FindsTheNeighboursOfACell) {
    const Kst::CPtr<CFoundTableBlock> table = makeTable();
    const auto& cells = table->GetCells();
    const CFoundTableCell *const title = cells[0].Ptr(), *const bottomRight = cells[1].Ptr();
    const CFoundTableCell *const middleRight = cells[2].Ptr(), *const bottomLeft = cells[3].Ptr();
    const CFoundTableCell* const middleLeft = cells[4].Ptr();

    using CNeighbours = std::vector<const CFoundTableCell*>;
    // The four calls append to one array, so the result lists left, top, right and bottom
    // neighbours in this order.
    const auto getNeighbours = [&](const CFoundTableCell* cell) {
        CFoundTableBlock::CCells neighbours;
        table->GetLeftNeighbours(*cell, neighbours);
        table->GetTopNeighbours(*cell, neighbours);
        table->GetRightNeighbours(*cell, neighbours);
        table->GetBottomNeighbours(*cell, neighbours);
        return CNeighbours(neighbours.begin(), neighbours.end());
    };
    // middleRight was added before middleLeft, so neighbours must come from left to right and not
    // in the order of adding.
    EXPECT_EQ(getNeighbours(title), CNeighbours({middleLeft, middleRight}));
    EXPECT_EQ(getNeighbours(middleLeft), CNeighbours({title, middleRight, bottomLeft}));
    EXPECT_EQ(getNeighbours(bottomRight), CNeighbours({bottomLeft, middleRight}));
}

TEST(FoundTableBlock, ClonesShareNothing) {
    const Kst::CPtr<CFoundTableBlock> table = makeTable();
    table->SetLeftBorder(new CSplitPoint(true, {0, 0, 1, 90}, SPK_BlackSeparator));
    table->AddHandwritingRegion(CreateRegion({5, 5, 10, 10}).Ptr());
    table->GetCells()[1]->AddHandwritingRegion(CreateRegion({50, 70, 60, 80}).Ptr());
    table->IsAnalysisDeferred = true;

    const Kst::CPtr<CFoundBlock> clonedBlock = table->Clone();
    const CFoundTableBlock& clone = Kst::ClassCast<CFoundTableBlock>(clonedBlock);
    EXPECT_EQ(clone.GetRect(), table->GetRect());
    EXPECT_TRUE(clone.IsAnalysisDeferred);
    EXPECT_EQ(clone.GetHorzSplitPosition(1), 60);
    // Pointers are compared here: the split has the same position but must be another object.
    EXPECT_NE(clone.GetHorzSplit(1), table->GetHorzSplit(1));
    EXPECT_EQ(clone.GetLeftBorder()->GetRect(), CSRect(0, 0, 1, 90));
    EXPECT_NE(clone.GetLeftBorder(), table->GetLeftBorder());
    EXPECT_EQ(clone.GetTopBorder(), nullptr);
    ASSERT_EQ(clone.GetHandwritingRegions().Size(), 1);
    ASSERT_EQ(clone.GetCells().Size(), 5);
    EXPECT_EQ(clone.GetCells()[1]->GetHandwritingRegions()[0]->GetBoundingRect(), Kst::CRect(50, 70, 60, 80));
    clone.GetCells()[0]->AddHandwritingRegion(CreateRegion({1, 1, 2, 2}).Ptr());
    EXPECT_TRUE(table->GetCells()[0]->GetHandwritingRegions().IsEmpty());
    CFoundTableBlock::CCells neighbours;
    // Nobody calls BuildCellIndex on the clone, so Clone must leave it ready for this lookup, and
    // the cells found must be its own.
    clone.GetBottomNeighbours(*clone.GetCells()[0], neighbours);
    EXPECT_EQ(neighbours.Size(), 2);
    EXPECT_EQ(neighbours.First(), clone.GetCells()[4].Ptr());
}
