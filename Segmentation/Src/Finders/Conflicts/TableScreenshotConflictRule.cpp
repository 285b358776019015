/*
 * Decides whether a table or the screenshot of a window is kept; true means the table. The rule
 * first gathers facts: whether the cuts are drawn, whether the window has a header and is toned,
 * and whether the first rows of the table are weak. It then runs through early returns, each of
 * which relies on the earlier ones not having applied, so they cannot be reordered freely. Helpers
 * measure how far merged cells interrupt the cuts, how much of the top rows is empty, and whether
 * separators frame the two objects or run on beyond them.
 */
#include "Finders/Conflicts/ConflictMeasures.h"
#include "Finders/Conflicts/ConflictRules.h"
#include "Objects/Pictures/ScreenshotDocumentModelObject.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <climits>
#include <cstdlib>
#include <IntervalTools.h>
#include <PageObjectsSource.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>

namespace Folian {

namespace {

constexpr int MinRichTableCells = 8;
constexpr int MinContinuation = 12; // points
// If columns and rows both reach this, areTopRowsWeak takes the first rows for real ones without
// measuring their cells.
const CQuality MinDrawnRowsQuality = 922;
const CQuality MaxWeakRowsQuality = 512;

// Whether a button of the window is a cell of the table.
bool isRectMatchingCell(const CConflictContext& context, const CTableStructure& table, const CSRect& rect) {
    // The tolerance is the height of the text, or one point if the table has no usable text
    // height.
    const int tolerance =
        table.GetTextHeight() >= 1 ? table.GetTextHeight() : ConvertPointsToPixels(1, context.Resolution);
    const CTableCellsStructure& cells = table.GetCells();
    for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
        // More than three quarters of the button must lie in the cell. The first such cell decides
        // alone, and since all four sides must fit, a small button within a big cell does not
        // match.
        if (IntersectRects(cell->GetRect(), rect).Area() <= 3 * rect.Area() / 4)
            continue;
        return std::all_of(std::begin(TableCellSides), std::end(TableCellSides), [&](TTableCellSide side) {
            return std::abs(GetRectSide(cell->GetRect(), side) - GetRectSide(rect, side)) <= tolerance;
        });
    }
    return false;
}

// Whether separators run along a side of the rectangle. With `mustContinue` one of them has to run along it for a while
// and go on beyond it as well.
bool hasSeparatorAlongSide(
    const CConflictContext& context, const CSRect& rect, TTableCellSide side, bool mustContinue) {
    const bool isVertical = side == TCS_Left || side == TCS_Right;
    const int tolerance = context.Distance / 4 + 1 + ConvertPointsToPixels(1, context.Resolution);
    const short position = static_cast<short>(GetRectSide(rect, side));
    const CSRect line = isVertical ? CSRect{position, rect.Top, position, rect.Bottom}
                                   : CSRect{rect.Left, position, rect.Right, position};
    // The line has no thickness and is widened only across its direction, so that its extent still
    // stands for the length of the side.
    const CSRect probe = InflateWithinPage(line, isVertical ? tolerance : 0, isVertical ? 0 : tolerance);
    const CShortInterval probeExtent = CSplitPoint::GetExtentAlong(isVertical, probe);
    const int minLength = 2 * context.Distance + 1 + ConvertPointsToPixels(MinContinuation, context.Resolution);

    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariants(
        *context.PageObjects->GetExtractedObjects(), probe, isVertical, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    return std::ranges::any_of(separators, [&](const CSeparatorVariant& separator) {
        const CShortInterval extent = CSplitPoint::GetExtentAlong(isVertical, separator.GetRect());
        const int common = GetCommonLength(extent, probeExtent);
        // With a minimum of 60, a separator of 300 pixels that shares 200 with the side leaves 100
        // and passes. One that ends with the side does not, however long it is.
        if (mustContinue)
            return common > minLength && extent.Length() - common > minLength;
        // Measured against the shorter of the two, so a short separator can count for a long side:
        // one of 100 pixels along a side of 400 has to share more than 50.
        return common > std::min(probeExtent.Length(), extent.Length()) / 2;
    });
}

bool isFramedOnAllSides(const CConflictContext& context, const CSRect& rect) {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides),
        [&](TTableCellSide side) { return hasSeparatorAlongSide(context, rect, side, false); });
}

