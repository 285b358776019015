/*
 * Rates whether the larger of two tables is a sound continuation of the smaller one, above and
 * below it or at its sides. Both public methods line up the cuts of the two tables with
 * buildSplitPairs and add up a score for each pair, taken from the cells along the cut. A cut of
 * the larger table gains where it parts text and loses where it runs through text or past empty
 * cells. Cuts that just the smaller table has mostly count against the larger one. The text
 * heights of both tables set the tolerance for all comparisons of position.
 */
#include "Finders/Tables/ContinuationBonusCalculator.h"

#include <algorithm>
#include <LineFragment.h>
#include <Rational.h>
#include <TextExtents.h>

namespace Folian::TablesExtractor {

namespace {

// Limits the sum over the split pairs on both sides of zero.
constexpr int MaxBonus = 64;

using CSplits = Kst::CArray<const CTableSplitPoint*>;
using CCells = Kst::CArray<const CTableCell*>;

// The cuts of a direction in their order, with the borders.
CSplits getSplits(const CTableGridStructure& grid, bool areVertical) {
    CSplits splits;
    // A grid may lack a border; the list then begins or ends with an inner cut, or is empty.
    if (const CTableSplitPoint* const first = areVertical ? grid.GetLeftBorder() : grid.GetTopBorder())
        splits.Add(first);
    for (const CTableSplitPoint* split : areVertical ? grid.GetVertSplits() : grid.GetHorzSplits())
        splits.Add(split);
    if (const CTableSplitPoint* const last = areVertical ? grid.GetRightBorder() : grid.GetBottomBorder())
        splits.Add(last);
    return splits;
}

int getThickness(const CTableSplitPoint& split) {
    // Asked for horizontal cuts alone, where the height of the band is its extent across the cut.
    return split.GetSplitPoint().GetCommonBand().Height();
}

bool hasContent(const CTableCell* cell) {
    return !cell->GetContentRect().IsEmpty();
}

// The columns of the table on one side of x. One that x cuts counts when no text of it reaches over x.
int countColumnsBeside(const CTableStructure& table, int x, bool isBefore) {
    // When x lies at or beyond the edge of the table, no column is left on that side.
    if (isBefore ? x <= table.GetRect().Left : x >= table.GetRect().Right)
        return 0;
    int count = 0;
    const CTableSplitPoint* nearest = nullptr;
    // Cuts up to x each close a column; of the others the nearest is kept. With cuts at 100, 200,
    // 300 and x = 250, the columns before x are two, and the cut at 300 leads to the third, which
    // x runs through.
    for (const CTableSplitPoint* split : table.GetGrid().GetVertSplits()) {
        const CSRect& rect = split->GetSplitPoint().GetRect();
        if (isBefore ? rect.Left <= x : rect.Right >= x)
            count++;
        else if (nearest == nullptr ||
            (isBefore ? rect.Left < nearest->GetSplitPoint().GetRect().Left
                      : rect.Right > nearest->GetSplitPoint().GetRect().Right))
            nearest = split;
    }
    if (nearest == nullptr)
        return count;
    // The cells between x and the nearest cut form the column in question. In the example it
    // counts as the third if none of its text reaches beyond 250.
    const CCells& cells = isBefore ? nearest->GetSegments().CellsBefore : nearest->GetSegments().CellsAfter;
    const bool isCut = std::ranges::any_of(cells, [&](const CTableCell* cell) {
        return hasContent(cell) && (isBefore ? cell->GetContentRect().Right > x : cell->GetContentRect().Left < x);
    });
    return isCut ? count : count + 1;
}

// Whether the cell is empty and lies at an edge of the table, without rules at its sides.
bool isOpenEmptyEdgeCell(const CTableCellsStructure& cells, const CTableCell& cell, TTableCellSide side) {
    const Kst::rational share(1, 4);
    // The side is the one where the cut lies, so the edge of the table is looked for at the
    // opposite one: a cell above the cut must lie at the top, one below it at the bottom.
    return IsSameRectSide(cells.GetTableRect(), cell.GetRect(), GetOppositeSide(side)) && !hasContent(&cell) &&
        !cells.IsBorderExplicit(cell, TCS_Left, share) && !cells.IsBorderExplicit(cell, TCS_Right, share);
}

// Whether the cut of the cell is drawn on beyond the interval.
bool hasPartBeyond(const CSplitPoint& split, const CTableCell& cell, int from, int to) {
    const CSRect& rect = cell.GetRect();
    // A part must overlap the cell by more than a quarter of its width: for a cell from 0 to 100
    // it has to begin before 75 and end after 25. A rule of the next cell that reaches in slightly
    // is thereby ignored.
    const int margin = rect.Width() / 4;
    return std::ranges::any_of(split.GetParts(), [&](const CSplitPointPart& part) {
        return (part.Kind & ExplicitKinds) != 0 && part.Rect.Left + margin < rect.Right &&
            rect.Left < part.Rect.Right - margin && (part.Rect.Left < from || part.Rect.Right > to);
    });
}

// What a row cut does to the text at one cell. calculateRowSplitScore turns the kinds, in this
// order, into -1, -5, 5 and 3, except that the last two bring nothing at the lower border of the
// table.
enum TRowCut { RC_Nothing, RC_ThroughText, RC_BetweenTexts, RC_BesideText };

// The tests go from strong to weak: first a rule that runs on beyond the interval, then open empty
// cells at the edge of the table, and then where the text lies.
TRowCut classifyRowCut(const CTableSplitPoint& split, const CTableCell& cell, const CTableCellsStructure& cells,
    int from, int to, bool isInside) {
    // Beside the smaller table, a drawn cut that leaves the interval counts in full even if there
    // is no text around it.
    if (!isInside && hasPartBeyond(split.GetSplitPoint(), cell, from, to))
        return RC_BetweenTexts;
    Kst::CArray<CTableCell*> below;
    cells.GetNeighbourCells(cell, TCS_Bottom, below);
    if (isOpenEmptyEdgeCell(cells, cell, TCS_Bottom) ||
        std::ranges::any_of(
            below, [&cells](const CTableCell* neighbour) { return isOpenEmptyEdgeCell(cells, *neighbour, TCS_Top); }))
        return RC_Nothing;
    CSRect rectBelow;
    for (const CTableCell* neighbour : below) {
        if (hasContent(neighbour))
            rectBelow.UnionRect(neighbour->GetContentRect());
    }
    // Drops text that belongs to the other side. For an interval from 100 to 300, an inside cell
    // loses text that begins at 310, and an outside cell loses text from 120 to 280, but keeps
    // text from 80 to 280, which reaches out of the interval.
    const auto filter = [&](const CSRect& rect) {
        const bool isForeign = isInside ? rect.Right < from || rect.Left > to : from < rect.Left && rect.Right < to;
        return isForeign ? CSRect() : rect;
    };
    const CSRect rect = filter(cell.GetContentRect());
    rectBelow = filter(rectBelow);
    // The text above reaches below the cut, or the text below begins above it.
    if ((!rect.IsEmpty() && split.GetPosition() < rect.Bottom) ||
        (!rectBelow.IsEmpty() && rectBelow.Top < split.GetPosition()))
        return RC_ThroughText;
    return !rect.IsEmpty() && !rectBelow.IsEmpty() ? RC_BetweenTexts
        : !rect.IsEmpty() || !rectBelow.IsEmpty()  ? RC_BesideText
                                                   : RC_Nothing;
}

}

CContinuationBonusCalculator::CContinuationBonusCalculator(
    const CTableStructure& large, const CTableStructure& small, int)
    : large(large), small(small), tolerance((large.GetTextHeight() + small.GetTextHeight()) / 2) {
}

int CContinuationBonusCalculator::CalculateVerticalBonus() const {
    const CSRect& largeRect = large.GetRect();
    const CSRect& smallRect = small.GetRect();
    // The thickest drawn border of both tables on a side decides how much the edges may differ: 15
    // gives a margin of 2. Without a drawn border the margin is 0.
    const auto getBorderMargin = [this](TTableCellSide side) {
        int margin = 0;
        for (const CTableStructure* table : {&large, &small}) {
            const CTableSplitPoint* const border = table->GetGrid().GetBorder(side);
            if (IsDrawn(border))
                margin = std::max(margin, (getThickness(*border) + 1) / 8);
        }
        return margin;
    };
    // The larger table gains nothing above or below, so there is nothing to rate.
    if (largeRect.Top + getBorderMargin(TCS_Top) >= smallRect.Top &&
        smallRect.Bottom >= largeRect.Bottom - getBorderMargin(TCS_Bottom))
        return 0;

    int outerRowsCount = 0;
    int rowTop = largeRect.Top;
    const auto addRow = [&](int rowBottom) {
        const int middle = (rowTop + rowBottom) / 2;
        // A row counts as outer when its middle lies above or below the smaller table, so a row
        // that overlaps it slightly still counts.
        outerRowsCount += middle < smallRect.Top || middle >= smallRect.Bottom;
        rowTop = rowBottom;
    };
    for (const CTableSplitPoint* split : large.GetGrid().GetHorzSplits())
        addRow(split->GetPosition());
    // The last row has no cut below it, so the edge of the table closes it.
    addRow(largeRect.Bottom);

    CSplitPairs pairs;
    buildSplitPairs(true, pairs);
    int bonus = 0;
    for (const auto& [largeSplit, smallSplit] : pairs) {
        // The larger table has lost this cut. What the cut is worth in the smaller one is
        // subtracted, up to 3 for each outer row: with two outer rows, a score of 20 costs 6. A
        // negative score raises the bonus instead.
        if (largeSplit == nullptr) {
            bonus -= std::min(
                calculateColumnSplitScore(*smallSplit, small.GetCells(), largeRect.Top, largeRect.Bottom, false, false),
                3 * outerRowsCount);
        } else if (smallSplit != nullptr) {
            // A shared cut is rated where it goes on, above and below the smaller table. The flags
            // mark the end next to that table: the end of the upper stretch, the beginning of the
            // lower one.
            bonus +=
                calculateColumnSplitScore(*largeSplit, large.GetCells(), largeRect.Top, smallRect.Top, false, true) +
                calculateColumnSplitScore(
                    *largeSplit, large.GetCells(), smallRect.Bottom, largeRect.Bottom, true, false);
        } else {
            // The smaller table doesn't have this cut, so it is rated over that table's own
            // height, where the text shows whether it is justified.
            bonus +=
                calculateColumnSplitScore(*largeSplit, large.GetCells(), smallRect.Top, smallRect.Bottom, false, false);
        }
    }
    return std::clamp(bonus, -MaxBonus, MaxBonus);
}

int CContinuationBonusCalculator::CalculateHorizontalBonus() const {
    const CSRect& smallRect = small.GetRect();
    const int outerColumnsCount =
        countColumnsBeside(large, smallRect.Left, true) + countColumnsBeside(large, smallRect.Right, false);
    // With no column to gain at the sides, what remains to ask is whether the smaller table would
    // cut through lines.
    if (outerColumnsCount == 0)
        return countLinesOverSides();

    const auto isWeak = [this](const CTableSplitPoint& split) {
        // For a text height of 20, an undrawn cut is weak up to a thickness of 10, as the white
        // between two lines of text may well be.
        return !split.IsDrawn() && getThickness(split) <= large.GetTextHeight() / 2;
    };
    CSplitPairs pairs;
    buildSplitPairs(false, pairs);
    int bonus = 0;
    for (const auto& [largeSplit, smallSplit] : pairs) {
        if (largeSplit == nullptr) {
            // Losing a cut costs 3 for each outer column, but 12 at most: one column makes -3,
            // four or more make -12. Weak cuts are lost for free.
            if (!isWeak(*smallSplit))
                bonus += std::max(-3 * outerColumnsCount, -12);
            continue;
        }
        // A cut that the smaller table lacks is rated across its width, a shared one at its sides.
        const bool isInside = smallSplit == nullptr;
        const int score =
            calculateRowSplitScore(*largeSplit, large.GetCells(), smallRect.Left, smallRect.Right, isInside);
        // A weak shared cut can add to the bonus but not lower it, as its bad score says little.
        if (isInside || score >= 1 || !isWeak(*largeSplit))
            bonus += score;
    }
    return std::clamp(bonus, -MaxBonus, MaxBonus);
}

// Counts the lines of the first and last column that the smaller table would cut.
int CContinuationBonusCalculator::countLinesOverSides() const {
    const CTableGridStructure& grid = large.GetGrid();
    const CSRect& smallRect = small.GetRect();
    int count = 0;
    for (const bool isFirst : {true, false}) {
        const int x = isFirst ? smallRect.Left : smallRect.Right;
        // A side counts if the larger table extends beyond the smaller one by more than a text
        // height.
        if (isFirst ? large.GetRect().Left >= x - large.GetTextHeight()
                    : large.GetRect().Right <= x + large.GetTextHeight())
            continue;
        CCells cells;
        // Picks the cells of the outer column: all cells if there is no inner cut, else those
        // along the border, or, without a border, those up to the first or last cut together with
        // the ones that run across it.
        if (grid.GetVertSplits().IsEmpty()) {
            for (const CTableCell* cell = large.GetCells().GetFirstCell(); cell != nullptr;
                 cell = large.GetCells().GetNextCell(*cell))
                cells.Add(cell);
        } else if (const CTableSplitPoint* const border = isFirst ? grid.GetLeftBorder() : grid.GetRightBorder()) {
            cells = isFirst ? border->GetSegments().CellsAfter : border->GetSegments().CellsBefore;
        } else {
            const CTableSplitSegments& segments =
                (isFirst ? grid.GetVertSplits().First() : grid.GetVertSplits().Last())->GetSegments();
            cells = isFirst ? segments.CellsBefore : segments.CellsAfter;
            cells.Append(segments.CellsAcross);
        }
        for (const CTableCell* cell : cells) {
            const int center = (cell->GetRect().Top + cell->GetRect().Bottom) / 2;
            // Cells whose middle is above or below the smaller table wouldn't be cut by its side.
            if (center < smallRect.Top || center > smallRect.Bottom)
                continue;
            count += static_cast<int>(std::ranges::count_if(cell->GetLines(),
                [x](const CLineFragment* line) { return line->GetRect().Left < x && x < line->GetRect().Right; }));
        }
    }
    // Each line cut weighs 3, so two lines speak for the larger table with 6.
    return 3 * count;
}

// Splits of both tables

bool CContinuationBonusCalculator::areClose(const CTableSplitPoint& a, const CTableSplitPoint& b) const {
    Kst::Check(a.IsVertical() == b.IsVertical());
    const CShortInterval first = GetExtentAcross(a.GetSplitPoint().GetRect(), a.IsVertical());
    const CShortInterval second = GetExtentAcross(b.GetSplitPoint().GetRect(), a.IsVertical());
    // Both extents may lie apart by less than half the tolerance. With a tolerance of 20, cuts at
    // 100 to 104 and 112 to 115 are close, as 104 > 102; one that begins at 114 is too far.
    return first.Begin < second.End + tolerance / 2 && first.End > second.Begin - tolerance / 2;
}

void CContinuationBonusCalculator::buildSplitPairs(bool areVertical, CSplitPairs& pairs) const {
    const CSplits largeSplits = getSplits(large.GetGrid(), areVertical);
    const CSplits smallSplits = getSplits(small.GetGrid(), areVertical);
    int i = 0;
    int j = 0;
    // Walks both sorted lists at once. Close cuts are paired; otherwise the one that comes first
    // is stored alone, so the pairs stay in order of position.
    while (i < largeSplits.Size() && j < smallSplits.Size()) {
        if (areClose(*smallSplits[j], *largeSplits[i]))
            pairs.Add({largeSplits[i++], smallSplits[j++]});
        else if (largeSplits[i]->GetPosition() < smallSplits[j]->GetPosition())
            pairs.Add({largeSplits[i++], nullptr});
        else
            pairs.Add({nullptr, smallSplits[j++]});
    }
    // Of the next two loops at most one has cuts left, since the first ends with either list used
    // up.
    for (; j < smallSplits.Size(); j++)
        pairs.Add({nullptr, smallSplits[j]});
    const CShortInterval largeExtent = GetExtentAcross(large.GetRect(), areVertical);
    const CShortInterval smallExtent = GetExtentAcross(small.GetRect(), areVertical);
    const CTableSplitPoint* const farBorder = small.GetGrid().GetBorder(areVertical ? TCS_Right : TCS_Bottom);
    for (; i < largeSplits.Size(); i++) {
        // Cuts of the larger table behind the smaller one are left out, unless they are close to
        // its far border.
        if (largeSplits[i]->GetPosition() < smallExtent.End ||
            (farBorder != nullptr && areClose(*largeSplits[i], *farBorder)))
            pairs.Add({largeSplits[i], nullptr});
    }

    // Must come before the lone cuts are sorted out, as a cut outside the common extent may still
    // find its partner here.
    rearrange(pairs);
    const int begin = std::max(largeExtent.Begin, smallExtent.Begin);
    const int end = std::min(largeExtent.End, smallExtent.End);
    // Runs backwards because it deletes. Lone cuts outside the extent that both tables share have
    // nothing to be compared with; complete pairs stay wherever they lie.
    for (int k = pairs.Size() - 1; k >= 0; k--) {
        const auto [largeSplit, smallSplit] = pairs[k];
        if (largeSplit != nullptr && smallSplit != nullptr)
            continue;
        const int position = (largeSplit != nullptr ? largeSplit : smallSplit)->GetPosition();
        if (position < begin || position > end)
            pairs.DeleteAt(k);
    }
}

// Pairs every split with the nearest one. Each move brings two splits closer or removes a pair, so it ends.
void CContinuationBonusCalculator::rearrange(CSplitPairs& pairs) const {
    const auto isEmpty = [](const CSplitPair& pair) { return pair.Large == nullptr && pair.Small == nullptr; };
    constexpr auto Large = &CSplitPair::Large;
    constexpr auto Small = &CSplitPair::Small;
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        for (int i = pairs.Size() - 1; i > 0; i--) {
            CSplitPair& a = pairs[i - 1];
            CSplitPair& b = pairs[i];
            // Pairs that lack the same cut, or none, have nothing to exchange.
            if ((a.Large == nullptr) == (b.Large == nullptr) && (a.Small == nullptr) == (b.Small == nullptr))
                continue;
            // Tries the cuts of both tables, each in both directions, until one of the two pairs
            // is used up.
            for (const auto& [moved, other] : {std::pair(Large, Small), std::pair(Small, Large)}) {
                isChanged |= moveSplit(a, b, moved, other);
                if (isEmpty(a) || isEmpty(b))
                    break;
                isChanged |= moveSplit(b, a, moved, other);
                if (isEmpty(a) || isEmpty(b))
                    break;
            }
            // A pair left without cuts is removed, so no entry with two null cuts reaches the
            // callers, which rely on at least one.
            if (isEmpty(b))
                pairs.DeleteAt(i);
            else if (isEmpty(a))
                pairs.DeleteAt(i - 1);
        }
    }
}

