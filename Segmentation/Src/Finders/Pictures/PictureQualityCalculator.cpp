/*
 * Computes factors that speak against a picture, from the quality, area, number and size of words,
 * and rates paragraphs as text from their lines. The constructor settles the page kind and how
 * strictly words are judged, which depends on the language. The measures are const and share only
 * these fixed values, so they can be called in any order. Where no text height was given, it is
 * estimated from reliable words, with larger words weighing more. Factors are multiplied, so one
 * bad factor is enough to pull the result down.
 */
#include "Finders/Pictures/PictureQualityCalculator.h"

#include "Finders/Pictures/Extraction/PictureMeasures.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>
#include <XTools.h>

namespace Folian {

namespace {

constexpr int MaxTextPoints = 32;
constexpr int MaxMarkQuality = 511; // the second quality of what is surely no mark
const CQuality MinDigitalTextQuality = 512;
const CQuality MinSourceTextQuality = 716;

// Of the edges of a word against those of the kernel, in kernel heights.
const CFuzzyIntervalBase<Kst::rational> UpperEdge({-3, 2}, {-1, 2}, {1, 6}, {1, 3});
// Coordinates grow downwards. For a kernel 30 pixels high, a word may end from 5 above to 15 below
// the base without loss, which leaves room for descenders, and the quality runs out at 10 above
// and 45 below. The upper edge has its wide side upwards instead, for ascenders and capitals.
const CFuzzyIntervalBase<Kst::rational> BaseEdge({-1, 3}, {-1, 6}, {1, 2}, {3, 2});

}

// The minimum word quality is derived from the strictness, and that from the page objects, so the
// fields must keep their order in the class.
CPictureQualityCalculator::CPictureQualityCalculator(
    const Scrivo::IPageObjects& pageObjects, const Image::IRegion& area, int textHeight)
    : pageObjects(pageObjects),
      area(area),
      textHeight(textHeight),
      isDigitalPage(IsDigitalPage(*pageObjects.GetPageInfo())),
      isStrict(!HasIntricateLetters(pageObjects.GetPageInfo()->GetLanguageKind())),
      minWordQuality(isStrict ? 770 : 512) {
}

CPictureQualityCalculator::~CPictureQualityCalculator() = default;

// A word must be both well read and unlikely to be a mark. Other words would distort the text
// height and the rating of overlaps.
bool CPictureQualityCalculator::isReliable(const CWordFragment& word) const {
    return word.GetQuality() >= minWordQuality && word.GetSecondQuality() <= MaxMarkQuality;
}

// Divides the sum of area times height by the area, rounding to the nearest. Words of 100 x 20 and
// 300 x 30 pixels give 310000 / 11000, so 28. The limit keeps headlines or misread drawings from
// raising the height without bound; at 300 dots per inch it is 133 pixels.
int CPictureQualityCalculator::limitTextHeight(long long weightedHeights, long long totalArea) const {
    // Without any reliable text the height is unknown, and the division below would be by zero.
    if (totalArea <= 0)
        return -1;
    const int maxHeight = ConvertPointsToPixels(MaxTextPoints, pageObjects.GetExtractedObjects()->GetResolution());
    return static_cast<int>(std::min<long long>((2 * weightedHeights + totalArea) / (2 * totalArea), maxHeight));
}

int CPictureQualityCalculator::calculateTextHeight(const CWordPtrs& words) const {
    long long weightedHeights = 0;
    long long totalArea = 0;
    for (const CWordFragment* word : words) {
        if (!isReliable(*word))
            continue;
        weightedHeights += word->GetRect().Area() * word->GetRect().Height();
        totalArea += word->GetRect().Area();
    }
    return limitTextHeight(weightedHeights, totalArea);
}

// Multiplies two doubts: how well the words are read on average, weighted by area, and how much
// area the surely read ones take. Poorly read words thus leave a picture possible even when they
// fill the rectangle.
CQuality CPictureQualityCalculator::CalculateQuality(const CSRect& rect, const CWordPtrs& words) const {
    const int height = textHeight != -1 ? textHeight : calculateTextHeight(words);
    const CQuality minTextQuality = isStrict ? 1001 : 768;
    Kst::CArray<CQualityPerPiece> pieces;
    long long textArea = 0;
    for (const CWordFragment* word : words) {
        // A kernel height of -1 means there is none; such a word has to pass the stricter limit
        // even on a digital page.
        const bool isJudgedByKernel = isDigitalPage && word->GetKernelHeight() != -1;
        const bool isText = word->GetQuality() >= (isJudgedByKernel ? MinDigitalTextQuality : minTextQuality);
        const long long wordArea = word->GetRect().Area();
        // On a digital page a word accepted as text counts as perfectly read, so a middling
        // quality does not soften the verdict.
        pieces.Add({isText && isDigitalPage ? CQuality(CQuality::BestQuality) : word->GetQuality(), wordArea});
        if (isText)
            textArea += wordArea;
    }
    // An unknown height of -1 must become 0 first: squared as it is, it would pass for a height of
    // one pixel.
    const long long fullHeight = std::max(height, 0);
    // In a large rectangle the limit depends on the text height and not on the rectangle. For a
    // height of 30 it is 921600 pixels, so the quality falls while the text area goes from 230400
    // to 460800. A small rectangle is measured against its own area.
    const long long maxArea = std::min<long long>(rect.Area(), 1024 * fullHeight * fullHeight);
    return FallingQuality(CQuality::CombineQualities(pieces).GetValue(), {512, 682}) *
        RateFall(textArea, maxArea / 4, maxArea / 2);
}

CQuality CPictureQualityCalculator::CalculateSizeQuality(const CSRect& rect) const {
    if (textHeight == -1)
        return CQuality::BestQuality;
    // For a text height of 30, sides are rated from 30 to 60 pixels in CJK languages and from 45
    // to 90 in others. Both sides are multiplied, so a long but thin strip is still rated low.
    const CQualityRange<long long> range = IsCjkLanguageKind(pageObjects.GetPageInfo()->GetLanguageKind())
        ? CQualityRange<long long>{textHeight, 2 * textHeight}
        : CQualityRange<long long>{3 * textHeight / 2, 3 * textHeight};
    return RisingQuality(rect.Width(), range) * RisingQuality(rect.Height(), range);
}

CQuality CPictureQualityCalculator::CalculateConfidentWordsQuality(const CWordPtrs& words, bool isConfirmed) const {
    const CQuality minQuality = isStrict ? 978 : 921;
    const auto count =
        std::ranges::count_if(words, [&](const CWordFragment* word) { return word->GetQuality() >= minQuality; });
    // The first index is the strictness, the second the confirmation. A strict page without
    // confirmation falls from 1 confident word to 40, a lenient one from 10 to 24; with
    // confirmation the ranges are 4 to 29 and 16 to 32.
    const CQualityRange<long long> ranges[2][2] = {{{10, 24}, {16, 32}}, {{1, 40}, {4, 29}}};
    return FallingQuality(static_cast<int>(count), ranges[isStrict][isConfirmed]);
}

// Unites the pictures of the source document in the rectangle, and its texts, as far as these are pictures too.
Kst::CPtr<Image::IRegion> CPictureQualityCalculator::createSourceRegion(const CSRect& rect) const {
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    Kst::CArray<CSRect> rects;
    auto imageAreas = extractedObjects.GetImageAreas().FindInRect(rect);
    for (const CRectangularObject* imageArea : imageAreas)
        rects.Add(IntersectRects(imageArea->GetRect(), rect));
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    for (const CWordFragment* word : words) {
        if (HasTextRun(*word))
            rects.Add(IntersectRects(word->GetRect(), rect));
    }
    return CreateRegionFromRects(rects);
}

CQuality CPictureQualityCalculator::CalculateTextLayerQuality(const CSRect& rect) const {
    const IExtractedObjects& extractedObjects = *pageObjects.GetExtractedObjects();
    if (extractedObjects.GetTextLayerWords().IsEmpty())
        return CQuality::BestQuality;
    const Kst::CPtr<Image::IRegion> region = createSourceRegion(rect);
    const CSRect regionRect(region->GetBoundingRect());
    if (region->IsEmpty() || (region->IsRectangular() && regionRect == rect))
        return CQuality::BestQuality;

    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    const bool isAnyBeside = std::ranges::any_of(words, [&](const CWordFragment* word) {
        return word->GetQuality() >= MinSourceTextQuality && HasTextRun(*word) &&
            !DoesObjectIntersectRegion(*word, *region) &&
            IntersectRects(word->GetRect(), rect).Area() >= word->GetRect().Area() / 2;
    });
    return isAnyBeside ? CQuality::WorstQuality : CQuality::BestQuality;
}

CQuality CPictureQualityCalculator::CalculateParagraphQuality(const CParagraphDocumentModelObject& paragraph) const {
    Kst::CArray<CQualityPerPiece> pieces;
    // Lines are weighted by area, so a short last line has little say.
    for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph.GetLines())
        pieces.Add({calculateLineObjectQuality(*line), line->GetRect().Area()});
    return CQuality::CombineQualities(pieces);
}

