// How regular the content of a text column looks. Each kind of object counts by the height that it takes.

#include "Finders/ColumnGaps/TextColumnQualityCalculator.h"
#include "Finders/Tables/TableQualityCalculator.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <FuzzyInterval.h>
#include <IntervalTools.h>
#include <LineFragment.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

using CColumn = CTextColumnDocumentModelObject;
using CParagraph = CParagraphDocumentModelObject;
using CPieces = Kst::CArray<CQualityPerPiece>;

const CQuality MinAlignmentQuality = 170;
// A factor for the whole rating, while the Min values are joined to a result or stand in for it.
const CQuality LastWholeBlockQuality = 341;
const CQuality MinWholeBlockGapQuality = 512;
const CQuality MinMixedKindsQuality = 768;
const CQuality MinTableQuality = 512;
const CQuality MinScreenshotQuality = 256;

// Justified text keeps to both edges, so it passes this test and the next one. Centred text and
// text without alignment pass neither.
bool isLeftAligned(TParagraphAlignment alignment) {
    return alignment == PA_Left || alignment == PA_Justified;
}

bool isRightAligned(TParagraphAlignment alignment) {
    return alignment == PA_Right || alignment == PA_Justified;
}

// The kernel height of the paragraph; 0 without lines.
int getKernelHeight(const CParagraph& paragraph) {
    // A negative height would turn the tolerances made from it inside out; with 0 they only shrink
    // to nothing.
    return std::max(paragraph.GetKernelHeight(), 0);
}

// Only rows matter here: one shared stretch with a left incut is enough for the whole paragraph to
// count as cut.
bool isCutLeft(const CColumn& column, const CParagraph& paragraph) {
    return IntersectsSortedIntervals(column.GetLeftIncutIntervals(), {paragraph.GetTop(), paragraph.GetBottom()});
}

bool isCutRight(const CColumn& column, const CParagraph& paragraph) {
    return IntersectsSortedIntervals(column.GetRightIncutIntervals(), {paragraph.GetTop(), paragraph.GetBottom()});
}

// Sums the heights of all objects of the type. Those that follow each other count with the space between them.
int calculateHeight(const CColumn& column, TDocumentModelObjectType type) {
    // Paragraphs at 100 to 200 and 220 to 300 give 100 + (300 - 200) = 200, with the space of 20
    // included. With a picture between them the second adds only its own 80.
    int height = 0;
    const CDocumentModelObject* previous = nullptr;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() == type)
            height += object->GetBottom() -
                (previous != nullptr && previous->GetType() == type ? previous->GetBottom() : object->GetTop());
        // Set for objects of other types too, since these must break the run.
        previous = object.Ptr();
    }
    return height;
}

// Calls `calculate` in the order of the column, which calculateParagraphsAlignmentQuality relies
// on. T must be the class that belongs to `type`, because the cast depends on it.
template <class T, class TCalculate>
void addPieces(const CColumn& column, TDocumentModelObjectType type, TCalculate calculate, CPieces& pieces) {
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        if (object->GetType() == type)
            pieces.Add({calculate(Kst::ClassCast<const T>(object)), object->GetRect().Height()});
    }
}

// Without objects of the type the list of pieces is empty. CalculateColumnQuality then gives the
// result a height of 0.
template <class T, class TCalculate>
CQuality combine(const CColumn& column, TDocumentModelObjectType type, TCalculate calculate) {
    CPieces pieces;
    addPieces<T>(column, type, calculate, pieces);
    return CQuality::CombineGeometricQualities(pieces);
}

