// Comparators of table structures by the cells and the text of each.

#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include "Finders/Tables/Quality/TableStructureQualityCalculator.h"
#include <algorithm>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <RectTools.h>

namespace Folian {

namespace {

using CContext = CTableStructuresComparisonContext;

const CQuality GoodTextQuality = 819;
const CQuality FormattedTextQuality = 614;

TLanguageKind getLanguageKind(const CContext& context) {
    return context.GetParams().PageObjects->GetPageInfo()->GetLanguageKind();
}

// Answers for one criterion at a time. TSP_AllCellsHaveText has no branch of its own and is what
// remains after the two early returns.
bool isSimple(const CTableStructure& structure, TTableSimplicityCriterion criterion) {
    if (criterion == TSP_RegularStructure)
        return !structure.HasMergedCells();
    if (criterion == TSP_PureExplicitTable)
        return structure.IsExplicitSeparatorsTable();
    bool haveAllText = true;
    ForEachCell(structure, [&haveAllText](const CTableCell& cell) {
        // The && skips the text check once a cell has failed, though the walk over the cells goes
        // on. The threshold passed is 820, one above GoodTextQuality.
        haveAllText = haveAllText && HasLineOfTextQuality(cell, GoodTextQuality.GetValue() + 1);
    });
    return haveAllText;
}

// Eight times the penalty of a cell, on average, rounded up.
template <class TPenalty> int scoreCells(const CTableStructure& structure, const TPenalty& getPenalty) {
    // Turns penalties into a score where higher is better, so the sign is reversed. The average is
    // taken over all cells, which keeps structures with different numbers of cells comparable.
    int count = 0;
    int sum = 0;
    ForEachCell(structure, [&](const CTableCell& cell) {
        count++;
        sum += getPenalty(cell);
    });
    // The count is a divisor below, so a structure without cells must stop here.
    Kst::Check(count > 0);
    // Rounding up keeps a small penalty from vanishing among many cells: a sum of 1 over 3 cells
    // gives (8 + 2) / 3 = 3, so the score is -3. A sum of 0 gives 0, and a negative sum gives a
    // score of 0 or more, rounded towards 0.
    return sum > 0 ? -((8 * sum + count - 1) / count) : -8 * sum / count;
}

// Scores both structures with the same penalty and subtracts, so the result is above 0 when the
// cells of the first one are penalized less. The penalty also receives the structure, because it
// depends on the text height and the body of that structure.
template <class TPenalty> int compareCells(const CTableStructuresComparison& comparison, const TPenalty& getPenalty) {
    const CTableStructure& first = comparison.Pair.GetFirst();
    const CTableStructure& second = comparison.Pair.GetSecond();
    // The penalties are measured in text heights. If either structure has none, the two scores
    // would not be comparable and the vote is neutral.
    if (first.GetTextHeight() == -1 || second.GetTextHeight() == -1)
        return 0;
    const auto score = [&getPenalty](const CTableStructure& structure) {
        return scoreCells(structure, [&](const CTableCell& cell) { return getPenalty(structure, cell); });
    };
    return score(first) - score(second);
}

// Rates the shape of text: blocks are one to sixteen times as wide as high, and single lines may be as narrow as they
// like.
CQuality rateTextShape(const CSRect& text, int lineHeight) {
    // The height is a denominator, so callers must return before this for a cell without text.
    const Kst::rational elongation(text.Width(), text.Height());
    const CQuality quality = FallingQuality(elongation, {16, 32});
    // Only text higher than one and a half lines is held to the lower bound. With a line height of
    // 20 the limit is 30: text 40 high and 20 wide has the ratio 1/2 and is rated down, while text
    // 30 high and just as wide is not.
    return text.Height() > 3 * lineHeight / 2 ? RisingQuality(elongation, {{1, 4}, 1}) * quality : quality;
}

}

// The difference of two truth values is 1, 0 or -1, so structures that are equally simple do not
// influence each other.
int CompareByTableSimplicity(const CTableStructuresComparison& comparison, TTableSimplicityCriterion criterion) {
    return isSimple(comparison.Pair.GetFirst(), criterion) - isSimple(comparison.Pair.GetSecond(), criterion);
}

// Speaks against a header at the bottom that holds many rows of the other structure.
int CompareByLargeFalseBottomHeader(const CTableStructuresComparison& comparison) {
    // The lambda judges only the header of the second structure and answers 0 or more in favour of
    // the first. It relies on CompareBothWays for the opposite direction.
    return CompareBothWays(comparison, [](const CTableStructuresPair& pair) {
        const CTableStructure& second = pair.GetSecond();
        if (second.GetBottomHeaderRowsCount() == 0)
            return 0;
        CSRect header = second.GetRect();
        // Leaves the strip between the end of the body and the end of the table.
        header.Top = second.GetBodyRect().Bottom;
        const auto areInHeader = [&header](const Kst::CArray<const CTableCell*>& cells) {
            return std::ranges::all_of(
                cells, [&header](const CTableCell* cell) { return header.IncludesRect(cell->GetRect()); });
        };
        const CTableSplits& splits = pair.GetFirst().GetGrid().GetHorzSplits();
        // Counts the cuts of the first structure whose cells above and across lie wholly in that
        // strip. A cut right on the upper edge of the header does not count when the cells above
        // it belong to the body.
        const auto count = std::ranges::count_if(splits, [&](const CTableSplitPoint* split) {
            return split->GetPosition() >= header.Top && areInHeader(split->GetSegments().CellsBefore) &&
                areInHeader(split->GetSegments().CellsAcross);
        });
        // The cuts found bound one row more than their number. Two cuts make 3 rows and cost
        // nothing, while nine cuts make 10 rows and cost the full 100 points.
        return ConvertToPoints(RisingQuality(static_cast<int>(count) + 1, {3, 10}), 100);
    });
}

// Takes a cell with a single word whose box is almost square. With a shorter side of 20 the longer
// one must stay below 24, so 23 passes and 24 does not. A box with a side of 0 fails, since
// nothing is below 0 here.
bool IsSingleHieroglyphCell(const CTableCell& cell) {
    // Both counts must be 1, and the sizes are checked before First() is called on either list.
    if (cell.GetLinesInfo().LinesCount != 1 || cell.GetLines().Size() != 1 ||
        cell.GetLines().First()->GetWordFragments().Size() != 1)
        return false;
    const CSRect& rect = cell.GetLines().First()->GetWordFragments().First()->GetRect();
    return std::max(rect.Width(), rect.Height()) < 12 * std::min(rect.Width(), rect.Height()) / 10;
}

// Speaks against the structure with more cells of a single hieroglyph, as a line of text cut into
// characters would have. Pages in other languages get a neutral vote.
int CompareBySingleHieroglyphInCell(const CTableStructuresComparison& comparison) {
    if (!IsCjkLanguageKind(getLanguageKind(comparison.Context)))
        return 0;
    const auto countCells = [](const CTableStructure& structure) {
        int count = 0;
        ForEachCell(structure, [&count](const CTableCell& cell) { count += IsSingleHieroglyphCell(cell); });
        return count;
    };
    // Second minus first, unlike the quality comparisons below, because here the larger number is
    // the worse one.
    const int difference = countCells(comparison.Pair.GetSecond()) - countCells(comparison.Pair.GetFirst());
    const int score = ConvertToPoints(RisingQuality(std::abs(difference), {0, 60}), 100);
    return difference > 0 ? score : -score;
}

// Compares one criterion of the general table quality. The value is calculated once for a
// structure and kept in the context, so later pairs with the same structure reuse it.
int CompareByCellsGeometry(const CTableStructuresComparison& comparison) {
    const auto rate = [&](const CTableStructure& structure) {
        // This must stay a reference: the assignment below stores the result in the context, and
        // an undefined quality marks one not yet calculated.
        CQuality& quality = comparison.Context.GetRememberedCellsGeometry(structure);
        if (!quality.IsDefined()) {
            CTableQualityCalculatorParams params;
            params.SetPage(comparison.Context.GetParams().PageObjects.Ptr());
            params.Lines = comparison.Context.GetParams().Lines;
            params.AnalysisOptions = 0;
            // The mask has one bit set, which limits the calculation to the geometry of the cells.
            quality = CTableQualityCalculator(structure, params).CalculateTableQuality(1u << TQC_CellsGeometry);
        }
        return quality.GetValue();
    };
    const int difference = rate(comparison.Pair.GetFirst()) - rate(comparison.Pair.GetSecond());
    const int score = ConvertToPoints(std::abs(difference), 30);
    return difference > 0 ? score : -score;
}

// Works like CompareByCellsGeometry, but remembers a value for each pair of structure and
// criterion, and takes the analysis options from the common parameters. The vote is scaled to 128
// points instead of 30.
int CompareByStructureQuality(const CTableStructuresComparison& comparison, TTableStructureQualityCriterion criterion) {
    const CTableStructuresGeneratorsCommonParams& commonParams = comparison.Context.GetParams();
    const auto rate = [&](const CTableStructure& structure) {
        CQuality& quality = comparison.Context.GetRememberedQuality(structure, criterion);
        if (!quality.IsDefined()) {
            CTableQualityCalculatorParams params;
            params.SetPage(commonParams.PageObjects.Ptr());
            params.AggressiveDetection = commonParams.AggressiveDetection;
            params.AnalysisOptions = commonParams.Options;
            quality = CTableStructureQualityCalculator(structure, params, commonParams.WordHeight)
                          .CalculateQuality(criterion);
        }
        return quality.GetValue();
    };
    const int difference = rate(comparison.Pair.GetFirst()) - rate(comparison.Pair.GetSecond());
    // The absolute difference is converted and the sign is put back afterwards, so swapping the
    // structures only reverses the vote.
    const int score = ConvertToPoints(std::abs(difference), 128);
    return difference > 0 ? score : -score;
}

// Speaks against several lines in a small part of the width of their cell.
int CompareByStrangeTextFormatting(const CTableStructuresComparison& comparison) {
    return compareCells(comparison, [](const CTableStructure& structure, const CTableCell& cell) {
        CSRect text;
        // Poorly recognized lines do not widen the text. They still count in the number of lines
        // below.
        for (const CLineFragment* line : cell.GetLines()) {
            if (line->GetTextQuality() >= FormattedTextQuality)
                text.UnionRect(line->GetRect());
        }
        const int linesCount = cell.GetLinesInfo().LinesCount;
        if (text.IsEmpty() || linesCount < 2 || !structure.GetBodyRect().IncludesRect(cell.GetRect()))
            return 0;
        // Text may stick out of its cell, so a negative margin counts as 0.
        const int freeWidth = std::max(text.Left - cell.GetLeft(), 0) + std::max(cell.GetRight() - text.Right, 0);
        // In a cell 100 wide, text 40 wide leaves 60 free, and 120 >= 120 ends the check. Text 30
        // wide leaves 70, and 90 < 140 goes on.
        if (3 * text.Width() >= 2 * freeWidth)
            return 0;
        const int lineHeight = structure.GetTextHeight();
        // The lower limit of 2 keeps the end of the ramp above its start when the free width is
        // hardly more than two lines. For text 30 wide, 70 free and a line height of 10, the width
        // 25 is rated on the ramp from 1 to 50.
        const CQuality quality =
            FallingQuality(text.Width() - lineHeight / 2, {1, std::max(freeWidth - 2 * lineHeight, 2)});
        // The penalty grows with the lines: three of them cost 6 points at least and up to 32
        // more.
        return 2 * linesCount + ConvertToPoints(quality, 16 * (linesCount - 1));
    });
}

// Speaks against blocks of text that are too high or too narrow for a cell.
int CompareByTextGeometry(const CTableStructuresComparison& comparison) {
    return compareCells(comparison, [](const CTableStructure& structure, const CTableCell& cell) {
        const CSRect& text = cell.GetLinesRect();
        const auto isDrawn = [&](TTableCellSide side) {
            return structure.GetCells().IsBorderExplicit(cell, side, {2, 3});
        };
        // A cell drawn on all four sides is left alone, whatever the shape of its text.
        if (text.IsEmpty() || std::all_of(std::begin(TableCellSides), std::end(TableCellSides), isDrawn))
            return 0;
        const int lineHeight = structure.GetTextHeight();
        const CQuality oddness = GetOppositeQuality(rateTextShape(text, lineHeight));
        // Adds up three faults: odd text of more than 2 lines in height, text of more than 32
        // lines in height whatever its shape, and odd text narrower than 2 line heights. Oddness
        // is a factor in the first and third, so well shaped text escapes both.
        const int penalty =
            ConvertToPoints(RisingQuality(text.Height(), {2 * lineHeight, 8 * lineHeight}) * oddness, 32) +
            ConvertToPoints(RisingQuality(text.Height(), {32 * lineHeight, 64 * lineHeight}), 32) +
            ConvertToPoints(FallingQuality(text.Width(), {0, 2 * lineHeight}) * oddness, 24);
        // Text that reaches out of the body, as in a header, costs half.
        return structure.GetBodyRect().IncludesRect(text) ? penalty : penalty / 2;
    });
}

// Speaks against text of an odd shape with a wide gap in it, where a cut was lost.
int CompareByLostWhiteSplitPoint(const CTableStructuresComparison& comparison) {
    const bool isCjkPage = IsCjkLanguageKind(getLanguageKind(comparison.Context));
    return compareCells(comparison, [isCjkPage](const CTableStructure& structure, const CTableCell& cell) {
        if (cell.GetLinesRect().IsEmpty())
            return 0;
        const int lineHeight = structure.GetTextHeight();
        const CQuality oddness = GetOppositeQuality(rateTextShape(cell.GetLinesRect(), lineHeight));
        // Projects the lines on one axis, across the width for columns and along the height for
        // rows, and answers the widest stretch that no line covers. Fewer than two separate
        // extents give 0.
        const auto findMaxGap = [&cell](bool areColumns) {
            Kst::CFastArray<CShortInterval, 16> extents;
            for (const CLineFragment* line : cell.GetLines()) {
                if (!line->GetRect().IsEmpty())
                    extents.Add(CSplitPoint::GetExtentAcross(areColumns, line->GetRect()));
            }
            // The loop below looks at neighbours only, so the extents must be merged and in order
            // by then.
            MergeIntervals(extents, -1);
            int maxGap = 0;
            for (int i = 1; i < extents.Size(); i++)
                maxGap = std::max(maxGap, extents[i].Begin - extents[i - 1].End);
            return maxGap;
        };
        // On CJK pages gaps across the width are not counted. Elsewhere a gap of up to 2 line
        // heights is free and one of 8 costs the most.
        const int columnsPenalty = isCjkPage
            ? 0
            : ConvertToPoints(RisingQuality(findMaxGap(true), {2 * lineHeight, 8 * lineHeight}) * oddness, 16);
        return columnsPenalty +
            ConvertToPoints(RisingQuality(findMaxGap(false), {2 * lineHeight, 4 * lineHeight}) * oddness, 8);
    });
}

}
