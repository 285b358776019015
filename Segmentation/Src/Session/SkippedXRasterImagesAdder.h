#pragma once

#include <DebugInfoLogger.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CFoundLayout;

// Adds to a layout the pictures of the source document that none of its blocks took.
class CSkippedXRasterImagesAdder : private CDebugInfoLogger {
public:
    CSkippedXRasterImagesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CSkippedXRasterImagesAdder() override;

    void Add(CFoundLayout& layout);
};

}
