// A narrow column of keys looks like marginal notes beside a text. What tells them apart: the rows of the values.

#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/KeyValueTables.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyCells.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <QualityRamps.h>

namespace Folian {

namespace {

// Floor for the factor of a single key. A key that starts far below its value weakens the product
// in rateKeyTops by a bounded step instead of deciding the result alone.
constexpr CQuality MinKeyPlaceQuality = 768;
const Kst::rational MinRowGap(5, 2); // in gaps between the lines of a value
const Kst::rational MinKeyGap(1, 5); // in text heights
const Kst::rational GoodKeyGap(5, 2);

// Rates one table by how well it reads as keys with values. It holds a reference to the table and
// plain pointers to its cells, so the table must outlive it.
class CFormRating {
public:
    CFormRating(const CTableStructure& table, bool isDigitalPage)
        : table(table), isDigitalPage(isDigitalPage), textHeight(table.GetTextHeight()), keys(GetKeyCells(table)) {}

    CQuality Rate() const {
        // The limits below are multiples of the text height, so without one there is no scale to
        // rate by.
        if (textHeight == -1)
            return CQuality::WorstQuality;
        // The factors multiply, so a weak one is not made up for by strong ones.
        return rateKeyTops() * (rateKeyGap() * rateRows() * rateKeysSize());
    }

private:
    const CTableStructure& table;
    const bool isDigitalPage;
    const int textHeight;
    const Kst::CArray<const CTableCell*> keys;

    // A key is a cell that reaches the left side of the table. The cells of all other columns
    // count as values.
    bool isKey(const CTableCell& cell) const { return IsSameRectSide(cell.GetRect(), table.GetRect(), TCS_Left); }
    // The choice of rectangle must match the choice of line info in findLinesGap, as rateRows
    // compares gaps from both.
    CSRect getTextRect(const CTableCell& cell) const {
        return isDigitalPage ? cell.GetKernelRect() : cell.GetLinesRect();
    }
    template <class TAction> void forEachValue(TAction action) const {
        const CTableCellsStructure& cells = table.GetCells();
        for (const CTableCell* cell = cells.GetFirstCell(); cell != nullptr; cell = cells.GetNextCell(*cell)) {
            if (!isKey(*cell))
                action(*cell);
        }
    }

    // The median over the lines of all values, -1 when each is a single line.
    int findLinesGap() const {
        Kst::CArray<CWeightedValue> gaps;
        forEachValue([&](const CTableCell& value) {
            const CTableCellLinesInfo& info = isDigitalPage ? value.GetKernelLinesInfo() : value.GetLinesInfo();
            // Each value weighs as much as it has lines. One value of ten lines with a gap of 4
            // outweighs three values of two lines with a gap of 9, ten to six, so the median is 4.
            if (info.MedianInterlineDistance != -1)
                gaps.Add({info.MedianInterlineDistance, info.LinesCount});
        });
        return gaps.IsEmpty() ? -1 : CalculateWeightedMedian(gaps);
    }

    // Values stand further apart than the lines of each.
    CQuality rateRows() const {
        const int linesGap = findLinesGap();
        // This test comes before the one for a single row, so a one-row table gets the best
        // quality only if some value has at least two lines.
        if (linesGap == -1)
            return CQuality::WorstQuality;
        if (table.GetRowsCount() == 1)
            return CQuality::BestQuality;
        int count = 0;
        int closeCount = 0;
        forEachValue([&](const CTableCell& value) {
            // Values at the bottom have no next one to measure to.
            if (table.GetCells().GetNeighboursCount(value, TCS_Bottom) == 0)
                return;
            const CTableCell& next = table.GetCells().GetSingleNeighbour(value, TCS_Bottom);
            const int gap = getTextRect(next).Top - getTextRect(value).Bottom;
            // Values whose text overlaps vertically are left out of both counts, so they neither
            // help nor harm.
            if (gap < 0)
                return;
            count++;
            // With 4 pixels between lines the limit is 10: a gap of 9 counts as close, one of 10
            // does not.
            closeCount += gap < MinRowGap * linesGap;
        });
        // The quality falls from the best with no close pair to the worst when all pairs are
        // close. The test for zero keeps the range from being empty.
        return count == 0 ? CQuality::WorstQuality : FallingQuality(closeCount, {0, count});
    }

