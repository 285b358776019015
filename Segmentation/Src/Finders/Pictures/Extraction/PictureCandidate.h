#pragma once

#include <Quality.h>
#include <SeparatorsBox.h>

namespace Folian {

class CWordFragment;

// A place that may be a picture.
struct CPictureCandidate {
    explicit CPictureCandidate(const CSRect& rect) : Rect(rect) {}

    CSRect Rect;
    CQuality Quality = CQuality::BestQuality;
    CSeparatorsBox SeparatorsBox; // its frame; the rectangle is empty when there is none
    Kst::CFastArray<const CWordFragment*, 1> XPictureWords; // the pictures of the source document that it shows

    bool HasFrame() const { return !SeparatorsBox.Rect.IsEmpty(); }
};

using CPictureCandidates = Kst::CPointerArray<CPictureCandidate>;

}
