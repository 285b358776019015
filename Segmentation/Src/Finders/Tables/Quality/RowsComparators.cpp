// Comparators of table structures by their rows.

#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include "Objects/Text/PrintBoldness.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <map>
#include <PunctuationLinePositioner.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Rounding.h>
#include <utility>

namespace Folian {

namespace {

using CContext = CTableStructuresComparisonContext;
using CCells = Kst::CArray<const CTableCell*>;
using CStrip = CTableStructuresPair::CStrip;

// The limit itself is handled differently by its two users: isRuleInText wants a higher quality,
// while endsWithHyphen also accepts an equal one.
const CQuality SureTextQuality = 819;

// Looks at the content rectangle, so code that goes on to measure the text has to test the text
// rectangle as well, as voteForSplit does.
bool hasText(const CTableCell* cell) {
    return !cell->GetContentRect().IsEmpty();
}

// Counts against a structure the rows beside its own cuts that have few or no cells with text.
class CEmptyRowsScorer {
public:
    // Collects the columns that have nothing below their first cell, each known by the cut on its
    // left, and keeps the number of the others. Such columns are left out so that they do not make
    // each row look emptier than it is.
    CEmptyRowsScorer(const CTableStructure& structure, TEmptyRowsMode mode) : mode(mode) {
        for (const CTableSplitPoint* split : structure.GetGrid().GetVertSplits()) {
            const CCells& cells = split->GetSegments().CellsAfter;
            // The first cell is passed over, so a column with a heading and no content counts as
            // empty. So does a column of a single cell, because nothing remains to be tested.
            if (std::none_of(std::min(cells.begin() + 1, cells.end()), cells.end(), hasText))
                emptyColumns.Add(split);
        }
        columnsCount = structure.GetColumnsCount() - emptyColumns.Size();
    }

    // Both rows beside a cut are scored, so a row between two cuts of the list is counted twice,
    // once from above and once from below.
    int Score(const Kst::CArray<const CTableSplitPoint*>& splits) const {
        int score = 0;
        for (const CTableSplitPoint* split : splits)
            score += scoreRow(split->GetSegments().CellsBefore) + scoreRow(split->GetSegments().CellsAfter);
        return score;
    }

private:
    const TEmptyRowsMode mode;
    Kst::CArray<const CTableSplitPoint*> emptyColumns; // empty below their first cell
    // Of five columns with one empty below its heading this is 4. scoreRow compares its counts
    // with it and stops below 1, which also keeps the ratio there from dividing by zero.
    int columnsCount;

