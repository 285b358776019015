/*
 * Sums the height of text over each pixel column of a table and reads the white gaps off the
 * valleys of that profile. The constructor builds and smooths the profile, and Find then works on
 * it without changing it. Find lists peaks and valleys in turn, drops weak ones and widens the
 * valleys that remain into gaps. Each removal takes a peak together with a valley beside it, so
 * peaks stay at the even indices, which the loops in steps of two rely on. Positions count from
 * the left edge of the table until convertToGaps turns them into page coordinates.
 */
#include "Finders/Tables/Structures/TableColumnGaps.h"

#include <algorithm>
#include <climits>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

const CQuality MaxNoiseQuality = 512;
const CQuality MinLowPeakQuality = 512;
const CQuality MinFlatValleyQuality = 491;

constexpr int SmoothingsCount = 4;

CQuality rate(int value, int best) {
    return RisingQuality(value, {0, best});
}

int scale(int value, const Kst::rational& factor) {
    return (value * factor).Round();
}

}

CTableColumnGapsFinder::CTableColumnGapsFinder(
    const CTableColumnsSearch& search, const Kst::CArray<const CDottedSeparator*>& leaders)
    : search(search), valleyWidth(search.GetValleyWidth()) {
    const CSRect& table = search.Rect;
    // One entry more than the table has columns, so that text reaching the right edge has a place
    // for its falling step.
    profile.SetSize(table.Width() + 1);
    auto lines = search.Lines.FindInRect<CLineFragment>(table);
    Kst::CFastArray<CShortInterval, 64> rows;
    for (const CLineFragment* line : lines) {
        if (isLoneNoise(*line))
            continue;
        const CSRect kernel = IntersectRects(line->CalculateRoughKernelRect(), table);
        if (!kernel.IsEmpty())
            rows.Add({kernel.Top, kernel.Bottom});
        if (!search.UseWordFragments) {
            add(kernel);
            continue;
        }
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments())
            add(IntersectRects(word->GetRect(), kernel));
    }
    // If the rows join into one interval, its length replaces the table height as the measure that
    // isNarrow holds white separators against.
    MergeIntervals(rows, 0);
    rowsHeight = rows.Size() == 1 ? rows.First().Length() : table.Height();
    for (const CDottedSeparator* leader : leaders) {
        if (leader->GetDots() == nullptr || leader->GetLeft() < table.Left || leader->GetRight() > table.Right)
            continue;
        for (const CRasterComponent* dot : *leader->GetDots())
            add(dot->GetRect());
    }
    // Until here the entries hold steps. A word 20 high over columns 10 to 49 leaves +20 at 10 and
    // -20 at 50, and the running sum turns that into 20 on each of these columns. The extra entry
    // can go only afterwards.
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    profile.DeleteLast();
    for (int i = 0; i < SmoothingsCount; i++)
        SmoothByMovingAverage(profile.GetPtr(), profile.Size(), getSmoothingRadius());
}

// Whether the line is a badly read upright stroke with nothing above or below.
bool CTableColumnGapsFinder::isLoneNoise(const CLineFragment& line) const {
    const CSRect& rect = line.GetRect();
    const int length = GetSizeAlong(rect, line.IsVertical());
    const int thickness = GetSizeAcross(rect, line.IsVertical());
    if (2 * length > thickness || line.GetTextQuality() > MaxNoiseQuality)
        return false;
    Kst::CFastArray<CLineFragment*, 64> neighbours;
    if (line.IsVertical())
        search.Lines.GetObjectsInHorzStrip(rect.Top, rect.Bottom, neighbours);
    else
        search.Lines.GetObjectsInVertStrip(rect.Left, rect.Right, neighbours);
    // The strip also finds the line itself, so a single hit means that it has no neighbour.
    return neighbours.Size() < 2;
}

// Records a rectangle as a rising and a falling step, so it must run before the profile is summed.
// Clipping keeps both steps inside the array, and a rectangle that is empty or outside the table
// adds nothing.
void CTableColumnGapsFinder::add(const CSRect& rect) {
    const int left = std::max(rect.Left - search.Rect.Left, 0);
    const int right = std::min(rect.Right - search.Rect.Left, profile.Size() - 1);
    if (left >= right || rect.Top >= rect.Bottom)
        return;
    profile[left] += rect.Height();
    profile[right] -= rect.Height();
}

