#include "Finders/Tables/Structures/TableColumnGapRater.h"

#include <algorithm>
#include <BitSet.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MinSlopeQuality = 768;
const CQuality WideGapQuality = 341;
const CQuality MinPunctuationPenalty = 341;
const CQuality MinMarkQuality = 512;

// How many rows have a mark at their top or below. Both lists are sorted.
int countMarkedRows(const Kst::CArray<CShortInterval>& rows, const Kst::CArray<int>& tops) {
    int count = 0;
    int row = 0;
    for (int i = 0; i < tops.Size() && row < rows.Size();) {
        if (tops[i] < rows[row].Begin) {
            i++;
            continue;
        }
        if (tops[i] < rows[row].End) {
            count++;
            i++;
        }
        row++;
    }
    return count;
}

}

CQuality CTableColumnGapRater::CalculateGapQuality(const CShortInterval& gap, const Kst::CArray<int>& profile) const {
    const CSRect& table = search.Rect;
    const int minGap = search.MinGap;
    const int* const values = profile.GetPtr();
    Kst::CArray<int> heights = profile;
    const int usualHeight = SelectQuantile(heights, {3, 5});
    const int begin = std::max<int>(gap.Begin, table.Left) - table.Left;
    const int end = std::min<int>(gap.End, table.Right) - table.Left;
    const int width = end - begin;
    const int lowest = FindMinIndex(values, begin, end);
    const int depth = values[lowest];

    const CQuality depthQuality =
        FallingQuality(depth, {search.UseWordFragments ? usualHeight / 4 : usualHeight / 8, 3 * usualHeight / 4});
    const Kst::rational widthShare = search.UseWordFragments ? Kst::rational(4, 5) : Kst::rational(6, 5);
    const CQuality widthQuality = RisingQuality(width, {0, (minGap * widthShare).Round()});
    const CQuality wideQuality = RisingQuality(width, {2 * minGap, 5 * minGap});

    const int rise = depth + (search.IsDigitalPage ? 8 * minGap / 10 : minGap);
    const int left = FindLastNotLess(values, 0, begin, rise);
    const int right = FindFirstNotLess(values, end, profile.Size(), rise);
    const auto rateSlope = [&](int edge) {
        const Kst::rational slope(values[edge] - depth, std::abs(lowest - edge));
        return std::max(MinSlopeQuality, RisingQuality(slope, {{1, 4}, 1}));
    };
    const CQuality leftQuality = left < 0 ? MinSlopeQuality : rateSlope(left);
    const CQuality rightQuality = right == profile.Size() ? MinSlopeQuality : rateSlope(right);

    const CQuality shapeQuality =
        CQuality::CombineQualities(depthQuality, 5, widthQuality, 4) * (rightQuality * leftQuality);
    const CQuality emptiness = calculateEmptiness({table.Left + begin, table.Top, table.Left + end, table.Bottom});
    return (shapeQuality | (wideQuality * WideGapQuality)) * (emptiness | CQuality(512));
}

// Tells how free the gap is of sure words.
CQuality CTableColumnGapRater::calculateEmptiness(const CSRect& rect) const {
    const long long limit = static_cast<long long>(rect.Width()) * search.MinGap;
    if (limit <= 0)
        return CQuality::BestQuality;
    auto words = search.ExtractedObjects.GetWordFragments().FindInRect<CWordFragment>(rect);
    long long sum = 0; // in parts of 1200
    for (const CWordFragment* word : words) {
        const CSRect common = IntersectRects(word->GetRect(), rect);
        sum += word->GetQuality().Scale(100 * common.Width()) * common.Height();
    }
    return CQuality(1200 * limit - std::min(sum, 1200 * limit), 1200 * limit);
}

