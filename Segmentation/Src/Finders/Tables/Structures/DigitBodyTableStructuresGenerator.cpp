/*
 * Builds structures for tables whose body holds short, surely read words. Generate filters the
 * cuts of both directions, picks up to two row variants and one column variant, and hands each
 * pair to createStructure. There the columns are completed from the body's own rows, the lines in
 * the body are cut at those columns, and the word lengths decide whether the pair is kept. Only
 * then is a structure built, its cells merged and its header set. A pair that fails a test is
 * dropped, so the result may stay empty.
 */
#include "Finders/Tables/Structures/DigitBodyTableStructuresGenerator.h"

#include "Finders/Tables/Cells/CommonTextTableCellsMerger.h"
#include "Finders/Tables/Cells/EmptyTableCellsMerger.h"
#include "Finders/Tables/Cells/IrregularTableCellsMerger.h"
#include "Finders/Tables/Cells/TableRowsMerger.h"
#include "Finders/Tables/Structures/TableColumnCuts.h"
#include "Finders/Tables/TableHypothesesFinder.h"
#include "Finders/Tables/VertTableSplitPointsExtractor.h"
#include "Objects/Tables/SplitPointsMerging.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <ArrayTools.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

const CQuality MinReliableQuality = 945;
const CQuality MaxReliableSecondQuality = 512;

constexpr int MinLabelsWidth = 8; // line heights
constexpr int MinBodyRowsCount = 3;
constexpr int TextureMargin = 4; // pixels

// Short means narrower than three and a half times its height: a word 30 pixels high passes at a
// width of 104 (208 < 210) but not at 105.
bool isReliableShortWord(const CWordFragment& word) {
    return word.GetQuality() >= MinReliableQuality && word.GetSecondQuality() <= MaxReliableSecondQuality &&
        2 * word.GetRect().Width() < 7 * word.GetRect().Height();
}

// The lines of the table; those in the body as single words.
Kst::CPtr<CLineFragments> makeWordLines(const CLineFragments& lines, const CSRect& tableRect, const CSRect& bodyRect) {
    // Splitting the lines of the body into words lets the column search see the gaps between words
    // as it sees those between lines. Lines clear of the body and lines of one word are shared
    // with the source, not copied.
    const Kst::CPtr<CLineFragments> wordLines = new CLineFragments;
    auto tableLines = lines.FindInRect<CLineFragment>(tableRect);
    for (CLineFragment* line : tableLines) {
        const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line->GetWordFragments();
        if (!line->GetRect().Intersects(bodyRect) || words.Size() == 1) {
            wordLines->AddObject(line);
            continue;
        }
        for (const Kst::CPtr<CWordFragment>& word : words) {
            if (word->GetRect().Intersects(tableRect))
                wordLines->AddObject(new CLineFragment(word.Ptr()));
        }
    }
    return wordLines;
}

// Deals the letters of a line out to the columns that they stand in. The line stays whole when they are not known.
void addCutLine(CLineFragment& line, const Kst::CArray<int>& columns, CLineFragments& lines) {
    const CSRect& rect = line.GetRect();
    Kst::CFastArray<int, 16> cuts;
    // Only cuts inside the line matter. One exactly at its left edge is taken, one at its right
    // edge is not.
    for (const int position : columns) {
        if (rect.Left <= position && position < rect.Right)
            cuts.Add(position);
    }
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    // Without the letter boxes of every word there is no telling on which side of a cut the text
    // stands, so such a line is passed on uncut, like one that no cut meets.
    if (cuts.IsEmpty() || std::ranges::any_of(words, [](const Kst::CPtr<CWordFragment>& word) {
            return word->GetRasterInfo() == nullptr;
        })) {
        lines.AddObject(&line);
        return;
    }
    Kst::CFastArray<CSRect, 16> pieces;
    pieces.SetSize(cuts.Size() + 1);
    for (const Kst::CPtr<CWordFragment>& word : words) {
        for (const Kst::CPtr<CRasterComponent>& letter : word->GetRasterInfo()->GetComponents()) {
            // A letter goes whole to the piece that holds its centre, even when a cut runs through
            // it. With cuts at 100 and 200, centres 99, 100 and 250 go to pieces 0, 1 and 2. The
            // search needs the cuts in ascending order.
            const int center = (letter->GetLeft() + letter->GetRight()) / 2;
            pieces[static_cast<int>(std::upper_bound(cuts.begin(), cuts.end(), center) - cuts.begin())].UnionRect(
                letter->GetRect());
        }
    }
    for (const CSRect& piece : pieces) {
        // A column in which the line has no letters yields no piece.
        if (piece.IsEmpty())
            continue;
        const Kst::CPtr<CWordFragment> word = new CWordFragment(piece);
        word->SetInverted(line.IsInverted());
        word->SetQuality(line.GetTextQuality());
        // A piece can mix letters of several words, so the second quality is carried over only
        // when the line had a single word.
        word->SetSecondQuality(words.Size() == 1 ? words.First()->GetSecondQuality() : CQuality::WorstQuality);
        lines.AddObject(new CLineFragment(word.Ptr()));
    }
}

