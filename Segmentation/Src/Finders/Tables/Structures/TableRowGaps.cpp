/*
 * Finds the white gaps between the rows of a table region from two profiles over its pixel rows.
 * The constructor fills both from the words, and on request from dotted rules. One holds the width
 * of ink on each row; the other raises a tent over each piece of ink, so that lines which touch
 * still leave a notch between them. Find joins the gaps of both profiles and may then split tall
 * gaps that hide a faint row. Profile rows count from the top of the region, while the gaps handed
 * out are in page coordinates.
 */
#include "Finders/Tables/Structures/TableRowGaps.h"

#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// Peaks up to the first share of the mean count for nothing. A valley is a gap when it is lower than the second share of
// both peaks beside it; it reaches up to the third share of the way to each peak.
struct CGapRule {
    Kst::rational MinPeak;
    Kst::rational MaxValley;
    Kst::rational Edge;
};
const CGapRule CoverageRule = {{1, 10}, {1, 3}, {1, 4}};
const CGapRule TentsRule = {{1, 6}, {1, 2}, {1, 8}};
const Kst::rational MaxTallGapValley(1, 3);
const Kst::rational TallGapEdge(1, 8);

// Leaves the peaks above the threshold. Of the valleys beside one that goes, the deeper stays.
void removeLowPeaks(const int* values, int threshold, Kst::CArray<CExtremum>& extremums) {
    // Works backwards over the inner peaks, so that a deletion leaves the lower indices valid.
    // Each peak goes with one valley, which keeps peaks at the even indices. Outer peaks follow
    // below, with their only valley.
    for (int i = extremums.Size() - 3; i >= 2; i -= 2) {
        if (values[extremums[i].Index] > threshold)
            continue;
        const bool isLeftDeeper = values[extremums[i - 1].Index] < values[extremums[i + 1].Index];
        extremums.DeleteAt(isLeftDeeper ? i : i - 1, 2);
    }
    if (extremums.Size() >= 2 && values[extremums.First().Index] <= threshold)
        extremums.DeleteAt(0, 2);
    if (extremums.Size() >= 2 && values[extremums.Last().Index] <= threshold)
        extremums.DeleteAt(extremums.Size() - 2, 2);
}

// The rows around the valley that stay low, between the peaks at `from` and `to`.
CShortInterval getValleyGap(
    const int* values, int valley, int from, int to, int leftPeak, int rightPeak, const Kst::rational& edge) {
    const int depth = values[valley];
    // With a valley of 20, a peak of 200 and an edge of 1/4 the limit is 20 + 45 = 65. If a peak
    // is so close that its share rounds down to 0, the gap does not grow to that side and may be
    // empty, which callers check.
    const int leftLimit = depth + static_cast<int>(((leftPeak - depth) * edge).Floor());
    const int rightLimit = depth + static_cast<int>(((rightPeak - depth) * edge).Floor());
    int begin = valley;
    while (begin > from && values[begin - 1] < leftLimit)
        begin--;
    int end = valley;
    while (end < to && values[end] < rightLimit)
        end++;
    return {begin, end};
}

// Appends to the gaps without clearing them, so that Find can collect those of both profiles in
// one array.
void findProfileGaps(const Kst::CArray<int>& profile, const CGapRule& rule, Kst::CArray<CShortInterval>& gaps) {
    const int* const values = profile.GetPtr();
    Kst::CArray<CExtremum> extremums;
    FindLocalExtremums(values, 0, profile.Size(), true, true, extremums);
    if (extremums.IsEmpty())
        return;
    const Kst::rational mean(CalculateSum(values, 0, profile.Size()), profile.Size());
    removeLowPeaks(values, (mean * rule.MinPeak).Round(), extremums);
    for (int i = 1; i + 1 < extremums.Size(); i += 2) {
        const int valley = extremums[i].Index;
        const int leftPeak = values[extremums[i - 1].Index];
        const int rightPeak = values[extremums[i + 1].Index];
        // Both peaks must be high enough. Under the coverage rule a valley of 50 between peaks of
        // 300 and 120 is no gap: it is below 100 but not below 40.
        if (values[valley] >= leftPeak * rule.MaxValley || values[valley] >= rightPeak * rule.MaxValley)
            continue;
        const CShortInterval gap = getValleyGap(
            values, valley, extremums[i - 1].Index, extremums[i + 1].Index, leftPeak, rightPeak, rule.Edge);
        if (!gap.IsEmpty())
            gaps.Add(gap);
    }
}

}