// One side is enough here, whereas a frame needs all four.
bool hasSeparatorBeyondSides(const CConflictContext& context, const CSRect& rect) {
    return std::any_of(std::begin(TableCellSides), std::end(TableCellSides),
        [&](TTableCellSide side) { return hasSeparatorAlongSide(context, rect, side, true); });
}

// How much of a cut is missing, because cells lie across it. Only cells that end above the limit count.
int measureInterruptions(const CTableSplitPoint& split, int limit) {
    int length = 0;
    for (const CTableCell* cell : split.GetSegments().CellsAcross) {
        // A cell that reaches below the limit is left out as a whole, not cut off at it.
        if (cell->GetBottom() <= limit)
            length += CSplitPoint::GetExtentAlong(split.IsVertical(), cell->GetRect()).Length();
    }
    return length;
}

// How complete the cuts are.
struct CSeparationQualities {
    CQuality Columns;
    CQuality Rows;
};

// Columns are rated down to the last of the first cuts, rows over the whole width of the table.
// There must be at least one row cut, as the last one is taken by index; areTopRowsWeak sees to
// that.
CSeparationQualities rateTopRowsSeparation(
    const CConflictContext& context, const CTableStructure& table, int rowsCount) {
    const CTableSplits& rows = table.GetGrid().GetHorzSplits();
    const int count = std::min(rowsCount, rows.Size());
    const int bottom = rows[count - 1]->GetSplitPoint().GetBottom();
    const int height = bottom - table.GetTop();
    long long columnsInterruption = 0;
    long long columnsLength = 0;
    for (const CTableSplitPoint* column : table.GetGrid().GetVertSplits()) {
        const int interruption = measureInterruptions(*column, bottom);
        // A column interrupted over the full height, to within a point, does not exist in these
        // rows and is left out instead of spoiling the rating. At a height of 200, an interruption
        // of 120 adds 120 to the sum and 200 to the length.
        if (std::abs(height - interruption) >= ConvertPointsToPixels(1, context.Resolution)) {
            columnsInterruption += interruption;
            columnsLength += height;
        }
    }
    long long rowsInterruption = 0;
    for (int i = 0; i < count; i++)
        rowsInterruption += measureInterruptions(*rows[i], INT_MAX);
    const long long rowsLength = static_cast<long long>(table.GetRect().Width()) * count;

    // The bounds grow with the length, so the rating goes by the share that is missing. For 2400
    // pixels of columns they are 300 and 1600.
    return {RateSmall(columnsInterruption, columnsLength / 8, 2 * columnsLength / 3),
        RateSmall(rowsInterruption, rowsLength / 10, 2 * rowsLength / 3)};
}

struct CTopCellsAreas {
    long long Low = 0; // empty cells that reach below the header of the window
    long long High = 0; // other empty cells
    long long TextFree = 0; // what the lines leave free in the others
};

CTopCellsAreas measureTopRowsCells(
    const CConflictContext& context, const CTableStructure& table, int rowsCount, int headerBottom) {
    CTopCellsAreas areas;
    const CTableSplits& rows = table.GetGrid().GetHorzSplits();
    for (int i = 0; i < std::min(rowsCount, rows.Size()); i++) {
        for (const CTableCell* cell : rows[i]->GetSegments().CellsAfter) {
            const long long area = cell->GetRect().Area();
            // An empty cell that ends well below the header cannot be explained by the header
            // alone, so it is summed apart from the others.
            if (cell->GetContentRect().IsEmpty()) {
                (cell->GetBottom() >= headerBottom + context.Distance / 4 ? areas.Low : areas.High) += area;
                continue;
            }
            long long freeArea = area;
            for (const CLineFragment* line : cell->GetLines())
                freeArea -= line->GetRect().Area();
            // Lines may overlap or stick out of the cell, so their areas can add up to more than
            // the cell has; that must not reduce the sum.
            areas.TextFree += std::max(freeArea, 0LL);
        }
    }
    return areas;
}

