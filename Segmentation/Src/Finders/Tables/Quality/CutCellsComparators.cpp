// Comparators of table structures by the cells that the other structure cuts.

#include "Finders/Separators/SeparatorTools.h"
#include "Finders/Tables/Quality/StructureComparators.h"
#include "Finders/Tables/Quality/TableComparisonTools.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageObjects.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <Unicode.h>
#include <WhiteRectsFinder.h>
#include <XTools.h>

namespace Folian {

namespace {

using CContext = CTableStructuresComparisonContext;
using CCutCell = CTableStructuresPair::CCutCell;

// About a tenth of a scale that ends at 1024, so even poorly rated lines make a cell count as one
// with text in the tests here.
const CQuality MinTextQuality = 102;

// These points are lengths on paper, turned into pixels so that the margins hold at any
// resolution. The points that ConvertToPoints gives are scores.
int getPoints(const CContext& context, int points) {
    return ConvertPointsToPixels(points, context.GetParams().GetResolution());
}
const IExtractedObjects& getObjects(const CContext& context) {
    return *context.GetParams().PageObjects->GetExtractedObjects();
}

// Grows evenly up to 100: with 6 as enough, 3 cuts give 50 and 6 or more give 100.
int scoreCount(int count, int enough) {
    return ConvertToPoints(RisingQuality(count, {0, enough}), 100);
}
// The best quality gives 0 and the worst gives 100, so callers start from the best and let doubts
// lower it.
int scoreDoubt(CQuality quality) {
    return ConvertToPoints(GetOppositeQuality(quality), 100);
}

// Counts the horizontal cuts of the second structure through cells of the first one that pass the test.
template <class TPredicate> int countCuts(const CTableStructuresPair& pair, const TPredicate& predicate) {
    // A cut that runs through three cells is tested three times and may count three times. A test
    // that wants it once must remember the cuts it has seen.
    int count = 0;
    for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
        for (const CTableSplitPoint* split : cutCell.HorzSplits)
            count += predicate(*cutCell.Cell, *split);
    }
    return count;
}

// Looks at the vertical position alone. The margin keeps the borders of the area itself from
// passing as something inside it.
bool isInsideRows(const CSRect& rect, const CSRect& area, int margin) {
    return area.Top + margin <= rect.Top && rect.Bottom <= area.Bottom - margin;
}

bool isSeparatorInside(const CContext& context, const CTableCell& cell, const CSplitPoint& splitPoint) {
    const int margin = getPoints(context, 2);
    const CSRect& rect = cell.GetRect();
    if (!isInsideRows(splitPoint.GetRect(), rect, margin))
        return false;
    Kst::CFastArray<CShortInterval, 16> extents;
    splitPoint.GetCoveredIntervals(ExplicitKinds, extents);
    // One drawn stretch has to fit into the cell's width. A rule that runs on into the
    // neighbouring cells is a row border rather than a mark of this cell.
    return std::ranges::any_of(extents, [&](const CShortInterval& extent) {
        return rect.Left - margin <= extent.Begin && extent.End <= rect.Right + margin;
    });
}

// The usual length of the dots in the table; -1 without any.
int findDotLength(const CContext& context) {
    auto separators =
        getObjects(context).GetHorzDottedSeparators().FindInRect<CDottedSeparator>(context.GetParams().Rect);
    Kst::CFastArray<CWeightedValue, 16> lengths;
    for (const CDottedSeparator* separator : separators) {
        const int length = separator->CalculateDotLength();
        // The number of dots is the weight, so long leaders outweigh short ones: length 3 with 40
        // dots against length 8 with 5 dots gives 3.
        if (separator->GetDots() != nullptr && length != -1)
            lengths.Add({length, separator->GetDots()->Size()});
    }
    return lengths.IsEmpty() ? -1 : CalculateWeightedMedian(lengths);
}

}

// Speaks against cutting a cell without text along a rule that lies within it. Six such cuts reach
// the full score.
int CompareByExplicitSeparatorInsideCells(const CTableStructuresComparison& comparison) {
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        return scoreCount(countCuts(pair,
                              [&](const CTableCell& cell, const CTableSplitPoint& split) {
                                  return !HasLineOfTextQuality(cell, MinTextQuality) &&
                                      isSeparatorInside(comparison.Context, cell, split.GetSplitPoint());
                              }),
            6);
    });
}

