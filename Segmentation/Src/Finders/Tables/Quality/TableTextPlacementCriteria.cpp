// Criteria of where the text of a table stands in its cells.

#include "Finders/Tables/Quality/TableStructureCriteria.h"

#include "Objects/Tables/SplitPointTools.h"
#include <algorithm>
#include <Histogram.h>
#include <LanguageKind.h>
#include <QualityRamps.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CMeasures = CTableStructureMeasures;
using CRange = CQualityRange<long long>;
using CRatioRange = CQualityRange<Kst::rational>;

// A bit mask tested with HasModel. These models get a higher floor for sticking text from
// getStickingTextFloor.
constexpr unsigned ModelsOfFixedRows =
    1u << TSM_SingleLineModel | 1u << TSM_DigitBodyModel | 1u << TSM_FilledLinesTableModel;

constexpr int MinDividedLinesCount = 4; // fewer do not stand out against the limit of a column

// Factors out of 1024. A cell with one gap keeps 7/8 of the quality. With two gaps it keeps 7/8 of
// 7/8 when boxed by rules, and 7/8 of 3/4 when not.
const CQuality DividedTextQuality = 896;
const CQuality WidelyDividedTextQuality = 768;

// How far rules run between the rows, and along the columns.
CQuality rateRowRules(const CMeasures& table) {
    // The length that the rules would have if each split were drawn over the whole width. For a
    // width of 600 and 5 splits it is 3000, and the quality rises from 1499 to 3000. The -1 keeps
    // the range from being empty when there are no splits.
    const int length = table.Structure.GetRect().Width() * table.GetHorzSplits().Size();
    return RisingQuality(CSplitsLengths(table.GetHorzSplits(), ExplicitKinds).Drawn, {length / 2 - 1, length});
}
CQuality rateColumnRules(const CMeasures& table) {
    // The upper end is twice the total length, so that even column rules drawn throughout do not
    // reach it. They excuse less than row rules do.
    const CSplitsLengths lengths(table.GetVertSplits(), ExplicitKinds);
    return RisingQuality(lengths.Drawn, {lengths.Total / 2 - 1, 2 * lengths.Total});
}

// How many of the lines cover each column of pixels of the cell.
Kst::CArray<int> getCoverage(const Kst::CArray<const CLineFragment*>& lines, const CTableCell& cell) {
    const int width = cell.GetRect().Width();
    Kst::CArray<int> coverage;
    // One more element than the width, since a line that reaches the right edge is closed at index
    // width.
    coverage.SetSize(width + 1);
    for (const CLineFragment* line : lines) {
        // Each line adds 1 where it begins and takes 1 away where it ends, and the running sum
        // turns this into counts. A line over pixels 2 to 4 gives +1 at 2 and -1 at 5. A line
        // outside the cell is clamped to begin == end and cancels itself.
        const int begin = std::clamp(line->GetLeft() - cell.GetLeft(), 0, width);
        const int end = std::clamp(line->GetRight() - cell.GetLeft(), begin, width);
        coverage[begin]++;
        coverage[end]--;
    }
    AccumulateInPlace(coverage.GetPtr(), 0, coverage.Size());
    return coverage;
}

