/*
 * Decides whether a table found on the page is really a list of marked items. Tables whose splits
 * carry enough drawn lines are turned away first. Each vertical split then yields pairs of a
 * marker cell and a text cell, and the pairs of a split are rated together by text alignment, by
 * widths and last by the markers, which come from the text layer on digital pages and from the
 * recognizer on others. The ratings are weighted by cells and compared with a threshold, and work
 * stops once that is out of reach.
 */
#include "Finders/Conflicts/TableVsListConflictResolver.h"

#include "Finders/Lines/EnumerationParsers.h"
#include "Objects/Tables/SplitPointTools.h"
#include "Objects/Tables/TableDocumentModelObject.h"
#include <algorithm>
#include <cstdlib>
#include <Histogram.h>
#include <LanguageKind.h>
#include <PageInfo.h>
#include <PageKind.h>
#include <PageObjectsSource.h>
#include <PageRecognizer.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <UnicodeString.h>

namespace Folian {

namespace {

constexpr int MinListQuality = 512;
constexpr int MaxExplicitLengthToTextHeight = 6;
constexpr int MinLengthToExplicitLength = 16;
constexpr unsigned DrawnKinds =
    SPK_BlackSeparator | SPK_DottedSeparator | SPK_InvertedZoneEdge | SPK_GradientSeparator | SPK_ObjectsLine;
const CQualityRange<Kst::rational> MisalignedTextShare = {{1, 10}, {4, 10}};

// The lower of two limits applies. With a text height of 20 and splits 1600 long the limits are
// 120 and 100, so a drawn length of 101 is enough; at a length of 4000 the second limit is 250 and
// the first one, 120, decides.
bool areSplitsDrawn(const Kst::CPointerArray<CTableSplitPoint>& splits, int textHeight) {
    int drawnLength = 0;
    int length = 0;
    SumSplitPointLengths(splits, DrawnKinds, drawnLength, length);
    return drawnLength > std::min(MaxExplicitLengthToTextHeight * textHeight, length / MinLengthToExplicitLength);
}

bool hasText(const CTableCell& cell) {
    return !cell.GetContentRect().IsEmpty();
}

bool hasTextAtLeft(const CTableStructure& structure, const CTableCell& cell) {
    const CSRect strip(structure.GetCells().GetTableRect().Left, cell.GetTop(), cell.GetLeft(), cell.GetBottom());
    if (strip.IsEmpty())
        return false;
    auto lines = structure.GetLines().FindInRect(strip);
    return !lines.IsEmpty();
}

std::int64_t sumLineWidths(const Kst::CArray<const CTableCell*>& cells) {
    std::int64_t width = 0;
    for (const CTableCell* cell : cells) {
        for (const CLineFragment* line : cell->GetLines())
            width += line->GetRect().Width();
    }
    return width;
}

// Rates the widths of a list, where the text is much wider than the markers.
CQuality rateWidths(std::int64_t markersWidth, std::int64_t textWidth) {
    // Two sums of zero end here, and a marker sum of zero beside some text ends at the next test,
    // so the division never has a zero divisor. In between the rating is linear: markers of 100
    // and text of 200 give 100 / 200, a half.
    if (textWidth <= markersWidth)
        return CQuality::WorstQuality;
    if (textWidth >= 3 * markersWidth)
        return CQuality::BestQuality;
    return CQuality(textWidth - markersWidth, 2 * markersWidth);
}

// Whether the text is nothing but a marker. One more character may follow a marker that is closed.
bool isMarker(const CEnumerationParser& parser, const Kst::CUnicodeString& text) {
    CEnumerationMarker marker;
    if (!parser.Parse(text, marker, true))
        return false;
    Kst::Check(marker.End <= text.Length());
    return text.Length() - marker.End <= (marker.Suffix != 0 ? 1 : 0);
}

}

CTableVsListConflictResolver::CTableVsListConflictResolver(
    int /*resolution*/, Scrivo::IPageInfo* pageInfo, IPageRecognizer* recognizer)
    : pageInfo(pageInfo), recognizer(recognizer), isDigitalPage(pageInfo != nullptr && IsDigitalPage(*pageInfo)) {
    Kst::Check(pageInfo != nullptr);
    Kst::Check(recognizer != nullptr);
    parsers.Add(&DecimalParser);
    if (pageInfo->GetLanguageKind() == LGK_Hebrew) {
        for (const CEnumerationParser* parser : {&RtlDecimalParser, &RtlHebrewParser, &HebrewParser})
            parsers.Add(parser);
    }
    for (const CEnumerationParser* parser : std::initializer_list<const CEnumerationParser*>{&CircledNumberParser,
             &LowerLatinParser, &UpperLatinParser, &CyrillicParser, &BulletParser, &LowerRomanParser, &UpperRomanParser,
             &FootnoteSymbolParser, &AsteriskCountParser})
        parsers.Add(parser);
}

CTableVsListConflictResolver::~CTableVsListConflictResolver() = default;

// Whether the table is a list. Rows without a marker speak against that. As reading markers is slow, it ends as soon as
// the rest cannot make up for what is missing.
bool CTableVsListConflictResolver::IsListNotTable(const CTableDocumentModelObject& table) const {
    const CTableStructure& structure = *table.GetTableInfo().Structure;
    const CTableGridStructure& grid = structure.GetGrid();
    const int textHeight = structure.GetTextHeight();
    if (textHeight == -1 || areSplitsDrawn(grid.GetVertSplits(), textHeight) ||
        areSplitsDrawn(grid.GetHorzSplits(), textHeight))
        return false;

    Kst::CArray<CColumnPair> pairs;
    int restWeight = 0;
    for (const CTableSplitPoint* split : grid.GetVertSplits()) {
        const CColumnPair pair = collectColumnPair(structure, *split);
        restWeight += pair.MarkerCells.Size();
        if (!pair.MarkerCells.IsEmpty())
            pairs.Add(pair);
    }

    const int rowsCount = structure.GetRowsCount();
    Kst::CArray<CQualityPerPiece> pieces;
    // Rows that gave no marker cell enter at the worst quality. The clamp keeps their weight from
    // going negative.
    pieces.Add({CQuality::WorstQuality, std::max(rowsCount - restWeight, 0)});
    Kst::rational neededMass = Kst::rational(MinListQuality, 1024) * rowsCount;
    // neededMass is the quality still to be earned, counted in rows, and restWeight is the most
    // that the remaining pairs can earn. With 10 rows and two pairs of 4 cells, 5 is needed and 8
    // possible, so the first pair must earn 5 + 4 - 8 = 1, a quality of 256. If it is rated 512 it
    // earns 2, and the second must earn 3 of 4, a quality of 768.
    for (const CColumnPair& pair : pairs) {
        if (neededMass > restWeight)
            return false;
        // Empty pairs were left out above, so the weight is at least 1 and can divide. Truncating
        // lowers the bound, so rounding alone cannot reject a pair.
        const int weight = pair.MarkerCells.Size();
        const Kst::rational minMass = std::max(neededMass + weight - restWeight, Kst::rational(0));
        CQuality quality;
        if (!ratePair(pair, *table.GetPageObjects(), (minMass / weight * 1024).Truncate(), quality))
            return false;
        pieces.Add({quality, weight});
        neededMass -= Kst::rational(quality.GetValue(), 1024) * weight;
        restWeight -= weight;
    }
    return CQuality::CombineQualities(pieces) >= MinListQuality;
}

CTableVsListConflictResolver::CColumnPair CTableVsListConflictResolver::collectColumnPair(
    const CTableStructure& structure, const CTableSplitPoint& split) {
    const CTableCellsStructure& cells = structure.GetCells();
    CColumnPair pair;
    // Keeps a row only when it consists of a marker and then text up to the right side of the
    // table, with no text before the marker. Both lists grow together, so equal indexes belong to
    // one row.
    for (const CTableCell* cell : split.GetSegments().CellsBefore) {
        if (!hasText(*cell) || cells.GetNeighboursCount(*cell, TCS_Right) != 1 || hasTextAtLeft(structure, *cell))
            continue;
        const CTableCell& textCell = cells.GetSingleNeighbour(*cell, TCS_Right);
        // A text cell beside several marker cells is skipped, as it could otherwise be added once
        // for each of them.
        if (!hasText(textCell) || !IsSameRectSide(textCell.GetRect(), cells.GetTableRect(), TCS_Right) ||
            cells.GetNeighboursCount(textCell, TCS_Left) != 1)
            continue;
        pair.MarkerCells.Add(cell);
        pair.TextCells.Add(&textCell);
    }
    return pair;
}

// Rates two neighbouring columns as markers and text of a list. False when the quality falls below the least one.
bool CTableVsListConflictResolver::ratePair(
    const CColumnPair& pair, const Scrivo::IPageObjects& page, CQuality minQuality, CQuality& quality) const {
    // The ratings are multiplied, so a later one cannot lift the product again and a pair below
    // the minimum can be dropped at once. The markers come last because they need the cells to be
    // read.
    quality = rateAlignment(pair.TextCells);
    if (quality < minQuality)
        return false;
    quality = quality * rateWidths(sumLineWidths(pair.MarkerCells), sumLineWidths(pair.TextCells));
    if (quality < minQuality)
        return false;
    quality = quality * rateMarkers(pair.MarkerCells, page);
    return quality >= minQuality;
}

CQuality CTableVsListConflictResolver::rateAlignment(const Kst::CArray<const CTableCell*>& textCells) const {
    const auto getStart = [this](const CTableCell& cell) {
        return isDigitalPage ? cell.GetKernelRect().Left : cell.GetLinesRect().Left;
    };
    const int medianStart = MedianOf(textCells, [&](const CTableCell* cell) { return getStart(*cell); });

    int linesCount = 0;
    int misalignedCount = 0;
    for (const CTableCell* cell : textCells) {
        const CTableCellLinesInfo& info = isDigitalPage ? cell->GetKernelLinesInfo() : cell->GetLinesInfo();
        linesCount += info.LinesCount;
        if (std::abs(getStart(*cell) - medianStart) > info.MedianLineHeight / 2)
            misalignedCount += info.LinesCount;
    }
    return linesCount == 0 ? CQuality::WorstQuality
                           : FallingQuality(Kst::rational(misalignedCount, linesCount), MisalignedTextShare);
}

// The share of cells that are markers of one kind, if these are more than half.
CQuality CTableVsListConflictResolver::rateMarkers(
    const Kst::CArray<const CTableCell*>& markerCells, const Scrivo::IPageObjects& page) const {
    const int cellsCount = markerCells.Size();
    Kst::CArray<int> counts;
    counts.SetSize(parsers.Size());
    int bestCount = 0;
    for (int i = 0; i < cellsCount; i++) {
        const Kst::CUnicodeString text = readCell(*markerCells[i], page);
        if (text.IsEmpty())
            continue;
        // A text that several parsers accept counts for each of them, and the kind with the most
        // cells decides.
        for (int k = 0; k < parsers.Size(); k++) {
            if (isMarker(*parsers[k], text))
                bestCount = std::max(bestCount, ++counts[k]);
        }
        // Even if all cells left were of the leading kind, it could not get past half. With 7
        // cells half is 3, so four texts that are no markers end the loop: 3 + 0 <= 3.
        if (cellsCount - (i + 1) + bestCount <= cellsCount / 2)
            return CQuality::WorstQuality;
    }
    return bestCount >= cellsCount / 2 ? CQuality(bestCount, cellsCount) : CQuality::WorstQuality;
}

// Reads the text of a cell; empty when it is not known.
Kst::CUnicodeString CTableVsListConflictResolver::readCell(
    const CTableCell& cell, const Scrivo::IPageObjects& page) const {
    if (!isDigitalPage)
        return recognizeCell(cell, page);
    Kst::CUnicodeString text;
    if (cell.GetKernelLinesInfo().LinesCount != 1)
        return text;
    Kst::CArray<CLineFragment*> lines = cell.GetLines();
    std::stable_sort(lines.begin(), lines.end(),
        [](const CLineFragment* a, const CLineFragment* b) { return a->GetLeft() < b->GetLeft(); });
    for (const CLineFragment* line : lines) {
        Kst::CRect imageRect = line->GetRect();
        page.ConvertRectToImagePrepare(imageRect);
        page.ConvertRectToImage(imageRect);
        text += line->ExtractXText(imageRect);
    }
    return text;
}

Kst::CUnicodeString CTableVsListConflictResolver::recognizeCell(
    const CTableCell& cell, const Scrivo::IPageObjects& page) const {
    Kst::CUnicodeString result;
    // When the recognizer cannot be used for single cells the text stays unknown, so no marker is
    // found and the table stays a table.
    if (IsReadInWholeLinesOnly(pageInfo->GetLanguageKind()) || !recognizer->IsAvailable())
        return result;
    const Kst::CPtr<CRecognizedText> text =
        recognizer->Recognize(GetRecognitionRect(cell.GetRect(), page, *recognizer), false, 0, 0);
    if (text == nullptr || text->Lines.Size() != 1)
        return result;
    // Words are joined without spaces, so a marker split into "1" and ")" reads "1)". Only the
    // first variant of a word is used, and each word must have one.
    for (const CRecognizedWord& word : text->Lines.First().Words) {
        for (const CRecognizedCharacter& character : word.Variants.First().Characters)
            result += character.Char;
    }
    return result;
}

}
