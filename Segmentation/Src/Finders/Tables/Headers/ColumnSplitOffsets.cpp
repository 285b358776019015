/*
 * Ranks, for one column split, the header rows at which its cut may begin. Generate compares the
 * possible offsets in pairs and keeps the ranking by header height and split, as the search asks
 * for the same pair on many paths. A comparison of two offsets looks at the rows between them,
 * since the cuts differ only there. It adds points for drawn parts, rules and white gaps that
 * support the cut and takes off points for words in its way.
 */
#include "Finders/Tables/Headers/ColumnSplitOffsets.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr int MaxPoints = 100;

// The product is made in 64 bits to avoid overflow, and an empty whole counts as 1 to avoid a
// division by zero. For 100 points, 30 of 120 gives 25.
int scale(int points, int part, int whole) {
    return DivideRounded(1ll * points * part, std::max(whole, 1));
}

}

const Kst::CArray<CPenalizedIndex>& CColumnSplitOffsetsGenerator::Generate(int headerRowsCount, int splitIndex) {
    Kst::Check(headerRowsCount >= 1);
    const CSPoint key(headerRowsCount, splitIndex);
    if (const Kst::CArray<CPenalizedIndex>* const known = offsets.Find(key))
        return *known;
    Kst::CArray<int> candidates;
    // Both extremes come first, then the offsets between them: three header rows give 0, 3, 1, 2.
    candidates.Add(0);
    candidates.Add(headerRowsCount);
    for (int i = 1; i < headerRowsCount; i++)
        candidates.Add(i);
    Kst::CMap<CSPoint, int> scores;
    // Each unordered pair is compared once. The reverse order gets the negated score, so that the
    // two directions cannot contradict each other.
    const auto getScore = [&](int a, int b) {
        const CSPoint pair(std::min(a, b), std::max(a, b));
        const int* score = scores.Find(pair);
        if (score == nullptr) {
            scores.Add(pair, compare(headerRowsCount, splitIndex, pair.X, pair.Y));
            score = scores.Find(pair);
        }
        return a < b ? *score : -*score;
    };
    Kst::CArray<CPenalizedIndex> ranked;
    RankCandidates(candidates, params.AnalysisLevel == 0, getScore, ranked);
    offsets.Add(key, ranked);
    return offsets.Get(key);
}

int CColumnSplitOffsetsGenerator::getRowTop(int row) const {
    if (row == 0)
        return params.Rect.Top;
    // Row i begins at split i - 1. With three splits, row 3 begins at the last one and row 4
    // stands for the bottom of the table.
    return row > params.HorzSplitPoints.Size() ? params.Rect.Bottom : params.HorzSplitPoints[row - 1]->GetPosition();
}

int CColumnSplitOffsetsGenerator::compare(int headerRowsCount, int splitIndex, int a, int b) const {
    const CSplitPoint& splitPoint = *params.VertSplitPoints[splitIndex];
    const CShortInterval extent = {splitPoint.GetLeft(), splitPoint.GetRight()};
    // The rows from a to b - 1, in the two columns that meet at the split.
    const CGridRange band = {a, b - 1, splitIndex, splitIndex + 1};
    const CShortInterval rows = {getRowTop(a), getRowTop(b)};
    int maxRuleGap = 0;
    // Looks at the rules below the rows of the band, including the one at b but not the one at a.
    // There must be a horizontal split below the last header row.
    for (int row = a + 1; row <= b; row++)
        maxRuleGap = std::max(maxRuleGap, getMaxRuleGap(*params.HorzSplitPoints[row - 1], extent));
    const int position = splitPoint.GetPosition();
    return scale(MaxPoints, GetCoveredLength(params, splitPoint, rows), rows.Length()) +
        compareRules(splitPoint, headerRowsCount, a, b, band) + scale(MaxPoints, maxRuleGap, extent.Length()) +
        ConvertToPoints(rateGaps(band, splitPoint)) -
        ConvertToPoints(GetOppositeQuality(rateCrossingWords(band, {position, position + 1})));
}

