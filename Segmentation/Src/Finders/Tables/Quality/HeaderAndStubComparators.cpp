// Comparators of table structures by the header and by the first column with the labels of the rows.

#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include "Objects/Text/LineTools.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CContext = CTableStructuresComparisonContext;
using CCells = Kst::CArray<const CTableCell*>;
using CCutCell = CTableStructuresPair::CCutCell;
using CStrip = CTableStructuresPair::CStrip;

// Asks the content rectangle and not the list of text lines, which is what countEmptyLabels below
// asks, so the two tests need not agree about a cell.
bool isEmpty(const CTableCell* cell) {
    return cell->GetContentRect().IsEmpty();
}
int getCenterX(const CSRect& rect) {
    return (rect.Left + rect.Right) / 2;
}

// Whether all cells of the first structure that the second one does not have lie above its body.
bool differInHeaderOnly(const CTableStructuresPair& pair) {
    // A copy is taken because its bottom is then pulled up to the top of the body; what remains is
    // the header band of the first structure.
    CSRect header = pair.GetFirst().GetRect();
    header.Bottom = pair.GetFirst().GetBodyRect().Top;
    // Cells are matched by their whole rectangles. A cell of the second structure that differs by
    // one pixel is no match.
    Kst::CArray<CSRect> otherRects;
    ForEachCell(pair.GetSecond(), [&otherRects](const CTableCell& cell) { otherRects.Add(cell.GetRect()); });
    bool isInHeader = true;
    ForEachCell(pair.GetFirst(), [&](const CTableCell& cell) {
        // The flag can only fall, so one cell below the header without an exact twin decides the
        // answer. Cells that only the second structure has are not looked for, hence the result
        // depends on the order of the pair.
        isInHeader = isInHeader && (header.IncludesRect(cell.GetRect()) || otherRects.Find(cell.GetRect()) != -1);
    });
    return isInHeader;
}

// Rates a cell over several others: its text should stand over their border, or a rule close it.
CQuality rateParentCell(const CContext& context, const CTableCell& cell, const Kst::CArray<CTableCell*>& children) {
    const int lineHeight = context.GetParams().LineHeight;
    // A parent cell without text lines keeps the best quality, because there is no text that could
    // fail to reach over a border.
    CQuality crossing = CQuality::BestQuality;
    if (!cell.GetLinesRect().IsEmpty()) {
        int depth = 0;
        for (const CLineFragment* line : cell.GetLines()) {
            // The left edges of the children from the second one on are the inner borders. This
            // relies on the children coming from left to right.
            for (int i = 1; i < children.Size(); i++) {
                const int border = children[i]->GetLeft();
                // The smaller overhang counts, so a line has to reach past the border on both
                // sides. A line from 100 to 180 over a border at 130 gives min(30, 50) = 30, and
                // with a line height of 40 that is three quarters of the way. A line that ends
                // before the border gives a negative value, which the outer max drops.
                depth = std::max(depth, std::min(border - line->GetLeft(), line->GetRight() - border));
            }
        }
        crossing = RisingQuality(depth, {0, lineHeight});
    }
    const CTableSplitPoint* const split = CTableCellsStructure::GetBorderSplit(cell, TCS_Bottom);
    const int width = cell.GetRect().Width();
    // Without a cut below the cell nothing is drawn, and the crossing text alone decides. For a
    // cell 200 wide the rule starts to count above 100, and 150 is halfway to full quality.
    const int drawnLength = split == nullptr ? 0
                                             : GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(),
                                                   SPK_BlackSeparator, {cell.GetLeft(), cell.GetRight()});
    return crossing | RisingQuality(drawnLength, {width / 2, width});
}

int scoreParentCells(const CContext& context, const CTableStructuresPair& pair) {
    const CTableStructure& first = pair.GetFirst();
    // The band holds the rows that the first structure counts to its header and the second one to
    // its body. CompareByHeader has already ordered the pair, so the bottom of the band is not
    // above its top.
    const CSRect band(first.GetLeft(), pair.GetSecond().GetBodyRect().Top, first.GetRight(), first.GetBodyRect().Top);
    int score = 0;
    ForEachCell(first, [&](const CTableCell& cell) {
        // A cell with fewer than two neighbours below is no parent of several columns.
        if (first.GetCells().GetNeighboursCount(cell, TCS_Bottom) < 2)
            return;
        Kst::CFastArray<CTableCell*, 16> children;
        first.GetCells().GetNeighbourCells(cell, TCS_Bottom, children);
        // The rectangle grows over the children before the test against the band, so a parent
        // whose child reaches down into the body of the first structure brings no points.
        CSRect rect = cell.GetRect();
        for (const CTableCell* child : children)
            rect.UnionRect(child->GetRect());
        if (band.IncludesRect(rect))
            score += ConvertToPoints(rateParentCell(context, cell, children), 100);
    });
    return score;
}