// Speaks against cuts along dashes that were taken for a rule.
int CompareByFalseBlackSeparatorAsDash(const CTableStructuresComparison& comparison) {
    const CContext& context = comparison.Context;
    // Digital pages are left out and favour neither structure.
    if (context.GetParams().IsDigitalPage())
        return 0;
    // Found once for the whole table, so that the test below does not repeat the search for every
    // cut. It is -1 when the table has no usable dots.
    const int dotLength = findDotLength(context);
    const auto isDashes = [&](const CTableCell& cell, const CTableSplitPoint& split) {
        const CSRect& rect = cell.GetRect();
        const CSRect& splitRect = split.GetSplitPoint().GetRect();
        // The cheap tests come first and spare the search for separators; a cell with text is not
        // judged by its dashes.
        if (!isInsideRows(splitRect, rect, getPoints(context, 2)) || HasLineOfTextQuality(cell, MinTextQuality))
            return false;
        // Searches the cell's full width but just the height of the cut, so rules elsewhere in the
        // cell play no part.
        auto separators = getObjects(context).GetHorzBlackSeparators().FindInRect<CBlackSeparator>(
            CSRect(rect.Left, splitRect.Top, rect.Right, splitRect.Bottom));
        return std::ranges::any_of(separators, [&](const CBlackSeparator* separator) {
            // Negative when the separator lies beside the cell, which then fails the comparison
            // below.
            const int overlap =
                std::min(rect.Right, separator->GetRect().Right) - std::max(rect.Left, separator->GetRect().Left);
            return overlap >= getPoints(context, 8) &&
                IsDashedRule(*separator, dotLength, getPoints(context, 1), getPoints(context, 2));
        });
    };
    return CompareBothWays(
        comparison, [&](const CTableStructuresPair& pair) { return scoreCount(countCuts(pair, isDashes), 6); });
}

namespace {

// The least that a cut leaves above or below it; -1 when no cut lies inside the cell.
int getLeastPart(const CContext& context, const CCutCell& cutCell) {
    const CSRect& rect = cutCell.Cell->GetRect();
    // Whether a cut is inside is judged without the border separators, while the parts below are
    // measured to the full cell.
    const CSRect innerRect = CTableCellsStructure::GetCellRectInsideSeparators(*cutCell.Cell);
    int least = -1;
    for (const CTableSplitPoint* split : cutCell.HorzSplits) {
        if (!isInsideRows(split->GetSplitPoint().GetRect(), innerRect, getPoints(context, 2)))
            continue;
        // Measures from the cut to the top and the bottom of the cell, not to the next cut. For a
        // cell from 100 to 200 with cuts at 110 and 130, the parts are 10, 90, 30 and 70, and the
        // least is 10.
        for (const int part : {split->GetPosition() - rect.Top, rect.Bottom - split->GetPosition()}) {
            // The -1 for nothing found yet is ignored; a plain minimum would keep it for good.
            if (part > 0)
                least = MinIgnoringUndefined(least, part);
        }
    }
    return least;
}

// Positions are compared because the two structures hold split objects of their own. A missing
// split counts as not found.
bool hasSplitAt(const CTableStructure& structure, const CTableSplitPoint* split) {
    const CTableSplits& splits = structure.GetGrid().GetHorzSplits();
    return split != nullptr && std::ranges::any_of(splits, [split](const CTableSplitPoint* other) {
        return other->GetPosition() == split->GetPosition();
    });
}

}

