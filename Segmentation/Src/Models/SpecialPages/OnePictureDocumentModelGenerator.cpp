/*
 * Tries to explain the whole analysed area as a single picture and makes at most one instance.
 * Preparation stops the generator where pictures are prohibited or where long white gaps between
 * neighbouring blocks suggest columns of text. Generation collects the words that lie wholly in
 * the area, rates the area as a picture and extracts the picture. Unless the page is digital,
 * classifiers and statistics of components are then added to the picture. The quality of the
 * instance joins that of the picture with a rating of the text that the picture would lose.
 */
#include "Models/SpecialPages/OnePictureDocumentModelGenerator.h"
#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/PageCuts/RxycBlock.h"
#include "Finders/PageCuts/RxycCoverage.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Finders/Pictures/PictureClassifier.h"
#include "Finders/Pictures/PictureQualityCalculator.h"
#include "Finders/Pictures/PicturesExtractor.h"
#include "FoundLayout/FoundLayout.h"
#include "FoundLayout/FoundLayoutCreator.h"
#include "Models/Framework/ModelGeneratorMaker.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Tables/SplitPoint.h"
#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

const CModelGeneratorMaker maker(
    DM_OnePictureModel, [](const CModelGeneratorParams& params) -> CDocumentModelGenerator* {
        return new COnePictureDocumentModelGenerator(params.IsOnlyModel);
    });

const CQuality MinCutQuality = 768; // of the blocks of text
const CQuality MinGapQuality = 921;
const CQuality MinAreaQuality = 256;
const CQuality MinPictureQuality = 128;
const CQuality LeastPictureShare = 128;
constexpr int MaxGapsLength = 4; // heights of the area
constexpr int TextPoints = 6;
constexpr int SmallPicturePoints = 20; // which need show nothing

// What a gap parts: the rows of the blocks on both sides.
struct CGap {
    // Serves as the key of the gap: blocks with a common boundary are brought together by
    // comparing this pointer, not the rectangles.
    const CSplitPoint* SplitPoint;
    // Index 0 is for blocks that have the gap on their left, index 1 for those that have it on
    // their right.
    Kst::CArray<CShortInterval> Rows[2];
};

void addRows(const CRxycBlock& block, const CSplitPoint* splitPoint, int side, Kst::CArray<CGap>& gaps) {
    // A boundary may be missing, and one that has other kinds of parts besides a white gap does
    // not count either.
    if (splitPoint == nullptr || splitPoint->GetPartKinds() != SPK_WhiteGap || splitPoint->GetQuality() < MinGapQuality)
        return;
    auto* gap = std::ranges::find_if(gaps, [splitPoint](const CGap& other) { return other.SplitPoint == splitPoint; });
    if (gap == gaps.end()) {
        gaps.Add({splitPoint, {}});
        gap = &gaps.Last();
    }
    // The gap can be longer or shorter than the block, so only the rows that both have are kept;
    // without common rows nothing is added.
    const CShortInterval rows(std::max(splitPoint->GetRect().Top, block.GetRect().Top),
        std::min(splitPoint->GetRect().Bottom, block.GetRect().Bottom));
    if (rows.Begin < rows.End)
        gap->Rows[side].Add(rows);
}

// Overwrites both results. A component must lie wholly in the rectangle of the part but need only
// touch its region, and then counts in full.
void addComponents(const CRasterComponents& container, const CPicturePart& part, int& mass, int& extent) {
    mass = 0;
    extent = 0;
    auto components = container.FindInRect(part.Rect);
    for (const CRasterComponent* component : components) {
        if (!part.Rect.IncludesRect(component->GetRect()) || !part.Region->IntersectsRect(component->GetRect()))
            continue;
        mass += component->BlackPixels;
        extent += component->RowRuns + component->ColumnRuns;
    }
}

}

COnePictureDocumentModelInstance::COnePictureDocumentModelInstance(
    const CDocumentModelContext& context, CPictureDocumentModelObject* picture, CQuality quality)
    : CDocumentModelInstance(context, quality), picture(picture) {
    Kst::Check(picture != nullptr);
}

COnePictureDocumentModelInstance::~COnePictureDocumentModelInstance() = default;

void COnePictureDocumentModelInstance::GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const {
    objects.Add(picture.Ptr());
}