// Rates where the paragraph begins. One that does not keep to the edge may still begin inside the column, but not far
// outside.
CQuality calculateLeftQuality(const CColumn& column, const CParagraph& paragraph) {
    const int edge = column.GetAverageLeft();
    const int width = column.GetAverageRight() - edge;
    const int kernelHeight = getKernelHeight(paragraph);
    if (paragraph.GetKind() != PK_Regular || !isLeftAligned(paragraph.GetAlignment())) {
        const int paragraphWidth = paragraph.GetRect().Width();
        // With the edge at 100, a column 400 wide and a paragraph 200 wide, the quality rises
        // between -200 and 0. Beginning further to the right costs nothing.
        return RisingQuality(paragraph.GetLeft(),
            {edge - 3 * std::max(width, paragraphWidth) / 4, edge - std::min(width, paragraphWidth) / 2});
    }
    // The median of a single line is just its own left edge, so an indent shows in full, while in
    // longer paragraphs the other lines outweigh it. Hence the wider tolerance: for a width of 400
    // and a kernel height of 10 it is 100, which allows 50 to the left and 100 to the right before
    // the quality falls.
    if (paragraph.GetLines().Size() == 1) {
        const int tolerance = std::max(width / 4, 4 * kernelHeight);
        return CFuzzyIntervalBase<int>(edge - tolerance, edge - tolerance / 2, edge + tolerance, edge + 2 * tolerance)
            .CalculateQuality(paragraph.GetMedianLeft());
    }
    // Lenient towards the inside of the column and strict towards the outside. With a kernel
    // height of 10, up to 20 either way is fully good; beyond that the slope ends 30 to the left
    // but 160 to the right.
    return CFuzzyIntervalBase<int>(
        edge - 3 * kernelHeight, edge - 2 * kernelHeight, edge + 2 * kernelHeight, edge + 16 * kernelHeight)
        .CalculateQuality(paragraph.GetMedianLeft());
}

CQuality calculateRightQuality(const CColumn& column, const CParagraph& paragraph) {
    const int edge = column.GetAverageRight();
    const int width = edge - column.GetAverageLeft();
    const int kernelHeight = getKernelHeight(paragraph);
    // Unlike on the left, single lines get the loose test here, as a short line may end anywhere
    // before the edge. Only reaching far out to the right lowers the quality.
    if (paragraph.GetKind() != PK_Regular || paragraph.GetLines().Size() <= 1 ||
        !isRightAligned(paragraph.GetAlignment())) {
        const int paragraphWidth = paragraph.GetRect().Width();
        return FallingQuality(paragraph.GetRight(),
            {edge + std::min(width, paragraphWidth) / 2, edge + 3 * std::max(width, paragraphWidth) / 4});
    }
    // The mirror image of the left side: the long slope of 16 kernel heights lies on the inner
    // side again.
    return CFuzzyIntervalBase<int>(
        edge - 16 * kernelHeight, edge - 2 * kernelHeight, edge + 2 * kernelHeight, edge + 3 * kernelHeight)
        .CalculateQuality(paragraph.GetMedianRight());
}

CQuality calculateCentreQuality(const CColumn& column, const CParagraph& paragraph) {
    const int centre = column.GetAverageCentre();
    const int kernelHeight = getKernelHeight(paragraph);
    // The same on both sides, as a centre has no inner side: with a kernel height of 10, up to 20
    // off is fully good and the slope ends at 50.
    return CFuzzyIntervalBase<int>(
        centre - 5 * kernelHeight, centre - 2 * kernelHeight, centre + 2 * kernelHeight, centre + 5 * kernelHeight)
        .CalculateQuality(paragraph.GetMedianCentre());
}

// Rates how well the paragraph keeps to the edges of the column, where nothing cuts in.
CQuality calculateAlignmentQuality(const CColumn& column, const CParagraph& paragraph) {
    // The alignment of the column decides which edges are rated at all, and that of the paragraph
    // how strictly. So a centred paragraph in a left-aligned column gets only the loose test of
    // its left edge.
    const TParagraphAlignment alignment = column.GetPredominantAlignment();
    const bool isLeftFree = !isCutLeft(column, paragraph);
    const bool isRightFree = !isCutRight(column, paragraph);
    CQuality quality = CQuality::BestQuality;
    if (isLeftAligned(alignment) && isLeftFree)
        quality = calculateLeftQuality(column, paragraph);
    if (isRightAligned(alignment) && isRightFree)
        quality = quality * calculateRightQuality(column, paragraph);
    // Both sides must be free, because an incut on one side shifts the centre. In a justified
    // column this comes on top of both edge ratings.
    if (paragraph.GetAlignment() == PA_Centre && isLeftFree && isRightFree && alignment != PA_Left &&
        alignment != PA_Right)
        quality = quality * calculateCentreQuality(column, paragraph);
    return quality | MinAlignmentQuality;
}

