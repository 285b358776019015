#include "Finders/Tables/Headers/VexlorHeaderBorder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <IntervalTools.h>
#include <Rational.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CParts = Kst::CArray<CSplitPointPart>;

const Kst::rational MinBorderShare(9, 10); // of the table's width
constexpr CQuality MaxGarbageQuality = 102;

CShortInterval widen(const CShortInterval& interval, int margin) {
    return {interval.Begin - margin, interval.End + margin};
}

// Whether bad text of a long line stands before the part, which is no rule then but a piece of that line.
bool hasGarbageBefore(const CVexlorHeaderArea& area, const CSRect& part) {
    Kst::CFastArray<const CLineFragment*, 16> lines;
    area.Lines.GetObjectsIntersectingRect(
        {part.Left - std::max(area.LineHeight / 2, 1), part.Top, part.Left, part.Bottom}, lines);
    return std::ranges::any_of(lines, [](const CLineFragment* line) {
        return line->GetRect().Width() >= 5 * line->GetRect().Height() && line->GetTextQuality() < MaxGarbageQuality;
    });
}

// Whether the first cut that is drawn beside the part and meets it is crossed by it.
bool crossesBorder(const CVexlorHeaderArea& area, const CSRect& partRect) {
    const int height = area.LineHeight;
    const CShortInterval part = area.GetDepth(partRect);
    const CShortInterval width = widen(area.GetWidth(partRect), height);
    const CSplitPoints& borders = area.GetBorderSplitPoints();
    for (int i = 0; i < borders.Size(); i++) {
        const CSplitPoint& border = *borders[i];
        const CShortInterval depth = area.GetDepth(border.GetRect());
        const int drawnLength = GetSplitPointLengthByKindsInInterval(border, ExplicitKindsWithThinObjects, width);
        if (GetCommonLength(part, widen(depth, height / 3)) == 0 || drawnLength <= 2 * width.Length() / 3)
            continue;
        if (border.GetPosition() < part.Begin + height / 2)
            return false;
        const bool isCrossed = area.IsTop ? part.Begin <= depth.Begin - height / 2 && depth.End + height / 2 <= part.End
                                          : OverlapVertically(partRect, border.GetRect());
        if (isCrossed)
            return !area.IsTop || i > 0;
    }
    return false;
}

// Whether the drawn part of a cut crosses a border of the header, some way from the edge of the table. `gap` leads to
// the drawn part before this one, -1 without any.
bool isCrossedPart(const CVexlorHeaderArea& area, const CSplitPoint& splitPoint, const CSRect& partRect, int gap) {
    const int height = area.LineHeight;
    const CShortInterval part = area.GetDepth(partRect);
    const CShortInterval areaDepth = area.GetDepth(area.Rect);
    const int minDepth = area.IsTop ? height : 9 * height / 5;
    if (partRect.IsEmpty() || (gap != -1 && gap < height / 2) || part.Begin - areaDepth.Begin < minDepth ||
        areaDepth.End < part.Begin ||
        splitPoint.CoversInterval(part.Begin - height, part.Begin, 0, ExplicitKindsWithThinObjects))
        return false;
    return (area.IsTop || !hasGarbageBefore(area, partRect)) && crossesBorder(area, partRect);
}

CParts findCrossedParts(const CVexlorHeaderArea& area) {
    CParts parts;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : area.GetCrossingSplitPoints()) {
        const CParts drawnParts = GetDrawnPartsByDepth(area, *splitPoint);
        for (int i = 0; i < drawnParts.Size(); i++) {
            const CShortInterval part = area.GetDepth(drawnParts[i].Rect);
            const CShortInterval previous = i == 0 ? part : area.GetDepth(drawnParts[i - 1].Rect);
            const int gap = i == 0 ? -1 : CalculateGap(previous.Begin, previous.End, part.Begin, part.End);
            if (isCrossedPart(area, *splitPoint, drawnParts[i].Rect, gap))
                parts.Add(drawnParts[i]);
        }
    }
    // Only those at the border count.
    const int border = FindVexlorHeaderBorder(area, {parts, {}});
    if (border != -1) {
        const CSRect& borderRect = area.GetBorderSplitPoints()[border]->GetRect();
        RemoveIf(parts, [&](const CSplitPointPart& part) {
            return !DoRectsOverlap(InflatedRect(part.Rect, area.LineHeight), borderRect);
        });
    }
    return parts;
}

