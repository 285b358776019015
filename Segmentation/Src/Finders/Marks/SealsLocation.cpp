#include "Finders/Marks/SealsLocation.h"

#include <algorithm>
#include <Classification.h>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <Region.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CQuality MaxHandwritingQuality = 682;
const CQuality MaxHandwritingSecondQuality = 102;

}

void LocateSeals(Scrivo::IPageObjects* pageObjects, const Image::IRegion& area, TProbabilityImageType type,
    const CObjectsLocationParams& params, CSealObjects& seals) {
    CProbabilityImage* const image = pageObjects->GetExtractedObjects()->GetProbabilityImage(type);
    Kst::CArray<Kst::CPtr<Image::IRegion>> places;
    LocateObjectsOnMap(*image->GetImage(), params, places);
    if (places.IsEmpty())
        return;
    const Kst::CPtr<Image::IRegion> imageArea = area.Copy();
    image->ConvertFromExtractedObjectsToProbImage(*imageArea, true);
    for (const Kst::CPtr<Image::IRegion>& place : places) {
        place->Intersect(*imageArea);
        if (place->IsEmpty())
            continue;
        const Kst::CPtr<CSealSignatureDocumentModelObject> seal =
            CSealSignatureDocumentModelObject::Create(place.Ptr(), image, type != PIT_Handwriting, pageObjects);
        seal->RestrictToRegion(area);
        if (!seal->GetRect().IsEmpty())
            seals.Add(seal);
    }
}

bool HasHandwritingLikeWord(const IExtractedObjects& extractedObjects, const CSRect& rect, int minHeight) {
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    return std::ranges::any_of(words, [minHeight](const CWordFragment* word) {
        return word->GetRasterInfo() != nullptr && word->GetQuality() <= MaxHandwritingQuality &&
            word->GetSecondQuality() <= MaxHandwritingSecondQuality && word->GetRect().Height() >= minHeight;
    });
}

}