// Whether the first rows of the table lie over the header of the window and are no real rows.
bool areTopRowsWeak(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CScreenshotDocumentModelObject& screenshot) {
    // A table that starts further above the window has first rows that do not lie over its header.
    if (screenshot.GetTop() - table.GetTop() > context.Distance)
        return false;
    const CTableStructure& structure = GetTableStructure(table);
    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    const int upperThird = screenshot.GetTop() + screenshot.GetRect().Height() / 3;
    // Takes at least two cuts and goes on through the upper third of the window. For a window from
    // 100 with height 600 the third ends at 300, so cuts ending at 120, 180, 250 and 400 give 3.
    int count = 2;
    while (count < rows.Size() && rows[count]->GetSplitPoint().GetBottom() <= upperThird)
        count++;
    // At least one cut must remain below the top rows. This also makes the index count - 1 valid
    // here and in the helpers.
    if (count >= rows.Size())
        return false;
    const CSeparationQualities separation = rateTopRowsSeparation(context, structure, count);
    if (separation.Columns >= MinDrawnRowsQuality && separation.Rows >= MinDrawnRowsQuality)
        return false;

    const CTopCellsAreas areas =
        measureTopRowsCells(context, structure, count, screenshot.GetTop() + screenshot.GetHeaderHeight());
    const long long area =
        static_cast<long long>(rows[count - 1]->GetSplitPoint().GetBottom() - table.GetTop()) * table.GetRect().Width();
    // What is left for cells with text once the empty ones are taken off, but not below zero.
    const long long rest = std::max(0LL, area - areas.High - areas.Low);
    // The bounds follow the area and the number of cuts. With an area of 12000 and 3 cuts they are
    // 3000 and 6000 for the low empty cells, 800 and 4000 for the high ones. As the ratings are
    // multiplied, one poor factor pulls the whole down.
    const CQuality cellsQuality = RateSmall(areas.TextFree, 4 * rest / 10, rest) *
        RateSmall(areas.Low, area / 4, area / 2) * RateSmall(areas.High, area / (5 * count), area / count);
    return cellsQuality * separation.Columns * separation.Rows < MaxWeakRowsQuality;
}

// Whether many cells of the body lie across the cuts.
bool hasManyCellsAcrossSplits(const CTableStructure& table, bool areRows) {
    const CTableSplits& splits = GetSplits(table, areRows);
    // A direction without cuts counts as badly divided, which speaks for the window in
    // PreferTableToScreenshot.
    if (splits.IsEmpty())
        return true;
    const auto countInBody = [&table](const Kst::CArray<const CTableCell*>& cells) {
        return std::ranges::count_if(
            cells, [&table](const CTableCell* cell) { return table.GetBodyRect().IncludesRect(cell->GetRect()); });
    };
    // Cells before the first cut, together with those after each cut, make up the total.
    long long cellsCount = countInBody(splits.First()->GetSegments().CellsBefore);
    long long acrossCount = 0;
    for (const CTableSplitPoint* split : splits) {
        cellsCount += countInBody(split->GetSegments().CellsAfter);
        acrossCount += countInBody(split->GetSegments().CellsAcross);
    }
    // More than a third is many: with 30 cells in the body it takes 11 across the cuts.
    return 3 * acrossCount > cellsCount;
}

