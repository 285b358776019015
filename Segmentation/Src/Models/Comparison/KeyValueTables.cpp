/*
 * Decides which found tables look like plain lists of keys and values, and whether another
 * instance reads their place as something other than text. CFoundTables gathers the table blocks
 * of a layout once; its checks then run over that list, which RemoveCoveredBy may shorten. The
 * free functions below answer the same questions for a single table or for the forms of an
 * instance.
 */
#include "Models/Comparison/KeyValueTables.h"

#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include <algorithm>
#include <ArrayTools.h>

namespace Folian {

namespace {

// An index of -1 stands for the outer edge on either side. With one split, the cells (-1, 0) and
// (0, -1) are plain, while (-1, -1) spans both columns and is merged. With no splits, (-1, -1) is
// the only cell and counts as plain.
bool isMerged(int begin, int end, int splitsCount) {
    return end == -1 ? begin != splitsCount - 1 : end - begin > 1;
}

}

CFoundTables::CFoundTables(const CInstance& instance) : blocks(GetLeafBlocks(instance, FBT_Table)) {
    for (const Kst::CPtr<const CFoundBlock>& block : blocks)
        tables.Add(&Kst::ClassCast<const CFoundTableBlock>(block));
}

// True for an empty list as well, so callers that need a table must ask IsEmpty too.
bool CFoundTables::HaveTwoPlainColumns() const {
    return std::ranges::all_of(tables, [](const CFoundTableBlock* table) { return IsTwoPlainColumnsTable(*table); });
}

bool CFoundTables::IsAnyCoveredBy(const CInstance& other) const {
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    return std::ranges::any_of(
        tables, [&](const CFoundTableBlock* table) { return IsCoveredByOther(table->GetRect(), otherBlocks); });
}

void CFoundTables::RemoveCoveredBy(const CInstance& other) {
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    // Only the pointers go; the blocks stay held.
    RemoveIf(tables, [&](const CFoundTableBlock* table) { return IsCoveredByOther(table->GetRect(), otherBlocks); });
}

bool IsTwoPlainColumnsTable(const CFoundTableBlock& table) {
    return table.GetVertSplitsCount() == 1 &&
        std::ranges::none_of(table.GetCells(), [&](const Kst::CPtr<CFoundTableCell>& cell) {
            return isMerged(cell->GetLeftSplitIndex(), cell->GetRightSplitIndex(), table.GetVertSplitsCount()) ||
                isMerged(cell->GetTopSplitIndex(), cell->GetBottomSplitIndex(), table.GetHorzSplitsCount());
        });
}

int CountExplicitBorders(const CFoundTableBlock& table) {
    return IsDrawn(table.GetLeftBorder()) + IsDrawn(table.GetTopBorder()) + IsDrawn(table.GetRightBorder()) +
        IsDrawn(table.GetBottomBorder());
}

bool IsCoveredByOther(const CSRect& rect, const CLeafBlocks& otherBlocks) {
    return std::ranges::any_of(otherBlocks, [&rect](const Kst::CPtr<const CFoundBlock>& block) {
        return block->GetType() != FBT_Text && block->GetRect().Intersects(rect);
    });
}

CTableStructures GetKeyValueTables(const CInstance& instance) {
    Kst::CArray<const CKeyValuePageInstance*> forms;
    CollectModelInstances(instance, forms);
    CTableStructures tables;
    for (const CKeyValuePageInstance* form : forms)
        form->GetTableStructures(tables);
    return tables;
}

const CTableSplitPoint* FindKeyValueSplit(const CTableStructure& table) {
    const Kst::CPointerArray<CTableSplitPoint>& splits = table.GetGrid().GetVertSplits();
    return splits.Size() == 1 ? splits[0] : nullptr;
}

}
