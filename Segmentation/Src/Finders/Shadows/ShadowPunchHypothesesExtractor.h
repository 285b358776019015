/*
 * Declares a search that rates words by shape and outline and reports the likely holes through
 * Extract, which leaves the extractor itself unchanged.
 */
#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"

namespace Folian {

class IExtractedObjects;

// Finds punched holes: round black spots beside the text that were read as words.
class CShadowPunchHypothesesExtractor {
public:
    // The region and the extracted objects are kept by reference and must outlive the extractor;
    // the rectangle and the text height are copied.
    CShadowPunchHypothesesExtractor(const Image::IRegion& analysedArea, const IExtractedObjects& extractedObjects,
        const CSRect& textKernelRect, int textHeight);

    void Extract(Kst::CPointerArray<CShadowPunchHypothesis>& punchHoles) const; // appends

private:
    const Image::IRegion& analysedArea;
    const IExtractedObjects& extractedObjects;
    const CSRect textKernelRect;
    const int textHeight;

    CQuality calculateShapeQuality(const CWordFragment& word) const;
    CQuality calculateOutlineQuality(const CWordFragment& word) const;
    bool calculateRingProfile(const CSRect& rect, int tolerance, Kst::CArray<int>& profile) const;
};

}
