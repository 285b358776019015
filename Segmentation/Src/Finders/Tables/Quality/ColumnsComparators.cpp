// Comparators of table structures by the cuts between their columns.

#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include <algorithm>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CContext = CTableStructuresComparisonContext;
using CCells = Kst::CArray<const CTableCell*>;
using CCutCell = CTableStructuresPair::CCutCell;
using CStrip = CTableStructuresPair::CStrip;

// Lines rated lower do not count as text in countPartedCells; the value is just above the middle
// of a scale that ends at 1024.
const CQuality MinTextQuality = 513;

// Goes by the language of the whole page, not of the table or the cell.
bool isCjkPage(const CContext& context) {
    return IsCjkLanguageKind(context.GetParams().PageObjects->GetPageInfo()->GetLanguageKind());
}

// Whether the cell lies in a shaded row.
bool isInBand(const CTableStructure& structure, const CTableCell& cell) {
    const Kst::CArray<CTableBand>& bands = structure.GetRowBands();
    return std::ranges::any_of(bands, [&cell](const CTableBand& band) {
        // Both ranges are half-open, so a cell that merely touches a band is outside: a band from
        // 100 to 120 does not hold a cell from 120 to 140. Bands without height are ignored.
        return band.Begin < band.End && cell.GetTop() < band.End && band.Begin < cell.GetBottom();
    });
}

// Whether a cell of the header ends exactly with the column at this side of the cut.
bool hasHeaderCell(const CTableStructure& structure, int index, bool isLeft) {
    const CTableSplits& splits = structure.GetGrid().GetVertSplits();
    // Index -1 stands for the table's left edge and the index after the last split for its right
    // edge, so the outer columns have two bounds like the others.
    const auto getPosition = [&](int i) {
        return i < 0 ? structure.GetLeft() : i == splits.Size() ? structure.GetRight() : splits[i]->GetPosition();
    };
    // For index 0 the left column runs from the table's edge to the first split, and the right
    // column from the first split to the second one or to the right edge.
    const int left = getPosition(isLeft ? index - 1 : index);
    const int right = getPosition(isLeft ? index : index + 1);
    const CTableSplitSegments& segments = splits[index]->GetSegments();
    for (const CTableCell* cell : isLeft ? segments.CellsBefore : segments.CellsAfter) {
        // The first cell that reaches below the top of the body ends the search, so a match must
        // come before it in the list.
        if (cell->GetBottom() > structure.GetBodyRect().Top)
            return false;
        // The edges must be equal, so a header that spans two columns does not count, nor does one
        // that is empty or shaded.
        if (!cell->GetLinesRect().IsEmpty() && !isInBand(structure, *cell) && cell->GetLeft() == left &&
            cell->GetRight() == right)
            return true;
    }
    return false;
}

