/*
 * Builds table structures from explicit cuts, leaving plain gaps aside. Generate collects the cuts
 * of both directions, drops those that cross nothing, and forms hypotheses for rows and for
 * columns: all cuts, only the long ones, and for dash tables some more rows. Each row hypothesis
 * is paired with each column hypothesis, and addStructures makes one structure of a pair with
 * merged cells and sometimes a second with fewer merges. When isOnlyModel is set, empty hypotheses
 * and a large bottom cell are accepted too, so that there is a result.
 */
#include "Finders/Tables/Structures/ExplicitSeparatorsTableStructuresGenerator.h"

#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"
#include "Finders/Tables/Cells/EmptyTableCellsMerger.h"
#include "Finders/Tables/Cells/IrregularTableCellsMerger.h"
#include "Finders/Tables/Cells/TableRowsMerger.h"
#include "Finders/Tables/Structures/DashTableHorzSplitsHypothesesGenerator.h"
#include "Objects/Tables/SplitPointsMerging.h"
#include <algorithm>
#include <ArrayTools.h>
#include <IntervalTools.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr unsigned SureRowKinds = SPK_BlackSeparator | SPK_InvertedZoneEdge;
// A thin object is sure evidence for a column but not for a row.
constexpr unsigned SureColumnKinds = SureRowKinds | SPK_ThinObject;
constexpr int MinCrossingsCount = 3;

constexpr int MaxHeaderRowsCount = 3;

int getLength(const CSplitPoint& splitPoint) {
    return CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), splitPoint.GetRect()).Length();
}

// Unlike getLength, leaves out the gaps between the parts and counts overlaps once. Parts at
// 0-100, 80-150 and 300-400 cover 250 of a length of 400.
int getCoveredLength(const CSplitPoint& splitPoint) {
    Kst::CFastArray<CShortInterval, 16> extents;
    for (const CSplitPointPart& part : splitPoint.GetParts())
        extents.Add(CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), part.Rect));
    RemoveEmptyIntervals(extents);
    MergeIntervals(extents, -1);
    return CalculateIntervalsLength(extents);
}

// Equal sizes and one-way inclusion suffice to show that both hold the same cuts, in whatever
// order, as long as neither has duplicates.
bool holdsAll(const CSplitPoints& splitPoints, const CSplitPoints& others) {
    return splitPoints.Size() == others.Size() &&
        std::ranges::all_of(
            others, [&splitPoints](const Kst::CPtr<CSplitPoint>& other) { return splitPoints.Find(other) != -1; });
}

}

void CExplicitSeparatorsTableStructuresGenerator::Generate(CTableStructures& structures) const {
    CSplitPoints allRows;
    collectSplitPoints(params.HorzSplitPoints, false, allRows);
    CSplitPoints allColumns;
    collectSplitPoints(params.VertSplitPoints, true, allColumns);
    CSplitPoints rows = allRows;
    CSplitPoints columns = allColumns;
    // With cuts in one direction only, nothing could cross and all would be lost, so the filter is
    // skipped. Both directions are checked against the full lists, which keeps the result
    // independent of which is filtered first.
    if (!allRows.IsEmpty() && !allColumns.IsEmpty()) {
        RemoveIf(rows, [&](const Kst::CPtr<CSplitPoint>& row) {
            return CountCrossingSplitPoints(*row, allColumns, params.LineHeight) == 0;
        });
        RemoveIf(columns, [&](const Kst::CPtr<CSplitPoint>& column) {
            return CountCrossingSplitPoints(*column, allRows, params.LineHeight) == 0;
        });
    }

    CHypotheses rowHypotheses;
    if (params.AnalysisLevel != 0 && IsDashTable(columns, params))
        CDashTableHorzSplitsHypothesesGenerator(params).Generate(rows, columns, rowHypotheses);
    addHypotheses(rows, columns, rowHypotheses);
    // Removes repeated row hypotheses, keeping the earlier one. The inner loop runs backwards so
    // that deleting does not shift the entries still to be checked.
    for (int i = 0; i < rowHypotheses.Size(); i++) {
        for (int j = rowHypotheses.Size() - 1; j > i; j--) {
            if (holdsAll(rowHypotheses[j], rowHypotheses[i]))
                rowHypotheses.DeleteAt(j);
        }
    }
    CHypotheses columnHypotheses;
    addHypotheses(columns, rows, columnHypotheses);
    for (const CSplitPoints& rowHypothesis : rowHypotheses) {
        for (const CSplitPoints& columnHypothesis : columnHypotheses)
            addStructures(rowHypothesis, columnHypothesis, structures);
    }
}