// Cuts only the lines that touch the body, since header text may rightly run over several columns.
// The other lines go into the result as the same objects.
Kst::CPtr<CLineFragments> cutLines(CLineFragments& lines, const CSRect& bodyRect, const CSplitPoints& columns) {
    Kst::CArray<int> positions;
    GetSplitPointPositions(columns, positions);
    const Kst::CPtr<CLineFragments> result = new CLineFragments;
    for (CLineFragment* line : lines) {
        if (line->GetRect().Intersects(bodyRect))
            addCutLine(*line, positions, *result);
        else
            result->AddObject(line);
    }
    return result;
}

// Averages the length of words weighted by their thickness, as total area over total thickness.
// Words of 100 x 20 and 40 x 10 give 2400 / 30 = 80, not the plain mean of 70, so small print
// counts for less.
class CWordsLength {
public:
    void Add(const CWordFragment& word) {
        area += word.GetRect().Area();
        // For vertical words the thickness is measured the other way, so both directions can be
        // summed together.
        thickness += GetExtentAcross(word.GetRect(), word.IsVertical()).Length();
    }
    int GetMean() const { return thickness == 0 ? 0 : DivideRounded(area, thickness); } // 0 when unknown

private:
    long long area = 0;
    long long thickness = 0;
};

// How many cuts lie outside of an edge of the body.
template <class TPredicate>
int countOuterSplits(const Kst::CPointerArray<CTableSplitPoint>& splits, bool isFromEnd, const TPredicate& isOutside) {
    // Counting stops at the first cut that is not outside, so the cuts have to be in order of
    // position.
    int count = 0;
    while (count < splits.Size() && isOutside(splits[isFromEnd ? splits.Size() - 1 - count : count]->GetPosition()))
        count++;
    return count;
}

// Makes all around the body the header, as long as the body keeps some rows.
void setHeader(CTableStructure& structure, const CSRect& bodyRect) {
    // Clears the header first, so that a structure whose body would be too small ends up with
    // none, even if an earlier call had set one.
    structure.SetHeader(THM_Empty, 0, 0, 0, 0);
    // The margin makes a cut on the edge of the body count as outside, even if it lies slightly
    // within. With a text height of 28 and an edge at 200, cuts before the body count up to
    // position 206.
    const int margin = structure.GetTextHeight() / 4;
    const Kst::CPointerArray<CTableSplitPoint>& rows = structure.GetGrid().GetHorzSplits();
    const Kst::CPointerArray<CTableSplitPoint>& columns = structure.GetGrid().GetVertSplits();
    const auto countBefore = [margin](const Kst::CPointerArray<CTableSplitPoint>& splits, int edge) {
        return countOuterSplits(splits, false, [=](int position) { return position < edge + margin; });
    };
    const auto countBehind = [margin](const Kst::CPointerArray<CTableSplitPoint>& splits, int edge) {
        return countOuterSplits(splits, true, [=](int position) { return position > edge - margin; });
    };
    const int leftCount = countBefore(columns, bodyRect.Left);
    const int topCount = countBefore(rows, bodyRect.Top);
    const int rightCount = countBehind(columns, bodyRect.Right);
    const int bottomCount = countBehind(rows, bodyRect.Bottom);
    // The cuts left over are those within the body, and it has one row more than that: 10 cuts
    // with 2 above and 1 below leave 8 rows. The column test also refuses a cut counted from both
    // sides, which would make the number negative.
    if (rows.Size() - topCount - bottomCount + 1 >= MinBodyRowsCount && columns.Size() - leftCount - rightCount >= 0)
        structure.SetHeader(THM_UnModeled, leftCount, topCount, rightCount, bottomCount);
}

}

