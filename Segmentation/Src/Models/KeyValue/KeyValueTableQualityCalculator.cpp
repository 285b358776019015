/*
 * Rates how well tables look like keys with their values, for the whole form and for each table.
 * CalculateQuality multiplies criteria that see all tables with others that are asked table by
 * table, and most of these go through the key cells and look up the value of each. They count what
 * is unusual for a form and turn the count into a quality on a ramp, so that a single case costs a
 * little and several cost much. A criterion that finds nothing to judge answers the best quality
 * and leaves the product as it is.
 */
#include "Models/KeyValue/KeyValueTableQualityCalculator.h"

#include "Models/KeyValue/KeyCells.h"
#include "Objects/Tables/TableTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <optional>
#include <PageKind.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>
#include <XTools.h>

namespace Folian {

namespace {

constexpr CQuality MinKeyTextQuality = 615;
constexpr CQuality FullAlignmentQuality = 358;
constexpr CQuality UnbalancedRowQuality = 921; // a key of as many lines as its value

using TTableCriterion = CQuality (CKeyValueTableQualityCalculator::*)(const CTableStructure&) const;

// There must be at least one value, as both ends are read without asking.
int calculateSpread(const Kst::CArray<int>& values) {
    const auto [min, max] = std::minmax_element(values.begin(), values.end());
    return *max - *min;
}

// Finds the style of all text runs of a cell; none when there are several or no runs.
std::optional<int> findRunStyle(const CTableCell& cell) {
    std::optional<int> style;
    bool areEqual = true;
    for (const CLineFragment* line : cell.GetLines()) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            ForEachTextRun(word->GetXObjectInfo(), [&](const CXTextRunObjectInfo& run) {
                // The first run is compared with itself, as there is no style yet. Once two runs
                // differ, areEqual stays false, even if later runs agree again.
                areEqual = areEqual && style.value_or(run.GetRun()->GetStyle()) == run.GetRun()->GetStyle();
                style = run.GetRun()->GetStyle();
            });
        }
    }
    return areEqual ? style : std::nullopt;
}

// Finds the sides of a key's lines in a strip of the key. Answers false when there are none.
bool findLinesEdges(const CLineFragments& lines, const CSRect& strip, int& left, int& right) {
    auto stripLines = lines.FindInRect(strip);
    bool isFound = false;
    for (const CLineFragment* line : stripLines) {
        const CSRect& rect = line->GetRect();
        // A strip also meets the lines above and below it. A line counts only with three quarters
        // of its height in the strip, for example 30 rows of 40.
        if (std::min(rect.Bottom, strip.Bottom) - std::max(rect.Top, strip.Top) < 3 * rect.Height() / 4)
            continue;
        // The first line found sets both sides, so what the caller passed in has no influence.
        left = isFound ? std::min<int>(left, rect.Left) : rect.Left;
        right = isFound ? std::max<int>(right, rect.Right) : rect.Right;
        isFound = true;
    }
    return isFound;
}

CQuality calculateAlignmentQuality(const CTableCell& key, const CLineFragments& lines, int textHeight) {
    const CSRect& rect = key.GetLinesRect();
    const int linesCount = key.GetLinesInfo().LinesCount;
    Kst::CArray<int> lefts;
    Kst::CArray<int> rights;
    for (int i = 0; i < linesCount; i++) {
        // The key is divided into strips of equal height, one for each line. A key from 100 to 190
        // with three lines has strips that begin at 100, 130 and 160.
        const int top = rect.Top + rect.Height() * i / linesCount;
        int left = 0;
        int right = 0;
        // If a strip holds no line, the strips do not fit the lines of the key. Then nothing can
        // be said about its alignment, and it is not held against the table.
        if (!findLinesEdges(lines, CSRect(rect.Left, top, rect.Right, top + rect.Height() / linesCount), left, right))
            return CQuality::BestQuality;
        lefts.Add(left);
        rights.Add(right);
    }
    // One straight side is enough, so the smaller spread counts. Left sides at 100, 100 and 160
    // with right sides at 300, 280 and 300 give spreads of 60 and 20, and 20 is rated.
    return FallingQuality(std::min(calculateSpread(lefts), calculateSpread(rights)), {0, 6 * textHeight});
}