    int scoreRow(const CCells& cells) const {
        if (cells.IsEmpty() || columnsCount < 1)
            return 0;
        // An empty cell is counted unless the cut on its left belongs to an empty column. Counts
        // and columnsCount thus refer to the same columns.
        const int emptyCount = static_cast<int>(std::ranges::count_if(cells, [this](const CTableCell* cell) {
            return !hasText(cell) && emptyColumns.Find(CTableCellsStructure::GetBorderSplit(*cell, TCS_Left)) == -1;
        }));
        const CTableCell* const leftmost = *std::ranges::min_element(
            cells, [](const CTableCell* a, const CTableCell* b) { return a->GetLeft() < b->GetLeft(); });
        if (mode == ERM_EmptyRow)
            return emptyCount == columnsCount ? 5 : 0;
        // The one cell with text must not be the leftmost, so a row with nothing but a label is
        // not held against the structure here. With four columns, three empty cells and an empty
        // leftmost one give 3 points.
        if (mode == ERM_SingleNonEmptyCell)
            return emptyCount == columnsCount - 1 && !hasText(leftmost) ? 3 : 0;
        // Three empty cells of four give nothing yet, and the quality rises until the row is
        // wholly empty. The limit is 2 points, or 1 when the leftmost cell has text.
        const CQuality quality = RisingQuality(Kst::rational(emptyCount, columnsCount), {{3, 4}, 1});
        return ConvertToPoints(quality, hasText(leftmost) ? 1 : 2);
    }
};

}

int CompareByEmptyRows(const CTableStructuresComparison& comparison, TEmptyRowsMode mode) {
    const CSharedHorzSplits splits(comparison.Pair);
    // Scores are faults of a structure's own cuts, so those of the first are subtracted from those
    // of the second, and a positive result favours the first.
    return splits.ArePaired() ? CEmptyRowsScorer(comparison.Pair.GetSecond(), mode).Score(splits.SecondOwn) -
            CEmptyRowsScorer(comparison.Pair.GetFirst(), mode).Score(splits.FirstOwn)
                              : 0;
}

namespace {

// Whether the rule below the cell is a part of a line of text.
bool isRuleInText(const CContext& context, const CTableCell& cell) {
    const CTableSplitPoint* const split = CTableCellsStructure::GetBorderSplit(cell, TCS_Bottom);
    if (!IsDrawn(split))
        return false;
    const CSRect& rect = split->GetSplitPoint().GetRect();
    // Half a point in pixels: at 300 dots per inch a point is about 4 pixels and the margin is 2.
    const int margin = ConvertPointsToPixels(1, context.GetParams().GetResolution()) / 2;
    auto lines = context.GetParams().Lines->FindInRect<CLineFragment>(
        CSRect(cell.GetLeft(), rect.Top, cell.GetRight(), rect.Bottom));
    // The line must go beyond the rule above and below by the margin. For a rule from 100 to 104
    // it has to start at 98 or higher and end at 106 or lower, so a rule along the edge of the
    // text is still taken for a border.
    return std::ranges::any_of(lines, [&](const CLineFragment* line) {
        return line->GetTextQuality() > SureTextQuality && line->GetTop() <= rect.Top - margin &&
            line->GetBottom() >= rect.Bottom + margin && OverlapHorizontally(line->GetRect(), rect);
    });
}

// Whether the last line of a cell ends with a hyphen, so that the text goes on below.
bool endsWithHyphen(const CContext& context, const CTableCell& cell) {
    const CLineFragment* last = nullptr;
    const auto getCenter = [](const CLineFragment& line) { return (line.GetTop() + line.GetBottom()) / 2; };
    const auto isWithin = [&getCenter](const CLineFragment& line, const CLineFragment& other) {
        return other.GetTop() <= getCenter(line) && getCenter(line) < other.GetBottom();
    };
    for (const CLineFragment* line : cell.GetLines()) {
        if (line->GetTextQuality() < SureTextQuality)
            continue;
        // Two fragments are in one row when the middle of each lies within the other. Then the
        // right edge decides which is the last, otherwise the bottom. Fragments at 100 to 140 and
        // 104 to 138 share a row, and the one further right wins although it may end higher.
        const bool isSameRow = last != nullptr && isWithin(*line, *last) && isWithin(*last, *line);
        if (last == nullptr ||
            (isSameRow ? line->GetRight() > last->GetRight() : line->GetBottom() > last->GetBottom()))
            last = line;
    }
    if (last == nullptr)
        return false;
    // The hyphen is sought beyond the end of the line, among the extracted word fragments in a
    // strip one line height wide.
    auto words = context.GetParams().PageObjects->GetExtractedObjects()->GetWordFragments().FindInRect<CWordFragment>(
        CSRect(last->GetRight(), last->GetTop(), last->GetRight() + context.GetParams().LineHeight, last->GetBottom()));
    return std::ranges::any_of(words, [last](const CWordFragment* word) {
        // A fragment that rates too high by the first quality or too low by the second is dropped
        // before its position is estimated.
        if (word->GetQuality() >= 102 || word->GetSecondQuality() <= 512)
            return false;
        const CPunctuationLinePosition position =
            EstimatePunctuationLinePosition(last->GetTop(), last->GetBottom(), *word, false, false);
        // Besides being a dash, the mark has to stand at the middle of the line height, so a low
        // stroke does not pass for a hyphen.
        return position.Kind == TPunctuationMarkKind::Dash && position.Position == TPunctuationPosition::Middle &&
            position.Quality > 512;
    });
}

// Finds the columns in which the letters of a cell stand. False when they are not known.
bool findTextRuns(const CTableCell& cell, Kst::CArray<CShortInterval>& runs) {
    const CSRect& rect = cell.GetLinesRect();
    Kst::CArray<int> coverage;
    // One more element than the width, because the end of a letter at the right edge is written at
    // that index.
    coverage.SetSize(rect.Width() + 1);
    for (const CLineFragment* line : cell.GetLines()) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            // Without the letters of even one word the coverage would have holes, so the search
            // gives up. The runs are then not filled, and the caller has to check the result.
            if (word->GetRasterInfo() == nullptr)
                return false;
            for (const Kst::CPtr<CRasterComponent>& letter : word->GetRasterInfo()->GetComponents()) {
                const int begin = std::clamp(letter->GetLeft() - rect.Left, 0, rect.Width());
                const int end = std::clamp(letter->GetRight() - rect.Left, begin, rect.Width());
                // Marks where letters begin and end; the running sum below turns the marks into
                // the number of letters over each column. Letters at 0 to 4 and 3 to 7 give 1 1 1
                // 2 1 1 1 0, which is one run from 0 to 7. Positions count from the left edge of
                // the cell's own text.
                coverage[begin]++;
                coverage[end]--;
            }
        }
    }
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());
    FindNonZeroRuns(coverage.GetPtr(), 0, coverage.Size(), runs);
    return true;
}