void CExplicitSeparatorsTableStructuresGenerator::collectSplitPoints(
    const CSplitPoints& allSplitPoints, bool areVertical, CSplitPoints& splitPoints) const {
    CSplitPoints gaps;
    SeparateExplicitSplitPoints(allSplitPoints, splitPoints, gaps);
    const CLineFragments* const lines = areVertical ? nullptr : params.Lines.Ptr();
    // Cuts that share a kind may merge over a larger distance than others: at a line height of 40,
    // over 30 pixels against 20. Text lines are passed for rows only.
    MergeCloseSplitPoints(splitPoints, DivideRounded(3 * params.LineHeight, 4), SKM_Common, lines);
    MergeCloseSplitPoints(splitPoints, DivideRounded(params.LineHeight, 2), SKM_Any, lines);
    // Done after merging, so that short pieces which together make a longer cut are kept.
    RemoveIf(splitPoints,
        [this](const Kst::CPtr<CSplitPoint>& splitPoint) { return getLength(*splitPoint) < params.LineHeight; });
}

// Adds two hypotheses: all cuts, and only the long ones.
void CExplicitSeparatorsTableStructuresGenerator::addHypotheses(
    const CSplitPoints& splitPoints, const CSplitPoints& crossing, CHypotheses& hypotheses) const {
    const auto add = [&hypotheses](CSplitPoints hypothesis) {
        if (hypothesis.IsEmpty())
            return;
        MergeCloseSplitPoints(hypothesis, 0, SKM_Any);
        SortSplitPointsByPosition(hypothesis);
        hypotheses.Add(std::move(hypothesis));
    };
    add(splitPoints);
    CSplitPoints longOnes = splitPoints;
    RemoveIf(longOnes, [&](const Kst::CPtr<CSplitPoint>& splitPoint) { return !isLong(*splitPoint, crossing); });
    // If every cut is long, the second hypothesis would equal the first.
    if (longOnes.Size() < splitPoints.Size())
        add(longOnes);
    if (isOnlyModel && hypotheses.IsEmpty())
        hypotheses.Add(CSplitPoints());
}

// Accepts a sure cut that meets at least three others whatever its length. Otherwise it must reach
// over a third of the table, or, for a sure column, over four line heights.
bool CExplicitSeparatorsTableStructuresGenerator::isLong(
    const CSplitPoint& splitPoint, const CSplitPoints& crossing) const {
    const bool isVertical = splitPoint.IsVertical();
    const bool isSure = (splitPoint.GetPartKinds() & (isVertical ? SureColumnKinds : SureRowKinds)) != 0;
    if (isSure &&
        CountCrossingSplitPoints(splitPoint, crossing, DivideRounded(params.LineHeight, 4)) >= MinCrossingsCount)
        return true;
    const int tableLength = isVertical ? params.Rect.Height() : params.Rect.Width();
    const auto isLongEnough = [&](int length) {
        return 3 * length >= tableLength || (isVertical && isSure && length >= 4 * params.LineHeight);
    };
    // The covered length is tested as well, so that a few scattered pieces do not pass for a long
    // cut: in a table 900 wide, a row that spans 600 but covers only 250 fails.
    return isLongEnough(getLength(splitPoint)) && isLongEnough(getCoveredLength(splitPoint));
}

// Whether parts of the cut end far from the others and from the edges of the table.
bool CExplicitSeparatorsTableStructuresGenerator::isLoose(
    const CSplitPoint& splitPoint, const CSplitPoints& crossing) const {
    const CShortInterval table = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), params.Rect);
    const auto getDistance = [&](int end, int edgeDistance) {
        // The distance to the edge is signed, so an end that sticks out of the table is never
        // loose.
        int distance = edgeDistance;
        for (const Kst::CPtr<CSplitPoint>& other : crossing)
            distance = std::min(distance, std::abs(other->GetPosition() - end));
        return distance;
    };
    int looseEndsCount = 0;
    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        const CShortInterval extent = CSplitPoint::GetExtentAlong(splitPoint.IsVertical(), part.Rect);
        const int distance = std::max(
            getDistance(extent.Begin, extent.Begin - table.Begin), getDistance(extent.End, table.End - extent.End));
        // The worse end of each part counts. At a line height of 40, one part more than 20 pixels
        // away from everything is enough; with more than 10 it takes two such parts.
        if (2 * distance > params.LineHeight)
            return true;
        if (4 * distance > params.LineHeight)
            looseEndsCount++;
    }
    return looseEndsCount >= 2;
}