// Scores rows that only one structure counts to the header, when they are bolder than the body.
int scoreBoldness(const CContext& context, const CTableStructuresPair& pair) {
    const CTableStructure& first = pair.GetFirst();
    const CTableStructure& second = pair.GetSecond();
    if (context.GetParams().LineHeight == -1)
        return 0;
    const CTableSplits& splits = second.GetGrid().GetHorzSplits();
    // True when the second structure has no header rows and no cell spans its first horizontal
    // cut, so that its first row is a row of its own.
    const bool hasPlainFirstRow =
        second.GetTopHeaderRowsCount() == 0 && !splits.IsEmpty() && splits.First()->GetSegments().CellsAcross.IsEmpty();
    // Such a first row is left out of the measured band. With the first cut at 130 and the body of
    // the first structure starting at 190, boldness is taken from 130 to 190.
    const int top = hasPlainFirstRow ? splits.First()->GetPosition() : second.GetBodyRect().Top;
    const auto getBoldness = [&context](const CSRect& rect) {
        auto lines = context.GetParams().Lines->FindInRect<CLineFragment>(rect);
        return CalculateLinesBoldness(lines);
    };
    const int headerBoldness = getBoldness(CSRect(first.GetLeft(), top, first.GetRight(), first.GetBodyRect().Top));
    const int bodyBoldness = getBoldness(first.GetBodyRect());
    // Either boldness may be -1, and then there is nothing to compare. Otherwise the ratio counts
    // from 9/8 on and is full at 3/2: 120 against 96 is 5/4, a third of the way, or about 33
    // points.
    return headerBoldness == -1 || bodyBoldness == -1
        ? 0
        : ConvertToPoints(RisingQuality(Kst::rational(headerBoldness, bodyBoldness), {{9, 8}, {3, 2}}), 100);
}

// Whether the header of the first structure is white and many rows of the other one high.
bool isFalseHeader(const CTableStructuresPair& pair) {
    const CTableStructure& first = pair.GetFirst();
    const CTableSplits& splits = pair.GetSecond().GetGrid().GetHorzSplits();
    // Counts the cuts of the second structure down to the body of the first one. Fewer than seven,
    // or a first structure without header rows, rules out a false header.
    const auto rowsCount = std::ranges::count_if(
        splits, [&first](const CTableSplitPoint* split) { return split->GetPosition() <= first.GetBodyRect().Top; });
    if (first.GetTopHeaderRowsCount() == 0 || rowsCount < 7)
        return false;
    CSRect header = first.GetTopHeaderRect();
    // One more pixel brings the position of the header's lower edge into the measured rectangle.
    header.Bottom++;
    int drawnLength = 0;
    int length = 0;
    // Vertical and horizontal cuts are pooled, so many rules in one direction can make up for none
    // in the other.
    for (const bool isHorizontal : {false, true}) {
        int kindsLength = 0;
        int totalLength = 0;
        int longCount = 0;
        int count = 0;
        GetSplitPointsLengthsInRect(
            first, ExplicitKinds, header, isHorizontal, 0, false, kindsLength, totalLength, longCount, count);
        drawnLength += kindsLength;
        length += totalLength;
    }
    // Less than a fiftieth may be drawn. For a total length of 4000 the limit is 80, so 79 still
    // counts as white and 80 does not. The division is whole, so a total below 50 gives a limit of
    // 0 and the answer false.
    return drawnLength < length / 50;
}

int scoreCutHeaderCells(const CContext& context, const CTableStructuresPair& pair) {
    // A false header earns nothing for being whole, however many of its cells the second structure
    // cuts.
    if (isFalseHeader(pair))
        return 0;
    int score = 0;
    for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
        // Cells that end below the top of the body are passed over, so a label beside the body
        // does not add to the header score.
        if (cutCell.Cell->GetBottom() <= pair.GetFirst().GetBodyRect().Top)
            score += CalculateEmptyPartsPenalty(cutCell) + CalculateSplittedVerticalTextPenalty(context, cutCell);
    }
    return score;
}

}