void CTableColumnGapRater::CorrectBySeparators(CSplitPoint& splitPoint) const {
    const CSRect& table = search.Rect;
    const CQuality quality = splitPoint.GetQuality();
    bool isJoined = false;
    CQuality maxQuality = CQuality::WorstQuality;
    int maxHeight = 0;
    Kst::CFastArray<CShortInterval, 16> rows;
    for (const CSeparatorVariant& separator : search.Separators) {
        const CSRect part = IntersectRects(separator.GetRect(), table);
        if (!separator.IsWhite() || !part.Intersects(splitPoint.GetRect()))
            continue;
        const int width = splitPoint.GetRect().Width();
        if (10 * part.Height() > 3 * table.Height() && part.Width() / 2 < width && width < 2 * part.Width()) {
            const int position = splitPoint.GetPosition();
            splitPoint.Merge(CSplitPoint(true, part, SPK_WhiteGap));
            splitPoint.SetPosition(position);
            isJoined = true;
        }
        maxQuality = std::max(maxQuality, separator.GetQuality());
        maxHeight = std::max(maxHeight, part.Height());
        rows.Add({part.Top, part.Bottom});
    }
    MergeIntervals(rows, 0);
    if (!isJoined && 45 * table.Height() >= 100 * CalculateIntervalsLength(rows)) {
        splitPoint.SetQuality(quality);
        return;
    }
    const CQuality heightQuality = RisingQuality(maxHeight, {0, table.Height()});
    splitPoint.SetQuality(CQuality::CombineQualities(quality, 1, std::max(quality, heightQuality | maxQuality), 1));
}

CQuality CTableColumnGapRater::CalculatePunctuationPenalty(const CSplitPoint& splitPoint) const {
    const CSRect& rect = splitPoint.GetRect();
    const int minGap = search.MinGap;
    const bool isPlainGap = splitPoint.GetPartKinds() == SPK_WhiteGap;
    if (splitPoint.IsDrawn() || rect.Width() >= (isPlainGap ? 3 : 5) * minGap / 2)
        return CQuality::BestQuality;
    Kst::CFastArray<int, 64> tops;
    collectMarkTops(rect, tops);

    CIntervals left;
    collectRows({rect.Left - minGap, rect.Top, rect.Right, rect.Bottom}, left);
    CIntervals right;
    collectRows({rect.Left, rect.Top, rect.Right + minGap, rect.Bottom}, right);
    const int minOverlap = minGap / 4;
    CIntervals rows = left;
    rows.Append(right);
    MergeIntervals(rows, -minOverlap);
    if (tops.Size() <= rows.Size() / 8)
        return CQuality::BestQuality;

    CIntervals commonRows; // with text at both sides
    for (int i = 0, j = 0; i < left.Size() && j < right.Size();) {
        if (left[i].Begin + minOverlap < right[j].End && right[j].Begin < left[i].End - minOverlap)
            commonRows.Add(UniteIntervals(left[i], right[j]));
        if (left[i].Begin > right[j].Begin)
            j++;
        else
            i++;
    }
    MergeIntervals(commonRows, -minOverlap);

    const int limit = std::min(rows.Size(), commonRows.Size());
    const CQualityRange<long long> commonRange = isPlainGap ? CQualityRange<long long>{limit / 8, limit / 2 + 1}
                                                            : CQualityRange<long long>{limit / 16, limit / 4};
    const CQuality quality = FallingQuality(countMarkedRows(rows, tops), {rows.Size() / 8, rows.Size()}) *
        FallingQuality(countMarkedRows(commonRows, tops), commonRange);
    return quality | MinPunctuationPenalty;
}

void CTableColumnGapRater::collectMarkTops(const CSRect& rect, Kst::CArray<int>& tops) const {
    auto words = search.ExtractedObjects.GetWordFragments().FindInRect<CWordFragment>(rect);
    for (const CWordFragment* word : words) {
        const int size = std::max(word->GetRect().Width(), word->GetRect().Height());
        if (size >= search.MinGap / 7 &&
            (word->GetSecondQuality() >= MinMarkQuality || (search.IsCjkPage && size < search.MinGap / 3)))
            tops.Add(word->GetTop());
    }
    tops.QuickSort();
}

void CTableColumnGapRater::collectRows(const CSRect& rect, CIntervals& rows) const {
    auto lines = search.Lines.FindInRect<CLineFragment>(rect);
    for (const CLineFragment* line : lines) {
        if (!line->IsVertical() && line->GetRect().Height() >= std::max(search.MinGap / 2, 1))
            rows.Add({line->GetTop(), line->GetBottom()});
    }
    MergeIntervals(rows, -(search.MinGap / 4));
}

}
