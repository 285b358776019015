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
class IPageObjects;
}

namespace Folian {

// Tells how much a region looks like a picture.
class CPictureClassifier : private CDebugInfoLogger {
public:
    // The page must outlive the classifier.
    explicit CPictureClassifier(Scrivo::IPageObjects* pageObjects);
    ~CPictureClassifier() override;

    // The names: "Pictures.PictureDescriptive", does it show something; "Pictures.PictureVsText", is it no text. The region
    // must have a part on the image.
    CQuality GetPictureQuality(const Image::IRegion& region, const Kst::CUnicodeString& name);

private:
    const Scrivo::IPageObjects& pageObjects;
};

}
