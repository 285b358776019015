/*
 * Ranks the horizontal cuts of a table by how well each would serve as the end of the header.
 * GenerateHeaderBodySplits takes the index of each cut as a candidate, builds one comparator and
 * hands its Compare to RankCandidates, which orders the candidates and derives their penalties.
 * Compare adds up points for position, rules, height, cut text and column rules that end at the
 * cut. The comparator keeps a reference to params, so params must outlive it.
 */
#include "Finders/Tables/Headers/HeaderBodySplits.h"

#include <algorithm>
#include <Histogram.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

constexpr int MaxPoints = 100;

// Cuts far apart can't be compared well.
CQuality rateRowDistance(int first, int second) {
    return FallingQuality(std::abs(first - second), {5, 14});
}

}

CHeaderBodySplitsComparator::CHeaderBodySplitsComparator(const CTableHeaderAnalysisCommonParams& params)
    : params(params) {
    const auto getThickness = [](const Kst::CPtr<CSplitPoint>& splitPoint) { return splitPoint->GetRect().Height(); };
    usualThickness = MedianOf(params.HorzSplitPoints, getThickness, 0);
}

int CHeaderBodySplitsComparator::Compare(int first, int second) const {
    Kst::Check(first != second);
    // From here on first is the upper cut, which countRulesBetween relies on. The swap also makes
    // Compare(a, b) exactly -Compare(b, a); RankCandidates inserts by one direction and takes
    // penalties from the other, so they would otherwise not fit together.
    if (first > second)
        return -Compare(second, first);
    // The upper cut gains with distance: 5 rows apart give about half of these points, 10 or more
    // give all. Penalties of the second cut count for the first one, and its bonus counts against
    // it.
    const int score = ConvertToPoints(RisingQuality(second - first, {0, 10})) +
        ConvertToPoints(RisingQuality(countRulesBetween(first, second), {0, 2})) + compareDrawnLengths(first, second) +
        compareThicknesses(first, second) + calculateCutTextPenalty(second) - calculateCutTextPenalty(first) +
        calculateEndingSeparatorsBonus(first) - calculateEndingSeparatorsBonus(second);
    return std::clamp(score, -MaxPoints, MaxPoints);
}

int CHeaderBodySplitsComparator::countRulesBetween(int first, int second) const {
    int count = 0;
    for (int i = first + 1; i < second; i++)
        count += IsExplicitAcrossAllColumns(params, getSplitPoint(i));
    return count;
}

int CHeaderBodySplitsComparator::compareDrawnLengths(int first, int second) const {
    const CShortInterval extent = {params.Rect.Left, params.Rect.Right};
    const int difference = GetCoveredLength(params, getSplitPoint(first), extent) -
        GetCoveredLength(params, getSplitPoint(second), extent);
    const int points =
        ConvertToPoints(RisingQuality(std::abs(difference), {0, params.Rect.Width()}) * rateRowDistance(first, second));
    return difference >= 0 ? points : -points;
}

int CHeaderBodySplitsComparator::compareThicknesses(int first, int second) const {
    if (getSplitPoint(first).IsDrawn() && getSplitPoint(second).IsDrawn())
        return 0;
    // With a usual thickness of 12, a difference up to 6 gives nothing and one of 24 gives full
    // points, if the cuts are near each other.
    const int difference = getSplitPoint(first).GetRect().Height() - getSplitPoint(second).GetRect().Height();
    const int points = ConvertToPoints(
        RisingQuality(std::abs(difference), {usualThickness / 2, 2 * usualThickness}) * rateRowDistance(first, second));
    return difference >= 0 ? points : -points;
}

int CHeaderBodySplitsComparator::calculateCutTextPenalty(int index) const {
    const CSplitPoint& splitPoint = getSplitPoint(index);
    if (IsExplicitAcrossAllColumns(params, splitPoint))
        return 0;
    auto lines = params.Lines->FindInRect<CLineFragment>(splitPoint.GetRect());
    int penalty = 0;
    for (const CLineFragment* line : lines) {
        const int overlap =
            std::min(line->GetBottom(), splitPoint.GetBottom()) - std::max(line->GetTop(), splitPoint.GetTop());
        // At a line height of 40, an overlap of 10 is still free and one of 40 costs full points.
        penalty += ConvertToPoints(RisingQuality(overlap, {params.LineHeight / 4, params.LineHeight}));
    }
    return std::min(penalty, MaxPoints);
}

// Answers a bonus for rules between columns that end at this cut, as those of a header often do.
int CHeaderBodySplitsComparator::calculateEndingSeparatorsBonus(int index) const {
    const CSRect& rect = getSplitPoint(index).GetRect();
    const auto count = std::ranges::count_if(params.VertSplitPoints, [&rect](const Kst::CPtr<CSplitPoint>& splitPoint) {
        const int bottom = splitPoint->GetPartsRect(ExplicitKinds).Bottom;
        return !rect.IsEmpty() && splitPoint->IsDrawn() && rect.Top <= bottom && bottom < rect.Bottom;
    });
    // With 8 column cuts 5 endings are enough and 2 give nothing; with 4 cuts all 4 must end here
    // for the full bonus.
    const int enough = std::min(params.VertSplitPoints.Size(), 5);
    return ConvertToPoints(RisingQuality(static_cast<int>(count), {enough / 2, enough}));
}

void GenerateHeaderBodySplits(const CTableHeaderAnalysisCommonParams& params, Kst::CArray<CPenalizedIndex>& splits) {
    Kst::CArray<int> candidates;
    for (int i = 0; i < params.HorzSplitPoints.Size(); i++)
        candidates.Add(i);
    // RankCandidates reads the first candidate in the quick analysis, so it must not get an empty
    // list.
    if (candidates.IsEmpty())
        return;
    const CHeaderBodySplitsComparator comparator(params);
    RankCandidates(
        candidates, params.AnalysisLevel == 0, [&](int a, int b) { return comparator.Compare(a, b); }, splits);
}

}
