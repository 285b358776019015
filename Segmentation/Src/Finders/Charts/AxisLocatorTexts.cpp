// Whole lines of labels, titles, and the lines that are drawn as axes.

#include "Finders/Charts/AxisLocator.h"
#include "Objects/Charts/GraphicChart.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Makes a rectangle of its extents at an axis. Across is the way from the chart to its texts.
CSRect makeRect(const CShortInterval& across, const CShortInterval& along, bool isVertical) {
    return isVertical ? CSRect(across.Begin, along.Begin, across.End, along.End)
                      : CSRect(along.Begin, across.Begin, along.End, across.End);
}

// Intervals 10 to 20 and 26 to 40 give -6, and ones that only touch give 0, so a result below 1
// means that nothing is shared.
int getOverlap(const CShortInterval& a, const CShortInterval& b) { // below 0: the gap
    return std::min(a.End, b.End) - std::max(a.Begin, b.Begin);
}

int getOverlapAcross(const CLineFragment* a, const CLineFragment* b, bool isVertical) {
    return getOverlap(GetExtentAcross(a->GetRect(), isVertical), GetExtentAcross(b->GetRect(), isVertical));
}

// Looks only at the edge of the group that faces the chart, so its depth does not matter, and a
// group that overlaps the chart passes too.
bool isWithin(const CSRect& groupRect, const CSRect& chartRect, int side, int distance) {
    const CShortInterval group = GetExtentAcross(groupRect, IsVerticalSide(side));
    const CShortInterval chart = GetExtentAcross(chartRect, IsVerticalSide(side));
    return IsLowSide(side) ? group.End > chart.Begin - distance : group.Begin < chart.End + distance;
}

}

// Lines may have been added even when the answer is false, as that only says that some side lacks
// labels or a title. Without text lines nothing is done.
bool CAxisLocator::LocateAxesTexts(CGraphicChart& chart) const {
    if (lines == nullptr)
        return false;
    struct CAxisTexts {
        CLines Labels;
        CLines Title;
    };
    CAxisTexts texts[CS_Count];
    bool areComplete = true;
    for (int side = 0; side < CS_Count; side++) {
        const Kst::CArray<CLines> groups = groupCandidates(collectTextCandidates(chart, side), IsVerticalSide(side));
        int next = 0;
        // The nearest group is tried as labels first. If it fails, the same group may still be the
        // title, otherwise the next one out is tried; groups beyond that are ignored.
        if (!groups.IsEmpty() && isLabelsGroup(groups[0], chart.GetRect(), side))
            texts[side].Labels = groups[next++];
        if (next < groups.Size() && isTitleGroup(groups[next], chart.GetRect(), side))
            texts[side].Title = groups[next];
        areComplete &= !texts[side].Labels.IsEmpty() && !texts[side].Title.IsEmpty();
    }
    // The chart is changed only after all the sides have been searched, so each side is judged
    // against the same rectangle and axes.
    for (const int side : {CS_Bottom, CS_Top, CS_Right, CS_Left}) {
        for (CLineFragment* line : texts[side].Labels)
            chart.AddAxisLine(side, false, line);
        for (CLineFragment* line : texts[side].Title)
            chart.AddAxisLine(side, true, line);
    }
    return areComplete;
}