// Whether most letters of two lines stand exactly one below the other, as digits do.
bool areTextRunsAligned(const CTableCell& a, const CTableCell& b) {
    Kst::CFastArray<CShortInterval, 32> fewerRuns;
    Kst::CFastArray<CShortInterval, 32> moreRuns;
    if (!findTextRuns(a, fewerRuns) || !findTextRuns(b, moreRuns))
        return false;
    if (fewerRuns.Size() > moreRuns.Size())
        std::swap(fewerRuns, moreRuns);
    // Returns null both for a run that meets no other and for one that meets several, so a wide
    // run over two letters has no partner.
    const auto findOnlyPartner = [](const CShortInterval& run, const Kst::CArray<CShortInterval>& others) {
        const CShortInterval* partner = nullptr;
        for (const CShortInterval& other : others) {
            if (GetCommonLength(run, other) == 0)
                continue;
            if (partner != nullptr)
                return static_cast<const CShortInterval*>(nullptr);
            partner = &other;
        }
        return partner;
    };
    // A match must be the only one from both sides. Otherwise two narrow runs under one wide run
    // would both count as aligned.
    const auto matchedCount = std::ranges::count_if(fewerRuns, [&](const CShortInterval& run) {
        const CShortInterval* const partner = findOnlyPartner(run, moreRuns);
        return partner != nullptr && findOnlyPartner(*partner, fewerRuns) != nullptr;
    });
    const auto total = fewerRuns.Size() + moreRuns.Size();
    // Fewer than a fifth of all runs may stay without a partner. For 8 and 9 runs the total is 17:
    // with 7 matches 5 * 3 = 15 passes, with 6 matches 5 * 5 = 25 fails. No runs at all also fail,
    // as 0 is not less than 0.
    return 5 * (total - 2 * matchedCount) < total;
}

// Tells what the cells above and below a cut are. 1: two rows, -1: text that goes on, 0: no one can tell.
int voteForSplit(const CContext& context, const CTableCellsStructure& cells, const CTableCell& upper) {
    // The vote needs cells that stand one to one across the cut. The single neighbour may be
    // fetched only after this count, and the lower cell is then checked in the other direction.
    if (cells.GetNeighboursCount(upper, TCS_Bottom) != 1)
        return 0;
    const CTableCell& lower = cells.GetSingleNeighbour(upper, TCS_Bottom);
    if (cells.GetNeighboursCount(lower, TCS_Top) != 1)
        return 0;
    // This has to come before the test for an explicit border: a stroke that belongs to the
    // letters would otherwise pass for a drawn rule and vote for two rows.
    if (isRuleInText(context, upper))
        return -1;
    if (cells.IsBorderExplicit(upper, TCS_Bottom, {3, 4}))
        return 1;
    const CSRect& upperText = upper.GetLinesRect();
    const CSRect& lowerText = lower.GetLinesRect();
    // From here on the text is measured, so both cells need some. Drawn borders have been judged
    // already, and they count for empty cells too.
    if (!hasText(&upper) || !hasText(&lower) || upperText.IsEmpty() || lowerText.IsEmpty())
        return 0;
    if (endsWithHyphen(context, upper))
        return -1;
    const CTableCellLinesInfo& upperInfo = upper.GetLinesInfo();
    const CTableCellLinesInfo& lowerInfo = lower.GetLinesInfo();
    // The smaller known distance between lines is used, and -1 means that neither cell has one.
    const int usualGap = MinIgnoringUndefined(upperInfo.MedianInterlineDistance, lowerInfo.MedianInterlineDistance);
    // A gap up to twice the usual distance may be inside one text: a distance of 12 allows 24.
    // Without a distance the lower line height stands in, so heights of 30 and 34 allow 45.
    const int maxGap =
        usualGap != -1 ? 2 * usualGap : 3 * std::min(upperInfo.MedianLineHeight, lowerInfo.MedianLineHeight) / 2;
    const bool areSingleLines =
        context.GetLinesInfo(upper).LinesCount == 1 && context.GetLinesInfo(lower).LinesCount == 1;
    // Letters in line are asked about only for single lines. Both a wide gap and letters one below
    // the other speak for separate rows.
    if (CalculateVertGap(upperText, lowerText) > maxGap || (areSingleLines && areTextRunsAligned(upper, lower)))
        return 1;
    const int lineHeight = std::max(upperInfo.MedianLineHeight, lowerInfo.MedianLineHeight);
    const int shift = std::abs(upperText.Left - lowerText.Left);
    // Texts that begin at nearly the same place are taken for one text only if one of them is
    // wide. At a line height of 30 that means a shift below 30 and a width above 240; narrower
    // texts leave the question open.
    if (shift < lineHeight)
        return std::max(upperText.Width(), lowerText.Width()) > 8 * lineHeight ? -1 : 0;
    // Just a large sideways shift, above 300 at a line height of 30, speaks for two rows; what
    // lies between gets no vote.
    return shift > 10 * lineHeight ? 1 : 0;
}

