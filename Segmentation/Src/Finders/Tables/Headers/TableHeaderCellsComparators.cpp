// Which of two headers cuts its cells better.

#include "Finders/Tables/Headers/TableHeaderComparators.h"

#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CCells = CTableHeaderStructuresPair::CCells;
using CSplitRecord = CTableHeaderStructuresPair::CSplitRecord;
using CLines = Kst::CFastArray<CLineFragment*, 16>;

int getCenterX(const CSRect& rect) {
    return (rect.Left + rect.Right) / 2;
}

// Copies only the pointers. The lines are chosen by the rectangle of the cell, not by its range in
// the grid.
CLines getLines(const CTableHeaderContext& context, const CTableHeaderCell& cell) {
    CLines lines;
    for (CLineFragment* line : context.LinesExtractor.GetCellLines(cell.Rect))
        lines.Add(line);
    return lines;
}

CSRect getTextBox(const CTableHeaderContext& context, int firstRow, int lastRow, int firstColumn, int lastColumn) {
    // Callers may ask for a side or a row that doesn't exist, such as the rows below the lowest
    // cell. The range then runs backwards and answers an empty box instead of reaching the grid.
    return firstRow > lastRow || firstColumn > lastColumn
        ? CSRect()
        : GetTextBox({firstRow, lastRow, firstColumn, lastColumn}, context.Words);
}

Kst::rational getDrawnShare(const CSplitPoint& splitPoint, const CShortInterval& interval) {
    // An empty interval would make the denominator zero, so it counts as not drawn.
    return interval.IsEmpty()
        ? Kst::rational(0)
        : Kst::rational(GetSplitPointLengthByKindsInInterval(splitPoint, ExplicitKinds, interval), interval.Length());
}

// Sums over the places where the first header merges and the second one splits, less those of the other way round.
template <class TItem> int compareSplitRecords(const CTableHeadersComparison& comparison, const TItem& item) {
    const CTableHeaderContext& context = comparison.Context;
    // The item scores one place where the first header of the pair has a merged cell and the
    // second one a cut. Swapping the pair turns the roles round, so the result changes its sign
    // with the order of the headers. Places worth 60 in one direction and 20 in the other give 40.
    const auto sum = [&](const CTableHeaderStructuresPair& pair) {
        Kst::CArray<CSplitRecord> records;
        pair.FindSplitRecords(context.Params.VertSplitPoints, records);
        int total = 0;
        for (const CSplitRecord& record : records)
            total += item(record, *context.Params.VertSplitPoints[record.SplitIndex]);
        return total;
    };
    return sum(comparison.Pair) - sum(comparison.Pair.GetSwapped());
}

// Scores a cut that runs through a wide gap in the text.
int scoreWhiteGap(const CTableHeaderContext& context, const CTableHeaderCell& cell, const CSplitPoint& splitPoint) {
    Kst::CFastArray<CShortInterval, 64> gaps;
    CollectHorzWhiteIntervals(getLines(context, cell), true, gaps);
    const int spacing = context.WordSpacing;
    CQuality best = CQuality::WorstQuality;
    for (const CShortInterval& gap : gaps) {
        // Only gaps that touch the cut count, and the best one decides. With a word spacing of 10,
        // a gap of 15 is still an ordinary space and one of 30 is fully wide.
        if (gap.Begin < splitPoint.GetRight() && splitPoint.GetLeft() < gap.End)
            best = std::max(best,
                RisingQuality(gap.Length(), {3 * spacing / 2, 3 * spacing}) *
                    GetTentCoverage(splitPoint, gap, context.Params.LineHeight));
    }
    return ConvertToPoints(best);
}

