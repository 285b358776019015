/*
 * Cuts a table in two, one above the other, where its rows look like those of different tables.
 * AddTableParts runs Split, builds tables from both parts and accepts exactly two. Split gets an
 * interval of y from findGap, where several searches take turns until one answers, and getPartRect
 * makes a part from each end of it. Row i lies between the cuts i - 1 and i of splits; CellsBefore
 * of a cut are the row above it, CellsAfter the row below, and CellsAcross run through it.
 */
#include "Finders/Tables/Extraction/TableVerticalSplitter.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>

namespace Folian::TablesExtractor {

namespace {

constexpr Kst::rational MinExplicitShare = {1, 4};
constexpr Kst::rational MinTextRowExplicitShare = {1, 10};
constexpr Kst::rational LowRowsQuantile = {1, 3};
constexpr int MaxHighSplitsCount = 4;
constexpr int MinSectionTitles = 3;

CShortInterval getHorzExtent(const CSRect& rect) {
    return rect.IsEmpty() ? CShortInterval() : CShortInterval(rect.Left, rect.Right);
}

bool covers(const CShortInterval& outer, const CShortInterval& inner) {
    return outer.Begin <= inner.Begin && inner.End <= outer.End;
}

CShortInterval widen(const CShortInterval& interval, int margin) {
    return {interval.Begin - margin, interval.End + margin};
}

int getDifference(const CShortInterval& a, const CShortInterval& b) {
    return std::abs(a.Begin - b.Begin) + std::abs(a.End - b.End);
}

bool hasText(const CTableCell* cell) {
    return !cell->GetContentRect().IsEmpty();
}

bool hasLines(const CTableCell* cell) {
    return !cell->GetLinesRect().IsEmpty();
}

// Whether a drawn part of a vertical cut runs through more of the rows than the margin.
bool dividesExplicitly(const CTableSplitPoint* split, const CShortInterval& rows, int margin) {
    if (split == nullptr)
        return false;
    const Kst::CArray<CSplitPointPart>& parts = split->GetSplitPoint().GetParts();
    return std::ranges::any_of(parts, [&](const CSplitPointPart& part) {
        return (part.Kind & ExplicitKinds) != 0 && GetCommonLength({part.Rect.Top, part.Rect.Bottom}, rows) > margin;
    });
}

}

// calculateRowHeight reads table and splits, so both must be declared before rowHeight in the
// class.
CTableVerticalSplitter::CTableVerticalSplitter(const Image::IRegion& area, const CTableStructure& table,
    const IExtractedObjects& extractedObjects, bool isDigitalPage)
    : area(area),
      table(table),
      splits(table.GetGrid().GetHorzSplits()),
      extractedObjects(extractedObjects),
      isDigitalPage(isDigitalPage),
      textHeight(table.GetTextHeight()),
      rowHeight(calculateRowHeight()) {
    Kst::Check(area.ContainsRect(table.GetRect()));
}

bool CTableVerticalSplitter::Split(CSRect& upper, CSRect& lower) const {
    // The two rectangles are valid only when the answer is true; otherwise they may hold the whole
    // table or a single finished part.
    upper = table.GetRect();
    lower = table.GetRect();
    const CShortInterval gap = findGap();
    if (gap.IsEmpty() || gap.Begin < table.GetTop() || gap.End >= table.GetBottom())
        return false;
    const CSRect areaRect(area.GetBoundingRect());
    // Upper ends where the gap begins and lower starts where it ends, so a title or caption inside
    // the gap belongs to neither.
    upper = IntersectRects(getPartRect(gap.Begin, true), areaRect);
    if (upper.IsEmpty() || !area.ContainsRect(upper))
        return false;
    lower = IntersectRects(getPartRect(gap.End, false), areaRect);
    return !lower.IsEmpty() && area.ContainsRect(lower);
}

// Answers the place of the part above or below the cut. It is as wide as its rows and reaches to the edge of the table,
// unless the border there belongs to the other part.
CSRect CTableVerticalSplitter::getPartRect(int cut, bool isUpper) const {
    // Walks from the outer edge towards the cut. With splits at 100, 200 and 300 and an upper cut
    // at 190 it takes the row above 100, the rule at 100 and the row above 200, but not the rule
    // at 200. A rule exactly at the cut goes to the lower part, hence < for one and >= for the
    // other.
    CShortInterval extent;
    for (int i = 0; i < splits.Size(); i++) {
        const CTableSplitPoint& split = *splits[isUpper ? i : splits.Size() - 1 - i];
        const int position = split.GetPosition();
        const CTableSplitSegments& segments = split.GetSegments();
        if (isUpper ? position < cut : position >= cut)
            extent = UniteIntervals(extent, getSplitExtent(&split));
        extent = UniteIntervals(extent, getRowExtent(isUpper ? segments.CellsBefore : segments.CellsAfter));
        extent = UniteIntervals(extent, getRowExtent(segments.CellsAcross));
        if (isUpper ? position >= cut : position <= cut)
            break;
    }
    if (extent.IsEmpty())
        return {};

    // How far rows may fall short of the table and still count as whole. With text 10 high, 32
    // points being 133 pixels at 300 dpi, and a table from 0 to 800, it is 100.
    const int margin = std::min(std::max(3 * textHeight, ConvertPointsToPixels(32, extractedObjects.GetResolution())),
        table.GetRect().Width() / 8);
    const bool isWhole = extent.Begin < table.GetLeft() + margin && extent.End > table.GetRight() - margin;
    const CShortInterval border = getSplitExtent(table.GetGrid().GetBorder(isUpper ? TCS_Top : TCS_Bottom));
    const bool isBordered = !border.IsEmpty() && covers(widen(extent, margin), border);
    // Only the top or bottom of this rectangle is used, as left and right come from the rows. A
    // border that sticks out beyond them by more than the margin is taken to be the other part's.
    const CSRect& rect = isWhole || isBordered ? table.GetRect() : table.GetFrameRect();
    const CSRect part =
        isUpper ? CSRect(extent.Begin, rect.Top, extent.End, cut) : CSRect(extent.Begin, cut, extent.End, rect.Bottom);
    return part.IsEmpty() ? CSRect() : part;
}

CShortInterval CTableVerticalSplitter::findGap() const {
    const int minJump = std::min(std::max(8 * textHeight, ConvertPointsToPixels(64, extractedObjects.GetResolution())),
        table.GetRect().Width() / 4);
    // The order matters, as the first gap found is final. The search by width runs from both ends,
    // since it notices only rows that grow wider, and the narrow table may be the lower one.
    CShortInterval gap = findGapByWidth(minJump, true);
    if (gap.IsEmpty())
        gap = findGapByWidth(minJump, false);
    if (gap.IsEmpty())
        gap = findGapByMissingColumns();
    if (gap.IsEmpty())
        gap = findGapByDistance();
    return gap.IsEmpty() ? findGapByCaption() : gap;
}

// Finds where the rows change their width. Goes from row to row as long as they are as wide as those before. The widest
// jump counts, if the rows before it are closed by a rule of their width or match the border at the far end.
CShortInterval CTableVerticalSplitter::findGapByWidth(int minJump, bool fromTop) const {
    if (splits.Size() < 2)
        return {};
    const CTableGridStructure& grid = table.GetGrid();
    const auto getRow = [](const CTableSplitPoint& split, bool isBefore) -> const CRow& {
        return isBefore ? split.GetSegments().CellsBefore : split.GetSegments().CellsAfter;
    };
    CShortInterval extent = getRowExtent(getRow(fromTop ? *splits.First() : *splits.Last(), fromTop));
    const CTableSplitPoint* const border = grid.GetBorder(fromTop ? TCS_Top : TCS_Bottom);
    // A drawn border with text near it counts as part of the first row; one that stands clear is
    // left out, as its width could hide a jump.
    if (!isBorderClearOfText(border))
        extent = UniteIntervals(extent, getHorzExtent(border->GetSplitPoint().GetPartsRect(SPK_BlackSeparator)));
    const CShortInterval farBorder = getSplitExtent(grid.GetBorder(fromTop ? TCS_Bottom : TCS_Top));
    const int margin = std::min(ConvertPointsToPixels(4, extractedObjects.GetResolution()), textHeight / 3);

    struct CJump {
        int Size;
        int Index;
        CShortInterval Extent;

        // Size starts at minJump, which a jump must exceed, and Index -1 means that none was
        // taken. Of equal jumps the one met first stays.
        void Take(int newSize, int newIndex, const CShortInterval& newExtent) {
            if (newSize > Size)
                *this = {newSize, newIndex, newExtent};
        }
    };
    CJump left = {minJump, -1, {}};
    CJump right = left;
    bool isClosed = false;
    for (int i = 0; i < splits.Size(); i++) {
        const int index = fromTop ? i : splits.Size() - 1 - i;
        const CTableSplitPoint& split = *splits[index];
        const CShortInterval rule = getSplitExtent(&split);
        const CShortInterval rowExtent = UniteIntervals(
            rule, UniteIntervals(getRowExtent(getRow(split, !fromTop)), getRowExtent(split.GetSegments().CellsAcross)));
        if (rowExtent.IsEmpty())
            continue;
        if (!extent.IsEmpty()) {
            const int leftJump = extent.Begin - rowExtent.Begin;
            const int rightJump = rowExtent.End - extent.End;
            if (leftJump > left.Size || rightJump > right.Size) {
                const int difference = getDifference(farBorder, extent);
                const int rowDifference = getDifference(farBorder, rowExtent);
                // The far border fits the rows so far but not this wider one, so they count as
                // complete even without a closing rule.
                if (difference < rowDifference && difference < 2 * margin && minJump < rowDifference)
                    isClosed = true;
            }
            if (isClosed) {
                left.Take(leftJump, index, extent);
                right.Take(rightJump, index, extent);
            }
        }
        // The extent grows after the jumps are taken, because a jump is measured against the rows
        // before it. A rule must cover all of it, the row behind the rule included, and closes the
        // rows only for cuts further on.
        extent = UniteIntervals(extent, rowExtent);
        if (!rule.IsEmpty() && covers(widen(rule, margin), extent))
            isClosed = true;
    }
    if (left.Index == -1 && right.Index == -1)
        return {};
    const bool isLeft = right.Index == -1 || (left.Index != -1 && left.Size >= right.Size);
    const CJump& jump = isLeft ? left : right;
    const CShortInterval gap = getGapAtSplit(jump.Index, jump.Extent, fromTop, isLeft);
    const Kst::CPointerArray<CTableSplitPoint>& columns = grid.GetVertSplits();
    // A drawn column that runs through the gap, even by one pixel, ties the rows together, so the
    // cut is given up.
    const bool isDivided = std::ranges::any_of(
        columns, [&gap](const CTableSplitPoint* column) { return dividesExplicitly(column, gap, 0); });
    return isDivided ? CShortInterval() : gap;
}

// Answers the gap at a cut: the white between the rows, or that side of a rule to which the rule does not belong.
CShortInterval CTableVerticalSplitter::getGapAtSplit(
    int index, const CShortInterval& extent, bool fromTop, bool isLeft) const {
    const CTableSplitPoint& split = *splits[index];
    const int above = getTextBottom(split.GetSegments().CellsBefore, getPosition(index - 1));
    const int below = getTextTop(split.GetSegments().CellsAfter, getPosition(index + 1));
    const CShortInterval rule = getSplitExtent(&split);
    // Without a rule the gap is the middle third of the white, a pixel wider at each end so that
    // it is not empty when the rows touch. Text that ends at 100 and starts again at 130 gives 109
    // to 121.
    if (rule.IsEmpty())
        return {(below + 2 * above) / 3 - 1, (above + 2 * below) / 3 + 1};
    // Compares how far the rule sticks out beyond the narrow rows with how far it falls short of
    // the table's edge. Narrow rows from 300, a rule from 120 and a table from 100 give 180 - 20 =
    // 160, so the rule goes with the wide rows. Coming from the top these lie below, and the gap
    // is placed above the rule.
    const int difference = isLeft ? (extent.Begin - rule.Begin) - (rule.Begin - table.GetLeft())
                                  : (rule.End - extent.End) - (table.GetRight() - rule.End);
    if ((difference >= 0) == fromTop) {
        const int middle = (split.GetPosition() + above) / 2;
        return {middle - 1, middle};
    }
    const int middle = (split.GetPosition() + below) / 2;
    return {middle, middle + 1};
}

// Finds rows without columns between others that have them. Several single ones are the titles of sections.
CShortInterval CTableVerticalSplitter::findGapByMissingColumns() const {
    if (splits.Size() < 3)
        return {};
    const int margin = textHeight / 8 + 1;
    bool isOpen = true; // rows at the top are a title
    int rowsCount = 0; // without columns, the last ones
    int titlesCount = 0;
    CShortInterval gap;
    CShortInterval firstGap;
    // A run of rows without columns counts only when a row with columns follows, so one at the
    // bottom is ignored. A run of two or more ends the search at once. Single rows are counted: up
    // to two still yield the first as the gap, three make them section titles and yield none.
    for (int i = 0; i < splits.Size(); i++) {
        const int top = i == 0 ? table.GetTop() : getPosition(i - 1) + 1;
        const int bottom = splits[i]->GetSplitPoint().GetTop() - 1;
        if (!IsRowFreeOfVertSplits(table, i, margin, top)) {
            if (!gap.IsEmpty()) {
                if (firstGap.IsEmpty())
                    firstGap = gap;
                if (rowsCount > 1)
                    return firstGap;
                titlesCount++;
                gap = CShortInterval();
            }
            isOpen = false;
        } else if (!isOpen) {
            isOpen = true;
            rowsCount = 1;
            gap = {top, std::max(top + 1, bottom)};
        } else if (!gap.IsEmpty()) {
            rowsCount++;
            gap.End = static_cast<short>(std::max<int>(gap.End, bottom));
        }
    }
    return titlesCount < MinSectionTitles ? firstGap : CShortInterval();
}

// Finds the largest distance between rows. When that is no place to cut, there is none.
CShortInterval CTableVerticalSplitter::findGapByDistance() const {
    if (splits.Size() < 3)
        return {};
    // With text 30 high and rows of 40 the limit is 80 on a digital page and 90 on a scan.
    int maxDistance = std::max((isDigitalPage ? 2 : 3) * textHeight, 2 * rowHeight);
    const auto highSplitsCount = std::ranges::count_if(splits, [maxDistance](const CTableSplitPoint* split) {
        return split->GetSplitPoint().GetRect().Height() > maxDistance;
    });
    // With many such cuts the wide spacing is the manner of the whole table and tells nothing
    // about a single place.
    if (highSplitsCount > MaxHighSplitsCount)
        return {};
    const int margin = std::max(textHeight, rowHeight) / 8 + 1;
    CShortInterval gap;
    // The first and the last cut are left out, so that each part keeps at least two rows.
    for (int i = 1; i < splits.Size() - 1; i++) {
        const CTableSplitSegments& segments = splits[i]->GetSegments();
        if (!segments.CellsAcross.IsEmpty())
            continue;
        const int above = getTextBottom(segments.CellsBefore, getPosition(i - 1));
        const int below = getTextTop(segments.CellsAfter, getPosition(i + 1));
        if (below - above <= maxDistance)
            continue;
        // The limit rises even if the place is then refused, so a smaller distance cannot take
        // over. With a limit of 90, distances of 100, 150 and 120, and a drawn column through the
        // 150, the answer is empty.
        maxDistance = below - above;
        gap = isDividedExplicitly({above, below}, margin) || isHeaderCut(i)
            ? CShortInterval()
            : CShortInterval(above + margin, below - margin);
    }
    return gap;
}

bool CTableVerticalSplitter::isDividedExplicitly(const CShortInterval& gap, int margin) const {
    // The outer borders count like the columns: a frame that goes on beside the gap holds the rows
    // together.
    const CTableGridStructure& grid = table.GetGrid();
    const Kst::CPointerArray<CTableSplitPoint>& columns = grid.GetVertSplits();
    return dividesExplicitly(grid.GetLeftBorder(), gap, margin) ||
        dividesExplicitly(grid.GetRightBorder(), gap, margin) ||
        std::ranges::any_of(
            columns, [&](const CTableSplitPoint* column) { return dividesExplicitly(column, gap, margin); });
}

// Whether the cut lies in the header, or right below it when no other rule is as long as that of the header.
bool CTableVerticalSplitter::isHeaderCut(int index) const {
    const int headerRows = table.GetTopHeaderRowsCount();
    if (headerRows == 0)
        return false;
    if (index < headerRows - 1)
        return true;
    const auto getRuleLength = [this](int i) {
        return GetSplitPointLengthByKinds(splits[i]->GetSplitPoint(), ExplicitKinds);
    };
    const int headerLength = getRuleLength(headerRows - 1);
    if (headerLength <= 0)
        return false;
    // Looks from the cut downwards for a drawn rule with at least three quarters of the header
    // rule's length, 300 for 400. One is enough to answer false.
    for (int i = index; i < splits.Size(); i++) {
        if (splits[i]->IsDrawn() && getRuleLength(i) >= 3 * headerLength / 4)
            return false;
    }
    return true;
}

// Finds a line of text between two rows of many cells.
CShortInterval CTableVerticalSplitter::findGapByCaption() const {
    const int rowsGap = GetMedianSplitPointWhiteGap(table, false);
    const int columnsGap = GetMedianSplitPointWhiteGap(table, true);
    if (textHeight < 1 || rowsGap == -1 || splits.Size() < 4)
        return {};
    const int maxGap = std::min(columnsGap / 4, textHeight);
    int lastDense = -1;
    bool hasCaption = false;
    // The row under test lies below cut i, so lastDense + 1 is the cut under the last dense row.
    // With dense rows below cuts 2 and 3, a caption below 4 and a dense row below 5 the gap runs
    // from just below cut 4 to just above cut 5. A caption with no further row in this range
    // yields nothing.
    for (int i = 2; i < splits.Size() - 1; i++) {
        const CRow& row = splits[i]->GetSegments().CellsAfter;
        const bool isTextLine = isTextLineRow(row, rowsGap);
        const bool isDense = !isTextLine && isDenseRow(row, maxGap);
        if (isDense && !hasCaption) {
            lastDense = i;
        } else if (!isDense && lastDense != -1 && (isTextLine || isCaptionRow(row, maxGap))) {
            hasCaption = true;
        } else if (hasCaption) {
            return {getPosition(lastDense + 1) + 1, getPosition(i) - 1};
        }
    }
    return {};
}

bool CTableVerticalSplitter::isDenseRow(const CRow& row, int maxGap) const {
    int textsCount = 0;
    int narrowCount = 0;
    int wideCount = 0;
    for (const CTableCell* cell : row) {
        if (!hasText(cell))
            continue;
        textsCount++;
        if (cell == row.Last() || isBorderExplicit(*cell, TCS_Right, MinExplicitShare))
            continue;
        const int gap = getGapToRightNeighbours(*cell);
        if (gap != -1)
            (gap <= maxGap ? narrowCount : wideCount)++;
    }
    // Texts with a narrow gap between them count as one piece, and a wide gap counts on top. Four
    // texts with three narrow gaps make 1, which is not dense; three texts with two wide gaps make
    // 5, which is.
    return countExplicitBorders(row) > 1 || wideCount > 2 || textsCount - narrowCount + wideCount > 3;
}

bool CTableVerticalSplitter::isCaptionRow(const CRow& row, int maxGap) const {
    int textsCount = 0;
    int textsWidth = 0;
    int closeCount = 0;
    for (const CTableCell* cell : row) {
        if (!hasText(cell))
            continue;
        textsCount++;
        textsWidth += cell->GetContentRect().Width();
        // A cell without text to its right gives -1 and so counts as close, too.
        if (cell != row.Last() && !isBorderExplicit(*cell, TCS_Right, MinExplicitShare) &&
            getGapToRightNeighbours(*cell) < maxGap)
            closeCount++;
    }
    // At most one cell may fail to count as close, so an empty cell in the middle spoils a
    // caption. In a table 800 wide the texts must fill 400 together, or next to nothing, as in a
    // blank row.
    return countExplicitBorders(row) <= 1 && textsCount - closeCount <= 2 && row.Size() - closeCount <= 1 &&
        (textsWidth < maxGap || textsWidth >= table.GetRect().Width() / 2);
}

// Whether the row is one line of text that the columns cut into pieces.
bool CTableVerticalSplitter::isTextLineRow(const CRow& row, int rowsGap) const {
    // An empty row leaves here, so row.First() further down has a cell to give.
    if (std::ranges::none_of(row, hasLines) || isSingleTextCell(row))
        return false;
    const CTableCell* previous = nullptr;
    for (const CTableCell* cell : row) {
        if (!hasLines(cell))
            continue;
        // Pieces of one line lie at most half the text height apart: with text 30 high a gap of 15
        // passes and one of 16 does not.
        if (previous != nullptr && 2 * CalculateHorzGap(previous->GetLinesRect(), cell->GetLinesRect()) > textHeight)
            return false;
        previous = cell;
    }
    const CTableSplitPoint* const top = CTableCellsStructure::GetBorderSplit(*row.First(), TCS_Top);
    const bool isApart = top != nullptr && 2 * rowsGap < GetTableSplitPointWhiteGap(*top);
    return std::ranges::none_of(row, [this, isApart](const CTableCell* cell) {
        return isBorderExplicit(*cell, TCS_Left, MinTextRowExplicitShare) ||
            isBorderExplicit(*cell, TCS_Right, MinTextRowExplicitShare) ||
            (!isApart && isBorderExplicit(*cell, TCS_Top, MinTextRowExplicitShare));
    });
}

// Whether the row has one cell with text, and no column would cut it.
bool CTableVerticalSplitter::isSingleTextCell(const CRow& row) const {
    if (std::ranges::count_if(row, hasLines) != 1)
        return false;
    const CTableCell& cell = **std::ranges::find_if(row, hasLines);
    const CTableSplitPoint* const left = CTableCellsStructure::GetBorderSplit(cell, TCS_Left);
    const CTableSplitPoint* const right = CTableCellsStructure::GetBorderSplit(cell, TCS_Right);
    const Kst::CPointerArray<CTableSplitPoint>& columns = table.GetGrid().GetVertSplits();
    // The cell's own borders are left out, as its text may stick out over them.
    return std::ranges::none_of(columns, [&](const CTableSplitPoint* column) {
        return column != left && column != right && cell.GetLinesRect().Left <= column->GetPosition() &&
            column->GetPosition() < cell.GetLinesRect().Right;
    });
}

// Whether hardly any text touches the border.
bool CTableVerticalSplitter::isBorderClearOfText(const CTableSplitPoint* border) const {
    if (!IsDrawn(border))
        return true;
    const CTableSplitSegments& segments = border->GetSegments();
    // Text must keep two row heights away from the border: with rows of 40 and a border at 1000 it
    // must end by 920 and start again at 1080 or later. The defaults lie one pixel beyond these
    // limits, so that rows without text pass.
    const int above = border->GetPosition() - 2 * rowHeight;
    const int below = border->GetPosition() + 2 * rowHeight;
    return segments.CellsAcross.IsEmpty() && getTextBottom(segments.CellsBefore, above - 1) <= above &&
        getTextTop(segments.CellsAfter, below + 1) >= below;
}

int CTableVerticalSplitter::getPosition(int index) const {
    // Indexes beyond either end give the edges of the table, so that row i lies between
    // getPosition(i - 1) and getPosition(i), the first and last rows included.
    return index < 0 ? table.GetTop() : index >= splits.Size() ? table.GetBottom() : splits[index]->GetPosition();
}

int CTableVerticalSplitter::calculateRowHeight() const {
    // Runs in the constructor, before rowHeight has a value. The low quantile keeps a few tall
    // rows from raising the result.
    Kst::CFastArray<int, 64> heights;
    for (int i = 0; i <= splits.Size(); i++)
        heights.Add(getPosition(i) - getPosition(i - 1));
    return CalculateQuantile(heights, LowRowsQuantile);
}

// Answers how far the row reaches, by its text and the rules beside it.
CShortInterval CTableVerticalSplitter::getRowExtent(const CRow& row) const {
    CShortInterval extent;
    for (const CTableCell* cell : row) {
        // A drawn side adds one pixel at the edge of the cell, so a ruled row without text still
        // has an extent. A row with neither gives an empty one.
        if (isBorderExplicit(*cell, TCS_Left, MinExplicitShare))
            extent = UniteIntervals(extent, {cell->GetLeft(), cell->GetLeft() + 1});
        if (isBorderExplicit(*cell, TCS_Right, MinExplicitShare))
            extent = UniteIntervals(extent, {cell->GetRight() - 1, cell->GetRight()});
        extent = UniteIntervals(extent, getHorzExtent(cell->GetContentRect()));
    }
    return extent;
}

// Answers how far a horizontal cut reaches, by the rules along it, also those that are no part of it.
CShortInterval CTableVerticalSplitter::getSplitExtent(const CTableSplitPoint* split) const {
    if (split == nullptr)
        return {};
    Kst::Check(!split->IsVertical());
    const CSRect& rect = split->GetSplitPoint().GetRect();
    CShortInterval extent = getHorzExtent(split->GetSplitPoint().GetPartsRect(ExplicitKinds));
    Kst::CArray<CSeparatorVariant> rules;
    CollectSeparatorVariantsOfFirstSet(extractedObjects, rect, {SK_Black, SK_Dotted}, rules);
    for (const CSeparatorVariant& rule : rules) {
        const CSRect common = IntersectRects(rule.GetRect(), rect);
        // A rule counts if it lies within the height of the cut and more than three quarters of
        // its width run along it: 151 of 200, but not 150. What sticks out is left off.
        if (rect.Top <= rule.GetTop() && rule.GetBottom() <= rect.Bottom && 4 * common.Width() > 3 * rule.GetWidth())
            extent = UniteIntervals(extent, getHorzExtent(common));
    }
    return extent;
}

// Whether the cell has text that counts. On a scan, text that sticks out of its cell says nothing about the rows.
bool CTableVerticalSplitter::hasTextInside(const CTableCell& cell) const {
    const CSRect& text = cell.GetContentRect();
    return !text.IsEmpty() && (isDigitalPage || (cell.GetTop() <= text.Top && text.Bottom <= cell.GetBottom()));
}

int CTableVerticalSplitter::getTextBottom(const CRow& row, int defaultBottom) const {
    // Text is cut off at the bottom of its cell, so that on a digital page an overflowing text
    // does not push the edge beyond the row.
    int bottom = INT_MIN;
    for (const CTableCell* cell : row) {
        if (hasTextInside(*cell))
            bottom = std::max(bottom, std::min<int>(cell->GetContentRect().Bottom, cell->GetBottom()));
    }
    return bottom == INT_MIN ? defaultBottom : bottom;
}

int CTableVerticalSplitter::getTextTop(const CRow& row, int defaultTop) const {
    int top = INT_MAX;
    for (const CTableCell* cell : row) {
        if (hasTextInside(*cell))
            top = std::min(top, std::max<int>(cell->GetContentRect().Top, cell->GetTop()));
    }
    return top == INT_MAX ? defaultTop : top;
}

bool CTableVerticalSplitter::isBorderExplicit(
    const CTableCell& cell, TTableCellSide side, const Kst::rational& share) const {
    return table.GetCells().IsBorderExplicit(cell, side, share);
}

int CTableVerticalSplitter::countExplicitBorders(const CRow& row) const {
    // Takes the left side of the first cell and the right side of each, so a border between two
    // cells counts once: three fully ruled cells give 4.
    const bool isFirstExplicit = !row.IsEmpty() && isBorderExplicit(*row.First(), TCS_Left, MinExplicitShare);
    return static_cast<int>(isFirstExplicit + std::ranges::count_if(row, [this](const CTableCell* cell) {
        return isBorderExplicit(*cell, TCS_Right, MinExplicitShare);
    }));
}

int CTableVerticalSplitter::getGapToRightNeighbours(const CTableCell& cell) const {
    // A tall cell may have several neighbours; the smallest gap counts, and -1 means that none of
    // them has text.
    Kst::CArray<CTableCell*> neighbours;
    table.GetCells().GetNeighbourCells(cell, TCS_Right, neighbours);
    int gap = -1;
    for (const CTableCell* neighbour : neighbours) {
        if (hasText(neighbour))
            gap = MinIgnoringUndefined(gap, neighbour->GetContentRect().Left - cell.GetContentRect().Right);
    }
    return gap;
}

bool AddTableParts(const Image::IRegion& area, const Scrivo::IPageObjects& pageObjects, const CFoundTable& table,
    const CAddTable& addTable, CFoundTables& tables) {
    CSRect upper;
    CSRect lower;
    if (!area.ContainsRect(table.GetRect()) ||
        !CTableVerticalSplitter(
            area, *table.Structure, *pageObjects.GetExtractedObjects(), IsDigitalPage(*pageObjects.GetPageInfo()))
             .Split(upper, lower))
        return false;
    // The parts are collected apart, so that tables stays as it was on failure. The lower part is
    // not even tried when the upper one gives no table.
    CFoundTables parts;
    addTable(upper, table.Kind, parts);
    if (!parts.IsEmpty())
        addTable(lower, table.Kind, parts);
    if (parts.Size() != 2)
        return false;
    tables.Append(parts);
    return true;
}

}