// Rates all paragraphs by how they keep to the edges. A whole block at the end of other text hardly belongs to the
// column.
CQuality calculateParagraphsAlignmentQuality(const CColumn& column) {
    // The column must have objects; CalculateColumnQuality sees to that before it calls.
    const CDocumentModelObject* const lastObject = column.GetObjects().Last().Ptr();
    // Carried from one paragraph to the next, so it tells whether a paragraph of another kind came
    // before. A column of whole blocks alone never sets it and keeps its full rating.
    bool isAnyOtherKind = false;
    return combine<CParagraph>(column, MOT_Paragraph, [&](const CParagraph& paragraph) {
        const bool isWholeBlock = paragraph.GetKind() == PK_WholeBlock;
        isAnyOtherKind |= !isWholeBlock;
        const CQuality quality = paragraph.GetQuality() * calculateAlignmentQuality(column, paragraph);
        // The last object of any type is compared, so a whole block with a table after it is not
        // lowered.
        return isWholeBlock && isAnyOtherKind && &paragraph == lastObject ? LastWholeBlockQuality * quality : quality;
    });
}

// Rates the gap beside a whole block, which stands apart from the text, but not too far.
CQuality calculateWholeBlockGapQuality(const CParagraph& upper, const CParagraph& lower) {
    // First and last lines are needed below to measure the gap.
    if (upper.GetLines().IsEmpty() || lower.GetLines().IsEmpty())
        return CQuality::WorstQuality;
    // From the base line above to the upper line below, so descenders do not make the gap smaller.
    const int gap = lower.GetLines().First()->GetUpperLine() - upper.GetLines().Last()->GetBaseLine();
    const int kernelHeight = lower.GetKernelHeight();
    const int maxKernelHeight = std::max(upper.GetKernelHeight(), kernelHeight);
    // A whole block below needs more space above it than text that follows a block. With both
    // kernel heights at 20, a block below is fully good at gaps from 20 to 40, text below from 10
    // to 40; the slopes end at 5 and 100.
    const int smallGap = lower.GetKind() == PK_WholeBlock ? kernelHeight : kernelHeight / 2;
    return CFuzzyIntervalBase<int>(kernelHeight / 4, smallGap, 2 * maxKernelHeight, 5 * maxKernelHeight)
               .CalculateQuality(gap) |
        MinWholeBlockGapQuality;
}

// Rates how well the edges agree that both paragraphs keep to.
CQuality calculateEdgesQuality(
    const CParagraph& upper, const CParagraph& lower, const CQualityRange<long long>& range) {
    // Only an edge that both paragraphs keep to is compared. A left-aligned and a right-aligned
    // paragraph share none and stay at the best quality; a left-aligned and a justified one are
    // compared on the left alone.
    CQuality quality = CQuality::BestQuality;
    if (isLeftAligned(upper.GetAlignment()) && isLeftAligned(lower.GetAlignment()))
        quality = FallingQuality(std::abs(upper.GetMedianLeft() - lower.GetMedianLeft()), range);
    if (isRightAligned(upper.GetAlignment()) && isRightAligned(lower.GetAlignment()))
        quality = quality * FallingQuality(std::abs(upper.GetMedianRight() - lower.GetMedianRight()), range);
    return quality;
}

CQuality calculateSameKindQuality(const CParagraph& upper, const CParagraph& lower) {
    const int smallHeight = std::min(getKernelHeight(upper), getKernelHeight(lower));
    const int largeHeight = std::max(getKernelHeight(upper), getKernelHeight(lower));
    const int width = std::min(upper.GetRect().Width(), lower.GetRect().Width());
    // For kernel heights of 10 and 12 and a smaller width of 400, the quality falls between 20 and
    // min(max(50, 20), 96) = 50. In narrow paragraphs, such as 80 wide, both ends become 20 and
    // the slope turns into a step.
    const CQualityRange<long long> range = {
        2 * smallHeight, std::min(std::max(width / 8, 2 * smallHeight), 8 * largeHeight)};
    if (upper.GetAlignment() == PA_Centre && lower.GetAlignment() == PA_Centre)
        return FallingQuality(std::abs(upper.GetMedianCentre() - lower.GetMedianCentre()), range);

    const auto isJustifiedLine = [](const CParagraph& paragraph) {
        return paragraph.GetLines().Size() == 1 && paragraph.GetAlignment() == PA_Justified;
    };
    // One such line is enough to skip the comparison of edges for the pair.
    if (isJustifiedLine(upper) || isJustifiedLine(lower))
        return CQuality::BestQuality;
    return calculateEdgesQuality(upper, lower, range);
}