// Scores a full stop that stands in the cut, low in the line.
int scoreAbbreviation(const CLineFragment& line, const CSplitPoint& splitPoint) {
    const CSRect& lineRect = line.GetRect();
    const int middle = lineRect.Top + lineRect.Height() / 2;
    CQuality best = CQuality::WorstQuality;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        const CSRect& rect = word->GetRect();
        if (!OverlapHorizontally(rect, splitPoint.GetRect()))
            continue;
        const int lowPart = std::min(rect.Bottom, lineRect.Bottom) - std::max<int>(rect.Top, middle);
        const int maxLowPart = std::min(rect.Height(), lineRect.Bottom - middle);
        const int overlap =
            std::min(rect.Right, splitPoint.GetRect().Right) - std::max(rect.Left, splitPoint.GetRect().Left);
        best = std::max(best,
            FallingQuality(std::max(rect.Width(), rect.Height()), {lineRect.Height() / 4, lineRect.Height() / 2}) *
                word->GetSecondQuality() * RisingQuality(lowPart, {maxLowPart / 2, maxLowPart}) *
                RisingQuality(overlap, {0, std::min(rect.Width(), splitPoint.GetRect().Width()) / 2}));
    }
    return ConvertToPoints(best);
}

// Scores a word behind the cut that begins with a letter higher than the others.
int scoreCapitalization(const CLineFragment& line, const CSplitPoint& splitPoint) {
    const CWordFragment* next = nullptr;
    bool hasLeft = false;
    // Words are put on a side by their centres. The leftmost word on the right is the one that
    // follows the cut; without a word on both sides there is nothing to compare.
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        if (getCenterX(word->GetRect()) < splitPoint.GetPosition())
            hasLeft = true;
        else if (next == nullptr || word->GetLeft() < next->GetLeft())
            next = word.Ptr();
    }
    if (!hasLeft || next == nullptr || next->GetRasterInfo() == nullptr)
        return 0;
    const Kst::CArray<Kst::CPtr<CRasterComponent>>& letters = next->GetRasterInfo()->GetComponents();
    // min_element would answer the end of an empty list, which must not be read.
    if (letters.IsEmpty())
        return 0;
    const Kst::CPtr<CRasterComponent>& firstLetter = *std::ranges::min_element(
        letters, [](const Kst::CPtr<CRasterComponent>& a, const Kst::CPtr<CRasterComponent>& b) {
            return a->GetLeft() < b->GetLeft();
        });
    const int height = next->GetRect().Height();
    // Tops grow downwards, so the difference is above zero when the first letter is higher than
    // the usual one. In a word 40 high, 5 gives nothing and 10 gives full points. A word of one
    // component is its own median and scores 0. The first factor lowers the score if the word
    // begins inside the cut.
    return ConvertToPoints(RisingQuality(next->GetLeft(), {splitPoint.GetLeft(), splitPoint.GetRight()}) *
        RisingQuality(MedianOf(letters, &CRasterComponent::GetTop) - firstLetter->GetTop(), {height / 8, height / 4}));
}

}

// As in the other comparisons here, a result above 0 speaks for the first header. Each mode finds
// signs that a merged cell should have been cut, so the sum over the merges of the first header is
// negated.
int CompareHeadersByMergedCells(const CTableHeadersComparison& comparison, TMergedHeaderCellsMode mode) {
    const CTableHeaderContext& context = comparison.Context;
    const CTableHeaderStructuresPair& pair = comparison.Pair;
    // The marks inside a line are compared only between headers of the same depth with at most one
    // row. The white gap is compared at any depth.
    if (mode != MHC_WhiteGap &&
        (pair.GetFirst().GetDepth() != pair.GetSecond().GetDepth() || pair.GetFirst().GetDepth() > 1))
        return 0;
    return -compareSplitRecords(comparison, [&](const CSplitRecord& record, const CSplitPoint& splitPoint) {
        if (mode == MHC_WhiteGap)
            return scoreWhiteGap(context, record.Cell, splitPoint);
        // A stop or a capital tells about a cut only within a single line. In a cell of several
        // lines it could belong to any of them.
        const CLines lines = getLines(context, record.Cell);
        if (lines.Size() != 1)
            return 0;
        return mode == MHC_Abbreviation ? scoreAbbreviation(*lines.First(), splitPoint)
                                        : scoreCapitalization(*lines.First(), splitPoint);
    });
}