int CompareByHeader(const CTableStructuresComparison& comparison, TStructuresHeaderMode mode) {
    const CTableStructuresPair& pair = comparison.Pair;
    const CContext& context = comparison.Context;
    // From here on the first structure is the one whose body starts lower or at the same height.
    // Otherwise the pair is swapped and the sign turned: a swapped result of 30 comes back as -30.
    // The comparison is strict, so the swapped call cannot swap again.
    if (pair.GetFirst().GetBodyRect().Top < pair.GetSecond().GetBodyRect().Top)
        return -CompareByHeader({context, pair.GetSwapped()}, mode);
    if (mode != SHM_SplittedCells) {
        // Both modes judge the extra header rows alone. If the structures also differ further
        // down, the difference cannot be put down to the header, and the vote is 0.
        if (!differInHeaderOnly(pair))
            return 0;
        return mode == SHM_ParentCells ? scoreParentCells(context, pair) : scoreBoldness(context, pair);
    }
    // The columns have to agree, because the cut cells are judged by the rows into which the other
    // structure divides them.
    if (context.GetParams().AnalysisLevel == 0 || context.GetParams().LineHeight < 1 || !pair.HaveSameSplitPoints(true))
        return 0;
    // The ordering above does not matter for this mode: the function scores one direction, and
    // both structures get their turn as the first.
    return CompareBothWays(
        comparison, [&context](const CTableStructuresPair& ordered) { return scoreCutHeaderCells(context, ordered); });
}

namespace {

// Scores a cut that parts text from empty cells in row after row, and is not drawn.
int scoreProhibitedSplit(const CTableSplitPoint& split) {
    const CCells& before = split.GetSegments().CellsBefore;
    const CCells& after = split.GetSegments().CellsAfter;
    // Cells are paired by index, which makes sense only for equal counts. With unequal counts the
    // worst quality stays, and the min below brings the score to nothing.
    CQuality oneSidedness = CQuality::WorstQuality;
    if (before.Size() == after.Size()) {
        int emptyBeforeCount = 0;
        int emptyAfterCount = 0;
        for (int i = 0; i < before.Size(); i++) {
            emptyBeforeCount += isEmpty(before[i]) && !isEmpty(after[i]);
            emptyAfterCount += !isEmpty(before[i]) && isEmpty(after[i]);
        }
        // The larger of the two counts is taken, so rows that are empty on different sides do not
        // add up. With 8 rows, of which 6 have text only after the cut, the range is 4 to 8 and
        // the quality is one half.
        oneSidedness = RisingQuality(std::max(emptyBeforeCount, emptyAfterCount), {before.Size() / 2, before.Size()});
    }
    const CSplitPoint& splitPoint = split.GetSplitPoint();
    // A cut drawn along half of its height counts as fully explicit. If the cut is 200 high and 50
    // are drawn, explicitness is one half, and the min below caps the score near 50 points.
    const CQuality explicitness = RisingQuality(
        GetSplitPointLengthByKinds(splitPoint, ExplicitKindsWithThinObjects), {0, splitPoint.GetRect().Height() / 2});
    return ConvertToPoints(std::min(oneSidedness, GetOppositeQuality(explicitness)), 100);
}

}

// Cuts of the second structure through cells of the first one's header.
int CompareByExceededVertSplitsProhibitedByHeader(const CTableStructuresComparison& comparison) {
    return CompareBothWays(comparison, [](const CTableStructuresPair& pair) {
        const CTableStructure& first = pair.GetFirst();
        if (first.GetTopHeaderRowsCount() == 0)
            return 0;
        const CSRect header = first.GetTopHeaderRect();
        int headerCellsCount = 0;
        ForEachCell(first, [&](const CTableCell& cell) { headerCellsCount += header.IncludesRect(cell.GetRect()); });
        // A single cell over the whole header is spanned by whatever inner cut there is, so it
        // tells nothing about the columns.
        if (headerCellsCount == 1)
            return 0;
        Kst::CArray<CStrip> strips;
        pair.GetStrips(false, strips);
        int score = 0;
        for (const CStrip& strip : strips) {
            // Just the strips that the first structure leaves whole are used, that is, those with
            // its two end cuts and none between. The ends of the second list are skipped as well:
            // of four cuts the loop visits numbers 1 and 2.
            for (int i = 1; strip.FirstSplits.Size() == 2 && i + 1 < strip.SecondSplits.Size(); i++) {
                const CTableSplitPoint& split = *strip.SecondSplits[i];
                const CCells& crossed = split.GetSegments().CellsAcross;
                // These are cells of the second structure itself that span its cut. One of them
                // must end exactly at the bottom of the first one's header, so the second
                // structure, too, has one cell over the two columns there.
                if (std::ranges::any_of(
                        crossed, [&header](const CTableCell* cell) { return cell->GetBottom() == header.Bottom; }))
                    score += scoreProhibitedSplit(split);
            }
        }
        return score;
    });
}