// The cheap tests on bands come first, so that columns are searched for and structures built only
// for variants that passed them.
void CDigitBodyTableStructuresGenerator::Generate(CTableStructures& structures) const {
    const CTableSplitPointsFilter filter = MakeSplitPointsFilter(params);
    CSplitPoints horzSplitPoints;
    filter.FilterHorzSplitPoints(params.HorzSplitPoints, horzSplitPoints);
    Kst::CArray<CVariant> rowVariants;
    findRowVariants(horzSplitPoints, rowVariants);
    if (rowVariants.IsEmpty())
        return;
    CSplitPoints vertSplitPoints;
    filter.FilterVertSplitPoints(params.VertSplitPoints, vertSplitPoints);
    const CVariant columns = findColumnVariant(vertSplitPoints);
    if (columns.SplitPoints.IsEmpty() || !areBandsOfShortWords(columns, false))
        return;
    for (const CVariant& rows : rowVariants) {
        const Kst::CPtr<CTableStructure> structure = createStructure(rows, columns);
        if (structure != nullptr)
            structures.Add(structure);
    }
}

// Finds the places that may be the body: the whole table, and what lies between drawn cuts near its top and bottom.
void CDigitBodyTableStructuresGenerator::findRowVariants(
    const CSplitPoints& splitPoints, Kst::CArray<CVariant>& variants) const {
    CVariant variant = {splitPoints, -1, -1};
    NormalizeTableCuts(variant.SplitPoints, params.LineHeight);
    if (variant.SplitPoints.IsEmpty())
        return;
    // Tested before findBodyRows, which overwrites the variant when it succeeds. Both variants can
    // be added, and each then gets its own structure.
    if (areBandsOfShortWords(variant, true))
        variants.Add(variant);
    if (findBodyRows(variant) && areBandsOfShortWords(variant, true))
        variants.Add(variant);
}

// Takes as the body's limits the lowest drawn cut in the top quarter of the table and the highest
// drawn one in the bottom quarter. In a table from 0 to 400 these are sought up to 100 and from
// 300. One limit is enough; on failure the variant stays as it was.
bool CDigitBodyTableStructuresGenerator::findBodyRows(CVariant& variant) const {
    CSplitPoints inner = variant.SplitPoints;
    Kst::CPtr<CSplitPoint> top;
    Kst::CPtr<CSplitPoint> bottom;
    ExtractHorzBorderSplitPoints(params.Rect, params.LineHeight, inner, top, bottom);
    int first = -1;
    for (int i = 0; i < inner.Size() && inner[i]->GetPosition() <= (params.Rect.Bottom + 3 * params.Rect.Top) / 4;
         i++) {
        if (inner[i]->IsDrawn())
            first = i;
    }
    int last = -1;
    for (int i = inner.Size() - 1; i >= 0 && inner[i]->GetPosition() >= (params.Rect.Top + 3 * params.Rect.Bottom) / 4;
         i--) {
        if (inner[i]->IsDrawn())
            last = i;
    }
    const int end = last == -1 ? inner.Size() : last;
    // Counts the cuts strictly between the limits. Four of them make five rows, the least that is
    // accepted here.
    const int bodyCount = end - first - 1;
    if ((first == -1 && last == -1) || bodyCount < 4)
        return false;
    const auto explicitCount = std::count_if(inner.begin() + first + 1, inner.begin() + end,
        [](const Kst::CPtr<CSplitPoint>& splitPoint) { return splitPoint->IsDrawn(); });
    // A body with many drawn cuts of its own is refused: among 8 inner cuts 2 may be drawn, but
    // not 3.
    if (4 * explicitCount > bodyCount)
        return false;

    CVariant body;
    const auto add = [&body](const Kst::CPtr<CSplitPoint>& splitPoint) {
        if (splitPoint != nullptr)
            body.SplitPoints.Add(splitPoint);
    };
    // Rebuilds the list in order: border, cuts, border. Outside the body only drawn cuts survive,
    // so gaps between header lines no longer split the header. First and Last are noted just
    // before their cut is added, which makes them indices into the new list, shifted by the top
    // border if there is one.
    add(top);
    for (int i = 0; i < inner.Size(); i++) {
        if (i == first)
            body.First = body.SplitPoints.Size();
        if (i == last)
            body.Last = body.SplitPoints.Size();
        if ((i >= first && i <= end) || inner[i]->IsDrawn())
            add(inner[i]);
    }
    add(bottom);
    variant = body;
    return true;
}

