#pragma once

#include "Models/Columns/MultyColumn/ColumnReader.h"
#include "Models/Columns/MultyColumn/KnownColumnSets.h"
#include "Models/Columns/MultyColumn/SpanningRegions.h"

namespace Folian {

class CMultyColumnDocumentModelInstance;

// What the ways to several columns share, and what they leave to each other.
class CColumnsSearch {
public:
    explicit CColumnsSearch(const CDocumentModelContext& context)
        : Area(context), NestedAnalysis(Area), ColumnReader(Area, NestedAnalysis), KnownColumnSets(Area) {}

    CColumnsArea Area;
    CNestedAnalysis NestedAnalysis;
    CColumnReader ColumnReader;
    CKnownColumnSets KnownColumnSets;
    unsigned CountsForBounds = 0; // of columns that are still to be sought by their gaps alone

    // Reads each region as a column. False when one of them is no good column.
    bool ReadColumns(const CRegions& regions, const CRegions& obstacles, CTextColumns& columns,
        Kst::CArray<CColumnIncut>& columnIncuts);
};

// Each of these reads the area as so many columns, or answers null.

// Goes by the blocks of the page that stand in columns of equal width.
Kst::CPtr<CMultyColumnDocumentModelInstance> ReadEvenColumns(CColumnsSearch& search, int columnsCount);

// Goes by white ways through the page, for any number of columns.
Kst::CPtr<CMultyColumnDocumentModelInstance> ReadTracedColumns(CColumnsSearch& search);

}