namespace {

// How well a cut through a line fits a gap between its words.
CQuality rateGapInLine(
    const CTableHeaderContext& context, const CTableHeaderCell& cell, const CLineFragment& line, int position) {
    CSRect left;
    CSRect right;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
        (getCenterX(word->GetRect()) >= position ? right : left).UnionRect(word->GetRect());
    CQuality quality = CQuality::BestQuality;
    const int unit = context.Params.LineHeight;
    // Rates how the left text stands in the part before the cut. With a line height of 30, 60 free
    // on its left and none before the cut give 90/30 = 3, the worst. Without text on the left this
    // stays best.
    if (!left.IsEmpty())
        quality = FallingQuality(
            Kst::rational(std::max(left.Left - cell.Rect.Left, 0) + unit, std::max(position - left.Right, 0) + unit),
            {{3, 2}, 3});
    if (left.IsEmpty() || right.IsEmpty())
        return quality;
    // A wide gap can only raise the quality and a narrow one only lowers it; at the limit both
    // ways give the same. With a word spacing of 10 the limit is 15: a gap of 12 keeps about four
    // fifths, and one of 30 is full however the left text stands.
    const int gap = right.Left - left.Right;
    const int wideGap = 3 * context.WordSpacing / 2;
    return gap >= wideGap ? quality | RisingQuality(gap, {wideGap, 3 * context.WordSpacing})
                          : quality * RisingQuality(gap, {0, wideGap});
}

// Whether text really runs over the position.
CQuality rateCutLine(
    const CTableHeaderContext& context, const CTableHeaderCell& cell, const CLineFragment& line, int position) {
    // The distance to the nearer end tells how deep the position lies in a box; outside it is 0. A
    // cut that only grazes the end of a word thus weighs little.
    const auto getDepth = [position](const CSRect& rect) {
        return rect.Left <= position && position < rect.Right ? std::min(position - rect.Left, rect.Right - position)
                                                              : 0;
    };
    const CSRect& rect = line.GetRect();
    if (rect.IsEmpty() || position < rect.Left || position >= rect.Right)
        return CQuality::WorstQuality;
    int wordDepth = 0;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments())
        wordDepth = std::max(wordDepth, getDepth(word->GetRect()));
    const int unit = context.Params.LineHeight;
    const double gapShare = rateGapInLine(context, cell, line, position).ToDouble();
    // The better the gap, the more only the depth within a word counts; the worse it is, the more
    // the whole line counts as one piece. A cut between two words, deep in the line, with a gap
    // share of 0.25 gives 0 * 0.25 + 1 * 0.75, which becomes 768 of 1024.
    const double quality = RisingQuality(wordDepth, {unit / 2, 2 * unit}).ToDouble() * gapShare +
        RisingQuality(getDepth(rect), {unit / 2, 2 * unit}).ToDouble() * (1 - gapShare);
    return static_cast<int>(quality * 1024);
}

int scoreCutLines(const CTableHeaderContext& context, const CSplitRecord& record, const CSplitPoint& splitPoint) {
    // The cut is there only below the levels it crosses. If it crosses 2, it begins at horizontal
    // cut 1, and lines above that aren't cut by it.
    const int top = record.CrossedLevelsCount > 0
        ? context.Params.HorzSplitPoints[record.CrossedLevelsCount - 1]->GetPosition()
        : splitPoint.GetTop();
    int score = 0;
    for (const CLineFragment* line : getLines(context, record.Cell)) {
        const CSRect& rect = line->GetRect();
        const int overlap = std::min(splitPoint.GetRect().Bottom, rect.Bottom) - std::max<int>(top, rect.Top);
        if (overlap <= 0)
            continue;
        const Kst::rational drawnShare = getDrawnShare(splitPoint, {rect.Top, rect.Bottom});
        // A rule along the full height of the line brings its score to 0, since the cut is then
        // plain to see. The lines add up, so a cut through three of them weighs more than one
        // through a single line.
        score += ConvertToPoints(rateCutLine(context, record.Cell, *line, splitPoint.GetPosition()) *
            RisingQuality(overlap, {0, context.Params.LineHeight}) * FallingQuality(drawnShare, {0, 1}));
    }
    return score;
}

