#pragma once

#include "Models/Columns/MultyColumn/EvenSlots.h"
#include "Models/Columns/MultyColumn/OuterParts.h"
#include "Models/Framework/IncutEntry.h"

namespace Folian {

using CTextColumns = Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>;

// An incut, and the region of the column that it was found in.
struct CColumnIncut {
    CTextColumnIncut Incut;
    Kst::CPtr<Image::IRegion> ColumnRegion;
};

// The regions of what lies across the columns: the groups, and the incuts of the area that no column and no outer part has
// used. Each takes the white around it, and the incuts of columns that it covers are removed. False when one of them
// reaches into the content of a column.
bool CreateSpanningRegions(const CColumnsArea& area, const CEvenSlots& slots, const Kst::CDynamicBitSet& usedIncuts,
    const CTextColumns& columns, Kst::CArray<CColumnIncut>& columnIncuts, CRegions& regions);

// Reads the incuts of the columns and what spans them, without the outer parts. What cannot be read has no entry.
Kst::CArray<CIncutEntry> ReadIncuts(const CColumnsArea& area, const CNestedAnalysis& nestedAnalysis,
    const Kst::CArray<CColumnIncut>& columnIncuts, const CRegions& spanningRegions, const COuterParts& outerParts);

}
