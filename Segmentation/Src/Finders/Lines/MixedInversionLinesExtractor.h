#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRxycPage;
struct CExtractedLines;

// Finds the text lines of a region in which bands of light text on dark lie above and below dark text on light. Each kind
// is extracted by a `CLinesExtractor` of its own, and both results become one:
//
//     CMixedInversionLinesExtractor extractor(region, pageObjects, &rxycPage, isImageRotated, isImageMirrored);
//     CExtractedLines lines;
//     extractor.Extract(lines);
//
// Words that belong to neither, such as those across the border of a band, are among the free fragments.
class CMixedInversionLinesExtractor {
public:
    // The recursive-cut page tells where the bands are; it may be null, and then there are none. The last two arguments
    // are the analysis flags `RotatedImage` and `VerticallyMirroredImage`.
    CMixedInversionLinesExtractor(const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, CRxycPage* rxycPage,
        bool isImageRotated, bool isImageMirrored);
    ~CMixedInversionLinesExtractor();

    void SetSkipLinesMerging(bool value) { skipDropCaps = value; } // see `CLinesExtractor`
    void SetSkipUnderlinesJoining(bool value) { skipUnderlines = value; }
    void SetUseProbabilities(bool value) { useProbabilities = value; } // for both of its join options
    // Also parts lines that run across two columns, see `CExtendedLinesExtractor`. It takes no join options.
    void SetExtendedExtraction(bool value) { isExtended = value; }
    // On: places of the bands without a line of their own, and the gaps between these, are empty kernels as well.
    void SetAddBandKernels(bool value) { addBandKernels = value; }

    // The result must be empty.
    void Extract(CExtractedLines& result);

private:
    using CBands = Kst::CArray<CShortInterval>;

    const Kst::CPtr<const Image::IRegion> region;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    CRxycPage* const rxycPage;
    const bool isImageRotated;
    const bool isImageMirrored;
    bool skipDropCaps = false;
    bool skipUnderlines = false;
    bool useProbabilities = false;
    bool isExtended = false;
    bool addBandKernels = true;

    void findInvertedBands(CBands& bands) const;
    void extractPart(
        const Image::IRegion& part, const CBands& barrierBands, bool isInverted, CExtractedLines& result) const;
};

}
