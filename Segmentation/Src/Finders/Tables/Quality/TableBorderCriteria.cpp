// Criteria of the first and last rows and columns of a table, which often take in what does not belong to it.

#include "Finders/Tables/Quality/TableCriteria.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <limits>
#include <QualityRamps.h>
#include <RegionTools.h>

namespace Folian {

namespace {

using CSplits = Kst::CPointerArray<CTableSplitPoint>;

// Lines from this quality on count as text, and words below it count as garbage.
const CQuality MinTextQuality = 341;

// Small areas are good; more than the largest is as bad.
CQuality rateArea(long long area, int side, int squaresCount) {
    // The factor 1ll makes the product 64 bits wide. The ramp takes int, so both the area and its
    // limit are cut to the largest int. With a side of 20 and 40 squares the limit is 16000.
    const long long maxArea = 1ll * squaresCount * side * side;
    constexpr long long Limit = std::numeric_limits<int>::max();
    return FallingQuality(static_cast<int>(std::min(area, Limit)), {0, static_cast<int>(std::min(maxArea, Limit))});
}

int getThird(int length) {
    // A length of 10 gives 4. Rounding up makes the answer at least 1 for any positive length, so
    // ramps that end here do not collapse for short lists.
    return (length + 2) / 3; // rounded up
}

// How much of a cut, which may be missing, is drawn.
int getRuledLength(const CTableSplitPoint* split, const CShortInterval& interval) {
    // A missing border counts as not ruled at all, so callers need not check for null.
    return split == nullptr ? 0 : GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(), ExplicitKinds, interval);
}
int getRuledLength(const CTableSplitPoint* split) {
    return split == nullptr ? 0 : GetSplitPointLengthByKinds(split->GetSplitPoint(), ExplicitKinds);
}

// A side is half open if at most half of it is drawn. One without a cut has a ruled length of 0
// and is open as well.
bool isHalfOpen(const CTableCell& cell, TTableCellSide side) {
    const CShortInterval extent = CSplitPoint::GetExtentAlong(!IsTopOrBottomSide(side), cell.GetRect());
    return 2 * getRuledLength(CTableCellsStructure::GetBorderSplit(cell, side), extent) <= extent.Length();
}

// A line only has to touch the rectangle. One that runs across a cut is therefore found on both
// sides of it.
bool hasText(const CTableMeasures& table, const CSRect& rect) {
    const CLineFragments& lines = table.Structure.GetLines();
    return std::ranges::any_of(lines, [&rect](const CLineFragment* line) {
        return line->GetRect().Intersects(rect) && line->GetTextQuality() >= MinTextQuality;
    });
}

// Whether the outer row is hardly ruled at its ends and at the edge of the table.
bool isOpenBand(const CTableMeasures& table, const CShortInterval& band, bool isTop) {
    // Each of the three edges may be ruled over a third of its length. The outer edge is measured
    // over the full width of the table, and the cut towards the next row is not looked at.
    const CTableGridStructure& grid = table.GetGrid();
    const int maxLength = getThird(band.Length());
    return getRuledLength(grid.GetLeftBorder(), band) <= maxLength &&
        getRuledLength(grid.GetRightBorder(), band) <= maxLength &&
        getRuledLength(isTop ? grid.GetTopBorder() : grid.GetBottomBorder()) <= getThird(table.Rect.Width());
}

// Answers the first, or last, row or column. The table must have a cut of that direction.
CShortInterval getOuterBand(const CTableMeasures& table, TTableCellSide side) {
    // First() and Last() need a cut, so callers return early when there is none. The right side is
    // the default case.
    switch (side) {
    case TCS_Top:
        return {table.Rect.Top, table.GetHorzSplits().First()->GetPosition()};
    case TCS_Bottom:
        return {table.GetHorzSplits().Last()->GetPosition(), table.Rect.Bottom};
    case TCS_Left:
        return {table.Rect.Left, table.GetVertSplits().First()->GetPosition()};
    default:
        return {table.GetVertSplits().Last()->GetPosition(), table.Rect.Right};
    }
}

// Lowers the quality for text below or above the table that the cuts between its columns do not divide.
CQuality rateOpenRow(const CTableMeasures& table, TTableCellSide side) {
    // Without a cut the outer row would be the whole table.
    if (table.GetHorzSplits().IsEmpty())
        return CQuality::BestQuality;
    const CShortInterval band = getOuterBand(table, side);
    if (!isOpenBand(table, band, side == TCS_Top))
        return CQuality::BestQuality;
    const CSplits& splits = table.GetVertSplits();
    // A cut divides the row if it is uncovered somewhere in it and has text on both sides within
    // the row.
    const auto dividingCount = std::ranges::count_if(splits, [&](const CTableSplitPoint* split) {
        const int position = split->GetPosition();
        return split->GetUncoveredLength(band) > 0 &&
            hasText(table, CSRect(table.Rect.Left, band.Begin, position, band.End)) &&
            hasText(table, CSRect(position, band.Begin, table.Rect.Right, band.End));
    });
    // The factors multiply, so any one at its worst clears the row: two cuts or fewer between
    // columns, a third of the cuts dividing it, or no height. With 6 cuts, two that divide it are
    // enough.
    const CQuality quality = RisingQuality(splits.Size(), {2, 4}) *
        FallingQuality(static_cast<int>(dividingCount), {0, getThird(splits.Size())}) *
        RisingQuality(band.Length(), {0, table.Rect.Height() / 5});
    // The row may only lower the quality to 512, not condemn the table.
    return std::max(GetOppositeQuality(quality), CQuality(512));
}

// Lowers the quality for a wide column that the cuts between the rows do not reach.
CQuality rateOpenColumn(const CTableMeasures& table, TTableCellSide side) {
    if (table.GetVertSplits().IsEmpty() || table.LineHeight == -1)
        return CQuality::BestQuality;
    const CTableGridStructure& grid = table.GetGrid();
    const CShortInterval band = getOuterBand(table, side);
    const int maxLength = getThird(band.Length());
    // Stricter than isOpenBand on the outer side: a border there clears the column, however little
    // of it is drawn.
    if (getRuledLength(grid.GetTopBorder(), band) > maxLength ||
        getRuledLength(grid.GetBottomBorder(), band) > maxLength || grid.GetBorder(side) != nullptr)
        return CQuality::BestQuality;
    const CSplits& splits = table.GetHorzSplits();
    const auto dividingCount = std::ranges::count_if(
        splits, [&band](const CTableSplitPoint* split) { return split->GetUncoveredLength(band) > 0; });
    // Needs more than 4 cuts between rows and a column wider than 5 line heights, and weighs fully
    // from 8 cuts and 10 line heights. With 8 cuts, three that reach into the column clear it.
    // There is no lower limit here, unlike for rows.
    return GetOppositeQuality(RisingQuality(splits.Size(), {4, 8}) *
        RisingQuality(band.Length(), {5 * table.LineHeight, 10 * table.LineHeight}) *
        FallingQuality(static_cast<int>(dividingCount), {0, getThird(splits.Size())}));
}

}