// Compares two rows at which a cut may begin. A rule above the rows speaks for a cut through them, one below against
// it.
int CColumnSplitOffsetsGenerator::compareRules(
    const CSplitPoint& splitPoint, int headerRowsCount, int a, int b, const CGridRange& band) const {
    // At the top of the table there is no split to read, as its index would be -1. At the full
    // header height the comparison is left out as well.
    if (a == 0 || b == headerRowsCount)
        return 0;
    const int position = splitPoint.GetPosition();
    const CShortInterval interval = {std::max<int>(splitPoint.GetLeft(), position - params.LineHeight),
        std::min<int>(splitPoint.GetRight(), position + params.LineHeight)};
    const CQuality quality = rateCrossingWords(band, interval);
    const auto getDrawnLength = [&](int row) {
        return GetSplitPointLengthByKindsInInterval(*params.HorzSplitPoints[row - 1], ExplicitKinds, interval);
    };
    const int difference = getDrawnLength(a) - getDrawnLength(b);
    // Words that cross the split weaken the argument from rules. The length is scaled without its
    // sign, which the next line restores.
    const int length = static_cast<int>(quality.Scale(std::abs(difference)));
    return scale(MaxPoints, difference >= 0 ? length : -length, splitPoint.GetRect().Width());
}

// The widest part of the interval that a rule, if there is one, leaves white.
int CColumnSplitOffsetsGenerator::getMaxRuleGap(
    const CSplitPoint& horzSplitPoint, const CShortInterval& interval) const {
    Kst::CFastArray<CShortInterval, 16> drawn;
    for (const CSplitPointPart& part : horzSplitPoint.GetParts()) {
        const CShortInterval extent = {part.Rect.Left, part.Rect.Right};
        if ((part.Kind & ExplicitKinds) != 0 && !part.Rect.IsEmpty() && GetCommonLength(extent, interval) > 0)
            drawn.Add(extent);
    }
    // Without a rule there is no gap to speak of. Returning the full width here would count a
    // missing rule as the strongest support.
    if (drawn.IsEmpty())
        return 0;
    ClipIntervals(interval, drawn);
    MergeIntervals(drawn, 0);
    // The margins count like the gaps between rules. In an interval from 100 to 140, rules at 90
    // to 110 and 125 to 160 are clipped at its ends and leave a gap of 15.
    int maxGap = std::max(drawn.First().Begin - interval.Begin, interval.End - drawn.Last().End);
    for (int i = 1; i < drawn.Size(); i++)
        maxGap = std::max(maxGap, drawn[i].Begin - drawn[i - 1].End);
    return maxGap;
}

// Rates how little words reach into the interval.
CQuality CColumnSplitOffsetsGenerator::rateCrossingWords(const CGridRange& band, const CShortInterval& interval) const {
    const CSRect rect = words.GetRangeRect(band);
    int maxDepth = 0;
    for (auto it = words.GetObjects(band); it.GetCurrent() != nullptr && maxDepth < params.LineHeight; it.Advance()) {
        const CSRect& word = it.GetCurrent()->GetRect();
        const int overlap = std::min(word.Bottom, rect.Bottom) - std::max(word.Top, rect.Top);
        // A word counts when at least a third of its height lies in the band. Its depth is
        // measured from the side where it reaches in less: for an interval from 200 to 201, a word
        // from 150 to 206 has depth 6. From one line height on the rating cannot fall further,
        // which also ends the loop.
        if (!word.IsEmpty() && 3 * overlap >= word.Height() && word.Left < interval.End && interval.Begin < word.Right)
            maxDepth = std::max(maxDepth, std::min(interval.End - word.Left, word.Right - interval.Begin));
    }
    return FallingQuality(maxDepth, {0, params.LineHeight});
}

// Rates how much gaps support the cut, which should be high and wide and lie at it.
CQuality CColumnSplitOffsetsGenerator::rateGaps(const CGridRange& band, const CSplitPoint& splitPoint) const {
    const CSRect rect = gaps.GetRangeRect(band);
    const int unit = params.LineHeight;
    CQuality best = CQuality::WorstQuality;
    for (auto it = gaps.GetObjects(band); it.GetCurrent() != nullptr && best < CQuality::BestQuality; it.Advance()) {
        const CSRect& gap = it.GetCurrent()->GetRect();
        if (rect.IncludesRect(gap))
            best = std::max(best,
                GetTentCoverage(splitPoint, {gap.Left, gap.Right}, unit) * RisingQuality(gap.Height(), {0, unit / 2}) *
                    RisingQuality(gap.Width(), {unit, 3 * unit}));
    }
    return best;
}

}