Kst::CPtr<CFoundLayout> COnePictureDocumentModelInstance::CreateFoundLayout() const {
    CFoundLayoutCreator creator(GetPageObjects()->GetExtractedObjects());
    creator.AddDocumentModelObject(picture.Ptr(), GetAnalysedArea());
    return creator.GetLayout();
}

Kst::CPtr<const Image::IRegion> COnePictureDocumentModelInstance::CreateRegion() const {
    return Folian::CreateRegion(picture->GetRect());
}

COnePictureDocumentModelGenerator::COnePictureDocumentModelGenerator(bool isOnlyModel) : isOnlyModel(isOnlyModel) {
}

void COnePictureDocumentModelGenerator::DoPrepare() {
    const CDocumentModelContext& context = GetContext();
    // The gaps are measured only if pictures are allowed, which spares building the coverage. In
    // an area 1000 pixels high the generator stops when the gaps add up to more than 4000 pixels.
    if (context.HasAnalysisFlag(AF_ProhibitPictures) ||
        calculateGapsLength() > MaxGapsLength * context.GetAnalysedAreaRect().Height())
        SetStopped();
}

// The length of the sure gaps between blocks that stand side by side.
int COnePictureDocumentModelGenerator::calculateGapsLength() const {
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtrOwner<CRxycCoverage> coverage =
        context.GetRxycPage()->CreateCoverage(*context.GetAnalysedArea(), MinCutQuality, nullptr);
    Kst::CArray<CGap> gaps;
    for (const CRxycBlock* block : coverage->GetBlocks()) {
        // Each block is entered at both of its gaps, so a gap between two neighbours receives rows
        // from either side.
        addRows(*block, block->GetBoundary(RBS_Left), 0, gaps);
        addRows(*block, block->GetBoundary(RBS_Right), 1, gaps);
    }
    int length = 0;
    for (CGap& gap : gaps) {
        // Blocks on the same side can share rows; without merging, these would be counted twice.
        MergeIntervals(gap.Rows[0], 0);
        MergeIntervals(gap.Rows[1], 0);
        // Only rows with blocks on both sides count. Rows 0-300 and 500-900 on one side and
        // 200-600 on the other have 100 + 100 = 200 in common.
        for (const CShortInterval& a : gap.Rows[0]) {
            for (const CShortInterval& b : gap.Rows[1])
                length += GetCommonLength(a, b);
        }
    }
    return length;
}

void COnePictureDocumentModelGenerator::collectWords(Kst::CArray<const CWordFragment*>& words) const {
    const CSRect& areaRect = GetContext().GetAnalysedAreaRect();
    GetContext().GetPageObjects()->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(
        areaRect, words);
    // The search also returns words that cross the edge of the area; these are dropped, as are
    // words in the rectangle but outside the region.
    RemoveIf(words, [&](const CWordFragment* word) {
        return !areaRect.IncludesRect(word->GetRect()) || !IsObjectInsideRegion(*word, *GetContext().GetAnalysedArea());
    });
}

Kst::CPtr<CPictureDocumentModelObject> COnePictureDocumentModelGenerator::findPicture() const {
    const CDocumentModelContext& context = GetContext();
    Kst::CArray<const CWordFragment*> words;
    collectWords(words);
    // An area without words gives no picture, and the calculator is not even made for it.
    if (words.IsEmpty() ||
        CPictureQualityCalculator(*context.GetPageObjects(), *context.GetAnalysedArea(), -1)
                .CalculateQuality(context.GetAnalysedAreaRect(), words) < MinAreaQuality)
        return nullptr;
    // Six points are 25 pixels at 300 dpi.
    const int textHeight =
        ConvertPointsToPixels(TextPoints, context.GetPageObjects()->GetExtractedObjects()->GetResolution());
    CPicturesExtractor extractor(context.GetAnalysedArea(), context.GetPageObjects(), {}, {}, words, textHeight);
    extractor.SetUseSideSeparators(true);
    extractor.SetFetchText(!context.HasAnalysisFlag(AF_ProhibitHiddenText));
    // This is the only place where isOnlyModel has an effect.
    const Kst::CPtr<CPictureDocumentModelObject> picture = extractor.ExtractOnePicture(isOnlyModel);
    return picture != nullptr && picture->GetQuality() >= MinPictureQuality ? picture : nullptr;
}

