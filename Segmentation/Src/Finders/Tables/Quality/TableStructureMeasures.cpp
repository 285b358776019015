/*
 * Holds what the criteria of rows and columns need to know about a table: its cells, its line
 * height, and which lines in a cell are text rather than remains of rules. `CollectTextLines`
 * filters a cell's lines by quality and height, then drops small ones that lie on a drawn border
 * or where two borders cross. `GetTextBox` joins what is left and keeps the box for later calls.
 * Other methods tell how far a cell's borders are drawn and whether a rectangle fits a band. A
 * line height of -1 means unknown, and the size tests depend on it.
 */
#include "Finders/Tables/Quality/TableStructureMeasures.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <LanguageKind.h>
#include <RectTools.h>

namespace Folian {

namespace {

const CQuality SureTextQuality = 896;
const CQuality MinWordQuality = 512;
const CQuality MaxPlainMarkQuality = 367; // of plain letters, which are read surely
const CQuality MaxMarkSecondQuality = 511;

// The result points into the structure, which must therefore outlive the measures.
CTableStructureMeasures::CCells collectCells(const CTableStructure& structure) {
    CTableStructureMeasures::CCells cells;
    const CTableCellsStructure& all = structure.GetCells();
    for (const CTableCell* cell = all.GetFirstCell(); cell != nullptr; cell = all.GetNextCell(*cell))
        cells.Add(cell);
    return cells;
}

// Finds a part of the cut that reaches the line and runs through its place. The thickness is the height of the part.
const CSplitPointPart* findCrossingPart(const CLineFragment& line, const CSplitPoint& splitPoint, int maxGap) {
    const bool isVertical = splitPoint.IsVertical();
    const CShortInterval lineAcross = CSplitPoint::GetExtentAcross(isVertical, line.GetRect());
    for (const CSplitPointPart& part : splitPoint.GetParts()) {
        const CShortInterval across = CSplitPoint::GetExtentAcross(isVertical, part.Rect);
        const int gap =
            isVertical ? CalculateVertGap(part.Rect, line.GetRect()) : CalculateHorzGap(part.Rect, line.GetRect());
        const int overlap = std::min(across.End, lineAcross.End) - std::max(across.Begin, lineAcross.Begin);
        // More than half of the part's thickness must meet the line: for a part 6 thick, at least
        // 4 pixels. A gap equal to `maxGap` is already too wide.
        if ((part.Kind & ExplicitKindsWithThinObjects) != 0 && gap < maxGap && 2 * overlap > across.Length())
            return &part;
    }
    return nullptr;
}

}

// Members are initialized in the order of their declaration, so `LineHeight` must be declared
// before `minTextHeight`, which is a sixth of it: 5 for a height of 30.
CTableStructureMeasures::CTableStructureMeasures(
    const CTableStructure& structure, const CTableQualityCalculatorParams& params, int wordHeight)
    : Structure(structure),
      Params(params),
      WordHeight(wordHeight),
      LineHeight(structure.GetTextHeight()),
      Cells(collectCells(structure)),
      minTextHeight(LineHeight == -1 ? 1 : LineHeight / 6) {
}

bool CTableStructureMeasures::IsTextLine(const CLineFragment& line) const {
    if (line.GetTextQuality() > SureTextQuality)
        return true;
    const int lineHeight = GetKnownLineHeight(0);
    const int height = line.GetRect().Height();
    // A line height of 20 admits heights from 10 to 59. With an unknown line height this rejects
    // whatever did not pass above, since any height is at least 0.
    if (height < lineHeight / 2 || height >= 3 * lineHeight)
        return false;
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    // One word read as text is enough. A word that stands alone is judged more strictly, as it may
    // be a mark.
    return std::ranges::any_of(
        words, [&](const Kst::CPtr<CWordFragment>& word) { return IsTextWord(*word, words.Size() == 1); });
}

bool CTableStructureMeasures::IsTextWord(const CWordFragment& word, bool isSingle) const {
    if (isSingle && word.GetSecondQuality() > MaxMarkSecondQuality)
        return false;
    if (!HasIntricateLetters(static_cast<TLanguageKind>(Params.LanguageKind)))
        return word.GetQuality() > MaxPlainMarkQuality;
    // The lower the quality, the lower the word must be: at a line height of 20, a word of quality
    // 512 must stay under 30 pixels, one of 768 under 45.
    return word.GetQuality() > SureTextQuality ||
        (word.GetQuality() >= MinWordQuality &&
            word.GetRect().Height() < word.GetQuality().Scale(3 * GetKnownLineHeight(0)));
}

void CTableStructureMeasures::CollectTextLines(const CTableCell& cell, Kst::CArray<const CLineFragment*>& lines) const {
    for (const CLineFragment* line : cell.GetLines()) {
        if (!IsTextLine(*line))
            continue;
        // The smaller side decides which tests a line must stand. At a line height of 20, a size
        // of 8 is tested against borders and corners, 15 against corners only, and 20 against
        // neither.
        const int size = std::min(line->GetRect().Width(), line->GetRect().Height());
        if (LineHeight == -1 ||
            ((size >= LineHeight / 2 || !isBorderPiece(*line, cell)) &&
                (size >= LineHeight || !isCornerPiece(*line, cell))))
            lines.Add(line);
    }
}

// The box is stored even if the cell has no text lines, so that its lines are not filtered again.
const CSRect& CTableStructureMeasures::GetTextBox(const CTableCell& cell) const {
    if (const CSRect* const known = textBoxes.Find(&cell))
        return *known;
    Kst::CFastArray<const CLineFragment*, 16> lines;
    CollectTextLines(cell, lines);
    CSRect box;
    for (const CLineFragment* line : lines)
        box.UnionRect(line->GetKernelRect().IsEmpty() ? line->GetRect() : line->GetKernelRect());
    textBoxes.Add(&cell, box);
    return textBoxes.Get(&cell);
}

// Whether the line lies on a drawn part of one of the cell's borders.
bool CTableStructureMeasures::isBorderPiece(const CLineFragment& line, const CTableCell& cell) const {
    return std::any_of(std::begin(TableCellSides), std::end(TableCellSides), [&](TTableCellSide side) {
        const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
        if (border == nullptr || !border->GetSplitPoint().GetRect().IncludesRect(line.GetRect()))
            return false;
        const bool isVertical = border->IsVertical();
        const CShortInterval along = CSplitPoint::GetExtentAlong(isVertical, line.GetRect());
        const CShortInterval across = CSplitPoint::GetExtentAcross(isVertical, line.GetRect());
        const Kst::CArray<CSplitPointPart>& parts = border->GetSplitPoint().GetParts();
        return std::ranges::any_of(parts, [&](const CSplitPointPart& part) {
            const CShortInterval partAlong = CSplitPoint::GetExtentAlong(isVertical, part.Rect);
            const CShortInterval partAcross = CSplitPoint::GetExtentAcross(isVertical, part.Rect);
            const int overlap = std::min(partAcross.End, across.End) - std::max(partAcross.Begin, across.Begin);
            return (part.Kind & ExplicitKinds) != 0 && partAlong.Begin <= along.Begin && along.End <= partAlong.End &&
                overlap > across.Length() / 3;
        });
    });
}

// Whether the line has hardly more ink than two rules that cross there.
bool CTableStructureMeasures::isCornerPiece(const CLineFragment& line, const CTableCell& cell) const {
    int ink = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        // A word with X object info keeps the line as text at once, whatever its ink. Words
        // without raster info add no ink.
        if (word->GetXObjectInfo() != nullptr)
            return false;
        if (word->GetRasterInfo() != nullptr)
            ink += word->GetRasterInfo()->BlackPixels;
    }
    const CSRect& rect = line.GetRect();
    const int maxGap = LineHeight / 2;
    for (const TTableCellSide vertSide : {TCS_Left, TCS_Right}) {
        for (const TTableCellSide horzSide : {TCS_Top, TCS_Bottom}) {
            const CTableSplitPoint* const vertBorder = CTableCellsStructure::GetBorderSplit(cell, vertSide);
            const CTableSplitPoint* const horzBorder = CTableCellsStructure::GetBorderSplit(cell, horzSide);
            if (vertBorder == nullptr || horzBorder == nullptr)
                continue;
            const CSplitPoint& column = vertBorder->GetSplitPoint();
            const CSplitPoint& row = horzBorder->GetSplitPoint();
            // A corner counts only if the line lies across both borders, with a gap of at most
            // half a line height. The parts are searched after this, as the cuts may reach far
            // beyond the cell.
            if (CalculateHorzGap(rect, row.GetRect()) > maxGap || CalculateVertGap(rect, column.GetRect()) > maxGap ||
                !OverlapHorizontally(rect, column.GetRect()) || !OverlapVertically(rect, row.GetRect()))
                continue;
            const CSplitPointPart* const columnPart = findCrossingPart(line, column, maxGap);
            const CSplitPointPart* const rowPart = findCrossingPart(line, row, maxGap);
            if (columnPart != nullptr && rowPart != nullptr &&
                ink < rect.Height() * (columnPart->Rect.Height() + 1) + rect.Width() * (rowPart->Rect.Height() + 1))
                return true;
        }
    }
    return false;
}