// Counts the white gaps that divide the text of a cell into columns.
int countGaps(const CMeasures& table, const CTableCell& cell) {
    Kst::CArray<const CLineFragment*> lines;
    for (const CLineFragment* line : cell.GetLines()) {
        if (table.IsTextLine(*line))
            lines.Add(line);
    }
    if (lines.Size() < MinDividedLinesCount)
        return 0;
    const Kst::CArray<int> coverage = getCoverage(lines, cell);
    const int* const values = coverage.GetPtr();
    // About two thirds of the densest column of pixels: with at most 9 lines over one pixel the
    // limit is 7. Runs above it are the candidates for columns of text.
    const int limit = 2 * values[FindMaxIndex(values, 0, coverage.Size())] / 3 + 1;
    Kst::CArray<CShortInterval> runs;
    FindRunsAbove(values, 0, coverage.Size(), limit, runs);
    const bool hasPlainLetters = !HasIntricateLetters(static_cast<TLanguageKind>(table.Params.LanguageKind));
    const auto getMax = [values](
                            const CShortInterval& run) { return values[FindMaxIndex(values, run.Begin, run.End)]; };
    int count = 0;
    for (int i = runs.Size() - 1; i > 0; i--) {
        const CShortInterval gap(runs[i - 1].End, runs[i].Begin);
        // A single narrow run at the left of a gap discards the gaps counted so far as well, as
        // the text is then not taken for columns.
        if (hasPlainLetters && runs[i - 1].Length() < 2 * table.LineHeight)
            return 0;
        // Matters only for intricate letters: a run that ends this near to the left edge is also
        // shorter than two line heights, so for plain letters the test above has already returned.
        if (runs[i - 1].End <= table.LineHeight)
            return count;
        // The white must be wide enough and also nearly empty against both neighbours. With a
        // limit of 7 and peaks of 9, one line may cross the gap (7 + 2 * 1 = 9); with a peak of 8,
        // none may.
        if (gap.Length() >= table.LineHeight / 2 + 1 &&
            limit + 2 * values[FindMinIndex(values, gap.Begin, gap.End)] <=
                std::min(getMax(runs[i - 1]), getMax(runs[i])))
            count++;
    }
    return count;
}

// Lowers the quality for text that sticks out over an inner border.
CQuality rateStickingText(const CMeasures& table, const CTableCell& cell, const CSRect& text) {
    // Word boxes are used only when their height is known. A word height of 20 lets the quality
    // fall from 4 to 41 across columns and from 2 to 21 across rows; otherwise a line height of 24
    // gives 0 to 4 and 1 to 9.
    const bool isByWords = table.Params.IsDigitalPage && table.WordHeight != -1;
    const int lineHeight = table.GetKnownLineHeight(1);
    const CRange acrossColumns =
        isByWords ? CRange{table.WordHeight / 5, 2 * table.WordHeight + 1} : CRange{0, lineHeight / 8 + 1};
    const CRange acrossRows =
        isByWords ? CRange{table.WordHeight / 16 + 1, table.WordHeight + 1} : CRange{1, lineHeight / 3 + 1};
    const CSRect inner = GetRectWithBorders(cell, ExplicitKindsWithThinObjects, ExplicitKinds);
    CQuality quality = CQuality::BestQuality;
    const auto rate = [&](TTableCellSide side, int overhang, const CRange& range) {
        if (!table.IsAtTableSide(cell, side))
            quality = quality * FallingQuality(overhang, range);
    };
    // The overhang is negative when the text ends inside the border, which is below the range and
    // costs nothing.
    rate(TCS_Left, inner.Left - text.Left, acrossColumns);
    rate(TCS_Right, text.Right - inner.Right, acrossColumns);
    rate(TCS_Top, inner.Top - text.Top, acrossRows);
    rate(TCS_Bottom, text.Bottom - inner.Bottom, acrossRows);
    return quality;
}

// Answers what remains of the quality when text sticks out of its cell. The more cells have text, the less it matters.
CQuality getStickingTextFloor(const CMeasures& table) {
    const auto isTextCell = [&table](const CTableCell* cell) {
        const CSRect& text = cell->GetContentRect();
        const int minHeight = table.LineHeight == -1 ? 1 : table.LineHeight / 6;
        // A cell with all borders explicit counts even when it is empty.
        return (!text.IsEmpty() && text.Height() > minHeight) || table.HasAllBordersExplicit(*cell, {1, 4});
    };
    const int count = static_cast<int>(std::ranges::count_if(table.Cells, isTextCell));
    // Without such cells the floor is 0. With 16 of them it is 512 for a weight of 16, but 820 for
    // a weight of 4.
    const int weight = table.HasModel(ModelsOfFixedRows) ? 4 : 16;
    return CQuality(1024 - weight * 1024 / (count + weight));
}

// Lines are weighed by their area scaled by text quality, so that doubtful lines have little say.
// The inverted ones must outweigh the others more than ten times.
bool isTextMostlyInverted(const CMeasures& table) {
    long long inverted = 0;
    long long others = 0;
    for (const CLineFragment* line : table.Structure.GetLines())
        (line->IsInverted() ? inverted : others) += line->GetTextQuality().Scale(line->GetRect().Area());
    return inverted > 10 * others && inverted >= 1;
}

}

