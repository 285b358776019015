#pragma once

#include "Finders/Lines/Extraction/LineKernel.h"
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CExtendedRleImage;
class CKernelSeeds;
class CWordFragment;

// Tells the rows of a region in which its text lines have their kernels. The seeds are fragments that surely are text.
// Their pixels are counted row by row; the kernels that a text layer gives help where pixels say too little.
class CLineKernelsExtractor {
public:
    // The seeds must outlive the extractor. Low text is usual on pages that were made from a digital document.
    CLineKernelsExtractor(const CExtendedRleImage& image, bool areSmallHeightsUsual, const Image::IRegion& region,
        const Kst::CArray<CWordFragment*>& seeds, const Scrivo::IPageInfo& pageInfo);
    CLineKernelsExtractor(const CLineKernelsExtractor&) = delete;
    ~CLineKernelsExtractor();

    // Replaces the kernels by those of the region, sorted by base.
    void ExtractKernels(CLineKernels& kernels) const;

    // The kernel of all rows taken together. False: there is none, or the pixels and the text layer disagree.
    bool ExtractSingleKernel(CLineKernel& kernel) const;

private:
    const Kst::CPtrOwner<const CKernelSeeds> seeds;
    const bool areSmallHeightsUsual;

    void extractRasterKernels(CLineKernels& initial, CLineKernels& refined) const;
    void findRoughKernels(CLineKernels& kernels) const;
    void removeContradictedKernels(const CLineKernels& output, CLineKernels& roughKernels) const;
};

}
