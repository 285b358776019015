/*
 * Weighs two possible ends of a strip against each other by cut quality, cut height, better cuts
 * run over, tall boxes held and, in areas that are not rectangular, the outline. The constructor
 * reduces each split point to plain numbers and builds running counts and a table of maxima. After
 * that a comparison takes a fixed number of steps, however far apart the cuts are. Cuts are
 * addressed by their index in the split points, which must run from top to bottom.
 */
#include "Finders/TextColumns/Analysis/ArcsComparer.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Context.h"
#include <algorithm>
#include <bit>
#include <cmath>
#include <IntervalTools.h>
#include <limits>
#include <QualityRamps.h>
#include <Region.h>

namespace Folian::TextColumnAnalysis {

namespace {

constexpr int MinTallBoxHeight = 10; // kernel heights
constexpr int BestQuality = 1024;
constexpr int MinGoodCutQuality = 512;

// Scales 0..1024 to 0..100 and rounds: 512 gives 50, 1024 gives 100.
int toPreference(int quality) {
    return (quality * CArcsComparer::MaxPreference + BestQuality / 2) / BestQuality;
}

// By how much the larger value exceeds the smaller one: the best from twice the value on.
int calculateExcess(int larger, int smaller) {
    // For 30 against 20 this is 10 * 1024 / 20 = 512. A smaller value of 0 takes the first branch,
    // so nothing is divided by 0.
    return larger >= 2 * smaller ? BestQuality : (larger - smaller) * BestQuality / smaller;
}

int calculateFreeWidth(const CSplitPoint& splitPoint) {
    Kst::CArray<CShortInterval> rules;
    for (const CSeparatorVariant& separator : splitPoint.AlongSeparators)
        rules.Add({separator.GetLeft(), separator.GetRight()});
    RemoveEmptyIntervals(rules);
    // Merged first, so that rules lying over each other do not count twice.
    MergeIntervals(rules, 0);
    const CQuality coverage = RisingQuality(CalculateIntervalsLength(rules), {0, splitPoint.Rect.Width()});
    return BestQuality - coverage.GetValue();
}

}

CArcsComparer::CArcsComparer(const CContext& context, const Kst::CPointerArray<CSplitPoint>& splitPoints)
    : areaRect(context.GetRegion().GetBoundingRect()),
      area(context.GetRegion().GetArea()),
      isAreaRectangular(context.GetRegion().IsRectangular()) {
    for (const CSplitPoint* splitPoint : splitPoints) {
        CCut cut;
        cut.Middle = splitPoint->GetMiddle();
        cut.Height = splitPoint->Interval.Length();
        cut.Quality = splitPoint->Quality.ToInt();
        cut.FreeWidth = calculateFreeWidth(*splitPoint);
        cut.IsAreaBound = splitPoint->IsAreaBound;
        // Counting pixels is needed for `compareShapes` alone, which rectangular areas skip.
        if (!isAreaRectangular) {
            cut.AreaAbove =
                context.GetRegion().GetPixelCountInRect({areaRect.Left, areaRect.Top, areaRect.Right, cut.Middle});
        }
        cuts.Add(cut);
    }
    // Both steps read the finished `cuts`, so they come after the loop.
    prepareBoxes(context);
    prepareMaxQualities();
}

void CArcsComparer::prepareBoxes(const CContext& context) {
    const int minHeight = MinTallBoxHeight * context.GetObjects().GetMedianKernelHeight();
    Kst::CArray<CShortInterval> boxes;
    for (const CSeparatorsBox& box : context.GetObjects().GetSeparatorsBoxes()) {
        if (box.Rect.Height() >= minHeight)
            boxes.Add({box.Rect.Top, box.Rect.Bottom});
    }
    // Nested or overlapping boxes become one, which leaves the boxes apart from each other.
    // `rateBoxes` relies on that when it subtracts counts.
    MergeIntervals(boxes, 0);
    for (CCut& cut : cuts) {
        for (const CShortInterval& box : boxes) {
            // A box over rows 100 to 200 counts as neither begun nor ended for a cut at 100, and
            // as both for a cut at 200.
            cut.BoxesBegunAbove += box.Begin < cut.Middle;
            cut.BoxesEndedAbove += box.End <= cut.Middle;
        }
    }
}

// Level k holds at index i the best quality of the 2^k cuts from i on, built from two halves of
// the level before. Five cuts give levels of 5, 4 and 2 entries.
void CArcsComparer::prepareMaxQualities() {
    maxQualities.Add({});
    for (const CCut& cut : cuts)
        maxQualities.Last().Add(cut.Quality);
    for (int length = 1; 2 * length <= cuts.Size(); length *= 2) {
        const Kst::CArray<int>& halves = maxQualities.Last();
        Kst::CArray<int> next;
        for (int i = 0; i + 2 * length <= cuts.Size(); i++)
            next.Add(std::max(halves[i], halves[i + length]));
        // Added only when `next` is complete, because a growing array may move the level that
        // `halves` refers to.
        maxQualities.Add(std::move(next));
    }
}

inline int CArcsComparer::getMaxQuality(int begin, int end) const {
    if (begin >= end)
        return 0;
    // Two stretches of a power of two cover the range and may overlap, which does not matter for a
    // maximum. For [3, 8) the level is 2, and the stretches begin at 3 and 4.
    const int level = std::bit_width(static_cast<unsigned>(end - begin)) - 1;
    return std::max(maxQualities[level][begin], maxQualities[level][end - (1 << level)]);
}

inline int CArcsComparer::compareQualities(const CCut& a, const CCut& b) {
    if (a.Quality == b.Quality)
        return 0;
    return a.Quality > b.Quality ? toPreference(calculateExcess(a.Quality, b.Quality))
                                 : -toPreference(calculateExcess(b.Quality, a.Quality));
}

// Prefers the strip that ends at the higher cut. A rule along the lower one makes up for its height.
inline int CArcsComparer::compareHeights(const CCut& a, const CCut& b) {
    if (a.IsAreaBound || b.IsAreaBound)
        return 0;
    // Heights of 30 and 20 give 50 when no rule runs along the lower cut, and 25 when its free
    // width is 512.
    return a.Height >= b.Height ? toPreference(calculateExcess(a.Height, b.Height) * b.FreeWidth / BestQuality)
                                : -toPreference(calculateExcess(b.Height, a.Height) * a.FreeWidth / BestQuality);
}

// Speaks against the longer strip when it runs over a cut that is clearly better than those inside the shorter one.
inline int CArcsComparer::compareSkippedCuts(int from, int a, int b) const {
    if (a > b)
        return -compareSkippedCuts(from, b, a);
    // Includes `a` but not `b`: the longer strip runs over `a` and ends at `b`.
    const int skipped = getMaxQuality(a, b);
    if (skipped <= MinGoodCutQuality)
        return 0;
    const int base = std::max(MinGoodCutQuality, getMaxQuality(from + 1, a));
    // With 768 skipped and a base of 512 this is 256 * 1024 / 512 = 512, a preference of 50. The
    // divisor is above 0, as the base is below a quality that is at most 1024.
    return skipped <= base ? 0 : toPreference((skipped - base) * BestQuality / (BestQuality - base));
}

// Rates the strip by its tall boxes, of which it should not hold several.
inline int CArcsComparer::rateBoxes(const CCut& from, const CCut& to) {
    // Only boxes that lie wholly between the cuts count. One that runs across `from` is subtracted
    // again, so the count can even fall below 0.
    const int count = to.BoxesEndedAbove - from.BoxesBegunAbove;
    return count <= 1 ? MaxPreference : count == 2 ? MaxPreference / 2 : 0;
}

int CArcsComparer::Compare(int from, int a, int b) const {
    const CCut& cutA = cuts[a];
    const CCut& cutB = cuts[b];
    // Each term lies within the maximum on its own, so two weaker ones can outweigh a strong one
    // before the sum is clamped.
    int preference = compareQualities(cutA, cutB) + compareHeights(cutA, cutB) + compareSkippedCuts(from, a, b) +
        rateBoxes(cuts[from], cutA) - rateBoxes(cuts[from], cutB);
    if (!isAreaRectangular)
        preference += compareShapes(cuts[from], cutA, cutB);
    return std::clamp(preference, -MaxPreference, MaxPreference);
}

// Compares what `Compare` reads of the nearer cut. Equal maxima mean that no cut from `a` up to
// `b` is good enough to raise the penalty for running over it. The pixels above are not compared,
// hence the demand for a rectangular area.
bool CArcsComparer::AreAlike(int from, int a, int b) const {
    const CCut& cutA = cuts[a];
    const CCut& cutB = cuts[b];
    return isAreaRectangular && cutA.Quality == cutB.Quality && cutA.Height == cutB.Height &&
        cutA.FreeWidth == cutB.FreeWidth && cutA.IsAreaBound == cutB.IsAreaBound &&
        cutA.BoxesEndedAbove == cutB.BoxesEndedAbove &&
        std::max(getMaxQuality(from + 1, a), MinGoodCutQuality) ==
        std::max(getMaxQuality(from + 1, b), MinGoodCutQuality);
}

// How unevenly the area fills the rows of its bounding rectangle, weighted by their part of all below the first cut.
double CArcsComparer::calculateImpurity(const CCut& from, int top, int bottom, long long pixels) const {
    const double rectArea = static_cast<double>(areaRect.Width()) * (bottom - top);
    if (rectArea <= 0)
        return 0;
    // Rows that are full or empty give 0, and rows filled by half give the most, 0.5 before the
    // weighting by height.
    const double share = static_cast<double>(pixels) / rectArea;
    return static_cast<double>(bottom - top) / (areaRect.Bottom - from.Middle) * 2 * share * (1 - share);
}

// Tells how much impurity vanishes when the rest of the area is split at `to`. A cut at the bound
// of the area earns nothing.
double CArcsComparer::calculateGain(const CCut& from, const CCut& to, double total) const {
    if (to.IsAreaBound)
        return 0;
    return total - calculateImpurity(from, from.Middle, to.Middle, to.AreaAbove - from.AreaAbove) -
        calculateImpurity(from, to.Middle, areaRect.Bottom, area - to.AreaAbove);
}

// The cut that explains the outline of the area is the better one.
int CArcsComparer::compareShapes(const CCut& from, const CCut& a, const CCut& b) const {
    // Keeps the divisor in `calculateImpurity` above 0.
    if (from.Middle >= areaRect.Bottom)
        return 0;
    const double total = calculateImpurity(from, from.Middle, areaRect.Bottom, area - from.AreaAbove);
    // Nothing is left to explain when the outline is even, and the total is a divisor below.
    if (std::abs(total) <= std::numeric_limits<double>::epsilon())
        return 0;
    const double gainA = calculateGain(from, a, total);
    const double gainB = calculateGain(from, b, total);
    // Gains that differ by up to 20% of the total count as equal, and from 40% on the preference
    // is full. A difference of 30% gives about 50.
    const double difference = std::clamp((std::abs(gainA - gainB) / total - 0.2) / 0.2, 0.0, 1.0);
    const int preference = toPreference(static_cast<int>(difference * BestQuality));
    return gainB < gainA ? preference : -preference;
}

}