// Finds the columns of the body, with one of labels at the left if there is any.
CDigitBodyTableStructuresGenerator::CVariant CDigitBodyTableStructuresGenerator::findColumnVariant(
    const CSplitPoints& splitPoints) const {
    CVariant variant = {splitPoints, -1, -1};
    NormalizeTableCuts(variant.SplitPoints, params.LineHeight);
    CSplitPoints inner = variant.SplitPoints;
    Kst::CPtr<CSplitPoint> left;
    Kst::CPtr<CSplitPoint> right;
    ExtractVertBorderSplitPoints(params.Rect, params.LineHeight, inner, left, right);
    const int tableLeft = left != nullptr ? left->GetPosition() : params.Rect.Left;
    // A wide first column is taken for labels, and the body begins at its right cut. With a line
    // height of 30 it must be at least 240 pixels wide. The left border, when found, holds index
    // 0, so the first inner cut is at 1.
    if (!inner.IsEmpty() && inner.First()->GetPosition() >= tableLeft + MinLabelsWidth * params.LineHeight)
        variant.First = left != nullptr ? 1 : 0;
    return variant;
}

// Whether each row, or column, of the body has a line with a short word that was surely read.
bool CDigitBodyTableStructuresGenerator::areBandsOfShortWords(const CVariant& variant, bool areRows) const {
    // Works on a copy, because extracting the borders takes them out of the list, while First and
    // Last refer to the full one.
    CSplitPoints inner = variant.SplitPoints;
    Kst::CPtr<CSplitPoint> begin;
    Kst::CPtr<CSplitPoint> end;
    if (areRows)
        ExtractHorzBorderSplitPoints(params.Rect, params.LineHeight, inner, begin, end);
    else
        ExtractVertBorderSplitPoints(params.Rect, params.LineHeight, inner, begin, end);
    const CShortInterval table = CSplitPoint::GetExtentAlong(areRows, params.Rect);
    Kst::CFastArray<int, 64> edges;
    // Where no border was found, the edge of the table closes the outermost band.
    edges.Add(begin != nullptr ? begin->GetPosition() : table.Begin);
    for (const Kst::CPtr<CSplitPoint>& splitPoint : inner)
        edges.Add(splitPoint->GetPosition());
    edges.Add(end != nullptr ? end->GetPosition() : table.End);
    // Drops the edges before First and behind Last, so that the header and the labels need no
    // short words in bands of their own.
    RemoveIf(edges, [&variant](int edge) {
        return (variant.First != -1 && edge < variant.SplitPoints[variant.First]->GetPosition()) ||
            (variant.Last != -1 && edge > variant.SplitPoints[variant.Last]->GetPosition());
    });

    const int margin = areRows && params.HasTextureAreas ? TextureMargin : 0;
    for (int i = 1; i < edges.Size(); i++) {
        // On pages with texture areas the bands grow a little on both sides, so that a line
        // reaching slightly over a row cut still fits in.
        const int from = edges[i - 1] - margin;
        const int to = edges[i] + margin;
        const CSRect band = areRows ? CSRect(params.Rect.Left, from, params.Rect.Right, to)
                                    : CSRect(from, params.Rect.Top, to, params.Rect.Bottom);
        // A band spans the whole table in the other direction, so a short word in the header can
        // vouch for a column, and one among the labels for a row. The line must lie wholly inside
        // the band; one that runs over a column cut does not help.
        auto lines = params.Lines->FindInRect<CLineFragment>(band);
        if (std::ranges::none_of(lines, [&](const CLineFragment* line) {
                const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line->GetWordFragments();
                return band.IncludesRect(line->GetRect()) &&
                    IsLineFragmentOfCompatibleHeight(*line, params.LineHeight) &&
                    std::ranges::any_of(
                        words, [](const Kst::CPtr<CWordFragment>& word) { return isReliableShortWord(*word); });
            }))
            return false;
    }
    return true;
}

