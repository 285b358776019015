/*
 * Turns the analysed area into numbers for a classifier. The constructor keeps up to 16 of the
 * best words that lie wholly in the area; the functions in the table then rate these words or go
 * back to the components, words and boxes of separators of the page. Objects that cross the edge
 * of the area count only with the part inside, and the sums become shares of the area or scores
 * with an upper limit. Quality by reading and size is stored with each word, while quality by
 * edges is calculated whenever a feature needs it.
 */
#include "Models/SpecialPages/EmptyPageFeaturesCalculator.h"
#include "Finders/PageCuts/RxycPage.h"
#include "Models/Framework/DocumentModelContext.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FeaturesTable.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RegionTools.h>
#include <RleImages.h>
#include <RleImageTools.h>

namespace Folian {

namespace {

using CCalculator = CEmptyPageModelFeaturesCalculator;
using CPromisingWord = CCalculator::CPromisingWord;

// The longer side of a word is rated between these two sizes, at 300 dpi from about 8 to about 21
// pixels.
constexpr int SmallWordPoints = 2;
constexpr int LargeWordPoints = 5;
constexpr CQualityRange<long long> ReadingRange = {48, 1015};
// Narrower than the usual range at both ends: a reading quality of 80 already earns something
// there but nothing here, while 700 is enough for the best only here.
constexpr CQualityRange<long long> IntricateReadingRange = {102, 614};
constexpr int MaxMeanRun = 20; // pixels: thicker strokes show no edges inside

// Pixels of a large word in the area, measured as if they were points.
constexpr int SmallWordArea = 100;
constexpr int LargeWordArea = 5000;

constexpr double MaxLargeWordsScore = 50;
constexpr double MaxLargeWordsBlackScore = 40;
constexpr double MaxXTextScore = 10;

// Finds objects by the bounding rectangle of the area only, so callers must cut them to the area
// themselves.
template <class T>
Kst::CArray<T*> getObjectsInArea(
    const CDocumentModelContext& context, const CRectangularObjectsContainer<T>& container) {
    Kst::CArray<T*> objects;
    container.GetObjectsIntersectingRect(context.GetAnalysedAreaRect(), objects);
    return objects;
}

const IExtractedObjects& getExtractedObjects(const CCalculator& calculator) {
    return *calculator.GetContext().GetPageObjects()->GetExtractedObjects();
}

// The black pixels that lie in the area when they are spread evenly over the object.
std::int64_t getShareOfBlack(int blackPixels, std::int64_t areaInside, const CSRect& rect) {
    // An empty rectangle would make the division below fail.
    if (rect.IsEmpty())
        return 0;
    // An object of 100 x 50 pixels with 1000 black ones and 2000 pixels inside the area counts as
    // 1000 * 2000 / 5000 = 400. The product is 64 bits wide because areaInside is, and the minimum
    // keeps the share from exceeding the black pixels there are.
    return std::min<std::int64_t>(blackPixels, blackPixels * areaInside / rect.Area());
}

std::int64_t sumBlackInArea(const CCalculator& calculator, const CRasterComponents& components) {
    const Image::IRegion& area = *calculator.GetContext().GetAnalysedArea();
    std::int64_t sum = 0;
    for (const CRasterComponent* component : getObjectsInArea(calculator.GetContext(), components)) {
        const CSRect& rect = component->GetRect();
        sum += getShareOfBlack(component->BlackPixels, area.GetPixelCountInRect(rect), rect);
    }
    return sum;
}

// The result is not held between 0 and 1: rectangles that overlap are counted more than once, and
// one caller passes a difference that can be negative.
double getShareOfArea(const CCalculator& calculator, std::int64_t pixels) {
    const std::int64_t area = calculator.GetContext().GetAnalysedArea()->GetArea();
    return area == 0 ? 0 : static_cast<double>(pixels) / static_cast<double>(area);
}

double calculateGradientAreaMinusBlack(const CCalculator& calculator) {
    const IExtractedObjects& extractedObjects = getExtractedObjects(calculator);
    std::int64_t area = 0;
    // Here the whole rectangles of the extra components count, while only the black pixels of the
    // ordinary ones are taken off. With 3000 pixels of rectangles, 500 black pixels and an area of
    // 100000 the feature is 0.025; it falls below 0 where the black prevails.
    for (const CRasterComponent* component :
        getObjectsInArea(calculator.GetContext(), extractedObjects.GetExtraRasterComponents()))
        area += calculator.GetContext().GetAnalysedArea()->GetPixelCountInRect(component->GetRect());
    return getShareOfArea(calculator, area - sumBlackInArea(calculator, extractedObjects.GetRasterComponents()));
}

double calculateGradientBlack(const CCalculator& calculator) {
    return getShareOfArea(
        calculator, sumBlackInArea(calculator, getExtractedObjects(calculator).GetExtraRasterComponents()));
}

// This function and the next two share one signature so that calculateMeanQuality can take any of
// them as a template argument, even though the calculator is not needed here.
CQuality getPreQuality(const CCalculator&, const CPromisingWord& word) {
    return word.PreQuality;
}
CQuality getGradientQuality(const CCalculator& calculator, const CPromisingWord& word) {
    return calculator.CalculateGradientQuality(word);
}
CQuality getTotalQuality(const CCalculator& calculator, const CPromisingWord& word) {
    return word.PreQuality * calculator.CalculateGradientQuality(word);
}

// Relies on the words being sorted with the best first; the same holds for the minimum below.
double calculateMaxPreQuality(const CCalculator& calculator) {
    const CCalculator::CPromisingWords& words = calculator.GetMostPromisingWords();
    return words.IsEmpty() ? 0 : words.First().PreQuality.ToDouble();
}

double calculateMinPreQuality(const CCalculator& calculator) {
    const CCalculator::CPromisingWords& words = calculator.GetMostPromisingWords();
    // The last word counts only when all 16 places are taken. With 15 good words the feature is
    // still 0, so it tells whether the area holds many good words.
    return words.Size() < CCalculator::MostPromisingMaxWordsCount ? 0 : words.Last().PreQuality.ToDouble();
}

double calculateMaxGradientQuality(const CCalculator& calculator) {
    CQuality best = CQuality::WorstQuality;
    // The words are sorted by reading and size, not by their edges, so each has to be looked at.
    // Without words the worst quality remains.
    for (const CPromisingWord& word : calculator.GetMostPromisingWords())
        best = std::max(best, calculator.CalculateGradientQuality(word));
    return best.ToDouble();
}

// Calculates the mean quality of so many words, which weigh by their longer sides. Missing ones count as bad words of a
// fair size.
template <CQuality (*GetQuality)(const CCalculator&, const CPromisingWord&), int Count>
double calculateMeanQuality(const CCalculator& calculator) {
    const CCalculator::CPromisingWords& words = calculator.GetMostPromisingWords();
    if (words.IsEmpty())
        return 0;
    Kst::CArray<CQualityPerPiece> pieces;
    // Takes the first words of the list whatever GetQuality rates. The mean of four gradient
    // qualities is therefore that of the four words best by reading and size, not of the four with
    // the best edges.
    for (int i = 0; i < Count; i++) {
        if (i < words.Size()) {
            const CSRect& rect = words[i].Word->GetRect();
            pieces.Add({GetQuality(calculator, words[i]), std::max(rect.Width(), rect.Height())});
        } else {
            // With two words 60 and 40 pixels long, a Count of 4 and a large word size of 21, the
            // weights are 60, 40, 21 and 21, the last two with the worst quality. One good word
            // thus cannot pass for a page of text.
            pieces.Add({CQuality::WorstQuality, calculator.GetLargeWordSize()});
        }
    }
    return CQuality::CombineQualities(pieces).ToDouble();
}

// Adds up a quality for each horizontal word that touches the rectangle of the area. The caller's
// getPixels decides what is measured: the pixels of the word inside the area or its black ones
// there.
template <class TGetPixels>
double sumLargeWords(const CCalculator& calculator, double maxScore, const TGetPixels& getPixels) {
    const IExtractedObjects& extractedObjects = getExtractedObjects(calculator);
    const int resolution = extractedObjects.GetResolution();
    // At 300 dpi the bounds are about 417 and 20833 pixels.
    const CQualityRange<long long> range = {
        ConvertPointsToPixels(SmallWordArea, resolution), ConvertPointsToPixels(LargeWordArea, resolution)};
    double score = 0;
    for (const CWordFragment* word : getObjectsInArea(calculator.GetContext(), extractedObjects.GetWordFragments())) {
        const std::int64_t areaInside = GetObjectAreaInRegion(*word, *calculator.GetContext().GetAnalysedArea());
        // Cut at the upper bound, beyond which the quality rises no further, so that the cast to
        // int below cannot overflow.
        const std::int64_t pixels = std::min<std::int64_t>(getPixels(*word, areaInside), range.Second);
        score += RisingQuality(static_cast<int>(pixels), range).ToDouble();
        // Scores only grow, so the remaining words could not change the result.
        if (score > maxScore)
            return maxScore;
    }
    return score;
}

double calculateLargeWordsScore(const CCalculator& calculator) {
    return sumLargeWords(
        calculator, MaxLargeWordsScore, [](const CWordFragment&, std::int64_t areaInside) { return areaInside; });
}

double calculateLargeWordsBlackScore(const CCalculator& calculator) {
    return sumLargeWords(
        calculator, MaxLargeWordsBlackScore, [](const CWordFragment& word, std::int64_t areaInside) -> std::int64_t {
            // A word without raster information has no known black pixels and adds nothing.
            const CRasterObjectInfo* const info = word.GetRasterInfo();
            return info == nullptr ? 0 : getShareOfBlack(info->BlackPixels, areaInside, word.GetRect());
        });
}

// Each word adds the share of its rectangle that lies in the area, so two words that are half
// inside give 1. A single word wholly inside gives the highest score at once, as does a sum above
// it.
double calculateXTextScore(const CCalculator& calculator) {
    const CDocumentModelContext& context = calculator.GetContext();
    const IExtractedObjects& extractedObjects = getExtractedObjects(calculator);
    Kst::CArray<CWordFragment*> words = getObjectsInArea(context, extractedObjects.GetXWords());
    if (context.IsCjkLanguagePage())
        words.Append(getObjectsInArea(context, extractedObjects.GetVertXWords()));
    double score = 0;
    for (const CWordFragment* word : words) {
        const long long area = word->GetRect().Area();
        // Words without an area would divide by zero.
        if (area == 0)
            continue;
        const std::int64_t areaInside = GetObjectAreaInRegion(*word, *context.GetAnalysedArea());
        score += static_cast<double>(areaInside) / static_cast<double>(area);
        if (areaInside == area || score > MaxXTextScore)
            return MaxXTextScore;
    }
    return score;
}

double calculateSeparatorsBoxesShare(const CCalculator& calculator) {
    const CDocumentModelContext& context = calculator.GetContext();
    // Without this page there are no boxes to measure, and the feature is 0.
    if (context.GetRxycPage() == nullptr)
        return 0;
    Kst::CArray<CSeparatorsBox> boxes;
    context.GetRxycPage()->GetSeparatorsBoxes(*context.GetAnalysedArea(), SBK_Loose, false, boxes);
    std::int64_t area = 0;
    for (const CSeparatorsBox& box : boxes)
        area += context.GetAnalysedArea()->GetPixelCountInRect(box.Rect);
    // Boxes that overlap are counted more than once, so the sum can exceed the area.
    return std::min(1.0, getShareOfArea(calculator, area));
}

// The means come in two widths, over 4 places and over all 16. Four good words fill the first but
// leave 12 bad places in the second, which tells a few words from many. The functions keep no
// state and take everything from the calculator.
const CFeaturesTable<double, CCalculator> features(u"EmptyPageFeatures",
    {{u"GradientObjectsAreaMinusBinarObjectsTotalBlackCount", calculateGradientAreaMinusBlack},
        {u"GradientObjectsTotalBlackCount", calculateGradientBlack}, {u"ScoreByMaxPreQuality", calculateMaxPreQuality},
        {u"ScoreByMaxTextGradientQuality", calculateMaxGradientQuality},
        {u"ScoreByMean4PreQuality", calculateMeanQuality<getPreQuality, 4>},
        {u"ScoreByMean4TextGradientQuality", calculateMeanQuality<getGradientQuality, 4>},
        {u"ScoreByMean4TotalQuality", calculateMeanQuality<getTotalQuality, 4>},
        {u"ScoreByMeanPreQuality", calculateMeanQuality<getPreQuality, CCalculator::MostPromisingMaxWordsCount>},
        {u"ScoreByMeanTextGradientQuality",
            calculateMeanQuality<getGradientQuality, CCalculator::MostPromisingMaxWordsCount>},
        {u"ScoreByMeanTotalQuality", calculateMeanQuality<getTotalQuality, CCalculator::MostPromisingMaxWordsCount>},
        {u"ScoreByMinPreQuality", calculateMinPreQuality}, {u"ScoreForLargeWords", calculateLargeWordsScore},
        {u"ScoreForLargeWordsBlackArea", calculateLargeWordsBlackScore}, {u"ScoreForXTextWords", calculateXTextScore},
        {u"SeparatorsBoxesTotalArea", calculateSeparatorsBoxesShare}});

}

CEmptyPageModelFeaturesCalculator::CEmptyPageModelFeaturesCalculator(const CDocumentModelContext& context)
    : context(context),
      smallWordSize(
          ConvertPointsToPixels(SmallWordPoints, context.GetPageObjects()->GetExtractedObjects()->GetResolution())),
      largeWordSize(
          ConvertPointsToPixels(LargeWordPoints, context.GetPageObjects()->GetExtractedObjects()->GetResolution())) {
    Kst::Check(!context.GetAnalysedAreaRect().IsEmpty());
    // Must come after both sizes are set, because words are rated by them.
    findMostPromisingWords();
}

CEmptyPageModelFeaturesCalculator::~CEmptyPageModelFeaturesCalculator() = default;

CObjectFeatures CEmptyPageModelFeaturesCalculator::CalculateFeatures(const CFeaturesSet& set) const {
    return Folian::CalculateFeatures<double>(set, *this);
}

// Keeps a sorted list of limited length. Each word is rated, compared with the last one kept and
// only then tested for its position in the area, so most of the work is spared for words that
// could not get in.
void CEmptyPageModelFeaturesCalculator::findMostPromisingWords() {
    const IExtractedObjects& extractedObjects = getExtractedObjects(*this);
    Kst::CArray<CWordFragment*> words = getObjectsInArea(context, extractedObjects.GetWordFragments());
    if (context.IsCjkLanguagePage())
        words.Append(getObjectsInArea(context, extractedObjects.GetVertWordFragments()));

    for (const CWordFragment* word : words) {
        const bool isFull = mostPromisingWords.Size() == MostPromisingMaxWordsCount;
        // Once the list is full of words of the best quality, no other word can enter it.
        if (isFull && mostPromisingWords.Last().PreQuality == CQuality::BestQuality)
            break;
        const CQuality preQuality = calculateWordPreQuality(*word);
        // A word that merely equals the last one does not replace it; the earlier one stays.
        if (isFull && preQuality <= mostPromisingWords.Last().PreQuality)
            continue;
        // Words that cross the edge of the area are refused. This has to happen before the last
        // word is deleted, or a refused word would drive out a good one.
        if (!context.GetAnalysedAreaRect().IncludesRect(word->GetRect()) ||
            !IsObjectInsideRegion(*word, *context.GetAnalysedArea()))
            continue;
        if (isFull)
            mostPromisingWords.DeleteLast();
        // Moves up past worse words only, so equal ones keep the order in which they were found. A
        // quality of 0.7 goes into 0.9, 0.7, 0.4 at position 2, behind its equal.
        int position = mostPromisingWords.Size();
        while (position > 0 && mostPromisingWords[position - 1].PreQuality < preQuality)
            position--;
        mostPromisingWords.InsertAt({word, preQuality}, position);
    }
}

CQuality CEmptyPageModelFeaturesCalculator::calculateWordPreQuality(const CWordFragment& word) const {
    // Languages with intricate letters have a range of reading qualities of their own.
    const bool isIntricate = HasIntricateLetters(context.GetPageObjects()->GetPageInfo()->GetLanguageKind());
    const CQuality readingQuality =
        RisingQuality(word.GetQuality().GetValue(), isIntricate ? IntricateReadingRange : ReadingRange);
    // The longer side is used, so a narrow but tall word is not taken for a speck.
    const int size = std::max(word.GetRect().Width(), word.GetRect().Height());
    // A product, so a word must be both large enough and well read. At 300 dpi a word 14 pixels
    // long lies about halfway between the sizes and keeps about half of its reading quality.
    return RisingQuality(size, {smallWordSize, largeWordSize}) * readingQuality;
}

// Rates the edges of the word: letters have strong ones all along their thin strokes.
CQuality CEmptyPageModelFeaturesCalculator::CalculateGradientQuality(const CPromisingWord& word) const {
    const CRasterObjectInfo* const info = word.Word->GetRasterInfo();
    // Words that cannot be judged by their edges get the best quality, so that they do not speak
    // for an empty page. 3000 black pixels in 100 runs make a mean of 30, above the limit of 20.
    // The maximum with 1 prevents a division by zero.
    if (info == nullptr || info->BlackPixels == 0 || info->BlackPixels / std::max(info->RowRuns, 1) > MaxMeanRun)
        return CQuality::BestQuality;
    const CGradientRleImage* const gradientImage = getExtractedObjects(*this).GetGradientImage();
    // The wrapper must exist, but it may hold no image, which again means that nothing can be
    // judged.
    Kst::Check(gradientImage != nullptr);
    if (gradientImage->GetImage() == nullptr)
        return CQuality::BestQuality;
    const int edgePixels = CountBlackPixelsInRect(*gradientImage->GetImage(), word.Word->GetRect());
    // All edge pixels in the rectangle are counted, so they can outnumber the black ones of the
    // word; the minimum keeps the ratio at 1 or less. 300 edge pixels to 1200 black ones give a
    // quarter.
    return CQuality(std::min(edgePixels, info->BlackPixels), info->BlackPixels);
}

}