// Whether the table belongs to the window: as its content, or with the window as one of its cells.
bool isTableWindowContent(const CConflictContext& context, const CTableStructure& table,
    const CScreenshotDocumentModelObject& screenshot, bool hasHeader, bool isTonedHeader) {
    if (!screenshot.GetRect().IncludesRect(table.GetRect()))
        return false;
    if (IsScreenshotToned(context, screenshot) && IsAreaMuchLarger(screenshot.GetRect().Area(), table.GetRect().Area()))
        return true;
    // The table starts below the toned header, where the content of a window lies.
    if (isTonedHeader && screenshot.GetScreenshotRect().Top + screenshot.GetHeaderHeight() < table.GetTop())
        return true;
    if (!hasHeader || !isFramedOnAllSides(context, screenshot.GetExtendedRect()))
        return false;
    // In a framed window, a table without a full frame is content. If both are framed, separators
    // must run on beyond the table and none beyond the window.
    return !isFramedOnAllSides(context, table.GetRect()) ||
        (hasSeparatorBeyondSides(context, table.GetRect()) &&
            !hasSeparatorBeyondSides(context, screenshot.GetExtendedRect()));
}

}

bool PreferTableToScreenshot(const CConflictContext& context, const CTableDocumentModelObject& table,
    const CScreenshotDocumentModelObject& screenshot) {
    const CTableStructure& structure = GetTableStructure(table);
    const Kst::CArray<CSRect>& buttons = screenshot.GetButtons();
    // A single button that is no cell of the table decides for the window. Without buttons the
    // loop settles nothing.
    for (const CSRect& button : buttons) {
        if (!isRectMatchingCell(context, structure, button))
            return false;
    }

    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    const CTableSplits& columns = structure.GetGrid().GetVertSplits();
    const bool areRowsDrawn = AreSplitsDrawn(rows, ExplicitKinds);
    const bool areColumnsDrawn = AreSplitsDrawn(columns, ExplicitKinds);
    // Without drawn cuts the model has to be more specific than the general or the single-line
    // one.
    const bool isTableLike = areRowsDrawn || areColumnsDrawn ||
        (structure.GetModel() != TSM_GeneralModel && structure.GetModel() != TSM_SingleLineModel);
    const int headerHeight = screenshot.GetHeaderHeight();
    const bool isImage = screenshot.GetDocumentImage() != nullptr;
    // A header that was found but is not confident counts only in a narrow window: at a height of
    // 30 the width must be under 120.
    const bool hasHeader = headerHeight > 0 &&
        (screenshot.HasConfidentHeader() || isImage ||
            (screenshot.IsHeaderFound() && screenshot.GetRect().Width() < 4 * headerHeight));
    const bool isToned = IsScreenshotToned(context, screenshot);
    const bool areRowsWeak = areTopRowsWeak(context, table, screenshot);
    const bool isTonedHeader = hasHeader && isToned;
    if (isTonedHeader && (areRowsWeak || !isTableLike))
        return false;
    // Past this point the window is toned or the table has neither drawn cuts nor a specific
    // model.
    if (isTableLike && !isToned)
        return true;
    if (isTableWindowContent(context, structure, screenshot, hasHeader, isTonedHeader))
        return false;

    if (isTonedHeader && isImage && !IsQualityClearlyLower(table.GetQuality(), screenshot.GetQuality()))
        return false;
    // Drawn in both directions, well filled and with at least three rows and three columns, the
    // table wins even over a window with a toned header.
    if (areRowsDrawn && areColumnsDrawn && !HasManyEmptyCells(structure, context.Distance) &&
        structure.GetCells().GetCellsCount() >= MinRichTableCells && rows.Size() > 1 && columns.Size() > 1)
        return true;
    const bool looksLikeWindow = isTonedHeader || !buttons.IsEmpty();
    if (looksLikeWindow &&
        (hasManyCellsAcrossSplits(structure, false) || hasManyCellsAcrossSplits(structure, true) ||
            IsQualityClearlyLower(screenshot.GetQuality(), table.GetQuality())))
        return false;
    // Weak rows under a toned header were dealt with above, so here it is the buttons that make it
    // look like a window.
    if (areRowsWeak && looksLikeWindow)
        return false;
    // A table-like table wins if nothing else suggests a window. Otherwise it needs the higher
    // quality, and a tie goes to the screenshot.
    return (isTableLike && !looksLikeWindow) || screenshot.GetQuality() < table.GetQuality();
}

}
