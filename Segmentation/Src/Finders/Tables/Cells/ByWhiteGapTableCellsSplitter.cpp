/*
 * Looks for a vertical white gap shared by the cells of a column and cuts the column there. Split
 * gathers chains of cells from the top of the table downwards and hands the complete ones to
 * splitColumn. That rates the widest gap of each cell, intersects the good ones, and checks that
 * the remaining cells are centred on the cut. The structure is changed only after all these tests
 * have passed.
 */
#include "Finders/Tables/Cells/ByWhiteGapTableCellsSplitter.h"

#include <algorithm>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality MinLineQuality = 512;
const CQuality MaxWeakGapQuality = 512;
const CQuality MinSplitQuality = 512;

}

void CByWhiteGapTableCellsSplitter::Split() {
    CTableCellsStructure& cells = structure.GetCellsForChange();
    for (CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        if (cell->GetTop() != structure.GetTop())
            continue;
        // A column of cells one below the other, from the top of the table to its bottom.
        Kst::CFastArray<CTableCell*, 64> column = {cell};
        // The neighbours are counted from both sides: a cell above two narrower ones, or two cells
        // above a wide one, ends the chain.
        while (column.Last()->GetBottom() != structure.GetBottom() &&
            cells.GetNeighboursCount(*column.Last(), TCS_Bottom) == 1) {
            CTableCell& below = cells.GetSingleNeighbour(*column.Last(), TCS_Bottom);
            if (cells.GetNeighboursCount(below, TCS_Top) != 1)
                break;
            column.Add(&below);
        }
        // A chain that stopped early, or whose cells span several rows, has fewer cells than the
        // table has rows and is left whole.
        if (column.Size() >= structure.GetRowsCount())
            splitColumn(column);
    }
}

// Finds the widest gap of the cell between text at both sides.
CByWhiteGapTableCellsSplitter::CGap CByWhiteGapTableCellsSplitter::findGap(CTableCell& cell) const {
    Kst::CFastArray<CShortInterval, 64> extents;
    for (const CLineFragment* line : cell.GetLines()) {
        if (!line->GetRect().IsEmpty())
            extents.Add({line->GetLeft(), line->GetRight()});
    }
    // Overlapping lines must be joined first, or the space between two of them could be taken for
    // a gap although a third fills it. Lines at 10-40, 30-60 and 100-130 leave one gap, 60-100.
    MergeIntervals(extents, 0);
    CGap gap = {{}, CQuality::WorstQuality, &cell};
    for (int i = 1; i < extents.Size(); i++) {
        const CShortInterval extent(extents[i - 1].End, extents[i].Begin);
        if (extent.Length() > gap.Extent.Length())
            gap.Extent = extent;
    }
    // With no text or a single block of it there is no gap, and the worst quality set above
    // stands.
    if (gap.Extent.IsEmpty())
        return gap;
    const int textHeight = structure.GetTextHeight();
    // With a text height of 20, a gap of 20 is worth nothing yet and one of 40 reaches the top of
    // the ramp.
    gap.Quality =
        RisingQuality(gap.Extent.Length(), {textHeight, 2 * textHeight}) * calculateSidesQuality(cell, gap.Extent);
    return gap;
}

// Rates whether the text left and right of the gap is of one height and lies side by side.
CQuality CByWhiteGapTableCellsSplitter::calculateSidesQuality(const CTableCell& cell, const CShortInterval& gap) const {
    CSRect left;
    CSRect right;
    for (const CLineFragment* line : cell.GetLines()) {
        // The gap lies between merged extents, so a line that doesn't end before it begins behind
        // it.
        if (line->GetTextQuality() >= MinLineQuality)
            (line->GetRight() <= gap.Begin ? left : right).UnionRect(line->GetRect());
    }
    // A side without text of sufficient quality rules out the gap; this also keeps minHeight above
    // zero for the ratio below.
    if (left.IsEmpty() || right.IsEmpty())
        return CQuality::WorstQuality;
    const int minHeight = std::min(left.Height(), right.Height());
    const int maxHeight = std::max(left.Height(), right.Height());
    const int overlap = std::min(left.Bottom, right.Bottom) - std::max(left.Top, right.Top);
    // Heights of 20 and 30 have a ratio of 1.5, the middle of the falling ramp. Sides that don't
    // overlap vertically give zero or a negative overlap, the bottom of the rising one.
    return FallingQuality(Kst::rational(maxHeight, minHeight), {1, 2}) * RisingQuality(overlap, {0, minHeight});
}

// Rates whether the other cells, those of the header for example, stand in the middle above the cut.
CQuality CByWhiteGapTableCellsSplitter::calculatePositionQuality(
    const Kst::CArray<CTableCell*>& column, const Kst::CArray<CGap>& gaps, int position) const {
    // The worst cell decides. With a text height of 20, a centre up to 10 away from the cut costs
    // nothing, and one 20 away brings the quality to its lowest.
    int maxDistance = 0;
    for (const CTableCell* cell : column) {
        const auto isOfCell = [cell](const CGap& gap) { return gap.Cell == cell; };
        if (std::ranges::any_of(gaps, isOfCell))
            continue;
        const int center = (cell->GetLinesRect().Left + cell->GetLinesRect().Right) / 2;
        maxDistance = std::max(maxDistance, std::abs(center - position));
    }
    return FallingQuality(maxDistance, {structure.GetTextHeight() / 2, structure.GetTextHeight()});
}

void CByWhiteGapTableCellsSplitter::splitColumn(const Kst::CArray<CTableCell*>& column) {
    Kst::CFastArray<CGap, 64> gaps;
    for (CTableCell* cell : column) {
        const CGap gap = findGap(*cell);
        // Cells with a weaker gap are treated like those without one and must be centred on the
        // cut instead.
        if (gap.Quality > MaxWeakGapQuality)
            gaps.Add(gap);
    }
    // A gap in a single cell is no evidence of a column border.
    if (gaps.Size() < 2)
        return;
    CShortInterval common = gaps.First().Extent;
    Kst::CFastArray<CQualityPerPiece, 64> qualities;
    for (const CGap& gap : gaps) {
        // The cut must fit into all the gaps: 60-100 and 70-120 leave 70-100.
        common = {std::max(common.Begin, gap.Extent.Begin), std::min(common.End, gap.Extent.End)};
        qualities.Add({gap.Quality, gap.Cell->GetRect().Height()});
    }
    if (common.IsEmpty())
        return;

    const Kst::CPtr<CSplitPoint> splitPoint =
        new CSplitPoint(true, {common.Begin, structure.GetTop(), common.End, structure.GetBottom()}, SPK_CellWhiteGap);
    const CQuality quality =
        calculatePositionQuality(column, gaps, splitPoint->GetPosition()) * CQuality::CombineQualities(qualities);
    if (quality < MinSplitQuality)
        return;
    splitPoint->SetQuality(quality);
    // The grid takes the cut first, since the cells are split by the object it returns. Cells
    // outside gaps stay whole and span the cut.
    CTableSplitPoint* const split = structure.GetGridForChange().AddVertSplit(splitPoint.Ptr());
    for (const CGap& gap : gaps)
        structure.GetCellsForChange().SplitCellVertically(*gap.Cell, split);
    structure.UpdateGrid();
}

}