void CTableColumnGapsFinder::Find(Kst::CArray<CShortInterval>& gaps) const {
    CPlateaus plateaus;
    findPlateaus(plateaus);
    if (plateaus.IsEmpty())
        return;
    // Taken before any peak goes, so that the measure for low valleys does not depend on what
    // removeLowPeaks deletes.
    const int meanPeak = calculateMeanPeak(plateaus);
    if (search.MergePeaksByColumns)
        removeLowPeaks(plateaus);
    removeFlatValleys(meanPeak, plateaus);
    convertToGaps(plateaus, gaps);
    for (CShortInterval& gap : gaps)
        fitToColumns(gap);
}

// Widens each extremum to the whole run of equal values around it. Right is the first column past
// the run.
void CTableColumnGapsFinder::findPlateaus(CPlateaus& plateaus) const {
    const int* const values = profile.GetPtr();
    Kst::CArray<CExtremum> extremums;
    FindLocalExtremums(values, 0, profile.Size(), true, true, extremums);
    for (const CExtremum& extremum : extremums) {
        const int value = values[extremum.Index];
        const int left = extremum.Index == 0 ? 0 : FindLastNotEqual(values, 0, extremum.Index, value) + 1;
        plateaus.Add({left, FindFirstNotEqual(values, extremum.Index, profile.Size(), value), value});
    }
}

// Whether known columns of text pass through the peak over most of the table's height.
bool CTableColumnGapsFinder::isInColumns(const CPlateau& peak) const {
    const int x = search.Rect.Left + peak.GetCenter();
    Kst::CFastArray<CShortInterval, 16> rows;
    for (const CTableColumnInfo& column : search.Columns) {
        if (column.Rect.Left <= x && x < column.Rect.Right && column.Rect.Top < column.Rect.Bottom)
            rows.Add({column.Rect.Top, column.Rect.Bottom});
    }
    MergeIntervals(rows, -1);
    return CalculateIntervalsLength(rows) > search.Rect.Height() / 2;
}

// Multiplies ratings of the peak's value, its distance from the valley and its height above it, so
// one poor rating is enough to make it low. With a valley width of 20, full marks need a value of
// 40, a distance of 12 and a height of at least 55. For a peak of 400 the height needed is 100,
// but only 55 within known columns, where 13 percent gives 52. The valley must lie below the peak,
// or the check fails.
bool CTableColumnGapsFinder::isLowPeak(const CPlateau& peak, const CPlateau& valley) const {
    const int height = peak.Value - valley.Value;
    Kst::Check(height >= 1 && peak.Value >= 1);
    const Kst::rational share = isInColumns(peak) ? Kst::rational(13, 100) : Kst::rational(1, 4);
    const int minHeight = std::max(scale(valleyWidth, {11, 4}), scale(peak.Value, share));
    const int distance = std::abs(valley.GetCenter() - peak.GetCenter());
    return rate(peak.Value, 2 * valleyWidth) * (rate(distance, scale(valleyWidth, {3, 5})) * rate(height, minHeight)) <
        MinLowPeakQuality;
}

// Whether the valley is too narrow to part columns. Where white separators run along most of the table, none is.
bool CTableColumnGapsFinder::isNarrow(const CPlateau& valley) const {
    // With rows 400 high, white separators along 300 of them keep a valley from being narrow,
    // whatever its width.
    return valley.GetWidth() < valleyWidth && 4 * measureWhiteSeparators(valley) < 3 * rowsHeight;
}

