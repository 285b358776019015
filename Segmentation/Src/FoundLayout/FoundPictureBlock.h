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

    // The region must be one piece.
    CFoundPictureBlock(const Image::IRegion* region, Scrivo::TPictureKind kind)
        : CFoundBlock(region, RC_OnePiece), kind(kind) {}

    Scrivo::TPictureKind GetKind() const { return kind; }
    bool IsHandwriting() const {
        return kind == Scrivo::PIK_SealOrSignature || kind == Scrivo::PIK_Handwriting ||
            kind == Scrivo::PIK_OtherHandwriting;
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
    Scrivo::TPictureKind kind;
    bool hasFirstFlag = false;
    bool hasSecondFlag = false;
    CDocumentImages documentImages;
};

}