// Answers where the texts of a side may stand: from the chart to the border of the area, or to a long line that runs
// beside the chart.
CSRect CAxisLocator::getTextBand(const CGraphicChart& chart, int side) const {
    const bool isVertical = IsVerticalSide(side);
    const bool isBefore = IsLowSide(side);
    const CShortInterval chartAcross = GetExtentAcross(chart.GetRect(), isVertical);
    const CShortInterval chartAlong = GetExtentAlong(chart.GetRect(), isVertical);
    CShortInterval across = GetExtentAcross(areaRect, isVertical);
    if (isBefore)
        across.End = std::min(across.End, chartAcross.Begin);
    else
        across.Begin = std::max(across.Begin, chartAcross.End);
    const CShortInterval areaAlong = GetExtentAlong(areaRect, isVertical);
    // The band reaches a third of the chart's length past either end, as far as the area allows:
    // 100 pixels each way for a chart 300 long.
    const int margin = chartAlong.Length() / 3;
    const CShortInterval along(std::max<int>(areaAlong.Begin, chartAlong.Begin - margin),
        std::min<int>(areaAlong.End, chartAlong.End + margin));

    const CChartAxes& axes = chart.GetAxes();
    const CSRect band = makeRect(across, along, isVertical);
    // Separators limit the band only when the chart already has an axis of the matching pair.
    if (band.IsEmpty() || !(isVertical ? axes.HasFirstPairAxis() : axes.HasSecondPairAxis()))
        return band;
    CSeparators separators;
    CollectObjectsIntersectingRect(
        isVertical ? extractedObjects->GetVertBlackSeparators() : extractedObjects->GetHorzBlackSeparators(), band,
        separators);
    for (const CBlackSeparator* separator : separators) {
        const CShortInterval extent = GetExtentAcross(separator->GetRect(), isVertical);
        // A separator counts when it is at least half a text height away from the chart and runs
        // along more than three quarters of it. For a chart 400 long the shared length must exceed
        // 300. One that touches or crosses the chart has no positive gap and is skipped, so a
        // drawn axis at its edge does not cut off the labels.
        if (-getOverlap(extent, chartAcross) < textHeight / 2 ||
            getOverlap(GetExtentAlong(separator->GetRect(), isVertical), chartAlong) <= 3 * chartAlong.Length() / 4)
            continue;
        // Taking the maximum or minimum leaves the band ending at the nearest of these separators,
        // whatever their order.
        if (isBefore)
            across.Begin = std::max(across.Begin, extent.End);
        else
            across.End = std::min(across.End, extent.Begin);
    }
    return makeRect(across, along, isVertical);
}

// Collects the lines that may be labels or titles at a side, the nearest one first.
CAxisLocator::CLines CAxisLocator::collectTextCandidates(const CGraphicChart& chart, int side) const {
    // The lines are dereferenced below, so callers must have made sure they are not null, as
    // LocateAxesTexts does.
    CLines candidates;
    const CSRect band = getTextBand(chart, side);
    if (band.IsEmpty())
        return candidates;
    const bool isVertical = IsVerticalSide(side);
    const bool isBefore = IsLowSide(side);
    const CSRect& chartRect = chart.GetRect();
    const auto getAcross = [isVertical](const CSRect& rect) { return GetExtentAcross(rect, isVertical); };
    CollectObjectsIntersectingRect(*lines, band, candidates);
    RemoveIf(candidates, [&](const CLineFragment* line) {
        const CSRect& rect = line->GetRect();
        // A line may begin inside the chart but must end beyond its side; text wholly within the
        // chart is dropped. It must also share some extent with the chart along the side, so text
        // standing past a corner is dropped too.
        const bool isReachingOut = isBefore ? getAcross(rect).Begin < getAcross(chartRect).Begin
                                            : getAcross(rect).End > getAcross(chartRect).End;
        return rect.IsEmpty() || !isReachingOut ||
            getOverlap(GetExtentAlong(rect, isVertical), GetExtentAlong(chartRect, isVertical)) < 1;
    });
    // Sorts by the edge that faces the chart. The grouping compares only neighbours in this order
    // and takes the first group as the nearest.
    candidates.QuickSort([&](const CLineFragment* a, const CLineFragment* b) {
        return isBefore ? getAcross(a->GetRect()).End > getAcross(b->GetRect()).End
                        : getAcross(a->GetRect()).Begin < getAcross(b->GetRect()).Begin;
    });
    return candidates;
}