// Speaks against cuts that take a thin strip off a cell without text.
int CompareByFalseHorzSplitDivisionProportion(const CTableStructuresComparison& comparison) {
    const int lineHeight = comparison.Context.GetParams().LineHeight;
    if (lineHeight == -1)
        return 0;
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        int unit = -1; // the height of a row of one line, but no more than three lines
        ForEachCell(pair.GetFirst(), [&unit](const CTableCell& cell) {
            // The lowest cell with a single line sets the unit, as taller ones may be merged or
            // padded.
            if (cell.GetLinesInfo().LinesCount == 1)
                unit = MinIgnoringUndefined(unit, cell.GetRect().Height());
        });
        // Without a cell of one line there is no measure of a thin strip, so nothing is said.
        if (unit == -1)
            return 0;
        unit = std::min(unit, 3 * lineHeight);
        CQuality quality = CQuality::BestQuality;
        for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
            const CTableCell& cell = *cutCell.Cell;
            // The second structure must keep the top and the bottom of the cell. Otherwise its
            // rows are laid out differently, and the cut does not simply take a strip off this
            // cell.
            if (cutCell.HorzSplits.IsEmpty() || HasLineOfTextQuality(cell, MinTextQuality) ||
                !hasSplitAt(pair.GetSecond(), CTableCellsStructure::GetBorderSplit(cell, TCS_Top)) ||
                !hasSplitAt(pair.GetSecond(), CTableCellsStructure::GetBorderSplit(cell, TCS_Bottom)))
                continue;
            const int part = getLeastPart(comparison.Context, cutCell);
            // With a unit of 50, a part of 10 or less rates worst and one of 25 or more best. The
            // qualities are multiplied, so several thin strips add to the doubt. A result of -1
            // leaves the quality alone.
            if (part >= 1)
                quality = quality * RisingQuality(part, {unit / 5, unit / 2});
        }
        return scoreDoubt(quality);
    });
}

// Speaks against cutting a cell without text that holds many more separators than cuts: it is a drawing.
int CompareBySplittingSeparatorsContainerCell(const CTableStructuresComparison& comparison) {
    const int margin = getPoints(comparison.Context, 2);
    // Counts the different heights at which separators lie inside the rectangle, rather than the
    // separators themselves.
    const auto countLevels = [&](const CSRect& rect) {
        Kst::CFastArray<CSeparatorVariant, 64> separators;
        CollectSeparatorVariantsOfFirstSet(
            getObjects(comparison.Context), rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
        Kst::CFastArray<CShortInterval, 64> levels;
        for (const CSeparatorVariant& separator : separators) {
            const CSRect& separatorRect = separator.GetRect();
            // The margin works inwards at the top and the bottom, to drop the cell's own borders,
            // and outwards at the sides, to keep rules that reach slightly past them.
            if (isInsideRows(separatorRect, rect, margin) && rect.Left - margin <= separatorRect.Left &&
                separatorRect.Right <= rect.Right + margin && !separatorRect.IsEmpty())
                levels.Add({separatorRect.Top, separatorRect.Bottom});
        }
        // Separators side by side, or pieces of one slanted rule, become one level: 10 to 12, 11
        // to 13 and 40 to 42 make two.
        MergeIntervals(levels, 0);
        return levels.Size();
    };
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        CQuality quality = CQuality::BestQuality;
        for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
            if (cutCell.HorzSplits.IsEmpty())
                continue;
            const CSRect& rect = cutCell.Cell->GetRect();
            long long textArea = 0;
            for (const CLineFragment* line : cutCell.Cell->GetLines()) {
                if (line->GetTextQuality() >= MinTextQuality)
                    textArea += line->GetRect().Area();
            }
            // The cell may hold text over a hundredth of its area, 600 in one of 300 by 200. Up to
            // 2 levels per cut raise no doubt and 6 raise full doubt, so 8 levels under 2 cuts lie
            // halfway.
            if (100 * textArea <= rect.Area())
                quality = quality * FallingQuality(Kst::rational(countLevels(rect), cutCell.HorzSplits.Size()), {2, 6});
        }
        return scoreDoubt(quality);
    });
}

// Counts cuts of the second structure that run through text on the page, although the structure
// itself already merges cells across them elsewhere or here. Five such cuts reach the full score.
int CompareByTextCrossings(const CTableStructuresComparison& comparison) {
    const CTableStructuresGeneratorsCommonParams& params = comparison.Context.GetParams();
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        // Made anew for each direction, so that cuts seen one way do not hide any the other way.
        Kst::CArray<const CTableSplitPoint*> seen;
        return scoreCount(countCuts(pair,
                              [&](const CTableCell&, const CTableSplitPoint& split) {
                                  if (seen.Find(&split) != -1)
                                      return false;
                                  // Noted before it is tested, so a cut that fails is not tested
                                  // again at the next cell.
                                  seen.Add(&split);
                                  return !split.GetSegments().CellsAcross.IsEmpty() &&
                                      IsExplicitHorzSplitPointCrossedByText(
                                          *params.Lines, getObjects(comparison.Context), split.GetSplitPoint());
                              }),
            5);
    });
}

