// Whether the cells of a table look like columns of running text.

#include "Finders/Tables/Quality/TableStructureCriteria.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <Histogram.h>
#include <QualityRamps.h>
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CMeasures = CTableStructureMeasures;
using CRatioRange = CQualityRange<Kst::rational>;

const CQuality WeakColumnsFloor = 614;
const CQuality UnevenColumnsFloor = 682;
const CQuality KeyValueShare = 256;

// Sums over the cells with text. Shares are exact enough as fractions of a million.
struct CTextStatistics {
    static constexpr long long One = 1'000'000;

    int Count = 0;
    long long Area = 0;
    long long BoxHeight = 0;
    long long WidthShare = 0; // of area by the width of the cell, in millionths of a pixel
    long long AreaShare = 0; // of area by that of the cell, in millionths

    explicit CTextStatistics(const CMeasures& table) {
        for (const CTableCell* cell : table.Cells) {
            const CSRect& rect = cell->GetRect();
            if (!table.IsTextHigh(cell->GetContentRect()) || rect.IsEmpty())
                continue;
            Kst::CFastArray<const CLineFragment*, 16> lines;
            table.CollectTextLines(*cell, lines);
            Kst::CArray<CSRect> rects;
            CSRect box;
            for (const CLineFragment* line : lines) {
                rects.Add(line->GetRect());
                box.UnionRect(line->GetRect());
            }
            if (!table.IsTextHigh(box))
                continue;
            const long long area = rects.Size() == 1 ? box.Area() : CreateRegionFromRects(rects)->GetArea();
            Count++;
            Area += area;
            BoxHeight += box.Height();
            WidthShare += One * area / (rect.Width() + table.GetKnownLineHeight(1) / 2);
            AreaShare += One * area / rect.Area();
        }
    }

    Kst::rational GetMeanWidthShare() const { return makeRatio(WidthShare, BoxHeight); }
    Kst::rational GetMeanAreaShare(int count) const { return makeRatio(AreaShare, count); }
    int GetMeanWidth() const { return static_cast<int>((2 * Area + BoxHeight) / (2 * BoxHeight)); }

private:
    static Kst::rational makeRatio(long long millionths, long long divisor) {
        return Kst::rational(static_cast<int>(std::min<long long>(millionths / divisor, INT_MAX)), One);
    }
};

int getColumnWidth(const CMeasures& table, int column) {
    const Kst::CPointerArray<CTableSplitPoint>& splits = table.GetVertSplits();
    const int left = column == 0 ? table.Structure.GetLeft() : splits[column - 1]->GetPosition();
    const int right = column == splits.Size() ? table.Structure.GetRight() : splits[column]->GetPosition();
    return right - left;
}

// The second fifth of the widths between the cuts.
int getUsualColumnWidth(const CMeasures& table) {
    Kst::CFastArray<int, 64> widths;
    int left = table.Structure.GetLeft();
    for (const CTableSplitPoint* split : table.GetVertSplits()) {
        widths.Add(split->GetSplitPoint().GetLeft() - left);
        left = split->GetSplitPoint().GetRight();
    }
    widths.Add(table.Structure.GetRight() - left);
    return CalculateQuantile(widths, {2, 5});
}

// The cells at both sides of each column: those after one cut and before the next.
Kst::CArray<CMeasures::CCells> groupCellsByColumns(const CMeasures& table) {
    Kst::CArray<CMeasures::CCells> groups;
    groups.Add({});
    for (const CTableSplitPoint* split : table.GetVertSplits()) {
        for (const CTableCell* cell : split->GetSegments().CellsBefore) {
            if (groups.Last().Find(cell) == -1)
                groups.Last().Add(cell);
        }
        groups.Add(split->GetSegments().CellsAfter);
    }
    return groups;
}

struct CColumnsQuality {
    CQuality Width = CQuality::WorstQuality; // text as wide as running text in all columns
    CQuality Evenness = CQuality::WorstQuality; // of the columns' widths
};