// How many cells a rule or a wide gap parts from their neighbours.
int countPartedCells(const CContext& context, const CTableStructure& structure, const CTableSplitPoint& split) {
    const CTableCellsStructure& cells = structure.GetCells();
    const CSRect& body = structure.GetBodyRect();
    const bool areSingleMarksSkipped = isCjkPage(context);
    const auto getText = [](const CTableCell& cell) {
        CSRect text;
        for (const CLineFragment* line : cell.GetLines()) {
            // Poorly rated lines are left out, so that specks between two columns do not narrow
            // the gap measured below.
            if (line->GetTextQuality() >= MinTextQuality)
                text.UnionRect(line->GetRect());
        }
        return text;
    };
    int partedCount = 0;
    int closeCount = 0;
    bool isHeaderParted = false;
    for (const CTableCell* cell : split.GetSegments().CellsBefore) {
        // The pair is compared when each cell is the other's single neighbour across the cut. A
        // tall cell beside several rows is passed over, as no one partner belongs to it.
        if (cells.GetNeighboursCount(*cell, TCS_Right) != 1)
            continue;
        const CTableCell& next = cells.GetSingleNeighbour(*cell, TCS_Right);
        if (cells.GetNeighboursCount(next, TCS_Left) != 1)
            continue;
        // Both cells must lie outside the body, so a pair that is half header does not count as
        // header.
        const bool isInHeader = !body.IncludesRect(cell->GetRect()) && !body.IncludesRect(next.GetRect());
        // A drawn border settles the matter, and the text is then not looked at.
        bool isParted = cells.IsBorderCovered(*cell, SPK_BlackSeparator | SPK_ThinObject, TCS_Right, {3, 4});
        if (!isParted) {
            const CSRect text = getText(*cell);
            const CSRect nextText = getText(next);
            // Such pairs enter neither count, because their gap tells nothing about a column.
            if (text.IsEmpty() || nextText.IsEmpty() ||
                (areSingleMarksSkipped && (IsSingleHieroglyphCell(*cell) || IsSingleHieroglyphCell(next))))
                continue;
            const int lineHeight =
                std::max(cell->GetLinesInfo().MedianLineHeight, next.GetLinesInfo().MedianLineHeight);
            // With median line heights of 18 and 20, the gap must be wider than 40.
            isParted = CalculateHorzGap(text, nextText) > 2 * lineHeight;
        }
        (isParted ? partedCount : closeCount)++;
        isHeaderParted = isHeaderParted || (isParted && isInHeader);
    }
    // A parted header vouches for the close pairs below it, if the cut crosses no cell and there
    // are more than 10 of them: 3 parted and 12 close pairs give 15 instead of 3.
    return split.GetSegments().CellsAcross.IsEmpty() && isHeaderParted && closeCount > 10 ? partedCount + closeCount
                                                                                          : partedCount;
}

// Parted pairs speak for the cut and the cells it crosses speak against it: 4 parted and 7 crossed
// give -3. A cut that the header bears out is not charged for crossings, so there the vote stays
// 4.
int voteForSplit(const CContext& context, const CTableStructure& structure, int index) {
    const CTableSplitPoint& split = *structure.GetGrid().GetVertSplits()[index];
    const int partedCount = countPartedCells(context, structure, split);
    // The cut must have header columns on both sides, so the cut at index 0 needs a left header of
    // at least two columns.
    const bool isInLeftHeader =
        structure.GetHeaderKind() == THM_VexlorModel && structure.GetLeftHeaderColumnsCount() > index + 1;
    const bool isShownInHeader = hasHeaderCell(structure, index, true) && hasHeaderCell(structure, index, false);
    const int vote =
        isInLeftHeader || isShownInHeader ? partedCount : partedCount - split.GetSegments().CellsAcross.Size();
    // The limit keeps one cut of a long table from outweighing several others.
    return std::clamp(vote, -10, 10);
}

// Cuts that both structures share do not vote; the sum comes from those without a partner.
// Positive favours the first structure: an extra cut of its own worth 6 and one in the second
// worth -3 give 9.
int compareVotes(const CTableStructuresComparison& comparison) {
    const CTableStructure& first = comparison.Pair.GetFirst();
    const CTableStructure& second = comparison.Pair.GetSecond();
    Kst::CFastArray<CAlignedSplitPoints, 64> aligned;
    AlignSplitPoints(first.GetGrid().GetVertSplits(), second.GetGrid().GetVertSplits(), aligned);
    int votes = 0;
    for (const CAlignedSplitPoints& pair : aligned) {
        // An index of -1 means that the other structure has no matching cut.
        if (pair.Second == -1)
            votes += voteForSplit(comparison.Context, first, pair.First);
        else if (pair.First == -1)
            votes -= voteForSplit(comparison.Context, second, pair.Second);
    }
    return std::clamp(votes, -40, 40);
}