namespace {

// Whether there is ink along a drawn cut through the cell.
int scoreInk(const CContext& context, const CSRect& cell, const CSplitPoint& splitPoint) {
    const bool isVertical = splitPoint.IsVertical();
    const int maxThickness = context.GetParams().LineHeight / 4;
    const CShortInterval across = CSplitPoint::GetExtentAcross(isVertical, splitPoint.GetRect());
    const int begin = std::max<int>(across.Begin, splitPoint.GetPosition() - maxThickness);
    const int end = std::min<int>(across.End, splitPoint.GetPosition() + maxThickness);
    const CSRect band =
        isVertical ? CSRect(begin, cell.Top, end, cell.Bottom) : CSRect(cell.Left, begin, cell.Right, end);
    auto components = getObjects(context).GetRasterComponents().FindInRect<CRasterComponent>(band);
    const CShortInterval extent = CSplitPoint::GetExtentAlong(isVertical, cell);
    int length = 0;
    for (const CRasterComponent* component : components) {
        const CShortInterval along = CSplitPoint::GetExtentAlong(isVertical, component->GetRect());
        const int overlap = GetCommonLength(along, extent);
        if (2 * overlap >= along.Length() &&
            4 * CSplitPoint::GetExtentAcross(isVertical, component->GetRect()).Length() <=
                context.GetParams().LineHeight)
            length += overlap;
    }
    // In a cell 200 long, 50 of ink gives nothing, 125 about half and 200 the full 25 points.
    // Lengths are simply added, and the ramp caps any excess.
    return ConvertToPoints(RisingQuality(length, {extent.Length() / 4, extent.Length()}), 25);
}

}

// Compares structures of the same cuts that merge other cells, by the ink along the cuts.
int CompareByPoorlyPrintedExplicitSplitPoints(const CTableStructuresComparison& comparison) {
    // With equal rows and columns the structures can differ just in merged cells, and that is what
    // ink along a cut can decide.
    if (comparison.Context.GetParams().LineHeight == -1 || !comparison.Pair.HaveSameSplitPoints(false) ||
        !comparison.Pair.HaveSameSplitPoints(true))
        return 0;
    // The sign is turned because ink confirms the cuts of the second structure, while a score
    // normally speaks against it.
    return -CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        int score = 0;
        for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
            for (const Kst::CArray<const CTableSplitPoint*>* splits : {&cutCell.HorzSplits, &cutCell.VertSplits}) {
                for (const CTableSplitPoint* split : *splits) {
                    // For a cut that is not drawn, missing ink would prove nothing, so it is left
                    // out.
                    if (split->IsDrawn())
                        score += scoreInk(comparison.Context, cutCell.Cell->GetRect(), split->GetSplitPoint());
                }
            }
        }
        return score;
    });
}

namespace {

// The white between the lines of a cell, one below the other.
void findRowGaps(const CContext& context, const CSRect& rect, Kst::CArray<CSRect>& gaps) {
    // Swaps the axes, so that lines one below the other stand side by side for the search.
    // Applying it again to the result brings back page coordinates.
    const auto transpose = [](const CSRect& r) { return CSRect(r.Top, r.Left, r.Bottom, r.Right); };
    const Kst::CArray<CSRect>& pictures = context.GetPicturesExtractor().GetCellPictures(rect);
    Kst::CArray<CSRect> rects;
    for (const CLineFragment* line : context.GetHorzLinesExtractor().GetCellLines(rect)) {
        const CSRect& lineRect = line->GetRect();
        // A weak line with more than half its area in a picture is taken for part of the picture,
        // and would otherwise split a gap that is really there.
        const bool isInPicture =
            line->GetTextQuality() <= 512 && std::ranges::any_of(pictures, [&lineRect](const CSRect& picture) {
                return 2 * IntersectRects(picture, lineRect).Area() > lineRect.Area();
            });
        if (!isInPicture && !lineRect.IsEmpty())
            rects.Add(transpose(lineRect));
    }
    Kst::CArray<CIndexedWhiteRect> whiteRects;
    FindWhiteRects(rects, whiteRects);
    for (const CIndexedWhiteRect& whiteRect : whiteRects)
        gaps.Add(transpose(whiteRect.Rect));
}

int scoreRowGaps(const CContext& context, const CCutCell& cutCell) {
    // A gap between lines needs at least two of them.
    if (context.GetLinesInfo(*cutCell.Cell).LinesCount < 2)
        return 0;
    Kst::CArray<CSRect> gaps;
    findRowGaps(context, cutCell.Cell->GetRect(), gaps);
    const int lineHeight = context.GetParams().LineHeight;
    int score = 0;
    for (const CSRect& gap : gaps) {
        // The lower end is excluded. Two cuts in the same gap count once, because the score is
        // given per gap.
        const bool isCut = std::ranges::any_of(cutCell.HorzSplits, [&gap](const CTableSplitPoint* split) {
            return gap.Top <= split->GetPosition() && split->GetPosition() < gap.Bottom;
        });
        if (isCut && !gap.IsEmpty())
            score += ConvertToPoints(RisingQuality(gap.Height(), {3 * lineHeight / 2, 5 * lineHeight}), 10);
    }
    return score;
}

}

