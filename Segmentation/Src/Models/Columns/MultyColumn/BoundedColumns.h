#pragma once

#include "Finders/ColumnGaps/IntercolumnsBound.h"
#include "Models/Columns/MultyColumn/ColumnsSearch.h"
#include <Map.h>

namespace Folian {

// Reads what stands between the gaps that are found near the boundaries of even columns. Gaps are remembered: different
// numbers of columns have boundaries in common.
class CBoundedColumnsReader {
public:
    explicit CBoundedColumnsReader(CColumnsSearch& search);
    ~CBoundedColumnsReader();

    Kst::CPtr<CMultyColumnDocumentModelInstance> Read(int columnsCount); // or null

private:
    using CBounds = Kst::CArray<CIntercolumnsBound*>;

    CColumnsSearch& search;
    const CColumnsArea& area;
    const CSRect& textRect;
    Kst::CPointerArray<CIntercolumnsBound> knownBounds;
    Kst::CMap<int, CIntercolumnsBound*> boundsByX; // null: there is none

    bool findBounds(int columnsCount, CBounds& bounds);
    CIntercolumnsBound* findBound(int x, const CShortInterval& limits);
    Kst::CPtrOwner<CIntercolumnsBound> createBound(int x, const CSRect& window) const;
    bool isAcceptable(const CIntercolumnsBound& bound) const;

    bool separateUpperPart(CBounds& bounds, Kst::CPtr<CDocumentModelInstance>& upperPart);
    int findTextTop(const CIntercolumnsBound& bound) const;
    int moveOffWords(int y, bool isDown) const;
    bool isSureWord(const CWordFragment& word) const;

    bool createRegions(const CBounds& bounds, CRegions& regions) const;
    Kst::CPtr<Image::IRegion> createRegion(const CBounds& bounds, int column) const;
    bool readColumns(const CRegions& regions, CTextColumns& columns, Kst::CArray<CColumnIncut>& columnIncuts);
};

}
