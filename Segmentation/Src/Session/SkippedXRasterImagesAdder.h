#pragma once

#include <HashTable.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Sidelo {
class IDocumentImage;
}

namespace Folian {

class CFoundContainerBlock;
class CFoundLayout;
class CWordFragment;

// Adds to a layout the pictures of the source document that none of its blocks took.
class CSkippedXRasterImagesAdder {
public:
    CSkippedXRasterImagesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area);
    ~CSkippedXRasterImagesAdder();

    void Add(CFoundLayout& layout);

private:
    using CDocumentImages = Kst::CHashTable<const Sidelo::IDocumentImage*>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<const Image::IRegion> area;
    CDocumentImages placedImages; // in blocks of the layout
    Kst::CPtr<Image::IRegion> coveredRegion; // by those blocks and the new ones

    void collectPlacedImages(const CFoundContainerBlock& container);
    void addPicturesOfWord(const CWordFragment& word, CFoundContainerBlock& root);
    void addWholeWord(const CWordFragment& word, const CDocumentImages& images, CFoundContainerBlock& root);
    void addImage(const Sidelo::IDocumentImage* image, CFoundContainerBlock& root);
    void addBlocks(const Image::IRegion& region, const CDocumentImages& images, CFoundContainerBlock& root);
};

}
