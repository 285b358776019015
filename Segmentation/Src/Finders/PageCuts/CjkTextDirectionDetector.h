#pragma once

#include "Finders/PageCuts/RxycBlock.h"

namespace Folian {

// Tells in which direction the text of a region runs. Each word votes for its own direction, the more the longer it is
// in comparison with its thickness.
class CCjkTextDirectionDetector {
public:
    // A vertical word in a protected rectangle counts as a horizontal one. The rectangles must outlive the detector.
    CCjkTextDirectionDetector(
        const Image::IRegion* region, const CWordFragments* words, const Kst::CArray<CSRect>& protectedRects);
    ~CCjkTextDirectionDetector();

    TTextDirectionEvidence Detect() const;

private:
    const Kst::CPtr<const Image::IRegion> region;
    const Kst::CPtr<const CWordFragments> words;
    const Kst::CArray<CSRect>& protectedRects;
};

}
