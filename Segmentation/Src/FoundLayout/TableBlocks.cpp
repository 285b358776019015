/*
 * Turns tables, twin tables, cell agglomerates and requisites into table blocks. A block gets its
 * rectangle, borders and splits first, then its cells, which name their sides by an index into the
 * splits or by -1 for the table's border. After that the cell index is built and the block goes to
 * the filler. Captions are added before the tables they belong to, and for tables and twin tables
 * they receive the framed ones as obstacles.
 */
#include "FoundLayout/TableBlocks.h"
#include "FoundLayout/FoundTableBlock.h"
#include "FoundLayout/ParagraphBlocks.h"
#include "Objects/Tables/IndependentCellsAgglomerate.h"
#include "Objects/Tables/RequisitesDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include "Objects/Tables/TwinTablesDocumentModelObject.h"
#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CSplits = Kst::CPointerArray<CTableSplitPoint>;

// Grows a table to the sides where no border is drawn.
CSRect growTableRect(
    const CContainerFiller& filler, const CTableStructure& structure, const Image::IRegion& clipRegion) {
    const CSRect& rect = structure.GetRect();
    // All four sides grow first, then those with a drawn border return to their place, since the
    // line itself marks where the table ends. With a margin of 10, a table from 100 to 300 becomes
    // 90 to 310, or 100 to 310 when its left border is drawn.
    CSRect result = GrowRectInsideRegion(rect, clipRegion, filler.GetMargin());
    const auto isDrawn = [&structure](TTableCellSide side) { return structure.GetGrid().IsBorderExplicit(side); };
    if (isDrawn(TCS_Left))
        result.Left = rect.Left;
    if (isDrawn(TCS_Top))
        result.Top = rect.Top;
    if (isDrawn(TCS_Right))
        result.Right = rect.Right;
    if (isDrawn(TCS_Bottom))
        result.Bottom = rect.Bottom;
    return result;
}

// Null when the grid has no border at that side.
CSplitPoint* getBorder(const CTableGridStructure& grid, TTableCellSide side) {
    const CTableSplitPoint* const border = grid.GetBorder(side);
    return border == nullptr ? nullptr : &border->GetSplitPoint();
}

// Positions must rise strictly; two splits at the same place fail the check. The list keeps the
// order of the grid, which lets the indexes from findSplit apply to the block's splits.
CFoundTableBlock::CSplits getSplits(const CSplits& splits) {
    CFoundTableBlock::CSplits result;
    for (const CTableSplitPoint* split : splits) {
        Kst::Check(result.IsEmpty() || result.Last()->GetPosition() < split->GetPosition());
        result.Add(&split->GetSplitPoint());
    }
    return result;
}

// Answers the index of the split at a side of the cell, -1 for the border of the table.
int findSplit(const CTableGridStructure& grid, const CTableCell& cell, TTableCellSide side) {
    // The border is compared first because it is not looked for among the inner splits. A null
    // split at a side without a border also gives -1. Left and right sides search the vertical
    // splits, top and bottom the horizontal ones, and a split that is not found fails the check.
    const CTableSplitPoint* const split = CTableCellsStructure::GetBorderSplit(cell, side);
    if (split == grid.GetBorder(side))
        return -1;
    const CSplits& splits = side == TCS_Left || side == TCS_Right ? grid.GetVertSplits() : grid.GetHorzSplits();
    int index = 0;
    while (index < splits.Size() && splits[index] != split)
        index++;
    Kst::Check(index < splits.Size());
    return index;
}

// The cell index is built after the last cell is added. The local pointer ends with this function,
// so the returned reference relies on the filler holding the block.
CFoundTableBlock& addTableBlock(const CContainerFiller& filler, const CTableStructure& structure,
    const Image::IRegion& clipRegion, bool isAnalysisDeferred) {
    const CTableGridStructure& grid = structure.GetGrid();
    const Kst::CPtr<CFoundTableBlock> block = new CFoundTableBlock(growTableRect(filler, structure, clipRegion));
    block->SetLeftBorder(getBorder(grid, TCS_Left));
    block->SetTopBorder(getBorder(grid, TCS_Top));
    block->SetRightBorder(getBorder(grid, TCS_Right));
    block->SetBottomBorder(getBorder(grid, TCS_Bottom));
    block->SetHorzSplits(getSplits(grid.GetHorzSplits()));
    block->SetVertSplits(getSplits(grid.GetVertSplits()));
    const CTableCellsStructure& cells = structure.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell))
        block->AddCell(new CFoundTableCell(cell->GetContentRect(), findSplit(grid, *cell, TCS_Left),
            findSplit(grid, *cell, TCS_Top), findSplit(grid, *cell, TCS_Right), findSplit(grid, *cell, TCS_Bottom)));
    block->BuildCellIndex();
    block->IsAnalysisDeferred = isAnalysisDeferred;
    filler.AddBlock(block.Ptr());
    return *block;
}

