/*
 * Measures what the judgement of headers rests on: where the text of a range lies, how far a cut
 * is covered by drawn lines, and how near a cut an interval stands. Lines count here also when
 * they were read as text, such as a flat row of marks, if they lie in the cut. The results are
 * lengths, boxes, answers or qualities, and one helper turns qualities into points.
 */
#include "Finders/Tables/Headers/TableHeaderTools.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <IntervalTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

const CQuality MaxRuleTextQuality = 511;
constexpr int BestPoints = 100;

// True when half of the rectangle lies in the area, in both directions.
bool isMostlyInside(const CSRect& rect, const CSRect& area) {
    const CShortInterval columns = {area.Left, area.Right};
    const CShortInterval rows = {area.Top, area.Bottom};
    // Doubling the overlap avoids rounding a half: a word 11 wide needs 6 inside, as 2 * 5 is less
    // than 11. A word apart from the area has a negative overlap and fails.
    return 2 * (std::min(rect.Right, area.Right) - std::max(rect.Left, area.Left)) >= rect.Width() &&
        2 * (std::min(rect.Bottom, area.Bottom) - std::max(rect.Top, area.Top)) >= rect.Height() &&
        !columns.IsEmpty() && !rows.IsEmpty();
}

}

// Words that merely poke into the range are left out, as they would stretch the box. Those taken
// count in full, so the box can reach slightly past the range, and callers that measure gaps to
// the cell must expect negative ones. Without words the box stays empty.
CSRect GetTextBox(const CGridRange& range, const CTableWordsGrid& words) {
    const CSRect area = words.GetRangeRect(range);
    CSRect box;
    for (auto it = words.GetObjects(range); it.GetCurrent() != nullptr; it.Advance()) {
        if (isMostlyInside(it.GetCurrent()->GetRect(), area))
            box.UnionRect(it.GetCurrent()->GetRect());
    }
    return box;
}

// At analysis level 0 the answer comes from the cut itself. At other levels the separators around
// it are collected anew, joined for a horizontal cut by text lines that act as rules, and the part
// of the interval they cover together is measured.
int GetCoveredLength(
    const CTableHeaderAnalysisCommonParams& params, const CSplitPoint& splitPoint, const CShortInterval& interval) {
    if (params.AnalysisLevel == 0)
        return GetSplitPointLengthByKindsInInterval(splitPoint, ExplicitKinds, interval);
    const bool isVertical = splitPoint.IsVertical();
    Kst::CFastArray<CShortInterval, 64> extents;
    const auto add = [&](const CSRect& rect) {
        const CShortInterval extent = CSplitPoint::GetExtentAlong(isVertical, rect);
        if (!rect.IsEmpty() && GetCommonLength(extent, interval) > 0)
            extents.Add(extent);
    };
    Kst::CFastArray<CSeparatorVariant, 64> separators;
    CollectSeparatorVariants(
        *params.ExtractedObjects, splitPoint.GetRect(), isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    for (const CSeparatorVariant& separator : separators)
        add(separator.GetRect());
    if (!isVertical) {
        auto lines = params.Lines->FindInRect<CLineFragment>(
            CSRect(params.Rect.Left, splitPoint.GetTop(), params.Rect.Right, splitPoint.GetBottom()));
        for (const CLineFragment* line : lines) {
            if (IsLineCrossedBySplitPoint(params.LineHeight, splitPoint, *line))
                add(line->GetRect());
        }
    }
    if (extents.IsEmpty())
        return 0;
    // Pieces are clipped and then merged before they are summed, or overlaps would count twice. In
    // an interval from 100 to 200, pieces 80 to 150 and 140 to 180 become 100 to 180, which is 80
    // and not 90.
    ClipIntervals(interval, extents);
    MergeIntervals(extents, 0);
    return CalculateIntervalsLength(extents);
}

bool IsExplicitAcrossAllColumns(const CTableHeaderAnalysisCommonParams& params, const CSplitPoint& horzSplitPoint) {
    int left = params.Rect.Left;
    // Each call tests the column from the last edge to the new one and moves the edge on, so the
    // cuts must come from left to right and the right side of the table last. Every column needs
    // half of its own width drawn: with columns 0 to 100 and 100 to 300, a line from 0 to 240
    // passes, but one from 100 to 300 fails at the first.
    const auto isDrawnTo = [&](int right) {
        const int length = GetSplitPointLengthByKindsInInterval(horzSplitPoint, ExplicitKinds, {left, right});
        const bool isDrawn = 2 * length >= right - left;
        left = right;
        return isDrawn;
    };
    return std::ranges::all_of(params.VertSplitPoints,
               [&](const Kst::CPtr<CSplitPoint>& splitPoint) { return isDrawnTo(splitPoint->GetPosition()); }) &&
        isDrawnTo(params.Rect.Right);
}

bool IsLineCrossedBySplitPoint(int lineHeight, const CSplitPoint& splitPoint, const CLineFragment& line) {
    const CSRect& rect = line.GetRect();
    const int overlap =
        std::min(rect.Bottom, splitPoint.GetRect().Bottom) - std::max(rect.Top, splitPoint.GetRect().Top);
    return 2 * rect.Height() < lineHeight && 2 * overlap > rect.Height() && line.GetTextQuality() <= MaxRuleTextQuality;
}

// Answers how much of a tent over the cut stands on the interval, by its area.
CQuality GetTentCoverage(const CSplitPoint& vertSplitPoint, const CShortInterval& interval, int lineHeight) {
    Kst::Check(vertSplitPoint.IsVertical());
    const CSRect& rect = vertSplitPoint.GetRect();
    // The tent is at most one line height wide and does not leave the cut's rectangle, so a narrow
    // cut gets a narrower and perhaps lopsided one.
    const int begin = std::max<int>(rect.Left, vertSplitPoint.GetPosition() - lineHeight / 2);
    const int end = std::min<int>(rect.Right, vertSplitPoint.GetPosition() + lineHeight / 2);
    if (begin >= end)
        return CQuality::WorstQuality;
    const int top = std::clamp(vertSplitPoint.GetPosition(), begin, end);
    // Both sides in units of the whole tent.
    const auto getSide = [](long long from, long long to, long long foot, long long width) {
        // Gives twice the area under one slope of height 1, which comes to the full width for a
        // whole side. With the foot at 0 and the top at 10, the part from 5 to 10 gives 5 * 15 /
        // 10, or 7.5. A side without width occurs when the top stands at an end, and must not be
        // divided by.
        return from >= to || width == 0
            ? Kst::rational(0)
            : Kst::rational(static_cast<int>((to - from) * std::abs(from + to - 2 * foot)), static_cast<int>(width));
    };
    const Kst::rational area =
        getSide(std::max<int>(begin, interval.Begin), std::min<int>(top, interval.End), begin, top - begin) +
        getSide(std::max<int>(top, interval.Begin), std::min<int>(end, interval.End), end, end - top);
    // Both whole sides sum to the tent's width, so dividing by it gives a share of 1. For a tent
    // from 0 to 20 with its top at 10, an interval from 5 to 20 gives (7.5 + 10) / 20, which
    // becomes 896 of 1024.
    return (area * 1024 / (end - begin)).Truncate();
}

// Brings qualities to whole points from 0 to 100, dropping the fraction, so that they can be
// summed and subtracted as plain scores.
int ConvertToPoints(CQuality quality) {
    return static_cast<int>(quality.Scale(BestPoints));
}

}
