#pragma once

#include "IntercolumnsBound.h"
#include "PageTextMeasures.h"

namespace Folian {

class CBlackSeparator;

// Finds the corridor that parts the text left of x from the text right of it. A printed rule, an inch high or more,
// decides. Without one the white between the words is followed up and down, from the best white separator near x or
// from the widest gap:
//
//     CIntercolumnBoundCreator creator(resolution, pageObjects->IsSourceImagePhoto());
//     const Kst::CPtrOwner<CIntercolumnsBound> bound = creator.CreateBound(x, rect, ...);
class CIntercolumnBoundCreator {
public:
    // With wide spacing the white may lie farther from x.
    CIntercolumnBoundCreator(int resolution, bool hasWideSpacing);

    // x lies inside the rectangle, and the words are sorted by top, then left. Words and separators
    // must live as long as the bound. Null when there is no corridor, or only one of a quality up to 256.
    Kst::CPtrOwner<CIntercolumnsBound> CreateBound(int x, const CSRect& rect, const Kst::CArray<CWordFragment*>& words,
        const Kst::CArray<CWhiteSeparator*>& vertWhiteSeparators,
        const Kst::CArray<CBlackSeparator*>& vertBlackSeparators, const Kst::CArray<CSeparatorVariant>& horzSeparators,
        const CPageTextMeasures& measures) const;

private:
    // What the bound is made from.
    struct CSource {
        const int X;
        const CSRect& Rect;
        const Kst::CArray<CWordFragment*>& Words;
        const Kst::CArray<CWhiteSeparator*>& VertWhiteSeparators;
        const Kst::CArray<CBlackSeparator*>& VertBlackSeparators;
        const Kst::CArray<CSeparatorVariant>& HorzSeparators;
        const CPageTextMeasures& Measures;
    };

    const int resolution;
    const bool hasWideSpacing;

    Kst::CPtrOwner<CIntercolumnsBound> createStraightBound(const CSource& source) const;
    Kst::CPtrOwner<CIntercolumnsBound> createSeparatorBound(const CSource& source) const;
    Kst::CPtrOwner<CIntercolumnsBound> createTracedBound(const CSource& source) const;
    static Kst::CPtrOwner<CIntercolumnsBound> makeBound(
        const CSource& source, const Image::IRegion& corridor, bool isFromSeparator, int top, int bottom);

    Kst::CPtr<Image::IRegion> collectSeparatorRegion(const CSource& source, const CBlackSeparator& separator) const;
    void addBars(const CSource& source, Image::IRegion& region) const;
    static const CWhiteSeparator* findBestWhiteSeparator(const CSource& source);
};

}
