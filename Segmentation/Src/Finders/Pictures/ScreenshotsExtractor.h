#pragma once

#include <Array.h>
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

// Finds pictures of program windows: frames with a title strip, text as on a screen and buttons.
class CScreenshotsExtractor {
public:
    using CScreenshots = Kst::CArray<Kst::CPtr<CScreenshotDocumentModelObject>>;

    CScreenshotsExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, int textHeight);
    ~CScreenshotsExtractor();

    static void CreateCache();
    static void DestroyCache();

    void SetFetchText(bool value) { isTextFetched = value; } // off at first

    // Appends the screenshots of the area. Those that are there already compete with them and need the same quality.
    void Extract(CQuality minQuality, CScreenshots& screenshots);
    Kst::CPtr<CScreenshotDocumentModelObject> ExtractOne(); // the largest one, of any quality, or null

private:
    struct CSearch;

    const Kst::CPtrOwner<CSearch> search;
    bool isTextFetched = false;

    void resolveOverlaps(CScreenshots& screenshots) const;
    void attachCallouts(CScreenshots& screenshots) const;
    void fetchText(CScreenshotDocumentModelObject& screenshot) const;
};

}