int voteForOwnSplits(
    const CContext& context, const CTableStructure& structure, const Kst::CArray<const CTableSplitPoint*>& splits) {
    int votes = 0;
    for (int i = 1; i + 1 < splits.Size(); i++) { // without the shared ones at both ends
        // Each cell above the cut votes by itself, so in a table with many columns one cut can
        // bring many votes.
        for (const CTableCell* cell : splits[i]->GetSegments().CellsBefore)
            votes += voteForSplit(context, structure.GetCells(), *cell);
    }
    return votes;
}

}

int CompareByHorzSplits(const CTableStructuresComparison& comparison) {
    const CTableStructuresPair& pair = comparison.Pair;
    // The true here must stand for the cuts between columns, since the rows compared below are
    // allowed to differ. In GetStrips the same value selects the cuts between rows.
    if (!pair.HaveSameSplitPoints(true))
        return 0;
    Kst::CArray<CStrip> strips;
    pair.GetStrips(true, strips);
    int votes = 0;
    for (const CStrip& strip : strips) {
        // A strip counts when one structure leaves it whole and has just its two end cuts. The
        // votes on the other structure's cuts then go to that other one, with a minus for the
        // second. Strips that both cut inside are passed over, as neither division can be judged
        // alone.
        if (strip.SecondSplits.Size() == 2)
            votes += voteForOwnSplits(comparison.Context, pair.GetFirst(), strip.FirstSplits);
        else if (strip.FirstSplits.Size() == 2)
            votes -= voteForOwnSplits(comparison.Context, pair.GetSecond(), strip.SecondSplits);
    }
    // Twelve agreeing votes, say three cuts in four columns, pass unchanged; the limit stops large
    // tables from outweighing other comparators.
    return std::clamp(votes, -40, 40);
}

namespace {

// Whether the cells above and below the cut stand one to one.
bool areCellsPaired(const CTableSplitSegments& segments) {
    // The form of std::equal with both ends also compares the lengths. The callers rely on this
    // when they go through the two lists with one index.
    return segments.CellsAcross.IsEmpty() &&
        std::equal(segments.CellsBefore.begin(), segments.CellsBefore.end(), segments.CellsAfter.begin(),
            segments.CellsAfter.end(), [](const CTableCell* before, const CTableCell* after) {
                return before->GetLeft() == after->GetLeft() && before->GetRight() == after->GetRight();
            });
}

// Scores a cut when text above it stands over empty cells only, and the other way round.
int scoreTextBesideEmptyArea(const CContext& context, const CTableSplitPoint& split) {
    const CTableSplitSegments& segments = split.GetSegments();
    if (!areCellsPaired(segments))
        return 0;
    int aboveCount = 0;
    int belowCount = 0;
    for (int i = 0; i < segments.CellsBefore.Size(); i++) {
        const bool isAbove = hasText(segments.CellsBefore[i]);
        const bool isBelow = hasText(segments.CellsAfter[i]);
        // One column with text on both sides shows that the rows are not divided into text and
        // empty area, and the whole cut gets nothing.
        if (isAbove && isBelow)
            return 0;
        aboveCount += isAbove;
        belowCount += isBelow;
    }
    const int lineHeight = context.GetParams().LineHeight;
    // Text is needed above the cut in some column and below it in another. The cut must be thick
    // as well: at a line height of 40 a thickness of 20 gives nothing, 30 about half and 40 the
    // full score.
    return aboveCount == 0 || belowCount == 0
        ? 0
        : ConvertToPoints(RisingQuality(split.GetSplitPoint().GetRect().Height(), {lineHeight / 2, lineHeight}), 100);
}

// Scores a cut when in some column the text above and below it lies far apart sideways.
int scoreTextApart(const CContext& context, const CTableSplitPoint& split) {
    const CTableSplitSegments& segments = split.GetSegments();
    if (!areCellsPaired(segments))
        return 0;
    const int lineHeight = context.GetParams().LineHeight;
    const auto getTextRect = [lineHeight](const CTableCell* cell) {
        CSRect rect;
        for (const CLineFragment* line : cell->GetLines()) {
            // Fragments smaller than half a line height in both directions are left out, since a
            // speck far to the side would change the extent of the text.
            if (2 * std::max(line->GetRect().Width(), line->GetRect().Height()) >= lineHeight)
                rect.UnionRect(line->GetRect());
        }
        return rect;
    };
    int distance = 0;
    for (int i = 0; i < segments.CellsBefore.Size(); i++) {
        const CSRect above = getTextRect(segments.CellsBefore[i]);
        const CSRect below = getTextRect(segments.CellsAfter[i]);
        // The column with the largest gap decides, and columns with text on one side only are
        // passed over. At a line height of 40 the score starts above 40, is half at 120 and full
        // at 200.
        if (!above.IsEmpty() && !below.IsEmpty())
            distance = std::max(distance, CalculateHorzGap(above, below));
    }
    return ConvertToPoints(RisingQuality(distance, {lineHeight, 5 * lineHeight}), 100);
}

// Scores a bold line in the first column alone, above lines that are not bold.
int scoreBoldSubHeader(const CContext& context, const CTableSplitPoint& split) {
    const CTableSplitSegments& segments = split.GetSegments();
    const CCells& above = segments.CellsBefore;
    // The test for an empty list has to precede the access to the first cell. Text in a second
    // column makes the row an ordinary one.
    if (!segments.CellsAcross.IsEmpty() || above.IsEmpty() || !hasText(above.First()) ||
        std::any_of(above.begin() + 1, above.end(), hasText))
        return 0;
    const IExtractedObjects& extractedObjects = *context.GetParams().PageObjects->GetExtractedObjects();
    const double aboveBoldness = MeasureBoldness(extractedObjects, above);
    if (aboveBoldness <= 0)
        return 0;
    const double belowBoldness = MeasureBoldness(extractedObjects, segments.CellsAfter);
    // A value of zero or less cannot serve as a measure, and here it would also be the divisor.
    if (belowBoldness <= 0)
        return 0;
    // A ratio of 1.3 gives nothing and 1.6 the full score; 1.45 is halfway, about 512 of 1024, or
    // 50 points. The clamp keeps the quality within its scale for other ratios.
    const double ratio = aboveBoldness / belowBoldness;
    return ConvertToPoints(CQuality(static_cast<int>(std::clamp((ratio - 1.3) / (1.6 - 1.3), 0.0, 1.0) * 1024)), 100);
}

}

