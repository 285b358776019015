#pragma once

#include "Objects/DocumentModelObject.h"
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Folian {

// What a piece of handwriting is.
enum THandwrittenMarkKind {
    HMK_Unknown = 0,
    HMK_HandwrittenText = 1,
    HMK_Signature = 2,
    HMK_BackwardCompatibleSignature = 3
};

// Something written by hand: a note, a value in a form, a signature. It stands by itself, so that printed text does not
// take it in.
class CHandwrittenMarkDocumentModelObject : public CDocumentModelObject {
public:
    // The region must have pixels. It is shared with whoever gives it and brought into its normal form.
    CHandwrittenMarkDocumentModelObject(
        Image::IRegion* region, CQuality textQuality, CQuality pictureQuality, Scrivo::IPageObjects* pageObjects);
    ~CHandwrittenMarkDocumentModelObject() override;

    const Image::IRegion* GetRegion() const;
    bool IsRectangular() const;

    // How much more it looks like handwriting than like printed text, and than like a picture.
    CQuality GetTextQuality() const { return textQuality; }
    CQuality GetPictureQuality() const { return pictureQuality; }

    THandwrittenMarkKind GetKind() const { return kind; }
    void SetKind(THandwrittenMarkKind value) { kind = value; }

private:
    Kst::CPtr<Image::IRegion> region;
    CQuality textQuality;
    CQuality pictureQuality;
    THandwrittenMarkKind kind = HMK_Unknown;
};

}