// Rates the text on both sides of a cut; undefined when a side has none.
CQuality rateTextDivision(
    const CContext& context, const CTableStructure& structure, const CTableCell& cell, const CTableSplitPoint& split) {
    CSRect left;
    CSRect right;
    // Each line goes whole to the side where its centre lies. A line that crosses the cut may
    // therefore make the two sides overlap, which is why the distance below is limited to 0.
    for (const CLineFragment* line : cell.GetLines())
        ((line->GetLeft() + line->GetRight()) / 2 >= split.GetPosition() ? right : left).UnionRect(line->GetRect());
    if (left.IsEmpty() || right.IsEmpty())
        return CQuality::UndefinedQuality;
    const CSRect& body = structure.GetBodyRect();
    const CCells& crossed = split.GetSegments().CellsAcross;
    // Crossed cells of the header are left out, as the count is set against the rows of the body.
    const int crossedCount = static_cast<int>(std::ranges::count_if(crossed,
        [&body](const CTableCell* other) { return body.Top <= other->GetTop() && other->GetBottom() <= body.Bottom; }));
    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    // One more than the cuts strictly inside the body, so the division below never has a zero
    // divisor.
    const int rowsCount = 1 + static_cast<int>(std::ranges::count_if(rows, [&body](const CTableSplitPoint* row) {
        return body.Top < row->GetPosition() && row->GetPosition() < body.Bottom;
    }));
    return FallingQuality(
        std::max(right.Left - left.Right, 0), {0, 2 * crossedCount * context.GetParams().LineHeight / rowsCount});
}

// Answers how surely the cut runs through text; undefined when it meets none.
CQuality rateTextCut(const CTableCell& cell, const CTableSplitPoint& split) {
    CQuality quality = CQuality::UndefinedQuality;
    for (const CLineFragment* line : cell.GetLines()) {
        // The right end is excluded: a line from 50 to 90 is cut at 50 and at 89 but not at 90. Of
        // several lines hit, the one with the best text quality counts.
        if (line->GetLeft() <= split.GetPosition() && split.GetPosition() < line->GetRight())
            quality = std::max(quality, line->GetTextQuality());
    }
    return quality;
}

// Goes through the cells that the first structure keeps whole and the second one cuts. A high
// score means that the cuts harm text, so it speaks for the first structure.
int scoreCutText(const CContext& context, const CTableStructuresPair& pair, bool isDivision) {
    const CTableStructure& second = pair.GetSecond();
    int score = 0;
    for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
        const CTableCell& cell = *cutCell.Cell;
        // A shaded row of the second structure is left out, since its cells are often meant to
        // span columns.
        if (isInBand(second, cell))
            continue;
        // The worst cut of a cell counts, so a cell adds at most 10 however many cuts pass through
        // it.
        int best = 0;
        for (const CTableSplitPoint* split : cutCell.VertSplits) {
            const CQuality quality =
                isDivision ? rateTextDivision(context, second, cell, *split) : rateTextCut(cell, *split);
            if (!quality.IsDefined())
                continue;
            const int ruledLength = GetSplitPointLengthByKindsInInterval(
                split->GetSplitPoint(), SPK_BlackSeparator, {cell.GetTop(), cell.GetBottom()});
            // A black rule along the cut excuses it. In a cell 80 high, a rule of 20 halves the
            // points and one of 40 removes them.
            const CQuality openness = FallingQuality(ruledLength, {0, cell.GetRect().Height() / 2});
            best = std::max(best, ConvertToPoints(quality * openness, 10));
        }
        score += best;
    }
    return score;
}

// Scores against the second structure when it cuts currency symbols off.
int scoreCurrencyCuts(const CContext& context, const CTableStructuresPair& pair) {
    const CTableStructuresGeneratorsCommonParams& params = context.GetParams();
    Kst::CArray<CStrip> strips;
    pair.GetStrips(false, strips);
    int score = 0;
    for (const CStrip& strip : strips) {
        // The strip must be one column in the first structure and two in the second, with nothing
        // drawn between them; the outer splits of a strip are its borders.
        if (strip.FirstSplits.Size() != 2 || strip.SecondSplits.Size() != 3 || strip.SecondSplits[1]->IsDrawn())
            continue;
        Kst::CFastArray<CQualityPerPiece, 32> pieces;
        for (const CTableCell* cell : strip.SecondSplits[1]->GetSegments().CellsBefore) {
            // Cells with no line or with several add no piece, so they do not dilute the rating.
            if (cell->GetLines().Size() != 1)
                continue;
            int confidence = 0;
            char16_t symbol = 0;
            const bool isCurrency = RecognizeCurrencySymbol(cell->GetLinesRect(), false, params.PageObjects.Ptr(),
                params.Recognizer.Ptr(), confidence, symbol, nullptr);
            // A cell that is not recognized counts as worst and pulls the strip down. For a
            // recognized one, confidence 40 is still worth nothing and 55 is worth everything.
            pieces.Add({isCurrency ? RisingQuality(confidence, {40, 55}) : CQuality::WorstQuality, 1});
        }
        score += ConvertToPoints(CQuality::CombineQualities(pieces), 100);
    }
    return score;
}

