#pragma once

#include "Models/Columns/MultyColumn/ColumnReader.h"
#include "Models/Columns/MultyColumn/EvenSlots.h"

namespace Folian {

// Makes the regions that the columns are read from: each slot over the rows of all slots, with its bullets, without what
// spans the columns.
class CColumnRegionsCreator {
public:
    CColumnRegionsCreator(const CColumnsArea& area, const CEvenSlots& slots);

    void Create(CRegions& regions) const; // one for each slot

    // Whether the incut stands in one of the columns, which cover the rows of the rectangle.
    static bool IsIncutInColumn(
        const CColumnsArea& area, int columnsCount, const CSRect& incutRect, const CSRect& columnsRect);

private:
    const CColumnsArea& area;
    const CEvenSlots& slots;
    const int textHeight;
    CSRect columnsRect;

    CSRect calculateColumnRect(const CColumnSlot& slot) const;
    CSRect widenByBullets(const CSRect& rect, const CSRect& previousRect) const;
    CSRect findMarksStrip(const CSRect& rect) const;
    Kst::CPtr<Image::IRegion> createRegion(const CSRect& rect) const;
    void cutOut(const CSRect& rect, Image::IRegion& region) const;
    int countWords(const Image::IRegion& region) const;
};

}
