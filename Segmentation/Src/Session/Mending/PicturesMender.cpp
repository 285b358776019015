#include "Session/Mending/PicturesMender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/Mending/JoinedPicturesSplitter.h"
#include "Session/Mending/NewBlocks.h"
#include "Session/Mending/PhotosInCells.h"
#include "Session/Mending/PictureSurroundings.h"
#include "Session/Mending/WholeDrawingsFinder.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

CPicturesMender::CPicturesMender(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area)
    : pageObjects(pageObjects), area(area) {
}

CPicturesMender::~CPicturesMender() = default;

void CPicturesMender::Mend(CFoundLayout& foundLayout) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    CFoundBlocks oldBlocks;
    foundLayout.GetLeafBlocksForChange(oldBlocks);
    CFoundBlocks blocks = oldBlocks;
    CWholeDrawingsFinder(pageObjects.Ptr()).Complete(blocks);
    CFoundPictures pictures;
    CFoundBlocks newBlocks;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Chart)
            block->SetRect(CutForeignTextOff(block->GetRect(), objects));
        if (const Kst::CPtr<CFoundPictureBlock> picture = findPicture(*block); picture != nullptr)
            pictures.Add(picture);
        else
            newBlocks.Add(block);
    }
    CJoinedPicturesSplitter(pageObjects.Ptr()).Split(pictures);
    for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures)
        newBlocks.Add(picture.Ptr());
    ReplaceBlocks(oldBlocks, newBlocks, objects.GetWordFragments(), foundLayout);
}

// The rules around its cells look like the frame of a window.
bool CPicturesMender::isTableOfPhotos(const CFoundBlock& block) const {
    if (block.GetType() != FBT_Picture)
        return false;
    const CFoundPictureBlock& picture = Kst::ClassCast<const CFoundPictureBlock>(&block);
    return picture.GetKind() == CFoundPictureBlock::ScreenshotKind && picture.GetDocumentImages().IsEmpty() &&
        !FindPhotosInCells(block.GetRect(), *pageObjects->GetExtractedObjects()).IsEmpty();
}

// Lines of a drawing, as of a window in another one, look like the rules of a table. An empty form has nothing drawn in
// its cells.
bool CPicturesMender::isDrawnTable(const CFoundBlock& block) const {
    if (block.GetType() != FBT_Table)
        return false;
    auto words = pageObjects->GetExtractedObjects()->GetWordFragments().FindInRect(block.GetRect());
    RemoveIf(words, [&block](const CWordFragment* word) { return word->GetRect().IncludesRect(block.GetRect()); });
    return !words.IsEmpty() && std::ranges::all_of(words, [](const CWordFragment* word) {
        return word->GetQuality() <= CQuality::WorstQuality;
    });
}

// The picture that the block is or only looks unlike; null for all others.
Kst::CPtr<CFoundPictureBlock> CPicturesMender::findPicture(CFoundBlock& block) const {
    if (block.GetType() == FBT_Picture) {
        auto& picture = Kst::ClassCast<CFoundPictureBlock>(&block);
        if (picture.GetKind() == CFoundPictureBlock::PictureKind)
            return &picture;
    }
    if (isTableOfPhotos(block) || isDrawnTable(block))
        return new CFoundPictureBlock(CreateRegion(block.GetRect()).Ptr(), CFoundPictureBlock::PictureKind);
    return nullptr;
}

}