// Whether the body is a grid of rules.
bool hasRuledBody(const CTableStructure& structure) {
    const CSRect& body = structure.GetBodyRect();
    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    const CTableSplits& columns = structure.GetGrid().GetVertSplits();
    return std::ranges::all_of(rows,
               [&body](const CTableSplitPoint* row) {
                   // Rows above the body need no rule. The others, including one right at the top
                   // of the body, must cross no cell and be ruled over nine tenths of the body's
                   // width.
                   return row->GetPosition() < body.Top ||
                       (row->GetSegments().CellsAcross.IsEmpty() &&
                           GetSplitPointLengthByKinds(row->GetSplitPoint(), ExplicitKinds) >= 9 * body.Width() / 10);
               }) &&
        std::ranges::all_of(columns, [&body](const CTableSplitPoint* column) {
            // A column cut may cross header cells but none that lie inside the body, and its rule
            // is measured within the body alone.
            const CCells& crossed = column->GetSegments().CellsAcross;
            return std::ranges::none_of(
                       crossed, [&body](const CTableCell* cell) { return body.IncludesRect(cell->GetRect()); }) &&
                GetSplitPointLengthByKindsInInterval(column->GetSplitPoint(), ExplicitKinds, {body.Top, body.Bottom}) >=
                9 * body.Height() / 10;
        });
}

// Scores against the second structure when it adds a few white cuts to a body that is a grid of rules.
int scoreWhiteSplitsInRuledBody(const CTableStructuresPair& pair) {
    const CTableStructure& first = pair.GetFirst();
    // With fewer than two columns there would be no inner cuts to divide by at the end.
    if (first.GetColumnsCount() < 2 || !hasRuledBody(first))
        return 0;
    Kst::CArray<CStrip> strips;
    pair.GetStrips(false, strips);
    int count = 0;
    for (const CStrip& strip : strips) {
        // Where a strip is not exactly one column of the first structure, the second did not
        // simply add cuts, so the whole comparison is given up.
        if (strip.FirstSplits.Size() != 2)
            return 0;
        // The first and last splits are the borders of the strip; those between them are the added
        // cuts.
        for (int i = 1; i + 1 < strip.SecondSplits.Size(); i++) {
            // A single added cut with anything but white in it voids the score.
            if (strip.SecondSplits[i]->GetSplitPoint().GetPartKinds() != SPK_WhiteGap)
                return 0;
            count++;
        }
    }
    // The added cuts are set against the inner cuts of the first structure. With 21 columns there
    // are 20: one added cut is a twentieth and gives about 50 points, two are a tenth and give
    // none.
    return count == 0
        ? 0
        : ConvertToPoints(FallingQuality(Kst::rational(count, first.GetColumnsCount() - 1), {0, {1, 10}}), 100);
}

