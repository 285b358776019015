/*
 * Looks for the gap in a profile that holds the amount of text for each column of the area. The
 * constructor notes the highest columns on both sides of each position; Find then takes the
 * deepest valley on either side of the main peak, rates both and goes on with the better one. That
 * valley is widened to a rectangle, narrowed again by lines that reach into it, and compared with
 * other valleys. The profile is kept by reference and must outlive the finder, and the page needs
 * its line height, lines and long rules beforehand.
 */
#include "Models/KeyValue/KeyValueGapFinder.h"

#include <Histogram.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr CQuality MinGapQuality = 256;
constexpr CQuality GoodGapQuality = 896;
constexpr CQuality MinLineQuality = 682; // of lines that narrow the gap
// For a line height of 20 the gap needs 15 pixels, or 10 on a digital page.
const Kst::rational MinWidthToHeight(3, 4);
const Kst::rational MinDigitalWidthToHeight(1, 2);
const Kst::rational NarrowedShare(7, 8); // of the smallest width
constexpr int MinSecondGapDepth = 24;

int getOverlap(const CSRect& line, const CSRect& gap) {
    return std::max(std::min(gap.Right, line.Right) - std::max(gap.Left, line.Left), 0);
}

}

// Needs at least one column, since the last entry of rightPeaks is set without a test.
CKeyValueGapFinder::CKeyValueGapFinder(const CKeyValuePage& page, const Kst::CArray<int>& columns)
    : page(page),
      columns(columns),
      peak(FindMaxIndex(columns.begin(), 0, columns.Size())),
      minWidth((page.IsDigital ? MinDigitalWidthToHeight : MinWidthToHeight) * page.LineHeight) {
    const int count = columns.Size();
    leftPeaks.SetSize(count);
    rightPeaks.SetSize(count);
    rightPeaks.Last() = count - 1;
    // One loop fills both arrays, i running up and j down. The strict comparison keeps the outer
    // column on a tie: 5, 2, 5 gives 0, 0, 0 at the left and 2, 2, 2 at the right.
    for (int i = 1; i < count; i++) {
        leftPeaks[i] = columns[i] > columns[leftPeaks[i - 1]] ? i : leftPeaks[i - 1];
        const int j = count - 1 - i;
        rightPeaks[j] = columns[j] > columns[rightPeaks[j + 1]] ? j : rightPeaks[j + 1];
    }
}

bool CKeyValueGapFinder::Find(CKeyValueGap& gap) const {
    const CValley left = findLeftValley();
    const CValley right = findRightValley();
    const CQuality leftQuality = rateValley(left);
    const CQuality rightQuality = rateValley(right);
    const CQuality quality = std::max(leftQuality, rightQuality);
    // A missing valley has the worst quality and ends here, so the column used below is a real
    // one.
    if (quality < MinGapQuality)
        return false;

    gap.Quality = RisingQuality(quality.GetValue(), {MinGapQuality.GetValue(), GoodGapQuality.GetValue()});
    gap.Rect = widenToWhite(leftQuality >= rightQuality ? left.Column : right.Column);
    // Narrowing has to follow the widening, and the search for a second gap measures its distance
    // from the final rectangle.
    narrowByLines(gap.Rect);
    gap.IsOnlyOne = !hasSecondGap(gap.Rect);
    // The gap is already filled in when this test fails, so its content means nothing after false.
    return page.AreaRect.Left + page.LineHeight <= gap.Rect.Left &&
        gap.Rect.Right <= page.AreaRect.Right - page.LineHeight;
}

bool CKeyValueGapFinder::isLow(int column) const {
    // With a peak of 30, a column has to be below 20.
    return columns[column] < DivideRounded(2 * columns[peak], 3);
}

int CKeyValueGapFinder::getDepth(const CValley& valley) const {
    return valley.Column == -1 ? 0 : columns[valley.Peak] - columns[valley.Column];
}

CKeyValueGapFinder::CValley CKeyValueGapFinder::findLeftValley() const {
    CValley best;
    for (int i = 0; i < peak; i++) {
        const CValley valley{i, leftPeaks[i]};
        if (!isLow(i) || getDepth(valley) <= getDepth(best))
            continue;
        // Finds the first higher column to the right. For a minimal width of 15 the search ends at
        // i + 16, so the 15 columns after i must not be higher than i itself. Of equally deep
        // valleys the leftmost wins.
        const int end = FindFirstNotLess(columns.begin(), i, std::min(peak, i + 1 + minWidth.Ceil()), columns[i] + 1);
        if (end - 1 - i >= minWidth)
            best = valley;
    }
    return best.Peak < best.Column ? best : CValley();
}