// Gets only pairs of different kinds without a whole block, since calculatePairQuality has taken
// out the others. So after the first test exactly one of the two is regular, and its alignment
// decides what to compare.
CQuality calculateMixedKindsQuality(const CColumn& column, const CParagraph& upper, const CParagraph& lower) {
    if (upper.GetKind() != PK_Regular && lower.GetKind() != PK_Regular)
        return MinMixedKindsQuality;
    const TParagraphAlignment alignment = upper.GetKind() == PK_Regular ? upper.GetAlignment() : lower.GetAlignment();
    // There is no edge to compare, so the pair gets the fixed value.
    if (alignment == PA_None || alignment == PA_Centre)
        return MinMixedKindsQuality;
    if (upper.GetKind() == PK_OwnLayout || lower.GetKind() == PK_OwnLayout)
        return CQuality::BestQuality;

    const int width = column.GetAverageRight() - column.GetAverageLeft();
    // Much wider than for two paragraphs of one kind: in a column 400 wide the edges may differ by
    // 100 before the quality falls, and it is lowest at 400.
    const CQualityRange<long long> range = {width / 4, width};
    CQuality quality = CQuality::BestQuality;
    if (isLeftAligned(alignment))
        quality = FallingQuality(std::abs(upper.GetMedianLeft() - lower.GetMedianLeft()), range);
    if (isRightAligned(alignment))
        quality = quality * FallingQuality(std::abs(upper.GetMedianRight() - lower.GetMedianRight()), range);
    return quality | MinMixedKindsQuality;
}

// The order of the tests matters: two whole blocks are compared like any other pair of one kind,
// and only a block beside something else is judged by its gap.
CQuality calculatePairQuality(const CColumn& column, const CParagraph& upper, const CParagraph& lower) {
    if (upper.GetKind() == lower.GetKind())
        return calculateSameKindQuality(upper, lower);
    if (upper.GetKind() == PK_WholeBlock || lower.GetKind() == PK_WholeBlock)
        return calculateWholeBlockGapQuality(upper, lower);
    return calculateMixedKindsQuality(column, upper, lower);
}

// Rates neighbouring paragraphs: they must not lie in each other, and they must look alike where nothing cuts in.
CQuality calculateSequenceQuality(const CColumn& column) {
    const auto& objects = column.GetObjects();
    const auto isCut = [&column](const CParagraph& paragraph) {
        return isCutLeft(column, paragraph) || isCutRight(column, paragraph);
    };
    CQuality overlapsQuality = CQuality::BestQuality;
    CPieces pairs;
    for (int i = 1; i < objects.Size(); i++) {
        // Only direct neighbours form a pair, so a table or picture between two paragraphs
        // separates them.
        if (objects[i - 1]->GetType() != MOT_Paragraph || objects[i]->GetType() != MOT_Paragraph)
            continue;
        const auto& upper = Kst::ClassCast<const CParagraph>(objects[i - 1]);
        const auto& lower = Kst::ClassCast<const CParagraph>(objects[i]);
        const int kernelHeight = std::min(getKernelHeight(upper), getKernelHeight(lower));
        const int upperEnd = upper.GetLinesRect().Bottom;
        // With the upper lines ending at 300 and a kernel height of 10, the lower ones may begin
        // from 290 on without loss; at 270 the quality is lowest.
        const CQuality overlapQuality =
            RisingQuality(lower.GetLinesRect().Top, {upperEnd - 3 * kernelHeight, upperEnd - kernelHeight});
        // Overlaps count for every pair, also for those beside an incut, which are left out of the
        // comparison below.
        overlapsQuality = overlapsQuality * overlapQuality;
        // An incut moves the edges of a paragraph, so its alignment says nothing about its
        // neighbour. Each pair weighs as much as the height of both together, so a paragraph in
        // the middle counts in two pairs.
        if (!isCut(upper) && !isCut(lower))
            pairs.Add(
                {calculatePairQuality(column, upper, lower) * overlapQuality, lower.GetBottom() - upper.GetTop()});
    }
    // A single paragraph has no pairs and keeps the best quality here.
    return pairs.IsEmpty() ? overlapsQuality : CQuality::CombineQualities(pairs) * overlapsQuality;
}

