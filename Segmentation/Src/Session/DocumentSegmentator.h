#pragma once

#include <Object.h>

namespace Image {
class IImage;
}

namespace Kst {
class IMemoryManager;
}

namespace Folian {

class CProbabilityImage;

// Tells by a network where on a page image something stands.
class CDocumentSegmentator {
public:
    // The answers are made under the given manager.
    CDocumentSegmentator(Image::IImage* image, Kst::IMemoryManager* resultMemoryManager);
    ~CDocumentSegmentator();

    // Draws where lines of text are; the only kind is 0. The answer is never null.
    Kst::CPtr<CProbabilityImage> ExtractHeatmap(int kind) const;

private:
    const Kst::CPtr<Image::IImage> image;
    Kst::IMemoryManager* const resultMemoryManager;
};

}
