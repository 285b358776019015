#include "Finders/Paragraphs/TextBlockMergeQualityCalculator.h"

#include "Finders/Paragraphs/LinesDivisionFeaturesCalculator.h"
#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <PageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian::TextBlockBuilder {

namespace {

constexpr int SameRowWeight = 4;
constexpr int MinTallKernelHeight = 15; // points

const char16_t* getClassifierName(TTextBlockBuilderMode mode) {
    switch (mode) {
    case TBM_Ordinary:
        return u"TextBlockBuilder.LineSeparationClassifier";
    case TBM_SaveAllText:
        return u"TextBlockBuilder.LineSeparationClassifier.SaveAllText";
    case TBM_TextExtraction:
        return u"TextBlockBuilder.LineSeparationClassifier.TextExtraction";
    }
    Kst::GenerateInternalError(std::source_location::current());
}

// On which sides of the barrier the part has lines. Both are enough to stop.
struct CSides {
    bool Left = false;
    bool Right = false;
};
CSides findSidesOfBarrier(const CTextBlockPart& part, const CSRect& barrier) {
    const int barrierCentre = (barrier.Left + barrier.Right) / 2;
    CSides sides;
    part.HasLineInRect({SHRT_MIN, barrier.Top, SHRT_MAX, barrier.Bottom}, [&](const CLineFragment& line) {
        const CSRect& rect = line.GetRect();
        const bool isInLine = rect.IncludesRect(barrier);
        const int centre = (rect.Left + rect.Right) / 2;
        sides.Left |= (isInLine ? centre : rect.Right) < barrierCentre;
        sides.Right |= (isInLine ? centre : rect.Left) > barrierCentre;
        return sides.Left && sides.Right;
    });
    return sides;
}

// Answers the median kernel height, weighted by the lengths of the lines; -1 without lines.
int getMedianKernelHeight(const CTextBlockPart& part) {
    Kst::CArray<CWeightedValue> heights;
    for (const CLineFragment* line : part.GetLines()) {
        const CSRect kernel = line->CalculateRoughKernelRect();
        heights.Add(line->IsVertical() ? CWeightedValue{kernel.Width(), kernel.Height()}
                                       : CWeightedValue{kernel.Height(), kernel.Width()});
    }
    return heights.IsEmpty() ? -1 : CalculateWeightedMedian(heights);
}

bool areKernelHeightsDifferent(const CTextBlockPart& a, const CTextBlockPart& b) {
    const int heightA = getMedianKernelHeight(a);
    const int heightB = getMedianKernelHeight(b);
    return heightA != -1 && heightB != -1 && std::abs(heightA - heightB) > std::min(heightA, heightB) / 4;
}

bool areOnSameRow(const CSRect& a, const CSRect& b) {
    const auto isCentreIn = [](const CSRect& rect, const CSRect& span) {
        const int centre = (rect.Top + rect.Bottom) / 2;
        return !span.IsEmpty() && span.Top <= centre && centre < span.Bottom;
    };
    return isCentreIn(a, b) && isCentreIn(b, a);
}

// Whether another line of the part stands between two lines in a row.
bool isLineBetween(const CSRect& a, const CSRect& b, const CTextBlockPart& part) {
    const CSRect gap(
        std::min(a.Right, b.Right), std::max(a.Top, b.Top), std::max(a.Left, b.Left), std::min(a.Bottom, b.Bottom));
    Kst::Check(gap.Left <= gap.Right);
    return !gap.IsEmpty() &&
        part.HasLineInRect(gap, [](const CLineFragment& line) { return !line.GetRect().IsEmpty(); });
}

}

CTextBlockMergeQualityCalculator::CTextBlockMergeQualityCalculator(const CParams& params,
    const CTextBlockPartsContainer& container, const Scrivo::IPageObjects& pageObjects,
    const CRectangularAreasMapBody& barriers, const CTextStatistics& statistics)
    : params(params),
      container(container),
      extractedObjects(*pageObjects.GetExtractedObjects()),
      barriers(barriers),
      statistics(statistics),
      resolution(extractedObjects.GetResolution()),
      isCjkPage(IsCjkLanguageKind(pageObjects.GetPageInfo()->GetLanguageKind())),
      isDigitalPage(IsDigitalPage(*pageObjects.GetPageInfo())) {
    Kst::CUnicodeString name = getClassifierName(params.Mode);
    if (params.IsAccurate)
        name += u".Accurate";
    classifier = CClassifiersManager::GetObject().GetClassifier(u"TextBlockBuilder", name);
    target = classifier->GetTargetIndexAssociatedWith(u"NotDivisible");
}

