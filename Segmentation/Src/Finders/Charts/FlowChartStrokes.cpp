// Arrows and other strokes of a flow chart that were taken for words.

#include "Finders/Charts/FlowChartsExtractor.h"
#include "Objects/Charts/FlowChart.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <ImageWrapper.h>
#include <QualityRamps.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RleImages.h>
#include <RleRows.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Joined by | with the rating of a stroke's ends in CalculateWordQuality.
constexpr CQuality ConnectorFloor = 768;
constexpr CQuality SureStrokeQuality = 512;

// Rates whether the object, such as an arrow head, is in line with the separator and at its end.
CQuality rateEndOnObject(const CSRect& separator, bool isVertical, const CSRect& object, int maxGap) {
    const CShortInterval along = GetExtentAlong(separator, isVertical);
    const CShortInterval objectAlong = GetExtentAlong(object, isVertical);
    // Full up to a gap of 1 pixel, and nothing from maxGap + 1 on.
    const CQuality gapQuality =
        FallingQuality(CalculateGap(along.Begin, along.End, objectAlong.Begin, objectAlong.End), {1, maxGap + 1});

    const CShortInterval across = GetExtentAcross(separator, isVertical);
    const CShortInterval objectAcross = GetExtentAcross(object, isVertical);
    const int length = objectAcross.Length();
    // The middle of the separator should meet the object away from its edges. For an object from
    // 100 to 120 the rating is full between 104 and 116 and falls off towards 80 and 140.
    const CQuality placeQuality = CFuzzyIntervalBase<int>(objectAcross.Begin - length,
        objectAcross.Begin - 1 + length / 4, objectAcross.End - length / 4 + 1, objectAcross.End + length)
                                      .CalculateQuality((across.Begin + across.End) / 2);
    const int shorter = std::min(length, across.Length());
    const int overlap =
        std::max(0, std::min(across.End, objectAcross.End) - std::max(across.Begin, objectAcross.Begin));
    // One missing pixel is forgiven. With a shorter extent of 10, an overlap of 9 is full and 8
    // gives 9/10. An extent of 0 or 1 always takes the first branch, so there is no division by
    // zero.
    const CQuality overlapQuality = overlap >= shorter - 1 ? CQuality::BestQuality : CQuality(overlap + 1, shorter);
    return overlapQuality * placeQuality * gapQuality;
}

}

// Starts from the rating of the base class and can only raise it: a word also belongs to the chart
// when it is a connecting stroke or sits at the end of a separator. The chart must be a
// CFlowChart, as it is cast to one.
CQuality CFlowChartsExtractor::CalculateWordQuality(const CWordFragment& word, const CChart& chart) const {
    const CQuality quality = CSpecialChartsExtractor::CalculateWordQuality(word, chart);
    if (quality >= CQuality::BestQuality)
        return quality;
    const CQuality thinQuality = calculateThinStrokeQuality(word);
    const CQuality openQuality = calculateOpenStrokeQuality(word);
    const CQuality strokeQuality = std::max(thinQuality, openQuality);
    CQuality connectorQuality = CQuality::WorstQuality;
    // This also protects findStrokeEnds, which reads the raster info without a check: both stroke
    // ratings are the worst when there is none.
    if (strokeQuality > CQuality::WorstQuality) {
        CSPoint first;
        CSPoint second;
        if (findStrokeEnds(word, first, second))
            connectorQuality =
                calculateEndsQuality(Kst::ClassCast<const CFlowChart>(&chart), first, second) | ConnectorFloor;
        // If the word is not clearly thin, being an open stroke supports it in its own right.
        if (thinQuality < SureStrokeQuality)
            connectorQuality = connectorQuality | openQuality;
        connectorQuality = connectorQuality * strokeQuality;
    }
    return std::max({quality, connectorQuality, calculateSeparatorEndQuality(word.GetRect())});
}

// Black pixels divided by row runs give the mean horizontal run, and by column runs the mean
// vertical one; the shorter of them approximates the stroke's thickness. A line of 100 by 4 pixels
// has 400 pixels in 4 row runs and 100 column runs, so the means are 100 and 4 and halfRun is 2.
CQuality CFlowChartsExtractor::calculateThinStrokeQuality(const CWordFragment& word) const {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    if (word.IsInverted() || info == nullptr || info->RowRuns < 1 || info->ColumnRuns < 1)
        return CQuality::WorstQuality;
    const int thickness = ConvertPointsToPixels(3, resolution) + 1;
    // With a thickness of 13 both measures rate full up to 9 and nothing from 18 on.
    const CQualityRange<Kst::rational> range{thickness / 2 + 3, thickness + 5};
    const Kst::rational meanThickness(info->BlackPixels, word.GetRect().Width() + word.GetRect().Height());
    const int halfRun = std::min(info->BlackPixels / info->RowRuns, info->BlackPixels / info->ColumnRuns) / 2;
    return FallingQuality(halfRun, range) * FallingQuality(meanThickness, range);
}