// Both kinds go into one list and are rated together, which matches the sum of their heights in
// CalculateColumnQuality.
CQuality calculatePicturesQuality(const CColumn& column) {
    CPieces pieces;
    addPieces<CPictureDocumentModelObject>(
        column, MOT_Picture, [](const CPictureDocumentModelObject& picture) { return picture.GetQuality(); }, pieces);
    addPieces<CScreenshotDocumentModelObject>(
        column, MOT_Screenshot,
        [](const CScreenshotDocumentModelObject& screenshot) { return screenshot.GetQuality() | MinScreenshotQuality; },
        pieces);
    return CQuality::CombineGeometricQualities(pieces);
}

CQuality calculateCellsQuality(const CTableDocumentModelObject& table, Scrivo::IPageObjects* pageObjects) {
    // The table must have its structure set. The calculator also gets a pointer to the lines
    // inside it, so the structure has to stay alive during the call.
    const CTableStructure& structure = *table.GetTableInfo().Structure;
    CTableQualityCalculatorParams params;
    params.PageObjects = pageObjects;
    params.Lines = &structure.GetLines();
    params.SecondaryThresholds = true;
    params.AnalysisOptions = 0;
    params.IsDigitalPage = IsDigitalPage(*pageObjects->GetPageInfo());
    params.IsSourceImagePhoto = pageObjects->IsSourceImagePhoto();
    params.HasTextLayer = pageObjects->GetTextLayer() != nullptr;
    params.LanguageKind = pageObjects->GetPageInfo()->GetLanguageKind();
    // The argument is a mask of criteria with a single bit set, so only the geometry of the cells
    // is rated.
    return CTableQualityCalculator(structure, params).CalculateTableQuality(1u << TQC_CellsGeometry);
}

}

// Each kind of object is rated by itself, then the ratings are combined with the heights as
// weights. The factors for order and for alignment apply to paragraphs only, so in a column of 900
// rows of text and 100 of tables they touch the part that weighs 900.
CQuality CTextColumnQualityCalculator::CalculateColumnQuality(const CTextColumnDocumentModelObject& column) const {
    if (column.GetObjects().IsEmpty())
        return CQuality::WorstQuality;
    const CQuality paragraphsQuality = calculateSequenceQuality(column) * calculateParagraphsAlignmentQuality(column);
    const CQuality contentsQuality = combine<CTableOfContentsDocumentModelObject>(column, MOT_TableOfContents,
        [](const CTableOfContentsDocumentModelObject& contents) { return contents.GetQuality(); });
    const CQuality tablesQuality =
        combine<CTableDocumentModelObject>(column, MOT_Table, [this](const CTableDocumentModelObject& table) {
            // The quality of the table itself is multiplied by that of its cells, and the product
            // never falls below MinTableQuality.
            return std::max(table.GetQuality() * calculateCellsQuality(table, pageObjects.Ptr()), MinTableQuality);
        });
    const CQuality chartsQuality = combine<CChartDocumentModelObject>(
        column, MOT_Chart, [](const CChartDocumentModelObject& chart) { return chart.GetQuality(); });
    // Heights are summed by type, so the space between a picture and a screenshot is not counted.
    const int picturesHeight = calculateHeight(column, MOT_Picture) + calculateHeight(column, MOT_Screenshot);
    return CQuality::CombineGeometricQualities(CPieces{{paragraphsQuality, calculateHeight(column, MOT_Paragraph)},
        {contentsQuality, calculateHeight(column, MOT_TableOfContents)},
        {tablesQuality, calculateHeight(column, MOT_Table)}, {chartsQuality, calculateHeight(column, MOT_Chart)},
        {calculatePicturesQuality(column), picturesHeight},
        {CQuality::BestQuality, calculateHeight(column, MOT_IndependentCellsAgglomerate)}});
}

}