int CompareByVertWhiteGaps(const CTableStructuresComparison& comparison, TVertWhiteGapsMode mode) {
    const CTableStructuresGeneratorsCommonParams& params = comparison.Context.GetParams();
    // Without aggressive detection the search for white is skipped at analysis level 0; the ramps
    // also need a known line height.
    if (params.LineHeight == -1 || (!params.AggressiveDetection && params.AnalysisLevel == 0))
        return 0;
    // Turned around, since a cut through a wide gap supports the second structure, which makes it.
    return -CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        const CTableSplits& columns = pair.GetSecond().GetGrid().GetVertSplits();
        // Stays the whole table when the second structure has no column cuts; otherwise it ends at
        // the first one.
        CSRect firstColumn = pair.GetSecond().GetRect();
        if (!columns.IsEmpty())
            firstColumn.Right = static_cast<short>(columns.First()->GetPosition());
        int score = 0;
        for (const CCutCell& cutCell : pair.GetCutCellsOfFirst()) {
            const CSRect& rect = cutCell.Cell->GetRect();
            // The comparison with the mode shares the cells out: one mode takes those inside the
            // first column and any other mode takes the rest, so no cell is scored by both.
            if (!cutCell.HorzSplits.IsEmpty() && pair.GetFirst().GetBodyRect().IncludesRect(rect) &&
                firstColumn.IncludesRect(rect) == (mode == VWG_FirstColumn))
                score += scoreRowGaps(comparison.Context, cutCell);
        }
        return score;
    });
}

namespace {

// Scores the cells of the second structure that the first one rightly cuts into rows.
template <class TRate>
int scoreDigitCells(const CTableStructuresPair& pair, bool mustBeInBothBodies, const TRate& rate) {
    // The roles are reversed here: the cells belong to the second structure and the cuts to the
    // first. A high score therefore again speaks for the first structure.
    int score = 0;
    for (const CCutCell& cutCell : pair.GetCutCellsOfSecond()) {
        const CSRect& rect = cutCell.Cell->GetRect();
        // The cell must lie in the body of the first structure, and on request in that of the
        // second too, which leaves out cells that one of them takes for header.
        if (!cutCell.HorzSplits.IsEmpty() && pair.GetFirst().GetBodyRect().IncludesRect(rect) &&
            (!mustBeInBothBodies || pair.GetSecond().GetBodyRect().IncludesRect(rect)))
            score += ConvertToPoints(GetOppositeQuality(rate(*cutCell.Cell)), 10);
    }
    return score;
}

}