// Moves a split to the pair with the nearer partner; two single ones that are close become a pair.
bool CContinuationBonusCalculator::moveSplit(CSplitPair& from, CSplitPair& to,
    const CTableSplitPoint* CSplitPair::*moved, const CTableSplitPoint* CSplitPair::*other) const {
    // A cut can move if the target lacks one of its table and holds a close one of the other
    // table.
    if (from.*moved == nullptr || to.*moved != nullptr || to.*other == nullptr ||
        !areClose(*(to.*other), *(from.*moved)))
        return false;
    // A lone cut stays where it is and draws the partner over, which leaves the target empty for
    // rearrange to remove.
    if (from.*other == nullptr) {
        from.*other = std::exchange(to.*other, nullptr);
        return true;
    }
    const int position = (from.*moved)->GetPosition();
    // An equal distance isn't enough, or cuts could go back and forth without end. A cut at 100
    // leaves a partner at 108 for one at 97, since 3 < 8.
    if (std::abs((to.*other)->GetPosition() - position) >= std::abs((from.*other)->GetPosition() - position))
        return false;
    to.*moved = std::exchange(from.*moved, nullptr);
    return true;
}

// Scores

// Whether the neighbours in the rows of the cell hold nothing, all up to the edge of the smaller table if asked so.
bool CContinuationBonusCalculator::isEmptyTowards(
    const CTableCellsStructure& cells, const CTableCell& cell, TTableCellSide side, bool untilEdge) const {
    // Serves as queue and as record of the visited cells. It grows during the loop, hence the
    // index instead of iterators.
    CCells reached = {&cell};
    for (int i = 0; i < reached.Size(); i++) {
        const CSRect& rect = reached[i]->GetRect();
        // This cell already reaches the edge of the smaller table, so its neighbours lie outside
        // and aren't asked.
        if (untilEdge && (side == TCS_Left ? rect.Left <= small.GetRect().Left : rect.Right >= small.GetRect().Right))
            continue;
        Kst::CArray<CTableCell*> neighbours;
        cells.GetNeighbourCells(*reached[i], side, neighbours);
        for (const CTableCell* neighbour : neighbours) {
            // A neighbour that extends above or below the cell belongs to other rows as well, so
            // its text proves nothing for this one.
            if (neighbour->GetRect().Top < cell.GetRect().Top || neighbour->GetRect().Bottom > cell.GetRect().Bottom)
                continue;
            if (hasContent(neighbour))
                return false;
            // Without untilEdge the search ends with the direct neighbours. Otherwise a cell
            // reached by two ways is queued once.
            if (untilEdge && std::ranges::find(reached, neighbour) == reached.end())
                reached.Add(neighbour);
        }
    }
    return true;
}