int CompareByMissedHorzSplits(const CTableStructuresComparison& comparison, TMissedHorzSplitsMode mode) {
    if (comparison.Context.GetParams().LineHeight < 1 || !comparison.Pair.HaveSameSplitPoints(true))
        return 0;
    // The three scorers take the same arguments, so the loop below does not depend on the mode. A
    // mode other than the two named here gets scoreBoldSubHeader.
    const auto score = mode == MHS_TextSeparatedFromEmptyArea ? scoreTextBesideEmptyArea
        : mode == MHS_TextNonOverlappingHorizontally          ? scoreTextApart
                                                              : scoreBoldSubHeader;
    // An entry of a strip can be null where no cut bounds it, and that is not counted as white.
    const auto isWhite = [](const CTableSplitPoint* split) { return split != nullptr && !split->IsDrawn(); };
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        Kst::CArray<CStrip> strips;
        pair.GetStrips(true, strips);
        int total = 0;
        for (const CStrip& strip : strips) {
            // The second structure must have no cut of its own inside the strip, and at least one
            // of its ends must be a white cut. A strip whose ends are all drawn or missing is not
            // held against it.
            if (strip.SecondSplits.Size() > 2 || std::ranges::none_of(strip.SecondSplits, isWhite))
                continue;
            for (int i = 1; i + 1 < strip.FirstSplits.Size(); i++)
                total += score(comparison.Context, *strip.FirstSplits[i]);
        }
        return total;
    });
}