bool isCutBySeparator(const CTableCell& value, const CBlackSeparator& separator) {
    for (TTableCellSide side : {TCS_Right, TCS_Left}) {
        // A side may have no split. If a rule meets the split at a side of the cell, it is the
        // border of the value and does not cut it.
        const CTableSplitPoint* const border = CTableCellsStructure::GetBorderSplit(value, side);
        if (border != nullptr && border->GetSplitPoint().GetRect().Intersects(separator.GetRect()))
            return false;
    }
    // Short strokes inside the cell are ignored. In a cell of 100 rows the rule must be more than
    // 50 high.
    return separator.GetRect().Height() > value.GetRect().Height() * 2 / 4;
}

}

CKeyValueTableQualityCalculator::CKeyValueTableQualityCalculator(Scrivo::IPageObjects* pageObjects,
    const Image::IRegion* analysedArea, const CParagraphs& paragraphs, const CSRect& gap, int lineHeight,
    const CLineFragments& lines)
    : pageObjects(pageObjects),
      extractedObjects(pageObjects->GetExtractedObjects()),
      analysedArea(analysedArea),
      paragraphs(paragraphs),
      gap(gap),
      lineHeight(lineHeight),
      lines(lines),
      isDigitalPage(IsDigitalPage(*pageObjects->GetPageInfo())) {
}

CKeyValueTableQualityCalculator::~CKeyValueTableQualityCalculator() = default;

CQuality CKeyValueTableQualityCalculator::CalculateQuality(const CTables& tables) const {
    using CThis = CKeyValueTableQualityCalculator;
    const auto each = [&](TTableCriterion criterion) {
        // The qualities of the tables are multiplied, so a fault in any of them lowers the form,
        // and more tables with faults lower it further.
        CQuality quality = CQuality::BestQuality;
        for (const Kst::CPtr<CTableStructure>& table : tables)
            quality = quality * (this->*criterion)(*table);
        return quality;
    };
    return calculateWhiteGapQuality(tables) * each(&CThis::calculateKeyValueStylesQuality) *
        each(&CThis::calculateKeyBelowValueQuality) * each(&CThis::calculateEmptyKeysQuality) *
        calculateSeparatorsBoxesQuality(tables) * calculateStructuresQuality(tables) *
        each(&CThis::calculateEmptyValuesQuality) * calculateUnderlinedGapQuality(tables) *
        each(&CThis::calculateCutValuesQuality) * each(&CThis::calculateSingleRowKeyLinesQuality) *
        each(&CThis::calculateSingleRowLinesBalanceQuality) * each(&CThis::calculateKeyCellsAlignmentFactor) *
        each(&CThis::calculateKeyGapWordsQuality) * each(&CThis::calculateGapSeparatorsQuality);
}

CQuality CKeyValueTableQualityCalculator::CalculateKeyCellsAlignmentQuality(const CTableStructure& table) {
    CQuality quality = CQuality::BestQuality;
    // The spread is measured in text heights, so without one there is nothing to compare it with.
    if (table.GetTextHeight() == -1)
        return quality;
    const CSRect headerRect = table.GetTopHeaderRect();
    for (const CTableCell* key : GetKeyCells(table)) {
        // Keys in the header are left out, as are keys with one line, which have no spread.
        if (HasText(*key) && !headerRect.IncludesRect(key->GetLinesRect()) && key->GetLinesInfo().LinesCount >= 2)
            quality = quality * calculateAlignmentQuality(*key, table.GetLines(), table.GetTextHeight());
    }
    return quality;
}

CQuality CKeyValueTableQualityCalculator::calculateEmptyValuesQuality(const CTableStructure& table) const {
    const Kst::CArray<const CTableCell*> keys = GetKeyCells(table);
    const auto count =
        std::ranges::count_if(keys, [&](const CTableCell* key) { return !HasText(GetValueCell(table, *key)); });
    // One key without a value costs a fifth of the ramp, and with five its end is reached.
    return FallingQuality(static_cast<int>(count), {0, 5});
}