namespace {

bool isQuarterDrawn(const CTableCell& cell, TTableCellSide side) {
    const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
    if (border == nullptr)
        return false;
    // A cut can run on past the cell, so only the stretch along this cell is measured: of a side
    // 200 long, a quarter is 50.
    const CShortInterval extent = CSplitPoint::GetExtentAlong(border->IsVertical(), cell.GetRect());
    return border->GetSplitPoint().CoversInterval(extent.Begin, extent.End, Kst::rational(1, 4), ExplicitKinds);
}

}

bool CTableStructureMeasures::HasExplicitTopAndBottom(const CTableCell& cell) const {
    return isQuarterDrawn(cell, TCS_Top) && isQuarterDrawn(cell, TCS_Bottom);
}

bool CTableStructureMeasures::HasExplicitLeftAndRight(const CTableCell& cell) const {
    return isQuarterDrawn(cell, TCS_Left) && isQuarterDrawn(cell, TCS_Right);
}

bool CTableStructureMeasures::HasAllBordersExplicit(const CTableCell& cell, const Kst::rational& share) const {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides),
        [&](TTableCellSide side) { return Structure.GetCells().IsBorderExplicit(cell, side, share); });
}

// Null stands both for no neighbour and for several.
const CTableCell* CTableStructureMeasures::GetOnlyNeighbour(const CTableCell& cell, TTableCellSide side) const {
    const CTableCellsStructure& cells = Structure.GetCells();
    return cells.GetNeighboursCount(cell, side) == 1 ? &cells.GetSingleNeighbour(cell, side) : nullptr;
}

