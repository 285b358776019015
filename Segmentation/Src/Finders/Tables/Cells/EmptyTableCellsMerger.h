#pragma once

#include "Objects/Tables/TableCellsMerger.h"
#include <iterator>
#include <unordered_map>

namespace Folian {

// Removes divisions between cells that hold no text: groups of cells in one drawn frame, empty columns, and loose white
// cuts with nothing at one side.
class CEmptyTableCellsMerger : public CTableCellsMerger {
public:
    using CTableCellsMerger::CTableCellsMerger;

protected:
    void doMerge() override;

private:
    // Where long ways along each side of a frame end. A side is always walked in the same direction.
    std::unordered_map<const CTableCell*, const CTableCell*> corners[std::size(TableCellSides)];

    bool isCrossable(const CTableCell& cell, TTableCellSide side) const;
    bool isOnTableBorder(const CTableCell& cell, TTableCellSide side) const;
    bool isHidden(const CTableSplitPoint* split) const;
    bool canMergeSideways(const CTableCell& cell, TTableCellSide side) const;
    void updateStructure();

    void mergeFramedGroups();
    const CTableCell& walk(const CTableCell& start, TTableCellSide moveSide, TTableCellSide alignSide);
    const CTableCell* getNextInFrame(const CTableCell& cell, TTableCellSide moveSide, TTableCellSide alignSide);
    bool isFramed(const CTableCell& cell, const CSRect& rect) const;
    bool canMergeGroup(const CSRect& rect) const;

    void mergeEmptyColumns();
    bool mergeFirstEmptyColumn();
    bool tryMergeColumn(const CTableSplitPoint* left, const CTableSplitPoint* right);

    void mergeAcrossLooseSplits();
    bool mergeEmptySide(const CTableSplitPoint& split, TTableCellSide side);
};

}
