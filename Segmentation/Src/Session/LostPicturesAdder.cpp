#include "Session/LostPicturesAdder.h"

#include "Finders/Pictures/PicturesExtractor.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Session/NewBlocks.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int UsualTextHeight = 10; // points
constexpr int MinSide = 2; // text heights
constexpr int MaxPartsGap = 3; // text heights
constexpr int MaxHeldShare = 10; // one part in so many
constexpr int MaxTextShare = 20;
const CQuality MinWordQuality = 512;
const CQuality MinPictureQuality = 256;

}

CLostPicturesAdder::CLostPicturesAdder(Scrivo::IPageObjects* pageObjects, const Image::IRegion* area)
    : pageObjects(pageObjects), area(area) {
}

CLostPicturesAdder::~CLostPicturesAdder() = default;

void CLostPicturesAdder::AddLostPictures(CFoundLayout& foundLayout) const {
    const int textHeight = measureTextHeight();
    Kst::CArray<CSRect> drawings;
    findDrawings(foundLayout, textHeight, drawings);
    CFoundLayoutCreator creator(pageObjects->GetExtractedObjects());
    for (const CSRect& drawing : drawings) {
        Kst::CArray<const CWordFragment*> words;
        pageObjects->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(drawing, words);
        CPicturesExtractor extractor(CreateRegion(drawing).Ptr(), pageObjects.Ptr(), {}, {}, words, textHeight);
        extractor.SetUseAreaRegion(true);
        const Kst::CPtr<CPictureDocumentModelObject> picture = extractor.ExtractOnePicture(false);
        if (picture != nullptr && picture->GetQuality() >= MinPictureQuality)
            creator.AddDocumentModelObject(picture.Ptr(), area.Ptr());
    }
    CFoundBlocks newBlocks;
    creator.GetLayout()->GetLeafBlocksForChange(newBlocks);
    PlaceNewBlocks(newBlocks, foundLayout);
}

int CLostPicturesAdder::measureTextHeight() const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const int height = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction")
                           ->CreateSession(pageObjects->GetPageInfo())
                           ->MeasureTextHeight(objects.GetLineFragments(), true, objects.GetResolution());
    return height == -1 ? ConvertPointsToPixels(UsualTextHeight, objects.GetResolution()) : height;
}

// Marks that nobody took, as far as nothing stands between them.
void CLostPicturesAdder::findDrawings(
    const CFoundLayout& foundLayout, int textHeight, Kst::CArray<CSRect>& drawings) const {
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    foundLayout.GetLeafBlocks(blocks);
    const CBlocksMap blocksMap(blocks);
    const auto isHeld = [&blocksMap](const CSRect& rect) {
        return blocksMap.HasBlock(rect, [&rect](const CFoundBlock& block) {
            return block.GetType() != FBT_Table &&
                MaxHeldShare * block.GetRegion()->GetPixelCountInRect(rect) > rect.Area();
        });
    };
    Kst::CArray<CSRect> marks;
    CRectangularAreasMapBody marksMap;
    for (const CWordFragment* word : pageObjects->GetExtractedObjects()->GetWordFragments()) {
        if (word->GetQuality() <= CQuality::WorstQuality && area->ContainsRect(word->GetRect()) &&
            !isHeld(word->GetRect())) {
            marks.Add(word->GetRect());
            marksMap.AddObject(word);
        }
    }
    if (marks.IsEmpty())
        return;
    Kst::CArray<Kst::CPtr<Image::IRegion>> places;
    createFreeSurroundings(marks, MaxPartsGap * textHeight / 2)->GetComponents(places, false);
    for (const Kst::CPtr<Image::IRegion>& place : places) {
        CSRect rect;
        CAreasList found;
        marksMap.FindAreasInRect(CSRect(place->GetBoundingRect()), found);
        for (const CRectangularArea* mark : found) {
            if (2 * place->GetPixelCountInRect(mark->GetRect()) > mark->GetRect().Area())
                rect.UnionRect(mark->GetRect());
        }
        if (std::min(rect.Width(), rect.Height()) >= MinSide * textHeight && !isHeld(rect) && isFreeOfText(rect))
            drawings.Add(rect);
    }
}

Kst::CPtr<Image::IRegion> CLostPicturesAdder::createFreeSurroundings(
    const Kst::CArray<CSRect>& marks, int distance) const {
    const IExtractedObjects& objects = *pageObjects->GetExtractedObjects();
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(marks);
    region->Inflate(distance, distance);
    Kst::CArray<CSRect> obstacles;
    for (const CBlackSeparators* separators : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        for (const CBlackSeparator* separator : *separators)
            obstacles.Add(separator->GetRect());
    }
    for (const CWordFragment* word : objects.GetWordFragments()) {
        if (word->GetQuality() >= MinWordQuality)
            obstacles.Add(word->GetRect());
    }
    region->SubtractRegion(*CreateRegionFromRects(obstacles));
    return region;
}

bool CLostPicturesAdder::isFreeOfText(const CSRect& rect) const {
    Kst::CArray<const CWordFragment*> words;
    pageObjects->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(rect, words);
    long long textArea = 0;
    for (const CWordFragment* word : words) {
        if (word->GetQuality() >= MinWordQuality)
            textArea += IntersectRects(word->GetRect(), rect).Area();
    }
    return MaxTextShare * textArea <= rect.Area();
}

}