// Rates a column cut between two heights: text with a counterpart across the cut adds to the
// score, empty surroundings and lines that run over the cut lower it.
int CContinuationBonusCalculator::calculateColumnSplitScore(const CTableSplitPoint& split,
    const CTableCellsStructure& cells, int from, int to, bool isNearFrom, bool isNearTo) const {
    const CTableSplitSegments& segments = split.GetSegments();
    const CSplitPoint& splitPoint = split.GetSplitPoint();
    // Nothing to rate on an empty stretch, or at a cut with cells on one side alone, such as an
    // outer border.
    if (to <= from ||
        (segments.CellsAcross.IsEmpty() && (segments.CellsBefore.IsEmpty() || segments.CellsAfter.IsEmpty())))
        return 0;
    const auto isCounted = [&](const CTableCell* cell) {
        // Cells must lie within the stretch, but may stick out by half the tolerance at each end.
        return cell->GetRect().Top >= from - tolerance / 2 && cell->GetRect().Bottom <= to + tolerance / 2;
    };
    const auto isNear = [&](const CTableCell* cell) {
        // Near cells are those that touch the end of the stretch next to the smaller table, if the
        // caller has named one.
        return (isNearFrom && std::abs(cell->GetRect().Top - from) < tolerance) ||
            (isNearTo && std::abs(cell->GetRect().Bottom - to) < tolerance);
    };

    int filledCount = 0;
    int nearFilledCount = 0;
    int emptyCount = 0;
    const auto addCells = [&](const CCells& side, TTableCellSide otherSide) {
        for (const CTableCell* cell : side) {
            if (!isCounted(cell))
                continue;
            if (hasContent(cell)) {
                // Text speaks for the cut when there is also text across it, anywhere up to the
                // edge of the smaller table. A filled cell facing emptiness counts neither way.
                if (!isEmptyTowards(cells, *cell, otherSide, true)) {
                    filledCount++;
                    nearFilledCount += isNear(cell);
                }
            } else if (!splitPoint.CoversInterval(cell->GetRect().Top, cell->GetRect().Bottom, 0, ExplicitKinds)) {
                // An empty cell beside the undrawn cut counts against it if its direct neighbours
                // across are empty too.
                emptyCount += isEmptyTowards(cells, *cell, otherSide, false);
            }
        }
    };
    addCells(segments.CellsBefore, TCS_Right);
    addCells(segments.CellsAfter, TCS_Left);

    int crossedCount = 0;
    int nearCrossedCount = 0;
    for (const CTableCell* cell : segments.CellsAcross) {
        const bool isCrossed =
            isCounted(cell) && std::ranges::any_of(cell->GetLines(), [&split](const CLineFragment* line) {
                const CSRect& rect = line->GetRect();
                // The cut must hit the line itself; text that stays on one side of the cut within
                // a cell across it does no harm.
                return !rect.IsEmpty() && rect.Left <= split.GetPosition() && split.GetPosition() < rect.Right;
            });
        crossedCount += isCrossed;
        nearCrossedCount += isCrossed && isNear(cell);
    }

    // Beyond the smaller table each filled cell brings 3 and a near one 1 more, so four with one
    // near make 13. Without a near end, four make just 2.
    int score =
        isNearFrom || isNearTo ? std::min(3 * filledCount + nearFilledCount, 60) : std::min(filledCount / 2, 30);
    score -= std::min(emptyCount, 100);
    const bool isDrawn = splitPoint.CoversInterval(from, to, 0, ExplicitKinds);
    // Cuts with a white rectangle among their parts are spared. For others a crossing line costs
    // 6, or 2 where a rule is drawn, and 1 more if its cell is near.
    if ((splitPoint.GetPartKinds() & SPK_WhiteRect) == 0)
        score -= nearCrossedCount + (isDrawn ? 2 : 6) * crossedCount;
    // Zero and losses stay as they are. A gain of 13 becomes 26 if the stretch counts as drawn,
    // but 6 if the cut is drawn elsewhere and not here.
    return score < 1                                          ? score
        : isDrawn                                             ? 2 * score
        : splitPoint.HasPartsOutside(from, to, ExplicitKinds) ? score / 2
                                                              : score;
}