namespace {

// Both ends belong to the range: a thickness equal to Low or High is still usual.
struct CThicknessRange {
    int Low;
    int High;
};

// Where most of the sorted thicknesses lie.
CThicknessRange findUsualThicknesses(const Kst::CArray<int>& thicknesses) {
    const int count = thicknesses.Size();
    const int median = thicknesses[count / 2];
    // A sixth of the median, rounded up: 4 for a median of 20. For a median of 0 just equal values
    // are taken in.
    const int tolerance = median > 0 ? (median + 5) / 6 : 0;
    int first = count / 2;
    while (first > 0 && thicknesses[first - 1] >= median - tolerance)
        first--;
    int last = count / 2;
    while (last < count - 1 && thicknesses[last + 1] <= median + tolerance)
        last++;
    const int usualCount = last - first + 1;
    CThicknessRange range = {thicknesses[first], thicknesses[last]};
    // Up to two thirds of the values near the median are too few, so each side with more than a
    // third of them outside is widened to the middle of that side. For 4 5 6 7 20 20 21 21 22 the
    // first range is 20 to 22 with five of nine values, and Low then moves to 6.
    if (3 * usualCount <= 2 * count) {
        const int third = DivideRounded(count, 3);
        if (first > third)
            range.Low = thicknesses[first / 2];
        if (count - last > third)
            range.High = thicknesses[(last + count) / 2 - 1];
    } else if (4 * usualCount > 3 * count) {
        return range;
    }
    // An end that nearly reaches the extreme value is moved onto it. In the example above 6 - 4 =
    // 2 is below the tolerance of 4, so Low becomes 4.
    if (range.Low - thicknesses.First() < tolerance)
        range.Low = thicknesses.First();
    if (thicknesses.Last() - range.High < tolerance)
        range.High = thicknesses.Last();
    return range;
}

// Whether a narrow text runs over the position.
bool isInNarrowText(const CTableStructure& structure, int y) {
    // A text is narrow when it takes up less than half the width of its cell. Both the cell and
    // its text have to cover the position.
    bool isFound = false;
    ForEachCell(structure, [&](const CTableCell& cell) {
        const CSRect& text = cell.GetLinesRect();
        isFound = isFound ||
            (cell.GetTop() <= y && y < cell.GetBottom() && text.Top <= y && y < text.Bottom &&
                2 * text.Width() < cell.GetRect().Width());
    });
    return isFound;
}

int scoreThicknesses(const CTableStructure& structure, const Kst::CArray<const CTableSplitPoint*>& shared,
    const Kst::CArray<const CTableSplitPoint*>& own) {
    const auto getThickness = [](const CTableSplitPoint* split) { return split->GetSplitPoint().GetRect().Height(); };
    Kst::CFastArray<int, 64> thicknesses;
    // The sample consists of the white cuts that both structures have. Drawn ones are left out,
    // because the thickness of a rule tells nothing about the white between rows.
    for (const CTableSplitPoint* split : shared) {
        if (!split->IsDrawn())
            thicknesses.Add(getThickness(split));
    }
    // findUsualThicknesses cannot work on an empty list, and it needs the sorting that follows.
    if (thicknesses.IsEmpty())
        return 0;
    thicknesses.QuickSort();
    const CThicknessRange usual = findUsualThicknesses(thicknesses);
    int score = 0;
    for (const CTableSplitPoint* split : own) {
        const int thickness = getThickness(split);
        // A thickness below 1 would be a zero divisor in the ratio. A cut through a narrow text is
        // no measure of the distance between rows.
        if (thickness < 1 || isInNarrowText(structure, split->GetPosition()))
            continue;
        // A thin cut costs up to 4 points and a thick one earns up to 8. With Low at 12 a
        // thickness of 4 has the ratio 3, three quarters of the way from 1 to 11/3, and costs 3.
        // With High at 10 a thickness of 60 has the ratio 6, halfway from 2 to 10, and earns 4.
        if (thickness < usual.Low)
            score -= ConvertToPoints(RisingQuality(Kst::rational(usual.Low, thickness), {1, {11, 3}}), 4);
        else if (thickness > usual.High && usual.High > 0)
            score += ConvertToPoints(RisingQuality(Kst::rational(thickness, usual.High), {2, 10}), 8);
    }
    return std::clamp(score, -10, 10);
}

}

// Compares the thickness of the white cuts that only one structure has. It should be that of the common ones.
int CompareBySplitPointsThickness(const CTableStructuresComparison& comparison) {
    // Not constant, because the drawn cuts are taken out of both lists of own cuts below.
    CSharedHorzSplits splits(comparison.Pair);
    for (Kst::CArray<const CTableSplitPoint*>* own : {&splits.FirstOwn, &splits.SecondOwn}) {
        own->SetSize(static_cast<int>(std::remove_if(own->begin(), own->end(), [](const CTableSplitPoint* split) {
            return split->IsDrawn();
        }) - own->begin()));
    }
    // The usual thickness needs at least three common cuts, and no more than four own ones for
    // each of them: 3 common cuts allow up to 12. The own lists are already without drawn cuts
    // here, while the common ones still hold theirs.
    const auto areEnough = [](const Kst::CArray<const CTableSplitPoint*>& shared,
                               const Kst::CArray<const CTableSplitPoint*>& own) {
        return shared.Size() >= 3 && 4 * shared.Size() >= own.Size();
    };
    if (!areEnough(splits.FirstShared, splits.FirstOwn) || !areEnough(splits.SecondShared, splits.SecondOwn))
        return 0;
    return scoreThicknesses(comparison.Pair.GetFirst(), splits.FirstShared, splits.FirstOwn) -
        scoreThicknesses(comparison.Pair.GetSecond(), splits.SecondShared, splits.SecondOwn);
}

namespace {

// A row with one cell of several lines.
struct CMultilineRow {
    CCells Cells;
    // An index into Cells; -1 until a cell of several lines is found.
    int MultilineIndex = -1;
};

// Finds the cells of a row with one cell of several lines. The texts beside that cell must all stand above its middle,
// or all below it.
bool findMultilineRow(
    const CContext& context, const CTableStructure& structure, const CSRect& rect, CMultilineRow& row) {
    bool haveOneMultilineCell = true;
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (!rect.IncludesRect(cell.GetRect()))
            return;
        if (context.GetLinesInfo(cell).LinesCount >= 2) {
            // A second cell of several lines clears the flag for good, even though the index moves
            // on to it.
            haveOneMultilineCell = haveOneMultilineCell && row.MultilineIndex == -1;
            row.MultilineIndex = row.Cells.Size();
        }
        row.Cells.Add(&cell);
    });
    // The row must have one cell for each column, which rules out joined cells and areas of more
    // than one row. The caller's row may be partly filled when the answer is false.
    if (!haveOneMultilineCell || row.MultilineIndex == -1 || row.Cells.Size() != structure.GetColumnsCount())
        return false;
    const auto areAligned = [&row](int first, int last) {
        bool areHigh = true;
        bool areLow = true;
        for (int i = first; i < last; i++) {
            // Empty cells have no say, so a side without text passes.
            if (!hasText(row.Cells[i]))
                continue;
            const CSRect& text = row.Cells[i]->GetLinesRect();
            // The middle of the text is compared with the middle of its own cell, and text exactly
            // at the middle counts as low.
            const bool isHigh = (text.Top + text.Bottom) / 2 < (row.Cells[i]->GetTop() + row.Cells[i]->GetBottom()) / 2;
            areHigh = areHigh && isHigh;
            areLow = areLow && !isHigh;
        }
        return areHigh || areLow;
    };
    // The two sides are judged apart: texts on the left may stand high while those on the right
    // stand low.
    return areAligned(0, row.MultilineIndex) && areAligned(row.MultilineIndex + 1, row.Cells.Size());
}

