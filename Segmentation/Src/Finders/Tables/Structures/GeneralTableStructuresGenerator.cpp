#include "Finders/Tables/Structures/GeneralTableStructuresGenerator.h"

#include "Finders/Tables/Cells/ByWhiteGapTableCellsSplitter.h"
#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"
#include "Finders/Tables/Cells/EmptyTableCellsMerger.h"
#include "Finders/Tables/Cells/TableCellsMergerByExistingStructure.h"
#include "Finders/Tables/Cells/TableRowsMerger.h"
#include "Finders/Tables/Structures/TableColumnCuts.h"
#include <algorithm>
#include <climits>
#include <Histogram.h>
#include <IntervalTools.h>

namespace Folian {

namespace {

constexpr int HistogramLineHeights = 8;
constexpr int MaxThresholdLineHeights = 4;

int getThickness(const CSplitPoint& splitPoint) {
    return CSplitPoint::GetExtentAcross(splitPoint.IsVertical(), splitPoint.GetRect()).Length();
}

void addThicknesses(const CSplitPoints& splitPoints, Kst::CArray<int>& histogram) {
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints)
        histogram[std::clamp(getThickness(*splitPoint), 0, histogram.Size() - 1)]++;
}

// Groups of thicknesses, with their distance to the nearest other one, weighted by how many gaps the group has.
class CThicknessGroups {
public:
    CThicknessGroups(const Kst::CArray<int>& histogram, int lineHeight) : histogram(histogram), lineHeight(lineHeight) {
        FindRunsAbove(histogram.GetPtr(), 0, histogram.Size(), 0, groups);
        absorbLightGroups(lineHeight / 4);
        MergeSortedIntervals(groups, lineHeight / 6 - 1);
        extractCloseGroups(lineHeight / 2);
    }

    // Where the first group begins and ends, and where the second begins when others lie between.
    void AddThresholds(Kst::CArray<int>& thresholds) const {
        if (groups.Size() < 2)
            return;
        thresholds.Add(groups[0].Begin);
        thresholds.Add(groups[0].End);
        const auto isBetween = [this](const CShortInterval& group) {
            return group.Begin >= groups[0].End && group.End <= groups[1].Begin;
        };
        if (std::ranges::any_of(closeGroups, isBetween))
            thresholds.Add(groups[1].Begin);
    }

private:
    struct CNearest {
        int Index; // -1 when there is no other group
        int Distance;
    };

    const Kst::CArray<int>& histogram;
    const int lineHeight;
    Kst::CArray<CShortInterval> groups;
    Kst::CArray<CShortInterval> closeGroups;

    CNearest findNearest(int index) const {
        const CShortInterval& group = groups[index];
        const int weight = static_cast<int>(CalculateSum(histogram.GetPtr(), group.Begin, group.End));
        const bool hasLeft = index > 0;
        const bool hasRight = index + 1 < groups.Size();
        const int left = hasLeft ? (group.Begin - groups[index - 1].End) * weight : 0;
        const int right = hasRight ? (groups[index + 1].Begin - group.End) * weight : 0;
        if (hasLeft && (!hasRight || left < right))
            return {index - 1, left};
        return {hasRight ? index + 1 : -1, right};
    }

    void absorbLightGroups(int minDistance) {
        for (int i = groups.Size() - 1; i >= 0; i--) {
            const CNearest nearest = findNearest(i);
            if (nearest.Index == -1 || nearest.Distance >= minDistance)
                continue;
            groups[nearest.Index] = UniteIntervals(groups[nearest.Index], groups[i]);
            groups.DeleteAt(i);
        }
    }

    void extractCloseGroups(int minDistance) {
        Kst::CArray<CShortInterval> farGroups;
        for (int i = 0; i < groups.Size(); i++) {
            const CNearest nearest = findNearest(i);
            (nearest.Index != -1 && nearest.Distance < minDistance ? closeGroups : farGroups).Add(groups[i]);
        }
        groups = std::move(farGroups);
    }
};

}

CGeneralTableStructuresGenerator::CGeneralTableStructuresGenerator(const CTableStructuresGeneratorsCommonParams& params)
    : params(params) {
    borders = MakeSplitPointsFilter(params).FilterSplitPointsAndBorders(
        params.HorzSplitPoints, params.VertSplitPoints, horzSplitPoints, vertSplitPoints);
}

