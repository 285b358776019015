#include "Finders/Tables/Structures/TableColumnCuts.h"

#include "Finders/Tables/Structures/TableSplitPointsFilter.h"
#include "Finders/Tables/Structures/TableStructureMaker.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality UsualGapQuality = 768;

bool isWithin(const CSplitPoint& splitPoint, const CSRect& tableRect) {
    return splitPoint.GetTop() >= tableRect.Top && splitPoint.GetBottom() <= tableRect.Bottom;
}

int getMinGapWidth(const CSplitPoints& splitPoints, int lineHeight, bool useUpperMedian) {
    Kst::CFastArray<int, 64> widths;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (splitPoint->GetPartKinds() == SPK_WhiteGap)
            widths.Add(splitPoint->GetRect().Width());
    }
    if (widths.IsEmpty())
        return lineHeight;
    widths.QuickSort();
    const int median = widths[useUpperMedian ? widths.Size() / 2 : (widths.Size() - 1) / 2];
    return std::max(median / 4, lineHeight / 2);
}

}

int CountTouchingCuts(const CSplitPoint& splitPoint, const CSplitPoints& splitPoints) {
    return splitPoint.IsVertical() ? CountObjectsInColumnStrip(splitPoint, splitPoints, 1)
                                   : CountObjectsInRowStrip(splitPoint, splitPoints, 1);
}

CQuality CalculateMinGapQuality(const CSplitPoints& splitPoints) {
    Kst::CFastArray<CQualityPerPiece, 64> qualities;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (splitPoint->GetPartKinds() == SPK_WhiteGap)
            qualities.Add({splitPoint->GetQuality(), 1});
    }
    if (qualities.IsEmpty())
        return CQuality::WorstQuality;
    return splitPoints.Size() < 4 * qualities.Size() ? CQuality::CombineQualities(qualities) * UsualGapQuality
                                                     : UsualGapQuality;
}

void ReturnTouchingCuts(CSplitPoints& removed, CSplitPoints& splitPoints, int lineHeight) {
    CSplitPoints returned;
    for (int i = removed.Size() - 1; i >= 0; i--) {
        if (CountTouchingCuts(*removed[i], splitPoints) != 1)
            continue;
        returned.Add(removed[i]);
        removed.DeleteAt(i);
    }
    if (!returned.IsEmpty()) {
        splitPoints.Append(returned);
        NormalizeTableCuts(splitPoints, lineHeight);
    }
}

CSplitPoints SelectUsualColumnCuts(const CSplitPoints& splitPoints, const CSRect& tableRect) {
    CSplitPoints usual = splitPoints;
    RemoveIf(usual, [&tableRect](const Kst::CPtr<CSplitPoint>& splitPoint) {
        return CTableSplitPointsFilter::IsWeakSplitPoint(*splitPoint, true) ||
            ((splitPoint->GetPartKinds() & SPK_WhiteRect) != 0 && isWithin(*splitPoint, tableRect));
    });
    return usual;
}

CSplitPoints SelectDrawnColumnCuts(const CSplitPoints& splitPoints, bool isCjkPage) {
    CSplitPoints drawn;
    CSplitPoints gaps;
    SeparateExplicitSplitPoints(splitPoints, drawn, gaps);
    const int minCount = isCjkPage ? 0 : splitPoints.Size() / 4;
    return drawn.Size() > minCount && !gaps.IsEmpty() ? drawn : CSplitPoints();
}

CSplitPoints SelectStrongColumnCuts(
    const CSplitPoints& splitPoints, const CSRect& tableRect, int lineHeight, bool useUpperMedian) {
    CSplitPoints strong = splitPoints;
    CSplitPoints removed;
    const auto removeIf = [&](const auto& predicate) {
        for (int i = strong.Size() - 1; i >= 0; i--) {
            if (!predicate(*strong[i]))
                continue;
            removed.Add(strong[i]);
            strong.DeleteAt(i);
        }
    };
    removeIf([&tableRect](const CSplitPoint& splitPoint) {
        return (splitPoint.GetPartKinds() == SPK_WhiteRect && isWithin(splitPoint, tableRect)) ||
            CTableSplitPointsFilter::IsWeakSplitPoint(splitPoint, true);
    });
    const int minWidth = getMinGapWidth(strong, lineHeight, useUpperMedian);
    const CQuality minQuality = CalculateMinGapQuality(strong);
    bool isAnyGapLeft = false;
    removeIf([&](const CSplitPoint& splitPoint) {
        if (splitPoint.GetPartKinds() != SPK_WhiteGap)
            return false;
        const bool isStrong = splitPoint.GetRect().Width() >= minWidth && splitPoint.GetQuality() >= minQuality;
        isAnyGapLeft |= isStrong;
        return !isStrong;
    });
    ReturnTouchingCuts(removed, strong, lineHeight);
    return isAnyGapLeft && !removed.IsEmpty() ? strong : CSplitPoints();
}

CSplitPoints SelectColumnCutsOfHeader(const CSplitPoints& splitPoints, const CTableHeaderStructure& header) {
    CSplitPoints shown = splitPoints;
    RemoveIf(shown, [&header](const Kst::CPtr<CSplitPoint>& splitPoint) {
        const bool isSureRule =
            (splitPoint->GetPartKinds() & SPK_BlackSeparator) != 0 && splitPoint->GetQuality() == CQuality::BestQuality;
        return !isSureRule && header.IsSplitPointHidden(splitPoint.Ptr());
    });
    return shown;
}

}
