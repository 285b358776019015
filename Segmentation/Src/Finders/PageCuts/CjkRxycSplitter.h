#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class CRxycPage;
class CWordFragments;
class IExtractedObjects;

// Cuts a page of Chinese, Japanese or Korean text into blocks of one direction.
class CCjkRxycSplitter : private CDebugInfoLogger {
public:
    CCjkRxycSplitter(IExtractedObjects* extractedObjects, Scrivo::IPageInfo* pageInfo, CRxycPage& page,
        CWordFragments* words, const Kst::CArray<CSRect>& protectedRects, const Kst::CArray<CSRect>& boxRects,
        const Kst::CArray<Kst::CPtr<Image::IRegion>>& pictureRegions);
    ~CCjkRxycSplitter() override;

    void Split();
};

}