// The right edge is always that of the table, since no column variant sets Last.
CSRect CDigitBodyTableStructuresGenerator::getBodyRect(const CVariant& rows, const CVariant& columns) const {
    const auto getPosition = [](const CVariant& variant, int index, int edge) {
        return index == -1 ? edge : variant.SplitPoints[index]->GetPosition();
    };
    return CSRect(getPosition(columns, columns.First, params.Rect.Left), getPosition(rows, rows.First, params.Rect.Top),
        params.Rect.Right, getPosition(rows, rows.Last, params.Rect.Bottom));
}

Kst::CPtr<CTableStructure> CDigitBodyTableStructuresGenerator::createStructure(
    const CVariant& rows, const CVariant& columns) const {
    const CSRect bodyRect = getBodyRect(rows, columns);
    if (bodyRect.IsEmpty())
        return nullptr;
    // Copied because the columns added below depend on the body of this row variant, while the
    // caller uses the same columns for the next one.
    CVariant allColumns = columns;
    addBodyColumns(bodyRect, allColumns);
    CSplitPoints horzSplitPoints = rows.SplitPoints;
    CSplitPoints vertSplitPoints = allColumns.SplitPoints;
    const Kst::CPtr<CLineFragments> lines =
        cutLines(*SelectTableLinesInRect(*params.Lines, params.Rect), bodyRect, vertSplitPoints);
    if (!isBodyOfShortWords(*lines, bodyRect, horzSplitPoints, vertSplitPoints))
        return nullptr;

    CTableSplitPointsFilter::CBorders borders;
    ExtractHorzBorderSplitPoints(params.Rect, params.LineHeight, horzSplitPoints, borders.Top, borders.Bottom);
    ExtractVertBorderSplitPoints(params.Rect, params.LineHeight, vertSplitPoints, borders.Left, borders.Right);
    const Kst::CPtr<CTableStructure> structure =
        MakeTableStructureOfLines(params, lines, TSM_DigitBodyModel, borders, horzSplitPoints, vertSplitPoints);
    // Set before merging, so that the mergers can tell header cells from those of the body.
    setHeader(*structure, bodyRect);
    CIrregularTableCellsMerger(*structure).Merge();
    CCommonTextTableCellsMerger commonTextMerger(*structure, params.IsDigitalPage());
    commonTextMerger.MergeHeaderCells = true;
    commonTextMerger.Merge();
    CTableRowsMerger(*structure, params.IsDigitalPage()).Merge();
    CEmptyTableCellsMerger(*structure).Merge();
    structure->RemoveRedundantSplits();
    structure->UpdateGrid();
    // The header is stored as numbers of rows and columns, and these may have changed with the
    // merging and the removal of splits, so it is counted again on the new grid.
    setHeader(*structure, bodyRect);
    return structure;
}