// Speaks against the structure that cuts the cell over the labels, which is empty.
int CompareBySplittedEmptyStubCaption(const CTableStructuresComparison& comparison) {
    const int lineHeight = comparison.Context.GetParams().LineHeight;
    if (lineHeight < 1 || !comparison.Pair.HaveSameSplitPoints(true))
        return 0;
    return CompareBothWays(comparison, [lineHeight](const CTableStructuresPair& pair) {
        const CSRect header = pair.GetFirst().GetTopHeaderRect();
        for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
            // The wanted cell fills the lower left corner of the header and is cut by at least one
            // row border of the other structure.
            if (cutCell.HorzSplits.IsEmpty() || cutCell.Cell->GetLeft() != header.Left ||
                cutCell.Cell->GetBottom() != header.Bottom)
                continue;
            const int maxArea = lineHeight * lineHeight / 4;
            // The area is limited in the wide type before the cast, so a large cell cannot
            // overflow the int. At a line height of 40 the limit is 400, and a text area of 200
            // gives about half of the 100 points.
            const long long area = cutCell.Cell->GetLinesRect().Area();
            return ConvertToPoints(
                FallingQuality(static_cast<int>(std::min<long long>(area, maxArea)), {0, maxArea}), 100);
        }
        return 0;
    });
}

// Speaks against the structure that cuts a title over the whole table.
int CompareBySplittedFullWidthUpperCell(const CTableStructuresComparison& comparison) {
    const CContext& context = comparison.Context;
    const int lineHeight = context.GetParams().LineHeight;
    if (lineHeight < 1 || context.GetParams().AnalysisLevel == 0)
        return 0;
    // Alignment is measured against the rectangle from the parameters, while the title itself is
    // looked up by the edges of the first structure.
    const CSRect& table = context.GetParams().Rect;
    const auto rateOpenness = [](const CCutCell& cutCell) {
        const CSRect& rect = cutCell.Cell->GetRect();
        Kst::rational share = 0;
        for (const Kst::CArray<const CTableSplitPoint*>* splits : {&cutCell.HorzSplits, &cutCell.VertSplits}) {
            for (const CTableSplitPoint* split : *splits) {
                const CShortInterval extent = CSplitPoint::GetExtentAlong(split->IsVertical(), rect);
                // The most drawn cut decides, in either direction, so one full rule through the
                // cell is enough to deny the title. The length is at least 1 to keep the divisor
                // from being zero. A cut drawn along 150 of 600 gives 1/4 and leaves three
                // quarters of the quality.
                share = std::max(share,
                    Kst::rational(GetSplitPointLengthByKindsInInterval(split->GetSplitPoint(), ExplicitKinds, extent),
                        std::max(extent.Length(), 1)));
            }
        }
        return FallingQuality(share, {0, 1});
    };
    const auto rateAlignment = [&](const CSRect& rect) {
        int leftShift = 0;
        int centerShift = 0;
        for (const CLineFragment* line : context.GetLinesExtractor().GetCellLines(rect)) {
            // Each shift keeps its worst line, and the better of the two shifts is used
            // afterwards, so the lines must share one kind of alignment. Left shifts of 100 and
            // 120 with centre shifts of 5 and 8 give 8. A cell without lines stays at 0 and counts
            // as aligned.
            leftShift = std::max(leftShift, std::abs(table.Left - line->GetLeft()));
            centerShift = std::max(centerShift, std::abs(getCenterX(table) - getCenterX(line->GetRect())));
        }
        return FallingQuality(std::min(leftShift, centerShift), {lineHeight / 2, 3 * lineHeight});
    };
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        const CSRect& whole = pair.GetFirst().GetRect();
        for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
            const CSRect& rect = cutCell.Cell->GetRect();
            // The cell must share the left, top and right edges of the table. The two qualities
            // are multiplied, so a poor one cannot be made up for by the other.
            if (rect.Left == whole.Left && rect.Top == whole.Top && rect.Right == whole.Right)
                return ConvertToPoints(rateOpenness(cutCell) * rateAlignment(rect), 100);
        }
        return 0;
    });
}