// Lowers the quality for empty keys. One in the first row is usual, unless it stands under a text that may belong to
// it.
CQuality CKeyValueTableQualityCalculator::calculateEmptyKeysQuality(const CTableStructure& table) const {
    // With a header on top empty keys are not counted at all.
    if (table.GetTopHeaderRowsCount() > 0)
        return CQuality::BestQuality;
    const Kst::CArray<const CTableCell*> keys = GetKeyCells(table);
    const auto count = std::ranges::count_if(keys, [&](const CTableCell* key) {
        // An empty key with a cell above it counts in any case. One in the first row counts only
        // if a paragraph stands above it. The ramp is long, so that a few empty keys cost little.
        return !HasText(*key) && (table.GetCells().GetNeighboursCount(*key, TCS_Top) > 0 || isBelowParagraph(*key));
    });
    return FallingQuality(static_cast<int>(count), {0, 20});
}

bool CKeyValueTableQualityCalculator::isBelowParagraph(const CTableCell& cell) const {
    return std::ranges::any_of(paragraphs, [&](const Kst::CPtr<CParagraphDocumentModelObject>& paragraph) {
        // The paragraph must share columns with the cell and end above it. How far above does not
        // matter.
        return OverlapHorizontally(paragraph->GetRect(), cell.GetRect()) && paragraph->GetBottom() < cell.GetTop();
    });
}

CQuality CKeyValueTableQualityCalculator::calculateKeyBelowValueQuality(const CTableStructure& table) const {
    int count = 0;
    for (const CTableCell* key : GetKeyCells(table)) {
        Kst::CArray<CTableCell*> values;
        table.GetCells().GetNeighbourCells(*key, TCS_Right, values);
        // The checks before the comparison are needed: a key may have no neighbour to its right,
        // and the first neighbour is read only after that is known.
        if (HasText(*key) && !values.IsEmpty() && HasText(*values[0]) &&
            values[0]->GetLinesRect().Top > key->GetLinesRect().Top + 3 * lineHeight)
            count++;
    }
    return FallingQuality(count, {0, 5});
}

// Rates the styles of keys and values. On a form either all keys are set off from their values, as in bold type, or
// none is.
CQuality CKeyValueTableQualityCalculator::calculateKeyValueStylesQuality(const CTableStructure& table) const {
    int total = 0;
    int differing = 0;
    for (const CTableCell* key : GetKeyCells(table)) {
        const std::optional<int> keyStyle = findRunStyle(*key);
        // Keys and values without text runs or with several styles give no clear answer and are
        // left out of the total as well.
        if (!keyStyle.has_value())
            continue;
        const std::optional<int> valueStyle = findRunStyle(GetValueCell(table, *key));
        if (!valueStyle.has_value())
            continue;
        total++;
        differing += *keyStyle != *valueStyle;
    }
    // This is also the way out for tables without any text runs, and it keeps the fraction below
    // from having 0 under it.
    if (total == 0)
        return CQuality::BestQuality;
    return FallingQuality(Kst::rational(std::min(differing, total - differing), total + differing), {0, 1});
}

CQuality CKeyValueTableQualityCalculator::calculateSingleRowKeyLinesQuality(const CTableStructure& table) const {
    if (table.GetRowsCount() != 1)
        return CQuality::BestQuality;
    // In a table of one row a long key looks like a text column. Up to 7 lines cost nothing, and
    // the ramp ends at 30.
    return FallingQuality(GetFirstKeyCell(table).GetLinesInfo().LinesCount, {7, 30});
}

CQuality CKeyValueTableQualityCalculator::calculateSingleRowLinesBalanceQuality(const CTableStructure& table) const {
    if (table.GetRowsCount() != 1)
        return CQuality::BestQuality;
    const CTableCell& key = GetFirstKeyCell(table);
    const int keyLinesCount = key.GetLinesInfo().LinesCount;
    const int valueLinesCount = GetValueCell(table, key).GetLinesInfo().LinesCount;
    // A key of one or two lines is never held against the row. With three lines in the key, four
    // in the value are fine, while three or fewer lower the quality.
    return keyLinesCount < 3 || keyLinesCount < valueLinesCount ? CQuality::BestQuality : UnbalancedRowQuality;
}

