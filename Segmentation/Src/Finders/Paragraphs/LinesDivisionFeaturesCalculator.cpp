/*
 * Turns a pair of lines from different parts into numeric features for judging whether they belong
 * to one text block. Small functions each measure one aspect of the pair, such as gaps, edges,
 * kernels, separators or text quality, and the table near the end binds them to feature names.
 * CalculateFeatures passes the pair itself as the argument of those functions, so they share no
 * state beyond what the pair refers to. Many features make sense only for lines side by side, or
 * only for lines one above the other, and return 0 in the other case. Not all results stay between
 * 0 and 1: quartiles and ratios come out raw.
 */
#include "Finders/Paragraphs/LinesDivisionFeaturesCalculator.h"

#include "Finders/Separators/SeparatorCoverage.h"
#include <algorithm>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <FeaturesTable.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian::TextBlockBuilder {

namespace {

using CPair = CLinesDivisionFeaturesCalculator;

// Stands in for the quotient of line height and deviation where that would divide by zero or have
// nothing to average.
constexpr double NoSpread = 1000;
// Only getWhiteSeparatorHeight applies this bound; the other features weigh or ignore the quality
// of a separator instead of cutting it off.
const CQuality MinWhiteSeparatorQuality = 512;

double toFeature(CQuality quality) {
    return quality.ToDouble();
}

const CSRect& getFirstRect(const CPair& pair) {
    return pair.FirstLine.GetRect();
}
const CSRect& getSecondRect(const CPair& pair) {
    return pair.SecondLine.GetRect();
}
// Both conditions are needed: the lines share no columns but do share rows. Lines placed
// diagonally, with neither in common, do not count as side by side.
bool areLinesSideBySide(const CPair& pair) {
    return !OverlapHorizontally(getFirstRect(pair), getSecondRect(pair)) &&
        OverlapVertically(getFirstRect(pair), getSecondRect(pair));
}
int getHorzGap(const CPair& pair) {
    return CalculateHorzGap(getFirstRect(pair), getSecondRect(pair));
}

// The rough kernels of the two lines.
struct CKernels {
    // The kernels are calculated anew for each object, so a function that needs them several times
    // keeps one object.
    explicit CKernels(const CPair& pair)
        : First(pair.FirstLine.CalculateRoughKernelRect()), Second(pair.SecondLine.CalculateRoughKernelRect()) {}

    CSRect First;
    CSRect Second;