bool CTableStructureMeasures::IsInBand(const CSRect& rect) const {
    const CSRect& table = Structure.GetRect();
    // Leaves one pixel of play at each end: a band from 100 to 140 takes in a rectangle from 99 to
    // 141.
    const auto isWithin = [](int begin, int end, int from, int to) { return from - 1 <= begin && end <= to + 1; };
    const bool isInColumns = isWithin(rect.Left, rect.Right, table.Left, table.Right);
    const bool isInRows = isWithin(rect.Top, rect.Bottom, table.Top, table.Bottom);
    const Kst::CArray<CTableBand>& rows = Structure.GetRowBands();
    const Kst::CArray<CTableBand>& columns = Structure.GetColumnBands();
    return (isInColumns &&
               std::ranges::any_of(rows,
                   [&](const CTableBand& band) { return isWithin(rect.Top, rect.Bottom, band.Begin, band.End); })) ||
        (isInRows && std::ranges::any_of(columns, [&](const CTableBand& band) {
            return isWithin(rect.Left, rect.Right, band.Begin, band.End);
        }));
}

CSRect GetRectWithBorders(const CTableCell& cell, unsigned kinds, unsigned bottomKinds) {
    // The rectangle is widened with plain integers and narrowed back only at the end, because the
    // extra pixel is computed as `int` and `std::min` needs equal types.
    Kst::CRect rect = cell.GetRect();
    for (const TTableCellSide side : TableCellSides) {
        const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(cell, side);
        if (border == nullptr)
            continue;
        const CShortInterval extent = CSplitPoint::GetExtentAlong(border->IsVertical(), cell.GetRect());
        for (const CSplitPointPart& part : border->GetSplitPoint().GetParts()) {
            const CShortInterval along = CSplitPoint::GetExtentAlong(border->IsVertical(), part.Rect);
            const unsigned countingKinds = side == TCS_Bottom ? bottomKinds : kinds;
            // Parts that merely touch the end of the cell's side are passed over: for a side from
            // 100 to 200, one from 200 to 300 does not count.
            if ((part.Kind & countingKinds) == 0 || along.Begin >= extent.End || extent.Begin >= along.End)
                continue;
            // The rectangle only grows, to one pixel beyond the part: a cell that begins at 100
            // with a part from 97 on now begins at 96.
            if (side == TCS_Left)
                rect.Left = std::min(rect.Left, part.Rect.Left - 1);
            else if (side == TCS_Top)
                rect.Top = std::min(rect.Top, part.Rect.Top - 1);
            else if (side == TCS_Right)
                rect.Right = std::max(rect.Right, part.Rect.Right + 1);
            else
                rect.Bottom = std::max(rect.Bottom, part.Rect.Bottom + 1);
        }
    }
    return CSRect(rect);
}

CSplitsLengths::CSplitsLengths(const Kst::CPointerArray<CTableSplitPoint>& splits, unsigned kinds) {
    SumSplitPointLengths(splits, kinds, Drawn, Total);
}

}