// Scores text above the cut that stands close to both texts below, which stand close together.
int scoreTextAround(const CTableHeaderContext& context, const CSplitRecord& record, int depth) {
    const CGridRange& range = record.Cell.Range;
    const int top = record.CrossedLevelsCount;
    // The three boxes are the text over the start of the cut and the texts on its two sides down
    // to the end of the header, which can lie below the cell itself. If the cut begins at the top
    // of the cell there is no text above, and the score is 0.
    const CSRect above = getTextBox(context, range.FirstRow, top - 1, range.FirstColumn, range.LastColumn);
    const CSRect left = getTextBox(context, top, depth - 1, range.FirstColumn, record.SplitIndex);
    const CSRect right = getTextBox(context, top, depth - 1, record.SplitIndex + 1, range.LastColumn);
    if (above.IsEmpty() || left.IsEmpty() || right.IsEmpty())
        return 0;
    // The larger of the two distances counts, so the upper text must be close to both lower ones.
    // With a word spacing of 10, texts 10 apart count in full and those 30 apart not at all.
    const int vertGap = std::max(CalculateVertGap(above, left), CalculateVertGap(above, right));
    const int horzGap = CalculateHorzGap(left, right);
    return ConvertToPoints(FallingQuality(horzGap, {context.WordSpacing, 3 * context.WordSpacing}) *
        FallingQuality(vertGap, {0, context.Params.LineHeight}));
}

// Scores a cut that leaves a side without text, which a rule below closes.
int scoreEmptySides(const CTableHeaderContext& context, const CSplitRecord& record, const CSplitPoint& splitPoint) {
    const CTableHeaderCell& cell = record.Cell;
    const CQuality openness = FallingQuality(getDrawnShare(splitPoint, {cell.Rect.Top, cell.Rect.Bottom}), {0, 1});
    const CSplitPoint* const border = cell.GetSplitPointBelow(context.Params.HorzSplitPoints);
    // A cut drawn along the full height of the cell stands by itself, so sides without text say
    // nothing against it. Without a border below there is no rule to measure.
    if (openness == CQuality::WorstQuality || border == nullptr)
        return 0;
    CGridRange left = cell.Range;
    left.LastColumn = record.SplitIndex;
    CGridRange right = cell.Range;
    right.FirstColumn = record.SplitIndex + 1;
    int score = 0;
    for (const CGridRange& side : {left, right}) {
        if (!GetTextBox(side, context.Words).IsEmpty())
            continue;
        const CSRect rect = context.Words.GetRangeRect(side);
        // The rule must close more than a third of the empty side. Two thirds of it give about
        // half of the points, which shrink further the more of the cut is drawn.
        score +=
            ConvertToPoints(RisingQuality(getDrawnShare(*border, {rect.Left, rect.Right}), {{1, 3}, 1}) * openness);
    }
    return score;
}

}

int CompareHeadersBySplittedCells(const CTableHeadersComparison& comparison) {
    const int depth = comparison.Pair.GetFirst().GetDepth();
    // Rows of headers with different depths don't match, so only equal depths are compared.
    if (depth != comparison.Pair.GetSecond().GetDepth())
        return 0;
    const CTableHeaderContext& context = comparison.Context;
    return compareSplitRecords(comparison, [&](const CSplitRecord& record, const CSplitPoint& splitPoint) {
        // In a cell that reaches the last row of the header, only the text around the cut is
        // judged. Cut lines and empty sides count for the higher cells alone. All of these scores
        // speak against the header that splits, so here the sum isn't negated.
        const bool isAboveBody = record.Cell.Range.LastRow >= depth - 1;
        return scoreTextAround(context, record, depth) +
            (isAboveBody ? 0
                         : scoreCutLines(context, record, splitPoint) + scoreEmptySides(context, record, splitPoint));
    });
}