namespace {

// Whether the parts of a line stand at equal distances.
bool isSpacedLine(const CTableCell& cell, bool isFirstPartApart) {
    if (cell.GetLinesInfo().LinesCount != 1)
        return false;
    Kst::CFastArray<CShortInterval, 16> extents;
    for (const CLineFragment* line : cell.GetLines()) {
        if (!line->GetRect().IsEmpty())
            extents.Add({line->GetLeft(), line->GetRight()});
    }
    // Fragments that overlap are joined first, otherwise the differences below would not be
    // distances between separate parts.
    MergeIntervals(extents, 0);
    Kst::CFastArray<int, 16> gaps;
    // When the first part stands apart, the gap after it is left out: four parts then give two
    // gaps instead of three.
    for (int i = isFirstPartApart ? 2 : 1; i < extents.Size(); i++)
        gaps.Add(extents[i].Begin - extents[i - 1].End);
    // One gap alone has nothing to be equal to.
    if (gaps.Size() < 2)
        return false;
    double mean = 0;
    double deviation = 0;
    CalculateMeanAndDeviation(gaps, mean, deviation);
    // The deviation must be below a tenth of the mean. Gaps of 30, 31 and 30 deviate by about half
    // a pixel against a limit of 3 and pass; gaps of 20 and 40 deviate by at least 10 and fail.
    return mean / 10 > deviation;
}

}

// Speaks against the structure that cuts labels whose letters stand far apart.
int CompareBySplittedSparseStubHeader(const CTableStructuresComparison& comparison) {
    if (!IsCjkLanguageKind(comparison.Context.GetParams().PageObjects->GetPageInfo()->GetLanguageKind()))
        return 0;
    return CompareBothWays(comparison, [](const CTableStructuresPair& pair) {
        const CTableSplits& columns = pair.GetFirst().GetGrid().GetVertSplits();
        // No cell may span the first column border, so that the cells before it make up the whole
        // first column.
        if (columns.IsEmpty() || !columns.First()->GetSegments().CellsAcross.IsEmpty())
            return 0;
        int splitsCount = 0;
        for (const CTableSplitPoint* split : pair.GetSecond().GetGrid().GetVertSplits()) {
            // Relies on the cuts coming from left to right: the loop ends at the first one that is
            // not inside the label column.
            if (split->GetPosition() >= columns.First()->GetPosition())
                break;
            // A single drawn cut inside the labels ends the comparison, since then the division
            // rests on more than the white between letters.
            if (split->IsDrawn())
                return 0;
            splitsCount++;
        }
        if (splitsCount == 0)
            return 0;
        const CCells& cells = columns.First()->GetSegments().CellsBefore;
        // A label passes in either reading, with its first gap counted or left out.
        const auto spacedCount = std::ranges::count_if(
            cells, [](const CTableCell* cell) { return isSpacedLine(*cell, false) || isSpacedLine(*cell, true); });
        // With 12 labels the score starts above 4 spaced ones and is full at 6, so 5 give about
        // half.
        return ConvertToPoints(RisingQuality(static_cast<int>(spacedCount), {cells.Size() / 3, cells.Size() / 2}), 100);
    });
}

namespace {

// Scores labels of several rows that the second structure cuts.
int scoreCutStubCells(const CContext& context, const CTableStructuresPair& pair, TStubComparisonMode mode) {
    const CTableStructure& first = pair.GetFirst();
    if (mode == SCM_SplittedParentCells && first.GetModel() != TSM_ExplicitSeparatorsModel)
        return 0;
    int score = 0;
    for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
        const CSRect& rect = cutCell.Cell->GetRect();
        // The mode SCM_ExplicitStubSplittedParentCells takes cells that lie wholly left of the
        // body, and the other mode takes those that reach into it. Thus no cell is scored in both
        // modes. Cells of the top header are left to the header comparators.
        const bool isInLeftHeader = rect.Right <= first.GetBodyRect().Left;
        if (!cutCell.HorzSplits.IsEmpty() && rect.Left == first.GetLeft() &&
            !first.GetTopHeaderRect().IncludesRect(rect) &&
            isInLeftHeader == (mode == SCM_ExplicitStubSplittedParentCells))
            score += CalculateEmptyPartsPenalty(cutCell) + CalculateSplittedPicturesPenalty(context, cutCell) +
                CalculateSplittedVerticalTextPenalty(context, cutCell);
    }
    return score;
}

