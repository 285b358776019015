/*
 * Sorts the lines between the row cuts of a table body into filled ones and captions, judging by
 * the columns in which they have words or dots. The constructor fixes the line edges and collects
 * the words once, and the later steps share both. Classify applies the rule of the given mode,
 * then leaves out column cuts that text often runs over and searches again with the wider columns,
 * until nothing new turns up. Results number the lines from the top of the table, header included,
 * while cells and line edges start at the first body line; hence the offset headerRowsCount + i
 * throughout.
 */
#include "Finders/Tables/Structures/FilledLinesRowsClassifier.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int ManyColumnsCount = 7;

// For the row cuts this is also the index of the line at the position: with cuts at 100 and 200,
// position 150 gives 1 and position 200 gives 2.
int countNotAbove(const CSplitPoints& splitPoints, int position) {
    return static_cast<int>(std::ranges::count_if(splitPoints,
        [position](const Kst::CPtr<CSplitPoint>& splitPoint) { return splitPoint->GetPosition() <= position; }));
}

}

CFilledLinesRowsClassifier::CFilledLinesRowsClassifier(
    const CTableStructuresGeneratorsCommonParams& params, const CFilteredTableCuts& cuts, int headerRowsCount)
    : params(params), cuts(cuts), headerRowsCount(headerRowsCount) {
    const CTableSplitPointsFilter::CBorders& borders = cuts.Borders;
    // The edges include both ends, so n lines have n + 1 edges. Four cuts with one header row give
    // five edges and four body lines. The header may not have more rows than there are cuts, or
    // the index here runs past the array.
    lineEdges.Add(headerRowsCount > 0 ? cuts.Rows[headerRowsCount - 1]->GetPosition()
            : borders.Top != nullptr  ? borders.Top->GetPosition()
                                      : params.Rect.Top);
    for (int i = headerRowsCount; i < cuts.Rows.Size(); i++)
        lineEdges.Add(cuts.Rows[i]->GetPosition());
    lineEdges.Add(borders.Bottom != nullptr ? borders.Bottom->GetPosition() : params.Rect.Bottom);
    params.PageObjects->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(params.Rect, words);
}

CFilledLinesRowsClassifier::CLines CFilledLinesRowsClassifier::Classify(TFilledLinesMode mode) const {
    CLines lines;
    findLines(mode, lines);
    const int firstCaption = lines.Captions.FindFirst();
    if (lines.Filled.FindFirst() >= firstCaption && !lines.Captions.Has(headerRowsCount) &&
        firstCaption >= headerRowsCount)
        lines.Filled.Include(headerRowsCount);

    // Each pass leaves out at least one more cut, so the loop must end. Results are merged in: a
    // line found with the narrower columns stays, even if the wider ones would not give it again.
    while (ignoreCrossedColumns(lines)) {
        CLines found;
        found.IgnoredColumns = lines.IgnoredColumns;
        findLines(mode, found);
        found.Filled -= lines.Filled;
        found.Captions -= lines.Captions;
        // The cuts left out in this last pass remain in IgnoredColumns, although they brought no
        // new lines.
        if (found.Filled.IsEmpty() && found.Captions.IsEmpty())
            break;
        lines.Filled |= found.Filled;
        lines.Captions |= found.Captions;
    }
    return lines;
}

// The line of the body, counted from its first one, that holds most of the rectangle's height; or -1.
int CFilledLinesRowsClassifier::findLine(const CSRect& rect) const {
    const int center = (rect.Top + rect.Bottom) / 2;
    if (center <= lineEdges.First() || center >= lineEdges.Last())
        return -1;
    const int next = static_cast<int>(std::upper_bound(lineEdges.begin(), lineEdges.end(), center) - lineEdges.begin());
    const int overlap = std::min<int>(rect.Bottom, lineEdges[next]) - std::max<int>(rect.Top, lineEdges[next - 1]);
    return overlap > 2 * rect.Height() / 3 ? next - 1 : -1;
}

void CFilledLinesRowsClassifier::getColumnEdges(
    const Kst::CDynamicBitSet& ignoredColumns, Kst::CArray<int>& edges) const {
    const CTableSplitPointsFilter::CBorders& borders = cuts.Borders;
    // Leaving out a cut joins the columns on its two sides. Both outer edges are added even if no
    // cut is left, so there are at least two edges.
    edges.Add(borders.Left != nullptr ? borders.Left->GetPosition() : params.Rect.Left);
    for (int i = 0; i < cuts.Columns.Size(); i++) {
        if (!ignoredColumns.Has(i))
            edges.Add(cuts.Columns[i]->GetPosition());
    }
    edges.Add(borders.Right != nullptr ? borders.Right->GetPosition() : params.Rect.Right);
}

