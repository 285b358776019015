#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CParagraphDocumentModelObject;
class CPictureDocumentModelObject;
class CWordFragment;

// Finds the pictures of an area beside its text.
class CPicturesExtractor : private CDebugInfoLogger {
public:
    // Pictures keep clear of the occupied rectangles. The noise words are those that no line holds.
    CPicturesExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects,
        const Kst::CArray<Kst::CPtr<CParagraphDocumentModelObject>>& paragraphs,
        const Kst::CArray<CSRect>& occupiedRects, const Kst::CArray<const CWordFragment*>& noiseWords, int textHeight);
    ~CPicturesExtractor() override;

    // All three are off at first.
    void SetFetchText(bool value);
    void SetUseSideSeparators(bool value);
    void SetUseAreaRegion(bool value);

    void Extract(Kst::CArray<Kst::CPtr<CPictureDocumentModelObject>>& pictures);
    Kst::CPtr<CPictureDocumentModelObject> ExtractOnePicture(bool isConfirmed); // or null
};

}
