#pragma once

#include "Objects/Tables/TableStructure.h"

namespace Folian {

// Cuts a column in two where most of its cells have the same wide gap in their text.
class CByWhiteGapTableCellsSplitter {
public:
    explicit CByWhiteGapTableCellsSplitter(CTableStructure& structure) : structure(structure) {}

    void Split();

private:
    struct CGap {
        CShortInterval Extent;
        CQuality Quality;
        CTableCell* Cell;
    };

    CTableStructure& structure;

    CGap findGap(CTableCell& cell) const;
    CQuality calculateSidesQuality(const CTableCell& cell, const CShortInterval& gap) const;
    CQuality calculatePositionQuality(
        const Kst::CArray<CTableCell*>& column, const Kst::CArray<CGap>& gaps, int position) const;
    void splitColumn(const Kst::CArray<CTableCell*>& column);
};

}
