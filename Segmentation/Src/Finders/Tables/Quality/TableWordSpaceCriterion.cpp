// Whether the spaces between the words of a cell are as wide as the gaps between cells.

#include "Finders/Tables/Quality/TableStructureCriteria.h"

#include <algorithm>
#include <climits>
#include <Histogram.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CMeasures = CTableStructureMeasures;
using CRange = CQualityRange<long long>;
using CRatioRange = CQualityRange<Kst::rational>;

// Qualities out of 1024. The first two are the least quality of a word that is lower than a line,
// for intricate and for plain letters. The last is joined to the ratios in RateCellsWordSpace, so
// that these alone cannot bring the result to zero.
const CQuality MinWordQuality = 307;
const CQuality MinPlainWordQuality = 661;
const CQuality SpacesFloor = 558;

bool isKeyValueTable(const CMeasures& table) {
    return table.HasModel(1u << TSM_KeyValueTableModel);
}

// Whether most of the common border of two cells is drawn.
bool isBorderDrawn(const CTableSplitPoint* border, const CTableCell& a, const CTableCell& b) {
    // Only the rows that both cells share are looked at. For cells from 100 to 200 and from 150 to
    // 300, three quarters of the stretch from 150 to 200 must be drawn.
    Kst::Check(border != nullptr);
    return border->GetSplitPoint().CoversInterval(
        std::max(a.GetTop(), b.GetTop()), std::min(a.GetBottom(), b.GetBottom()), Kst::rational(3, 4), ExplicitKinds);
}

// The rectangle around the lines of a cell that the other one does not have.
CSRect getOwnLinesRect(const CTableCell& cell, const CTableCell& other) {
    CSRect rect;
    for (CLineFragment* line : cell.GetLines()) {
        if (other.GetLines().Find(line) == -1)
            rect.UnionRect(line->GetRect());
    }
    return rect;
}

// Looks only to the left of each cell, so that a pair of neighbours gives one gap and not two.
// Pairs with a drawn border are left out, since a rule parts them however narrow the white is.
void collectColumnGaps(const CMeasures& table, Kst::CArray<int>& gaps) {
    Kst::CFastArray<CTableCell*, 16> neighbours;
    for (const CTableCell* cell : table.Cells) {
        if (cell->GetLinesRect().IsEmpty())
            continue;
        table.Structure.GetCells().GetNeighbourCells(*cell, TCS_Left, neighbours);
        for (const CTableCell* neighbour : neighbours) {
            if (isBorderDrawn(CTableCellsStructure::GetBorderSplit(*neighbour, TCS_Right), *cell, *neighbour))
                continue;
            CSRect text = cell->GetLinesRect();
            CSRect neighbourText = neighbour->GetLinesRect();
            // A line that belongs to both cells makes their rectangles overlap and would hide the
            // gap, so the shared lines are taken out first. Texts that still overlap give a gap of
            // 0.
            if (text.Intersects(neighbourText)) {
                text = getOwnLinesRect(*cell, *neighbour);
                neighbourText = getOwnLinesRect(*neighbour, *cell);
            }
            gaps.Add(std::max(0, text.Left - neighbourText.Right));
        }
    }
}

// The widest space between a word and the next one at its right.
int getWidestWordSpace(const CMeasures& table, const CTableCell& cell) {
    const int lineHeight = table.GetKnownLineHeight(0);
    const CQuality minQuality = HasIntricateLetters(static_cast<TLanguageKind>(table.Params.LanguageKind))
        ? MinWordQuality
        : MinPlainWordQuality;
    Kst::CFastArray<const CWordFragment*, 64> words;
    for (const CLineFragment* line : cell.GetLines()) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            const int overlap = std::min(word->GetRight(), cell.GetRight()) - std::max(word->GetLeft(), cell.GetLeft());
            // Less than half a line height of the word may lie outside the cell. With a line
            // height of 20, a word 50 wide needs more than 40 inside.
            if (std::max(overlap, 0) > word->GetRect().Width() - lineHeight / 2)
                words.Add(word.Ptr());
        }
    }
    const bool isDigitalPage = table.Params.IsDigitalPage;
    int widest = 0;
    for (const CWordFragment* word : words) {
        // A doubtful word is dropped only if it is also lower than a line; a high one is kept
        // whatever its quality.
        if (word->GetQuality() < minQuality && word->GetRect().Height() < lineHeight)
            continue;
        const CWordFragment* nearest = nullptr;
        int nearestGap = INT_MAX;
        for (const CWordFragment* other : words) {
            if (other == word || !OverlapVertically(other->GetRect(), word->GetRect()))
                continue;
            const int gap = other->GetLeft() - word->GetRight();
            // Word boxes of a digital page may overlap, so there the centres are compared, both
            // doubled to stay in integers. Elsewhere the other word must begin at or after the end
            // of this one.
            const bool isAtRight =
                isDigitalPage ? other->GetLeft() + other->GetRight() >= word->GetLeft() + word->GetRight() : gap >= 0;
            if (!isAtRight)
                continue;
            // Can be true only on a digital page, since elsewhere isAtRight already asks for a gap
            // of at least 0.
            if (gap < 0)
                break;
            if (gap < nearestGap) {
                nearest = other;
                nearestGap = gap;
            }
        }
        // The nearest word decides alone: if it is not a text word, no further one is tried. The
        // result stays 0 when no pair is found, and the caller skips such a cell.
        if (nearest != nullptr && table.IsTextWord(*nearest, true))
            widest = std::max(widest, nearestGap);
    }
    return widest;
}

