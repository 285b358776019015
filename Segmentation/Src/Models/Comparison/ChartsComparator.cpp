#include "Models/Comparison/ChartsComparator.h"

#include "FoundLayout/FoundChartBlock.h"
#include "Models/BusinessDocuments/BusinessLetterDocumentModelInstance.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Framework/ModelInstances.h"
#include "Objects/Charts/BarChart.h"
#include "Objects/Charts/ChartDocumentModelObject.h"
#include "Objects/CollectModelObjects.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"
#include <algorithm>
#include <RectTools.h>
#include <vector>

namespace Folian {

namespace {

constexpr int MaxVotesOfCoveredCharts = 64;
constexpr int VotesOfBothAxes = 10;
constexpr int VotesOfAxisTitle = 5;
constexpr int VotesOfFrame = 20;

// What a chart counts by its quality. Doubtful ones speak against the instance that found them.
struct CChartVotes {
    int Range;
    int Doubt;

    int Get(CQuality quality) const { return ToVotes(quality, Range) - Doubt; }
};

constexpr CChartVotes VotesOfCutByIncut = {24, 8};
constexpr CChartVotes VotesOfOnePart = {10, 0};
constexpr CChartVotes VotesOfEachPart = {18, 6};
constexpr CChartVotes VotesOfLostChart = {128, 50};
constexpr CChartVotes VotesOfMissingChart = {12, 4};

struct CFoundChart {
    CSRect Rect;
    const Image::IRegion& Region;
    CQuality Quality;
};
using CFoundCharts = std::vector<CFoundChart>;

template <class TRate> int sumVotes(const CFoundCharts& charts, const TRate& rate) {
    int votes = 0;
    for (const CFoundChart& chart : charts)
        votes += rate(chart);
    return votes;
}

int rateCoveredCharts(const CFoundCharts& charts, const CSRect& rect) {
    long long area = 0;
    for (const CFoundChart& chart : charts)
        area += IntersectRects(chart.Rect, rect).Area();
    return rect.IsEmpty() ? 0 : Kst::rational(MaxVotesOfCoveredCharts * area, rect.Area()).Round();
}

CSRect getPictureRect(const CInstance& onePicture) {
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    onePicture.GetObjects(objects);
    Kst::CArray<const CPictureDocumentModelObject*> pictures;
    CollectModelObjects(objects, MOT_Picture, pictures);
    return pictures.IsEmpty() ? CSRect() : pictures.First()->GetRect();
}

// Rates a chart that an incut cuts. The first incut at the chart decides.
int rateCutByIncut(const CFoundChart& chart, const Kst::CArray<CIncutEntry>& incuts) {
    const auto* const incut = std::ranges::find_if(
        incuts, [&chart](const CIncutEntry& entry) { return DoRectsOverlap(entry.Incut.GetRect(), chart.Rect); });
    return incut == incuts.end() || incut->Incut.GetRect().IncludesRect(chart.Rect)
        ? 0
        : VotesOfCutByIncut.Get(chart.Quality);
}

int rateInColumn(const CFoundCharts& charts, const CSingleColumnDocumentModelInstance& page) {
    const Image::IRegion* const columnRegion = page.GetTextColumn().GetRegion();
    return sumVotes(charts, [&](const CFoundChart& chart) {
        const bool isCut = page.GetAnalysedArea()->ContainsRect(chart.Rect) && columnRegion != nullptr &&
            !columnRegion->ContainsRect(chart.Rect) && columnRegion->IntersectsRect(chart.Rect);
        return isCut ? rateCutByIncut(chart, page.GetIncuts()) : 0;
    });
}

// Counts against the columns that bars stand in several of them, though the chart holds them together.
int rateSplitBars(const CBarChart& chart, const CMultyColumnDocumentModelInstance& page) {
    const auto& incuts = page.GetIncuts();
    if (std::ranges::any_of(
            incuts, [&chart](const CIncutEntry& entry) { return entry.Incut.GetRect().IncludesRect(chart.GetRect()); }))
        return 0;
    Kst::CArray<const CTextColumnDocumentModelObject*> columns;
    CSRect columnsRect;
    for (const CSRect& bar : chart.GetBars()) {
        const auto* const column = std::ranges::find_if(
            page.GetColumns(), [&bar](const auto& candidate) { return candidate->GetRect().IncludesRect(bar); });
        if (column == page.GetColumns().end() || columns.Find(column->Ptr()) != -1)
            continue;
        columns.Add(column->Ptr());
        columnsRect.UnionRect((*column)->GetRect());
    }
    if (columns.Size() < 2 || !columnsRect.IncludesRect(chart.GetBarsRect()))
        return 0;
    const CChartAxes& axes = chart.GetAxes();
    return (axes.HasFirstPairAxis() && axes.HasSecondPairAxis() ? VotesOfBothAxes : 0) +
        (axes.HasFirstPairAxisWithTitle() || axes.HasSecondPairAxisWithTitle() ? VotesOfAxisTitle : 0) +
        (chart.HasFrame() ? VotesOfFrame : 0);
}

int rateInColumns(
    const CFoundCharts& charts, const CInstance& instance, const CMultyColumnDocumentModelInstance& page) {
    int votes = sumVotes(charts, [&page](const CFoundChart& chart) {
        return page.GetAnalysedArea()->ContainsRect(chart.Rect) ? rateCutByIncut(chart, page.GetIncuts()) : 0;
    });
    const auto* const singleColumn = FindModelInstance<CSingleColumnDocumentModelInstance>(&instance);
    if (singleColumn == nullptr)
        return votes;
    for (const Kst::CPtr<CDocumentModelObject>& object : singleColumn->GetTextColumn().GetObjects()) {
        if (object->GetType() != MOT_Chart)
            continue;
        const CChart& chart = Kst::ClassCast<const CChartDocumentModelObject>(object).GetChart();
        if (chart.GetType() == CT_Bar)
            votes += rateSplitBars(Kst::ClassCast<const CBarChart>(&chart), page);
    }
    return votes;
}

// Rates the charts against a page whose parts are read one by one.
int rateInParts(const CFoundChart& chart, const CInstance& page, const Kst::CArray<const CInstance*>& parts) {
    if (!page.GetAnalysedArea()->ContainsRect(chart.Rect) || !page.GetAnalysedArea()->Intersects(chart.Region))
        return 0;
    int partsCount = 0;
    for (const CInstance* part : parts) {
        const Image::IRegion& area = *part->GetAnalysedArea();
        if (!DoRectsOverlap(chart.Rect, CSRect(area.GetBoundingRect())) || !area.Intersects(chart.Region))
            continue;
        if (area.ContainsRegion(chart.Region))
            return 0;
        partsCount++;
    }
    if (partsCount == 0)
        return VotesOfLostChart.Get(chart.Quality);
    return partsCount == 1 ? VotesOfOnePart.Get(chart.Quality) : partsCount * VotesOfEachPart.Get(chart.Quality);
}

int rateInMargins(const CFoundChart& chart, const CMarginTextDocumentModelInstance& page) {
    if (chart.Rect.IsEmpty())
        return 0;
    long long area = 0;
    for (const CTextColumnDocumentModelObject* margin : {page.GetLeftColumn(), page.GetRightColumn()}) {
        if (margin != nullptr)
            area += IntersectRects(chart.Rect, margin->GetRect()).Area();
    }
    return Kst::rational(area * VotesOfLostChart.Get(chart.Quality), chart.Rect.Area()).Round();
}

int rateMissingChart(const CFoundChart& chart, const CLeafBlocks& otherCharts) {
    const bool isFound = std::ranges::any_of(otherCharts, [&chart](const Kst::CPtr<const CFoundBlock>& other) {
        return IntersectRects(chart.Rect, other->GetRect()).Area() > chart.Rect.Area() / 2 + 1;
    });
    return isFound ? 0 : VotesOfMissingChart.Get(chart.Quality);
}

// Rates how much the other instance would damage the charts of this one.
int rateCharts(const CInstancesComparisonContext&, const CInstance& instance, const CInstance& other) {
    const CLeafBlocks blocks = GetLeafBlocks(instance, FBT_Chart);
    CFoundCharts charts;
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        const CChart* const chart = Kst::ClassCast<const CFoundChartBlock>(block).GetChart();
        if (chart != nullptr)
            charts.push_back({block->GetRect(), *block->GetRegion(), chart->GetQuality()});
    }

