#pragma once

#include "Objects/Tables/TableCell.h"
#include "Objects/Tables/TableHeaderCell.h"
#include "Objects/Tables/TableHeaderStructureModel.h"
#include <Map.h>

namespace Folian {

using TTableHeaderSide = TTableCellSide; // of the table where the header lies

// One hypothesis about the cells of a table's header. A top or bottom header has rows as levels and is divided by the
// vertical split points of the table; for a left or right one it is the other way round. It never changes.
class CTableHeaderStructure : public Kst::CFastObject {
public:
    // No header: on top, without levels.
    CTableHeaderStructure();
    // The split points are those that divide the header, in the order of the grid. There is one level at least.
    CTableHeaderStructure(TTableHeaderStructureModel model, TTableHeaderSide side, int depth,
        const Kst::CArray<CTableHeaderCell>& cells, const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints);

    TTableHeaderSide GetSide() const { return side; }
    TTableHeaderStructureModel GetModel() const { return model; }
    int GetDepth() const { return depth; }
    void GetCells(Kst::CArray<CTableHeaderCell>& out) const { out.Append(cells); }

    // Tells in how many levels a merged cell lies across the split point; -1 when it is none of this header.
    int GetCrossedLevelsCount(const CSplitPoint* splitPoint) const;
    // Whether the header does not show the split point at all.
    bool IsSplitPointHidden(const CSplitPoint* splitPoint) const { return GetCrossedLevelsCount(splitPoint) == depth; }
    // Whether a cell in the levels of the range ends with the column, or row, of this index.
    bool HasCellEndingAt(const CGridRange& range, int index) const;

private:
    const TTableHeaderSide side;
    const TTableHeaderStructureModel model;
    const int depth;
    const Kst::CArray<CTableHeaderCell> cells;
    Kst::CMap<Kst::CPtr<const CSplitPoint>, int> crossedLevels;

    bool isDividedBy(const CSplitPoint* splitPoint) const;
    int countCrossedLevels(int splitPointIndex) const;
};

}