void CGeneralTableStructuresGenerator::Generate(CTableStructures& structures) const {
    Kst::CArray<CTableHeaderStructureHypothesis> headers;
    if (params.AnalysisLevel != 0)
        FindTableHeaders(params, horzSplitPoints, vertSplitPoints, headers);
    for (const CTableHeaderStructureHypothesis& header : headers)
        generateForHeader(*header.Structure, structures);
    generateForHeader(CTableHeaderStructure(), structures);
}

void CGeneralTableStructuresGenerator::generateForHeader(
    const CTableHeaderStructure& header, CTableStructures& structures) const {
    CSplitPoints headerSplitPoints;
    CSplitPoints bodySplitPoints;
    for (int i = 0; i < horzSplitPoints.Size(); i++)
        (i < header.GetDepth() ? headerSplitPoints : bodySplitPoints).Add(horzSplitPoints[i]);
    CHypotheses rowHypotheses;
    findRowHypotheses(bodySplitPoints, rowHypotheses);
    CHypotheses columnHypotheses;
    findColumnHypotheses(header, columnHypotheses);
    for (const CSplitPoints& bodyRows : rowHypotheses) {
        CSplitPoints rows = headerSplitPoints;
        rows.Append(bodyRows);
        for (const CSplitPoints& columns : columnHypotheses)
            structures.Add(createStructure(header, rows, columns));
    }
}

void CGeneralTableStructuresGenerator::addHypothesis(CSplitPoints splitPoints, CHypotheses& hypotheses) const {
    if (splitPoints.IsEmpty())
        return;
    NormalizeTableCuts(splitPoints, params.LineHeight);
    hypotheses.Add(std::move(splitPoints));
}

void CGeneralTableStructuresGenerator::findRowHypotheses(
    const CSplitPoints& bodySplitPoints, CHypotheses& hypotheses) const {
    CSplitPoints explicitSplitPoints;
    CSplitPoints gaps;
    SeparateExplicitSplitPoints(bodySplitPoints, explicitSplitPoints, gaps);
    CSplitPoints freeGaps;
    CSplitPoints touchingGaps; // a rule stands in them, so that they are thicker
    for (const Kst::CPtr<CSplitPoint>& gap : gaps)
        (CountTouchingCuts(*gap, explicitSplitPoints) > 0 ? touchingGaps : freeGaps).Add(gap);
    const auto add = [&](int minFreeThickness, int minTouchingThickness) {
        CSplitPoints rows = explicitSplitPoints;
        for (const Kst::CPtr<CSplitPoint>& gap : freeGaps) {
            if (getThickness(*gap) >= minFreeThickness)
                rows.Add(gap);
        }
        for (const Kst::CPtr<CSplitPoint>& gap : touchingGaps) {
            if (getThickness(*gap) >= minTouchingThickness)
                rows.Add(gap);
        }
        addHypothesis(std::move(rows), hypotheses);
    };

    Kst::CFastArray<int, 8> thresholds;
    if (!findThicknessThresholds(freeGaps, touchingGaps, thresholds)) {
        if (8 * touchingGaps.Size() < freeGaps.Size())
            add(0, 0);
        int maxThickness = 0;
        for (const Kst::CPtr<CSplitPoint>& gap : freeGaps)
            maxThickness = std::max(maxThickness, getThickness(*gap));
        const auto isThick = [maxThickness](
                                 const Kst::CPtr<CSplitPoint>& gap) { return getThickness(*gap) >= maxThickness; };
        if (!freeGaps.IsEmpty() && std::ranges::all_of(touchingGaps, isThick))
            add(INT_MAX, 0);
        if (hypotheses.IsEmpty() && thresholds.IsEmpty())
            thresholds.Add(params.LineHeight / 2);
    }
    for (const int threshold : thresholds)
        add(threshold, 2 * threshold);
}