// Lowers the quality for cells whose text falls into columns, and for text that sticks out of its cell.
CQuality RateCellsText(const CMeasures& table) {
    const CQuality stickingTextFloor = getStickingTextFloor(table);
    CQuality divisionQuality = CQuality::BestQuality;
    CQuality stickingQuality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        if (!table.IsTextHigh(cell->GetContentRect()))
            continue;
        // One gap in a cell that spans the table at its top or bottom weighs as much as two gaps
        // elsewhere.
        const bool isFullWidth = table.IsFullWidthCell(*cell) &&
            (table.IsAtTableSide(*cell, TCS_Top) || table.IsAtTableSide(*cell, TCS_Bottom));
        const int gapsCount = countGaps(table, *cell);
        if (gapsCount >= 1)
            divisionQuality = divisionQuality * DividedTextQuality;
        if (gapsCount >= 2 || (gapsCount == 1 && isFullWidth)) {
            const bool isBoxed = table.HasExplicitTopAndBottom(*cell) && table.HasExplicitLeftAndRight(*cell);
            divisionQuality = divisionQuality * (isBoxed ? DividedTextQuality : WidelyDividedTextQuality);
        }
        const CSRect& text = table.GetTextBox(*cell);
        // The floor limits what one cell can take from the product over all cells.
        if (table.IsTextHigh(text) && !cell->GetRect().IncludesRect(text))
            stickingQuality = stickingQuality * (rateStickingText(table, *cell, text) | stickingTextFloor);
    }
    // Sticking text is ignored here, while text divided into columns still counts.
    if (table.Params.AggressiveDetection)
        return divisionQuality;

    const CQuality rowRules = rateRowRules(table);
    // For inverted text, row rules excuse little unless there are several horizontal splits; the
    // full effect needs 5.
    const CQuality inversionQuality =
        isTextMostlyInverted(table) ? RisingQuality(table.GetHorzSplits().Size(), {0, 5}) : CQuality::BestQuality;
    // Drawn rules can make up for sticking text, but the division quality is multiplied outside,
    // so no rules excuse text that falls into columns. Squaring the row rules makes partly drawn
    // ones count for less.
    return (rateColumnRules(table) | (rowRules * rowRules * inversionQuality | stickingQuality)) * divisionQuality;
}

// Lowers the quality for cells of text in long lines.
CQuality RateTooWideText(const CMeasures& table) {
    const int cellsCount = std::max(table.Cells.Size(), 1);
    // 0 for a single cell, 768 for 4 cells and 896 for 8, so a long line weighs less the more
    // cells there are.
    const CQuality floor(1024 - 1024 / cellsCount);
    const bool isFramed = table.IsExplicitTable() || IsTableFramedBySplitPointKinds(table.Structure, ExplicitKinds);
    CQuality quality = CQuality::BestQuality;
    for (const CTableCell* cell : table.Cells) {
        const CSRect& text = cell->GetContentRect();
        if (!table.IsTextHigh(text) || table.HasModel(1u << TSM_KeyValueTableModel))
            continue;
        const bool hasRowRules = table.HasExplicitTopAndBottom(*cell);
        const bool hasColumnRules = table.HasExplicitLeftAndRight(*cell);
        // Width divided by height of the text. The more is drawn around a cell, the longer its
        // lines may be, and the upper end grows with the table: for 10 cells it is 320, 200 or
        // 160.
        const CRatioRange range = isFramed || hasColumnRules ? CRatioRange{24, 32 * cellsCount}
            : hasRowRules                                    ? CRatioRange{16, 20 * cellsCount}
                          : CRatioRange{table.Params.SecondaryThresholds ? 10 : 8, 16 * cellsCount};
        const Kst::rational ratio(text.Width(), text.Height());
        quality = quality * FallingQuality(ratio, range);
        // A second, steeper loss for cells without rules on either pair of sides. It is complete
        // at a ratio of 20, where only the floor remains.
        if (!hasRowRules && !hasColumnRules)
            quality = quality * (FallingQuality(ratio, {16, 20}) | floor);
    }
    // Rules that run through the table make up for wide text, as in RateCellsText.
    return quality | rateRowRules(table) | rateColumnRules(table);
}

}
