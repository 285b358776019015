#pragma once

#include "PageTextMeasures.h"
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

class CWordFragment;
class IExtractedObjects;

// Finds out how many columns of equal width an area may have, and which rectangle they would share: the places where it
// would be divided must be white, by white separators or by gaps between the words.
//
//     CMultyColumnKernelRectsFinder finder(pageObjects, area, measures, 2, 8);
//     finder.FindKernelRects(rects);
class CMultyColumnKernelRectsFinder {
public:
    CMultyColumnKernelRectsFinder(const Kst::CPtr<Scrivo::IPageObjects>& pageObjects,
        const Kst::CPtr<Image::IRegion>& area, const CPageTextMeasures& measures, int minColumnsCount,
        int maxColumnsCount);
    ~CMultyColumnKernelRectsFinder();

    // Finds at most one rectangle for each number of columns. The map must be empty.
    void FindKernelRects(Kst::CMap<int, CSRect>& rects) const;

private:
    using CProfile = Kst::CArray<int>; // by x on the page
    struct CVariant {
        int ColumnsCount;
        CSRect Rect;

        bool operator==(const CVariant&) const = default;
    };
    using CVariants = Kst::CArray<CVariant>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const IExtractedObjects& extractedObjects;
    const Kst::CPtr<Image::IRegion> area;
    const CSRect areaRect;
    const CPageTextMeasures measures;
    const int minColumnsCount;
    const int maxColumnsCount;

    CProfile createProfile() const;
    Kst::CArray<const CWordFragment*> collectWords() const;
    CProfile measureText(const Kst::CArray<const CWordFragment*>& words, CSRect& textRect) const;
    CSRect findRectByEdges(const Kst::CArray<const CWordFragment*>& words) const;
    CSRect fitToText(const CSRect& rect, const CProfile& text) const;

    void addVariantsBySeparators(const Kst::CArray<CSRect>& rects, CVariants& variants) const;
    Kst::CArray<const CWordFragment*> collectDoubtfulWords() const;
    bool hasSeparatorInStrip(const CSRect& strip, const Kst::CArray<const CWordFragment*>& doubtfulWords) const;

    void addVariantsByGaps(const Kst::CArray<CSRect>& rects, CVariants& variants) const;
    CProfile measureGaps(const CSRect& rect) const;
    void addVariantsByGaps(
        const CSRect& rect, const CProfile& gaps, int minGap, int gapWidth, CVariants& variants) const;
};

}
