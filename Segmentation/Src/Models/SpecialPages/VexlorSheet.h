#pragma once

#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include <SeparatorsBox.h>

namespace Image {
class IRegion;
}

namespace Folian {

class IExtractedObjects;

// Finds what a drawn sheet consists of: a frame around nearly everything, and ruled tables inside it, of which one, the
// title block, stands in the lower right corner.
class CVexlorSheetFinder {
public:
    using CFrames = Kst::CArray<CSeparatorsBox>;
    using CGrids = Kst::CPointerArray<CSeparatorsConglomeratesSet>; // the rules of one table each

    CVexlorSheetFinder(const Image::IRegion& area, const IExtractedObjects& extractedObjects);

    // The rectangle around all that is printed in the area.
    CSRect FindContentRect() const;

    // Boxes that are drawn on all sides and nearly as high as the content.
    CFrames FindFrames(const CSRect& contentRect) const;

    // The smallest frame around all tables, or null.
    const CSeparatorsBox* SelectFrame(const CFrames& frames) const;

    // A single one over the whole width is divided into the title block and the others. Empty: this is no such sheet.
    CGrids FindGrids(const CSeparatorsBox& frame) const;

private:
    using CSeparators = Kst::CArray<CSeparatorVariant>;

    const Image::IRegion& area;
    const CSRect areaRect;
    const IExtractedObjects& extractedObjects;

    int toPixels(int points) const;
    CSeparators collectSeparators(const CFrames& frames) const;
    CGrids buildGrids(const CSeparators& separators) const;
    CSRect findTitleBlock(const CSeparatorsBox& frame, const CSeparators& separators) const;
};

}
