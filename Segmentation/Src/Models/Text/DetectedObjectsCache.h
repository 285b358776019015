#pragma once

#include <Array.h>
#include <Object.h>
#include <optional>

namespace Image {
class IDetectedTextObject;
class IImage;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

// The texts that were detected on the image of a page, and whether they are worth more than the words of the page.
struct CDetectedTexts {
    Kst::CPtr<Image::IImage> PageImage;
    Kst::CArray<Kst::CPtr<Image::IDetectedTextObject>> Objects;
    std::optional<bool> AreUsable; // decided by the first who uses them
};

// What was detected is read once for each image and kept while analyses of this thread are running. A second cache, or
// none to destroy, is an internal error.
void CreateDetectedObjectsCache();
void DestroyDetectedObjectsCache();

// Turned copies of a page share its texts. There must be a cache.
CDetectedTexts& GetDetectedTexts(const Scrivo::IPageObjects& pageObjects);

}
