#pragma once

#include "Finders/Pictures/Extraction/PictureCandidate.h"
#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// Grows candidates over what belongs to pictures, as long as hardly any good text is swallowed.
class CPictureGrower {
public:
    // All must outlive the grower.
    CPictureGrower(const CPicturesArea& area, const CPicturesEvidence& evidence) : area(area), evidence(evidence) {}

    bool UseSideSeparators = false; // vertical ones that run beside a candidate

    // Whether the rectangle changed.
    bool Grow(CPictureCandidate& candidate) const;
    // Over stray pixels, up to the next text.
    bool ExtendVertically(CPictureCandidate& candidate) const;

    // Takes the box that fits the candidate as its frame.
    void AdoptFrame(CPictureCandidate& candidate) const;

private:
    struct CReach; // how near an object must be

    const CPicturesArea& area;
    const CPicturesEvidence& evidence;

    void absorb(CSRect& rect, const Kst::CArray<CSRect>& objects, const CReach& reach, CQuality minTextQuality,
        long long maxCost) const;
    long long calculateCost(const CSRect& rect, const CSRect& grownRect, CQuality minTextQuality) const;
    void extendBySideSeparators(CSRect& rect, const CSRect& strip) const;
    bool isSideSeparatorAcceptable(const CSRect& rect, const CSRect& separator) const;
    CSRect calculateVerticalLimits(const CPictureCandidate& candidate) const;
};

}
