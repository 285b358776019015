#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CScreenshotDocumentModelObject;

// Finds pictures of program windows.
class CScreenshotsExtractor : private CDebugInfoLogger {
public:
    CScreenshotsExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, int textHeight);
    ~CScreenshotsExtractor() override;

    void SetFetchText(bool value);
    void Extract(CQuality minQuality, Kst::CArray<Kst::CPtr<CScreenshotDocumentModelObject>>& screenshots); // appends
    Kst::CPtr<CScreenshotDocumentModelObject> ExtractOne(); // or null
};

}