Kst::CPtr<CDocumentModelInstance> COnePictureDocumentModelGenerator::DoGenerateNextInstance() {
    // Set first, so that the generator ends even when no picture is found.
    SetStopped();
    const CDocumentModelContext& context = GetContext();
    const Kst::CPtr<CPictureDocumentModelObject> picture = findPicture();
    if (picture == nullptr)
        return nullptr;
    // Has to come before the rectangle of the picture is used below, because rate ends by updating
    // it.
    if (!context.IsDigitalPage())
        rate(*picture);
    const CTextColumnQualityCalculator calculator(context.GetPageObjects(), context.HasAnalysisFlag(AF_RotatedImage));
    // The text lost outside the picture lowers the quality as a factor. Joining the picture's own
    // quality with LeastPictureShare keeps the other factor from vanishing for a weak picture.
    const CQuality quality =
        calculator.CalculateLostTextQuality(*context.GetAnalysedArea(), *CreateRegion(picture->GetRect()), -1, true) *
        (LeastPictureShare | picture->GetQuality());
    return new COnePictureDocumentModelInstance(context, picture.Ptr(), quality);
}

// Rates the picture. A small one, or one that the source document has, need not show anything.
void COnePictureDocumentModelGenerator::rate(CPictureDocumentModelObject& picture) const {
    Scrivo::IPageObjects* const page = GetContext().GetPageObjects();
    const IExtractedObjects& objects = *page->GetExtractedObjects();
    const CPicturePart& part = picture.GetPictureRect();
    CPictureClassifier classifier(page);
    const int smallSize = ConvertPointsToPixels(SmallPicturePoints, objects.GetResolution());
    const CQuality sourceQuality = isDocumentImage(picture) ? CQuality::BestQuality : CQuality::WorstQuality;
    // At 300 dpi 20 points are about 83 pixels: up to that length the size alone is enough, it
    // counts for less as the longer side grows, and from about 333 pixels it no longer helps.
    const CQuality sizeQuality =
        FallingQuality(std::max(part.Rect.Width(), part.Rect.Height()), {smallSize, 4 * smallSize});
    // The three qualities are alternatives: a picture from the source, one that the classifier
    // finds descriptive or a small one can each raise the result without the others.
    const CQuality descriptiveQuality =
        sourceQuality | classifier.GetPictureQuality(*part.Region, u"Pictures.PictureDescriptive") | sizeQuality;
    picture.SetClassifierQualities(
        descriptiveQuality, classifier.GetPictureQuality(*part.Region, u"Pictures.PictureVsText"));
    CPictureComponents components;
    // Ordinary components fill the small statistics and extra ones the large, both limited to the
    // same part of the picture.
    addComponents(objects.GetRasterComponents(), part, components.SmallMass, components.SmallExtent);
    addComponents(objects.GetExtraRasterComponents(), part, components.LargeMass, components.LargeExtent);
    picture.SetComponentStatistics(components);
    picture.UpdateRect();
}

bool COnePictureDocumentModelGenerator::isDocumentImage(const CPictureDocumentModelObject& picture) const {
    const Scrivo::IPageObjects& page = *GetContext().GetPageObjects();
    // Pictures already attached to the object settle the matter, whatever the kind of page.
    if (!picture.GetXPictures().IsEmpty())
        return true;
    // Otherwise the comparison of rectangles below is made only for a synthetic source image.
    if (!page.IsSourceImageSynthetic())
        return false;
    const IExtractedObjects& objects = *page.GetExtractedObjects();
    const int distance = ConvertPointsToPixels(1, objects.GetResolution());
    const CSRect& rect = picture.GetPictureRect().Rect;
    const auto isSame = [&](const CSRect& other) {
        // The largest difference of the four edges decides, so all of them must agree to within
        // less than a point, about 4 pixels at 300 dpi. Three pixels at each edge still pass,
        // while ten at a single edge do not.
        return std::max({std::abs(rect.Left - other.Left), std::abs(rect.Top - other.Top),
                   std::abs(rect.Right - other.Right), std::abs(rect.Bottom - other.Bottom)}) < distance;
    };
    auto imageAreas = objects.GetImageAreas().FindInRect(rect);
    auto words = objects.GetWordFragments().FindInRect(rect);
    // Either an image area or a word marked as a picture will do; ordinary words with the same
    // rectangle are ignored.
    return std::ranges::any_of(
               imageAreas, [&](const CRectangularObject* imageArea) { return isSame(imageArea->GetRect()); }) ||
        std::ranges::any_of(
            words, [&](const CWordFragment* word) { return word->IsXPicture() && isSame(word->GetRect()); });
}

}