    // A key begins where its value does.
    CQuality rateKeyTops() const {
        CQuality quality = CQuality::BestQuality;
        for (const CTableCell* key : keys) {
            if (!HasText(*key))
                continue;
            const CTableCell& value = GetValueCell(table, *key);
            const int top = value.GetLinesRect().Top;
            // With a text height of 20 and a value 50 high whose text starts at 100, a key may
            // start as low as 121 without loss, and the quality reaches its lowest at 192. A key
            // that starts above its value loses nothing.
            const CQuality keyQuality = FallingQuality(
                key->GetLinesRect().Top, {top + 1 + textHeight, top + value.GetRect().Height() + 2 * textHeight + 2});
            quality = quality * std::max(keyQuality, MinKeyPlaceQuality);
        }
        return quality;
    }

    // Negative when the key's text reaches over the start of the value. rateKeyGap raises that to
    // zero, while rateKeysSize takes it as close.
    int getGap(const CTableCell& key) const {
        return GetValueCell(table, key).GetLinesRect().Left - key.GetLinesRect().Right;
    }

    CQuality rateKeyGap() const {
        if (keys.IsEmpty())
            return CQuality::WorstQuality;
        // The closest pair decides, because a column of notes keeps its distance along its whole
        // height. There is at least one key here, so the start value does not survive.
        int minGap = INT_MAX;
        for (const CTableCell* key : keys)
            minGap = std::min(minGap, std::max(getGap(*key), 0));
        // With a text height of 20, a gap of 4 or less is the worst and one of 50 or more the
        // best. Rounding up keeps the two limits apart even for tiny text.
        return RisingQuality(
            minGap, {(MinKeyGap * textHeight).RoundAwayFromZero(), (GoodKeyGap * textHeight).RoundAwayFromZero()});
    }

    // Short labels close to their values are no marginal notes, but no proof of a form either.
    CQuality rateKeysSize() const {
        const auto count = std::ranges::count_if(keys, [this](const CTableCell* key) {
            const CSRect& text = key->GetLinesRect();
            return key->GetLinesInfo().LinesCount == 1 && text.Width() < (isDigitalPage ? 4 : 9) * text.Height() &&
                getGap(*key) < (isDigitalPage ? 3 : 5) * textHeight;
        });
        return keys.IsEmpty() ? CQuality::BestQuality : FallingQuality(static_cast<int>(count), {0, keys.Size()});
    }
};

// A lone row with nothing in its key has no key to rate, so rateForm drops such a table.
bool isEmptyFirstRow(const CTableStructure& table) {
    const CTableCell& key = GetFirstKeyCell(table);
    return table.GetRowsCount() == 1 && key.GetContentRect().IsEmpty() && !HasText(key);
}

// Votes for a form whose tables the other instance lacks, at most 27. Zero means that the question
// does not arise.
int rateForm(const CInstancesComparisonContext& context, const CInstance& instance, const CInstance& other) {
    const CKeyValuePageInstance* const form = FindModelInstance<CKeyValuePageInstance>(&instance);
    if (form == nullptr)
        return 0;
    CFoundTables foundTables(instance);
    // The columns are tested on all found tables, before those that the other instance also has
    // are removed.
    if (!foundTables.HaveTwoPlainColumns())
        return 0;
    foundTables.RemoveCoveredBy(other);
    CTableStructures tables;
    form->GetTableStructures(tables);
    RemoveIf(tables, [](const CTableStructure* table) { return isEmptyFirstRow(*table); });
    // What is left of the found tables only opens the way. The rating below goes over all
    // remaining tables of the form, covered or not.
    if (foundTables.IsEmpty() || tables.IsEmpty())
        return 0;
    CQuality quality = CQuality::BestQuality;
    for (const CTableStructure* table : tables)
        quality = quality * CFormRating(*table, context.Context.IsDigitalPage()).Rate();
    return ToVotes(quality, 27);
}

}

int CompareByFalseMarginOnKeyValue(const CInstancesComparison& comparison) {
    return CompareRates<rateForm>(comparison);
}

}
