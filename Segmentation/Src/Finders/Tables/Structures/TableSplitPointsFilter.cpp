#include "Finders/Tables/Structures/TableSplitPointsFilter.h"

#include "Objects/Tables/SplitPointsMerging.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <PageKind.h>

namespace Folian {

namespace {

struct CMinQuality {
    unsigned Kinds;
    int Usual;
    int Strict;
};
constexpr CMinQuality MinQualities[] = {{SPK_BlackSeparator, 102, 51}, {SPK_DottedSeparator, 716, 870},
    {SPK_InvertedZoneEdge, 716, 921}, {SPK_GradientSeparator, 716, 921}, {SPK_WhiteGap, 409, 512}};

template <class TPredicate> void keepIf(CSplitPoints& splitPoints, const TPredicate& isKept) {
    CSplitPoints kept;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (isKept(*splitPoint))
            kept.Add(splitPoint);
    }
    splitPoints = std::move(kept);
}

void removeTouchingTwo(const CSplitPoints& explicitSplitPoints, CSplitPoints& splitPoints) {
    keepIf(splitPoints, [&explicitSplitPoints](const CSplitPoint& splitPoint) {
        return (splitPoint.IsVertical() ? CountObjectsInColumnStrip(splitPoint, explicitSplitPoints, 1)
                                        : CountObjectsInRowStrip(splitPoint, explicitSplitPoints, 1)) <= 1;
    });
}

}

CTableSplitPointsFilter::CTableSplitPointsFilter(
    const CSRect& rect, const Scrivo::IPageInfo& pageInfo, const CLineFragments& lines, int lineHeight, int wordHeight)
    : rect(rect),
      lines(lines),
      lineHeight(lineHeight),
      referenceHeight(IsDigitalPage(pageInfo) ? wordHeight : lineHeight),
      implicitHeight(referenceHeight == -1 ? lineHeight : referenceHeight) {
}

void CTableSplitPointsFilter::FilterHorzSplitPoints(const CSplitPoints& splitPoints, CSplitPoints& filtered) const {
    CSplitPoints explicitSplitPoints;
    CSplitPoints implicitSplitPoints;
    SeparateExplicitSplitPoints(splitPoints, explicitSplitPoints, implicitSplitPoints);
    MergeCloseSplitPoints(explicitSplitPoints, (lineHeight + 1) / 2, SKM_Any);
    mergeRules(explicitSplitPoints);

    const auto isLong = [this](const CSplitPoint& splitPoint) { return splitPoint.GetRect().Width() >= lineHeight; };
    CSplitPoints shortRules = explicitSplitPoints;
    keepIf(shortRules, [&](const CSplitPoint& splitPoint) {
        return !isLong(splitPoint) && (splitPoint.GetPartKinds() & SPK_BlackSeparator) != 0 &&
            IsShortHorzSplitPoint(splitPoint, rect);
    });
    keepIf(explicitSplitPoints, isLong);
    keepIf(implicitSplitPoints, isLong);
    removeTouchingTwo(explicitSplitPoints, implicitSplitPoints);
    MergeCloseSplitPoints(implicitSplitPoints, (3 * implicitHeight + 2) / 4, SKM_Any, &lines);
    removeTouchingTwo(explicitSplitPoints, implicitSplitPoints);

    filtered.Append(explicitSplitPoints);
    filtered.Append(implicitSplitPoints);
    MergeCloseSplitPoints(filtered, lineHeight);
    SortSplitPointsByPosition(filtered);
    SortSplitPointsByPosition(shortRules);
    MergeSplitPointsIntoSortedArray(shortRules, filtered);
}

// Merges plain rules, which may lie further apart than other cuts when no text stands between them.
void CTableSplitPointsFilter::mergeRules(CSplitPoints& explicitSplitPoints) const {
    const auto isRule = [](const CSplitPoint& splitPoint) { return splitPoint.GetPartKinds() == SPK_BlackSeparator; };
    CSplitPoints rules = explicitSplitPoints;
    keepIf(rules, isRule);
    keepIf(explicitSplitPoints, [&isRule](const CSplitPoint& splitPoint) { return !isRule(splitPoint); });
    MergeCloseSplitPoints(rules, 3 * lineHeight / 4, SKM_Any, &lines);
    explicitSplitPoints.Append(rules);
    SortSplitPointsByPosition(explicitSplitPoints);
}

void CTableSplitPointsFilter::FilterVertSplitPoints(const CSplitPoints& splitPoints, CSplitPoints& filtered) const {
    CSplitPoints explicitSplitPoints;
    CSplitPoints implicitSplitPoints;
    SeparateExplicitSplitPoints(splitPoints, explicitSplitPoints, implicitSplitPoints);
    MergeCloseSplitPoints(explicitSplitPoints, (lineHeight + 1) / 2, SKM_Any);
    const auto isStrong = [this](const CSplitPoint& splitPoint) {
        return splitPoint.GetRect().Height() >= lineHeight && !IsWeakSplitPoint(splitPoint, false);
    };
    keepIf(explicitSplitPoints, isStrong);
    keepIf(implicitSplitPoints, isStrong);
    removeTouchingTwo(explicitSplitPoints, implicitSplitPoints);
    MergeCloseSplitPoints(implicitSplitPoints, (2 * lineHeight + 1) / 3, SKM_Any, &lines);
    removeTouchingTwo(explicitSplitPoints, implicitSplitPoints);

    filtered.Append(explicitSplitPoints);
    filtered.Append(implicitSplitPoints);
    MergeCloseSplitPoints(filtered, lineHeight);
    SortSplitPointsByPosition(filtered);
}

CTableSplitPointsFilter::CBorders CTableSplitPointsFilter::FilterSplitPointsAndBorders(
    const CSplitPoints& horzSplitPoints, const CSplitPoints& vertSplitPoints, CSplitPoints& filteredHorz,
    CSplitPoints& filteredVert) const {
    FilterHorzSplitPoints(horzSplitPoints, filteredHorz);
    FilterVertSplitPoints(vertSplitPoints, filteredVert);
    CBorders borders;
    ExtractHorzBorderSplitPoints(rect, referenceHeight, filteredHorz, borders.Top, borders.Bottom);
    ExtractVertBorderSplitPoints(rect, referenceHeight, filteredVert, borders.Left, borders.Right);
    return borders;
}

bool CTableSplitPointsFilter::IsWeakSplitPoint(const CSplitPoint& splitPoint, bool isStrict) {
    CQuality minQuality = CQuality::BestQuality;
    for (const CMinQuality& row : MinQualities) {
        if ((splitPoint.GetPartKinds() & row.Kinds) != 0)
            minQuality = std::min<CQuality>(minQuality, isStrict ? row.Strict : row.Usual);
    }
    return splitPoint.GetQuality() < minQuality;
}

}
