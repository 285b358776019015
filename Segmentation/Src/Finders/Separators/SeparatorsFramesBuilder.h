#pragma once

#include "Finders/Separators/SeparatorsFrame.h"
#include "Finders/Separators/SeparatorsFramesContext.h"
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CWordFragments;

// Finds frames of separators that divide the text of an area:
//
//     CSeparatorsFramesBuilder builder(region, words, textHeight, 1U << SFT_Corner);
//     for (const CSeparatorVariant& separator : separators)
//         builder.AddSeparator(separator);
//     if (builder.BuildFrames(frames) == SFT_Corner) ...
class CSeparatorsFramesBuilder {
public:
    // The words must live as long as the builder. A text height of -1 is unknown. The allowed types are a set.
    CSeparatorsFramesBuilder(
        const Image::IRegion* region, const CWordFragments& words, int textHeight, unsigned allowedTypes);
    ~CSeparatorsFramesBuilder();

    // Takes the separator when at least half of its rectangle lies in the region.
    void AddSeparator(const CSeparatorVariant& separator);

    // All frames are of one type, the first of these that the area has: extended, shifted, zigzag, corner, simple. The
    // answer is the type, or -1 when there are no frames or far too many separators.
    int BuildFrames(Kst::CPointerArray<CSeparatorsFrame>& frames) const;

private:
    const Kst::CPtr<const Image::IRegion> region;
    const unsigned allowedTypes;
    CSeparatorsFramesContext context;

    void findFrames(TSeparatorsFrameType type, const Kst::CArray<CSimpleSeparatorsFrame>& simpleFrames,
        Kst::CPointerArray<CSeparatorsFrame>& frames) const;
};

}
