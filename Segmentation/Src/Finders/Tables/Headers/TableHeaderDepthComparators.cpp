// Which of two headers ends at the right row.

#include "Finders/Tables/Headers/HeaderBodySplits.h"
#include "Finders/Tables/Headers/TableHeaderComparators.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Text/LineTools.h"
#include <algorithm>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CCells = CTableHeaderStructuresPair::CCells;

CCells getCells(const CTableHeaderStructure& header) {
    CCells cells;
    header.GetCells(cells);
    return cells;
}

// A cell and its neighbours of the next level.
struct CFamily {
    int NeighboursCount = 0;
    // Starts as the cell's own rectangle and grows over each neighbour, so without neighbours it
    // is just the cell.
    CSRect Rect;
};
// Neighbours must share the cell's edge exactly and overlap it horizontally. Looking below finds
// the children of a cell, looking above finds its parents.
CFamily findFamily(const CTableHeaderCell& cell, const CCells& cells, bool isBelow) {
    CFamily family = {0, cell.Rect};
    for (const CTableHeaderCell& other : cells) {
        if ((isBelow ? other.Rect.Top == cell.Rect.Bottom : other.Rect.Bottom == cell.Rect.Top) &&
            OverlapHorizontally(cell.Rect, other.Rect)) {
            family.NeighboursCount++;
            family.Rect.UnionRect(other.Rect);
        }
    }
    return family;
}

// Makes wide families weigh more: the quality rises with the width and is best at the full width
// of the table.
CQuality rateWidth(const CTableHeaderContext& context, const CSRect& rect) {
    return RisingQuality(rect.Width(), {0, context.Params.Rect.Width()});
}

// Scores several rows of a narrow column, which are text of the body.
int scoreNarrowText(const CTableHeaderContext& context, const CTableHeaderCell& cell, int bodyRow) {
    // Rows above the body are cut off, as both headers have them. With depths 2 and 5, a cell in
    // rows 1 to 4 is judged by rows 2 to 4 only. A cell that ends above row 2 is left with a
    // negative span and scores 0 like a single row.
    CGridRange range = cell.Range;
    range.FirstRow = std::max(range.FirstRow, bodyRow);
    if (range.LastRow - range.FirstRow < 1)
        return 0;
    const CSRect text = GetTextBox(range, context.Words);
    const int unit = context.Params.LineHeight;
    // Text lower than one line is no column of text. Leaving here also keeps a zero height out of
    // the division below.
    if (text.Height() < unit)
        return 0;
    // Text 20 wide and 80 high has the ratio 1/4, between the best at 0 and the worst at 1/2. At
    // 40 wide it reaches 1/2 and scores nothing.
    const CQuality narrowness = FallingQuality(Kst::rational(text.Width(), text.Height()), {0, {1, 2}});
    if (narrowness == CQuality::WorstQuality)
        return 0;
    int verticalLength = 0;
    // Vertical text is narrow and high by nature and must not pass for body text. The head start
    // of two line heights keeps a short vertical line from deciding this: with a line height of 10
    // and no horizontal lines, verticality starts to rise above 20 and is full at 40.
    int horizontalLength = 2 * unit;
    for (const CLineFragment* line : context.LinesExtractor.GetCellLines(context.Words.GetRangeRect(range)))
        (line->IsVertical() ? verticalLength : horizontalLength) += GetSizeAlong(line->GetRect(), line->IsVertical());
    const CQuality verticality = RisingQuality(verticalLength, {horizontalLength, 2 * horizontalLength});
    // Shared out among the columns, so that one high cell in each of them adds up to 100 at most.
    // Three cuts make four columns and up to 25 points for a cell.
    const int maxScore = 100 / (context.Params.VertSplitPoints.Size() + 1);
    return static_cast<int>((narrowness * GetOppositeQuality(verticality)).Scale(maxScore));
}

