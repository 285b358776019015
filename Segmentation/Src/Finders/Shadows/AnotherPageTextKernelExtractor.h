#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"
#include <PageInfo.h>
#include <Rational.h>

namespace Folian {

class IExtractedObjects;

// Finds text of the facing page at the left or right edge of a scan: a strip of cut lines beside the page's own text,
// behind a gap or a fold.
class CAnotherPageTextKernelExtractor {
public:
    struct CParams {
        const CShadowTextKernel& OwnKernel;
        const Image::IRegion& Area;
        const Kst::rational SkewAngle; // degrees
        const bool IsTextQualityEnough; // see CShadowTextKernelExtractor
        const bool IsGapCoverageExact; // how much of the gap must be covered; else up to three quarters
        const int TextHeight;
        const CLineFragments& HorizontalLines;
        const CLineFragments& VerticalLines;
    };
    CAnotherPageTextKernelExtractor(
        const CParams& params, IExtractedObjects& extractedObjects, Scrivo::IPageInfo& pageInfo);

    // The likelier one of both sides; an empty kernel when there is none.
    Kst::CPtrOwner<CAnotherPageTextKernel> Extract() const;

private:
    const CParams params;
    IExtractedObjects& extractedObjects;
    Scrivo::IPageInfo& pageInfo;
    const CSRect areaRect;
    Kst::CArray<CWordFragment*> words;
    Kst::CArray<CBlackSeparator*> blackSeparators;

    Kst::CPtrOwner<CAnotherPageTextKernel> createCandidate(bool isLeft) const;
    CQuality calculateQuality(const CAnotherPageTextKernel& kernel) const;
    bool hasOtherOrientation(const CAnotherPageTextKernel& kernel) const;
    int findOrientation(const CSRect& rect) const;
    CQuality calculateGapQuality(const CAnotherPageTextKernel& kernel) const;
    int calculateCoveredHeight(const CAnotherPageTextKernel& kernel, const CSRect& gap) const;
    void addSeparatorsNearGap(
        const CAnotherPageTextKernel& kernel, const CSRect& gap, Kst::CArray<CShortInterval>& rows) const;
    bool isThinComponent(const CRasterComponent& component) const;
    int findWhiteGapWidth() const;
    CQuality calculateWordsQuality(const CAnotherPageTextKernel& kernel) const;
    bool hasConfidentText(const CAnotherPageTextKernel& kernel) const;
};

}
