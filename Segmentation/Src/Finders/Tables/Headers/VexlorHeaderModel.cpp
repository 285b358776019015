#include "Finders/Tables/Headers/VexlorHeaderModel.h"

#include "Finders/Tables/Cells/IrregularTableCellsMerger.h"
#include "Finders/Tables/Headers/VexlorHeaderWhiteSplitPointsCreator.h"
#include <algorithm>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxTopRows = 10;
constexpr int MaxLeftColumns = 5;
constexpr CQuality MinTextQuality = 614;

// Merges cells beside a rule that begins inside a left header: what lies behind the text that it begins in is one cell
// above the rule and one below it.
class CCellsBesideRulesMerger : public CTableCellsMerger {
public:
    CCellsBesideRulesMerger(CTableStructure& structure, const CVexlorHeaderArea& area,
        const Kst::CArray<CSplitPointPart>& crossedParts, const IExtractedObjects& extractedObjects)
        : CTableCellsMerger(structure), area(area), crossedParts(crossedParts), extractedObjects(extractedObjects) {}

protected:
    void doMerge() override {
        const CTableGridStructure& grid = GetStructure().GetGrid();
        CSplitPoints rows, columns;
        GetSplitPointsOfTableSplitPoints(grid.GetHorzSplits(), rows);
        GetSplitPointsOfTableSplitPoints(grid.GetVertSplits(), columns);
        const CVexlorHeaderWhiteSplitPointsCreator creator(
            {false, GetStructure().GetRect(), area.LineHeight, area.Lines, rows, columns}, extractedObjects);
        Kst::CArray<CSRect> rects;
        for (const CSplitPointPart& part : crossedParts) {
            const int row = findRow(rows, part.Rect);
            const CShortInterval gap = row == -1 ? CShortInterval() : creator.FindGapBeforeText(part.Rect, row);
            if (gap.IsEmpty())
                continue;
            const CTableSplitSegments& segments = grid.GetHorzSplits()[row]->GetSegments();
            collectRect(segments.CellsBefore, gap.End, rects);
            collectRect(segments.CellsAfter, gap.End, rects);
        }
        CTableCellsStructure& cells = GetStructure().GetCellsForChange();
        for (const CSRect& rect : rects) {
            if (cells.IsRectAlignedWithCells(rect))
                cells.MergeCells(rect);
        }
    }

private:
    const CVexlorHeaderArea& area;
    const Kst::CArray<CSplitPointPart>& crossedParts;
    const IExtractedObjects& extractedObjects;

    // The cut that the part belongs to, -1 when the table has it no more.
    static int findRow(const CSplitPoints& rows, const CSRect& part) {
        const int middle = (part.Top + part.Bottom) / 2;
        const int next = static_cast<int>(std::ranges::find_if(rows, [middle](const auto& row) {
            return row->GetPosition() > middle;
        }) - rows.begin());
        for (const int row : {next, next - 1}) {
            if (row >= 0 && row < rows.Size() && OverlapVertically(rows[row]->GetRect(), part))
                return row;
        }
        return -1;
    }

    void collectRect(const Kst::CArray<const CTableCell*>& cells, int left, Kst::CArray<CSRect>& rects) const {
        CSRect rect;
        for (const CTableCell* cell : cells) {
            if (cell->GetRight() > left)
                rect.UnionRect(cell->GetRect());
        }
        if (!rect.IsEmpty() && GetStructure().GetCells().IsRectAlignedWithCells(rect))
            rects.Add(rect);
    }
};

// Makes a table of its own of all the cells before the border.
Kst::CPtr<CTableStructure> makeRegularStructure(
    const CTableHeaderAnalysisCommonParams& params, const CVexlorHeaderArea& area, int borderIndex) {
    const CSplitPoints& borders = area.GetBorderSplitPoints();
    CSplitPoint* const border = borders[borderIndex].Ptr();
    CSplitPoints levels;
    for (int i = 0; i < borderIndex; i++)
        levels.Add(borders[i]);
    const CShortInterval depth(area.GetDepth(area.Rect).Begin, border->GetPosition());
    const Kst::CPtr<CTableStructure> structure = new CTableStructure(area.MakeRect(depth, area.GetWidth(area.Rect)),
        params.LineHeight, TSM_ExplicitSeparatorsModel, params.Lines, nullptr, {}, {}, params.GetResolution());
    structure->SetGrid(Kst::CPtrOwner<CTableGridStructure>(area.IsTop
            ? new CTableGridStructure(nullptr, nullptr, nullptr, border, levels, area.VertSplitPoints)
            : new CTableGridStructure(nullptr, nullptr, border, nullptr, area.HorzSplitPoints, levels)));
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    return structure;
}

bool hasCellAcross(const Kst::CPointerArray<CTableSplitPoint>& splits) {
    return std::ranges::any_of(
        splits, [](const CTableSplitPoint* split) { return !split->GetSegments().CellsAcross.IsEmpty(); });
}

bool hasTextAcrossColumns(const CTableCellsStructure& cells) {
    Kst::CFastArray<CTableCell*, 16> neighbours;
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        neighbours.DeleteAll();
        cells.GetNeighbourCells(*cell, TCS_Right, neighbours);
        for (CLineFragment* line : cell->GetLines()) {
            if (line->GetTextQuality() >= MinTextQuality &&
                std::ranges::any_of(
                    neighbours, [line](const CTableCell* neighbour) { return neighbour->GetLines().Find(line) != -1; }))
                return true;
        }
    }
    return false;
}

}

void GenerateVexlorHeader(const CTableHeaderAnalysisCommonParams& params, const CIrregularGridBody& grid, bool isTop,
    Kst::CArray<Kst::CPtr<CTableHeaderStructure>>& structures) {
    if (params.AnalysisLevel == 0)
        return;
    const CVexlorHeaderArea area{
        isTop, params.Rect, params.LineHeight, *params.Lines, params.HorzSplitPoints, params.VertSplitPoints};
    const CVexlorHeaderParts parts = FindVexlorHeaderParts(area);
    const int border = FindVexlorHeaderBorder(area, parts);
    if (border == -1)
        return;
    const Kst::CPtr<CTableStructure> structure = makeRegularStructure(params, area, border);
    if (isTop ? structure->GetRowsCount() > MaxTopRows : structure->GetColumnsCount() > MaxLeftColumns)
        return;

    if (!isTop)
        CCellsBesideRulesMerger(*structure, area, parts.Crossed, *params.ExtractedObjects).Merge();
    CIrregularTableCellsMerger merger(*structure);
    merger.MergeDownFirst = !isTop;
    merger.KeepGradientSplits = false;
    merger.Merge();
    const CTableGridStructure& mergedGrid = structure->GetGrid();
    if (!hasCellAcross(isTop ? mergedGrid.GetVertSplits() : mergedGrid.GetHorzSplits()) ||
        (!isTop && hasTextAcrossColumns(structure->GetCells())))
        return;

    Kst::CArray<CTableHeaderCell> cells;
    const CTableCellsStructure& mergedCells = structure->GetCells();
    for (const CTableCell* cell = mergedCells.GetFirstCell(); cell != nullptr; cell = mergedCells.GetNextCell(*cell))
        cells.Add({cell->GetRect(), grid.GetCellsRange(cell->GetRect())});
    structures.Add(new CTableHeaderStructure(
        THM_VexlorModel, isTop ? TCS_Top : TCS_Left, border + 1, cells, area.GetCrossingSplitPoints()));
}

}
