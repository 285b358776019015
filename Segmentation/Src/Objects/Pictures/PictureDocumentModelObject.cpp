/*
 * Holds a picture with its frame, captions and inner objects, and rates how surely it is a
 * picture. Whatever the quality depends on is stored first, which marks the result as outdated.
 * UpdateRect then computes rectangle and quality together, and GetQuality must not be called
 * before that. The quality combines the one from outside, those of the classifiers and the
 * component sums, as far as they are known.
 */
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include <QualityRamps.h>
#include <Region.h>

namespace Folian {

namespace {

constexpr CQuality XPictureQuality = 896; // an image of the source document speaks for a picture
constexpr CQuality BaseQualityWeight = 256;

// Rates how much the large components outweigh the small ones: the more, the surer it is a picture. The bounds are
// ratios.
CQuality calculateRatioQuality(int small, int large, const CQualityRange<long long>& bounds) {
    // Turns a ratio into a bound for the large sum: with a small sum of 100, ratios 1 and 2 give
    // the bounds 100 and 200. The product is taken in long long, since pixel sums can be big.
    const auto getBound = [small](int ratio) { return Kst::rational(static_cast<long long>(ratio) * small); };
    return RisingQuality(large, {getBound(bounds.First), getBound(bounds.Second)});
}

}

CPictureDocumentModelObject::CPictureDocumentModelObject(
    const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, bool isQualityFixed)
    : CCaptionedDocumentModelObject(MOT_Picture, pageObjects), isQualityFixed(isQualityFixed) {
    part.Region = region;
    // Provides a rectangle from the start, while the quality is missing until UpdateRect.
    calculatePictureRect();
}

CPictureDocumentModelObject::~CPictureDocumentModelObject() = default;

Kst::CPtr<CPictureDocumentModelObject> CPictureDocumentModelObject::Create(
    const Image::IRegion* region, Scrivo::IPageObjects* pageObjects, bool isQualityFixed) {
    return new CPictureDocumentModelObject(region, pageObjects, isQualityFixed);
}

void CPictureDocumentModelObject::SetBaseQuality(CQuality value) {
    baseQuality = value;
    isCalculated = false;
}

void CPictureDocumentModelObject::SetClassifierQualities(
    CQuality newDescriptiveQuality, CQuality newPictureVsTextQuality) {
    descriptiveQuality = newDescriptiveQuality;
    pictureVsTextQuality = newPictureVsTextQuality;
    isCalculated = false;
}

void CPictureDocumentModelObject::SetComponentStatistics(const CPictureComponents& newComponents) {
    components = newComponents;
    isCalculated = false;
}

// The rectangle does not include the new frame until UpdateRect is called.
void CPictureDocumentModelObject::SetSeparatorsBox(const CSeparatorsBox& box) {
    part.SeparatorsBox = box;
    isCalculated = false;
}

void CPictureDocumentModelObject::AddInnerObject(CDocumentModelObject* object) {
    Kst::Check(object != nullptr);
    innerObjects.Add(object);
    isCalculated = false;
}

const CPictureDocumentModelObject::CInnerObjects& CPictureDocumentModelObject::GetInnerObjects() const {
    // The search is taken out of the member before it runs, so later calls do not repeat it. What
    // it finds goes behind the objects added before.
    if (innerObjectsSearch)
        innerObjects.Append(std::exchange(innerObjectsSearch, nullptr)());
    return innerObjects;
}

void CPictureDocumentModelObject::SetXPictures(const CXPictures& images) {
    xPictures = images;
    isCalculated = false;
}

void CPictureDocumentModelObject::AddXPicture(const Sidelo::IDocumentImage* image) {
    xPictures.Add(image);
    isCalculated = false;
}

void CPictureDocumentModelObject::UpdateRect() {
    calculatePictureRect();
    // The rectangle was just reset to the bare picture and is now widened by the captions, so
    // repeated calls do not pile up old ones.
    SetRect(uniteWithCaptions(part.Rect));
    quality = isQualityFixed ? CQuality::BestQuality : calculateQuality();
    isCalculated = true;
}

CQuality CPictureDocumentModelObject::GetQuality() const {
    Kst::Check(isCalculated);
    return quality;
}

void CPictureDocumentModelObject::calculatePictureRect() {
    part.Rect = CSRect(part.Region->GetBoundingRect());
    part.Rect.UnionRect(part.SeparatorsBox.Rect);
    SetRect(part.Rect);
}

CQuality CPictureDocumentModelObject::calculateQuality() const {
    // Only a starting value and no judgment in itself; isJudged tells whether anything known has
    // gone into it.
    CQuality result = CQuality::BestQuality;
    bool isJudged = false;
    if (baseQuality.IsDefined()) {
        result = baseQuality;
        isJudged = true;
    }
    if (descriptiveQuality.IsDefined() && pictureVsTextQuality.IsDefined()) {
        result = calculateClassifiersQuality() * result;
        isJudged = true;
    }

    const auto addRatioQuality = [&](int small, int large, const CQualityRange<long long>& bounds) {
        if (small == -1 || large == -1)
            return;
        const CQuality ratioQuality = calculateRatioQuality(small, large, bounds);
        // The first judgment replaces the starting value instead of being combined with it.
        // Otherwise the product with 512 is formed first, as it binds tighter than the | operator.
        result = isJudged ? result | ratioQuality * 512 : ratioQuality;
        isJudged = true;
    };
    // The bounds for the extents are twice those for the masses: with a small sum of 100 they are
    // 200 and 400 instead of 100 and 200.
    addRatioQuality(components.SmallMass, components.LargeMass, {1, 2});
    addRatioQuality(components.SmallExtent, components.LargeExtent, {2, 4});
    // With nothing known, the result would still be the best quality.
    Kst::Check(isJudged);
    return result;
}

CQuality CPictureDocumentModelObject::calculateClassifiersQuality() const {
    const CQuality result =
        (xPictures.IsEmpty() ? descriptiveQuality : descriptiveQuality | XPictureQuality) * pictureVsTextQuality;
    // The caller multiplies this by the outside quality when there is one, and just in that case
    // the weight is applied here.
    return baseQuality.IsDefined() ? result | BaseQualityWeight : result;
}

}
