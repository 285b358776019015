#pragma once

#include <Object.h>
#include <Quality.h>
#include <Rect.h>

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
class CPictureClassifier {
public:
    // The page must outlive the classifier.
    explicit CPictureClassifier(Scrivo::IPageObjects* pageObjects);
    ~CPictureClassifier();

    // Takes a region for a picture also when nothing but text stands within two lines around it. Vertical words are text
    // where such columns are looked for.
    void AddFreeSpaceTest(bool isVertTextPossible) {
        hasFreeSpaceTest = true;
        hasVertText = isVertTextPossible;
    }

    // The names: "Pictures.PictureDescriptive", does it show something; "Pictures.PictureVsText", is it no text. The region
    // must have a part on the image.
    CQuality GetPictureQuality(const Image::IRegion& region, const Kst::CUnicodeString& name);

private:
    struct CSurroundings;

    const Scrivo::IPageObjects& pageObjects;
    bool hasFreeSpaceTest = false;
    bool hasVertText = false;
    Kst::CPtrOwner<CSurroundings> surroundings; // null until they are asked for

    void findSurroundings();
    CQuality rateFreeSpace(const CSRect& rect);
};

}