// Adds the columns of the body. One of them may stand for the cut at which it begins.
void CDigitBodyTableStructuresGenerator::addBodyColumns(const CSRect& bodyRect, CVariant& columns) const {
    CSplitPoints found;
    findBodyColumns(bodyRect, found);
    CSplitPoints bodyColumns;
    MakeSplitPointsFilter(params).FilterVertSplitPoints(found, bodyColumns);
    // A found column that touches two or more known cuts would tie them together in the merge
    // below, so it is left out.
    RemoveIf(bodyColumns, [&columns](const Kst::CPtr<CSplitPoint>& column) {
        return CountTouchingCuts(*column, columns.SplitPoints) > 1;
    });
    Kst::CPtr<CSplitPoint> first;
    // A body column in the strip of the label cut replaces it at the same index rather than
    // standing beside it as a near duplicate.
    if (columns.First != -1) {
        first = FindSingleObjectInColumnStrip(*columns.SplitPoints[columns.First], bodyColumns, 1);
        if (first != nullptr)
            columns.SplitPoints[columns.First] = first;
    }
    for (const Kst::CPtr<CSplitPoint>& column : bodyColumns) {
        if (column != first && (params.HasTextureAreas || !crossesText(column->GetRect(), *params.Lines)))
            columns.SplitPoints.Add(column);
    }
    // Merging and sorting can move cuts to other indices, so First must not be relied on from here
    // on. The caller computes the body rectangle beforehand and afterwards reads only the cuts.
    MergeCloseSplitPoints(columns.SplitPoints, 0, SKM_Any);
    SortSplitPointsByPosition(columns.SplitPoints);
}

void CDigitBodyTableStructuresGenerator::findBodyColumns(const CSRect& bodyRect, CSplitPoints& splitPoints) const {
    const Kst::CPtr<CLineFragments> wordLines = makeWordLines(*params.Lines, params.Rect, bodyRect);
    // The search covers the height of the body but the full width of the table; columns that miss
    // the body, such as gaps within the labels, are removed after it.
    const CSRect rowsRect(params.Rect.Left, bodyRect.Top, params.Rect.Right, bodyRect.Bottom);
    IExtractedObjects& extractedObjects = *params.PageObjects->GetExtractedObjects();
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(
        extractedObjects, rowsRect, {SK_Black, SK_Dotted, SK_Gradient, SK_White}, separators);
    Kst::CArray<CTableColumnInfo> columns;
    CTableHypothesesFinder::BuildTableColumns(&extractedObjects, params.PageObjects->GetPageInfo()->GetLanguageKind(),
        *wordLines, false, params.IsDigitalPage(), columns);
    CVertTableSplitPointsExtractor extractor(
        rowsRect, params.PageObjects.Ptr(), wordLines.Ptr(), separators, params.LineHeight, params.WordHeight, columns);
    extractor.UseWordFragments = params.HasTextureAreas;
    extractor.Extract(splitPoints);
    RemoveIf(splitPoints,
        [&bodyRect](const Kst::CPtr<CSplitPoint>& column) { return !column->GetRect().Intersects(bodyRect); });

    // White goes on above and below the body until text lies in the way.
    for (const Kst::CPtr<CSplitPoint>& column : splitPoints) {
        if ((column->GetPartKinds() & SPK_WhiteGap) == 0)
            continue;
        const int position = column->GetPosition();
        const CQuality quality = column->GetQuality();
        const CSRect rect = column->GetRect();
        // The strips above and below are tried separately, so a column can reach through the
        // header and still stop at text under the body.
        for (const CSRect& strip : {CSRect(rect.Left, params.Rect.Top, rect.Right, bodyRect.Top),
                 CSRect(rect.Left, bodyRect.Bottom, rect.Right, params.Rect.Bottom)}) {
            if (!strip.IsEmpty() && !crossesText(strip, *wordLines))
                column->Merge(CSplitPoint(true, strip, SPK_WhiteGap));
        }
        // Puts back the position and quality measured in the body, so that the extension changes
        // only how far the column reaches.
        column->SetPosition(position);
        column->SetQuality(quality);
    }
}

