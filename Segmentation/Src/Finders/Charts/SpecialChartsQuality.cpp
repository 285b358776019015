// How good a chart of any kind is: a product of factors.

#include "Finders/Charts/SpecialChartsExtractor.h"
#include "Objects/Text/AdditionalTextBlock.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// What a separator of the kind leaves of a chart at worst.
constexpr CQuality BlackSeparatorFloor = 682;
constexpr CQuality DottedSeparatorFloor = 768;
constexpr CQuality GradientSeparatorFloor = 896;

constexpr CQuality MinLineQuality = 410;
constexpr CQuality SureWordQuality = 819;

CQuality getCertainty(const CPageSeparator&) {
    return CQuality::BestQuality;
}
CQuality getCertainty(const CGradientSeparator& separator) {
    return separator.GetQuality().IsDefined() ? separator.GetQuality() : CQuality::BestQuality;
}

}

CQuality CSpecialChartsExtractor::CalculateChartQuality(const CChart& chart) const {
    CQuality quality = CQuality::BestQuality;
    if (chart.IsTextBuilt()) {
        for (const CAdditionalTextBlock* block : chart.GetTextBlocks())
            quality = quality * CalculateTextBlockQuality(chart, *block);
    }
    quality = quality * calculateSeparatorsQuality(chart);
    if (chart.IsTextBuilt()) {
        for (const CWordFragment* word : chart.GetWordFragments()) {
            CQuality wordQuality = CalculateWordQuality(*word, chart);
            if (wordQuality < SureWordQuality)
                wordQuality = wordQuality * calculateWordShapeQuality(chart, *word);
            quality = quality * wordQuality;
        }
    }
    const CSRect& rect = chart.GetRect();
    return quality * calculateSizeQuality(chart) * FallingQuality(rect.Height(), {5 * rect.Width(), 10 * rect.Width()});
}

// Rates how little the block looks like a paragraph, which has many long lines.
CQuality CSpecialChartsExtractor::CalculateTextBlockQuality(
    const CChart& chart, const CAdditionalTextBlock& block) const {
    const bool isVertical = block.IsVertical();
    CSRect longLinesRect;
    for (const Kst::CPtr<CLineFragment>& line : block.GetLines()) {
        const CSRect& rect = line->GetRect();
        if (line->GetTextQuality() >= MinLineQuality &&
            GetSizeAlong(rect, isVertical) > 3 * GetSizeAcross(rect, isVertical))
            longLinesRect.UnionRect(rect);
    }
    const int lineHeight = std::min(textHeight, block.GetMedianLineHeight());
    const int badSize =
        std::max(5 * lineHeight + 1, std::min(20 * lineHeight, 3 * GetSizeAcross(chart.GetRect(), isVertical) / 4));
    return FallingQuality(GetSizeAcross(longLinesRect, isVertical), {5 * lineHeight, badSize});
}

CQuality CSpecialChartsExtractor::CalculateWordQuality(const CWordFragment& word, const CChart& chart) const {
    if (!IsDigitalPage(*pageObjects->GetPageInfo()) && word.IsXPicture())
        return CQuality::BestQuality;
    const CQuality textQuality = calculateWordTextQuality(word);
    if (textQuality == CQuality::BestQuality)
        return textQuality;
    const CQuality sizeQuality = calculateWordSizeQuality(chart, word.GetRect());
    const CQuality quality = (GetOppositeQuality(textQuality) * sizeQuality) | sizeQuality;
    return std::min(CQuality::BestQuality, std::max(textQuality, quality));
}

// Tells whether it was read as text of the usual size.
CQuality CSpecialChartsExtractor::calculateWordTextQuality(const CWordFragment& word) const {
    const int height = GetSizeAcross(word.GetRect(), word.IsVertical());
    const CQuality sizeQuality = RisingQuality(height, {textHeight / 2 - 1, 3 * textHeight / 4 - 1}) *
        FallingQuality(height, {2 * textHeight, 3 * textHeight + 1});
    const CQualityRange<long long> recognition =
        isStandardPage ? CQualityRange<long long>{159, 982} : CQualityRange<long long>{0, 512};
    return RisingQuality(word.GetQuality().GetValue(), recognition) * sizeQuality;
}