// Suspects a last row made of one cell that is at most half ruled on its three outer sides, and
// measures the badly recognized words in it. A footer of readable text is left alone, as its words
// add no area.
CQuality RateBottomFullWidthCellWithGarbage(const CTableMeasures& table) {
    if (table.GetHorzSplits().IsEmpty() || table.LineHeight == -1)
        return CQuality::BestQuality;
    const Kst::CArray<const CTableCell*>& lastRow = table.GetHorzSplits().Last()->GetSegments().CellsAfter;
    if (lastRow.Size() != 1 || !isHalfOpen(*lastRow.First(), TCS_Bottom) || !isHalfOpen(*lastRow.First(), TCS_Left) ||
        !isHalfOpen(*lastRow.First(), TCS_Right))
        return CQuality::BestQuality;
    const CSRect& rect = lastRow.First()->GetRect();
    auto words = table.Objects.GetWordFragments().FindInRect<CWordFragment>(rect);
    long long garbageArea = 0;
    for (const CWordFragment* word : words) {
        // Only the part of a word inside the cell counts, since a word may reach across its edge.
        if (word->GetQuality() < MinTextQuality)
            garbageArea += GetObjectAreaInRect(*word, rect);
    }
    // The area is measured against 40 squares of a line height.
    return rateArea(garbageArea, table.LineHeight, 40) | CQuality(512);
}

