/*
 * Rates the parts of a numbered page by the words found in them and passes the numbering column
 * itself to a calculator for number columns. Header, footer and numbering bands are judged by the
 * extent of their words, and the space around the numbers by the area of the words there. Limits
 * follow the size of the analysed area or the height of a number.
 */
#include "Models/BusinessDocuments/LegalPreprinted/PartialInstanceQualityCalculator.h"

#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian::LegalPreprintedDocumentModelGenerator {

namespace {

long long getArea(const CSRect& rect) {
    // Rectangles that do not meet have an empty intersection, which must count as 0 and not as a
    // product of its sides.
    return rect.IsEmpty() ? 0 : static_cast<long long>(rect.Width()) * rect.Height();
}

// `rect` is around the region.
bool isInBand(const CWordFragment& word, const CSRect& rect, const Image::IRegion& region) {
    // The region may be smaller than its rectangle, so the word must also touch the region itself.
    // A word that sticks out of the rectangle is not counted.
    return rect.IncludesRect(word.GetRect()) && DoesObjectIntersectRegion(word, region);
}

}

CPartialInstanceQualityCalculator::CPartialInstanceQualityCalculator(const CContext& context)
    : context(context), numbersCalculator(context.GetPageObjects(), context.GetRecognizer()) {
    numbersCalculator.CheckRhythm = false;
}

CQuality CPartialInstanceQualityCalculator::CalculateAreaTextHeightQuality(const Image::IRegion& region) const {
    if (region.IsEmpty())
        return CQuality::BestQuality;
    // With an analysed height of 3000 the limit is 1000, and words spanning 500 lie halfway down
    // the ramp.
    const int maxHeight = context.GetAnalysedAreaRect().Height() / 3;
    return hasHighText(region, maxHeight) ? CQuality::WorstQuality
                                          : FallingQuality(collectWordsRect(region).Height(), {0, maxHeight});
}

// Whether the band surely has text higher than the limit, as there is some at both ends. False when that does not
// decide.
bool CPartialInstanceQualityCalculator::hasHighText(const Image::IRegion& region, int maxHeight) const {
    // Looks into two narrow strips instead of collecting all the words. For a limit of 1000 the
    // strips are 125 high and the band must have at least 1250, so words in both strips span 1000
    // or more.
    const CSRect rect(region.GetBoundingRect());
    const int stripHeight = maxHeight / 8;
    if (rect.Height() < maxHeight + 2 * stripHeight)
        return false;
    const auto hasText = [&](int top, int bottom) {
        auto words = context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().FindInRect(
            CSRect(rect.Left, top, rect.Right, bottom));
        return std::ranges::any_of(words, [&](const CWordFragment* word) { return isInBand(*word, rect, region); });
    };
    return hasText(rect.Top, rect.Top + stripHeight) && hasText(rect.Bottom - stripHeight, rect.Bottom);
}

CQuality CPartialInstanceQualityCalculator::CalculateNumberingAreaWidthQuality(const Image::IRegion& region) const {
    const int width = context.GetAnalysedAreaRect().Width();
    return FallingQuality(collectWordsRect(region).Width(), {width / 10, width / 4});
}

CQuality CPartialInstanceQualityCalculator::CalculateOutsideWordsQuality(
    const Image::IRegion& region, const CSRect& columnRect) const {
    long long area = 0;
    for (const CWordFragment* const word : collectWords(region)) {
        // Adds the part of the word outside the column: a word of 40 by 20 with half of it inside
        // adds 800 - 400 = 400.
        area += getArea(word->GetRect()) - getArea(IntersectRects(word->GetRect(), columnRect));
    }
    const int numberHeight = context.GetNumberHeight();
    // The sum is capped before the cast, so that a large area cannot overflow int. For numbers 20
    // high the ramp ends at 4 * 20 * 20 = 1600.
    return FallingQuality(static_cast<int>(std::min<long long>(area, INT_MAX)), {0, 4 * numberHeight * numberHeight});
}

CQuality CPartialInstanceQualityCalculator::CalculateColumnLinesQuality(const CNumberingColumn& column) const {
    return numbersCalculator.CalculateQuality(column.GetRect(), column.Lines);
}

CRecognizedColumnQuality CPartialInstanceQualityCalculator::CalculateColumnAnalysis(
    const CNumberingColumn& column) const {
    return numbersCalculator.CalculateRecognizedQuality(column.GetRect());
}

Kst::CArray<const CWordFragment*> CPartialInstanceQualityCalculator::collectWords(const Image::IRegion& region) const {
    const CSRect rect(region.GetBoundingRect());
    // The search goes by rectangle, so its results still have to be tested against the region.
    auto found = context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().FindInRect(rect);
    Kst::CArray<const CWordFragment*> words;
    for (const CWordFragment* const word : found) {
        if (isInBand(*word, rect, region))
            words.Add(word);
    }
    return words;
}

CSRect CPartialInstanceQualityCalculator::collectWordsRect(const Image::IRegion& region) const {
    return UniteRects(collectWords(region));
}

}
