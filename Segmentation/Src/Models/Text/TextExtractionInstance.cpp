#include "Models/Text/TextExtractionInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>

namespace Folian {

CTextExtractionInstance::CTextExtractionInstance(
    const CDocumentModelContext& context, CFreeTexts&& newTexts, const CTextExtractionObjects& objects)
    : CDocumentModelInstance(context, CQuality::BestQuality), texts(std::move(newTexts)), objects(objects) {
    SortFreeTexts(GetPageObjects()->GetPageInfo()->GetLanguageKind(), texts);
}

CTextExtractionInstance::~CTextExtractionInstance() = default;

void CTextExtractionInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& out) const {
    CollectObjects(texts, objects, out);
    for (const Kst::CPtr<CHandwrittenMarkDocumentModelObject>& mark : objects.HandwrittenMarks)
        out.Add(mark.Ptr());
}

Kst::CPtr<const Image::IRegion> CTextExtractionInstance::CreateRegion() const {
    Kst::CArray<Kst::CRect> rects;
    CollectCoveredRects(texts, objects, rects);
    const Kst::CPtr<Image::IRegion> region = CreateRegionFromRects(rects);
    for (const Kst::CPtr<CCheckmarkDocumentModelObject>& checkmark : objects.Checkmarks)
        region->Unite(*checkmark->GetRegion());
    for (const Kst::CPtr<CHandwrittenMarkDocumentModelObject>& mark : objects.HandwrittenMarks)
        region->Unite(*mark->GetRegion());
    return region;
}

Kst::CPtr<CFoundLayout> CTextExtractionInstance::CreateFoundLayout() const {
    SetFreeTextMargins(texts, [this](const Image::IRegion& region) {
        return std::ranges::any_of(
            objects.HandwrittenMarks, [&region](const auto& mark) { return region.Intersects(*mark->GetRegion()); });
    });
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    AddToLayout(texts, objects, GetAnalysedArea(), creator);
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : objects.Pictures)
        addPicture(*picture, creator);
    return creator.GetLayout();
}

void CTextExtractionInstance::addPicture(
    const CPictureDocumentModelObject& picture, CFoundLayoutCreator& creator) const {
    const Kst::CPtr<Image::IRegion> region = picture.GetPictureRect().Region->Copy();
    Kst::Check(!region->IsEmpty());
    region->Intersect(*GetAnalysedArea());
    AddPictureToLayout(picture, *region, picture.IsQualityFixed() ? Scrivo::PIK_SurePicture : Scrivo::PIK_Picture,
        GetPageObjects()->GetExtractedObjects()->GetResolution(), creator);
}

}
