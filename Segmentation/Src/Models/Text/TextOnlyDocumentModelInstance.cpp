#include "Models/Text/TextOnlyDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageInfo.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RegionTools.h>

namespace Folian {

namespace {

constexpr CQuality TextOnlyQuality = 512;
const Kst::rational PictureMargin(3, 2); // points
constexpr int SmallMargin = 2; // pixels, for what stands close to something else

Kst::CPtr<Image::IRegion> createGrownRegion(const Image::IRegion& region, int margin) {
    const Kst::CPtr<Image::IRegion> result = region.Copy();
    result->Inflate(margin, margin);
    return result;
}

// Finds the texts at a place.
class CTextsMap {
public:
    explicit CTextsMap(const Kst::CArray<Kst::CPtr<CUnconstrainedText>>& texts) : map(texts.Size()) {
        for (const Kst::CPtr<CUnconstrainedText>& text : texts)
            map.AddObject(text.Ptr());
    }

    bool HasTextIn(const Image::IRegion& region, const CUnconstrainedText* except = nullptr) const {
        Kst::CFastArray<CUnconstrainedText*, 16> texts;
        CollectObjectsIntersectingRect(map, CSRect(region.GetBoundingRect()), texts);
        return std::ranges::any_of(texts, [&](const CUnconstrainedText* text) {
            return text != except && region.Intersects(*GetObjectRegion(*text));
        });
    }

private:
    CRectangularAreasMapBody map;
};

}

CTextOnlyDocumentModelInstance::CTextOnlyDocumentModelInstance(
    const CDocumentModelContext& context, CTexts&& newTexts, const CTextExtractionObjects& objects, bool isEmergency)
    : CDocumentModelInstance(context, TextOnlyQuality),
      texts(std::move(newTexts)),
      objects(objects),
      isEmergency(isEmergency) {
    Kst::Check(!isEmergency || objects.Checkmarks.IsEmpty());
    SortFreeTexts(GetPageObjects()->GetPageInfo()->GetLanguageKind(), texts);
}

CTextOnlyDocumentModelInstance::~CTextOnlyDocumentModelInstance() = default;

TDocumentModel CTextOnlyDocumentModelInstance::GetModel() const {
    return isEmergency ? DM_EmergencyModel : DM_TextOnlyModel;
}

void CTextOnlyDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& out) const {
    CollectObjects(texts, objects, out);
}

Kst::CPtr<const Image::IRegion> CTextOnlyDocumentModelInstance::CreateRegion() const {
    Kst::CArray<Kst::CRect> rects;
    CollectCoveredRects(texts, objects, rects);
    for (const Kst::CPtr<CCheckmarkDocumentModelObject>& checkmark : objects.Checkmarks)
        rects.Add(checkmark->GetRect());
    return CreateRegionFromRects(rects);
}

Kst::CPtr<CFoundLayout> CTextOnlyDocumentModelInstance::CreateFoundLayout() const {
    SetFreeTextMargins(texts, [this](const Image::IRegion& region) {
        return std::ranges::any_of(
            objects.HandwrittenMarks, [&region](const auto& mark) { return region.IntersectsRect(mark->GetRect()); });
    });
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    AddToLayout(texts, objects, GetAnalysedArea(), creator);
    addPictures(creator);
    return creator.GetLayout();
}

void CTextOnlyDocumentModelInstance::addPictures(CFoundLayoutCreator& creator) const {
    const CTextsMap textsMap(texts);
    const int resolution = GetPageObjects()->GetExtractedObjects()->GetResolution();
    const int margin = ConvertPointsToPixels(PictureMargin, resolution);
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : objects.Pictures) {
        const Image::IRegion& source = *picture->GetPictureRect().Region;
        Kst::Check(!source.IsEmpty());
        Kst::CPtr<Image::IRegion> region = createGrownRegion(source, margin);
        if (textsMap.HasTextIn(*region) || meetsOtherPicture(*region, *picture))
            region = createGrownRegion(source, SmallMargin);
        region->Intersect(*GetAnalysedArea());
        AddPictureToLayout(*picture, *region, Scrivo::PIK_Picture, resolution, creator);
    }
}

bool CTextOnlyDocumentModelInstance::meetsOtherPicture(
    const Image::IRegion& region, const CPictureDocumentModelObject& picture) const {
    return std::ranges::any_of(objects.Pictures,
        [&](const auto& other) { return other != &picture && region.Intersects(*other->GetPictureRect().Region); });
}

}