CKeyValueGapFinder::CValley CKeyValueGapFinder::findRightValley() const {
    CValley best;
    for (int i = columns.Size() - 1; i > peak; i--) {
        const CValley valley{i, rightPeaks[i]};
        if (!isLow(i) || getDepth(valley) <= getDepth(best))
            continue;
        // The mirror of the search at the left: the columns before i must not be higher, and of
        // equally deep valleys the rightmost wins.
        const int begin = FindLastNotLess(columns.begin(), std::max(peak, i - minWidth.Ceil()), i, columns[i] + 1) + 1;
        if (i - begin >= minWidth)
            best = valley;
    }
    return best.Column < best.Peak ? best : CValley();
}

// Rates the valley as the gap between keys and values. Long rules run over it as well.
CQuality CKeyValueGapFinder::rateValley(const CValley& valley) const {
    if (valley.Column == -1)
        return CQuality::WorstQuality;
    const int bottom = columns[valley.Column];
    // Each long rule adds 8 to the columns it crosses, the RuleWeight of MeasureColumns. Five
    // rules move the ramp for the bottom from 33..74 to 73..114, so rules are not taken for text.
    const int rules = 8 * page.LongRules.Size();
    const int higher = std::max(columns[peak], columns[valley.Peak]) - bottom;
    const int lower = std::min(columns[peak], columns[valley.Peak]) - bottom;
    return RisingQuality(higher, {3, 6}) * FallingQuality(bottom, {33 + rules, 74 + rules}) *
        RisingQuality(lower, {1, 3});
}

// Takes in columns that are a little less white, step by step, until the gap is as wide as a line is high.
CSRect CKeyValueGapFinder::widenToWhite(int column) const {
    int left = column - 1;
    int right = column + 1;
    const int maxStep = std::max(4, columns[peak] / 12);
    for (int step = 0; step < maxStep && right - left < page.LineHeight; step++) {
        const int limit = columns[column] + step;
        // Both loops stop one column too far and the step back corrects it. The next round starts
        // at the last column taken, which passes again under the higher limit.
        while (left > 0 && columns[left] <= limit)
            left--;
        left++;
        while (right < columns.Size() - 1 && columns[right] <= limit)
            right++;
        right--;
    }
    const CSRect& area = page.AreaRect;
    return CSRect(area.Left + left, area.Top, area.Left + right, area.Bottom);
}

// Gives way to the text that reaches into the gap, as long as enough of it is left.
void CKeyValueGapFinder::narrowByLines(CSRect& gap) const {
    auto lines = page.Lines->FindInRect(gap);
    const CSRect wideGap = gap;
    // Small overhangs come first, so that they are cut off before a long line uses up the width.
    lines.QuickSort([&wideGap](const CLineFragment* a, const CLineFragment* b) {
        return getOverlap(a->GetRect(), wideGap) < getOverlap(b->GetRect(), wideGap);
    });
    for (const CLineFragment* line : lines) {
        if (line->GetTextQuality() < MinLineQuality)
            continue;
        const CSRect& rect = line->GetRect();
        // With a minimal width of 16, at least 14 must remain. A gap of 30 gives way to a line
        // that reaches in by 8, leaving 22, but not to one that then takes 10. A line across the
        // whole gap leaves 0 and ends the loop too.
        if (gap.Width() - getOverlap(rect, gap) < NarrowedShare * minWidth)
            break;
        if (rect.Left > gap.Left)
            gap.Right = std::min(gap.Right, rect.Left);
        if (rect.Right < gap.Right)
            gap.Left = std::max(gap.Left, rect.Right);
    }
}

bool CKeyValueGapFinder::hasSecondGap(const CSRect& gap) const {
    const int minGapWidth = std::max(page.LineHeight, gap.Width() / 4);
    for (int i = 0; i < columns.Size(); i++) {
        if (columns[leftPeaks[i]] - columns[i] < MinSecondGapDepth ||
            columns[rightPeaks[i]] - columns[i] < MinSecondGapDepth)
            continue;
        // Here the width is counted from i to the right. The distance test below keeps the found
        // gap from being its own second one.
        const int end = FindFirstNotLess(columns.begin(), i, columns.Size(), columns[i] + 1);
        if (end - i >= minGapWidth &&
            CalculateGap(page.AreaRect.Left + i, page.AreaRect.Left + end, gap.Left, gap.Right) >= page.LineHeight)
            return true;
    }
    return false;
}

}