// The white at a cut between the text of its neighbours; empty when there is none.
CShortInterval findGap(const CTableSplitPoint& split) {
    // A cell without lines counts as blank even if it has other content, and what sticks out of
    // the cell is clipped.
    const auto getText = [](const CTableCell& cell) {
        const CSRect text =
            cell.GetLinesRect().IsEmpty() ? CSRect() : UniteRects(cell.GetContentRect(), cell.GetLinesRect());
        return IntersectRects(text, cell.GetRect());
    };
    // Takes the rightmost end of text before the cut and, below, the leftmost start after it, so
    // that the gap is free in all rows. Text ending at 90 and 120 and starting at 150 and 170
    // gives 120 to 150.
    int begin = -1;
    for (const CTableCell* cell : split.GetSegments().CellsBefore) {
        const CSRect text = getText(*cell);
        if (!text.IsEmpty())
            begin = std::max<int>(begin, text.Right);
    }
    int end = -1;
    for (const CTableCell* cell : split.GetSegments().CellsAfter) {
        const CSRect text = getText(*cell);
        // The -1 that stands for no text yet must not win the minimum.
        if (!text.IsEmpty())
            end = MinIgnoringUndefined(end, text.Left);
    }
    return begin == -1 || end == -1 ? CShortInterval() : CShortInterval(begin, end);
}

// Scores the wide gaps at which a structure has a cut and the other one has none.
int scoreLostWideSplits(const CTableStructure& structure, const CTableStructure& other) {
    const int lineHeight = structure.GetTextHeight();
    if (lineHeight == -1)
        return 0;
    const CTableSplits& otherSplits = other.GetGrid().GetVertSplits();
    int score = 0;
    for (const CTableSplitPoint* split : structure.GetGrid().GetVertSplits()) {
        // A cut that crosses cells is passed over, since findGap looks only at the cells on its
        // two sides.
        if (!split->GetSegments().CellsAcross.IsEmpty())
            continue;
        const CShortInterval gap = findGap(*split);
        const auto isInGap = [&](const CTableSplitPoint* otherSplit) {
            const CSRect& rect = otherSplit->GetSplitPoint().GetRect();
            return rect.Left < gap.End + lineHeight / 2 && gap.Begin - lineHeight / 2 < rect.Right;
        };
        if (!gap.IsEmpty() && std::ranges::none_of(otherSplits, isInGap))
            score += ConvertToPoints(RisingQuality(gap.Length(), {6 * lineHeight, 12 * lineHeight}), 14);
    }
    return score;
}

}

// Picks one way to compare the columns for each mode. A mode whose preconditions fail answers 0,
// which favours neither structure.
int CompareByVertSplits(const CTableStructuresComparison& comparison, TVertSplitsMode mode) {
    const CContext& context = comparison.Context;
    const CTableStructuresGeneratorsCommonParams& params = context.GetParams();
    switch (mode) {
    case VSM_Votes:
        return compareVotes(comparison);
    case VSM_TextDivision:
    case VSM_TextCut:
        // The division test needs equal column cuts in both structures, so that they differ just
        // in which cells are merged. The cut test has no such need, but both are skipped when the
        // line height is unknown.
        if (params.LineHeight == -1 || (mode == VSM_TextDivision && !comparison.Pair.HaveSameSplitPoints(false)))
            return 0;
        return CompareBothWays(comparison,
            [&](const CTableStructuresPair& pair) { return scoreCutText(context, pair, mode == VSM_TextDivision); });
    case VSM_SeparatedCurrencySymbol:
        // Without a working recognizer no symbol can be read, and analysis level 0 skips the
        // recognition too.
        if (params.AnalysisLevel == 0 || params.Recognizer == nullptr || !params.Recognizer->IsAvailable())
            return 0;
        return CompareBothWays(
            comparison, [&](const CTableStructuresPair& pair) { return scoreCurrencyCuts(context, pair); });
    case VSM_WhiteSplitsInsideExplicitRegularBody:
        return CompareBothWays(comparison, scoreWhiteSplitsInRuledBody);
    default:
        // Taken for the modes not listed above. The wide gaps lost by one structure are subtracted
        // from those lost by the other, so equal losses cancel out.
        return scoreLostWideSplits(comparison.Pair.GetFirst(), comparison.Pair.GetSecond()) -
            scoreLostWideSplits(comparison.Pair.GetSecond(), comparison.Pair.GetFirst());
    }
}

}