namespace {

// How well the text of a cell stands over that of the header below.
CQuality rateTextBelow(const CTableHeaderContext& context, const CTableHeaderCell& cell, int depth) {
    const CGridRange& range = cell.Range;
    const CSRect below = getTextBox(context, range.LastRow + 1, depth - 1, range.FirstColumn, range.LastColumn);
    // The lowest cells of a header have no header text below them and count as well placed. For
    // the others row LastRow + 1 is in the header, so the cut read next exists.
    if (below.IsEmpty())
        return CQuality::BestQuality;
    const int unit = context.Params.LineHeight;
    const int drawnLength = GetSplitPointLengthByKindsInInterval(
        *context.Params.HorzSplitPoints[range.LastRow], ExplicitKinds, {below.Left, below.Right});
    // A rule under all of the text, or under none of it, parts nothing.
    const int margin = std::min(unit, below.Width() / 2);
    // Bad is a rule that runs under part of the text. For text 200 wide and a line height of 30, a
    // drawn length of 0 or 200 is best and one from 30 to 170 is worst. Half of the width as the
    // limit of the margin keeps the two ramps apart for narrow text.
    const CQuality quality = GetOppositeQuality(
        RisingQuality(drawnLength, {0, margin}) * FallingQuality(drawnLength, {below.Width() - margin, below.Width()}));
    const CSRect text = GetTextBox(range, context.Words);
    if (text.IsEmpty())
        return quality;
    // One matching edge or the centre is enough, so text set left, right or in the middle is
    // treated alike.
    const int shift = std::min({std::abs(text.Left - below.Left), std::abs(text.Right - below.Right),
        std::abs(getCenterX(text) - getCenterX(below))});
    return quality * FallingQuality(shift, {unit, 3 * unit});
}

int scoreExpandedCell(
    const CTableHeaderContext& context, const CTableHeaderCell& wide, const CTableHeaderCell& narrow, int depth) {
    const CGridRange& range = wide.Range;
    const auto hasText = [&](int firstColumn, int lastColumn) {
        return !getTextBox(context, range.FirstRow, range.LastRow, firstColumn, lastColumn).IsEmpty();
    };
    // The two cells are comparable only if the additional columns are empty. Then they hold the
    // same text, and the question is just over which columns it stands.
    if (hasText(range.FirstColumn, narrow.Range.FirstColumn - 1) ||
        hasText(narrow.Range.LastColumn + 1, range.LastColumn))
        return 0;
    // Above 0 when the text fits better over all the columns of the wide cell than over those of
    // the narrow one.
    return ConvertToPoints(rateTextBelow(context, wide, depth)) -
        ConvertToPoints(rateTextBelow(context, narrow, depth));
}

}

int CompareHeadersByExpandedCells(const CTableHeadersComparison& comparison) {
    const CTableHeaderStructuresPair& pair = comparison.Pair;
    const int depth = pair.GetFirst().GetDepth();
    if (depth != pair.GetSecond().GetDepth())
        return 0;
    const auto sum = [&](const CCells& wideCells, const CCells& narrowCells) {
        int total = 0;
        for (const CTableHeaderCell& wide : wideCells) {
            for (const CTableHeaderCell& narrow : narrowCells) {
                // The narrow cell must lie within the columns of the wide one and reach at least
                // as far up and down. The widths must differ, as two equal cells would leave
                // nothing to choose.
                if (narrow.Rect.Top <= wide.Rect.Top && wide.Rect.Bottom <= narrow.Rect.Bottom &&
                    wide.Rect.Left <= narrow.Rect.Left && narrow.Rect.Right <= wide.Rect.Right &&
                    wide.Rect.Width() > narrow.Rect.Width())
                    total += scoreExpandedCell(comparison.Context, wide, narrow, depth);
            }
        }
        return total;
    };
    // Each header takes the part of the wide one once, so an extension counts for the header that
    // has it if it fits better and against it if it fits worse.
    return sum(pair.GetFirstOnlyCells(), pair.GetSecondOnlyCells()) -
        sum(pair.GetSecondOnlyCells(), pair.GetFirstOnlyCells());
}