CQuality CPictureQualityCalculator::calculateLineObjectQuality(const CLineDocumentModelObject& line) const {
    const int kernelHeight = line.GetKernelHeight();
    CWordPtrs words;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        words.Add(word.Ptr());
    Kst::CArray<CQualityPerPiece> pieces;
    for (const CWordFragment* word : words) {
        // Badly read words have no trustworthy edges and are left out of the fit. They still count
        // through the quality of the line itself.
        if (word->GetQuality() < minWordQuality)
            continue;
        // The tolerance for overlaps is a sixth of the kernel height, 5 pixels for 30. Only
        // reliable neighbours are counted, so marks and noise over a word do not harm it.
        const CQuality overlapQuality = RateWordOverlaps(
            *word, words, kernelHeight / 6, [this](const CWordFragment& other) { return isReliable(other); });
        pieces.Add({line.CalculateRectFitQuality(*word, UpperEdge, BaseEdge) * overlapQuality, word->GetRect().Area()});
    }
    // The quality of the line and the fit of its words weigh the same. Gaps lower the result from
    // 16 kernel heights on, as words that far apart hardly make one line.
    return CQuality::CombineQualities(line.GetQuality(), 1, CQuality::CombineQualities(pieces), 1) *
        FallingQuality(line.GetTypicalGap(), {16 * kernelHeight, 64 * kernelHeight});
}

}