CQuality CTextBlockMergeQualityCalculator::CalculateMergeQuality(CTextBlockPart& a, CTextBlockPart& b, CQuality) {
    if (!isMergeAllowed(a, b))
        return CQuality::WorstQuality;
    Kst::CFastArray<CQualityPerPiece, 32> pieces;
    Kst::CFastArray<CLineFragment*, 32> nearbyLines;
    Kst::CFastArray<CLineFragment*, 32> reachingLines;
    a.GetLinesInRect(container.GetReachingRect(b.GetRect()), reachingLines);
    for (CLineFragment* first : reachingLines) {
        const CSRect neighbourhood = container.GetNeighbourhoodRect(first->GetRect());
        if (!neighbourhood.Intersects(b.GetRect()))
            continue;
        nearbyLines.DeleteAll();
        b.GetLinesInRect(neighbourhood, nearbyLines);
        for (CLineFragment* second : nearbyLines) {
            if (!neighbourhood.Intersects(second->GetRect()) || !isPairOfNeighbours(*first, *second, a, b))
                continue;
            long long weight = first->GetRect().Area() + second->GetRect().Area();
            if (areOnSameRow(first->GetRect(), second->GetRect()))
                weight *= SameRowWeight;
            pieces.Add({calculatePairQuality(*first, *second, a, b), weight});
        }
    }
    return CQuality::CombineQualities(pieces);
}

bool CTextBlockMergeQualityCalculator::isMergeAllowed(const CTextBlockPart& a, const CTextBlockPart& b) const {
    const CLineFragment& first = *a.GetLines().First();
    const CLineFragment& second = *b.GetLines().First();
    if (first.IsVertical() != second.IsVertical() || first.IsInverted() != second.IsInverted())
        return false;
    const bool areApart = !DoRectsOverlap(a.GetRect(), b.GetRect());
    if (areApart && isThirdPartBetween(a, b)) // which is quickly told, and often so
        return false;
    if (isBarrierBetween(a, b) || (params.IsKernelHeightTest && areKernelHeightsDifferent(a, b)))
        return false;
    if (areApart && (isTallLineBesideLines(a, b) || isTallLineBesideLines(b, a)))
        return false;
    return doKernelsOverlap(a, b);
}

bool CTextBlockMergeQualityCalculator::isBarrierBetween(const CTextBlockPart& a, const CTextBlockPart& b) const {
    Kst::CFastArray<const CRectangularArea*, 16> found;
    barriers.FindAreasInRect(UniteRects(a.GetRect(), b.GetRect()), found);
    return std::ranges::any_of(found, [&](const CRectangularArea* area) {
        const CSRect& barrier = area->GetRect();
        if (params.IsSimpleBarrierTest) {
            return barrier.Height() > barrier.Width()
                ? OverlapVertically(barrier, a.GetRect()) && OverlapVertically(barrier, b.GetRect())
                : OverlapHorizontally(barrier, a.GetRect()) && OverlapHorizontally(barrier, b.GetRect());
        }
        if (barrier.Width() > 5 * barrier.Height())
            return false;
        const bool isASmaller = a.GetLines().Size() < b.GetLines().Size();
        const CSides smallerSides = findSidesOfBarrier(isASmaller ? a : b, barrier);
        if (!smallerSides.Left && !smallerSides.Right)
            return false;
        const CSides largerSides = findSidesOfBarrier(isASmaller ? b : a, barrier);
        return (smallerSides.Left && largerSides.Right) || (smallerSides.Right && largerSides.Left);
    });
}

bool CTextBlockMergeQualityCalculator::isThirdPartBetween(const CTextBlockPart& a, const CTextBlockPart& b) const {
    return container.GetMap().HasAreaInRect(UniteRects(a.GetRect(), b.GetRect()),
        [&](const CRectangularArea& area) { return area.GetRect() != a.GetRect() && area.GetRect() != b.GetRect(); });
}

