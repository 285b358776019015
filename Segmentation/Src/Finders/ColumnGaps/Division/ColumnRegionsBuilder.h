#pragma once

#include "ColumnBoundary.h"
#include "DivisionWordsMap.h"

namespace Folian {

class CDividedArea;

// Turns the boundaries of columns into regions. They cut the words of the area into blocks of neighbours; each block
// belongs to the column whose boundary it touches, or to none.
class CColumnRegionsBuilder {
public:
    using CColumns = Kst::CPointerArray<CDivisionColumn>;
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    // The area and the columns must outlive the builder.
    CColumnRegionsBuilder(const CDividedArea& area, const CColumns& columns);
    ~CColumnRegionsBuilder();

    // One region for each column, in their order, and those of the other blocks. False: the blocks do not fit the
    // columns.
    bool Build(CRegions& columnRegions, CRegions& otherRegions);

private:
    static constexpr int NoColumn = -1;

    struct CBlock {
        Kst::CArray<const CDivisionWord*> Words;
        CSRect Rect;
        int Column = NoColumn;
        Kst::CArray<CSRect> ExtraRects; // of what is no word but belongs to it
        Kst::CPtr<Image::IRegion> Region;
    };

    const CDividedArea& area;
    const CColumns& columns;
    const CDivisionWordsMap wordsMap;
    Kst::CPointerArray<CBlock> blocks;
    Kst::CMap<const CDivisionWord*, CBlock*> wordBlocks;

    void createBlocks();
    bool assignBlocks();
    void collectIncutBlocks(Kst::CHashTable<const CBlock*>& incutBlocks) const;
    template <class TIsCounted>
    void collectBlocksAt(const CSRect& rect, const TIsCounted& isCounted, Kst::CArray<CBlock*>& found) const;
    void attachSmallFragments();
    void attachVerticalSeparators();
    void attachEdgeRules();
    void formRegions();
    bool isBandCovered(const CRegions& columnRegions, const CRegions& otherRegions) const;
};

}