// Whether more than a quarter of the lines there have a word in the way.
bool CDigitBodyTableStructuresGenerator::crossesText(const CSRect& rect, const CLineFragments& lines) const {
    // A word may reach a little into the strip without being in the way: with a line height of 32,
    // by up to 2 pixels.
    const int tolerance = params.LineHeight / 16;
    auto found = lines.FindInRect<CLineFragment>(rect);
    int linesCount = 0;
    int crossedCount = 0;
    for (const CLineFragment* line : found) {
        if (!IsLineFragmentOfCompatibleHeight(*line, params.LineHeight))
            continue;
        const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line->GetWordFragments();
        linesCount++;
        crossedCount += std::ranges::any_of(words, [&](const Kst::CPtr<CWordFragment>& word) {
            const CSRect& wordRect = word->GetRect();
            // Words wholly inside the strip count even when they are narrower than the tolerance.
            return rect.IncludesRect(wordRect) ||
                (OverlapVertically(rect, wordRect) && wordRect.Left + tolerance < rect.Right &&
                    rect.Left < wordRect.Right - tolerance);
        });
    }
    return linesCount < 4 * crossedCount;
}

// Whether the words in the body are shorter than those around it, and no more than the cells take.
bool CDigitBodyTableStructuresGenerator::isBodyOfShortWords(
    const CLineFragments& lines, const CSRect& bodyRect, const CSplitPoints& rows, const CSplitPoints& columns) const {
    CWordsLength innerLength;
    CWordsLength outerLength;
    int innerCount = 0;
    int outerCount = 0;
    int longCount = 0;
    for (const CLineFragment* line : lines) {
        if (!IsLineFragmentOfCompatibleHeight(*line, params.LineHeight))
            continue;
        const CSRect kernel = line->CalculateRoughKernelRect();
        const long long commonArea = IntersectRects(kernel, bodyRect).Area();
        // A line is outside with less than a quarter of its kernel in the body and inside with
        // more than three quarters. For an area of 1000 that is below 250 and above 750.
        const bool isOutside = 4 * commonArea < kernel.Area();
        const bool isInside = 3 * kernel.Area() < 4 * commonArea;
        // A line in between speaks against this body and ends the test. On pages with texture
        // areas it is merely left out of the counts.
        if (!isOutside && !isInside && !params.HasTextureAreas)
            return false;
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (isOutside) {
                outerLength.Add(*word);
                outerCount++;
            } else if (isInside) {
                innerLength.Add(*word);
                innerCount++;
                // Long is more than about two and a half line heights: at a line height of 30,
                // from 77 pixels on.
                longCount +=
                    GetExtentAlong(word->GetRect(), word->IsVertical()).Length() > 5 * params.LineHeight / 2 + 1;
            }
        }
    }
    const int innerMean = innerLength.GetMean();
    const int outerMean = outerLength.GetMean();
    // Words around the body must be at least one and a half times as long as those in it: for a
    // mean of 40 inside, 60 outside. With no words around, the inner mean may be two line heights
    // at most. A body without words fails.
    if (innerMean == 0 || (outerCount > 0 ? 2 * outerMean < 3 * innerMean : innerMean > 2 * params.LineHeight))
        return false;

    // Counts the rows or columns that the cuts make within the body. Cuts on its borders are taken
    // out first, from a copy, as they would add a band that does not exist.
    const auto countBands = [&](CSplitPoints splitPoints, bool areRows) {
        Kst::CPtr<CSplitPoint> begin;
        Kst::CPtr<CSplitPoint> end;
        if (areRows)
            ExtractHorzBorderSplitPoints(bodyRect, params.LineHeight, splitPoints, begin, end);
        else
            ExtractVertBorderSplitPoints(bodyRect, params.LineHeight, splitPoints, begin, end);
        const CShortInterval body = CSplitPoint::GetExtentAlong(areRows, bodyRect);
        return 1 +
            static_cast<int>(std::ranges::count_if(splitPoints, [&body](const Kst::CPtr<CSplitPoint>& splitPoint) {
                return body.Begin <= splitPoint->GetPosition() && splitPoint->GetPosition() < body.End;
            }));
    };
    const int rowsCount = countBands(rows, true);
    // Allows three words a cell on average, and long words up to three quarters of the number of
    // rows, about what one column of text would bring. With 8 rows and 5 columns that is 120
    // words, 6 of them long.
    return 3 * rowsCount * countBands(columns, false) >= innerCount && 3 * rowsCount >= 4 * longCount;
}

}