void addRequisitesTableBlock(const CContainerFiller& filler, const CRequisitesDocumentModelObject& requisites,
    const Image::IRegion& clipRegion) {
    const CSRect leftRect = requisites.GetLeftPartRect();
    const CSRect rightRect = requisites.GetRightPartRect();
    const Kst::CPtr<CFoundTableBlock> block =
        new CFoundTableBlock(GrowRectInsideRegion(UniteRects(leftRect, rightRect), clipRegion, filler.GetMargin()));
    block->SetLeftBorder(requisites.GetLeftBorder());
    block->SetTopBorder(requisites.GetTopBorder());
    block->SetRightBorder(requisites.GetRightBorder());
    block->SetBottomBorder(requisites.GetBottomBorder());
    block->SetHorzSplits(requisites.GetRowSplits());
    block->SetVertSplits({&requisites.GetColumnSplit()});
    // n row splits make n + 1 rows. With two splits, the rows have top and bottom -1 and 0, 0 and
    // 1, 1 and -1; without splits, a single row has -1 at both. The column split has index 0, so
    // it is the right side of the left cell and the left side of the right one.
    const int lastRow = requisites.GetRowSplits().Size();
    for (int row = 0; row <= lastRow; row++) {
        const int bottom = row < lastRow ? row : -1;
        // The cells of a column all receive the rectangle of the whole part; the splits alone tell
        // the rows apart.
        block->AddCell(new CFoundTableCell(leftRect, -1, row - 1, 0, bottom));
        block->AddCell(new CFoundTableCell(rightRect, 0, row - 1, -1, bottom));
    }
    block->BuildCellIndex();
    filler.AddBlock(block.Ptr());
}

// Collects the place of a table with a frame, as captions keep out of it.
void addFrame(const CTableStructure& structure, const CSRect& rect, CFoundLayoutCreator::CRegions& frames) {
    if (structure.IsBoundExplicit())
        frames.Add(CreateRegion(rect));
}

}

CSRect GrowRectInsideRegion(const CSRect& rect, const Image::IRegion& region, int margin) {
    Kst::Check(margin >= 0);
    // A rectangle that already reaches outside the region comes back unchanged, neither grown nor
    // clipped.
    if (!region.ContainsRect(rect))
        return rect;
    const auto grow = [&rect](int distance) { return InflatedRect<Kst::CRect>(rect, distance); };
    // In a rectangular region each side can stop at the edge by itself, so a side with room still
    // gets the full margin.
    if (region.IsRectangular()) {
        Kst::CRect result = grow(margin);
        result.IntersectRect(region.GetBoundingRect());
        return CSRect(result);
    }
    // In any other region the margin is one for all sides and is halved until the grown rectangle
    // fits. From 12 it goes to 6 and 3; if 3 fits, that is used, although 5 might have fitted too.
    // At 0 the loop ends with the rectangle itself, which is known to fit.
    while (margin > 0 && !region.ContainsRect(grow(margin)))
        margin /= 2;
    return CSRect(grow(margin));
}

void AddTableBlocks(
    const CContainerFiller& filler, const CTableDocumentModelObject& table, const Image::IRegion& clipRegion) {
    const CTableDocumentModelObject::CTableInfo& info = table.GetTableInfo();
    CFoundLayoutCreator::CRegions frames;
    addFrame(*info.Structure, info.Rect, frames);
    AddCaptionBlocks(filler, table, clipRegion, frames);
    CFoundTableBlock& block = addTableBlock(filler, *info.Structure, clipRegion, info.IsExtracted);
    // The handwriting is added to the block after it has gone to the filler, through the reference
    // that addTableBlock returned.
    for (const Kst::CPtr<Image::IRegion>& region : table.GetHandwrittenMarkRegions())
        block.AddHandwritingRegion(region.Ptr());
}

// Both frames are collected before the captions are added, so a caption keeps out of either table.
// The two blocks share an inner filler, and the analysis is deferred for both.
void AddTwinTablesBlocks(
    const CContainerFiller& filler, const CTwinTablesDocumentModelObject& tables, const Image::IRegion& clipRegion) {
    CFoundLayoutCreator::CRegions frames;
    addFrame(tables.GetFirstTable(), tables.GetFirstTable().GetRect(), frames);
    addFrame(tables.GetSecondTable(), tables.GetSecondTable().GetRect(), frames);
    AddCaptionBlocks(filler, tables, clipRegion, frames);
    const CContainerFiller body = filler.CreateInner();
    addTableBlock(body, tables.GetFirstTable(), clipRegion, true);
    addTableBlock(body, tables.GetSecondTable(), clipRegion, true);
    filler.Attach(body);
}

void AddCellsAgglomerateBlock(
    const CContainerFiller& filler, const CIndependentCellsAgglomerate& agglomerate, const Image::IRegion& clipRegion) {
    addTableBlock(filler, agglomerate.GetTableStructure(), clipRegion, false);
}

void AddRequisitesBlocks(const CContainerFiller& filler, const CRequisitesDocumentModelObject& requisites,
    const Image::IRegion& clipRegion) {
    AddCaptionBlocks(filler, requisites, clipRegion);
    addRequisitesTableBlock(filler, requisites, clipRegion);
}

}