// Divides the lines at their wide gaps, or at all gaps when these hardly differ.
Kst::CArray<CAxisLocator::CLines> CAxisLocator::groupCandidates(const CLines& candidates, bool isVertical) const {
    if (candidates.IsEmpty())
        return {};
    Kst::CArray<int> gaps;
    for (int i = 1; i < candidates.Size(); i++) {
        const int overlap = getOverlapAcross(candidates[i - 1], candidates[i], isVertical);
        // Neighbours that overlap across, like the numbers of one column, have no gap between
        // them. Gaps wider than four text heights are kept out of the statistics.
        if (overlap < 1 && -overlap <= 4 * textHeight)
            gaps.Add(-overlap);
    }
    if (gaps.IsEmpty())
        return {candidates};

    Kst::CArray<int> sortedGaps = gaps;
    sortedGaps.QuickSort();
    // For an even count this is the upper of the two middle gaps.
    const int median = sortedGaps[sortedGaps.Size() / 2];
    const int firstGap = gaps.First();
    // The first gap is the one nearest to the chart, and the count tells how many of the others
    // exceed it.
    const auto widerGapsCount =
        std::count_if(gaps.begin() + 1, gaps.end(), [firstGap](int gap) { return gap > firstGap; });
    Kst::CArray<int> thresholds = gaps;
    RemoveIf(thresholds, [median](int gap) { return gap <= 2 * median; });
    // Gaps of 5, 4, 30 and 5 have the median 5, so only 30 is a threshold, and a single gap is
    // wider than the first; 4 * 1 is not above 4, so the lines divide once, after the third. With
    // gaps of 3, 4, 30 and 5 three are wider than the first, 12 is above 4, and the choice of wide
    // gaps is given up.
    if (thresholds.IsEmpty() || 4 * widerGapsCount > gaps.Size()) {
        thresholds.DeleteAll();
        thresholds.SetSize(gaps.Size());
    }
    // No gap reaches this value, so it stops further division once the real thresholds are used up
    // and keeps the index below within the array.
    thresholds.Add(INT_MAX);

    Kst::CArray<CLines> groups;
    groups.Add({candidates.First()});
    for (int i = 1; i < candidates.Size(); i++) {
        const int overlap = getOverlapAcross(candidates[i - 1], candidates[i], isVertical);
        // The thresholds stand in the order of the gaps they came from, and each new group moves
        // on to the next one.
        if (overlap < 1 && -overlap >= thresholds[groups.Size() - 1])
            groups.Add({});
        groups.Last().Add(candidates[i]);
    }
    return groups;
}

// Whether the group is a row or column of labels: nearly as long as the chart and close to it.
bool CAxisLocator::isLabelsGroup(const CLines& group, const CSRect& chartRect, int side) const {
    const bool isVertical = IsVerticalSide(side);
    const CSRect rect = UniteRects(group);
    const int size = GetSizeAlong(rect, isVertical);
    const int chartSize = GetSizeAlong(chartRect, isVertical);
    // Sizes are taken along the side. For a chart 400 long and a text height of 20 the group must
    // be 201 to 420 long and begin less than 20 from the chart. A lone line is not enough.
    if (size <= (chartSize + 1) / 2 || size > chartSize + textHeight || !isWithin(rect, chartRect, side, textHeight) ||
        group.Size() < 2)
        return false;
    // Every line must share some extent across with the one before, so the group stays a single
    // row or column instead of stepping outwards.
    for (int i = 1; i < group.Size(); i++) {
        if (getOverlapAcross(group[i - 1], group[i], isVertical) <= 0)
            return false;
    }
    // A column may pass the bottom of the chart, and a row its left end, by one text height at
    // most.
    return isVertical ? rect.Bottom <= chartRect.Bottom + textHeight : rect.Left >= chartRect.Left - textHeight;
}

// Whether the group is the title of an axis: short and written along the axis.
bool CAxisLocator::isTitleGroup(const CLines& group, const CSRect& chartRect, int side) const {
    const bool isVertical = IsVerticalSide(side);
    const CSRect rect = UniteRects(group);
    // A title must be shorter than half the chart and labels longer, so a group of exactly half,
    // 200 of 400, is neither. A title may stand up to four text heights away, which leaves room
    // for labels in between. Above or below the chart its middle may not lie left of the chart's
    // middle.
    return GetSizeAlong(rect, isVertical) < (GetSizeAlong(chartRect, isVertical) + 1) / 2 &&
        isWithin(rect, chartRect, side, 4 * textHeight) &&
        (isVertical || rect.Left + rect.Width() / 2 >= (chartRect.Left + chartRect.Right) / 2) &&
        getOverlap(GetExtentAlong(rect, isVertical), GetExtentAlong(chartRect, isVertical)) > 0 &&
        GetSizeAcross(rect, isVertical) <= GetSizeAlong(rect, isVertical);
}

