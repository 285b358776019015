/*
 * A table gets a new first column when some texts at its left edge stand alone in their rows and
 * end before the other entries begin. The texts in each row are counted first, which tells the
 * entries from the names; then the gap between the two becomes a split, and all cells are made
 * anew around it. The table stays as it is when there are fewer than two names or no entry that
 * shares its row.
 */
#include "Session/OutdentedNames.h"

#include "FoundLayout/FoundTableBlock.h"
#include <algorithm>
#include <climits>
#include <Region.h>

namespace Folian {

namespace {

constexpr int MinNamesCount = 2;

// They stand alone in their rows.
Kst::CArray<const CFoundTableCell*> findNames(const CFoundTableBlock& table, int entriesLeft) {
    Kst::CArray<const CFoundTableCell*> names;
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        // That they are alone needs no test: a text at the left edge that shares a row begins at
        // entriesLeft or further right, so it cannot end before it.
        if (cell->GetLeftSplitIndex() == -1 && !cell->GetRect().IsEmpty() && cell->GetRect().Right < entriesLeft)
            names.Add(cell.Ptr());
    }
    return names;
}

}

void PartOutdentedNames(CFoundTableBlock& table) {
    Kst::CArray<int> textsCounts; // in each row
    textsCounts.SetSize(table.GetHorzSplitsCount() + 1);
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        const CGridRange place = table.GetCellGridPosition(*cell);
        // A cell over several rows counts in each of them.
        for (int row = place.FirstRow; row <= place.LastRow; row++)
            textsCounts[row] += !cell->GetRect().IsEmpty();
    }
    const auto isAlone = [&](const CFoundTableCell& cell) {
        const CGridRange place = table.GetCellGridPosition(cell);
        return std::all_of(textsCounts.begin() + place.FirstRow, textsCounts.begin() + place.LastRow + 1,
            [](int count) { return count == 1; });
    };
    int entriesLeft = INT_MAX;
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        if (cell->GetLeftSplitIndex() == -1 && !cell->GetRect().IsEmpty() && !isAlone(*cell))
            entriesLeft = std::min<int>(entriesLeft, cell->GetRect().Left);
    }
    const Kst::CArray<const CFoundTableCell*> names = findNames(table, entriesLeft);
    // INT_MAX means that no entry was found. In that case any text at the left edge would pass as
    // a name, so it has to be ruled out here.
    if (entriesLeft == INT_MAX || names.Size() < MinNamesCount)
        return;
    int namesRight = INT_MIN;
    for (const CFoundTableCell* name : names)
        namesRight = std::max<int>(namesRight, name->GetRect().Right);

    const CSRect& rect = table.GetRect();
    // Each name ends before entriesLeft, so the split always has some width: names up to 110 and
    // entries from 120 give one from 110 to 120.
    CFoundTableBlock::CSplits splits = {
        new CSplitPoint(true, {namesRight, rect.Top, entriesLeft, rect.Bottom}, SPK_WhiteGap)};
    // The new split takes index 0, so the old split i becomes i + 1, and the cells below have to
    // follow.
    for (int i = 0; i < table.GetVertSplitsCount(); i++)
        splits.Add(new CSplitPoint(*table.GetVertSplit(i)));
    // The new table is built apart, since the loop below still reads the cells of the old one.
    const Kst::CPtr<CFoundTableBlock> result = new CFoundTableBlock(rect);
    table.CopyContentTo(*result);
    result->SetVertSplits(splits);
    Kst::CArray<Kst::CPtr<CFoundTableCell>> cells;
    const auto add = [&cells](const CFoundTableCell& cell, const CSRect& content, int left, int right) {
        cells.Add(new CFoundTableCell(content, left, cell.GetTopSplitIndex(), right, cell.GetBottomSplitIndex()));
    };
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        // An index of -1 is the edge of the table and must not be shifted.
        const int right = cell->GetRightSplitIndex() != -1 ? cell->GetRightSplitIndex() + 1 : -1;
        const CSRect& content = cell->GetRect();
        if (cell->GetLeftSplitIndex() != -1) {
            // With the split from 110 to 120 a text from 40 to 300 covers both columns and keeps
            // one cell.
            add(*cell, content, cell->GetLeftSplitIndex() + 1, right);
        } else if (!content.IsEmpty() && content.Left < namesRight && content.Right > entriesLeft) {
            add(*cell, content, -1, right); // a longer name
        } else {
            // Each other cell at the left edge is parted in two, and its text goes to one side:
            // one from 40 to 105 into the new column, one from 120 to 300 behind it. The other
            // half stays empty, and an empty cell gives two empty ones.
            const bool isName = !content.IsEmpty() && content.Right <= namesRight;
            add(*cell, isName ? content : CSRect(), -1, 0);
            add(*cell, isName ? CSRect() : content, 0, right);
        }
    }
    result->SetCells(cells);
    result->BuildCellIndex();
    result->CopyContentTo(table);
}

}