// Whether the cut below a cell runs through a line of text in it.
bool isTextLineCut(const CContext& context, const CTableCell& cell, const CSplitPoint& splitPoint) {
    const CSRect rect = CTableCellsStructure::GetCellRectInsideSeparators(cell);
    const CSRect parts = splitPoint.GetPartsRect(SPK_BlackSeparator | SPK_ThinObject);
    auto lines = context.GetParams().Lines->FindInRect<CLineFragment>(
        CSRect(rect.Left, splitPoint.GetTop(), rect.Right, splitPoint.GetBottom()));
    return std::ranges::any_of(lines, [&](const CLineFragment* line) {
        const CSRect& lineRect = line->GetRect();
        const int margin = (lineRect.Height() + 9) / 10;
        return line->GetTextQuality() >= 819 && lineRect.Intersects(rect) && lineRect.Top + margin <= parts.Top &&
            parts.Bottom <= lineRect.Bottom - margin &&
            GetSplitPointLengthByKindsInInterval(
                splitPoint, ExplicitKindsWithThinObjects, {lineRect.Left, lineRect.Right}) <= lineRect.Width() / 2;
    });
}

// How many lines in the left header of one structure the rows of the other one cut.
int scoreCutLabels(const CContext& context, const CTableStructure& structure, const CTableStructure& other) {
    // The two structures have different parts here: the other one supplies the left header that
    // bounds the labels, while the cuts come from the first argument.
    if (other.GetHeaderKind() != THM_VexlorModel || other.GetLeftHeaderColumnsCount() == 0)
        return 0;
    int count = 0;
    for (const CTableSplitPoint* split : structure.GetGrid().GetHorzSplits()) {
        for (const CTableCell* cell : split->GetSegments().CellsBefore)
            count +=
                cell->GetRight() <= other.GetBodyRect().Left && isTextLineCut(context, *cell, split->GetSplitPoint());
    }
    // Five cut lines give the full score, and two give about 40 points.
    return ConvertToPoints(RisingQuality(count, {0, 5}), 100);
}

int countEmptyLabels(const CTableStructure& structure) {
    // With one column there is no vertical cut, and First below would have nothing to return.
    if (structure.GetColumnsCount() < 2)
        return 0;
    const CCells& cells = structure.GetGrid().GetVertSplits().First()->GetSegments().CellsBefore;
    // The first cell stands over the labels and is not counted. The min keeps the start of the
    // range from passing its end.
    return static_cast<int>(std::count_if(std::min(cells.begin() + 1, cells.end()), cells.end(),
        [](const CTableCell* cell) { return cell->GetLines().IsEmpty(); }));
}

}

int CompareByStub(const CTableStructuresComparison& comparison, TStubComparisonMode mode) {
    const CContext& context = comparison.Context;
    const CTableStructure& first = comparison.Pair.GetFirst();
    const CTableStructure& second = comparison.Pair.GetSecond();
    // Lines cut by the rows of the second structure speak for the first one, and the other way
    // round.
    if (mode == SCM_HorzTextCutInsideLeftVexlorHeader)
        return scoreCutLabels(context, second, first) - scoreCutLabels(context, first, second);
    // Both grids must be the same in rows and columns, so that a different count can come only
    // from the way cells are joined. The mode is a weak sign, limited to 10 points either way.
    if (mode == SCM_EmptyCellsCountInsideFirstColumn)
        return comparison.Pair.HaveSameSplitPoints(true) && comparison.Pair.HaveSameSplitPoints(false)
            ? std::clamp(countEmptyLabels(second) - countEmptyLabels(first), -10, 10)
            : 0;
    if (context.GetParams().LineHeight < 1)
        return 0;
    return CompareBothWays(
        comparison, [&](const CTableStructuresPair& pair) { return scoreCutStubCells(context, pair, mode); });
}

}
