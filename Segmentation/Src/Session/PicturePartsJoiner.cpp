#include "Session/PicturePartsJoiner.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Session/NewBlocks.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Points.
constexpr int MaxPartsGap = 15;
constexpr int MaxLargePartsGap = 9;
constexpr int MinLargePart = 84; // both sides
constexpr int MinPhotoSide = 36;

const Kst::rational MinPhotoFill(4, 5);

Kst::CPtr<CFoundContainerBlock> copyWithout(
    const CFoundContainerBlock& container, const Kst::CArray<const CFoundBlock*>& removed) {
    const Kst::CPtr<CFoundContainerBlock> result = new CFoundContainerBlock;
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        if (block->GetType() == FBT_Container)
            result->AddBlock(copyWithout(Kst::ClassCast<const CFoundContainerBlock>(block), removed).Ptr());
        else if (std::find(removed.begin(), removed.end(), block.Ptr()) == removed.end())
            result->AddBlock(block.Ptr());
    }
    return result;
}

// Side by side with half of the smaller one's length in common.
bool areNear(const CShortInterval& a, const CShortInterval& b, int gapAcross, int maxGap) {
    return gapAcross <= maxGap && 2 * GetCommonLength(a, b) >= std::min(a.Length(), b.Length());
}

}

CPicturePartsJoiner::CPicturePartsJoiner(Scrivo::IPageObjects* pageObjects) : pageObjects(pageObjects) {
}

CPicturePartsJoiner::~CPicturePartsJoiner() = default;

void CPicturePartsJoiner::Join(CFoundLayout& foundLayout) const {
    CFoundBlocks blocks;
    foundLayout.GetLeafBlocksForChange(blocks);
    CPictures pictures;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> others;
    for (const Kst::CPtr<CFoundBlock>& block : blocks) {
        if (block->GetType() == FBT_Picture &&
            Kst::ClassCast<CFoundPictureBlock>(block).GetKind() == CFoundPictureBlock::PictureKind)
            pictures.Add(&Kst::ClassCast<CFoundPictureBlock>(block));
        else
            others.Add(block.Ptr());
    }
    const CBlocksMap othersMap(others);
    const auto isFree = [&](const CSRect& rect, int i, int j) {
        for (int k = 0; k < pictures.Size(); k++) {
            if (k != i && k != j && DoRectsOverlap(pictures[k]->GetRect(), rect))
                return false;
        }
        return !othersMap.HasBlock(
            rect, [&rect](const CFoundBlock& block) { return block.GetRegion()->IntersectsRect(rect); });
    };
    Kst::CArray<const CFoundBlock*> removed;
    for (int i = 0; i < pictures.Size(); i++) {
        for (int j = i + 1; j < pictures.Size(); j++) {
            const CSRect whole = UniteRects(pictures[i]->GetRect(), pictures[j]->GetRect());
            if (!areParts(pictures[i]->GetRect(), pictures[j]->GetRect()) || !isFree(whole, i, j))
                continue;
            pictures[i]->SetRect(whole);
            for (const Sidelo::IDocumentImage* image : pictures[j]->GetDocumentImages())
                pictures[i]->AddDocumentImage(image);
            removed.Add(pictures[j].Ptr());
            pictures.DeleteAt(j);
            j = i; // others may have come near
        }
    }
    if (!removed.IsEmpty())
        foundLayout.SetRoot(copyWithout(*foundLayout.GetRoot(), removed).Ptr());
}

bool CPicturePartsJoiner::areParts(const CSRect& first, const CSRect& second) const {
    const int resolution = pageObjects->GetExtractedObjects()->GetResolution();
    const bool areLarge = std::min({first.Width(), first.Height(), second.Width(), second.Height()}) >=
        ConvertPointsToPixels(MinLargePart, resolution);
    const int maxGap = ConvertPointsToPixels(areLarge ? MaxLargePartsGap : MaxPartsGap, resolution);
    const bool isNear =
        areNear({first.Left, first.Right}, {second.Left, second.Right}, CalculateVertGap(first, second), maxGap) ||
        areNear({first.Top, first.Bottom}, {second.Top, second.Bottom}, CalculateHorzGap(first, second), maxGap);
    return isNear && !isRuleBetween(first, second) && !(isPhoto(first) && isPhoto(second));
}

bool CPicturePartsJoiner::isRuleBetween(const CSRect& first, const CSRect& second) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const CSRect whole = UniteRects(first, second);
    for (const CBlackSeparators* rules : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        Kst::CArray<const CBlackSeparator*> found;
        rules->GetObjectsIntersectingRect(whole, found);
        for (const CBlackSeparator* rule : found) {
            if (!DoRectsOverlap(rule->GetRect(), first) && !DoRectsOverlap(rule->GetRect(), second))
                return true;
        }
    }
    return false;
}

bool CPicturePartsJoiner::isPhoto(const CSRect& rect) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    if (std::min(rect.Width(), rect.Height()) < ConvertPointsToPixels(MinPhotoSide, objects.GetResolution()))
        return false;
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
    long long filled = 0;
    for (const CWordFragment* word : words) {
        if (word->GetQuality() <= CQuality::WorstQuality)
            filled += GetObjectAreaInRect(*word, rect);
    }
    return filled >= MinPhotoFill * rect.Area();
}

}
