#include "Session/PicturesMender.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/FalsePicturesExpert.h"
#include "Session/JoinedPicturesSplitter.h"
#include "Session/LostPicturesAdder.h"
#include "Session/NewBlocks.h"
#include "Session/PicturePartsJoiner.h"
#include "Session/WholeDrawingsFinder.h"
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <HashTable.h>
#include <PageObjectsSource.h>
#include <Region.h>

namespace Folian {

CPicturesMender::CPicturesMender(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area)
    : pageObjects(pageObjects), area(area) {
}

CPicturesMender::~CPicturesMender() = default;

void CPicturesMender::Mend(CFoundLayout& foundLayout) const {
    CLostPicturesAdder(pageObjects.Ptr(), area.Ptr()).AddLostPictures(foundLayout);

    CFoundBlocks oldBlocks;
    foundLayout.GetLeafBlocksForChange(oldBlocks);
    CFoundBlocks blocks = oldBlocks;
    CWholeDrawingsFinder(pageObjects.Ptr()).Complete(blocks);
    CFoundPictures pictures;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Picture &&
            Kst::ClassCast<CFoundPictureBlock>(block).GetKind() == CFoundPictureBlock::PictureKind)
            pictures.Add(&Kst::ClassCast<CFoundPictureBlock>(block));
        else
            others.Add(block.Ptr());
    }
    CPicturePartsJoiner(pageObjects.Ptr()).Join(pictures, others);
    CJoinedPicturesSplitter(pageObjects.Ptr()).Split(pictures);
    const CFalsePicturesExpert expert(pageObjects.Ptr());
    const auto isFalse = [&expert](const auto& block) { return expert.IsFalsePicture(*block); };
    RemoveIf(pictures, isFalse);
    RemoveIf(others, isFalse);

    Kst::CHashTable<const CFoundBlock*> left;
    for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures)
        left.Add(picture.Ptr());
    for (const Kst::CPtr<const CFoundBlock>& block : others)
        left.Add(block.Ptr());
    Kst::CArray<const CFoundBlock*> removed;
    for (const Kst::CPtr<CFoundBlock>& block : oldBlocks) {
        if (!left.Has(block.Ptr()))
            removed.Add(block.Ptr());
        left.Delete(block.Ptr());
    }
    CFoundBlocks newPictures;
    for (const Kst::CPtr<CFoundPictureBlock>& picture : pictures) {
        if (left.Has(picture.Ptr()))
            newPictures.Add(picture.Ptr());
    }
    RemoveBlocks(removed, foundLayout);
    CutTextAround(newPictures, pageObjects->GetExtractedObjects()->GetWordFragments(), foundLayout);
    PlaceNewBlocks(newPictures, foundLayout);
}

}
