/*
 * Proposes at most one layout for the analysed area, one without any objects, when a classifier
 * rates the area as empty strongly enough. Preparation fetches the classifier and the index of its
 * target, then looks for anything larger than a speck; generation makes the single instance or
 * returns null. The search for specks only decides whether the instance is sure and does not
 * replace the classifier. An area with an empty rectangle gets the best quality directly, since
 * the calculator of features refuses such an area.
 */
#include "Models/SpecialPages/EmptyPageDocumentModelGenerator.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/BusinessDocument.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Models/SpecialPages/EmptyPageFeaturesCalculator.h"
#include <algorithm>
#include <Classification.h>
#include <MixinOptionGuard.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(DM_EmptyPageModel,
    [](const CModelGeneratorParams&) -> CDocumentModelGenerator* { return new CEmptyPageModelGenerator; });

// An instance of exactly this quality is still kept; anything lower gives none.
constexpr CQuality MinEmptyPageQuality = 107;
constexpr int MaxSpeckPoints = 2;

template <class T>
bool hasLargerObject(
    const CRectangularObjectsContainer<T>& container, const CDocumentModelContext& context, int maxSize) {
    // The container is searched by the bounding rectangle, so an object found there may still miss
    // the area itself and is tested against it below. An object whose longer side equals maxSize
    // still counts as a speck.
    Kst::CFastArray<const T*, 64> objects;
    container.GetObjectsIntersectingRect(context.GetAnalysedAreaRect(), objects);
    return std::ranges::any_of(objects, [&](const T* object) {
        const CSRect& rect = object->GetRect();
        return std::max(rect.Width(), rect.Height()) > maxSize && context.GetAnalysedArea()->IntersectsRect(rect);
    });
}

}

Kst::CPtr<CFoundLayout> CEmptyPageDocumentModelInstance::CreateFoundLayout() const {
    return CFoundLayoutCreator(GetPageObjects()->GetExtractedObjects()).GetLayout();
}

Kst::CPtr<const Image::IRegion> CEmptyPageDocumentModelInstance::CreateRegion() const {
    return Folian::CreateRegion();
}

CEmptyPageModelGenerator::CEmptyPageModelGenerator() = default;
CEmptyPageModelGenerator::~CEmptyPageModelGenerator() = default;

void CEmptyPageModelGenerator::DoPrepare() {
    Kst::Check(!GetContext().IsTextExtractionMode());
    classifier = CClassifiersManager::GetObject().GetClassifier(u"Folian.EmptyPage", u"EmptyPage");
    target = classifier->GetTargetIndexAssociatedWith(u"Empty");
    // Without a target the search for specks is left out and hasOnlySpecks stays false, so the
    // instance is not reported as sure.
    if (target == -1)
        SetStopped(); // the classifier does not know what an empty page is
    else
        hasOnlySpecks = findOnlySpecks();
}

// Whether there is nothing but specks. Components of words and rules do not stand among the others, so these are looked
// at too.
bool CEmptyPageModelGenerator::findOnlySpecks() const {
    const CDocumentModelContext& context = GetContext();
    if (context.GetAnalysedAreaRect().IsEmpty())
        return true;
    // On a digital page the sizes of objects are not consulted, so a page with content is never
    // declared sure here and the classifier's quality alone speaks.
    if (context.IsDigitalPage())
        return false;
    const IExtractedObjects& extractedObjects = *context.GetPageObjects()->GetExtractedObjects();
    // At 300 dpi two points are about 8 pixels.
    const int maxSize = ConvertPointsToPixels(MaxSpeckPoints, extractedObjects.GetResolution());
    const auto hasLarger = [&](const auto&... containers) {
        return (hasLargerObject(containers, context, maxSize) || ...);
    };
    // The containers are tried in this order and the search ends at the first one with a larger
    // object.
    return !hasLarger(extractedObjects.GetRasterComponents(), extractedObjects.GetExtraRasterComponents(),
        extractedObjects.GetWordFragments(), extractedObjects.GetVertWordFragments(),
        extractedObjects.GetHorzBlackSeparators(), extractedObjects.GetVertBlackSeparators(),
        extractedObjects.GetHorzDottedSeparators(), extractedObjects.GetVertDottedSeparators());
}

Kst::CPtr<CDocumentModelInstance> CEmptyPageModelGenerator::DoGenerateNextInstance() {
    // Set before anything can return, so that a rejected area ends the generator as well.
    SetStopped();
    const CDocumentModelContext& context = GetContext();
    const CQuality quality =
        context.GetAnalysedAreaRect().IsEmpty() ? CQuality::BestQuality : calculateEmptyPageQuality();
    if (quality < MinEmptyPageQuality)
        return nullptr;
    return new CEmptyPageDocumentModelInstance(context, quality);
}

CQuality CEmptyPageModelGenerator::calculateEmptyPageQuality() const {
    const CDocumentModelContext& context = GetContext();
    // Must stand before the calculator, whose constructor already reads the words, and must live
    // until the features are calculated.
    const CMixinOptionGuard guard(context.GetPageObjects()->GetExtractedObjects(),
        context.IsAccurateModeForLanguage() && IsBusinessDocument(context.GetPageObjects()));
    const CEmptyPageModelFeaturesCalculator calculator(context);
    return classifier->GetTargetQuality(calculator.CalculateFeatures(classifier->GetDescription().FeaturesSet), target);
}

}