// Scores a cell over a single other one, which is likely no header of it when it reaches into the body of the other
// header.
int scoreSingleChild(const CTableHeaderContext& context, const CTableHeaderStructure& header, const CCells& cells,
    const CTableHeaderCell& cell, int bodyTop) {
    // In the top row a cell over a single other one can be legitimate, so two cases are let off
    // before the family is looked at.
    if (cell.Range.FirstRow == 0) {
        if (header.GetModel() == THM_WithRowOfColumnNumbers)
            return 0;
        if (cell.Range.LastColumn == context.Params.VertSplitPoints.Size()) {
            const CLineFragments& lines = context.LinesExtractor.GetCellLines(cell.Rect);
            // The sums of the edges compare the middles without halving. In a cell from 100 to
            // 300, a line from 220 to 290 gives 510 against 400, so it leans to the right and is
            // taken as a note. A centred line gives equal sums and goes on to be scored.
            if (lines.Size() == 1 &&
                (*lines.begin())->GetLeft() + (*lines.begin())->GetRight() >
                    cell.Rect.Left + cell.Rect.Right) // a note, "in thousands"
                return 0;
        }
    }
    // The child has to reach below the end of the shallower header. A pair that ends above it
    // belongs to both depths and says nothing about which is right.
    const CFamily family = findFamily(cell, cells, true);
    return family.NeighboursCount == 1 && family.Rect.Bottom > bodyTop
        ? ConvertToPoints(rateWidth(context, family.Rect))
        : 0;
}

}

// Treats the rows that only the deeper header claims as possible body and adds up the signs of
// that over its cells. The sum is negated when the first header is the deeper one, so the points
// go to the shallower one.
int CompareHeadersByCapturedBodyPart(const CTableHeadersComparison& comparison, TCapturedBodyPartMode mode) {
    const CTableHeaderContext& context = comparison.Context;
    const CTableHeaderStructure& first = comparison.Pair.GetFirst();
    const CTableHeaderStructure& second = comparison.Pair.GetSecond();
    if (first.GetDepth() == second.GetDepth())
        return 0;
    const bool isFirstDeep = first.GetDepth() > second.GetDepth();
    const CTableHeaderStructure& deep = isFirstDeep ? first : second;
    // Depth counts rows, so the smaller depth is also the index of the first row the two headers
    // disagree about.
    const int bodyRow = std::min(first.GetDepth(), second.GetDepth());
    // Cut i lies below row i, so a header of depth 2 ends at cut 1. A header without rows has no
    // such cut and ends at the top of the table.
    const int bodyTop =
        bodyRow == 0 ? context.Params.Rect.Top : context.Params.HorzSplitPoints[bodyRow - 1]->GetPosition();
    const CCells cells = getCells(deep);
    int score = 0;
    for (const CTableHeaderCell& cell : cells)
        score += mode == CBP_NarrowText ? scoreNarrowText(context, cell, bodyRow)
                                        : scoreSingleChild(context, deep, cells, cell, bodyTop);
    return isFirstDeep ? -score : score;
}