bool isFreePart(const CVexlorHeaderArea& area, const CSplitPoint& splitPoint, const CSplitPointPart& part) {
    const int height = area.LineHeight;
    const CSRect& rect = part.Rect;
    const int reach = 3 * height / 4;
    if (rect.IsEmpty() || rect.Top - area.Rect.Top < height || rect.Bottom > area.Rect.Bottom ||
        (part.Kind & ExplicitKindsWithThinObjects) == 0 ||
        splitPoint.CoversInterval(rect.Top - reach, rect.Top, 0, ExplicitKindsWithThinObjects) ||
        splitPoint.CoversInterval(rect.Bottom, rect.Bottom + reach, 0, ExplicitKindsWithThinObjects))
        return false;
    const CShortInterval width(rect.Left - height, rect.Right + height);
    return std::ranges::none_of(area.HorzSplitPoints, [&](const Kst::CPtr<CSplitPoint>& border) {
        return border->GetTop() - height / 3 < rect.Bottom && rect.Top < border->GetBottom() + height / 3 &&
            GetSplitPointLengthByKindsInInterval(*border, ExplicitKindsWithThinObjects, width) >
            4 * width.Length() / 10;
    });
}

}

Kst::CArray<CSplitPointPart> GetDrawnPartsByDepth(const CVexlorHeaderArea& area, const CSplitPoint& splitPoint) {
    CParts parts = splitPoint.GetParts();
    RemoveIf(parts, [](const CSplitPointPart& part) { return (part.Kind & ExplicitKindsWithThinObjects) == 0; });
    parts.QuickSort([&area](const CSplitPointPart& a, const CSplitPointPart& b) {
        return area.GetDepth(a.Rect).Begin < area.GetDepth(b.Rect).Begin;
    });
    return parts;
}

CVexlorHeaderParts FindVexlorHeaderParts(const CVexlorHeaderArea& area) {
    CVexlorHeaderParts result{findCrossedParts(area), {}};
    if (!area.IsTop)
        return result;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : area.VertSplitPoints) {
        for (const CSplitPointPart& part : splitPoint->GetParts()) {
            if (isFreePart(area, *splitPoint, part))
                result.Free.Add(part);
        }
    }
    return result;
}

int FindVexlorHeaderBorder(const CVexlorHeaderArea& area, const CVexlorHeaderParts& parts) {
    const CSplitPoints& borders = area.GetBorderSplitPoints();
    const CShortInterval areaWidth = area.GetWidth(area.Rect);
    struct CCandidate {
        int Index;
        int Votes;
    };
    Kst::CFastArray<CCandidate, 32> candidates;
    for (int i = 0; i < borders.Size(); i++) {
        if (borders[i]->CoversInterval(areaWidth.Begin, areaWidth.End, MinBorderShare, ExplicitKinds))
            candidates.Add({i, 0});
    }
    const auto vote = [&](const CSRect& part, int depth) {
        const CShortInterval width = area.GetWidth(part);
        for (CCandidate& candidate : candidates) {
            const CSplitPoint& border = *borders[candidate.Index];
            if (border.GetPosition() > depth && border.CoversInterval(width.Begin, width.End, 0, ExplicitKinds)) {
                candidate.Votes++;
                return;
            }
        }
    };
    for (const CSplitPointPart& part : parts.Crossed)
        vote(part.Rect, area.GetDepth(part.Rect).Begin);
    for (const CSplitPointPart& part : parts.Free)
        vote(part.Rect, area.GetDepth(part.Rect).End);

    const CCandidate* const best = std::ranges::max_element(
        candidates, [](const CCandidate& a, const CCandidate& b) { return a.Votes < b.Votes; });
    return best == candidates.end() || best->Votes == 0 ? -1 : best->Index;
}

}
