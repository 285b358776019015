/*
 * Keeps, for each thread, the texts detected on page images, reading them at the first request for
 * an image and handing out the same entry afterwards.
 */
#include "Models/Text/DetectedObjectsCache.h"
#include <DetectedObjects.h>
#include <PageObjectsSource.h>

namespace Folian {

namespace {

using CDetectedObjectsCache = Kst::CPointerArray<CDetectedTexts>;

thread_local CDetectedObjectsCache* currentCache = nullptr;

void readTexts(Image::IDetectedObjects* detectedObjects, CDetectedTexts& texts) {
    if (detectedObjects == nullptr)
        return;
    for (const Kst::CPtr<Image::IDetectedObject>& object : detectedObjects->GetObjects()) {
        if (Kst::TryCast<Image::IDetectedTextObject>(object) != nullptr)
            texts.Objects.Add(Kst::InterfaceCast<Image::IDetectedTextObject>(object->GetListElement()));
    }
}

}

void CreateDetectedObjectsCache() {
    Kst::Check(currentCache == nullptr);
    currentCache = new CDetectedObjectsCache;
}

void DestroyDetectedObjectsCache() {
    Kst::Check(currentCache != nullptr);
    delete std::exchange(currentCache, nullptr);
}

CDetectedTexts& GetDetectedTexts(const Scrivo::IPageObjects& pageObjects) {
    Kst::Check(currentCache != nullptr);
    Image::IImage* const pageImage = pageObjects.GetBlackWhiteImageSource();
    // Images are compared by address. The entry holds a reference to its image, so no other image
    // can get that address while the entry exists.
    for (CDetectedTexts* texts : *currentCache) {
        if (texts->PageImage == pageImage)
            return *texts;
    }
    Kst::CPtrOwner<CDetectedTexts> texts(new CDetectedTexts);
    texts->PageImage = pageImage;
    readTexts(pageObjects.GetDetectedObjects(), *texts);
    // The owner lets go only after the entry was added, so a failing Add leaks nothing. The
    // returned reference must not be used after DestroyDetectedObjectsCache.
    currentCache->Add(texts.Ptr());
    return *texts.Detach();
}

}
