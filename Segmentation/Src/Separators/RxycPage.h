#pragma once

#include <Array.h>
#include <RectangularArea.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
}

namespace Folian {

class IExtractedObjects;

// A part of a page, cut into blocks again and again. The document models of an analysis share it.
class CRxycPage : public CRectangularObject {
public:
    // The further rectangles are not cut. With the flag only horizontal text is taken.
    CRxycPage(const Image::IRegion* analysedArea, IExtractedObjects* extractedObjects, Scrivo::IPageInfo* pageInfo,
        const Kst::CArray<CSRect>& furtherRects, bool isHorizontalTextOnly);
};

}