// The rows of the table in which they cross the valley, with those of the lines that begin behind it: a separator ends
// with the last name, its text goes on.
int CTableColumnGapsFinder::measureWhiteSeparators(const CPlateau& valley) const {
    const CSRect& table = search.Rect;
    const CSRect strip(table.Left + valley.Left, table.Top, table.Left + valley.Right, table.Bottom);
    Kst::CFastArray<CShortInterval, 16> rows;
    for (const CSeparatorVariant& separator : search.Separators) {
        const CSRect part = IntersectRects(separator.GetRect(), strip);
        if (separator.IsWhite() && !part.IsEmpty())
            rows.Add({part.Top, part.Bottom});
    }
    if (rows.IsEmpty())
        return 0;
    Kst::CFastArray<CLineFragment*, 64> lines;
    search.Lines.GetObjectsIntersectingRect({strip.Right, table.Top, strip.Right + search.MinGap, table.Bottom}, lines);
    for (const CLineFragment* line : lines) {
        Kst::CFastArray<CLineFragment*, 16> names;
        search.Lines.GetObjectsIntersectingRect({table.Left, line->GetTop(), strip.Left, line->GetBottom()}, names);
        // The line may begin up to a quarter of MinGap before the right edge of the valley, and
        // nothing may stand left of the valley on its rows.
        if (names.IsEmpty() && line->GetLeft() >= strip.Right - search.MinGap / 4)
            rows.Add({line->GetTop(), line->GetBottom()});
    }
    MergeIntervals(rows, search.MinGap);
    return CalculateIntervalsLength(rows);
}

// Removes low peaks between narrow valleys, each together with the higher valley.
void CTableColumnGapsFinder::removeLowPeaks(CPlateaus& plateaus) const {
    // The outer peaks have a valley on one side only and are handled after the loop. Going
    // backwards keeps lower indices valid, and the valley that stays ends up at i - 1 in both
    // cases, as the right neighbour of the next peak.
    for (int i = plateaus.Size() - 3; i >= 2; i -= 2) {
        CPlateau& left = plateaus[i - 1];
        CPlateau& right = plateaus[i + 1];
        const bool isLeftDeeper =
            left.Value < right.Value || (left.Value == right.Value && left.GetWidth() >= right.GetWidth());
        const CPlateau& higher = isLeftDeeper ? right : left;
        const CPlateau& deeper = isLeftDeeper ? left : right;
        if (!isNarrow(higher) || !isLowPeak(plateaus[i], higher))
            continue;
        // Two valleys of similar depth that together span less than the valley width become one.
        // Depths of 30 and 40 are similar, as 90 is above 80; 20 and 40 are not. The edges must be
        // moved before DeleteAt, which shifts the elements that the references point to.
        if (right.Right - left.Left < valleyWidth &&
            (left.Value == right.Value || 3 * deeper.Value > 2 * higher.Value)) {
            if (isLeftDeeper)
                left.Right = right.Right;
            else
                right.Left = left.Left;
        }
        plateaus.DeleteAt(isLeftDeeper ? i : i - 1, 2);
    }
    // An outer peak goes with its only valley. The index of the last peak is read afterwards,
    // because this deletion may shorten the list.
    if (plateaus.Size() > 1 && isNarrow(plateaus[1]) && isLowPeak(plateaus[0], plateaus[1]))
        plateaus.DeleteAt(0, 2);
    const int last = plateaus.Size() - 1;
    if (last >= 1 && isNarrow(plateaus[last - 1]) && isLowPeak(plateaus[last], plateaus[last - 1]))
        plateaus.DeleteAt(last - 1, 2);
}

// Whether the valley is too high to part columns. It may be higher where white separators run along much of it.
bool CTableColumnGapsFinder::isFlatValley(const CPlateau& valley, const CPlateau& peak, int meanPeak) const {
    const CSRect& table = search.Rect;
    const CSRect strip(table.Left + valley.Left, table.Top, table.Left + valley.Right, table.Bottom);
    int separatorsHeight = 0;
    for (const CSeparatorVariant& separator : search.Separators) {
        if (separator.IsWhite() && strip.Intersects(separator.GetRect()))
            separatorsHeight += separator.GetHeight();
    }
    // For a peak of 200 a valley keeps its full depth rating up to 100, or up to 142 beside long
    // white separators. The rating is used up when the valley is as high as the peak.
    const Kst::rational share = separatorsHeight > table.Height() / 4 ? Kst::rational(71, 100) : Kst::rational(1, 2);
    const CQuality depthQuality = FallingQuality(valley.Value, {scale(peak.Value, share), peak.Value});
    const CQuality distanceQuality = rate(std::abs(valley.GetCenter() - peak.GetCenter()), scale(valleyWidth, {9, 10}));
    const CQuality lowQuality =
        valley.Value > 0 ? FallingQuality(valley.Value, {0, 2 * meanPeak}) : CQuality::BestQuality;
    return lowQuality * (distanceQuality * depthQuality) < MinFlatValleyQuality;
}

