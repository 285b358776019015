/*
 * Rates the layout of a page as the product of five factors: the number of loose paragraphs, the
 * height at which the first column begins, overlaps of texts, large dark seals amid text, and the
 * gaps between paragraphs and columns. The helpers read the finished letter and change nothing in
 * it, so their order does not matter. Most limits are multiples of letter.TextHeight, which must
 * be set beforehand.
 */
#include "Models/BusinessDocuments/Letter/LetterQuality.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RleImageTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

// Joined to a ramp with |, a floor keeps one overlap or narrow gap from ruling out the letter by
// itself.
const CQuality OverlapFloor = 716;
const CQuality GapFloor = 896;
const CQuality UnknownGapQuality = 682;
constexpr int MinLargeSealArea = 80; // squares of a text height

// The ramps take int, so larger areas are cut to INT_MAX instead of wrapping to a negative value.
int limitToInt(long long value) {
    return static_cast<int>(std::min<long long>(value, INT_MAX));
}
long long getSquares(int count, int textHeight) {
    return static_cast<long long>(count) * textHeight * textHeight;
}

// Measures the area that texts have in common that share most of their rows.
long long calculateOverlapArea(const CBusinessLetter& letter) {
    Kst::CArray<CSRect> rects;
    for (const auto& paragraph : letter.Paragraphs)
        rects.Add(paragraph->GetRect());
    for (const auto& column : letter.Columns)
        rects.Add(column->GetRect());
    // A strip counts from two thirds of a text height on: 20 rows at a height of 30. Lines that
    // merely touch add nothing.
    const auto isHigh = [&letter](int height) { return 3 * height >= 2 * letter.TextHeight; };
    long long area = 0;
    for (int j = 1; j < rects.Size(); j++) {
        // Each pair is visited once, so three texts on one spot add three areas. A rectangle that
        // is itself too low ends the loop at once.
        for (int i = 0; isHigh(rects[j].Height()) && i < j; i++) {
            const CSRect common = IntersectRects(rects[i], rects[j]);
            if (isHigh(common.Height()))
                area += common.Area();
        }
    }
    return area;
}

// Counts the lines that end above the rectangle and the wide paragraph lines beside it. Either
// count can decide alone: 10 lines beside or 12 above bring the product down to the worst.
bool isAmidText(const CDocumentModelContext& context, const CBusinessLetter& letter, const CSRect& rect) {
    int linesAboveCount = 0;
    for (const auto& column : letter.Columns)
        linesAboveCount += column->GetBottom() < rect.Top ? column->GetRegularLinesCount() : 0;
    int wideLinesBesideCount = 0;
    const int minWidth = context.GetAnalysedAreaRect().Width() / 4;
    for (const auto& paragraph : letter.Paragraphs) {
        if (paragraph->GetBottom() < rect.Top)
            linesAboveCount += paragraph->GetLines().Size();
        for (const Kst::CPtr<CLineDocumentModelObject>& line : paragraph->GetLines())
            wideLinesBesideCount += line->GetRect().Width() > minWidth && OverlapVertically(line->GetRect(), rect);
    }
    return FallingQuality(wideLinesBesideCount, {4, 10}) * FallingQuality(linesAboveCount, {5, 12}) < 512;
}

// Lowers the quality for seals that are large and darker than text would be: these must not stand amid the text.
CQuality calculateSealsDensityQuality(const CDocumentModelContext& context, const CBusinessLetter& letter) {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    CQuality quality = CQuality::BestQuality;
    for (const auto& seal : letter.Seals) {
        CSRect rect = seal->GetRect();
        if (rect.Area() < getSquares(MinLargeSealArea, letter.TextHeight))
            continue;
        // Taken before the clipping, so a seal that reaches over the page edge is still measured
        // against its full area.
        const int expected = limitToInt(letter.BlackDensity.Scale(rect.Area()));
        rect.IntersectRect(objects.GetPageRect());
        // With 10000 black pixels expected, the quality falls from 10000 on and is worst at 15000.
        const CQuality darkness = FallingQuality(
            CountBlackPixelsInRect(*objects.GetRunLengthImage(), rect), {expected, limitToInt(3LL * expected / 2)});
        if (darkness != CQuality::BestQuality && isAmidText(context, letter, seal->GetRect()))
            quality = quality * darkness;
    }
    return quality;
}