// Sums over each header the families with at least two neighbours, weighted by their width, and
// subtracts the sums. A header that stops too early or starts elsewhere lacks these families and
// falls behind.
int CompareHeadersByMissedHeaderPart(const CTableHeadersComparison& comparison, TMissedHeaderPartMode mode) {
    const CTableHeaderContext& context = comparison.Context;
    const int unit = context.Params.LineHeight;
    // A ruled cell over several others begins a header.
    const auto rateParent = [&](const CTableHeaderCell& cell) {
        const CSRect text = GetTextBox(cell.Range, context.Words);
        // Compares the gaps left and right of the text, with a line height added to both so that
        // small gaps matter little and the divisor is not zero. With a unit of 10, gaps of 40 and
        // 10 give 50/20, which is beyond 2 and worth nothing. Centred text gives 1 and text at the
        // left edge less, and both rate best.
        const Kst::rational shift(
            std::max(text.Left - cell.Rect.Left, 0) + unit, std::max(cell.Rect.Right - text.Right, 0) + unit);
        // A cell with no cut below it gets a drawn length of 0, which makes the whole product
        // worst, however well its text is placed.
        const CSplitPoint* const border = cell.GetSplitPointBelow(context.Params.HorzSplitPoints);
        const int drawnLength = border == nullptr
            ? 0
            : GetSplitPointLengthByKindsInInterval(*border, ExplicitKinds, {cell.Rect.Left, cell.Rect.Right});
        return FallingQuality(shift, {1, 2}) * RisingQuality(drawnLength, {0, cell.Rect.Width()});
    };
    const auto sum = [&](const CTableHeaderStructure& header) {
        // Several parents over one child count only in a header with a row of column numbers; in
        // other models they earn nothing.
        if (mode == MHP_ChildrenHavingManyParents && header.GetModel() != THM_WithRowOfColumnNumbers)
            return 0;
        const CCells cells = getCells(header);
        int total = 0;
        for (const CTableHeaderCell& cell : cells) {
            const CFamily family = findFamily(cell, cells, mode == MHP_ParentsHavingManyChildren);
            if (family.NeighboursCount >= 2)
                total += ConvertToPoints(rateWidth(context, family.Rect) *
                    (mode == MHP_ParentsHavingManyChildren ? rateParent(cell) : CQuality::BestQuality));
        }
        return total;
    };
    return sum(comparison.Pair.GetFirst()) - sum(comparison.Pair.GetSecond());
}

int CompareHeadersByHeaderBodySplits(const CTableHeadersComparison& comparison) {
    const CTableHeaderAnalysisCommonParams& params = comparison.Context.Params;
    const int first = comparison.Pair.GetFirst().GetDepth() - 1;
    const int second = comparison.Pair.GetSecond().GetDepth() - 1;
    const int count = params.HorzSplitPoints.Size();
    // A header of depth d ends at cut d - 1. Without rows this is -1, and a header that takes all
    // 5 rows of a table with 4 cuts gives 4, which is past the last one. In both cases there is no
    // cut to compare, so the vote is 0.
    return first == second || std::min(first, second) < 0 || std::max(first, second) >= count
        ? 0
        : CHeaderBodySplitsComparator(params).Compare(first, second);
}

int CompareHeadersByBoldness(const CTableHeadersComparison& comparison) {
    const auto getBoldness = [&](const CTableHeaderStructure& header) {
        Kst::CFastArray<CLineFragment*, 64> lines;
        for (const CTableHeaderCell& cell : getCells(header))
            comparison.Context.Params.Lines->GetObjectsIntersectingRect(cell.Rect, lines);
        return CalculateLinesBoldness(lines);
    };
    const int first = getBoldness(comparison.Pair.GetFirst());
    const int second = getBoldness(comparison.Pair.GetSecond());
    // The difference is relative to the bolder header: 60 against 40 gives 20 * 100 / 60, which is
    // 33. A result of -1 on either side leaves nothing to compare and gives 0.
    return first == -1 || second == -1 ? 0 : (first - second) * 100 / std::max(first, second);
}

int CompareHeadersByStubCaptionQuality(const CTableHeadersComparison& comparison) {
    const auto getScore = [&](const CTableHeaderStructure& header) {
        for (const CTableHeaderCell& cell : getCells(header)) {
            // The stub head is the cell of the first column that reaches the last row of the
            // header, so it is found also when it spans several rows. A header without such a cell
            // scores 0.
            if (cell.Range.FirstColumn == 0 && cell.Range.LastRow == header.GetDepth() - 1)
                return ConvertToPoints(comparison.Context.PenaltiesCalculator.GetStubHeadQuality(cell));
        }
        return 0;
    };
    return getScore(comparison.Pair.GetFirst()) - getScore(comparison.Pair.GetSecond());
}

}