// Rates whether the text is one cell: it is wide, or set closely, or of lines of different heights.
CQuality RateUnsplittedDigitsCell(const CContext& context, const CTableCell& cell) {
    const CTableCellLinesInfo& info = context.GetLinesInfo(cell);
    // One line cannot be parted into rows, so the cell is right as it is.
    if (info.LinesCount < 2)
        return CQuality::BestQuality;
    const bool isDigitalPage = context.GetParams().IsDigitalPage();
    const int height = info.MedianLineHeight;
    const CSRect& text = cell.GetLinesRect();
    const CQuality width = isDigitalPage ? RisingQuality(text.Width(), {7 * height, 19 * height})
                                         : RisingQuality(text.Width(), {4 * height, 10 * height});
    // Text 60 wide and 120 high has ratio 1/2 and rates worst on a scanned page, which favours
    // cutting. The maximum avoids a division by zero for text without height.
    const CQuality shape = RisingQuality(Kst::rational(text.Width(), std::max(text.Height(), 1)),
        {isDigitalPage ? Kst::rational(4, 10) : Kst::rational(1, 2), 1});
    // Lines set closely belong together. For a height of 20 the quality is gone at a distance of
    // 10, or 36 on a digital page; overlapping lines count as distance 0.
    const CQuality gap =
        FallingQuality(std::max(info.MedianInterlineDistance, 0), {0, isDigitalPage ? 18 * height / 10 : height / 2});
    const double deviation = info.LineHeightDeviation;
    const double minDeviation = height / 32.0;
    const double maxDeviation = height / 16.0;
    // Between the bounds the deviation is spread over 0 to 1024: for height 32 they are 1 and 2,
    // so 1.5 gives 512. For height 0 the bounds are equal and the division is not reached.
    const CQuality difference = deviation <= minDeviation ? CQuality::WorstQuality
        : deviation >= maxDeviation
        ? CQuality::BestQuality
        : CQuality(static_cast<int>((deviation - minDeviation) / (maxDeviation - minDeviation) * 1024));
    // Joined by OR: one strong sign is enough to keep the text as one cell.
    const CQuality quality = width | shape | gap | difference;
    // Two lines are weak evidence of a column. The floor of 921 out of 1024 leaves such a cell
    // about 1 point of 10.
    return info.LinesCount == 2 ? std::max(quality, CQuality(921)) : quality;
}

// Judges by characters instead of shapes: a cell looks like several rows when digits clearly
// outnumber the other characters and there are enough lines.
CQuality RateUnsplittedPDFDigitsCell(const CContext& context, const CTableCell& cell) {
    const int linesCount = cell.GetKernelLinesInfo().LinesCount;
    if (linesCount < 2)
        return CQuality::BestQuality;
    auto words = getObjects(context).GetWordFragments().FindInRect<CWordFragment>(cell.GetRect());
    int digitsCount = 0;
    int othersCount = 0;
    for (const CWordFragment* word : words) {
        // The search may also return words that merely touch the cell; those not wholly inside are
        // left out.
        if (!cell.GetRect().IncludesRect(word->CalculateRoughKernelRect()))
            continue;
        ForEachCharacter(*word, *context.GetParams().PageObjects, [&](const CXCharacter& letter) {
            if (Charvo::LettersSets::IsNumeral(letter.Char))
                digitsCount++;
            else if (letter.Char != 0xFFFD && !Charvo::LettersSets::SpaceSeparators.Has(letter.Char))
                othersCount++;
        });
    }
    if (digitsCount == 0)
        return CQuality::BestQuality;
    // With 10 other characters, 10 digits rate best and 21 worst; 4 lines rate worst. By the OR,
    // both must be bad before the cell looks wrongly merged. The added 1 keeps the range from
    // being empty when there are digits alone.
    return FallingQuality(digitsCount, {othersCount, 2 * othersCount + 1}) | FallingQuality(linesCount, {1, 4});
}

int CompareByUnsplittedDigitColumns(const CTableStructuresComparison& comparison) {
    const int difference = CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        return scoreDigitCells(
            pair, true, [&](const CTableCell& cell) { return RateUnsplittedDigitsCell(comparison.Context, cell); });
    });
    // Drawn separators in either structure are evidence of their own, so the guess from the look
    // of the text counts half.
    const bool isExplicit = comparison.Pair.GetFirst().IsExplicitSeparatorsTable() ||
        comparison.Pair.GetSecond().IsExplicitSeparatorsTable();
    return isExplicit ? difference / 2 : difference;
}

int CompareByUnsplittedDigitPDFColumns(const CTableStructuresComparison& comparison) {
    return CompareBothWays(comparison, [&](const CTableStructuresPair& pair) {
        // Unlike the comparison above, the cell need not lie in the body of the second structure.
        return scoreDigitCells(
            pair, false, [&](const CTableCell& cell) { return RateUnsplittedPDFDigitsCell(comparison.Context, cell); });
    });
}

}