// Finds the cells of each line that are filled: by words, and by dots unless they are a rule between cells.
CFilledLinesRowsClassifier::CCells CFilledLinesRowsClassifier::findFilledCells(
    const Kst::CArray<int>& columnEdges) const {
    CCells cells;
    cells.SetSize(lineEdges.Size() - 1);
    // Marks the columns that the rectangle covers in its line, possibly several. With a line
    // height of 32 it must reach more than 3 pixels into a column, so a word that barely pokes
    // over a cut does not fill the next cell.
    const auto mark = [&](const CSRect& rect) {
        const int line = findLine(rect);
        if (line == -1)
            return;
        for (int column = 0; column + 1 < columnEdges.Size() && columnEdges[column] <= rect.Right; column++) {
            const int overlap =
                std::min<int>(rect.Right, columnEdges[column + 1]) - std::max<int>(rect.Left, columnEdges[column]);
            if (overlap > params.LineHeight / 16 + 1)
                cells[line].Include(column);
        }
    };
    for (const CWordFragment* word : words)
        mark(word->GetRect());

    const IExtractedObjects& extractedObjects = *params.PageObjects->GetExtractedObjects();
    const auto markDots = [&](const CDottedSeparators& separators, const CSplitPoints& splitPoints) {
        auto found = separators.FindInRect<CDottedSeparator>(params.Rect);
        for (const CDottedSeparator* separator : found) {
            // Dots whose extent across lies within that of a cut form the rule at that cut and are
            // no content. Other dotted rows, such as leaders inside a cell, are marked dot by dot.
            const auto isWithin = [separator](const Kst::CPtr<CSplitPoint>& splitPoint) {
                const CShortInterval cut =
                    CSplitPoint::GetExtentAcross(splitPoint->IsVertical(), splitPoint->GetRect());
                const CShortInterval dots =
                    CSplitPoint::GetExtentAcross(splitPoint->IsVertical(), separator->GetRect());
                return cut.Begin <= dots.Begin && dots.End <= cut.End;
            };
            if (separator->GetDots() == nullptr || std::ranges::any_of(splitPoints, isWithin))
                continue;
            for (const CRasterComponent* dot : *separator->GetDots())
                mark(dot->GetRect());
        }
    };
    // Takes the cuts by value, so that adding the borders leaves the shared ones as they are.
    // Dotted rules along the table's border are thus skipped as well.
    const auto withBorders = [](CSplitPoints splitPoints, const Kst::CPtr<CSplitPoint>& begin,
                                 const Kst::CPtr<CSplitPoint>& end) {
        for (const Kst::CPtr<CSplitPoint>& border : {begin, end}) {
            if (border != nullptr)
                splitPoints.Add(border);
        }
        return splitPoints;
    };
    markDots(extractedObjects.GetHorzDottedSeparators(), withBorders(cuts.Rows, cuts.Borders.Top, cuts.Borders.Bottom));
    markDots(
        extractedObjects.GetVertDottedSeparators(), withBorders(cuts.Columns, cuts.Borders.Left, cuts.Borders.Right));
    return cells;
}

// Reads IgnoredColumns and adds to the other two sets, so the ignored cuts must be set before the
// call.
void CFilledLinesRowsClassifier::findLines(TFilledLinesMode mode, CLines& lines) const {
    Kst::CFastArray<int, 64> columnEdges;
    getColumnEdges(lines.IgnoredColumns, columnEdges);
    if (mode == FLM_Full || mode == FLM_NearlyFull)
        findFullLines(mode, columnEdges, lines);
    else
        findLinesLikeFullest(mode, columnEdges, lines);
}

