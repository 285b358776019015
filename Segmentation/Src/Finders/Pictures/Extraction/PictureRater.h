#pragma once

#include "Finders/Pictures/Extraction/PictureCandidate.h"
#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// Asks whether a candidate really is a picture: by its size, by the text on it and by frames that it merely holds.
class CPictureRater {
public:
    // All must outlive the rater.
    CPictureRater(const CPicturesArea& area, const CPicturesEvidence& evidence) : area(area), evidence(evidence) {}

    // Does a candidate without a frame lose by the boxes in it?
    bool AreBoxesRated = false;

    CQuality CalculateQuality(const CPictureCandidate& candidate, bool isConfirmed) const;

private:
    const CPicturesArea& area;
    const CPicturesEvidence& evidence;

    CQuality calculateInkQuality(const CSRect& rect, const Kst::CArray<const CLineFragment*>& lines) const;
    CQuality calculateBoxesQuality(const CSRect& rect) const;
    CQuality calculateInnerBoxQuality(const CSRect& rect) const;
};

}