// Rates whether the lines of the cell are one text: they stand close and begin, or end, at one edge.
CQuality rateMultilineCell(const CContext& context, const CTableCell& cell) {
    const CLineFragments& lines = context.GetHorzLinesExtractor().GetCellLines(cell.GetRect());
    Kst::CFastArray<CShortInterval, 32> extents;
    for (const CLineFragment* line : lines) {
        if (!line->GetRect().IsEmpty())
            extents.Add({line->GetTop(), line->GetBottom()});
    }
    // The copy must be made before the first merge. The extents merged with -1 give the rows of
    // text whose edges are compared, and the copy merged with 0 gives the blocks between which
    // gaps are measured.
    Kst::CFastArray<CShortInterval, 32> blocks = extents;
    MergeIntervals(extents, -1);
    if (extents.Size() < 2)
        return CQuality::WorstQuality;
    Kst::CFastArray<int, 32> edges[3];
    for (const CShortInterval& extent : extents) {
        CSRect row;
        for (const CLineFragment* line : lines) {
            // A line goes to the row that holds more than half of its height, so a slight overlap
            // with the next row does not spoil the edges.
            if (2 * GetCommonLength(extent, {line->GetTop(), line->GetBottom()}) > line->GetRect().Height())
                row.UnionRect(line->GetRect());
        }
        edges[0].Add(row.Left);
        edges[1].Add((row.Left + row.Right) / 2);
        edges[2].Add(row.Right);
    }
    // Left edges, centres and right edges are tried, and the steadiest wins. Left edges at 100,
    // 101 and 100 give a spread of 1, however ragged the right side is.
    int spread = INT_MAX;
    for (const Kst::CArray<int>& positions : edges) {
        const auto [min, max] = std::minmax_element(positions.begin(), positions.end());
        spread = std::min(spread, *max - *min);
    }
    MergeIntervals(blocks, 0);
    int maxGap = 0;
    for (int i = 1; i < blocks.Size(); i++)
        maxGap = std::max(maxGap, blocks[i].Begin - blocks[i - 1].End);
    const int lineHeight = context.GetParams().LineHeight;
    // At a line height of 40 the edges may vary by 20 and lose all quality at 80, while the gap
    // may be 20 and loses all at 40. As a product, one bad value is enough to deny a single text.
    return FallingQuality(spread, {lineHeight / 2, 2 * lineHeight}) *
        FallingQuality(maxGap, {lineHeight / 2, lineHeight});
}

}

// Speaks against the structure that cuts a row at the lines of its one long cell.
int CompareBySplittedStripsWithMultilineCell(const CTableStructuresComparison& comparison) {
    const CContext& context = comparison.Context;
    if (context.GetParams().LineHeight < 1 || !comparison.Pair.HaveSameSplitPoints(true))
        return 0;
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        Kst::CArray<CStrip> strips;
        pair.GetStrips(true, strips);
        int score = 0;
        for (const CStrip& strip : strips) {
            // The first structure has to leave the strip whole, and the second one needs at least
            // one cut between its two ends, which makes three.
            if (strip.FirstSplits.Size() != 2 || strip.SecondSplits.Size() < 3)
                continue;
            // Starts from the whole table area, since a null at either end of the strip means that
            // no cut bounds it there and the side stays as it is.
            CSRect rect = context.GetParams().Rect;
            if (strip.FirstSplits.First() != nullptr)
                rect.Top = static_cast<short>(strip.FirstSplits.First()->GetPosition());
            if (strip.FirstSplits.Last() != nullptr)
                rect.Bottom = static_cast<short>(strip.FirstSplits.Last()->GetPosition());
            CMultilineRow row;
            // The long cell must not be the first of the row. If it is the second, the cell before
            // it needs text; further to the right this is not asked. Each strip brings at most 10
            // points.
            if (findMultilineRow(context, pair.GetFirst(), rect, row) && row.MultilineIndex > 0 &&
                (row.MultilineIndex > 1 || hasText(row.Cells.First())))
                score += ConvertToPoints(rateMultilineCell(context, *row.Cells[row.MultilineIndex]), 10);
        }
        return score;
    });
}