int CompareHeadersByEmptyCells(const CTableHeadersComparison& comparison) {
    const auto sum = [&](const CTableHeaderStructure& header, const CCells& cells) {
        int total = 0;
        for (const CTableHeaderCell& cell : cells) {
            // An empty cell at the lower left, in the first column and the last row of the header,
            // is common in tables and costs nothing. Other cells cost more the less text they
            // have.
            if (cell.Range.FirstColumn != 0 || cell.Range.LastRow != header.GetDepth() - 1)
                total +=
                    ConvertToPoints(GetOppositeQuality(comparison.Context.PenaltiesCalculator.GetTextQuality(cell)));
        }
        return total;
    };
    const CTableHeaderStructuresPair& pair = comparison.Pair;
    // The second header comes first in the difference, because these are penalties: the header
    // with fewer empty cells of its own wins. Cells that both have are left out from the start.
    return sum(pair.GetSecond(), pair.GetSecondOnlyCells()) - sum(pair.GetFirst(), pair.GetFirstOnlyCells());
}

namespace {

int scoreBadAlignment(
    const CTableHeaderContext& context, const CTableHeaderStructure& header, const CTableHeaderCell& cell) {
    const CLines lines = getLines(context, cell);
    const auto isVertical = [](const CLineFragment* line) { return line->IsVertical(); };
    const auto verticalCount = std::ranges::count_if(lines, isVertical);
    // Lines that all run vertically aren't judged for alignment. A mix of directions in one cell
    // is taken as the worst case.
    if (verticalCount > 0)
        return verticalCount == lines.Size() ? 0 : 100;
    Kst::CFastArray<CShortInterval, 16> extents;
    for (const CLineFragment* line : lines) {
        if (!line->GetRect().IsEmpty())
            extents.Add({line->GetTop(), line->GetBottom()});
    }
    MergeIntervals(extents, -1);
    // A single row has nothing to line up with. From here on there are at least two rows, which
    // minmax_element below needs.
    if (extents.Size() < 2)
        return 0;
    Kst::CFastArray<CSRect, 16> rows;
    for (const CShortInterval& extent : extents) {
        CSRect row;
        for (const CLineFragment* line : lines) {
            // A line belongs to the row that holds more than half of its height, so lines side by
            // side become one box.
            if (2 * GetCommonLength(extent, {line->GetTop(), line->GetBottom()}) > line->GetRect().Height())
                row.UnionRect(line->GetRect());
        }
        rows.Add(row);
    }
    const auto getCenterShift = [&cell](
                                    const CSRect& row) { return std::abs(getCenterX(row) - getCenterX(cell.Rect)); };
    // Two captions in a corner cell stand over the rows and over the labels.
    const bool isStubHead =
        cell.Range.FirstRow == 0 && cell.Range.FirstColumn == 0 && cell.Range.LastRow == header.GetDepth() - 1;
    // The upper caption must be nearer to the right edge than to the middle, and the lower one
    // nearer to the left edge. In a cell from 0 to 200, an upper row from 110 to 190 is 10 from
    // the edge and 50 from the middle, so it fits.
    if (isStubHead && rows.Size() == 2 && std::abs(rows[0].Right - cell.Rect.Right) <= getCenterShift(rows[0]) &&
        std::abs(rows[1].Left - cell.Rect.Left) <= getCenterShift(rows[1]))
        return 0;
    const auto getSpread = [&rows](const auto& getPosition) {
        const auto [min, max] = std::minmax_element(rows.begin(), rows.end(),
            [&](const CSRect& a, const CSRect& b) { return getPosition(a) < getPosition(b); });
        return getPosition(*max) - getPosition(*min);
    };
    // It is enough that the rows share one line: left edges, centres or right edges. Spreads of
    // 40, 5 and 30 give 5, which at a line height of 30 is below the limit of 15 and costs
    // nothing.
    const int spread = std::min({getSpread([](const CSRect& rect) { return int(rect.Left); }), getSpread(getCenterX),
        getSpread([](const CSRect& rect) { return int(rect.Right); })});
    return ConvertToPoints(RisingQuality(spread, {context.Params.LineHeight / 2, 2 * context.Params.LineHeight}));
}

}