// Finds how thick white cuts must be. True when the gaps that touch no rule suffice for that.
bool CGeneralTableStructuresGenerator::findThicknessThresholds(
    const CSplitPoints& freeGaps, const CSplitPoints& touchingGaps, Kst::CArray<int>& thresholds) const {
    const int lineHeight = params.LineHeight;
    Kst::CArray<int> histogram;
    histogram.SetSize(HistogramLineHeights * lineHeight);
    addThicknesses(freeGaps, histogram);
    CThicknessGroups(histogram, lineHeight).AddThresholds(thresholds);
    const bool areFreeGapsEnough = !thresholds.IsEmpty();
    addThicknesses(touchingGaps, histogram);
    CThicknessGroups(histogram, lineHeight).AddThresholds(thresholds);

    thresholds.QuickSort();
    Kst::CFastArray<int, 8> usable;
    for (const int threshold : thresholds) {
        if (threshold >= 1 && threshold < MaxThresholdLineHeights * lineHeight &&
            (usable.IsEmpty() || usable.Last() != threshold))
            usable.Add(threshold);
    }
    thresholds = usable;
    return areFreeGapsEnough;
}

void CGeneralTableStructuresGenerator::findColumnHypotheses(
    const CTableHeaderStructure& header, CHypotheses& hypotheses) const {
    addHypothesis(vertSplitPoints, hypotheses);
    if (params.AggressiveDetection) {
        const CSplitPoints longCuts = selectLongColumnCuts();
        if (!longCuts.IsEmpty())
            hypotheses.Add(longCuts);
    }
    CSplitPoints strongCuts = vertSplitPoints;
    if (removeWeakColumnCuts(header, strongCuts) && !strongCuts.IsEmpty())
        hypotheses.Add(strongCuts);
}

CSplitPoints CGeneralTableStructuresGenerator::selectLongColumnCuts() const {
    CSplitPoints longCuts;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : vertSplitPoints) {
        if (splitPoint->GetPartsRect(ExplicitKinds | SPK_WhiteGap).Height() >= 2 * params.Rect.Height() / 3)
            longCuts.Add(splitPoint);
    }
    return longCuts;
}

// Drops weak cuts, and answers whether there were any. Those that the header shows stay, and those that belong to one
// that stays.
bool CGeneralTableStructuresGenerator::removeWeakColumnCuts(
    const CTableHeaderStructure& header, CSplitPoints& splitPoints) const {
    CSplitPoints removed;
    const auto removeIf = [&](const auto& isWeak) {
        for (int i = splitPoints.Size() - 1; i >= 0; i--) {
            const bool isShown = header.GetDepth() > 0 && !header.IsSplitPointHidden(splitPoints[i].Ptr());
            if (isShown || !isWeak(*splitPoints[i]))
                continue;
            removed.Add(splitPoints[i]);
            splitPoints.DeleteAt(i);
        }
    };
    removeIf([](const CSplitPoint& splitPoint) { return CTableSplitPointsFilter::IsWeakSplitPoint(splitPoint, true); });
    NormalizeTableCuts(splitPoints, params.LineHeight);

    Kst::CFastArray<int, 64> widths;
    for (const Kst::CPtr<CSplitPoint>& splitPoint : splitPoints) {
        if (splitPoint->GetPartKinds() == SPK_WhiteGap)
            widths.Add(splitPoint->GetRect().Width());
    }
    const int minWidth =
        widths.IsEmpty() ? params.LineHeight : std::max(CalculateMedian(widths) / 8, params.LineHeight / 3);
    const CQuality minQuality = CalculateMinGapQuality(splitPoints);
    removeIf([&](const CSplitPoint& splitPoint) {
        return splitPoint.GetPartKinds() == SPK_WhiteGap &&
            (splitPoint.GetRect().Width() < minWidth || splitPoint.GetQuality() < minQuality);
    });

    ReturnTouchingCuts(removed, splitPoints, params.LineHeight);
    return !removed.IsEmpty();
}

Kst::CPtr<CTableStructure> CGeneralTableStructuresGenerator::createStructure(
    const CTableHeaderStructure& header, const CSplitPoints& rows, const CSplitPoints& columns) const {
    const Kst::CPtr<CTableStructure> structure = MakeTableStructure(params, TSM_GeneralModel, borders, rows, columns);
    structure->SetHeader(header.GetModel(), 0, header.GetDepth(), 0, 0);
    const bool isDigitalPage = params.IsDigitalPage();
    CTableCellsMergerByExistingStructure(header, *structure).Merge();
    CCommonTextTableCellsMerger(*structure, isDigitalPage).Merge();
    CTableRowsMerger(*structure, isDigitalPage).Merge();
    CEmptyTableCellsMerger(*structure).Merge();
    CByWhiteGapTableCellsSplitter(*structure).Split();
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    return structure;
}

}
