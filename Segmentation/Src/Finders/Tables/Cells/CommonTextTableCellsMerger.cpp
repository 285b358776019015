/*
 * Joins neighbouring cells when a line of text crosses the border between them. Passes over all
 * cells are repeated until one changes nothing, because a merged cell has new borders that other
 * lines may cross. For each side, canShareText rules out forbidden merges first, and sharesText
 * then measures how far the lines stick out.
 */
#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"

#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <LineFragment.h>

namespace Folian {

namespace {

constexpr TTableCellSide SidesInOrder[] = {TCS_Left, TCS_Right, TCS_Top, TCS_Bottom};

// Positive when the line sticks out of the cell at that side. With the cell's left side at 100 and
// the line's at 95, the distance of -5 is turned into 5.
int getOverhang(const CSRect& line, const CSRect& cell, TTableCellSide side) {
    const int distance = GetRectSide(line, side) - GetRectSide(cell, side);
    return side == TCS_Left || side == TCS_Top ? -distance : distance;
}

}

void CCommonTextTableCellsMerger::doMerge() {
    while (mergePass()) {}
}

bool CCommonTextTableCellsMerger::mergePass() {
    CTableCellsStructure& cells = GetStructure().GetCellsForChange();
    bool hasMerged = false;
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (!MergeHeaderCells && cell->GetTop() < GetStructure().GetBodyRect().Top)
            continue;
        for (const TTableCellSide side : SidesInOrder) {
            // This has to come first, as GetSingleNeighbour needs a side with one neighbour.
            if (!HasMergeableNeighbour(*cell, side))
                continue;
            const CTableCell& neighbour = cells.GetSingleNeighbour(*cell, side);
            if (!canShareText(*cell, neighbour, side) || !sharesText(*cell, neighbour, side))
                continue;
            cells.MergeWithNeighbours(*cell, side);
            hasMerged = true;
            // The cell has changed, so its other sides wait for the next pass.
            break;
        }
    }
    return hasMerged;
}

bool CCommonTextTableCellsMerger::canShareText(
    const CTableCell& cell, const CTableCell& neighbour, TTableCellSide side) {
    // A cell without lines starts no merge, but a neighbour with text can still take it in.
    if (cell.GetLines().IsEmpty() || !IsMergeAllowed(cell, side, true, true))
        return false;
    const TTableStructureModel model = GetStructure().GetModel();
    if (!IsTopOrBottomSide(side) || neighbour.GetLines().IsEmpty() ||
        (model != TSM_SingleLineModel && model != TSM_DigitBodyModel))
        return true;
    // Rows of the body are not joined over text.
    const CSRect& body = GetStructure().GetBodyRect();
    return !body.IncludesRect(cell.GetRect()) && !body.IncludesRect(neighbour.GetRect());
}

bool CCommonTextTableCellsMerger::sharesText(
    const CTableCell& cell, const CTableCell& neighbour, TTableCellSide side) const {
    const bool isDrawn = !IsMergeAllowed(cell, side, true, false);
    const bool isVertical = IsTopOrBottomSide(side);
    const int textHeight = GetStructure().GetTextHeight();
    const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
    Kst::Check(border != nullptr);
    // A text height of 30 allows 10 at the top and bottom and 5 at the sides; a drawn border
    // lowers this to 5 and 3.
    int tolerance = isVertical ? textHeight / 3 : textHeight / 6;
    if (border->IsDrawn())
        tolerance = (tolerance + 1) / 2;

    for (CLineFragment* line : cell.GetLines()) {
        const CSRect rect = useKernelRects ? line->CalculateRoughKernelRect() : line->GetRect();
        const int overhang = getOverhang(rect, cell.GetRect(), side);
        const bool isInBoth = neighbour.GetLines().Find(line) != -1;
        if (!IsLineFragmentOfCompatibleHeight(*line, textHeight)) {
            // Lines of unusual height count only if they are no specks: with a text height of 30
            // the shorter side must be at least 8.
            const bool isLarge = textHeight < 4 * std::min(line->GetRect().Width(), line->GetRect().Height());
            if (isLarge && overhang > 2 * tolerance && isInBoth)
                return true;
        } else if (isDrawn) {
            // Across a drawn border an overhang proves nothing; the line must belong to both
            // cells.
            if (isInBoth)
                return true;
        } else if (overhang > tolerance ||
            (overhang >= 1 && neighbour.GetLines().IsEmpty() &&
                (!isVertical || GetStructure().GetModel() != TSM_SingleLineModel))) {
            return true;
        }
    }
    return false;
}

}