int CompareHeadersByCellsWithBadAlignment(const CTableHeadersComparison& comparison) {
    const auto sum = [&](const CTableHeaderStructure& header, const CCells& cells) {
        int total = 0;
        for (const CTableHeaderCell& cell : cells)
            total += scoreBadAlignment(comparison.Context, header, cell);
        return total;
    };
    const CTableHeaderStructuresPair& pair = comparison.Pair;
    // Penalties again, so those of the second header count for the first one.
    return sum(pair.GetSecond(), pair.GetSecondOnlyCells()) - sum(pair.GetFirst(), pair.GetFirstOnlyCells());
}

namespace {

// Scores text that runs over the border between two neighbours, or stands too close on both sides.
int scoreCutBorder(const CTableHeaderContext& context, const CGridRange& left, const CGridRange& right) {
    const int position = context.Params.VertSplitPoints[left.LastColumn]->GetPosition();
    const int unit = context.Params.LineHeight;
    int score = 0;
    // Only rows that both cells cover are compared. If they have none in common, the loop doesn't
    // run and the score is 0.
    for (int row = std::max(left.FirstRow, right.FirstRow); row <= std::min(left.LastRow, right.LastRow); row++) {
        const CSRect leftText = getTextBox(context, row, row, left.FirstColumn, left.LastColumn);
        const CSRect rightText = getTextBox(context, row, row, right.FirstColumn, right.LastColumn);
        // The larger overhang of the two counts. An empty box has no meaningful edges and is left
        // out. With a cut at 500 and a line height of 30, left text that ends at 545 hangs over by
        // 45, about two thirds of the way from 15 to 60.
        const int overhang = std::max(
            leftText.IsEmpty() ? 0 : leftText.Right - position, rightText.IsEmpty() ? 0 : position - rightText.Left);
        score += ConvertToPoints(RisingQuality(overhang, {unit / 2, 2 * unit}));
        if (!leftText.IsEmpty() && !rightText.IsEmpty())
            score += ConvertToPoints(FallingQuality(rightText.Left - leftText.Right, {0, 3 * context.WordSpacing / 2}));
    }
    return score;
}

}

int CompareHeadersByIntersectedText(const CTableHeadersComparison& comparison) {
    const auto sum = [&](const CCells& cells) {
        int total = 0;
        for (const CTableHeaderCell& left : cells) {
            for (const CTableHeaderCell& right : cells) {
                // The condition holds in one direction only, so a pair of neighbours isn't counted
                // twice. Both must be cells that this header has alone; a border with a shared
                // cell is passed over.
                if (left.Range.LastColumn + 1 == right.Range.FirstColumn)
                    total += scoreCutBorder(comparison.Context, left.Range, right.Range);
            }
        }
        return total;
    };
    return sum(comparison.Pair.GetSecondOnlyCells()) - sum(comparison.Pair.GetFirstOnlyCells());
}

int CompareHeadersByExplicitSplitPointsIntersection(const CTableHeadersComparison& comparison) {
    const CTableHeaderAnalysisCommonParams& params = comparison.Context.Params;
    // Rules of one direction that run through the cell, from the first cut to the last one.
    const auto scoreRules = [&](const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, int first, int last,
                                const CShortInterval& extent) {
        // The more cuts lie inside the cell, the shorter a rule may be to count in full. For an
        // extent of 400 and a line height of 30 the ramp begins at 60; it ends at 200 with one
        // inner cut and at 100 with three. With seven it would end at 50, so the maximum keeps it
        // from running backwards.
        const int minLength = std::min(2 * params.LineHeight, extent.Length() / 4);
        const int maxLength = std::max(minLength, extent.Length() / (last - first + 1));
        int total = 0;
        for (int i = first; i < last; i++)
            total += ConvertToPoints(RisingQuality(
                GetSplitPointLengthByKindsInInterval(*splitPoints[i], ExplicitKinds, extent), {minLength, maxLength}));
        return total;
    };
    const auto sum = [&](const CCells& cells) {
        int total = 0;
        for (const CTableHeaderCell& cell : cells) {
            // Cut i follows row or column i, so the cuts from the first index up to but not
            // including the last are those inside the cell. A cell of one row and one column has
            // none and costs nothing.
            if (!cell.Rect.IsEmpty())
                total += scoreRules(params.HorzSplitPoints, cell.Range.FirstRow, cell.Range.LastRow,
                             {cell.Rect.Left, cell.Rect.Right}) +
                    scoreRules(params.VertSplitPoints, cell.Range.FirstColumn, cell.Range.LastColumn,
                        {cell.Rect.Top, cell.Rect.Bottom});
        }
        return total;
    };
    return sum(comparison.Pair.GetSecondOnlyCells()) - sum(comparison.Pair.GetFirstOnlyCells());
}

