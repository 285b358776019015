/*
 * Rates a table found in a box of separators by multiplying independent qualities, so that one bad
 * factor pulls the whole result down. The factors cover the outer frame, the cells, the gaps
 * between lines, text running on from column to column, and smaller boxes inside the box. Cell
 * ratings are combined with the cell areas as weights before they enter the product, which is then
 * multiplied by the result of the general table calculator.
 */
#include "Finders/Tables/Quality/AgglomerateQuality.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableStructure.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <Region.h>
#include <RegionTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// Joined by OR at the end of rateLineGaps, so that wide gaps can lower that factor but not sink
// the whole product.
constexpr int MinLineGapsQuality = 768;
constexpr CQualityRange<long long> FlowingLinesCount = {5, 15};
constexpr unsigned ContentCriteria = 1u << TQC_PicturesIntersection | 1u << TQC_InvertedZonesIntersection;

// Tells how well a side is drawn: at least half of it must be a black separator.
CQuality rateBorder(const CTableSplitPoint* split, const CSRect& rect, TTableCellSide side) {
    // A side without a split counts as not drawn.
    if (split == nullptr)
        return CQuality::WorstQuality;
    CShortInterval span;
    if (!rect.IsEmpty())
        span = IsTopOrBottomSide(side) ? CShortInterval{rect.Left, rect.Right} : CShortInterval{rect.Top, rect.Bottom};
    const int length = GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(), SPK_BlackSeparator, span);
    // For a side 200 long, 100 of black or less rates worst, 150 lies halfway and 200 rates best.
    return RisingQuality(length, {span.Length() / 2, span.Length()});
}

// The sides are multiplied, so three drawn sides do not make up for an open one.
CQuality rateTableFrame(const CTableStructure& structure) {
    CQuality quality = CQuality::BestQuality;
    for (const TTableCellSide side : {TCS_Top, TCS_Left, TCS_Right, TCS_Bottom})
        quality = quality * rateBorder(structure.GetGrid().GetBorder(side), structure.GetRect(), side);
    return quality;
}

// Measures the splits that border the cell over the cell's own extent, so a rule that stops short
// of this cell counts against it.
CQuality rateCellFrame(const CTableCell& cell) {
    CQuality quality = CQuality::BestQuality;
    for (const TTableCellSide side : {TCS_Right, TCS_Left, TCS_Top, TCS_Bottom})
        quality = quality * rateBorder(CTableCellsStructure::GetBorderSplit(cell, side), cell.GetRect(), side);
    return quality;
}

// Lowers the quality for white separators down the cell, which part its text.
CQuality rateWhiteSeparators(const CTableCell& cell, const CWhiteSeparators& separators) {
    const CSRect& rect = cell.GetRect();
    auto found = separators.FindInRect(rect);
    CQuality quality = CQuality::BestQuality;
    for (const CWhiteSeparator* separator : found) {
        // A separator that sticks out of the cell sideways is not a gap within its text.
        if (separator->GetLeft() < rect.Left || separator->GetRight() > rect.Right)
            continue;
        // The separator counts by its share of the cell's height: one that covers 50 of 200 has a
        // quarter of its quality.
        const int commonHeight =
            GetCommonLength({separator->GetRect().Top, separator->GetRect().Bottom}, {rect.Top, rect.Bottom});
        // The minimum lets the strongest separator decide; several weak ones do not add up.
        quality =
            std::min(quality, GetOppositeQuality(separator->GetQuality() * CQuality(commonHeight, rect.Height())));
    }
    return quality;
}

// Lowers the quality for high text that takes most of the table's width: it is a column of the page.
CQuality rateTextShape(const CTableCell& cell, int tableWidth) {
    const CSRect& text = cell.GetLinesRect();
    if (text.IsEmpty())
        return CQuality::BestQuality;
    const int width = text.Width();
    // Both conditions must hold. In a table 480 wide the width ramp runs from 360 to 384, so text
    // 400 wide passes it in full; its height then lowers the quality from 200 on and makes it
    // worst at 600.
    return GetOppositeQuality(RisingQuality(text.Height(), {width / 2, 3 * width / 2}) *
        RisingQuality(width, {3 * tableWidth / 4, 4 * tableWidth / 5}));
}

CQuality rateCells(const CTableStructure& structure, const CWhiteSeparators& separators) {
    Kst::CArray<CQualityPerPiece> pieces;
    const CTableCellsStructure& cells = structure.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        const CQuality quality = rateCellFrame(*cell) * rateWhiteSeparators(*cell, separators) *
            rateTextShape(*cell, structure.GetRect().Width());
        // The area is the weight, so a large badly framed cell hurts more than a small one.
        pieces.Add({quality, cell->GetRect().Area()});
    }
    return CQuality::CombineQualities(pieces);
}