// Rates whether the word is an open stroke: it has no closed loop, and hardly more runs than it is long.
CQuality CFlowChartsExtractor::calculateOpenStrokeQuality(const CWordFragment& word) const {
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    if (word.IsInverted() || info == nullptr || info->Holes != 0)
        return CQuality::WorstQuality;
    const int thickness = ConvertPointsToPixels(6, resolution);
    const int width = word.GetRect().Width();
    const int height = word.GetRect().Height();
    const auto rateRuns = [](int runs, int size) {
        // For a size of 100 the rating is full up to 131 runs and gone at 156. The constant 6
        // gives small words some room.
        return FallingQuality(runs, {(5 * size + 2) / 4 + 6, (3 * size + 1) / 2 + 6});
    };
    return rateRuns(info->RowRuns, height) *
        FallingQuality(Kst::rational(info->BlackPixels, width + height), {(thickness + 1) / 2 + 1, thickness + 6}) *
        rateRuns(info->ColumnRuns, width);
}

// Finds the corners of the word to which a line through its pixels leads.
bool CFlowChartsExtractor::findStrokeEnds(const CWordFragment& word, CSPoint& first, CSPoint& second) const {
    const CSRect& rect = word.GetRect();
    Kst::CArray<const CRasterComponent*> components;
    // Components that touch no side of the word's rectangle, such as specks inside, are left out
    // of the fit.
    for (const Kst::CPtr<CRasterComponent>& component : word.GetRasterInfo()->GetComponents()) {
        const CSRect& other = component->GetRect();
        if (other.Left == rect.Left || other.Top == rect.Top || other.Right == rect.Right ||
            other.Bottom == rect.Bottom)
            components.Add(component.Ptr());
    }
    const Kst::CPtr<Image::IImage> image = extractedObjects->GetImage()->CreateImage(rect, components);
    if (image == nullptr)
        return false;
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*image);
    const int height = image->GetImageInfo()->GetHeight();
    long long count = 0;
    long long sumX = 0;
    long long sumY = 0;
    long long sumXX = 0;
    long long sumXY = 0;
    // Gathers the sums for a least-squares line over all black pixels, with x and y counted from
    // the corner of the image.
    for (int y = 0; y < height; y++) {
        for (const Image::CRleRun* run = reader->GetRow(y); !IsRleRowEnd(*run); run++) {
            for (long long x = run->Start; x < run->End; x++) {
                count++;
                sumX += x;
                sumY += y;
                sumXX += x * x;
                sumXY += x * y;
            }
        }
        reader->ReleaseRow(y);
    }
    // The slope of the line is rise / run. As y grows downwards, a positive rise means that the
    // stroke falls from left to right.
    long long rise = count * sumXY - sumX * sumY;
    long long run = count * sumXX - sumX * sumX;
    // Halving both keeps their ratio roughly but lets a tiny rise vanish: -1000 against 1000000
    // ends as 0 against 976, and an almost level stroke then counts as falling.
    while (std::abs(rise) > 1024 || run > 1024) {
        rise /= 2;
        run /= 2;
    }
    // There is no direction without pixels, or when all of them stand in one column.
    if (rise == 0 && run == 0)
        return false;
    first = {rect.Left, rise >= 0 ? rect.Top : rect.Bottom};
    second = {rect.Right, rise >= 0 ? rect.Bottom : rect.Top};
    return true;
}

// Meant for small marks such as arrow heads, so anything longer than two text heights is turned
// down. The best match among horizontal and vertical separators counts.
CQuality CFlowChartsExtractor::calculateSeparatorEndQuality(const CSRect& word) const {
    if (std::max(word.Width(), word.Height()) > 2 * textHeight)
        return CQuality::WorstQuality;
    const int maxGap = ConvertPointsToPixels(3, resolution);
    const CSRect reach = InflatedRect(word, maxGap);
    CQuality quality = CQuality::WorstQuality;
    for (const bool isVertical : {false, true}) {
        Kst::CArray<CSeparatorVariant> separators;
        CollectSeparatorVariants(*extractedObjects, reach, isVertical, {SK_Black, SK_Dotted}, separators);
        for (const CSeparatorVariant& separator : separators)
            quality = std::max(quality, rateEndOnObject(separator.GetRect(), isVertical, word, maxGap));
    }
    return quality;
}

}
