#pragma once

#include "PageTextMeasures.h"
#include <DebugInfoLogger.h>
#include <Map.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Finds out how many columns of equal width an area may have, and which rectangle they would share: the places where it
// would be divided must be white, by white separators or by gaps between the words.
//
//     CMultyColumnKernelRectsFinder finder(pageObjects, area, measures, 2, 8);
//     finder.FindKernelRects(rects);
class CMultyColumnKernelRectsFinder : private CDebugInfoLogger {
public:
    CMultyColumnKernelRectsFinder(const Kst::CPtr<Scrivo::IPageObjects>& pageObjects,
        const Kst::CPtr<Image::IRegion>& area, const CPageTextMeasures& measures, int minColumnsCount,
        int maxColumnsCount);
    ~CMultyColumnKernelRectsFinder() override;

    // At most one rectangle for each number of columns. The map must be empty.
    void FindKernelRects(Kst::CMap<int, CSRect>& rects) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<Image::IRegion> area;
    const CPageTextMeasures measures;
    const int minColumnsCount;
    const int maxColumnsCount;
};

}