// Lowers the quality for large gaps between the lines of narrow cells.
CQuality rateLineGaps(const CTableStructure& structure) {
    // An unknown height of -1 becomes 0 here, which keeps the ramp bounds below from turning
    // negative.
    const int textHeight = std::max(structure.GetTextHeight(), 0);
    CQuality quality = CQuality::BestQuality;
    const CTableCellsStructure& cells = structure.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        const int gap = CalculateMaxInterlineGap(*cell, structure.GetTextHeight());
        // Without a gap to measure the cell leaves the quality as it is.
        if (gap == -1)
            continue;
        // With text 20 high and a cell 100 high, minWidth is 80. A gap then starts to count above
        // 21 and counts in full at 81, while a cell 181 wide or more is excused whatever its gap.
        const int minWidth = std::min(cell->GetRect().Height(), 4 * textHeight);
        quality = quality *
            (FallingQuality(gap, {textHeight + 1, 4 * textHeight + 1}) |
                RisingQuality(cell->GetRect().Width(), {minWidth, 2 * minWidth + 1 + textHeight}));
    }
    return quality | MinLineGapsQuality;
}

// How near a line comes to a corner of the cell.
CQuality rateCornerText(const CTableCell& cell, TTableCellSide horzSide, TTableCellSide vertSide, int textHeight) {
    // A cell without lines keeps this value, which lies beyond the far end of the ramp.
    int distance = INT_MAX;
    for (const CLineFragment* line : cell.GetLines()) {
        distance = std::min(distance,
            std::abs(GetRectSide(line->GetRect(), horzSide) - GetRectSide(cell.GetRect(), horzSide)) +
                std::abs(GetRectSide(line->GetRect(), vertSide) - GetRectSide(cell.GetRect(), vertSide)));
    }
    return FallingQuality(distance, {2 * textHeight, 6 * textHeight});
}

// Lowers the quality for text that fills a cell to its end and goes on at the top of the next one, as text in columns
// does.
CQuality rateTextFlow(const CTableStructure& structure, bool isDigitalPage) {
    const int textHeight = structure.GetTextHeight();
    // Flow is looked for along a single row, and the distances need a known text height.
    if (structure.GetRowsCount() > 1 || textHeight == -1)
        return CQuality::BestQuality;
    const CTableCellsStructure& cells = structure.GetCells();
    const CTableCell* cell = cells.GetFirstCell();
    Kst::Check(cell != nullptr);
    CQuality quality = CQuality::BestQuality;
    // Walks the row from left to right; a cell with no right neighbour, or with several, ends the
    // walk.
    while (cells.GetNeighboursCount(*cell, TCS_Right) == 1) {
        const CTableCell& next = cells.GetSingleNeighbour(*cell, TCS_Right);
        const int linesCount = (isDigitalPage ? cell->GetKernelLinesInfo() : cell->GetLinesInfo()).LinesCount;
        // All three must hold: text reaches the bottom right corner, there are enough lines (10 is
        // halfway), and the next cell starts at its top left corner.
        const CQuality flow = rateCornerText(*cell, TCS_Right, TCS_Bottom, textHeight) *
            RisingQuality(linesCount, FlowingLinesCount) * rateCornerText(next, TCS_Left, TCS_Top, textHeight);
        // The pair that looks most like running text decides.
        quality = std::min(quality, GetOppositeQuality(flow));
        cell = &next;
    }
    return quality;
}

CQuality rateNestedBoxes(const CSeparatorsBox& box, const Kst::CArray<CSeparatorsBox>& boxes) {
    const CSRect innerRect = box.GetInnerRect();
    Kst::CArray<CSRect> nestedRects;
    for (const CSeparatorsBox& other : boxes) {
        // The box may itself be in the array, so equal rectangles are skipped.
        if (other.Rect != box.Rect && innerRect.IncludesRect(other.Rect))
            nestedRects.Add(other.Rect);
    }
    // The region is a union, so nested boxes that overlap are not counted twice.
    const int nestedArea = nestedRects.IsEmpty() ? 0 : static_cast<int>(CreateRegionFromRects(nestedRects)->GetArea());
    // Nested boxes over a quarter of the area rate worst: 20000 in a box of 400 by 200.
    return FallingQuality(nestedArea, {0, static_cast<int>(box.Rect.Area() / 4)});
}

}

CQuality CalculateAgglomerateQuality(const CTableStructure& structure, const CSeparatorsBox& box,
    const Kst::CArray<CSeparatorsBox>& boxes, const CTableQualityCalculatorParams& params) {
    // A single column has no cells side by side, so nothing else is computed.
    if (structure.GetColumnsCount() == 1)
        return CQuality::WorstQuality;
    const CQuality quality = rateTableFrame(structure) *
        rateCells(structure, params.GetExtractedObjects()->GetVertWhiteSeparators()) * rateLineGaps(structure) *
        rateTextFlow(structure, params.IsDigitalPage) * rateNestedBoxes(box, boxes);
    return CTableQualityCalculator(structure, params).CalculateTableQuality(ContentCriteria) * quality;
}

}