CTableRowGapsFinder::CTableRowGapsFinder(const CSRect& rect, const IExtractedObjects& extractedObjects,
    const CLineFragments& lines, int minRowHeight, bool shouldExtendFlatObjects)
    : rect(rect), minRowHeight(minRowHeight), shouldExtendFlatObjects(shouldExtendFlatObjects) {
    coverage.SetSize(rect.Height() + 1);
    // The tent writes its last step one row below the ink, so this array needs one entry more than
    // the coverage.
    tents.SetSize(rect.Height() + 2);
    if (shouldExtendFlatObjects) {
        auto separators = extractedObjects.GetHorzDottedSeparators().FindInRect<CDottedSeparator>(rect);
        for (const CDottedSeparator* separator : separators) {
            if (separator->GetRect().Width() >= 2 * minRowHeight)
                addInk(separator->GetRect());
        }
    }
    auto tableLines = lines.FindInRect<CLineFragment>(rect);
    for (const CLineFragment* line : tableLines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            addInk(word->CalculateRoughKernelRect());
    }
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());
    // Tents are stored as changes of slope and need two running sums, the coverage only one. The
    // spare entries are cut off after that.
    AccumulateInPlace(tents.GetPtr(), 0, tents.Size());
    AccumulateInPlace(tents.GetPtr(), 0, tents.Size());
    coverage.SetSize(rect.Height());
    tents.SetSize(rect.Height());
}

// Adds ink to the two profiles. The coverage gets the width on all rows; the tent rises by the width on each row up to
// the middle and falls again.
void CTableRowGapsFinder::addInk(CSRect ink) {
    // With a least row height of 30, a dash 4 high grows by 13 on each side to 30. This must come
    // before the clipping, or the steps below could fall outside the arrays.
    if (shouldExtendFlatObjects && ink.Height() < minRowHeight / 3)
        ink.InflateRect(0, (minRowHeight - ink.Height()) / 2);
    ink.IntersectRect(rect);
    if (ink.IsEmpty())
        return;
    const int width = ink.Width();
    coverage[ink.Top - rect.Top] += width;
    coverage[ink.Bottom - rect.Top] -= width;
    // Ink 10 wide on rows 0 to 3 puts +10 at 0, -10 at 2 and 3, and +10 at 5, which sums up to 10,
    // 20, 20, 10 and then 0. With an odd height both middle steps fall on the same row and the
    // tent has a single top.
    tents[ink.Top - rect.Top] += width;
    tents[(ink.Top + ink.Bottom + 1) / 2 - rect.Top] -= width;
    tents[(ink.Top + ink.Bottom + 2) / 2 - rect.Top] -= width;
    tents[ink.Bottom + 1 - rect.Top] += width;
}

void CTableRowGapsFinder::Find(
    bool shouldSplitTallGaps, int explicitCutsCount, Kst::CArray<CShortInterval>& gaps) const {
    Kst::CArray<CShortInterval> found;
    findProfileGaps(coverage, CoverageRule, found);
    findProfileGaps(tents, TentsRule, found);
    MergeIntervals(found, 0);
    for (const CShortInterval& gap : found) {
        // White at the top or bottom edge of the region parts no rows.
        if (gap.Begin > 0 && gap.End < rect.Height())
            gaps.Add({gap.Begin + rect.Top, gap.End + rect.Top});
    }
    // With two explicit cuts, tall gaps are split only from six gaps on. The count takes in
    // whatever the array already held, so it should be passed in empty.
    if (shouldSplitTallGaps && gaps.Size() > 2 * explicitCutsCount + 1)
        splitTallGaps(gaps);
}

