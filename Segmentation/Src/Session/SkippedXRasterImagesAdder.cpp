#include "Session/SkippedXRasterImagesAdder.h"
#include "FoundLayout/FoundChartBlock.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Charts/Chart.h"
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RegionTools.h>
#include <TextLayer.h>
#include <WordFragment.h>

namespace Folian {

namespace {

bool holdsWord(const Image::IRegion& region, const CWordFragment& word) {
    const Kst::CRect rect = word.GetRect();
    return region.GetBoundingRect().IncludesRect(rect) && IsObjectInsideRegion(word, region);
}

}

CSkippedXRasterImagesAdder::CSkippedXRasterImagesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area)
    : pageObjects(pageObjects), area(area) {
}

CSkippedXRasterImagesAdder::~CSkippedXRasterImagesAdder() = default;

void CSkippedXRasterImagesAdder::Add(CFoundLayout& layout) {
    placedImages.DeleteAll();
    coveredRegion = CreateRegion();
    collectPlacedImages(*layout.GetRoot());

    const IExtractedObjects& extractedObjects = *pageObjects->GetExtractedObjects();
    for (const CWordFragments* const words :
        {&extractedObjects.GetWordFragments(), &extractedObjects.GetTextLayerWords()}) {
        for (const CWordFragment* word : *words)
            addPicturesOfWord(*word, *layout.GetRoot());
    }
}

void CSkippedXRasterImagesAdder::collectPlacedImages(const CFoundContainerBlock& container) {
    const auto place = [this](const CFoundBlock& block, const CDocumentImages& images) {
        for (const Sidelo::IDocumentImage* image : images)
            placedImages.Add(image);
        coveredRegion->Unite(*block.GetRegion());
    };
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        if (block->GetType() == FBT_Container) {
            collectPlacedImages(Kst::ClassCast<const CFoundContainerBlock>(block));
        } else if (block->GetType() == FBT_Picture) {
            place(*block, Kst::ClassCast<const CFoundPictureBlock>(block).GetDocumentImages());
        } else if (block->GetType() == FBT_Chart) {
            const CChart* const chart = Kst::ClassCast<const CFoundChartBlock>(block).GetChart();
            place(*block, chart == nullptr ? CDocumentImages() : chart->GetXPictures());
        }
    }
}

// Adds the pictures that a word shows and that have no place yet: together with the word when none of them has one,
// else each by itself.
void CSkippedXRasterImagesAdder::addPicturesOfWord(const CWordFragment& word, CFoundContainerBlock& root) {
    CDocumentImages images;
    word.AddXPicturesTo(images);
    CDocumentImages skippedImages;
    for (const Sidelo::IDocumentImage* image : images) {
        if (!placedImages.Has(image))
            skippedImages.Add(image);
    }
    if (skippedImages.IsEmpty())
        return;
    if (skippedImages.Size() == images.Size()) {
        addWholeWord(word, images, root);
        return;
    }
    for (const Sidelo::IDocumentImage* image : skippedImages)
        addImage(image, root);
}

void CSkippedXRasterImagesAdder::addWholeWord(
    const CWordFragment& word, const CDocumentImages& images, CFoundContainerBlock& root) {
    if (holdsWord(*area, word) && !holdsWord(*coveredRegion, word))
        addBlocks(*word.GetRegion(), images, root);
}

void CSkippedXRasterImagesAdder::addImage(const Sidelo::IDocumentImage* image, CFoundContainerBlock& root) {
    Kst::CRect rect;
    image->GetRect(rect);
    pageObjects->ConvertRectFromImage(rect);
    pageObjects->ConvertRectFromImageFinish(rect);
    if (area->ContainsRect(rect) && !coveredRegion->ContainsRect(rect)) {
        CDocumentImages images;
        images.Add(image);
        addBlocks(*CreateRegion(rect), images, root);
    }
}

// Adds a block for each piece of the region.
void CSkippedXRasterImagesAdder::addBlocks(
    const Image::IRegion& region, const CDocumentImages& images, CFoundContainerBlock& root) {
    Kst::CArray<Kst::CPtr<Image::IRegion>> pieces;
    region.GetComponents(pieces, false);
    for (const Kst::CPtr<Image::IRegion>& piece : pieces) {
        const Kst::CPtr<CFoundPictureBlock> block = new CFoundPictureBlock(piece.Ptr(), Scrivo::PIK_Picture);
        block->SetFirstFlag(true);
        block->SetDocumentImages(images);
        root.AddBlock(block.Ptr());
    }
    coveredRegion->Unite(region);
}

}