void CFilledLinesRowsClassifier::findFullLines(
    TFilledLinesMode mode, const Kst::CArray<int>& columnEdges, CLines& lines) const {
    const CCells cells = findFilledCells(columnEdges);
    const int columnsCount = columnEdges.Size() - 1;
    // Five columns need five filled cells in the full mode and four in the nearly full one. With
    // eight columns both modes need seven.
    const int minCount = mode == FLM_NearlyFull || columnsCount >= ManyColumnsCount ? columnsCount - 1 : columnsCount;
    for (int i = 0; i < cells.Size(); i++) {
        if (cells[i].Count() >= minCount)
            lines.Filled.Include(headerRowsCount + i);
        // A caption needs a filled line right below it, so the last line cannot become one here.
        if (cells[i].Count() == 1 && cells[i].Has(0) && i + 1 < cells.Size() && cells[i + 1].Count() >= minCount)
            lines.Captions.Include(headerRowsCount + i);
    }
    addIndentedCaptions(cells, columnEdges, lines);
    // So many lines with text in the first column alone are not taken for captions: nine filled
    // lines allow six, and a seventh discards them all.
    if (lines.Captions.Count() > 2 * lines.Filled.Count() / 3)
        lines.Captions.DeleteAll();
}

// Adds the captions between the rows. When captions begin elsewhere than other lines, all lines with text in the first
// column only are captions. Otherwise they must stand apart from the lines above.
void CFilledLinesRowsClassifier::addIndentedCaptions(
    const CCells& cells, const Kst::CArray<int>& columnEdges, CLines& lines) const {
    Kst::CFastArray<int, 64> lefts; // of the text in the first column
    lefts.SetSize(cells.Size());
    std::fill(lefts.begin(), lefts.end(), -1);
    for (const CWordFragment* word : words) {
        const int line = findLine(word->GetRect());
        if (line != -1 && word->GetLeft() < columnEdges[1] && word->GetRight() > columnEdges[0])
            lefts[line] = lefts[line] == -1 ? word->GetLeft() : std::min<int>(lefts[line], word->GetLeft());
    }
    Kst::CFastArray<int, 64> captionLefts;
    Kst::CFastArray<int, 64> otherLefts;
    for (int i = 0; i < lefts.Size(); i++)
        (lines.Captions.Has(headerRowsCount + i) ? captionLefts : otherLefts).Add(lefts[i]);
    const int minIndent = std::min(params.LineHeight / 2, ConvertPointsToPixels(2, params.GetResolution()));
    // Both medians need at least two lines behind them. The difference counts in either direction,
    // so captions may begin to the left or to the right of the other lines.
    if (captionLefts.Size() < 2 || otherLefts.Size() < 2 ||
        std::abs(CalculateMedian(captionLefts) - CalculateMedian(otherLefts)) < minIndent) {
        if (!removeCaptionsWithoutGap(lines.Captions))
            lines.Captions.DeleteAll();
        return;
    }
    // With the indent as evidence, a filled line below is no longer required.
    for (int i = 0; i < cells.Size(); i++) {
        if (cells[i].Count() == 1 && cells[i].Has(0))
            lines.Captions.Include(headerRowsCount + i);
    }
}

// Drops the captions whose gap above is no larger than usual. On false the set is not a usable
// result, and the caller clears it.
bool CFilledLinesRowsClassifier::removeCaptionsWithoutGap(Kst::CDynamicBitSet& captions) const {
    const auto getGap = [this](int line) { return cuts.Rows[line - 1]->GetRect().Height(); };
    Kst::CFastArray<int, 64> captionGaps;
    Kst::CFastArray<int, 64> otherGaps;
    // A line's upper cut has the index line - 1. The first body line is left out, since above it
    // is the header or no cut at all, and so this method does not remove it from the captions.
    for (int line = headerRowsCount + 1; line <= cuts.Rows.Size(); line++)
        (captions.Has(line) ? captionGaps : otherGaps).Add(getGap(line));
    if (captionGaps.IsEmpty() || otherGaps.IsEmpty())
        return false;
    // If the other gaps have a median of 6 and the line height is 24, a caption needs a gap of 18.
    // The upper part of the caption gaps must reach this too, or the gaps tell nothing about
    // captions.
    const int minGap = CalculateMedian(otherGaps) + params.LineHeight / 2;
    if (CalculateQuantile(captionGaps, {2, 3}) < minGap)
        return false;
    for (int line = headerRowsCount + 1; line <= cuts.Rows.Size(); line++) {
        if (getGap(line) < minGap)
            captions.Exclude(line);
    }
    return !captions.IsEmpty();
}