// The smaller of the mean gaps to the text at the left and at the right; 0 without any.
Kst::rational getMeanNeighbourGap(const CMeasures& table, const CTableCell& cell) {
    const CSRect& text = table.GetTextBox(cell);
    if (text.IsEmpty())
        return 0;
    Kst::CFastArray<CTableCell*, 16> neighbours;
    // The count goes out beside the mean, because a mean of 0 can come from touching texts as well
    // as from having no neighbour to measure.
    const auto getMean = [&](TTableCellSide side, int& count) {
        table.Structure.GetCells().GetNeighbourCells(cell, side, neighbours);
        int sum = 0;
        count = 0;
        for (const CTableCell* neighbour : neighbours) {
            const CSRect& other = table.GetTextBox(*neighbour);
            if (other.IsEmpty() ||
                isBorderDrawn(
                    CTableCellsStructure::GetBorderSplit(*neighbour, GetOppositeSide(side)), cell, *neighbour))
                continue;
            sum += std::max(0, side == TCS_Left ? text.Left - other.Right : other.Left - text.Right);
            count++;
        }
        return count == 0 ? Kst::rational(0) : Kst::rational(sum, count);
    };
    int leftCount = 0;
    int rightCount = 0;
    const Kst::rational left = getMean(TCS_Left, leftCount);
    const Kst::rational right = getMean(TCS_Right, rightCount);
    // A side without a measured neighbour must not win with its 0. Gaps of 30 and 50 at the left
    // and 24 at the right give min(40, 24) = 24; with no neighbour at the right the answer is 40.
    if (leftCount > 0 && rightCount > 0)
        return std::min(left, right);
    return leftCount > 0 ? left : right;
}

// How many times a gap between columns must be wider than a space between words.
CRatioRange getRatioRange(const CMeasures& table) {
    // The lower ends are negative, so that a ratio of 0 still lies inside the range and keeps some
    // quality, more of it in a table with many cells. For 10 cells a ratio of 0 is 40 of 41 steps
    // up the range when rows and columns are drawn, but 10 of 12 when neither is and the page is
    // not digital.
    const CSplitsLengths rows(table.GetHorzSplits(), ExplicitKinds);
    const CSplitsLengths columns(table.GetVertSplits(), ExplicitKinds);
    const bool areRowsDrawn = 2 * rows.Drawn > rows.Total;
    const bool areColumnsDrawn = 2 * columns.Drawn > columns.Total;
    const int cellsCount = table.Cells.Size();
    const bool isDigitalPage = table.Params.IsDigitalPage;
    if (areRowsDrawn && areColumnsDrawn)
        return {-4 * cellsCount, isDigitalPage ? Kst::rational(7, 10) : Kst::rational(1)};
    if (areRowsDrawn || areColumnsDrawn)
        return {-cellsCount, isDigitalPage ? Kst::rational(1) : Kst::rational(3, 2)};
    if (isKeyValueTable(table))
        return {Kst::rational(-cellsCount, 2), {3, 2}};
    return {-cellsCount, isDigitalPage ? 1 : 2};
}

