#pragma once

#include "Finders/Tables/Extraction/TableSides.h"
#include <SeparatorVariant.h>

namespace Folian::TablesExtractor {

// Finds larger tables around a table whose rules run on beyond it.
class CSeparatorsExtender {
public:
    explicit CSeparatorsExtender(CFoundTablesAnalyzer& analyzer);

    // These append new tables. Those that `Extend` finds are extended in turn.
    void Extend(const CFoundTable& table, CFoundTables& newTables);
    void ExtendHorizontally(const CFoundTable& table, CFoundTables& newTables);
    void ExtendVertically(const CFoundTable& table, CFoundTables& newTables);
    void ExtendVerticallyToWhiteSeparators(const CFoundTable& table, CFoundTables& newTables);

    // Extends a table over a border that is not drawn, along rules between the columns that run on beyond it.
    void ExtendAlongColumns(const CFoundTable& table, CFoundTables& newTables);

    // The drawn separators that cross the rectangle, or run out of it.
    void CollectCrossingSeparators(
        const CSRect& rect, bool areVertical, Kst::CArray<CSeparatorVariant>& separators) const;

private:
    CFoundTablesAnalyzer& analyzer;
    const CTableSides sides;
    const int minOverlap;

    template <class T>
    void collectCrossing(const CRectangularObjectsContainer<T>& container, const CSRect& rect, bool areVertical,
        Kst::CArray<CSeparatorVariant>& separators) const;
    void collectColumnSeparators(const CFoundTable& table, Kst::CArray<CSeparatorVariant>& separators) const;
    void extend(const CFoundTable& table, bool isVertical, const Kst::CArray<CSeparatorVariant>& separators,
        CFoundTables& newTables);
    CSRect findExtension(const CSRect& rect, bool isVertical, const Kst::CArray<CSeparatorVariant>& separators,
        bool extendBegin, bool extendEnd) const;
    int findEnd(const CSRect& rect, const Kst::CArray<CSeparatorVariant>& separators, TTableCellSide side) const;
};

// Keeps the tables that lie in the area.
void KeepTablesInArea(const Image::IRegion& area, CFoundTables& tables);

}
