#pragma once

#include "Models/Columns/MultyColumn/ColumnsArea.h"
#include <BitSet.h>

namespace Folian {

// Blocks of the page that may make up a column.
struct CColumnSlot {
    CSRect Rect; // around the blocks
    Kst::CArray<CRxycBlock*> Blocks;
    int LeftBound = 0; // between these the blocks lie
    int RightBound = 0;

    void AddBlock(CRxycBlock* block);
};

// Blocks that belong to no single column: they lie across the slots, above or below them.
struct CSpanningGroup {
    CSRect Rect;
    Kst::CArray<CRxycBlock*> Blocks;
};

struct CEvenSlots {
    Kst::CArray<CColumnSlot> Slots; // from left to right
    Kst::CArray<CSpanningGroup> Groups;
    Kst::CDynamicBitSet InnerIncuts; // indices of the area's incuts that lie inside a slot
};

// Divides the text of an area into a number of columns of equal width, as far as its blocks allow it. Large blocks that
// cross a boundary are cut into smaller ones in the coverage of the area.
class CEvenSlotsBuilder {
public:
    CEvenSlotsBuilder(CColumnsArea& area, int columnsCount);

    // Divides the blocks. False when they don't stand in so many columns.
    bool Build(CEvenSlots& result);

    // Which of the equal parts of the text rectangle holds the rectangle, -1 for none.
    static int FindSlotOfRect(const CColumnsArea& area, int columnsCount, const CSRect& rect);

private:
    CColumnsArea& area;
    const CPageTextMeasures& measures;
    const CSRect& textRect;
    const int columnsCount;
    const int pitch;
    CEvenSlots slots;
    // The bounds of all slots when the present step began.
    CSRect slotsRect;
    Kst::CPtr<const Image::IRegion> content;

    void createSlots();
    void findInnerIncuts();
    bool overlapsOuterIncut(const CSRect& rect) const;
    bool isInsideOuterIncut(const CSRect& rect) const;

    bool sortCoverageBlocks();
    bool fitsSlot(const CRxycBlock& block, const CSRect& contentRect, int slotIndex) const;
    bool isCutBadly(const CSRect& blockRect) const;

    bool attachGroups();
    bool isWithinSlot(const CSRect& rect) const;
    void setAsideOuterGroups(Kst::CArray<CSpanningGroup>& outerGroups);
    void attachSingleBlocks(const Kst::CArray<CSpanningGroup>& outerGroups);
    bool attachSingleBlock(CRxycBlock* block, const Kst::CArray<CSpanningGroup>& outerGroups);
    void extendSlotsByFrames();
    void attachWholeGroups();
    void attachGarbageBlocks();
    bool canAttachGarbage(const CRxycBlock& block) const;

    int findSlotOfCentre(const CSRect& rect) const;
    CSRect getSlotsRect() const;
    Kst::CPtr<const Image::IRegion> createContentRegion() const;
    const CSpanningGroup* findNearGroup(
        const CSRect& rect, int tolerance, const Kst::CArray<CSpanningGroup>& groups) const;
};

}