// Whether the gaps between the columns are wide enough at all.
CQuality rateColumnGaps(const CMeasures& table, Kst::CArray<int>& gaps, int usualGap) {
    const int height = table.Structure.GetRect().Height();
    const int rulesLength = CSplitsLengths(table.GetVertSplits(), SPK_BlackSeparator).Drawn;
    // Nothing is rated without a usual gap, or when black rules fill more than two thirds of the
    // vertical splits. For a height of 300 and 3 splits that is more than 600 pixels.
    if (usualGap == -1 || rulesLength > 2 * height * table.GetVertSplits().Size() / 3)
        return CQuality::BestQuality;
    const int lineHeight = table.GetKnownLineHeight(0);
    const int cellsCount = table.Cells.Size();
    const bool isDigitalPage = table.Params.IsDigitalPage;
    // Many rows of digits may stand close together: a little over half a line height is enough,
    // and the median is not asked for.
    if (table.HasModel(1u << TSM_DigitBodyModel) && table.GetHorzSplits().Size() >= 4)
        return RisingQuality(usualGap, {-cellsCount, lineHeight / 2 + 1});
    // The gaps must arrive sorted for the median. With a line height of 24 the median should reach
    // 40, or 32 for key-value tables and digital pages, while the usual gap should reach 24, or 16
    // on digital pages.
    const int medianLimit = (isKeyValueTable(table) || isDigitalPage ? 4 : 5) * lineHeight / 3;
    return RisingQuality(usualGap, {-cellsCount / 2, isDigitalPage ? 2 * lineHeight / 3 : lineHeight}) *
        RisingQuality(GetMedianOfSorted(gaps), {-cellsCount / 2, medianLimit});
}

}

// Compares the widest word space of each cell with three things: the line height, the usual gap of
// the table, and the gaps to the cell's own neighbours. An explicit table needs no white between
// its columns and passes at once.
CQuality RateCellsWordSpace(const CMeasures& table) {
    if (table.IsExplicitTable())
        return CQuality::BestQuality;
    Kst::CFastArray<int, 64> gaps;
    collectColumnGaps(table, gaps);
    // A low quantile, so that the narrower gaps decide and a few wide ones cannot hide them.
    const Kst::rational usualShare = isKeyValueTable(table) ? Kst::rational(2, 5) : Kst::rational(1, 4);
    // -1 stands for no usual gap; a single gap is too little to tell. This call must come before
    // rateColumnGaps, which reads the median from the same array.
    const int usualGap = gaps.Size() >= 2 ? CalculateQuantile(gaps, usualShare) : -1;

    const int lineHeight = table.GetKnownLineHeight(0);
    const int cellsCount = table.Cells.Size();
    // With a line height of 20 the quality falls from 30 to 81 for key-value tables, from 100 to
    // 201 on digital pages and from 60 to 161 elsewhere.
    const CRange spaceRange = isKeyValueTable(table) ? CRange{3 * lineHeight / 2, 4 * lineHeight + 1}
        : table.Params.IsDigitalPage                 ? CRange{5 * lineHeight, 10 * lineHeight + 1}
                                                     : CRange{3 * lineHeight, 8 * lineHeight + 1};
    // Stays at 896 up to 39 cells and rises slowly after that: 99 cells give 95 * 1024 / 100 =
    // 972.
    const CQuality floor(std::max(896, std::max(1, cellsCount - 4) * 1024 / (cellsCount + 1)));
    const CRatioRange ratioRange = getRatioRange(table);
    CQuality spacesQuality = CQuality::BestQuality;
    CQuality ratiosQuality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        const int space = getWidestWordSpace(table, *cell);
        // Also keeps the divisions below from having a zero divisor.
        if (space == 0)
            continue;
        spacesQuality = spacesQuality * (FallingQuality(space, spaceRange) | floor);
        const Kst::rational neighbourGap = getMeanNeighbourGap(table, *cell);
        // A cell without a gap to its neighbours is not held against the usual gap, except in
        // key-value tables. A usual gap of 30 and a space of 10 give a ratio of 3, which is above
        // the upper end of every range.
        if (usualGap != -1 && (neighbourGap != 0 || isKeyValueTable(table)))
            ratiosQuality = ratiosQuality * RisingQuality(Kst::rational(usualGap, space), ratioRange);
        if (neighbourGap != 0)
            ratiosQuality = ratiosQuality * RisingQuality(neighbourGap / space, ratioRange);
    }
    // The floor softens only the ratios; narrow column gaps and very wide spaces lower the result
    // in full.
    return rateColumnGaps(table, gaps, usualGap) * (spacesQuality * (ratiosQuality | SpacesFloor));
}

}
