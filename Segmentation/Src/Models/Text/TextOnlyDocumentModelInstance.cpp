#include "Models/Text/TextOnlyDocumentModelInstance.h"

#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "FoundLayout/FoundPictureBlock.h"
#include "Objects/Text/UnconstrainedText.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <LanguageKind.h>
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
constexpr unsigned OrdinaryPictureKind = 0;
constexpr int MaxPictureThread = 2; // pixels: thinner parts of a picture are dropped

template <class TObject> void addRects(const Kst::CArray<Kst::CPtr<TObject>>& objects, Kst::CArray<Kst::CRect>& rects) {
    for (const Kst::CPtr<TObject>& object : objects)
        rects.Add(object->GetRect());
}

void addRects(const Image::IRegion& region, Kst::CArray<Kst::CRect>& rects) {
    Kst::CArray<Kst::CRect> regionRects;
    region.GetRects(regionRects);
    rects.Append(regionRects);
}

template <class TObject>
void addToLayout(
    const Kst::CArray<Kst::CPtr<TObject>>& objects, const Image::IRegion* area, CFoundLayoutCreator& creator) {
    for (const Kst::CPtr<TObject>& object : objects)
        creator.AddDocumentModelObject(object.Ptr(), area);
}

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
        return std::any_of(texts.begin(), texts.end(), [&](const CUnconstrainedText* text) {
            return text != except && region.Intersects(*GetObjectRegion(*text));
        });
    }

private:
    CRectangularAreasMapBody map;
};

}

CTextOnlyDocumentModelInstance::CTextOnlyDocumentModelInstance(const Image::IRegion* analysedArea,
    Scrivo::IPageObjects* pageObjects, ITableAnalysisParams* tableAnalysisParams, int generatorId, CTexts&& newTexts,
    const CTextExtractionObjects& objects, bool isEmergency)
    : CDocumentModelInstance(analysedArea, pageObjects, tableAnalysisParams, generatorId, TextOnlyQuality),
      texts(std::move(newTexts)),
      objects(objects),
      isEmergency(isEmergency) {
    Kst::Check(!isEmergency || objects.Checkmarks.IsEmpty());
    sortTexts();
}

CTextOnlyDocumentModelInstance::~CTextOnlyDocumentModelInstance() = default;

TDocumentModel CTextOnlyDocumentModelInstance::GetModel() const {
    return isEmergency ? DM_EmergencyModel : DM_TextOnlyModel;
}

// Row by row, then the vertical texts from left to right.
void CTextOnlyDocumentModelInstance::sortTexts() {
    CTexts verticalTexts;
    CTexts horizontalTexts;
    for (const Kst::CPtr<CUnconstrainedText>& text : texts)
        (text->IsVertical() ? verticalTexts : horizontalTexts).Add(text);

    const bool isRightToLeft = IsRtlLanguageKind(GetPageObjects()->GetPageInfo()->GetLanguageKind());
    horizontalTexts.QuickSort([isRightToLeft](const auto& a, const auto& b) {
        if (a->GetTop() != b->GetTop())
            return a->GetTop() < b->GetTop();
        return isRightToLeft ? a->GetLeft() > b->GetLeft() : a->GetLeft() < b->GetLeft();
    });
    verticalTexts.QuickSort([](const auto& a, const auto& b) { return a->GetLeft() < b->GetLeft(); });
    texts = std::move(horizontalTexts);
    texts.Append(verticalTexts);
}

void CTextOnlyDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& out) const {
    const auto add = [&out](const auto& list) {
        for (const auto& object : list)
            out.Add(object.Ptr());
    };
    add(texts);
    add(objects.Pictures);
    add(objects.Tables);
    add(objects.Charts);
    add(objects.Screenshots);
    add(objects.Checkmarks);
}