CQuality CKeyValueTableQualityCalculator::calculateKeyCellsAlignmentFactor(const CTableStructure& table) const {
    // The alignment is weakened before it enters the product: from FullAlignmentQuality on it
    // counts as full, so only keys that are ragged on both sides lower the quality.
    return RisingQuality(CalculateKeyCellsAlignmentQuality(table).GetValue(), {0, FullAlignmentQuality.GetValue()});
}

// Lowers the quality for a single mark between a key and its value, row after row: that is a column of its own, of
// bullets or check boxes.
CQuality CKeyValueTableQualityCalculator::calculateKeyGapWordsQuality(const CTableStructure& table) const {
    int total = 0;
    int marksCount = 0;
    for (const CTableCell* key : GetKeyCells(table)) {
        // Keys without a line that was read well enough are counted neither in the total nor as
        // marks, as a mark beside them proves little.
        if (!HasLineOfTextQuality(*key, MinKeyTextQuality))
            continue;
        total++;
        marksCount += isMarkInGap(*key);
    }
    if (marksCount == 0)
        return CQuality::BestQuality;
    // One or two marks may be chance. The certainty grows up to three of them, and its opposite
    // softens the result until then.
    const CQuality certainty = RisingQuality(marksCount, {0, 3});
    return FallingQuality(marksCount, {0, 5 * total}) | GetOppositeQuality(certainty);
}

bool CKeyValueTableQualityCalculator::isMarkInGap(const CTableCell& key) const {
    const CSRect& keyText = key.GetLinesRect();
    // The words are looked for in the columns of the gap and only in the rows of the key's own
    // text, not in those of the whole cell.
    auto words =
        extractedObjects->GetWordFragments().FindInRect(CSRect(gap.Left, keyText.Top, gap.Right, keyText.Bottom));
    // A word counts as a mark when its second quality is the higher one. There must be exactly
    // one, so a gap with several of them does not count.
    return std::ranges::count_if(
               words, [](const CWordFragment* word) { return word->GetSecondQuality() > word->GetQuality(); }) == 1;
}

// Rates the rules that lead from a key to its value without dividing two rows.
CQuality CKeyValueTableQualityCalculator::calculateGapSeparatorsQuality(const CTableStructure& table) const {
    const CTableGridStructure& grid = table.GetGrid();
    // Everything that divides rows is gathered first, the splits between them and also the upper
    // and lower border, which may be missing.
    Kst::CArray<const CTableSplitPoint*> rowSplits;
    for (const CTableSplitPoint* split : grid.GetHorzSplits())
        rowSplits.Add(split);
    for (TTableCellSide side : {TCS_Top, TCS_Bottom}) {
        if (grid.GetBorder(side) != nullptr)
            rowSplits.Add(grid.GetBorder(side));
    }

    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfFirstSet(*extractedObjects, gap, {SK_Black, SK_Dotted, SK_Gradient}, separators);
    const auto count = std::ranges::count_if(separators, [&](const CSeparatorVariant& separator) {
        const CSRect& rect = separator.GetRect();
        // The rule must lie within the table and reach over the whole width of the gap. Short ones
        // and those that leave the table are not meant here.
        return table.GetRect().IncludesRect(rect) && rect.Left <= gap.Left && gap.Right <= rect.Right &&
            std::ranges::none_of(rowSplits, [&](const CTableSplitPoint* split) {
                // A rule that shares rows with a split is the line between two table rows and
                // belongs there.
                return OverlapVertically(split->GetSplitPoint().GetRect(), rect);
            });
    });
    // One such rule takes the quality halfway down the ramp, and two reach its end.
    return FallingQuality(static_cast<int>(count), {0, 2});
}

CQuality CKeyValueTableQualityCalculator::calculateCutValuesQuality(const CTableStructure& table) const {
    int count = 0;
    for (const CTableCell* key : GetKeyCells(table)) {
        const CTableCell& value = GetValueCell(table, *key);
        auto separators = extractedObjects->GetVertBlackSeparators().FindInRect(value.GetRect());
        // All vertical rules that cut a value are counted, so one value can add more than one. The
        // ramp ends at three.
        count += static_cast<int>(std::ranges::count_if(
            separators, [&](const CBlackSeparator* separator) { return isCutBySeparator(value, *separator); }));
    }
    return FallingQuality(count, {0, 3});
}

}
