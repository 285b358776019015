#pragma once

#include "FoundLayout/FoundBlock.h"
#include <Blocks.h>
#include <HashTable.h>

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class CFoundPictureBlock : public CFoundBlock {
public:
    using CDocumentImages = Kst::CHashTable<const Sidelo::IDocumentImage*>;

    static constexpr unsigned PictureKind = Scrivo::PK_Picture;
    static constexpr unsigned ScreenshotKind = Scrivo::PK_Screenshot;
    static constexpr unsigned SealOrSignatureKind = Scrivo::PK_SealOrSignature;
    static constexpr unsigned HandwritingKind = Scrivo::PK_Handwriting;
    static constexpr unsigned SealKind = Scrivo::PK_Seal;
    static constexpr unsigned OtherHandwritingKind = Scrivo::PK_OtherHandwriting; // no reading makes one
    static constexpr unsigned SurePictureKind = Scrivo::PK_SurePicture;

    // The region must be one piece.
    CFoundPictureBlock(const Image::IRegion* region, unsigned kind) : CFoundBlock(region, RC_OnePiece), kind(kind) {}

    unsigned GetKind() const { return kind; }
    bool IsHandwriting() const {
        return kind == SealOrSignatureKind || kind == HandwritingKind || kind == OtherHandwritingKind;
    }

    // Flags that are set once and stay. The first one marks seals and pictures of the source document.
    bool HasFirstFlag() const { return hasFirstFlag; }
    void SetFirstFlag(bool value) { hasFirstFlag |= value; }
    bool HasSecondFlag() const { return hasSecondFlag; }
    void SetSecondFlag(bool value) { hasSecondFlag |= value; }

    // The images of the source document that the picture shows.
    const CDocumentImages& GetDocumentImages() const { return documentImages; }
    void AddDocumentImage(const Sidelo::IDocumentImage* image) { documentImages.Add(image); }
    void SetDocumentImages(const CDocumentImages& images) { documentImages = images; }

    // Makes the picture a seal of this region.
    void SetSealRegion(const Image::IRegion* region);

    TFoundBlockType GetType() const override { return FBT_Picture; }
    Kst::CPtr<CFoundBlock> Clone() const override; // without the document images

private:
    unsigned kind;
    bool hasFirstFlag = false;
    bool hasSecondFlag = false;
    CDocumentImages documentImages;
};

}