// Whatever the pointers held before is overwritten. At the end top and bottom are not both set,
// and left comes together with one of them only when the two form a corner.
void CAxisLocator::FindAxisSeparators(const CSRect& rect, const CBlackSeparator*& left, const CBlackSeparator*& top,
    const CBlackSeparator*& bottom) const {
    const int tolerance = std::max(resolution / 30, 1);
    left = nullptr;
    int leftDistance = textHeight + 1;
    for (const CBlackSeparator* separator : verticalSeparators) {
        const CSRect& line = separator->GetRect();
        const int center = (line.Left + line.Right) / 2;
        // The line must span the height of the plot, give or take the tolerance, which is 10
        // pixels at a resolution of 300. Its centre may lie inside the plot by no more than its
        // own width.
        if (line.Top > rect.Top + tolerance || line.Bottom < rect.Bottom - tolerance ||
            center > rect.Left + line.Width() || line.Height() > 16 * rect.Height())
            continue;
        // The distance keeps its sign, so a line slightly inside the left edge beats one outside
        // it, and of several the rightmost wins. The starting value allows at most one text
        // height.
        if (rect.Left - center < leftDistance) {
            left = separator;
            leftDistance = rect.Left - center;
        }
    }
    findHorizontalSeparators(rect, tolerance, top, bottom);

    const bool isBottomCorner = isCorner(bottom, left);
    const bool isTopCorner = isCorner(top, left);
    // A corner is the strongest evidence, so it settles the choice between top and bottom, and the
    // bottom one has precedence.
    if (isBottomCorner)
        top = nullptr;
    else if (isTopCorner)
        bottom = nullptr;
    // Lines that do not meet are no pair of axes, so only the nearer one stays; at equal gaps the
    // horizontal one goes.
    if (bottom != nullptr && left != nullptr && !isBottomCorner) {
        const bool isLeftFarther = CalculateHorzGap(left->GetRect(), rect) > CalculateVertGap(bottom->GetRect(), rect);
        (isLeftFarther ? left : bottom) = nullptr;
    }
    // The step before may have cleared left, and then top is not compared here. If left survived,
    // it now competes with top by the same rule.
    if (top != nullptr && left != nullptr && !isTopCorner) {
        const bool isLeftNearer = CalculateHorzGap(left->GetRect(), rect) <= CalculateVertGap(top->GetRect(), rect);
        (isLeftNearer ? top : left) = nullptr;
    }
    // Both can still be set when there is no left line, and the bottom one is then preferred.
    if (bottom != nullptr)
        top = nullptr;
}

void CAxisLocator::findHorizontalSeparators(
    const CSRect& rect, int tolerance, const CBlackSeparator*& top, const CBlackSeparator*& bottom) const {
    top = bottom = nullptr;
    int topDistance = 2 * textHeight + 1;
    int bottomDistance = topDistance;
    for (const CBlackSeparator* separator : horizontalSeparators) {
        const CSRect& line = separator->GetRect();
        // The line must span the width of the plot, but may stick out at both ends together by no
        // more than the resolution or the plot's width, whichever is less. This keeps out rules
        // that run across the page.
        if (line.Left > rect.Left + tolerance || line.Right < rect.Right - tolerance ||
            (rect.Left - line.Left) + (line.Right - rect.Right) > std::min(resolution, rect.Width()))
            continue;
        const int center = (line.Top + line.Bottom) / 2;
        const bool isTop = center < (rect.Top + rect.Bottom) / 2;
        // A line inside the plot counts as distance 0, so among several of these the first one
        // found stays. The starting value allows up to two text heights.
        const int distance = std::max(0, isTop ? rect.Top - center : center - rect.Bottom);
        int& bestDistance = isTop ? topDistance : bottomDistance;
        if (distance < bestDistance) {
            bestDistance = distance;
            (isTop ? top : bottom) = separator;
        }
    }
}

// Does the horizontal line begin where the vertical one ends?
bool CAxisLocator::isCorner(const CBlackSeparator* horizontal, const CBlackSeparator* vertical) const {
    // Either line may be missing, so callers can pass their results unchecked.
    if (horizontal == nullptr || vertical == nullptr)
        return false;
    const CSRect& horizontalRect = horizontal->GetRect();
    const CSRect& verticalRect = vertical->GetRect();
    const int tolerance = ConvertPointsToPixels(5, resolution);
    // Only the left end of the horizontal line is compared, since the vertical axis stands at the
    // left of the plot.
    if (std::abs((verticalRect.Left + verticalRect.Right) / 2 - horizontalRect.Left) > tolerance)
        return false;
    const int y = (horizontalRect.Top + horizontalRect.Bottom) / 2;
    // The half of the vertical line in which the horizontal one lies decides whether its top or
    // its bottom end has to meet it.
    const bool isAbove = horizontalRect.Top < (verticalRect.Top + verticalRect.Bottom) / 2;
    return std::abs(y - (isAbove ? verticalRect.Top : verticalRect.Bottom)) < tolerance;
}

}
