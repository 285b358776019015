// Criteria of the space between the lines of a table, its borders and its bullets.

#include "Finders/Tables/Quality/TableStructureCriteria.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <Histogram.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

using CMeasures = CTableStructureMeasures;

constexpr unsigned CompactModels = 1u << TSM_SingleLineModel | 1u << TSM_DigitBodyModel |
    1u << TSM_FilledLinesTableModel | 1u << TSM_KeyValueTableModel;

const CQuality OpenRightSideQuality = 614;

int getInterline(const CMeasures& table, const CTableCell& cell) {
    return CalculateMaxInterlineGap(cell, table.LineHeight);
}

// Rates the white between two cells one below the other, which should be wider than that between the lines of one.
CQuality rateInterCellsInterline(const CMeasures& table, bool onlyLarge) {
    const int maxRatio = table.Params.AnalysisOptions == ~0u || table.Params.AnalysisOptions == 1 ? 3 : 2;
    const int count = std::max(table.Cells.Size(), 4);
    const CQuality floor(1024 - (table.HasModel(CompactModels) ? 1024 : 2048) / count);
    CQuality quality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        const CTableCell* const below = table.GetOnlyNeighbour(*cell, TCS_Bottom);
        if (below == nullptr || table.Structure.GetCells().IsBorderExplicit(*cell, TCS_Bottom, {1, 4}))
            continue;
        const CSRect text = GetConfidentTextLinesRect(*cell, table.LineHeight);
        const CSRect textBelow = GetConfidentTextLinesRect(*below, table.LineHeight);
        const int gap = textBelow.Top - text.Bottom;
        const int interline = std::max(getInterline(table, *cell), getInterline(table, *below));
        if (text.IsEmpty() || textBelow.IsEmpty() || gap == -1 || interline == -1 ||
            (onlyLarge && interline <= table.GetKnownLineHeight(0) / 2 + 1))
            continue;
        quality = quality * (RisingQuality(Kst::rational(gap, interline), {0, maxRatio}) | floor);
    }
    return quality;
}

// Measures the white from the text of a cell to that below; -1 when there is none.
int getTextGapBelow(const CMeasures& table, const CTableCell& cell) {
    const CTableCell* const below = table.GetOnlyNeighbour(cell, TCS_Bottom);
    if (below == nullptr || cell.GetContentRect().IsEmpty() || below->GetContentRect().IsEmpty())
        return -1;
    return std::max(below->GetContentRect().Top - cell.GetContentRect().Bottom, 0);
}

int getReferenceInterline(const CMeasures& table) {
    const int tableHeight = table.Structure.GetRect().Height();
    int least = tableHeight;
    Kst::CFastArray<int, 64> interlines;
    for (const CTableCell* cell : table.Cells) {
        const int interline = getInterline(table, *cell);
        if (interline == -1)
            continue;
        least = std::min(least, interline);
        interlines.Add(interline);
    }
    if (!table.HasModel(CompactModels) && !interlines.IsEmpty())
        return CalculateQuantile(interlines, {1, 4}) * 5 / 4 + 1;
    for (const CTableCell* cell : table.Cells) {
        const int gap = getTextGapBelow(table, *cell);
        if (gap != -1)
            least = std::min(least, std::max(gap, 1));
    }
    if (least != tableHeight)
        return least;
    return table.LineHeight == -1 ? 0 : table.LineHeight / 4 + 1;
}

bool reachesRight(const CTableSplitPoint* split, int x) {
    if (split == nullptr)
        return false;
    const Kst::CArray<CSplitPointPart>& parts = split->GetSplitPoint().GetParts();
    return std::ranges::any_of(
        parts, [x](const CSplitPointPart& part) { return (part.Kind & ExplicitKinds) != 0 && part.Rect.Right >= x; });
}

}

CQuality RateInCellsInterline(const CMeasures& table) {
    const CQuality floor(1024 - 1024 / std::max(table.Cells.Size(), 4));
    const bool isByWords = table.Params.IsDigitalPage && table.WordHeight != -1;
    const int lineHeight = table.GetKnownLineHeight(0);
    const CQualityRange<long long> range = isByWords
        ? CQualityRange<long long>{table.WordHeight, 4 * table.WordHeight + 1}
        : CQualityRange<long long>{lineHeight + 1, 4 * lineHeight + 1};
    CQuality quality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        const int interline = getInterline(table, *cell);
        if (interline != -1)
            quality = quality * (FallingQuality(interline, range) | floor);
    }
    return quality;
}

CQuality RateInterCellsInterline(const CMeasures& table) {
    return rateInterCellsInterline(table, false);
}

CQuality RateInterCellsLargeInterlines(const CMeasures& table) {
    return rateInterCellsInterline(table, true);
}