Kst::CPtr<const Image::IRegion> CTextOnlyDocumentModelInstance::CreateRegion() const {
    Kst::CArray<Kst::CRect> rects;
    for (const Kst::CPtr<CUnconstrainedText>& text : texts) {
        if (text->GetOwnRegion() != nullptr)
            addRects(*text->GetOwnRegion(), rects);
        else
            rects.Add(text->GetRect());
    }
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : objects.Pictures)
        addRects(*picture->GetPictureRect().Region, rects);
    addRects(objects.Tables, rects);
    addRects(objects.Charts, rects);
    addRects(objects.Screenshots, rects);
    addRects(objects.Checkmarks, rects);
    return CreateRegionFromRects(rects);
}

Kst::CPtr<CFoundLayout> CTextOnlyDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    setTextMargins();
    addToLayout(texts, GetAnalysedArea(), creator);
    addToLayout(objects.Tables, GetAnalysedArea(), creator);
    addToLayout(objects.Charts, GetAnalysedArea(), creator);
    addToLayout(objects.Screenshots, GetAnalysedArea(), creator);
    addToLayout(objects.HandwrittenMarks, GetAnalysedArea(), creator);
    addToLayout(objects.Checkmarks, GetAnalysedArea(), creator);
    addPictures(creator);
    return creator.GetLayout();
}

// Texts grow by their margins, but not over their neighbours.
void CTextOnlyDocumentModelInstance::setTextMargins() const {
    const CTextsMap textsMap(texts);
    for (const Kst::CPtr<CUnconstrainedText>& text : texts) {
        if (text->IsFromTextExtraction() && text->GetOptionalAttribute().value_or(0) != 0) {
            text->SetMargin(0);
            continue;
        }
        const Kst::CPtr<Image::IRegion> region = createGrownRegion(*GetObjectRegion(*text), text->GetMargin());
        const bool meetsMark = std::any_of(objects.HandwrittenMarks.begin(), objects.HandwrittenMarks.end(),
            [&region](const auto& mark) { return region->IntersectsRect(mark->GetRect()); });
        if (meetsMark || textsMap.HasTextIn(*region, text.Ptr()))
            text->SetMargin(SmallMargin);
    }
}

void CTextOnlyDocumentModelInstance::addPictures(CFoundLayoutCreator& creator) const {
    const CTextsMap textsMap(texts);
    const int margin = ConvertPointsToPixels(PictureMargin, GetPageObjects()->GetExtractedObjects()->GetResolution());
    for (const Kst::CPtr<CPictureDocumentModelObject>& picture : objects.Pictures) {
        const Image::IRegion& source = *picture->GetPictureRect().Region;
        Kst::Check(!source.IsEmpty());
        Kst::CPtr<Image::IRegion> region = createGrownRegion(source, margin);
        if (textsMap.HasTextIn(*region) || meetsOtherPicture(*region, *picture))
            region = createGrownRegion(source, SmallMargin);
        region->Intersect(*GetAnalysedArea());

        Kst::CArray<Kst::CPtr<Image::IRegion>> parts;
        region->GetComponents(parts, false);
        for (const Kst::CPtr<Image::IRegion>& part : parts) {
            const Kst::CRect rect = part->GetBoundingRect();
            const auto [smallerSide, largerSide] = std::minmax({rect.Width(), rect.Height()});
            if (smallerSide <= MaxPictureThread || largerSide <= margin)
                continue;
            const Kst::CPtr<CFoundPictureBlock> block = new CFoundPictureBlock(part.Ptr(), OrdinaryPictureKind);
            block->SetDocumentImages(picture->GetXPictures());
            creator.AddBlock(block.Ptr());
        }
        addToLayout(picture->GetInnerObjects(), region.Ptr(), creator);
    }
}

bool CTextOnlyDocumentModelInstance::meetsOtherPicture(
    const Image::IRegion& region, const CPictureDocumentModelObject& picture) const {
    return std::any_of(objects.Pictures.begin(), objects.Pictures.end(),
        [&](const auto& other) { return other != &picture && region.Intersects(*other->GetPictureRect().Region); });
}

}