int CompareHeadersBySelectedVertSplits(const CTableHeadersComparison& comparison) {
    const auto sum = [&](const CTableHeaderStructure& header) {
        int total = 0;
        for (const Kst::CPtr<CSplitPoint>& splitPoint : comparison.Context.Params.VertSplitPoints) {
            // Each cut that the header shows costs the more the lower its quality is, and from 512
            // on it is free. A cut shown by both headers adds the same to both sums and drops out.
            if (!header.IsSplitPointHidden(splitPoint.Ptr()))
                total += ConvertToPoints(FallingQuality(splitPoint->GetQuality().GetValue(), {0, 512}));
        }
        return total;
    };
    return sum(comparison.Pair.GetSecond()) - sum(comparison.Pair.GetFirst());
}

// Compares headers that choose different ones of two neighbouring white cuts: the wider one is better.
int CompareHeadersByShiftedWhiteSplitPoints(const CTableHeadersComparison& comparison) {
    const CTableHeaderStructuresPair& pair = comparison.Pair;
    const int depth = pair.GetFirst().GetDepth();
    // The emptiness test below uses one depth for both headers.
    if (depth != pair.GetSecond().GetDepth())
        return 0;
    const CTableHeaderContext& context = comparison.Context;
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints = context.Params.VertSplitPoints;
    const auto isShown = [&](const CTableHeaderStructure& header, int i) {
        return !header.IsSplitPointHidden(splitPoints[i].Ptr());
    };
    const auto isWhite = [&](int i) { return !splitPoints[i]->IsDrawn(); };
    // Here left is the header whose cut comes first and right the one whose cut follows. The cut
    // must be white and shown by left alone.
    const auto sum = [&](const CTableHeaderStructure& left, const CTableHeaderStructure& right) {
        int total = 0;
        for (int i = 0; i < splitPoints.Size(); i++) {
            if (!isShown(left, i) || isShown(right, i) || !isWhite(i))
                continue;
            // Cuts that both headers hide are passed over, so the next one is shown by at least
            // one of them. It is the counterpart only if right alone shows it and it is white as
            // well.
            int next = i + 1;
            while (next < splitPoints.Size() && !isShown(left, next) && !isShown(right, next))
                next++;
            if (next == splitPoints.Size() || isShown(left, next) || !isWhite(next))
                continue;
            const int top = std::max(
                right.GetCrossedLevelsCount(splitPoints[next].Ptr()), left.GetCrossedLevelsCount(splitPoints[i].Ptr()));
            // The columns between the two cuts must be empty in the rows that both cuts reach.
            // Otherwise the cuts would part different texts and wouldn't be two places for the
            // same border. At a line height of 30, widths of 20 and 50 give 30 * 50 / 30 = 50
            // points for the later cut; a narrower later cut gives a number below 0.
            if (top < depth && context.Words.IsRangeEmpty({top, depth - 1, i + 1, next}))
                total += (splitPoints[next]->GetRect().Width() - splitPoints[i]->GetRect().Width()) * 50 /
                    context.Params.LineHeight;
        }
        return total;
    };
    // The first sum has the later cuts in the first header and the second sum has them in the
    // second one, so a wider cut counts for its header on whichever side it lies.
    return sum(pair.GetSecond(), pair.GetFirst()) - sum(pair.GetFirst(), pair.GetSecond());
}

}