void CExplicitSeparatorsTableStructuresGenerator::addStructures(
    const CSplitPoints& rows, const CSplitPoints& columns, CTableStructures& structures) const {
    const Kst::CPtr<CTableStructure> merged = createStructure(rows, columns, true);
    // A pair with such a cell is given up altogether, without trying the unmerged structure
    // either.
    if (!isOnlyModel && hasLargeBottomCell(*merged))
        return;
    structures.Add(merged);
    const auto isLooseAmong = [this](const CSplitPoints& splitPoints, const CSplitPoints& crossing) {
        return std::ranges::any_of(
            splitPoints, [&](const Kst::CPtr<CSplitPoint>& splitPoint) { return isLoose(*splitPoint, crossing); });
    };
    // Loose ends leave it open which cells belong together, so only then is a structure with fewer
    // merges worth offering.
    if (params.AnalysisLevel == 0 || (!isLooseAmong(columns, rows) && !isLooseAmong(rows, columns)))
        return;
    const Kst::CPtr<CTableStructure> unmerged = createStructure(rows, columns, false);
    const int cellsCount = merged->GetCells().GetCellsCount();
    const int unmergedCellsCount = unmerged->GetCells().GetCellsCount();
    // The second structure must differ from the first and have less than one and a half times its
    // cells: against 20 cells, 29 pass and 30 do not.
    if (10 * unmergedCellsCount < 15 * cellsCount &&
        (unmerged->GetRowsCount() != merged->GetRowsCount() ||
            unmerged->GetColumnsCount() != merged->GetColumnsCount() || unmergedCellsCount != cellsCount))
        structures.Add(unmerged);
}

// True when one cell of full width takes the lower three quarters of the table, or more.
bool CExplicitSeparatorsTableStructuresGenerator::hasLargeBottomCell(const CTableStructure& structure) const {
    const CSRect& table = structure.GetRect();
    const CTableCellsStructure& cells = structure.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        // As the cell has the full width, its share of the area is its share of the height.
        // Exactly three quarters is not yet large.
        if (cell->GetLeft() == table.Left && cell->GetRight() == table.Right && cell->GetBottom() == table.Bottom &&
            4 * cell->GetRect().Area() > 3 * table.Area())
            return true;
    }
    return false;
}

// Takes the cuts by value, since the borders are extracted from them. Without shouldMerge, cells
// with common text and rows are still merged; only the irregular and empty cells stay as they are.
Kst::CPtr<CTableStructure> CExplicitSeparatorsTableStructuresGenerator::createStructure(
    CSplitPoints rows, CSplitPoints columns, bool shouldMerge) const {
    CTableSplitPointsFilter::CBorders borders;
    ExtractHorzBorderSplitPoints(params.Rect, params.LineHeight, rows, borders.Top, borders.Bottom);
    ExtractVertBorderSplitPoints(params.Rect, params.LineHeight, columns, borders.Left, borders.Right);
    const Kst::CPtr<CTableStructure> structure =
        MakeTableStructure(params, TSM_ExplicitSeparatorsModel, borders, rows, columns);
    const bool isDigitalPage = params.IsDigitalPage();
    if (shouldMerge)
        CIrregularTableCellsMerger(*structure).Merge();
    CCommonTextTableCellsMerger(*structure, isDigitalPage).Merge();
    CTableRowsMerger(*structure, isDigitalPage).Merge();
    if (shouldMerge)
        CEmptyTableCellsMerger(*structure).Merge();
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    // Comes last, because the header rows are counted on the final grid and cells.
    structure->SetHeader(THM_UnModeled, 0, countHeaderRows(*structure), 0, 0);
    return structure;
}

// Counts the rows of a header of narrow columns. It has several high and narrow cells, with text that stands upright or
// in many lines.
int CExplicitSeparatorsTableStructuresGenerator::countHeaderRows(const CTableStructure& structure) const {
    const Kst::CPointerArray<CTableSplitPoint>& splits = structure.GetGrid().GetHorzSplits();
    for (int i = 0; i < std::min(splits.Size(), MaxHeaderRowsCount); i++) {
        const CTableSplitSegments& segments = splits[i]->GetSegments();
        // Skips a cut that a cell runs across or that has too few cells above it: with 8 columns
        // it needs 5. The first cut that passes decides, even if the answer is no header.
        const Kst::CArray<const CTableCell*>& cells = segments.CellsBefore;
        if (!segments.CellsAcross.IsEmpty() || cells.Size() < structure.GetColumnsCount() / 2 + 1)
            continue;
        const auto highCellsCount = std::ranges::count_if(cells, [this](const CTableCell* cell) {
            const CSRect& text = cell->GetLinesRect();
            // The text must be narrow and much higher than wide. At a line height of 30 and a
            // content width of 20, it has to be higher than 70.
            return !text.IsEmpty() && text.Width() < 3 * params.LineHeight &&
                text.Height() > params.LineHeight + 2 * cell->GetContentRect().Width();
        });
        // Needs more high cells the more there are, but never more than 4: of 4 cells 3 must be
        // high, of 8 or more 4.
        return highCellsCount > std::min(cells.Size() / 4 + 1, 3) ? i + 1 : 0;
    }
    return 0;
}

}
