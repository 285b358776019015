#pragma once

#include <DebugInfoLogger.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Kst {
class CUnicodeString;
}

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

// Tells how much a region looks like a picture.
class CPictureClassifier : private CDebugInfoLogger {
public:
    CPictureClassifier(Scrivo::IPageObjects* pageObjects, Scrivo::IPageInfo* pageInfo, bool isCjkModelRequested);
    ~CPictureClassifier() override;

    CQuality GetPictureQuality(const Image::IRegion& region, const Kst::CUnicodeString& classifier);
};

}
