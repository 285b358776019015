/*
 * Rates a region with a named classifier, fed with features of the part of the region that lies on
 * the image. With the free space test on, the result is joined with a rating of the margin around
 * the region. That margin is measured on an image of everything but good text, which is made at
 * the first need and kept for later regions. The test must therefore be set up before the first
 * rating: a later change of the flag for vertical words no longer reaches the kept image.
 */
#include "Finders/Pictures/PictureClassifier.h"

#include <Classification.h>
#include <ExtractedObjects.h>
#include <ImageWrapper.h>
#include <LanguageKind.h>
#include <LineFragment.h>
#include <ObjectFactory.h>
#include <ObjectsExtraction.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <Region.h>
#include <RleImages.h>
#include <SeparatorVariant.h>
#include <WhiteMargins.h>

namespace Folian {

namespace {

constexpr CQuality MinTextQuality = 512;
// Used when the lines give no height of their own.
constexpr int UsualTextHeight = 10; // points

template <class TObject> void addObjects(const CRectangularObjectsContainer<TObject>& container, CAreas& areas) {
    for (const TObject* object : container)
        areas.Add(object);
}

// Hands the words to a fresh session together with the separators that may part them. Vertical
// words join only on request; without them, what they consist of is not taken for text here.
Kst::CPtr<CLineFragments> buildLines(
    IExtractedObjects& objects, Scrivo::IPageInfo& pageInfo, IObjectsExtraction& extraction, bool hasVertText) {
    const TLanguageKind languageKind = pageInfo.GetLanguageKind();
    CWords words;
    for (CWordFragment* word : objects.GetWordFragments())
        words.Add(word);
    if (hasVertText) {
        for (CWordFragment* word : objects.GetVertWordFragments())
            words.Add(word);
    }
    CAreas separators;
    addObjects(objects.GetHorzBlackSeparators(), separators);
    addObjects(objects.GetVertBlackSeparators(), separators);
    addObjects(objects.GetHorzDottedSeparators(), separators);
    addObjects(objects.GetVertDottedSeparators(), separators);
    addObjects(objects.GetHorzGradientSeparators(), separators);
    addObjects(objects.GetVertGradientSeparators(), separators);
    // White separators are taken in the vertical direction only, unlike the black, dotted and
    // gradient ones above.
    addObjects(objects.GetVertWhiteSeparators(), separators);
    // Stays null for languages that are not CJK, so no options are passed for them.
    Kst::CPtr<IObjectsExtractionOptions> options;
    if (IsCjkLanguageKind(languageKind)) {
        options = extraction.CreateOptions();
        options->SetFlagA(true);
        options->SetFlagB(false);
    }
    return extraction.CreateSession(&pageInfo)->BuildLines(
        words, separators, &objects, extraction.CreateParameters(languageKind).Ptr(), options.Ptr());
}

void addComponents(const CLineFragment& line, Kst::CArray<const CRasterComponent*>& components) {
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        // A word without raster information has no components to give.
        if (word->GetRasterInfo() == nullptr)
            continue;
        for (const Kst::CPtr<CRasterComponent>& component : word->GetRasterInfo()->GetComponents())
            components.Add(component.Ptr());
    }
}

}

// What stands on the page beside text.
struct CPictureClassifier::CSurroundings {
    // In pixels, and not -1: an unmeasured height is replaced before it gets here.
    int TextHeight;
    Kst::CPtr<Image::IImage> Image;
    Kst::CPtr<Image::IImage> TransposedImage;
};

CPictureClassifier::CPictureClassifier(Scrivo::IPageObjects* pageObjects) : pageObjects(*pageObjects) {
}

// Defaulted here and not in the header, because the owner of the surroundings needs their complete
// type to delete them.
CPictureClassifier::~CPictureClassifier() = default;

CQuality CPictureClassifier::GetPictureQuality(const Image::IRegion& region, const Kst::CUnicodeString& name) {
    Kst::Check(!region.IsEmpty());
    // The conversion changes the region in place, so it works on a copy and the caller's region
    // stays in page coordinates.
    const Kst::CPtr<Image::IRegion> imageRegion = region.Copy();
    pageObjects.ConvertRegionToImagePrepare(*imageRegion);
    pageObjects.ConvertRegionToImage(*imageRegion);
    // Clipping comes after the conversion, since the rectangle of the image is in image
    // coordinates. A region that was not empty can become so here, which the second check catches.
    imageRegion->IntersectRect(pageObjects.GetImageRect());
    Kst::Check(!imageRegion->IsEmpty());

    const Kst::CPtr<IClassifier> classifier = CClassifiersManager::GetObject().GetClassifier(u"Pictures", name);
    Kst::Check(classifier != nullptr);
    const int target = classifier->GetTargetIndexAssociatedWith(u"2");
    // -1 means that the classifier has no such target, and it would be no valid index below.
    Kst::Check(target != -1);
    const CQuality quality = classifier->GetTargetQuality(
        CFeaturesCalculator::Calculate(classifier->GetDescription().FeaturesSet, *imageRegion, pageObjects), target);
    // The margin is rated by the original region, because the image of the surroundings is made in
    // the rectangle of the page. The two are joined by "or", so a free margin can speak for a
    // picture that the classifier doubts.
    return hasFreeSpaceTest ? quality | rateFreeSpace(CSRect(region.GetBoundingRect())) : quality;
}

void CPictureClassifier::findSurroundings() {
    IExtractedObjects& objects = *pageObjects.GetExtractedObjects();
    Scrivo::IPageInfo& pageInfo = *pageObjects.GetPageInfo();
    const Kst::CPtr<IObjectsExtraction> extraction = Kst::CreateObject<IObjectsExtraction>(u"Folian.ObjectsExtraction");
    const Kst::CPtr<CLineFragments> lines = buildLines(objects, pageInfo, *extraction, hasVertText);
    const int textHeight =
        extraction->CreateSession(&pageInfo)->MeasureTextHeight(*lines, true, objects.GetResolution());

    Kst::CArray<const CRasterComponent*> components;
    for (const CRasterComponents* container : {&objects.GetRasterComponents(), &objects.GetExtraRasterComponents()}) {
        for (const CRasterComponent* component : *container)
            components.Add(component);
    }
    // Lines of at least half the best quality are left out, so they do not narrow the free space.
    // The rest may be parts of drawings and count as things in the way.
    for (const CLineFragment* line : *lines) {
        if (line->GetTextQuality() < MinTextQuality)
            addComponents(*line, components);
    }
    // The components are bare pointers, partly into words of the lines, so the lines must live
    // until the image is made.
    const Kst::CPtr<Image::IImage> image = objects.GetImage()->CreateImage(objects.GetPageRect(), components);
    surroundings = Kst::CPtrOwner<CSurroundings>(new CSurroundings{
        textHeight == -1 ? ConvertPointsToPixels(UsualTextHeight, objects.GetResolution()) : textHeight, image,
        TransposeBWImage(*image)});
}

CQuality CPictureClassifier::rateFreeSpace(const CSRect& rect) {
    if (surroundings == nullptr)
        findSurroundings();
    const int height = surroundings->TextHeight;
    // With a text height of 30 pixels the margin is measured up to 60. The quality rises between
    // 30 and 60, so a margin of one text height gains nothing and one of two gains all.
    const int margin = MeasureRectIsolation(
        rect, height * height, *surroundings->Image, *surroundings->TransposedImage, 2 * height, true);
    return RisingQuality(margin, {height, 2 * height});
}

}