namespace {

// An empty cell that is drawn on three sides, above or below a cut.
class CULikeCellsScorer {
public:
    CULikeCellsScorer(const CContext& context, const CTableStructure& structure, TULikeEmptyCellsMode mode)
        : context(context), structure(structure), mode(mode) {}

    // Meant for one call on a new object, because the seen cells and the score are not reset.
    int Score(const Kst::CArray<const CTableSplitPoint*>& splits) {
        for (const CTableSplitPoint* split : splits) {
            const CTableSplitSegments& segments = split->GetSegments();
            for (const CCells* cells : {&segments.CellsBefore, &segments.CellsAfter}) {
                for (const CTableCell* cell : *cells) {
                    // An empty cell is taken in the mode for possible small objects if it has one,
                    // and in the other mode if it has none, so the two modes do not share these
                    // cells.
                    if (!hasText(cell) && hasObject(*cell) == (mode == UEC_PossibleSmallObjects))
                        add(*cell);
                }
            }
            for (const CTableCell* cell : segments.CellsAcross) {
                const CSRect& text = cell->GetLinesRect();
                // A cell that spans the cut is tried when its text does not cover the position of
                // the cut, and the mode is not asked for it.
                if (text.IsEmpty() || split->GetPosition() < text.Top || split->GetPosition() >= text.Bottom)
                    add(*cell);
            }
        }
        return score;
    }

private:
    const CContext& context;
    const CTableStructure& structure;
    const TULikeEmptyCellsMode mode;
    // A cell may lie beside two cuts of the list, or beside one and across another; it is tried
    // once.
    CCells seen;
    int score = 0;

    bool hasObject(const CTableCell& cell) const {
        auto components = context.GetParams()
                              .PageObjects->GetExtractedObjects()
                              ->GetExtraRasterComponents()
                              .FindInRect<CRasterComponent>(cell.GetRect());
        // The search by rectangle is followed by a test for full inclusion, so a component that
        // sticks out over the border is not an object of this cell.
        return std::ranges::any_of(components,
            [&cell](const CRasterComponent* component) { return cell.GetRect().IncludesRect(component->GetRect()); });
    }

    void add(const CTableCell& cell) {
        if (seen.Find(&cell) != -1)
            return;
        seen.Add(&cell);
        const CTableCellsStructure& cells = structure.GetCells();
        const auto isDrawn = [&](TTableCellSide side, const Kst::rational& share) {
            return cells.IsBorderExplicit(cell, side, share);
        };
        // Each side must be drawn along three quarters of its length, unless it is the edge of the
        // table, where no rule is asked for.
        for (const TTableCellSide side : {TCS_Left, TCS_Right}) {
            if (!IsSameRectSide(cell.GetRect(), structure.GetRect(), side) && !isDrawn(side, {3, 4}))
                return;
        }
        TTableCellSide openSide = TCS_Unknown;
        for (const TTableCellSide side : {TCS_Top, TCS_Bottom}) {
            // One side must be drawn along three quarters and the opposite one not even along a
            // quarter. The two tries exclude each other, and a side drawn along one half leaves
            // the cell without an open side.
            if (isDrawn(GetOppositeSide(side), {3, 4}) && !isDrawn(side, {1, 4}))
                openSide = side;
        }
        if (openSide == TCS_Unknown ||
            (structure.GetHeaderKind() == THM_VexlorModel && structure.GetTopHeaderRect().IncludesRect(cell.GetRect())))
            return;
        const CTableSplitPoint* const split = CTableCellsStructure::GetBorderSplit(cell, openSide);
        const int lineHeight = context.GetParams().LineHeight;
        // The thinner the cut at the open side, the more the cell counts. At a line height of 40 a
        // thickness of 20 still gives all 10 points, 50 gives half and 80 none. Without a cut or a
        // line height the full value is used.
        const CQuality quality = split == nullptr || lineHeight == -1
            ? CQuality::BestQuality
            : FallingQuality(split->GetSplitPoint().GetRect().Height(), {lineHeight / 2, 2 * lineHeight});
        score += ConvertToPoints(quality, 10);
    }
};

}

int CompareByULikeEmptyCells(const CTableStructuresComparison& comparison, TULikeEmptyCellsMode mode) {
    const CSharedHorzSplits splits(comparison.Pair);
    if (!splits.ArePaired())
        return 0;
    // Each structure gets a scorer of its own. The points are faults, so those of the first are
    // subtracted and a positive result favours the first.
    return CULikeCellsScorer(comparison.Context, comparison.Pair.GetSecond(), mode).Score(splits.SecondOwn) -
        CULikeCellsScorer(comparison.Context, comparison.Pair.GetFirst(), mode).Score(splits.FirstOwn);
}

}
