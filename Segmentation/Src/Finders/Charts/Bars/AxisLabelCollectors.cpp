/*
 * Gathers the text that may label one axis of a bar chart from a band beside it. A collector
 * filters the candidates, tests them as a group and fills `labels` only when all tests have
 * passed, so a refused band adds nothing and the caller can try another. Words are judged by size,
 * height and spacing, lines by how their rows match the bars and the gaps between them. To
 * recognise running text, both paths project lines onto vertical intervals with projectLines and
 * findTextRows.
 */
#include "Finders/Charts/Bars/AxisScaleFinder.h"
#include "Finders/Charts/Bars/AxisTextRows.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RegionTools.h>

// How an axis collects its labels: words of one height for numbers and upright names, whole lines beside horizontal bars.
// Both turn down what belongs to running text.
namespace Folian {

namespace {

const Kst::rational MinWordSizeAtStrip(12, 10); // points
const Kst::rational MinWordSizeAtLine(3, 2);
// Applied to the words after each round of filtering, and again to the separate places they take
// along a vertical axis.
constexpr int MinLabelsCount = 3;
constexpr int MaxLineReachIntoBars = 8; // points, at a drawn axis

bool hasIntersecting(const Kst::CArray<CShortInterval>& intervals, const CShortInterval& interval) {
    return std::ranges::any_of(
        intervals, [&interval](const CShortInterval& other) { return GetCommonLength(other, interval) > 0; });
}

bool contains(const CShortInterval& interval, const CShortInterval& other) {
    return interval.Begin <= other.Begin && other.End <= interval.End;
}

// Expects sorted intervals. The median keeps one missing label from changing the result: gaps of
// 20, 20 and 50 give 20.
int calculateMedianGap(const Kst::CArray<CShortInterval>& intervals) {
    Kst::CArray<int> gaps;
    for (int i = 1; i < intervals.Size(); i++)
        gaps.Add(intervals[i].Begin - intervals[i - 1].End);
    return CalculateMedian(gaps);
}

}

bool CAxisScaleFinder::collectWordLabels(
    const CAxisHypothesis& axis, const CSRect& band, CChartAxisText& labels) const {
    const bool isVertical = axis.IsVertical();
    CWords words;
    CollectWords(*objects, band, words);
    // Serves twice, as the least size of a word's shorter side and as the tolerance for label
    // heights. Images that are not synthetic get double the value, about 3 points at a drawn line
    // instead of 1.5.
    const int play = ConvertPointsToPixels(axis.HasLine ? MinWordSizeAtLine : MinWordSizeAtStrip, resolution) *
        (pageObjects->IsSourceImageSynthetic() ? 1 : 2);
    const CSRect lineRect = axis.GetRect();
    RemoveIf(words, [&](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        // The test against -1 keeps two unset lines from passing for equal ones, which would drop
        // the word as having no height between them.
        return std::min(rect.Width(), rect.Height()) < play || rect.Intersects(barsRect) ||
            (axis.HasLine && rect.Intersects(lineRect)) || !DoesObjectIntersectRegion(*word, *area) ||
            (isDigitalPage &&
                ((word->GetUpperLine() != -1 && word->GetUpperLine() == word->GetBaseLine()) ||
                    !areaRect.IncludesRect(rect)));
    });
    // May empty the list, which the count below then turns into a refusal.
    rejectWordsInTextBlock(axis, words);
    if (words.Size() < MinLabelsCount)
        return false;

    // Values stand in one column, so only the one nearest to the axis stays: the rightmost on the
    // low side, the leftmost on the other. With columns at 10-40 and 60-90 on the low side, the
    // words at 60-90 are kept. The count above guarantees at least one column.
    if (axis.IsValueAxis && isVertical) {
        CIntervals columns;
        for (const CWordFragment* word : words)
            columns.Add(GetExtentAcross(word->GetRect(), true));
        MergeIntervals(columns, ConvertPointsToPixels(1, resolution));
        const CShortInterval nearest = axis.IsLowSide() ? columns.Last() : columns.First();
        RemoveIf(words, [&nearest](const CWordFragment* word) {
            return GetCommonLength(GetExtentAcross(word->GetRect(), true), nearest) == 0;
        });
    }
    const int height = calculateTypicalLabelHeight(words, play);
    // A typical height of 20 with a play of 6 admits heights from 14 to 25.
    const int minHeight = std::max(0, height - play);
    const int maxHeight = height + play; // exclusive
    RemoveIf(words, [&](const CWordFragment* word) {
        const int wordHeight = getLabelRect(*word).Height();
        return wordHeight < minHeight || wordHeight >= maxHeight;
    });
    if (words.Size() < MinLabelsCount)
        return false;

    Kst::CArray<CSRect> rects;
    for (const CWordFragment* word : words)
        rects.Add(getLabelRect(*word));
    // areLabels merges the extents in the order given, so the rectangles must be sorted along the
    // axis first. The words themselves keep their order.
    SortBars(rects, !isVertical);
    if (!areLabels(axis, rects, minHeight, maxHeight))
        return false;
    for (CWordFragment* word : words)
        labels.AddWord(word);
    return true;
}

CSRect CAxisScaleFinder::getLabelRect(const CWordFragment& word) const {
    // Heights are measured here for the histogram, the filter and the final test alike, so that
    // all three compare the same kind of box.
    return isDigitalPage ? word.CalculateRoughKernelRect() : word.GetRect();
}

// Drops the words when they stand in a block of text: numbers under or above horizontal bars have no more than two
// lines.
void CAxisScaleFinder::rejectWordsInTextBlock(const CAxisHypothesis& axis, CWords& words) const {
    if (!chart.IsHorizontal() || words.IsEmpty())
        return;
    const CSRect wordsRect = UniteRects(words);
    const int depth = 20 * textHeight;
    CIntervals rows;
    // Searches 20 text heights outward from the bars, over the width of the words. Without text
    // lines no rows come back and the words stay.
    findTextRows(axis,
        {wordsRect.Left, axis.IsLowSide() ? barsRect.Top - depth : barsRect.Bottom, wordsRect.Right,
            axis.IsLowSide() ? barsRect.Top : barsRect.Bottom + depth},
        rows);
    // Puts the rows nearest to the bars first, so the search below picks the nearest one that
    // holds all the words.
    rows.QuickSort([&axis](const CShortInterval& a, const CShortInterval& b) {
        return axis.IsLowSide() ? a.Begin > b.Begin : a.Begin < b.Begin;
    });
    const CShortInterval extent = GetExtentAlong(wordsRect, true);
    const auto row =
        std::ranges::find_if(rows, [&extent](const CShortInterval& other) { return contains(other, extent); });
    if (row == rows.end())
        return;

    CLines rowLines;
    if (lines != nullptr)
        lines->GetObjectsIntersectingRect({wordsRect.Left, row->Begin, wordsRect.Right, row->End}, rowLines);
    CIntervals textRows;
    projectLines(rowLines, isDigitalPage, textRows);
    // Two rows of text inside the block are accepted; a third empties the list.
    if (std::ranges::count_if(textRows, [&row](const CShortInterval& textRow) { return contains(*row, textRow); }) > 2)
        words.DeleteAll();
}

int CAxisScaleFinder::calculateTypicalLabelHeight(const CWords& words, int play) const {
    constexpr int MinEqualWords = 3;
    Kst::CArray<int> counts;
    for (const CWordFragment* word : words) {
        const int height = getLabelRect(*word).Height();
        if (height >= counts.Size())
            counts.SetSize(height + 1);
        counts[height]++;
    }
    if (counts.IsEmpty())
        return -1;
    // Heights within the play are counted together. The level of three then keeps one or two odd
    // tall words from setting the typical height.
    SmoothBySlidingSum(counts, play);
    return FindLastLevelCrossing(counts, MinEqualWords);
}

bool CAxisScaleFinder::areLabels(
    const CAxisHypothesis& axis, const Kst::CArray<CSRect>& rects, int minHeight, int maxHeight) const {
    const bool isVertical = axis.IsVertical();
    const int point = ConvertPointsToPixels(1, resolution);
    const CShortInterval& axisExtent = axis.GetAcross();
    // Labels have to stay on their side of the axis, give or take a point. If the axis ends at 104
    // and a point is 4 pixels, a low-side label may reach 108 but not 109.
    const bool areCrossingAxis = std::ranges::any_of(rects, [&](const CSRect& rect) {
        const CShortInterval extent = GetExtentAcross(rect, isVertical);
        return axis.IsLowSide() ? extent.End > axisExtent.End + point : extent.Begin < axisExtent.Begin - point;
    });
    if (areCrossingAxis)
        return false;

    const int maxGap = isDigitalPage ? 0 : point;
    const int height = (minHeight + maxHeight) / 2;
    CIntervals places;
    for (const CSRect& rect : rects)
        places.Add(GetExtentAlong(rect, isVertical));
    // Joins words that belong to one label, and on scanned pages also those up to a point apart.
    // Each place then stands for one label, which the tests below rely on.
    MergeSortedIntervals(places, maxGap);
    if (isVertical) {
        return places.Size() >= MinLabelsCount &&
            std::ranges::all_of(places,
                [=](const CShortInterval& place) {
                    // Words of two rows that touch merge into a place that is too high, which is
                    // how dense text fails here.
                    return place.Length() >= minHeight && place.Length() < maxHeight;
                }) &&
            (axis.HasLine || areLabelsRegular(places, calculateMedianGap(places) + height, height, maxGap));
    }
    // Without a drawn line nothing else ties the words together, so a wide hole refuses them. For
    // a height of 20 and a median gap of 30 the limit is 200 pixels. The median needs at least two
    // places.
    if (!axis.HasLine && places.Size() > 1) {
        const int maxPitch = 4 * (height + calculateMedianGap(places));
        for (int i = 1; i < places.Size(); i++) {
            if (places[i].Begin - places[i - 1].End > maxPitch)
                return false;
        }
    }
    // In a framed chart the row has to start near the frame's left side, or before it.
    return !chart.HasFrame() || places[0].Begin <= chart.GetFrame().Box.Rect.Left + maxGap + 2 * textHeight;
}

// Whether each label stands a whole number of periods behind the one before it. Some may be missing.
bool CAxisScaleFinder::areLabelsRegular(const CIntervals& labels, int period, int height, int maxGap) const {
    // The period is a divisor below.
    Kst::Check(period >= 1);
    for (int i = 1; i < labels.Size(); i++) {
        const CShortInterval& a = labels[i - 1];
        const CShortInterval& b = labels[i];
        if (b.Begin - a.End > 3 * period + maxGap + 2 * height)
            return false;
        int common = GetCommonLength(a, b);
        // Moves the first label on by whole periods and measures how far it then covers the
        // second. With a = 100-120 and a period of 50, b = 203-223 is 3 pixels late and shares 17.
        // b = 195-215 comes early, the next mark is 200, and 15 are shared. b = 225-245 lies
        // between two marks, shares nothing and fails.
        if (common == 0) {
            const int distance = b.Begin - a.Begin;
            const int rest = distance % period;
            const int next = (distance / period + 1) * period + a.Begin;
            if (rest <= a.Length())
                common = std::min(b.Length(), a.Length() - rest);
            else if (b.Begin <= next && next < b.End)
                common = std::min(a.Length(), b.End - next);
        }
        if (2 * common < height)
            return false;
    }
    return true;
}

bool CAxisScaleFinder::collectLineLabels(
    const CAxisHypothesis& axis, const CSRect& band, CChartAxisText& labels) const {
    if (lines == nullptr || chart.GetBars().Size() < 2)
        return false;
    CLines bandLines;
    lines->GetObjectsIntersectingRect(band, bandLines);
    // Lines can stick out of the band, so the query is repeated with a rectangle that holds them
    // whole and may touch further lines.
    const CSRect wholeRect = UniteRects(band, UniteRects(bandLines));
    bandLines.DeleteAll();
    lines->GetObjectsIntersectingRect(wholeRect, bandLines);
    // doLinesMatchBars divides by the number of lines, so an empty list must not get past this
    // point.
    if (bandLines.IsEmpty())
        return false;
    const int invertedCount = static_cast<int>(
        std::ranges::count_if(bandLines, [](const CLineFragment* line) { return line->IsInverted(); }));
    // Inverted lines must be absent or make up at least half: 3 of 6 pass, 3 of 7 do not.
    if ((invertedCount > 0 && bandLines.Size() > 2 * invertedCount) || !doLinesMatchBars(bandLines) ||
        doLinesEnterBars(axis, bandLines) || areLinesInTextBlock(axis, bandLines))
        return false;
    for (CLineFragment* line : bandLines)
        labels.AddLine(line);
    return true;
}

// Whether every bar has a name, and the names have a gap between two bars. Bars in wide gaps may be too short to be
// seen, but not many of them.
bool CAxisScaleFinder::doLinesMatchBars(const CLines& bandLines) const {
    int heightsSum = 0;
    for (const CLineFragment* line : bandLines)
        heightsSum += line->GetRect().Height();
    const int lineHeight = std::max(1, heightsSum / bandLines.Size());

    CIntervals textRows;
    projectLines(bandLines, isDigitalPage, textRows);
    CIntervals barRows;
    for (const CSRect& bar : chart.GetBars())
        barRows.Add(GetExtentAlong(bar, true));
    // Bars less than about a point apart act as one row, so that a hairline between them does not
    // ask for a gap in the text.
    MergeIntervals(barRows, ConvertPointsToPixels(1, resolution));
    CIntervals textGaps;
    CIntervals barGaps;
    GetIntervalGaps(textRows, textGaps);
    GetIntervalGaps(barRows, barGaps);
    // The names form a single block without gaps, which leaves nothing to compare.
    if (textGaps.IsEmpty())
        return true;

    // Only the stretch between the first and the last text gap is compared, so the outermost names
    // may reach past the bars.
    const CShortInterval span(textGaps.First().Begin, textGaps.Last().End);
    const auto haveCounterparts = [&span](const CIntervals& ofBars, const CIntervals& ofText) {
        return std::ranges::all_of(ofBars, [&](const CShortInterval& interval) {
            return GetCommonLength(interval, span) == 0 || hasIntersecting(ofText, interval);
        });
    };
    if (!haveCounterparts(barRows, textRows) || !haveCounterparts(barGaps, textGaps))
        return false;

    int wideGapsCount = 0;
    for (const CShortInterval& gap : barGaps) {
        if (GetCommonLength(gap, span) == 0)
            continue;
        int textLength = 0;
        for (const CShortInterval& row : textRows)
            textLength += GetCommonLength(row, gap);
        // Names may overhang their bars a little: at a line height of 20, up to 15 pixels of text
        // in a gap are ignored. More means a name without a visible bar.
        if (4 * textLength <= 3 * lineHeight)
            continue;
        // A gap no wider than a bar has no room for a missing one and refuses at once. Wider gaps
        // are tolerated twice; the third refuses.
        if (gap.Length() <= chart.GetBarWidth() || ++wideGapsCount == 3)
            return false;
    }
    return true;
}

bool CAxisScaleFinder::doLinesEnterBars(const CAxisHypothesis& axis, const CLines& bandLines) const {
    const int maxReach = axis.HasLine ? ConvertPointsToPixels(MaxLineReachIntoBars, resolution) : 0;
    return std::ranges::any_of(bandLines, [&](const CLineFragment* line) {
        // Measures how far a line runs over the inner edge of the axis, on the side where the bars
        // begin. A line that stops short gives a negative reach, which is raised to 0 before the
        // scaling.
        const int reach = chart.IsBaseAtStart() ? line->GetRect().Right - axis.HorzExtent.End
                                                : axis.HorzExtent.Begin - line->GetRect().Left;
        return line->GetTextQuality().Scale(std::max(reach, 0)) > maxReach;
    });
}

// Does the text go on above or below the labels in the same way?
bool CAxisScaleFinder::areLinesInTextBlock(const CAxisHypothesis& axis, const CLines& bandLines) const {
    const CSRect rect = UniteRects(bandLines);
    CIntervals rows;
    findTextRows(axis, InflatedRect(rect, 0, 7 * textHeight), rows);
    // A text height of 12 gives 28 pixels, so one more line close to the names is not yet a block
    // of text.
    const int maxExcess = 7 * textHeight / 3;
    return std::ranges::any_of(rows, [&](const CShortInterval& row) {
        return contains(row, GetExtentAlong(rect, true)) &&
            (row.End - rect.Bottom >= maxExcess || rect.Top - row.Begin >= maxExcess);
    });
}

// Answers the rows of pixels that the lines, or their kernels, stand in, joined where they touch.
void CAxisScaleFinder::projectLines(const CLines& list, bool useKernel, CIntervals& rows) const {
    for (const CLineFragment* line : list) {
        CSRect rect = line->GetRect();
        if (useKernel) {
            int upper = line->GetUpperLine();
            int base = line->GetBaseLine();
            // Where either line is unset, both are worked out from the letters.
            if (upper == -1 || base == -1)
                line->CalculateKernelByLetters(isCjkPage, isDigitalPage, upper, base);
            rect = ReplaceExtentAcross(rect, line->IsVertical(), upper, base);
        }
        // A line whose upper and base lines coincide has no height left and would add an empty
        // row.
        if (!rect.IsEmpty())
            rows.Add(GetExtentAlong(rect, true));
    }
    if (!rows.IsEmpty())
        MergeIntervals(rows, 0);
}

void CAxisScaleFinder::findTextRows(const CAxisHypothesis& axis, const CSRect& rect, CIntervals& rows) const {
    if (lines == nullptr)
        return;
    CLines found;
    lines->GetObjectsIntersectingRect(rect, found);
    CIntervals textRows;
    // Kernels are used on every kind of page here, because whole boxes of neighbouring lines can
    // touch and would merge into one row.
    projectLines(found, true, textRows);
    if (textRows.IsEmpty())
        return;
    // For the values of horizontal bars only the row next to the bars matters: the last one above
    // them or the first one below.
    if (chart.IsHorizontal() && axis.IsValueAxis)
        rows.Add(axis.IsLowSide() ? textRows.Last() : textRows.First());
    else
        GroupTextRows(textRows, resolution, rows);
    for (CShortInterval& row : rows) {
        // Widens the row from kernels to whole line boxes. Lines are compared with the row as it
        // was before, otherwise each widening could pull in the next line and the row would creep
        // on.
        const CShortInterval narrow = row;
        for (const CLineFragment* line : found) {
            const CShortInterval extent = GetExtentAlong(line->GetRect(), true);
            if (!line->GetRect().IsEmpty() && GetCommonLength(extent, narrow) > 0)
                row = UniteIntervals(row, extent);
        }
    }
}

}