// Rates the harm that a word does to the chart by its size. Small things do none.
CQuality CSpecialChartsExtractor::calculateWordSizeQuality(const CChart& chart, const CSRect& rect) const {
    const bool isSynthetic = pageObjects->IsSourceImageSynthetic();
    const bool isPictureChart = isSynthetic && chart.IsCoveredByXPictures();
    CChart::CXPictures images;
    const bool isOutsidePictures =
        isSynthetic && (pageObjects->GetTextLayer() == nullptr || !isCoveredByXPictures(rect, images));
    const bool isInPicture = isPictureChart && !isOutsidePictures;
    const int unit = isInPicture ? 0 : ConvertPointsToPixels(3, resolution);
    const int smallestSize = isPictureChart ? 1 : 3;
    const CQuality floor = isInPicture ? 256 : 512;

    const int goodSize = std::max(unit, smallestSize);
    const int chartSize = (chart.GetRect().Height() + chart.GetRect().Width()) / 10;
    const int size = rect.Width() + rect.Height();
    const CQuality relativeQuality = FallingQuality(size, {chartSize / 32 + goodSize, chartSize + 1 + goodSize});
    const CQuality absoluteQuality = FallingQuality(size, {goodSize, 24 * unit + 1 + smallestSize});
    return relativeQuality | (absoluteQuality | floor);
}

// Rates the shape of a word in the chart: a good one is neither large nor filled.
CQuality CSpecialChartsExtractor::calculateWordShapeQuality(const CChart& chart, const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    const int limit =
        std::min(8 * getTextHeight(chart), std::min(chart.GetRect().Width(), chart.GetRect().Height()) / 4);
    const CQuality sizeQuality =
        std::min(FallingQuality(rect.Width(), {limit / 2, limit}), FallingQuality(rect.Height(), {limit / 2, limit}));
    if (sizeQuality == CQuality::BestQuality || word.GetRasterInfo() == nullptr)
        return CQuality::BestQuality;
    const int muchInk = static_cast<int>((4 * rect.Area() + 5) / 10);
    return FallingQuality(word.GetRasterInfo()->BlackPixels, {muchInk / 2, muchInk}) | sizeQuality;
}

int CalculateSeparatorOverlap(const CSRect& chartRect, const CSRect& separatorRect, bool isVertical) {
    if (chartRect.IncludesRect(separatorRect) || !DoRectsOverlap(chartRect, separatorRect))
        return 0;
    const CShortInterval chartAcross = GetExtentAcross(chartRect, isVertical);
    const CShortInterval across = GetExtentAcross(separatorRect, isVertical);
    if (across.Begin <= chartAcross.Begin || across.End >= chartAcross.End)
        return 0;
    return GetSizeAlong(IntersectRects(chartRect, separatorRect), isVertical);
}

template <class T>
CQuality CSpecialChartsExtractor::calculateCrossingQuality(
    const CChart& chart, const CRectangularObjectsContainer<T>& container, CQuality floor) const {
    Kst::CArray<const T*> separators;
    CollectObjectsIntersectingRect(container, chart.GetRect(), separators);
    CQuality quality = CQuality::BestQuality;
    for (const T* separator : separators) {
        const CSRect& rect = separator->GetRect();
        const int overlap = CalculateSeparatorOverlap(chart.GetRect(), rect, separator->IsVertical());
        const int shorterPart = std::min(overlap, GetSizeAlong(rect, separator->IsVertical()) - overlap);
        const CQuality partQuality = FallingQuality(shorterPart, {textHeight / 2 + 1, 3 * textHeight + 1});
        const CQuality doubt = GetOppositeQuality(getCertainty(*separator));
        quality = quality * ((doubt * partQuality | partQuality) | floor);
    }
    return quality;
}

// Lowers the quality for lines that run out of the chart, as they belong to something else.
CQuality CSpecialChartsExtractor::calculateSeparatorsQuality(const CChart& chart) const {
    const IExtractedObjects& objects = *extractedObjects;
    return calculateCrossingQuality(chart, objects.GetHorzBlackSeparators(), BlackSeparatorFloor) *
        calculateCrossingQuality(chart, objects.GetVertBlackSeparators(), BlackSeparatorFloor) *
        calculateCrossingQuality(chart, objects.GetHorzDottedSeparators(), DottedSeparatorFloor) *
        calculateCrossingQuality(chart, objects.GetVertDottedSeparators(), DottedSeparatorFloor) *
        calculateCrossingQuality(chart, objects.GetHorzGradientSeparators(), GradientSeparatorFloor) *
        calculateCrossingQuality(chart, objects.GetVertGradientSeparators(), GradientSeparatorFloor);
}

CQuality CSpecialChartsExtractor::calculateSizeQuality(const CChart& chart) const {
    const int height = std::max(chart.GetMedianTextHeight(), textHeight);
    const CSRect& rect = chart.GetRect();
    return RisingQuality(rect.Height(), {2 * height - 1, 3 * height + 1}) *
        RisingQuality(rect.Width(), {3 * height - 1, 6 * height + 1});
}

}