// Whether the first part has a line of large letters with several lines of the other one beside it. Such a line is a
// text of its own.
bool CTextBlockMergeQualityCalculator::isTallLineBesideLines(
    const CTextBlockPart& tall, const CTextBlockPart& other) const {
    if (other.GetLines().Size() < 2 || !OverlapVertically(tall.GetRect(), other.GetRect()))
        return false;
    const int minHeight = ConvertPointsToPixels(MinTallKernelHeight, resolution);
    const int maxGap = ConvertPointsToPixels(Kst::rational(1), resolution);
    const int minLength = 2 * statistics.LineHeight / 3;
    for (const CLineFragment* line : tall.GetLines()) {
        const CSRect& rect = line->GetRect();
        if (line->GetKernelHeight() < minHeight || !OverlapVertically(rect, other.GetRect()))
            continue;
        Kst::CFastArray<CShortInterval, 16> rows;
        for (const CLineFragment* otherLine : other.GetLines()) {
            const CSRect& otherRect = otherLine->GetRect();
            if (OverlapVertically(rect, otherRect))
                rows.Add({std::max(rect.Top, otherRect.Top), std::min(rect.Bottom, otherRect.Bottom)});
        }
        MergeIntervals(rows, maxGap);
        if (rows.Size() >= 2 && rows.Last().Length() > minLength && rows[rows.Size() - 2].Length() > minLength)
            return true;
    }
    return false;
}

CSRect CTextBlockMergeQualityCalculator::getKernelRect(CLineFragment& line) const {
    if (line.GetKernelRect().IsEmpty()) {
        int upper = -1;
        int base = -1;
        line.CalculateKernelByLetters(isCjkPage, isDigitalPage, upper, base);
        Kst::Check(upper != -1 && base != -1);
        line.SetKernelLines(upper, base);
    }
    return line.GetKernelRect();
}

// Whether the parts have lines that stand in a row, or one above the other.
bool CTextBlockMergeQualityCalculator::doKernelsOverlap(const CTextBlockPart& a, const CTextBlockPart& b) const {
    if (!OverlapHorizontally(a.GetRect(), b.GetRect()) && !OverlapVertically(a.GetRect(), b.GetRect()))
        return false;
    for (CLineFragment* first : a.GetLines()) {
        const CSRect firstKernel = getKernelRect(*first);
        for (CLineFragment* second : b.GetLines()) {
            const CSRect secondKernel = getKernelRect(*second);
            if (OverlapHorizontally(firstKernel, secondKernel) || OverlapVertically(firstKernel, secondKernel))
                return true;
        }
    }
    return false;
}

// Whether no other line stands between two lines in a row.
bool CTextBlockMergeQualityCalculator::isPairOfNeighbours(
    const CLineFragment& first, const CLineFragment& second, const CTextBlockPart& a, const CTextBlockPart& b) const {
    const CSRect& firstRect = first.GetRect();
    const CSRect& secondRect = second.GetRect();
    if (DoRectsOverlap(firstRect, secondRect) || !areOnSameRow(firstRect, secondRect))
        return true;
    return !isLineBetween(firstRect, secondRect, a) && !isLineBetween(firstRect, secondRect, b);
}

unsigned CTextBlockMergeQualityCalculator::CLinesPairHash::GetHash(const CLinesPair& pair) {
    constexpr std::uint64_t Factor = 0x9E3779B97F4A7C15;
    const auto first = reinterpret_cast<std::uintptr_t>(pair.first);
    const auto second = reinterpret_cast<std::uintptr_t>(pair.second);
    return static_cast<unsigned>((first * Factor + second) * Factor >> 32);
}

CQuality CTextBlockMergeQualityCalculator::calculatePairQuality(
    CLineFragment& first, CLineFragment& second, const CTextBlockPart& a, const CTextBlockPart& b) {
    const CLinesPair pair(&first, &second);
    if (const CQuality* quality = cache.Find(pair))
        return *quality;
    Kst::Check(statistics.LineHeight >= 1);
    const CLinesDivisionFeaturesCalculator calculator{
        extractedObjects, statistics, container, first, second, a, b, isCjkPage};
    const CObjectFeatures features = calculator.CalculateFeatures(classifier->GetDescription().FeaturesSet);
    return cache.Add(pair, classifier->GetTargetQuality(features, target));
}

}