int CContinuationBonusCalculator::calculateRowSplitScore(
    const CTableSplitPoint& split, const CTableCellsStructure& cells, int from, int to, bool isInside) const {
    const CTableSplitSegments& segments = split.GetSegments();
    const CSplitPoint& splitPoint = split.GetSplitPoint();
    const int position = split.GetPosition();
    const auto isCounted = [&](const CTableCell* cell) {
        const int center = (cell->GetRect().Left + cell->GetRect().Right) / 2;
        // The middle of a cell decides its side, so a cell over the edge of the interval counts
        // either inside or outside.
        return (from < center && center < to) == isInside;
    };
    int score = 0;
    // Cells below the cut alone: it is the upper border, which can lose but not gain. An empty
    // cell costs 1, text that rises above the cut costs 5.
    if (segments.CellsAcross.IsEmpty() && segments.CellsBefore.IsEmpty()) {
        for (const CTableCell* cell : segments.CellsAfter) {
            if (isCounted(cell))
                score -= !hasContent(cell) ? 1 : cell->GetContentRect().Top < position ? 5 : 0;
        }
    } else {
        // At the lower border no text can follow, so cells with text bring nothing there, though
        // losses still count.
        const bool isLast = segments.CellsAcross.IsEmpty() && segments.CellsAfter.IsEmpty();
        for (const CTableCell* cell : segments.CellsBefore) {
            if (!isCounted(cell))
                continue;
            switch (classifyRowCut(split, *cell, cells, from, to, isInside)) {
            case RC_Nothing:
                score -= 1;
                break;
            case RC_ThroughText:
                score -= 5;
                break;
            case RC_BetweenTexts:
                score += isLast ? 0 : 5;
                break;
            case RC_BesideText:
                score += isLast ? 0 : 3;
                break;
            }
        }
        for (const CTableCell* cell : segments.CellsAcross) {
            // Unlike the other cells, one across the cut is inside when it lies in the interval as
            // a whole.
            if ((cell->GetRect().Left >= from && cell->GetRect().Right <= to) != isInside)
                continue;
            const CSRect& content = cell->GetContentRect();
            // Text on both sides of the cut costs 5. Otherwise 1 is lost if the text lies on the
            // side being rated; outside, this includes empty cells.
            if (hasContent(cell) && content.Top < position && position < content.Bottom)
                score -= 5;
            else if ((hasContent(cell) && content.Right < to && content.Left > from) == isInside)
                score -= 1;
        }
    }
    // Losses end at -12, so one bad cut can't outweigh all the others.
    if (score < 1)
        return std::max(score, -12);
    score = std::min(score, 16);
    const Kst::rational mostly(3, 4);
    // A rule that goes on beyond the smaller table is the strongest sign: a score of 5 becomes 20
    // for a black one and 10 for a gradient. If the rule mostly follows the width of the smaller
    // table without going on, the same 5 shrinks to 1 or 2, as the rule then seems to end with
    // that table. Gains are limited to 16 before this, so a single cut reaches 64 at most.
    return isInside                                                          ? score
        : isRuleContinued(split, from, to, SPK_BlackSeparator)               ? 4 * score
        : isRuleContinued(split, from, to, SPK_GradientSeparator)            ? 2 * score
        : splitPoint.CoversInterval(from, to, mostly, SPK_BlackSeparator)    ? std::min(score, 1)
        : splitPoint.CoversInterval(from, to, mostly, SPK_GradientSeparator) ? std::min(score, 2)
                                                                             : score;
}

