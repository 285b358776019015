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

class CLineDocumentModelObject;
class CTextColumnDocumentModelObject;

class CTextColumnQualityCalculator : private CDebugInfoLogger {
public:
    CTextColumnQualityCalculator(Scrivo::IPageObjects* pageObjects, bool isRotatedImage);
    ~CTextColumnQualityCalculator() override;

    // What the lines and columns cover; never null.
    Kst::CPtr<Image::IRegion> CreateColumnsRegion(const Kst::CArray<Kst::CPtr<CLineDocumentModelObject>>& lines,
        const Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>>& columns) const;
    // `BestQuality` when all text of the area lies in the columns.
    CQuality CalculateLostTextQuality(const Image::IRegion* area, const Image::IRegion* columnsRegion, int kernelHeight,
        bool arePicturesCounted) const;
};

}