namespace {

// Whether the table is a frame with lines inside it that do not reach its edges.
bool isDrawing(const CTableMeasures& table) {
    const CSRect& rect = table.Rect;
    const CSplits& rows = table.GetHorzSplits();
    const CSplits& columns = table.GetVertSplits();
    // Looks from below for the last cut ruled over more than nine tenths of the width. It is taken
    // as the lower edge of the frame, and what lies under it is kept out of the test.
    int base = rows.Size() - 1;
    while (base >= 0 && 10 * getRuledLength(rows[base]) <= 9 * rect.Width())
        base--;
    if (!table.Structure.IsBoundExplicit() || base < 0)
        return false;
    const int bottom = rows[base]->GetPosition();
    // The part under that edge may take up to a third of the height, such as 100 of 300.
    if (bottom == -1 || 3 * (rect.Bottom - bottom) > rect.Height())
        return false;

    const auto isExplicit = [](const CTableSplitPoint* split) { return IsDrawn(split); };
    struct CRun {
        const CTableSplitPoint* const* First;
        const CTableSplitPoint* const* Last;
    };
    // Answers the first and the last drawn cut among the first count ones, both included. They are
    // equal if there is only one, and also if there is none, when both point behind the range.
    const auto findRun = [&isExplicit](const CSplits& splits, int count) {
        const CTableSplitPoint* const* const begin = splits.GetPtr();
        const CTableSplitPoint* const* const end = begin + count;
        const CTableSplitPoint* const* const first = std::find_if(begin, end, isExplicit);
        const CTableSplitPoint* const* last = first;
        for (const CTableSplitPoint* const* split = first; split != end; ++split) {
            if (isExplicit(*split))
                last = split;
        }
        return CRun{first, last};
    };
    const CRun inner = findRun(columns, columns.Size());
    // Passing base as the count leaves out the lower edge itself and the cuts under it.
    const CRun upper = findRun(rows, base);
    // Equal ends mean fewer than two drawn cuts. This check also makes sure that the pointers can
    // be read and that Last + 1 is valid below.
    if (inner.First == inner.Last || upper.First == upper.Last)
        return false;

    const auto staysInside = [](const CRun& run, const CShortInterval& before, const CShortInterval& after) {
        // Every cut of the run may be ruled over at most half of the margin on either side. Cuts
        // between them that are not drawn are tested too.
        return std::all_of(run.First, run.Last + 1, [&](const CTableSplitPoint* split) {
            return 2 * getRuledLength(split, before) <= before.Length() &&
                2 * getRuledLength(split, after) <= after.Length();
        });
    };
    // The margins of the horizontal lines lie outside the outermost vertical ones, and those of
    // the vertical lines outside the outermost horizontal ones, down to the lower edge found
    // above. Lines that cross the margins belong to a real grid.
    return staysInside(upper, {rect.Left, (*inner.First)->GetPosition()}, {(*inner.Last)->GetPosition(), rect.Right}) &&
        staysInside(inner, {rect.Top, (*upper.First)->GetPosition()}, {(*upper.Last)->GetPosition(), bottom});
}

}

// The test knows no degrees, so a drawing gets a fixed 512.
CQuality RateDrawing(const CTableMeasures& table) {
    return isDrawing(table) ? CQuality(512) : CQuality::BestQuality;
}

CQuality RateBottomRowWithWhiteBorders(const CTableMeasures& table) {
    return rateOpenRow(table, TCS_Bottom);
}
CQuality RateTopRowWithWhiteBorders(const CTableMeasures& table) {
    return rateOpenRow(table, TCS_Top);
}
CQuality RateLeftColumnWithWhiteBorders(const CTableMeasures& table) {
    return rateOpenColumn(table, TCS_Left);
}
CQuality RateRightColumnWithWhiteBorders(const CTableMeasures& table) {
    return rateOpenColumn(table, TCS_Right);
}

// Suspects a first row of one cell with no border above it and at least one open side, as a
// paragraph before the table would look. One open side is enough here, while the last row needs
// all three.
CQuality RateTopFullWidthCellWithText(const CTableMeasures& table) {
    if (table.GetHorzSplits().IsEmpty() || table.GetGrid().GetTopBorder() != nullptr)
        return CQuality::BestQuality;
    const Kst::CArray<const CTableCell*>& firstRow = table.GetHorzSplits().First()->GetSegments().CellsBefore;
    if (firstRow.Size() != 1 || (!isHalfOpen(*firstRow.First(), TCS_Left) && !isHalfOpen(*firstRow.First(), TCS_Right)))
        return CQuality::BestQuality;
    // A single line costs nothing, since it may be a title. From five lines on the quality is at
    // its lowest.
    return GetOppositeQuality(RisingQuality(firstRow.First()->GetLinesInfo().LinesCount, {1, 5}));
}