    int GetMinHeight() const { return std::min(First.Height(), Second.Height()); }
    int GetMaxHeight() const { return std::max(First.Height(), Second.Height()); }
};

// Grades a value by where it lies between low and high. With a line height of 30 and bounds of 0
// and 4 line heights, a gap of 60 lies midway in the range 0 to 120. Callers see to it that low is
// below high.
double rate(int value, int low, int high) {
    return toFeature(RisingQuality(value, {low, high}));
}

// The worse line decides, so one badly read line is enough to lower the feature.
double getMinQuality(const CPair& pair) {
    return toFeature(std::min(pair.FirstLine.GetTextQuality(), pair.SecondLine.GetTextQuality()));
}
double getQualityDifference(const CPair& pair) {
    return std::abs(pair.FirstLine.GetTextQuality().ToDouble() - pair.SecondLine.GetTextQuality().ToDouble());
}

// How sure it is that a line is only a mark.
double getPunctuationQuality(const CLineFragment& line) {
    // A line of several words cannot be a lone mark. The test also keeps First() from being called
    // on an empty list.
    if (line.GetWordFragments().Size() != 1)
        return 0;
    return toFeature(line.GetWordFragments().First()->GetSecondQuality());
}
double getPunctuationQualityDifference(const CPair& pair) {
    return std::abs(getPunctuationQuality(pair.FirstLine) - getPunctuationQuality(pair.SecondLine));
}

// Measures the gap against the line height from the statistics, so equal gaps rate alike whatever
// the size of the two lines. rateHorzDistance measures against the lines themselves.
double rateAbsoluteHorzDistance(const CPair& pair) {
    return rate(getHorzGap(pair), 0, 4 * pair.Statistics.LineHeight);
}
// Scales by the smaller kernel: beside a line with a kernel of 10 the range ends at a gap of 40,
// even if the other kernel is 30 high.
double rateHorzDistance(const CPair& pair) {
    const int kernelHeight = CKernels(pair).GetMinHeight();
    // A kernel without height would shrink the range to a single point.
    Kst::Check(kernelHeight >= 1);
    return rate(getHorzGap(pair), 0, 4 * kernelHeight);
}
// Compares base lines only for lines side by side, and a base line of -1 counts as absent.
double rateBaseLineDifference(const CPair& pair) {
    const int first = pair.FirstLine.GetBaseLine();
    const int second = pair.SecondLine.GetBaseLine();
    if (!areLinesSideBySide(pair) || first == -1 || second == -1)
        return 0;
    // Equal base lines are handled apart because the quotient would divide by zero. A difference
    // of one pixel also gives 1, and four pixels give 0.25.
    return first == second ? 1 : 1. / std::abs(first - second);
}
// The smaller height is the low bound, so equal kernels sit at the very bottom. Heights of 10 and
// 25 put 25 midway in the range 10 to 40.
double rateKernelHeightDifference(const CPair& pair) {
    const CKernels kernels(pair);
    return rate(kernels.GetMaxHeight(), kernels.GetMinHeight(), 4 * kernels.GetMinHeight());
}
double rateKernelVertDistance(const CPair& pair) {
    const int usualGap = pair.Statistics.LineGaps.Median;
    // Without a positive median gap there is no scale, and the bounds below would coincide or
    // change places.
    if (usualGap <= 0)
        return 0;
    const CKernels kernels(pair);
    Kst::Check(!kernels.First.IsEmpty() && !kernels.Second.IsEmpty());
    // Only distance beyond the usual gap counts: with a median of 12 the range runs from 12 to 48.
    return rate(CalculateVertGap(kernels.First, kernels.Second), usualGap, 4 * usualGap);
}
// Tells lines that share rows but sit at different heights. It needs no separation in columns,
// unlike the base line feature.
double rateKernelsYDistance(const CPair& pair) {
    if (!OverlapVertically(getFirstRect(pair), getSecondRect(pair)))
        return 0;
    const CKernels kernels(pair);
    const int distance =
        std::abs((kernels.First.Top + kernels.First.Bottom) / 2 - (kernels.Second.Top + kernels.Second.Bottom) / 2);
    // The taller kernel sets the scale. At a height of 20 the bounds are 8 and 15, so middles less
    // than 8 pixels apart stay below the range.
    return rate(distance, 2 * kernels.GetMaxHeight() / 5, 3 * kernels.GetMaxHeight() / 4);
}

// Serves both edges. Lines that share rows have no common margin to compare and give 0. With a
// line height of 30 the range is 30 to 90, so an indent of up to one line height stays at the
// bottom.
double rateAlignment(const CPair& pair, int difference) {
    if (OverlapVertically(getFirstRect(pair), getSecondRect(pair)))
        return 0;
    return rate(std::abs(difference), pair.Statistics.LineHeight, 3 * pair.Statistics.LineHeight);
}
double rateLeftAlignment(const CPair& pair) {
    return rateAlignment(pair, getFirstRect(pair).Left - getSecondRect(pair).Left);
}
double rateRightAlignment(const CPair& pair) {
    return rateAlignment(pair, getFirstRect(pair).Right - getSecondRect(pair).Right);
}

// How little the edges of a part and of the parts beside it spread. The edges serve as a histogram.
double rateNeighboursAlignment(const CPair& pair, const CTextBlockPart& part, bool isLeft) {
    if (!areLinesSideBySide(pair))
        return 0;
    // The container may return parts in any position, so the loop below filters them again by
    // geometry.
    Kst::CArray<Kst::CPtr<CTextBlockPart>> neighbours;
    pair.Container.GetNeighbours(part, neighbours);
    if (neighbours.IsEmpty())
        return 0;
    Kst::CArray<int> edges;
    const auto addEdge = [&](const CTextBlockPart& other) { edges.Add(isLeft ? other.GetLeft() : other.GetRight()); };
    // The part's own edge goes in first, so the list is never empty from here on.
    addEdge(part);
    for (const Kst::CPtr<CTextBlockPart>& neighbour : neighbours) {
        // Keeps only parts that share rows and no columns with this one; parts above or below do
        // not count.
        if (!OverlapHorizontally(neighbour->GetRect(), part.GetRect()) &&
            OverlapVertically(neighbour->GetRect(), part.GetRect()))
            addEdge(*neighbour);
    }
    // Edges that are all 0 would make a histogram with a total of 0, which has no mean.
    if (std::ranges::all_of(edges, [](int edge) { return edge == 0; }))
        return NoSpread;
    double mean = 0;
    double deviation = 0;
    CalculateHistogramMeanAndDeviation(edges, mean, deviation);
    // The result is not capped, and it grows as the deviation shrinks.
    return deviation == 0 ? NoSpread : pair.Statistics.LineHeight / deviation;
}
// Picks the part by comparing the first part with the second line, not with the second part. If
// both right edges are equal, the first part is taken.
double rateNeighboursLeftAlignment(const CPair& pair) {
    const bool isFirst = pair.FirstPart.GetRight() >= getSecondRect(pair).Right;
    return rateNeighboursAlignment(pair, isFirst ? pair.FirstPart : pair.SecondPart, true);
}
double rateNeighboursRightAlignment(const CPair& pair) {
    // Here equal left edges select the second part, since the comparison is strict.
    const bool isFirst = pair.FirstPart.GetLeft() < getSecondRect(pair).Left;
    return rateNeighboursAlignment(pair, isFirst ? pair.FirstPart : pair.SecondPart, false);
}

// A gap of 24 with a median word gap of 8 gives 3. The ratio has no upper limit, and a median of 0
// gives 0 instead of a division by zero.
double getWordGapRatio(const CPair& pair) {
    const int usualGap = pair.Statistics.WordGaps.Median;
    return usualGap == 0 ? 0 : static_cast<float>(getHorzGap(pair)) / static_cast<float>(usualGap);
}

template <class TSeparator>
double getHorzCoverage(const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    return GetHorzSeparatorCoverage(getFirstRect(pair), getSecondRect(pair), separators);
}
template <class TSeparator>
CVertSeparatorCoverage<TSeparator> getVertCoverage(
    const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    return GetVertSeparatorCoverage(getFirstRect(pair), getSecondRect(pair), separators);
}
// Weighs the best separator by the share it covers: a quality of 0.8 over half the height gives
// 0.4. Without a separator the result is 0.
template <class TSeparator>
double rateVertSeparators(const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    const CVertSeparatorCoverage<TSeparator> coverage = getVertCoverage(pair, separators);
    return coverage.Best == nullptr ? 0 : toFeature(coverage.Best->GetQuality()) * coverage.Share;
}
// Looks only at the width of the best white separator; neither its quality nor its share enters
// the result.
double rateWhiteSeparatorWidth(const CPair& pair) {
    const CWhiteSeparator* separator = getVertCoverage(pair, pair.ExtractedObjects.GetVertWhiteSeparators()).Best;
    return separator == nullptr ? 0 : rate(separator->GetRect().Width(), 0, 4 * pair.Statistics.LineHeight);
}

// Widens the rectangle in 32 bits: at the far edge of the largest pages it would turn around.
CSRect widenOnPage(const CPair& pair, Kst::CRect rect, int dx, int dy) {
    rect.InflateRect(dx, dy);
    // The cut to the page must come before the cast, since only coordinates on the page are sure
    // to fit the narrower type.
    rect.IntersectRect(pair.ExtractedObjects.GetPageRect());
    return CSRect(rect);
}

// Rates vertical separators that meet only one of the lines, as those between columns do.
template <class TSeparator>
double rateIntercolumnSeparators(const CPair& pair, const CRectangularObjectsContainer<TSeparator>& separators) {
    // Widens sideways only, so separators wholly above or below both lines are not found.
    const CSRect rect =
        widenOnPage(pair, UniteRects(getFirstRect(pair), getSecondRect(pair)), 2 * pair.Statistics.LineHeight, 0);
    Kst::CFastArray<const TSeparator*, 16> found;
    separators.GetObjectsIntersectingRect(rect, found);
    const auto findBest = [&found](const CSRect& line, const CSRect& other) {
        // Compares columns only. A separator may lie above or below the line itself, as long as it
        // meets the joined rectangle.
        const auto isWithin = [](const TSeparator* separator, const CSRect& span) {
            return span.Left <= separator->GetLeft() && separator->GetRight() <= span.Right;
        };
        // A separator within the columns of both lines says nothing about either and is passed
        // over. The first match in the order of the search gives the quality.
        const auto separator = std::ranges::find_if(found,
            [&](const TSeparator* candidate) { return isWithin(candidate, line) && !isWithin(candidate, other); });
        return separator == found.end() ? 0 : toFeature((*separator)->GetQuality());
    };
    // Equal separators on both sides cancel out, while 0.9 on one side and 0.2 on the other give
    // 0.7. The absolute value makes the order of the lines irrelevant.
    return std::abs(
        findBest(getFirstRect(pair), getSecondRect(pair)) - findBest(getSecondRect(pair), getFirstRect(pair)));
}

// How many white gaps go through a line, looking some way up and down.
int countWhiteGaps(const CPair& pair, const CSRect& line) {
    // The rows grow by two line heights up and down, while the columns stay those of the line.
    const CSRect rect = widenOnPage(pair, line, 0, 2 * pair.Statistics.LineHeight);
    auto separators = pair.ExtractedObjects.GetVertWhiteSeparators().FindInRect(rect);
    Kst::CFastArray<CShortInterval, 16> gaps;
    for (const CWhiteSeparator* separator : separators) {
        const CSRect& gap = separator->GetRect();
        // A gap that sticks out of the line at either end is not a gap within it.
        if (line.Left <= gap.Left && gap.Right <= line.Right)
            gaps.Add(gap.IsEmpty() ? CShortInterval() : CShortInterval(gap.Left, gap.Right));
    }
    // Separators found at different heights may cover the same columns. Merging the overlapping
    // ones counts them as one gap.
    MergeIntervals(gaps, 0);
    return gaps.Size();
}
double rateWhiteGapsDifference(const CPair& pair) {
    const int difference =
        std::abs(countWhiteGaps(pair, getFirstRect(pair)) - countWhiteGaps(pair, getSecondRect(pair)));
    // Differences of 0, 1 and 2 give 0, 0.5 and 1, and larger ones count as 2.
    return std::min(difference, 2) / 2.;
}

// The height of a white separator that runs between the middles of two lines side by side; 0 without one.
int getWhiteSeparatorHeight(const CPair& pair) {
    if (!areLinesSideBySide(pair))
        return 0;
    const auto getMiddle = [](const CSRect& rect) { return rect.Left + rect.Width() / 2; };
    // The list form of minmax returns copies, so the bindings stay valid although the middles are
    // temporaries. Two plain arguments would return references to them.
    const auto [left, right] = std::minmax({getMiddle(getFirstRect(pair)), getMiddle(getSecondRect(pair))});
    // The first separator that passes ends the search, so the container's order decides between
    // several.
    for (const CWhiteSeparator* separator : pair.ExtractedObjects.GetVertWhiteSeparators()) {
        const CSRect& rect = separator->GetRect();
        const int centre = (rect.Left + rect.Right) / 2;
        // The centre must lie strictly between the middles: with middles at 100 and 300, a centre
        // at 100 fails and one at 101 passes. Sharing rows with one of the two lines is enough.
        if (separator->GetQuality() >= MinWhiteSeparatorQuality && rect.Top != rect.Bottom && left < centre &&
            centre < right &&
            (OverlapVertically(rect, getFirstRect(pair)) || OverlapVertically(rect, getSecondRect(pair))))
            return rect.Height();
    }
    return 0;
}
double getWhiteSeparatorShare(const CPair& pair, int height) {
    return height == 0 ? 0 : static_cast<float>(getWhiteSeparatorHeight(pair)) / static_cast<float>(height);
}

// Binds each feature name to its function. The names are the link to the feature set that a caller
// asks for, so a function may change its name freely but an entry may not without its users.
// Entries stand in character order.
const CFeaturesTable<double, CPair> features(u"TextBlockBuilderFeatures",
    {
        {u"MinQuality", getMinQuality},
        {u"ScoreByAbsHorzDistance", rateAbsoluteHorzDistance},
        {u"ScoreByBaseLineDiff", rateBaseLineDifference},
        {u"ScoreByHorzBlackSeparatorBetween",
            [](const CPair& pair) { return getHorzCoverage(pair, pair.ExtractedObjects.GetHorzBlackSeparators()); }},
        {u"ScoreByHorzDistance", rateHorzDistance},
        {u"ScoreByHorzDottedSeparatorBetween",
            [](const CPair& pair) { return getHorzCoverage(pair, pair.ExtractedObjects.GetHorzDottedSeparators()); }},
        {u"ScoreByHorzGradientSeparatorBetween",
            [](const CPair& pair) { return getHorzCoverage(pair, pair.ExtractedObjects.GetHorzGradientSeparators()); }},
        {u"ScoreByIQRInterlineDistance",
            [](const CPair& pair) -> double {
                // A raw difference in the unit of the gaps, not scaled to the line height. Like
                // the other statistics here, it is the same for every pair that shares the
                // statistics.
                return pair.Statistics.LineGaps.UpperQuartile - pair.Statistics.LineGaps.LowerQuartile;
            }},
        {u"ScoreByIQRInterwordDistance",
            [](const CPair& pair) -> double {
                return pair.Statistics.WordGaps.UpperQuartile - pair.Statistics.WordGaps.LowerQuartile;
            }},
        {u"ScoreByIntercolumnBlackSeparator",
            [](const CPair& pair) {
                return rateIntercolumnSeparators(pair, pair.ExtractedObjects.GetVertBlackSeparators());
            }},
        {u"ScoreByIntercolumnWhiteSeparator",
            [](const CPair& pair) {
                return rateIntercolumnSeparators(pair, pair.ExtractedObjects.GetVertWhiteSeparators());
            }},
        {u"ScoreByInversion",
            [](const CPair& pair) -> double { return pair.FirstLine.IsInverted() != pair.SecondLine.IsInverted(); }},
        {u"ScoreByIsCJK", [](const CPair& pair) -> double { return pair.IsCjkPage; }},
        {u"ScoreByKernelHeightDifference", rateKernelHeightDifference},
        {u"ScoreByKernelVertDistance", rateKernelVertDistance},
        {u"ScoreByKernelsYDistance", rateKernelsYDistance},
        {u"ScoreByLeftAlignment", rateLeftAlignment},
        {u"ScoreByLeftAlignmentOfNeighbors", rateNeighboursLeftAlignment},
        {u"ScoreByMedianInterlineDistance",
            [](const CPair& pair) -> double { return pair.Statistics.LineGaps.Median; }},
        {u"ScoreByMedianInterwordDistance",
            [](const CPair& pair) -> double { return pair.Statistics.WordGaps.Median; }},
        {u"ScoreByMedianInterwordDistanceRatio", getWordGapRatio},
        {u"ScoreByPinkingWhiteSeparators", rateWhiteGapsDifference},
        {u"ScoreByPunctuationQualityDifference", getPunctuationQualityDifference},
        {u"ScoreByQ1InterlineDistance",
            [](const CPair& pair) -> double { return pair.Statistics.LineGaps.LowerQuartile; }},
        {u"ScoreByQ1InterwordDistance",
            [](const CPair& pair) -> double { return pair.Statistics.WordGaps.LowerQuartile; }},
        {u"ScoreByQ3InterlineDistance",
            [](const CPair& pair) -> double { return pair.Statistics.LineGaps.UpperQuartile; }},
        {u"ScoreByQ3InterwordDistance",
            [](const CPair& pair) -> double { return pair.Statistics.WordGaps.UpperQuartile; }},
        {u"ScoreByQualityDifference", getQualityDifference},
        {u"ScoreByRightAlignment", rateRightAlignment},
        {u"ScoreByRightAlignmentOfNeighbors", rateNeighboursRightAlignment},
        {u"ScoreByVertBlackSeparatorBetween",
            [](const CPair& pair) { return rateVertSeparators(pair, pair.ExtractedObjects.GetVertBlackSeparators()); }},
        {u"ScoreByVertDottedSeparatorBetween",
            [](const CPair& pair) {
                return rateVertSeparators(pair, pair.ExtractedObjects.GetVertDottedSeparators());
            }},
        {u"ScoreByVertGradientSeparatorBetween",
            [](const CPair& pair) {
                // Gradient separators count by the share they cover alone; their quality is not
                // multiplied in as for the other kinds.
                return getVertCoverage(pair, pair.ExtractedObjects.GetVertGradientSeparators()).Share;
            }},
        {u"ScoreByVertWhiteSeparatorBetween",
            [](const CPair& pair) { return rateVertSeparators(pair, pair.ExtractedObjects.GetVertWhiteSeparators()); }},
        {u"ScoreByVertWhiteSeparatorBetweenWidthQuality", rateWhiteSeparatorWidth},
        {u"ScoreByVertWhiteSeparatorHeight",
            [](const CPair& pair) {
                return getWhiteSeparatorShare(pair, pair.ExtractedObjects.GetPageRect().Height());
            }},
        {u"ScoreByVertWhiteSeparatorHeightToWordHeight",
            [](const CPair& pair) {
                // The taller of the two lines is the measure, which keeps the ratio smaller when
                // their heights differ.
                return getWhiteSeparatorShare(
                    pair, std::max(getFirstRect(pair).Height(), getSecondRect(pair).Height()));
            }},
    });

}

// The qualification is needed: inside the class the plain name would find this method and hide the
// free function.
CObjectFeatures CLinesDivisionFeaturesCalculator::CalculateFeatures(const CFeaturesSet& set) const {
    return Folian::CalculateFeatures<double>(set, *this);
}

}