CColumnsQuality rateTextColumns(const CMeasures& table) {
    CColumnsQuality result;
    if (table.GetVertSplits().IsEmpty())
        return result;
    const int narrowWidth = 4 * table.LineHeight;
    const int fullWidth = 8 * table.LineHeight;
    CQuality widthQuality = CQuality::BestQuality;
    Kst::CFastArray<int, 16> spans;
    for (const CMeasures::CCells& cells : groupCellsByColumns(table)) {
        CSRect span;
        long long area = 0;
        long long height = 0;
        for (const CTableCell* cell : cells) {
            const CSRect& text = table.GetTextBox(*cell);
            if (!table.IsTextHigh(text) || !cell->GetRect().IncludesRect(text))
                continue;
            span.UnionRect(text);
            area += text.Area();
            height += text.Height();
        }
        if (span.IsEmpty()) {
            widthQuality = CQuality::WorstQuality;
            continue;
        }
        spans.Add(span.Width());
        const int meanWidth = static_cast<int>((2 * area + height) / (2 * height));
        widthQuality = widthQuality * RisingQuality(meanWidth, {narrowWidth, fullWidth});
    }
    if (spans.Size() < 2)
        return result;
    spans.QuickSort();
    const int largest = spans.Last();
    result.Width = widthQuality * RisingQuality(Kst::rational(spans.First(), largest), {{1, 2}, {3, 4}});
    int lowest = spans.Size() - 1;
    while (lowest > 0 && spans[lowest - 1] > fullWidth)
        lowest--;
    if (lowest < spans.Size() - 1)
        result.Evenness = RisingQuality(Kst::rational(spans[lowest], largest), {{3, 5}, {7, 8}});
    return result;
}

CQuality rateRunningText(const CMeasures& table, const CTextStatistics& statistics) {
    const int narrowWidth = 4 * table.LineHeight;
    const int fullWidth = 8 * table.LineHeight;
    const CColumnsQuality columns = rateTextColumns(table);
    const CQuality widthQuality = RisingQuality(statistics.GetMeanWidth(), {narrowWidth, fullWidth});
    CQuality likeness = (columns.Width | WeakColumnsFloor) *
        (RisingQuality(statistics.GetMeanAreaShare(statistics.Count), {{1, 3}, {1, 2}}) *
            (RisingQuality(statistics.GetMeanWidthShare(), {{1, 2}, {2, 3}}) * widthQuality)) *
        (columns.Evenness | UnevenColumnsFloor);
    if (table.HasModel(1u << TSM_KeyValueTableModel))
        likeness = likeness * KeyValueShare;
    const CSplitsLengths lengths(table.GetVertSplits(), ExplicitKinds);
    if (lengths.Drawn > 2 * lengths.Total / 3)
        likeness = likeness * RisingQuality(getUsualColumnWidth(table), {narrowWidth, fullWidth});
    return likeness;
}

CRatioRange getWidthShareRange(const CMeasures& table) {
    constexpr int NoColumn = -1;
    const int columnsCount = table.GetColumnsCount();
    const int lastWidth = getColumnWidth(table, columnsCount - 1);
    int maxWidth = NoColumn;
    for (int i = 0; i < columnsCount; i++)
        maxWidth = std::max(maxWidth, getColumnWidth(table, i));
    const bool isListOfMarks = columnsCount == 2 && 4 * getColumnWidth(table, 0) < lastWidth;
    return !isListOfMarks && maxWidth - lastWidth >= lastWidth / 8 ? CRatioRange{{2, 3}, {8, 3}}
                                                                   : CRatioRange{{1, 2}, {7, 3}};
}

CRatioRange getAreaShareRange(const CMeasures& table) {
    if (table.Params.IsDigitalPage)
        return {{1, 2}, 2};
    const auto isRuled = [](const CSplitsLengths& lengths) { return 5 * lengths.Drawn > 4 * lengths.Total; };
    const bool isRuledTable = IsTableFramedBySplitPointKinds(table.Structure, SPK_BlackSeparator) &&
        (isRuled(CSplitsLengths(table.GetVertSplits(), SPK_BlackSeparator)) ||
            isRuled(CSplitsLengths(table.GetHorzSplits(), SPK_BlackSeparator)));
    return {isRuledTable ? Kst::rational(1, 2) : Kst::rational(1, 3), {8, 5}};
}

}

CQuality RateTextCovering(const CMeasures& table) {
    if (table.IsExplicitTable())
        return CQuality::BestQuality;
    Kst::Check(table.LineHeight >= 0);
    const CTextStatistics statistics(table);
    if (statistics.BoxHeight == 0)
        return CQuality::BestQuality;
    const CQuality looseness = CQuality(1024 - rateRunningText(table, statistics).GetValue()) *
        FallingQuality(statistics.GetMeanWidthShare(), getWidthShareRange(table));
    const Kst::rational areaShare = statistics.GetMeanAreaShare(table.Cells.Size());
    const CRatioRange denseRange =
        table.Params.IsDigitalPage ? CRatioRange{{7, 10}, {85, 100}} : CRatioRange{{1, 2}, {3, 4}};
    const CQuality areaQuality =
        FallingQuality(areaShare, denseRange) * FallingQuality(areaShare, getAreaShareRange(table));
    const CSplitsLengths lengths(table.GetHorzSplits(), ExplicitKinds);
    const CQuality rules = RisingQuality(lengths.Drawn, {lengths.Total / 2 - 1, lengths.Total + 1});
    return (rules | rules | looseness) * (rules | areaQuality);
}

}