// Rates whether the white along a cut between two rows runs straight through the table.
CQuality RateSplitBySplitInterline(const CMeasures& table) {
    const int minGap = table.LineHeight == -1 ? 0 : std::max(table.LineHeight / 4, 1) + 1;
    const int referenceGap = getReferenceInterline(table);
    if (referenceGap < minGap)
        return CQuality::BestQuality;
    const CQuality floor(1024 - 1024 / table.GetRowsCount());
    const int firstCell = table.HasModel(1u << TSM_KeyValueTableModel) ? 1 : 0;
    CQuality quality = CQuality::BestQuality;
    for (const CTableSplitPoint* split : table.GetHorzSplits()) {
        if (split->IsDrawn())
            continue;
        const Kst::CArray<const CTableCell*>& cells = split->GetSegments().CellsBefore;
        int least = referenceGap;
        int top = table.Structure.GetTop();
        int bottom = table.Structure.GetBottom();
        for (int i = firstCell; i < cells.Size(); i++) {
            const CTableCell* const below = table.GetOnlyNeighbour(*cells[i], TCS_Bottom);
            const CSRect& text = cells[i]->GetContentRect();
            if (text.IsEmpty())
                continue;
            top = std::max<int>(top, text.Bottom);
            if (below == nullptr || below->GetContentRect().IsEmpty())
                continue;
            bottom = std::min<int>(bottom, below->GetContentRect().Top);
            least = std::min(least, below->GetContentRect().Top - text.Bottom);
        }
        if (least >= minGap)
            quality = quality * (RisingQuality(bottom - top, {0, least - 1}) | floor);
    }
    return quality;
}

CQuality RateWhiteBordersForExplicitTable(const CMeasures& table) {
    CQuality quality = CQuality::BestQuality;
    if (!table.IsExplicitTable())
        return quality;
    const CQuality floor(1024 - 1024 / (4 * std::max(table.Cells.Size(), 1)));
    for (const TTableCellSide side : TableCellSides) {
        const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
        const CShortInterval extent = CSplitPoint::GetExtentAlong(!IsTopOrBottomSide(side), table.Structure.GetRect());
        if (border == nullptr || !border->GetSplitPoint().CoversInterval(extent.Begin, extent.End, 0, ExplicitKinds))
            quality = quality * floor;
    }
    return quality;
}

// Lowers the quality for a column that is ruled at its left, in a table that nothing closes at the right.
CQuality RateRightWhiteBordersForNonExplicitTable(const CMeasures& table) {
    const CTableSplitPoint* const rightBorder = table.GetGrid().GetRightBorder();
    if (table.IsExplicitTable() || table.HasModel(1u << TSM_KeyValueTableModel) || IsDrawn(rightBorder))
        return CQuality::BestQuality;
    const auto isLongRule = [&table](const CTableSplitPoint* split) {
        return GetSplitPointLengthByKinds(split->GetSplitPoint(), ExplicitKinds) >
            table.Structure.GetRect().Height() / 2;
    };
    const Kst::CPointerArray<CTableSplitPoint>& rows = table.GetHorzSplits();
    const int x = table.Structure.GetRight() - (table.LineHeight == -1 ? 0 : table.LineHeight / 2 + 1);
    const auto isClosing = [x](const CTableSplitPoint* split) { return reachesRight(split, x); };
    const bool isOpen = std::ranges::any_of(table.GetVertSplits(), isLongRule) &&
        !isClosing(table.GetGrid().GetTopBorder()) && !isClosing(table.GetGrid().GetBottomBorder()) &&
        std::ranges::none_of(rows, isClosing);
    return isOpen ? OpenRightSideQuality : CQuality::BestQuality;
}

CQuality RateIntercellWhiteBordersForExplicitTable(const CMeasures& table) {
    CQuality quality = CQuality::BestQuality;
    if (!table.IsExplicitTable())
        return quality;
    const CQuality floor(1024 - 1024 / (2 * std::max(table.Cells.Size(), 1)));
    for (const CTableCell* cell : table.Cells) {
        for (const TTableCellSide side : TableCellSides) {
            if (table.IsAtTableSide(*cell, side))
                continue;
            const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(*cell, side);
            const CShortInterval extent = CSplitPoint::GetExtentAlong(!IsTopOrBottomSide(side), cell->GetRect());
            if (border == nullptr ||
                !border->GetSplitPoint().CoversInterval(extent.Begin, extent.End, {1, 5}, ExplicitKinds))
                quality = quality * floor;
        }
    }
    return quality;
}

// The marks of a list are no column of a table.
CQuality RateColumnsOfBullets(const CMeasures& table) {
    const CSRect rect = table.Structure.GetLines().GetMap().GetObjectsRect();
    if (table.HasModel(1u << TSM_ExplicitSeparatorsModel | 1u << TSM_KeyValueTableModel) || rect.IsEmpty())
        return CQuality::BestQuality;
    Kst::CArray<int> counts;
    counts.SetSize(rect.Width() + 1);
    for (const CLineFragment* line : table.Structure.GetLines()) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (!IsSquareMarkWord(*word, table.LineHeight))
                continue;
            counts[std::clamp(word->GetLeft() - rect.Left, 0, rect.Width())]++;
            counts[std::clamp(word->GetRight() - rect.Left, 0, rect.Width())]--;
        }
    }
    AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    const int columnsCount = table.GetColumnsCount();
    return *std::ranges::max_element(counts) < table.GetRowsCount() ? CQuality::BestQuality
                                                                    : CQuality(columnsCount, columnsCount + 1);
}

}