// Lowers the quality for a column without text that no rule crosses.
CQuality RateEmptyInternalColumn(const CTableMeasures& table) {
    // The line height is the side of the square that text is measured by, so 0 is excluded along
    // with an unknown height.
    if (table.LineHeight <= 0 || !table.IsExplicitTable())
        return CQuality::BestQuality;
    const CSplits& splits = table.GetVertSplits();
    // Holds how empty the emptiest column so far is, so it starts at the lowest value and grows.
    // With fewer than two cuts it stays there and the answer is the best quality.
    CQuality worst = CQuality::WorstQuality;
    // Starts at the second cut, as only columns between two cuts are internal.
    for (int index = 1; index < splits.Size(); index++) {
        const CShortInterval band = {splits[index - 1]->GetPosition(), splits[index]->GetPosition()};
        long long textArea = 0;
        for (const CTableCell* cell : splits[index - 1]->GetSegments().CellsAfter) {
            // Takes cells that end at the next cut. Text in cells merged over further columns does
            // not belong to this column alone.
            if (cell->GetRight() == band.End)
                textArea += cell->GetLinesRect().Area();
        }
        // The longest rule over the column, whether at the edge of the table or between rows,
        // decides whether the column is part of a grid.
        int length = std::max(getRuledLength(table.GetGrid().GetTopBorder(), band),
            getRuledLength(table.GetGrid().GetBottomBorder(), band));
        for (const CTableSplitPoint* split : table.GetHorzSplits())
            length = std::max(length, getRuledLength(split, band));
        // A rule over half of the width clears the column, and so does text of one square line
        // height. In a column 100 wide with a line height of 20 that is a rule of 50 or an area of
        // 400.
        worst =
            std::max(worst, FallingQuality(length, {0, band.Length() / 2}) * rateArea(textArea, table.LineHeight, 1));
    }
    return std::max(GetOppositeQuality(worst), CQuality(716));
}

// Lowers the quality for a block of several rows and columns without text where the header would be.
CQuality RateTopEmptyRect(const CTableMeasures& table) {
    if (table.GetGrid().GetTopBorder() != nullptr)
        return CQuality::BestQuality;
    // Adds the edges of the table to the cuts, so n cuts give n + 1 strips. The strips ignore
    // merged cells.
    const auto getEdges = [](const CSplits& splits, int begin, int end) {
        Kst::CArray<int> edges;
        edges.Add(begin);
        for (const CTableSplitPoint* split : splits)
            edges.Add(split->GetPosition());
        edges.Add(end);
        return edges;
    };
    const Kst::CArray<int> rows = getEdges(table.GetHorzSplits(), table.Rect.Top, table.Rect.Bottom);
    const Kst::CArray<int> columns = getEdges(table.GetVertSplits(), table.Rect.Left, table.Rect.Right);
    Kst::CFastArray<int, 64> heights; // how many cells are empty from the top of each column
    for (int column = 0; column + 1 < columns.Size(); column++) {
        int height = 0;
        while (height + 1 < rows.Size() &&
            !hasText(table, CSRect(columns[column], rows[height], columns[column + 1], rows[height + 1])))
            height++;
        heights.Add(height);
    }
    int best = 0;
    for (int column = 0; column < heights.Size(); column++) {
        int begin = column;
        while (begin > 0 && heights[begin - 1] >= heights[column])
            begin--;
        int end = column + 1;
        while (end < heights.Size() && heights[end] >= heights[column])
            end++;
        // Needs at least two rows and two columns. For depths 3, 2, 0 the first column stays alone
        // and is skipped, while the second extends over both and gives 2 * 2 = 4.
        if (heights[column] >= 2 && end - begin >= 2)
            best = std::max(best, heights[column] * (end - begin));
    }
    // A block of 4 strip cells is still free, so the corner over a stub does no harm. From 16 on
    // the quality stays at 512.
    return std::max(FallingQuality(best, {4, 16}), CQuality(512));
}

// Suspects an open first row whose only filled cell holds several lines, like a paragraph set
// above the table.
CQuality RateTopRowWithLotsOfText(const CTableMeasures& table) {
    if (table.GetHorzSplits().IsEmpty())
        return CQuality::BestQuality;
    const CTableSplitSegments& segments = table.GetHorzSplits().First()->GetSegments();
    // A cell across the first cut ties the row to the rows below, which speaks for the table.
    if (!segments.CellsAcross.IsEmpty() || !isOpenBand(table, getOuterBand(table, TCS_Top), true))
        return CQuality::BestQuality;
    const CTableCell* filledCell = nullptr;
    for (const CTableCell* cell : segments.CellsBefore) {
        if (cell->GetContentRect().IsEmpty())
            continue;
        // Text in a second cell makes it a row of columns.
        if (filledCell != nullptr)
            return CQuality::BestQuality;
        filledCell = cell;
    }
    if (filledCell == nullptr || filledCell->GetLinesInfo().LinesCount < 3)
        return CQuality::BestQuality;
    // Three lines are the first to lower the quality, and from six on it stays at 512.
    return std::max(FallingQuality(filledCell->GetLinesInfo().LinesCount, {2, 6}), CQuality(512));
}

}