// Finds the filled lines, which lack at most one of the fullest line's cells. None is when the lines beside them are no
// less so.
void CFilledLinesRowsClassifier::findLinesLikeFullest(
    TFilledLinesMode mode, const Kst::CArray<int>& columnEdges, CLines& lines) const {
    const CCells cells = findFilledCells(columnEdges);
    const auto fullest = std::ranges::max_element(
        cells, [](const Kst::CDynamicBitSet& a, const Kst::CDynamicBitSet& b) { return a.Count() < b.Count(); });
    // At least half of the columns, rounded up, must be filled in the fullest line: three of five.
    if (fullest->Count() < columnEdges.Size() / 2)
        return;
    const auto isLikeFullest = [fullest](const Kst::CDynamicBitSet& line) {
        // Just the cells that the line lacks count, not those it has in addition. If the fullest
        // line has columns 0, 1, 2 and 4, a line with 0, 1, 3 and 4 lacks one and passes.
        Kst::CDynamicBitSet missing = *fullest;
        missing -= line;
        return missing.Count() <= 1;
    };
    for (int i = 0; i < cells.Size(); i++) {
        if (!isLikeFullest(cells[i]))
            continue;
        // If filled lines open the rows, the line above one ends the row before; if they close
        // them, the line below begins the next. That neighbour must be filled as well, as in rows
        // of one line, or have at most one cell. Otherwise the mode does not fit this table and
        // finds nothing.
        const int neighbour = mode == FLM_FirstLines ? i - 1 : i + 1;
        if (neighbour >= 0 && neighbour < cells.Size() && !isLikeFullest(cells[neighbour]) &&
            cells[neighbour].Count() > 1) {
            lines.Filled.DeleteAll();
            return;
        }
        lines.Filled.Include(headerRowsCount + i);
    }
}

// Ignores cuts that text runs over in many places, with filled lines between them. False when there is none.
bool CFilledLinesRowsClassifier::ignoreCrossedColumns(CLines& lines) const {
    // With 25 filled lines a cut must be crossed in more than 3 separate places.
    const int maxCount = lines.Filled.Count() / 10 + 1;
    bool isAnyIgnored = false;
    for (int column = 0; column < cuts.Columns.Size(); column++) {
        const CSplitPoint& splitPoint = *cuts.Columns[column];
        // Drawn cuts and edges of inverted zones stay, whatever text runs over them.
        if (lines.IgnoredColumns.Has(column) ||
            (splitPoint.GetPartKinds() & (SPK_BlackSeparator | SPK_InvertedZoneEdge)) != 0)
            continue;
        const Kst::CDynamicBitSet crossedLines = findCrossedLines(splitPoint);
        if (crossedLines.Count() <= 1)
            continue;
        const auto countRuns = [&](bool isFilledLineOfRunBefore) {
            int count = 0;
            bool isInRun = false;
            for (int line = headerRowsCount; line < cuts.Rows.Size(); line++) {
                const bool isFilled = lines.Filled.Has(line);
                if (isFilled && !isFilledLineOfRunBefore)
                    isInRun = false;
                if (crossedLines.Has(line) && !lines.Captions.Has(line) && !isInRun) {
                    isInRun = true;
                    count++;
                }
                if (isFilled && isFilledLineOfRunBefore)
                    isInRun = false;
            }
            return count;
        };
        if (countRuns(true) > maxCount && countRuns(false) > maxCount) {
            lines.IgnoredColumns.Include(column);
            isAnyIgnored = true;
        }
    }
    return isAnyIgnored;
}

Kst::CDynamicBitSet CFilledLinesRowsClassifier::findCrossedLines(const CSplitPoint& column) const {
    const int position = column.GetPosition();
    // The strip is a little wider than the cut, so the lines found are checked again below: the
    // cut must lie within the line's width, and the line must touch the table.
    auto lines = params.Lines->FindInRect<CLineFragment>(
        CSRect(position - 1, column.GetTop(), position + 1, column.GetBottom()));
    Kst::CDynamicBitSet crossedLines;
    for (const CLineFragment* line : lines) {
        const CSRect& rect = line->GetRect();
        if (!rect.Intersects(params.Rect) || position < rect.Left || position >= rect.Right)
            continue;
        // A text line that reaches over a row cut marks the table lines on both sides of it.
        for (int i = countNotAbove(cuts.Rows, rect.Top); i <= countNotAbove(cuts.Rows, rect.Bottom); i++)
            crossedLines.Include(i);
    }
    return crossedLines;
}

}
