#pragma once

#include <DebugInfoLogger.h>
#include <Object.h>
#include <Region.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class IPageRecognizer;

struct CShadowOnDocument : public Kst::CFastObject {
    Kst::CPtr<Image::IRegion> Region; // the document without its shadows
    int KeptObjectsArea = 0;
    bool IsConfirmedByFinder = false;
};

// Tells the document on a scanned page from the shadows and borders around it.
class CShadowExpert : private CDebugInfoLogger {
public:
    CShadowExpert(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, bool isDoublePagePart, int maxCount,
        bool findHandwriting, IPageRecognizer* recognizer); // maxCount -1: no limit
    ~CShadowExpert() override;

    Kst::CPtr<CShadowOnDocument> GetNextShadowOnDocument(); // best first; null after the last
};

}
