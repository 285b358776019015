#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// Fits the border of the document to its objects, when it is known which of them belong to it.
class CShadowRegionFormer {
public:
    CShadowRegionFormer(const Image::IRegion& analysedArea, const Scrivo::IPageObjects& pageObjects,
        const CShadowSearchContext& context, const CShadowFinderResult& result);

    // The document close around its objects, and with a text height of margin. False, with both left as they are, when
    // there is no such place.
    bool FindRects(CSRect& tightRect, CSRect& wideRect) const;

    // The wide rectangle. Where text runs into foreign objects on one side only, the border there follows the text.
    Kst::CPtr<Image::IRegion> FormRegion(const CSRect& tightRect, const CSRect& wideRect) const;

private:
    const Image::IRegion& analysedArea;
    const CShadowSearchContext& context;
    const CShadowFinderResult& result;
    const CSRect pageRect;
    const int resolution;

    struct CCuts {
        CShortInterval Tight;
        CShortInterval Wide;
    };
    CCuts findBorderCuts(bool isByRows) const;
    void buildStatusSums(
        const CSRect& band, TShadowObjectStatus status, bool isByRows, Kst::CArray<long long>& sums) const;
    CSRect getDocumentObjectsRect() const;
    bool isSideClean(bool isLeft, const CSRect& rect) const;
    bool isMostlyInside(const CWordFragment& word, const CSRect& rect) const;
};

}
