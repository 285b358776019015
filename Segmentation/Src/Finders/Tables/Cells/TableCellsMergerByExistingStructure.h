#pragma once

#include "Objects/Tables/TableCellsMerger.h"
#include "Objects/Tables/TableHeaderStructure.h"

namespace Folian {

// Merges cells to those that another structure already has: mostly those of the header.
class CTableCellsMergerByExistingStructure : public CTableCellsMerger {
public:
    // A header on top must have as many rows as the table says.
    CTableCellsMergerByExistingStructure(const CTableHeaderStructure& header, CTableStructure& structure);
    CTableCellsMergerByExistingStructure(const CTableCellsStructure& cells, CTableStructure& structure);

protected:
    void doMerge() override;

private:
    Kst::CArray<CSRect> rects;
};

}