int CTableColumnGapsFinder::calculateMeanPeak(const CPlateaus& plateaus) {
    long long sum = 0;
    for (int i = 0; i < plateaus.Size(); i += 2)
        sum += plateaus[i].Value;
    // The list begins and ends with a peak, so five plateaus hold 5 / 2 + 1 = 3 peaks. The list
    // must not be empty.
    return static_cast<int>(sum / (plateaus.Size() / 2 + 1));
}

// Removes flat valleys, each together with the lower peak beside it.
void CTableColumnGapsFinder::removeFlatValleys(int meanPeak, CPlateaus& plateaus) const {
    // A valley is judged against the lower of its two peaks; of equal ones the narrower counts as
    // lower. When the pair goes, the higher peak stays at i - 1 and is what the next valley to the
    // left is compared with.
    for (int i = plateaus.Size() - 2; i >= 1; i -= 2) {
        const CPlateau& left = plateaus[i - 1];
        const CPlateau& right = plateaus[i + 1];
        const bool isRightLower =
            right.Value < left.Value || (right.Value == left.Value && left.GetWidth() >= right.GetWidth());
        if (isFlatValley(plateaus[i], isRightLower ? right : left, meanPeak))
            plateaus.DeleteAt(isRightLower ? i : i - 1, 2);
    }
}

// Makes gaps of the valleys. A gap reaches a fifth of the way up to the lower peak.
void CTableColumnGapsFinder::convertToGaps(const CPlateaus& plateaus, Kst::CArray<CShortInterval>& gaps) const {
    const int* const values = profile.GetPtr();
    for (int i = 1; i + 1 < plateaus.Size(); i += 2) {
        const CPlateau& left = plateaus[i - 1];
        const CPlateau& valley = plateaus[i];
        const CPlateau& right = plateaus[i + 1];
        // Peaks of 100 and 150 around a valley of 10 give (100 + 40) / 5 + 1 = 29, and columns
        // below 29 belong to the gap. The added 1 keeps the limit above the valley when the
        // division rounds down to its value.
        const int limit = (std::min(left.Value, right.Value) + 4 * valley.Value) / 5 + 1;
        const int begin =
            left.Right < valley.Left ? FindLastNotLess(values, left.Right, valley.Left, limit) + 1 : valley.Left;
        const int end =
            valley.Right < right.Left ? FindFirstNotLess(values, valley.Right, right.Right, limit) : valley.Right;
        // White that reaches an edge of the table parts no columns and is left out.
        if (begin > 0 && end < search.Rect.Width())
            gaps.Add({begin + search.Rect.Left, end + search.Rect.Left});
    }
}

// Fits a gap between two known columns to what they leave.
void CTableColumnGapsFinder::fitToColumns(CShortInterval& gap) const {
    // Takes the first column that ends behind the start of the gap and looks at no other pair, so
    // the columns must be in order from left to right.
    for (int i = 0; i + 1 < search.Columns.Size(); i++) {
        const CSRect& left = search.Columns[i].Rect;
        const CSRect& right = search.Columns[i + 1].Rect;
        if (left.Right <= gap.Begin)
            continue;
        // With a MinGap of 20, a gap from 100 to 140 between columns at 20 to 110 and 130 to 200
        // shrinks to 110 to 130. Where the columns leave 10 or less, the gap stays as it was.
        if (left.Left < gap.Begin && right.Left < gap.End && gap.End < right.Right &&
            right.Left - left.Right > search.MinGap / 2)
            gap = {left.Right, right.Left};
        return;
    }
}

}