// Whether the rule goes on into the column before the interval.
bool CContinuationBonusCalculator::isRuleContinued(
    const CTableSplitPoint& split, int from, int to, unsigned kinds) const {
    if (!split.GetSplitPoint().HasPartsOutside(from, to, kinds))
        return false;
    const CTableCell* nearest = nullptr;
    int nearestCenter = 0;
    const CTableSplitSegments& segments = split.GetSegments();
    for (const CCells* cells : {&segments.CellsBefore, &segments.CellsAfter, &segments.CellsAcross}) {
        for (const CTableCell* cell : *cells) {
            const int center = (cell->GetRect().Left + cell->GetRect().Right) / 2;
            // Cells whose middle is within the interval, or less than a quarter of the tolerance
            // outside, are passed over.
            if ((center < from - tolerance / 4 && (nearest == nullptr || center > nearestCenter)) ||
                (center > to + tolerance / 4 && (nearest == nullptr || center < nearestCenter))) {
                nearest = cell;
                nearestCenter = center;
            }
        }
    }
    // The cell found must lie before the interval, and the rule has to cover the stretch from its
    // left edge to the interval; a cell behind the interval gives false.
    return nearest != nullptr && nearestCenter < from - tolerance / 4 &&
        split.GetSplitPoint().CoversInterval(nearest->GetRect().Left, from, Kst::rational(1, 6), kinds);
}

}