    if (const CInstance* const onePicture = FindInstanceOfModel(&other, DM_OnePictureModel))
        return rateCoveredCharts(charts, getPictureRect(*onePicture));
    if (const auto* const letter = FindModelInstance<CBusinessLetterDocumentModelInstance>(&other))
        return rateCoveredCharts(charts, CSRect(letter->GetAnalysedArea()->GetBoundingRect()));
    if (const auto* const column = FindModelInstance<CSingleColumnDocumentModelInstance>(&other))
        return rateInColumn(charts, *column);
    if (const auto* const columns = FindModelInstance<CMultyColumnDocumentModelInstance>(&other))
        return rateInColumns(charts, instance, *columns);
    if (const CInstance* const page = FindInstanceOfModel(&other, DM_CompoundPageModel)) {
        Kst::CArray<const CInstance*> parts;
        page->CollectWrappedInstances(parts);
        return sumVotes(charts, [&](const CFoundChart& chart) { return rateInParts(chart, *page, parts); });
    }
    if (const auto* const marginText = FindModelInstance<CMarginTextDocumentModelInstance>(&other))
        return sumVotes(charts, [marginText](const CFoundChart& chart) { return rateInMargins(chart, *marginText); });
    const CLeafBlocks otherCharts = GetLeafBlocks(other, FBT_Chart);
    return sumVotes(charts, [&otherCharts](const CFoundChart& chart) { return rateMissingChart(chart, otherCharts); });
}

}

int CompareByCharts(const CInstancesComparison& comparison) {
    return CompareRates<rateCharts>(comparison);
}

}