void CTableRowGapsFinder::splitTallGaps(Kst::CArray<CShortInterval>& gaps) const {
    if (gaps.Size() < 2)
        return;
    Kst::CFastArray<int, 64> heights;
    for (int i = 1; i < gaps.Size(); i++)
        heights.Add(gaps[i].Begin - gaps[i - 1].End);
    // The stretches between gaps are the rows, so a gap counts as tall when it is higher than the
    // median row and the least row height.
    const int minHeight = std::max(CalculateMedian(heights), minRowHeight) + 1;

    // Faint rows may also stand above the first and below the last gap.
    const int* const values = coverage.GetPtr();
    const int height = coverage.Size();
    const int topEnd = FindLastNotGreater(values, 0, gaps.First().Begin - rect.Top, minRowHeight / 2);
    const int bottomBegin = FindFirstNotGreater(values, gaps.Last().End - rect.Top, height, minRowHeight / 2);
    gaps.InsertAt({rect.Top, rect.Top + topEnd}, 0);
    gaps.Add({rect.Top + bottomBegin, rect.Bottom});
    // After a split the index stays, so the upper part is tried again. The parts are shorter than
    // the gap they come from, which ends the loop.
    for (int i = 0; i < gaps.Size();) {
        CShortInterval upper;
        CShortInterval lower;
        if (trySplitTallGap(gaps[i], minHeight, upper, lower)) {
            gaps[i] = upper;
            gaps.InsertAt(lower, i + 1);
        } else {
            i++;
        }
    }
    // Removes the two border strips added above. If one was split, only its outer part goes, and
    // the part next to the faint row stays as a gap.
    gaps.DeleteLast();
    gaps.DeleteAt(0);
}

// Looks for a hump in the gap, as high as half a row, with white above and below.
bool CTableRowGapsFinder::trySplitTallGap(
    const CShortInterval& gap, int minHeight, CShortInterval& upper, CShortInterval& lower) const {
    if (gap.Length() < minHeight)
        return false;
    const int* const values = coverage.GetPtr();
    const int middle = (gap.Begin + gap.End) / 2 - rect.Top;
    // The hump is sought between the outermost rows that hold at most a quarter of the ink in the
    // middle; this leaves out the edges of the neighbouring rows.
    const int limit = values[middle] / 4;
    const int first = FindFirstNotGreater(values, gap.Begin - rect.Top, middle, limit);
    const int last = FindLastNotGreater(values, middle, gap.End - rect.Top, limit);
    const int from = first + 1;
    const int to = last - 1;
    if (to <= from || to - from < minHeight / 2)
        return false;
    const int peak = FindMaxIndex(values, from, to);
    // A peak right beside either end is refused, as it leaves no room for white on that side.
    if (peak <= first + 2 || peak >= last - 2)
        return false;
    const int upperValley = FindMinIndex(values, from, peak);
    const int lowerValley = FindMinIndex(values, peak, to);
    // For a peak of 90 both valleys must be below 30.
    const int maxValley = (values[peak] * MaxTallGapValley).Round();
    if (values[upperValley] >= maxValley || values[lowerValley] >= maxValley)
        return false;
    const auto getGap = [&](int valley, int begin, int end) {
        const CShortInterval found = getValleyGap(values, valley, begin, end, values[peak], values[peak], TallGapEdge);
        return CShortInterval(found.Begin + rect.Top, found.End + rect.Top);
    };
    upper = getGap(upperValley, from, peak);
    lower = getGap(lowerValley, peak, to);
    // The hump left between the parts must be higher than half of minHeight. On failure upper and
    // lower may already be written, so they count only when the result is true.
    return !upper.IsEmpty() && !lower.IsEmpty() && lower.Begin - upper.End > minHeight / 2;
}

}