// Calculates the mean distance between the lines of the body, in which each column counts by its lines; -1 without
// any.
int calculateLineDistance(const CBusinessLetter& letter, int& lineHeight) {
    long long heightsSum = 0;
    long long heightsCount = 0;
    long long distancesSum = 0;
    long long distancesCount = 0;
    for (const auto& column : letter.Columns) {
        const int linesCount = column->GetRegularLinesCount();
        // A height or distance of -1 is unknown and must stay out of the mean.
        if (column->GetKernelHeight() != -1) {
            heightsSum += static_cast<long long>(column->GetKernelHeight()) * std::max(linesCount, 1);
            heightsCount += std::max(linesCount, 1);
        }
        if (column->GetInterlineDistance() != -1) {
            // Lines have one distance fewer than their count: 10 lines at 40 and 3 at 30 give (360
            // + 60) / 11, rounded to 38.
            distancesSum += static_cast<long long>(column->GetInterlineDistance()) * std::max(linesCount - 1, 1);
            distancesCount += std::max(linesCount - 1, 1);
        }
    }
    // Here lineHeight is left as the caller set it, so the result must be checked before it is
    // used.
    if (heightsCount == 0)
        return -1;
    lineHeight = DivideRounded(heightsSum, heightsCount);
    // Columns of single lines have no distance; one row more than their height stands in for it.
    return distancesCount == 0 ? lineHeight + 1 : DivideRounded(distancesSum, distancesCount);
}

// Takes the smallest gap to a column, which is negative where the text and the column share rows.
CQuality calculateGapQuality(
    const CDocumentModelContext& context, const CBusinessLetter& letter, const CSRect& rect, int lineDistance) {
    int gap = context.GetAnalysedAreaRect().Height();
    for (const auto& column : letter.Columns) {
        const CSRect& columnRect = column->GetRect();
        const bool isAbove = (rect.Top + rect.Bottom) / 2 < (columnRect.Top + columnRect.Bottom) / 2;
        gap = std::min(gap, isAbove ? columnRect.Top - rect.Bottom : rect.Top - columnRect.Bottom);
    }
    // At a line distance of 40 the ramp rises from an overlap of 40 rows to a gap of 60.
    return GapFloor | RisingQuality(gap, {-lineDistance, 3 * lineDistance / 2});
}

CQuality calculateGapsQuality(const CDocumentModelContext& context, const CBusinessLetter& letter) {
    int lineHeight = 0;
    const int lineDistance = calculateLineDistance(letter, lineHeight);
    if (lineDistance == -1)
        return UnknownGapQuality;
    // The edges start crossed over, so that the first column sets both.
    int left = context.GetAnalysedAreaRect().Right;
    int right = context.GetAnalysedAreaRect().Left;
    for (const auto& column : letter.Columns) {
        left = std::min(left, column->GetLeft());
        right = std::max(right, column->GetRight());
    }
    const int tolerance = 3 * lineHeight / 2;
    CQuality quality = CQuality::BestQuality;
    for (const auto& paragraph : letter.Paragraphs) {
        // Texts that reach out of the body's width by more than the tolerance are not rated by
        // their gap.
        if (paragraph->GetLeft() >= left - tolerance && paragraph->GetRight() <= right + tolerance)
            quality = quality * calculateGapQuality(context, letter, paragraph->GetRect(), lineDistance);
    }
    return quality;
}

}

CQuality CalculateLetterLayoutQuality(const CDocumentModelContext& context, const CBusinessLetter& letter) {
    const int textHeight = letter.TextHeight;
    const CSRect& area = context.GetAnalysedAreaRect();
    const int middle = (area.Top + area.Bottom) / 2;
    // Without columns, -1 lies before the ramp as long as the middle is at least 8 text heights
    // down, and costs nothing here.
    const int top = letter.Columns.IsEmpty() ? -1 : letter.Columns.First()->GetTop();
    CQuality quality = FallingQuality(letter.Paragraphs.Size(), {20, 40});
    // For an area from 0 to 3000 and a text height of 30, the quality falls between 1260 and 1740.
    quality = quality * FallingQuality(top, {middle - 8 * textHeight, middle + 8 * textHeight});
    quality = quality *
        (OverlapFloor |
            FallingQuality(limitToInt(calculateOverlapArea(letter)),
                {limitToInt(getSquares(10, textHeight)), limitToInt(getSquares(40, textHeight))}));
    quality = quality * calculateSealsDensityQuality(context, letter);
    return quality * calculateGapsQuality(context, letter);
}

}
