/*
 * Turns one cut between two lines of a column into numbers for a classifier. The constructor first
 * rates each separator that runs through the cut and keeps the ratings in PinkingQualities, in the
 * order of SplitPoint.PinkingSeparators; the feature functions then read these together with the
 * split point. Lengths are given as parts of the cut's width or in kernel heights, which makes
 * pages of different scale comparable. The calculator holds only references to the context and the
 * split point, so both must outlive it.
 */
#include "Finders/TextColumns/Analysis/SplitPointFeaturesCalculator.h"
#include "Finders/TextColumns/Analysis/ColumnSplitPoint.h"
#include "Finders/TextColumns/Analysis/ContextObjects.h"
#include "Finders/TextColumns/Context.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include "Objects/Text/TableOfContentsDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FeaturesTable.h>
#include <FuzzyInterval.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian::TextColumnAnalysis {

namespace {

using CCalculator = CSplitPointFeaturesCalculator;

constexpr int MaxWeight = 10; // of one separator or gap
// Serves both as the upper limit of the ratio and as the answer for a cut with a line on one side
// only.
constexpr double MaxStrokesRatio = 2;

// Turns a quality into whole points, so that sums act as counts in which doubtful items weigh
// less: one of quality 0.5 brings about 5 of 10 points.
int getWeight(CQuality quality) {
    return static_cast<int>(quality.Scale(MaxWeight));
}

CShortInterval getColumns(const CSRect& rect) {
    return rect.IsEmpty() ? CShortInterval() : CShortInterval(rect.Left, rect.Right);
}

// The part of the cut's width that the rectangles cover together.
double getCoveredPart(const CCalculator& calculator, Kst::CArray<CShortInterval>& columns) {
    // The width is the divisor, so the cut must not be empty. Merging lets overlapping columns
    // count once: in a cut 100 wide, 0 to 30 and 20 to 50 become 0 to 50 and give 0.5. The
    // caller's array is changed on the way.
    const int width = calculator.SplitPoint.Rect.Width();
    RemoveEmptyIntervals(columns);
    MergeIntervals(columns, 0);
    return static_cast<double>(CalculateIntervalsLength(columns)) / width;
}
// Cuts off what stands out beyond the cut before measuring, which keeps the part within 0 to 1.
double getClippedCoveredPart(const CCalculator& calculator, Kst::CArray<CShortInterval>& columns) {
    ClipIntervals(getColumns(calculator.SplitPoint.Rect), columns);
    return getCoveredPart(calculator, columns);
}

template <bool isWhite> double getAdjacentSeparatorsWeight(const CCalculator& calculator) {
    int weight = 0;
    for (const CSeparatorVariant& separator : calculator.SplitPoint.AdjacentSeparators) {
        if (separator.IsWhite() == isWhite)
            weight += getWeight(separator.GetQuality());
    }
    return weight;
}

// Uses the ratings made by the constructor, not the separators' own qualities. The index is shared
// by both arrays, so their order must stay the same.
template <bool isWhite> double getPinkingSeparatorsWeight(const CCalculator& calculator) {
    int weight = 0;
    for (int i = 0; i < calculator.PinkingQualities.Size(); i++) {
        if (calculator.SplitPoint.PinkingSeparators[i].IsWhite() == isWhite)
            weight += getWeight(calculator.PinkingQualities[i]);
    }
    return weight;
}
template <bool isWhite> double getPinkingSeparatorsMaxQuality(const CCalculator& calculator) {
    CQuality quality = CQuality::WorstQuality;
    for (int i = 0; i < calculator.PinkingQualities.Size(); i++) {
        if (calculator.SplitPoint.PinkingSeparators[i].IsWhite() == isWhite)
            quality = std::max(quality, calculator.PinkingQualities[i]);
    }
    return quality.ToDouble();
}

double getBoxesWidth(const CCalculator& calculator) {
    Kst::CArray<CShortInterval> columns;
    for (const CSRect& box : calculator.SplitPoint.AdjacentBoxes)
        columns.Add(getColumns(box));
    return getCoveredPart(calculator, columns);
}

// White and other separators are not told apart here, unlike in the weights of adjacent and
// pinking ones.
double getAlongSeparatorsLength(const CCalculator& calculator) {
    Kst::CArray<CShortInterval> columns;
    for (const CSeparatorVariant& separator : calculator.SplitPoint.AlongSeparators)
        columns.Add(getColumns(separator.GetRect()));
    return getClippedCoveredPart(calculator, columns);
}

double getPinkingFragmentsLength(const CCalculator& calculator) {
    Kst::CArray<CShortInterval> columns;
    for (const Kst::CPtr<CWordFragment>& fragment : calculator.SplitPoint.PinkingFragments)
        columns.Add(getColumns(fragment->GetRect()));
    return getClippedCoveredPart(calculator, columns);
}

double getPinkingParagraphsMaxQuality(const CCalculator& calculator) {
    CQuality quality = CQuality::WorstQuality;
    for (const Kst::CPtr<CParagraphDocumentModelObject>& paragraph : calculator.SplitPoint.PinkingParagraphs)
        quality = std::max(quality, paragraph->GetQuality());
    return quality.ToDouble();
}

// The change is only as sure as the less sure of the two lines: qualities 0.9 and 0.6 give 0.6. A
// missing line or equal inversion gives 0.
double getInversionChange(const CCalculator& calculator) {
    const CLineDocumentModelObject* const top = calculator.SplitPoint.TopLine.Ptr();
    const CLineDocumentModelObject* const bottom = calculator.SplitPoint.BottomLine.Ptr();
    if (top == nullptr || bottom == nullptr || top->IsInverted() == bottom->IsInverted())
        return 0;
    return std::min(top->GetQuality(), bottom->GetQuality()).ToDouble();
}

// Which columns the words of a line cover; none without a line.
Kst::CArray<bool> getCoverage(const CLineDocumentModelObject* line, const CShortInterval& columns) {
    Kst::CArray<bool> coverage;
    coverage.SetSize(columns.Length());
    if (line == nullptr)
        return coverage;
    for (const Kst::CPtr<CWordFragment>& word : line->GetFragments()) {
        const int begin = word->GetLeft() - columns.Begin;
        const int end = word->GetRight() - columns.Begin;
        // The columns come from the rectangles of the lines, so a line's rectangle must enclose
        // all its words; otherwise the fill below would write outside the array.
        Kst::Check(begin >= 0 && end <= coverage.Size());
        if (begin < end)
            std::fill(coverage.begin() + begin, coverage.begin() + end, true);
    }
    return coverage;
}

// Compares the lines column by column over their united width: each column where both have a word
// or both have none adds 1, each other one takes 1 away. The result lies between -1 and 1. If the
// upper line fills columns 0 to 100 and the lower one 0 to 60, 60 agree and 40 differ, which gives
// 0.2. A single line is compared with nothing, so a line without gaps gives -1; no lines at all
// give 1.
double getLinesSimilarity(const CCalculator& calculator) {
    const CLineDocumentModelObject* const top = calculator.SplitPoint.TopLine.Ptr();
    const CLineDocumentModelObject* const bottom = calculator.SplitPoint.BottomLine.Ptr();
    if (top == nullptr && bottom == nullptr)
        return 1;
    const CShortInterval columns = UniteIntervals(top == nullptr ? CShortInterval() : getColumns(top->GetRect()),
        bottom == nullptr ? CShortInterval() : getColumns(bottom->GetRect()));
    Kst::Check(!columns.IsEmpty());
    const Kst::CArray<bool> topCoverage = getCoverage(top, columns);
    const Kst::CArray<bool> bottomCoverage = getCoverage(bottom, columns);
    int similarity = 0;
    for (int i = 0; i < columns.Length(); i++)
        similarity += topCoverage[i] == bottomCoverage[i] ? 1 : -1;
    return static_cast<double>(similarity) / columns.Length();
}

double getThickness(const CCalculator& calculator) {
    return static_cast<double>(calculator.SplitPoint.Interval.Length()) / calculator.KernelHeight;
}
// Measures from the bottom of the upper line to the top of the lower one, and takes the end of the
// cut's interval where a line is missing. Lines that overlap in height give a negative value:
// bottom 100, top 96 and kernel height 20 make -0.2.
double getEffectiveThickness(const CCalculator& calculator) {
    const CSplitPoint& splitPoint = calculator.SplitPoint;
    const int begin = splitPoint.TopLine != nullptr ? splitPoint.TopLine->GetBottom() : int{splitPoint.Interval.Begin};
    const int end = splitPoint.BottomLine != nullptr ? splitPoint.BottomLine->GetTop() : int{splitPoint.Interval.End};
    return static_cast<double>(end - begin) / calculator.KernelHeight;
}

double getTablesOfContentsScore(const CCalculator& calculator) {
    const CSplitPoint& splitPoint = calculator.SplitPoint;
    CQuality quality = CQuality::WorstQuality;
    for (const auto& table : calculator.Context.GetObjects().GetTablesOfContents()) {
        const CSRect& rect = table->GetRect();
        if (!rect.Intersects(splitPoint.Rect))
            continue;
        // A cut counts less near the edge of a table than deep inside it. For a table from 100 to
        // 500 the border is 100, so the interval is full from 200 to 400 and fades towards 100 and
        // 500.
        const int border = rect.Height() / 4;
        const CFuzzyIntervalBase<int> inside(rect.Top, rect.Top + border, rect.Bottom - border, rect.Bottom);
        quality = std::max(quality, table->GetQuality() * inside.CalculateQuality(splitPoint.GetMiddle()));
    }
    return quality.ToDouble();
}

// How thick the strokes of a line are, in tenths of a pixel; -1 when the page does not tell.
int getStrokeThickness(const CLineDocumentModelObject& line) {
    const auto& words = line.GetFragments();
    Kst::Check(!words.IsEmpty());
    long long sum = 0;
    for (const Kst::CPtr<CWordFragment>& word : words) {
        const CRasterObjectInfo* const info = word->GetRasterInfo();
        // One word without usable data makes the whole line unknown. The test also keeps the
        // divisor below from being zero.
        if (info == nullptr || info->RowRuns + info->ColumnRuns < 1)
            return -1;
        // Each black pixel lies in one row run and one column run, so twice the pixels divided by
        // all runs is the mean run length; the other factor of 10 makes tenths. With 300 pixels,
        // 60 row runs and 40 column runs this is 6000 / 100 = 60, or 6 pixels.
        sum += 20LL * info->BlackPixels / (info->RowRuns + info->ColumnRuns);
    }
    // The mean over the words is rounded up and is at least 1, so getStrokeThicknessesRatio can
    // divide by it.
    return static_cast<int>(std::max((sum + words.Size() - 1) / words.Size(), 1LL));
}

// Divides the thicker by the thinner, so a real ratio lies between 1 and 2: 60 and 40 give 1.5.
// The value 0 is outside that range and stands for no lines or unknown strokes.
double getStrokeThicknessesRatio(const CCalculator& calculator) {
    const CSplitPoint& splitPoint = calculator.SplitPoint;
    if (splitPoint.TopLine == nullptr && splitPoint.BottomLine == nullptr)
        return 0;
    if (splitPoint.TopLine == nullptr || splitPoint.BottomLine == nullptr)
        return MaxStrokesRatio;
    const int top = getStrokeThickness(*splitPoint.TopLine);
    const int bottom = getStrokeThickness(*splitPoint.BottomLine);
    if (top == -1 || bottom == -1)
        return 0;
    return std::min(static_cast<double>(std::max(top, bottom)) / std::min(top, bottom), MaxStrokesRatio);
}

Kst::CArray<CShortInterval> getWordGaps(const CLineDocumentModelObject& line) {
    Kst::CArray<CShortInterval> words;
    for (const Kst::CPtr<CWordFragment>& word : line.GetFragments())
        words.Add(getColumns(word->GetRect()));
    // Words that touch or overlap are merged, so that only real gaps remain between them.
    RemoveEmptyIntervals(words);
    MergeIntervals(words, 0);
    Kst::CArray<CShortInterval> gaps;
    GetIntervalGaps(words, gaps);
    return gaps;
}

// How much the wide gaps of the two lines stand above each other. Every gap of the lower line counts with one of the
// upper line at most.
double getCorrelatedGapsWeight(const CCalculator& calculator) {
    const CSplitPoint& splitPoint = calculator.SplitPoint;
    if (splitPoint.TopLine == nullptr || splitPoint.BottomLine == nullptr)
        return 0;
    const Kst::CArray<CShortInterval> bottomGaps = getWordGaps(*splitPoint.BottomLine);
    int weight = 0;
    int i = 0;
    for (const CShortInterval& topGap : getWordGaps(*splitPoint.TopLine)) {
        // The index goes on from one upper gap to the next, which is why a lower gap counts once
        // at most; this needs both lists in order from left to right. With a kernel height of 20,
        // a common length of 40 brings nothing and one of 100 the full 10 points.
        for (; i < bottomGaps.Size() && bottomGaps[i].Begin < topGap.End; i++) {
            weight += getWeight(RisingQuality(
                GetCommonLength(topGap, bottomGaps[i]), {2 * calculator.KernelHeight, 5 * calculator.KernelHeight}));
        }
    }
    return weight;
}

// The area of the words in the rectangle. Beyond the limit no more words are looked at.
long long getWordsArea(const CContext& context, const CSRect& rect, long long limit) {
    // Intersecting changes the region, so it is done on a copy and the context keeps its own.
    const Kst::CPtr<Image::IRegion> region = context.GetRegion().Copy();
    region->IntersectRect(rect);
    long long area = 0;
    context.PageObjects->GetExtractedObjects()->GetWordFragments().GetMap().HasAreaInRect(
        CSRect(region->GetBoundingRect()), [&](const CRectangularArea& word) {
            area += GetObjectAreaInRegion(static_cast<const CWordFragment&>(word), *region);
            return area >= limit;
        });
    // The last word may carry the sum past the limit.
    return std::min(area, limit);
}

// Rates how much a separator holds together what lies above and below the cut: it runs through the cut by a good part
// of its length, with text in all four corners.
CQuality calculatePinkingQuality(const CCalculator& calculator, const CSeparatorVariant& separator) {
    const CSplitPoint& splitPoint = calculator.SplitPoint;
    // The smaller of the reach below the top of the cut and the reach above its bottom. For a cut
    // from 200 to 210, a separator from 100 to 300 gets min(100, 110) = 100, well over the 20 that
    // are a tenth of its height. One that ends at 205 gets 5 of 10, half way up the ramp.
    const int depth =
        std::min(separator.GetBottom() - splitPoint.Interval.Begin, splitPoint.Interval.End - separator.GetTop());
    const CQuality depthQuality = RisingQuality(depth, {0, separator.GetHeight() / 10});
    // Saves the search for words when the separator does not reach through the cut.
    if (depthQuality == CQuality::WorstQuality)
        return depthQuality;

    const CSRect& cut = splitPoint.Rect;
    const CSRect& line = separator.GetRect();
    // Left and right of the separator above the cut, then the same below it. Each corner reaches
    // sideways to the edge of the cut and up or down to the end of the separator.
    const CSRect corners[] = {{cut.Left, line.Top, line.Left, cut.Top}, {line.Right, line.Top, cut.Right, cut.Top},
        {cut.Left, cut.Bottom, line.Left, line.Bottom}, {line.Right, cut.Bottom, cut.Right, line.Bottom}};
    const int fullArea = calculator.KernelHeight * calculator.KernelHeight;
    long long minArea = fullArea;
    // The least area so far is the limit for the next corner, as more text there could not change
    // the minimum. With a kernel height of 20 the full area is 400; corners with 400, 400, 100 and
    // 400 leave 100, a quarter of it. A single empty corner leaves 0.
    for (const CSRect& corner : corners)
        minArea = getWordsArea(calculator.Context, corner, minArea);
    return separator.GetQuality() * depthQuality * RisingQuality(static_cast<int>(minArea), {0, fullArea});
}

// Binds each feature name to the function that measures it. The functions with a template argument
// appear twice, with false for explicit separators and true for white ones. The weighted counts
// are sums of points, up to 10 for each item, and not plain numbers of items.
const CFeaturesTable<double, CCalculator> features(u"TextColumnSplitPoint",
    {
        {u"AdjacentExplicitSeparatorsWeightedCount", getAdjacentSeparatorsWeight<false>},
        {u"AdjacentSeparatorsBoxesRelativeWidth", getBoxesWidth},
        {u"AdjacentWhiteSeparatorsWeightedCount", getAdjacentSeparatorsWeight<true>},
        {u"AlongExplicitSeparatorsRelativeLength", getAlongSeparatorsLength},
        {u"DoesSeparateLinesOfDifferentInversion", getInversionChange},
        {u"NeighbourLinesSimilarityMeasure", getLinesSimilarity},
        {u"PinkingExplicitSeparatorsMaxQuality", getPinkingSeparatorsMaxQuality<false>},
        {u"PinkingExplicitSeparatorsWeightedCount", getPinkingSeparatorsWeight<false>},
        {u"PinkingNoiseWordFragmentsRelativeLength", getPinkingFragmentsLength},
        {u"PinkingParagraphsMaxQuality", getPinkingParagraphsMaxQuality},
        {u"PinkingWhiteSeparatorsMaxQuality", getPinkingSeparatorsMaxQuality<true>},
        {u"PinkingWhiteSeparatorsWeightedCount", getPinkingSeparatorsWeight<true>},
        {u"RelativeEffectiveThickness", getEffectiveThickness},
        {u"RelativeThickness", getThickness},
        {u"ScoreByIntersectingTOCs", getTablesOfContentsScore},
        {u"StrokeThicknessesRatio", getStrokeThicknessesRatio},
        {u"WideCorrelatedLinesGapsCount", getCorrelatedGapsWeight},
    });

}

// The rating reads Context, SplitPoint and KernelHeight from this object while it is still being
// built, so it has to stay in the body, after these three are set.
CSplitPointFeaturesCalculator::CSplitPointFeaturesCalculator(const CContext& context, const CSplitPoint& splitPoint)
    : Context(context), SplitPoint(splitPoint), KernelHeight(context.GetObjects().GetMedianKernelHeight()) {
    for (const CSeparatorVariant& separator : splitPoint.PinkingSeparators)
        PinkingQualities.Add(calculatePinkingQuality(*this, separator));
}

CObjectFeatures CSplitPointFeaturesCalculator::CalculateFeatures(const CFeaturesSet& featuresSet) const {
    // The namespace has to be named, because the method hides the function of the same name.
    return Folian::CalculateFeatures<double>(featuresSet, *this);
}

}
