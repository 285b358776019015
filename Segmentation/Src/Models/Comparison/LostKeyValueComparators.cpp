// What one instance loses of the tables of keys and values that the other one has.

#include "FoundLayout/FoundTextBlock.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/KeyValueTables.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include "Objects/Text/ParagraphDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

using CContext = CInstancesComparisonContext;

// Votes for each line of a heading that lies in a merged cell of the single table.
constexpr int LinesInHeaderVotes = 4;
constexpr int AlignedLineVotes = 7; // a text at the left edge of the values surely is one
constexpr int OtherLineVotes = 3;

// Whole tables

bool isContentInPlace(const CFoundTableCell& content, const CFoundTableBlock& table, const CFoundTableCell& place) {
    // The content's own rectangle is tested against the whole cell of the other table, so the
    // borders of the two tables may differ as long as no content crosses them. A cell without
    // content fits anywhere.
    return content.GetRect().IsEmpty() || table.GetCellRect(place).IncludesRect(content.GetRect());
}

// Cells are paired by their index, so both tables must list them in the same order. The test runs
// both ways, because a wide cell of one table could hold the content of a narrower cell of the
// other without the reverse being true.
bool haveSameCells(const CFoundTableBlock& a, const CFoundTableBlock& b) {
    if (a.GetCells().Size() != b.GetCells().Size())
        return false;
    for (int i = 0; i < a.GetCells().Size(); i++) {
        const CFoundTableCell& cellA = *a.GetCells()[i];
        const CFoundTableCell& cellB = *b.GetCells()[i];
        if (!isContentInPlace(cellB, a, cellA) || !isContentInPlace(cellA, b, cellB))
            return false;
    }
    return true;
}

// Counts the lines of lost tables. An instance that has none of the tables reads the page as something else.
int countLostTablesLines(const CContext&, const CInstance& instance, const CInstance& other) {
    // The text height is a divisor below, and -1 means that the two instances gave none.
    const CFoundTables tables(instance);
    const CFoundTables otherTables(other);
    const int textHeight = GetCommonTextHeight(instance, other);
    if (tables.IsEmpty() || !otherTables.HaveTwoPlainColumns() || textHeight == -1)
        return 0;
    int lostLinesCount = 0;
    int foundCount = 0;
    for (const CFoundTableBlock* otherTable : otherTables) {
        // A table counts as found when one table of the instance has the same cells, wherever the
        // two stand in their lists.
        if (std::ranges::any_of(
                tables, [&](const CFoundTableBlock* table) { return haveSameCells(*table, *otherTable); })) {
            foundCount++;
            continue;
        }
        // Heights are rounded up to whole lines: at a text height of 20, a cell 50 high counts as
        // 3 lines and one of height 0 as none.
        for (const Kst::CPtr<CFoundTableCell>& cell : otherTable->GetCells())
            lostLinesCount += (cell->GetRect().Height() + textHeight - 1) / textHeight;
    }
    // The product makes the loss 0 when no table was found and heavier the more were found. With
    // 12 lines lost, one found table gives 12 and two give 24; the lines are capped at 100 before
    // that.
    return std::min(lostLinesCount, 100) * foundCount;
}

// Rows of a table along the same gap

const CWhiteSeparator* findTallestGap(const CContext& context, const CSRect& area, const CSRect& a, const CSRect& b) {
    // Looks for the white gap that both tables may have used as their split: it must overlap both
    // split rectangles. Among several the tallest wins, as it reaches the most rows.
    auto separators = GetExtractedObjects(context).GetVertWhiteSeparators().FindInRect(area);
    const CWhiteSeparator* tallest = nullptr;
    for (const CWhiteSeparator* separator : separators) {
        const CSRect& rect = separator->GetRect();
        if (DoRectsOverlap(rect, a) && DoRectsOverlap(rect, b) &&
            (tallest == nullptr || rect.Height() > tallest->GetRect().Height()))
            tallest = separator;
    }
    return tallest;
}

// Only cells with a right split index of -1, those without a split to their right, are looked at;
// in a table of two columns these hold the values.
bool hasEmptyValue(const CFoundTableBlock& table) {
    return std::ranges::any_of(table.GetCells(), [](const Kst::CPtr<CFoundTableCell>& cell) {
        return cell->GetRightSplitIndex() == -1 && cell->GetRect().IsEmpty();
    });
}

// Counts the lines in rows that only the other table has, provided that both tables stand on the
// same gap and the gap goes on through those rows. Both tables must have a first vertical split,
// which the caller ensures with HaveTwoPlainColumns.
int countLostRowsLines(
    const CContext& context, const CFoundTableBlock& table, const CFoundTableBlock& otherTable, int textHeight) {
    const CSRect& split = table.GetVertSplit(0)->GetRect();
    const CSRect& otherSplit = otherTable.GetVertSplit(0)->GetRect();
    // An empty value in the other table puts its extra rows in doubt, and tables that do not meet
    // or are split at different places are not two readings of one table.
    if (hasEmptyValue(otherTable) || !table.GetRect().Intersects(otherTable.GetRect()) ||
        !OverlapHorizontally(split, otherSplit))
        return 0;
    const CWhiteSeparator* const gap = findTallestGap(context, otherTable.GetRect(), split, otherSplit);
    if (gap == nullptr)
        return 0;
    int linesCount = 0;
    for (const Kst::CPtr<CFoundTableCell>& cell : otherTable.GetCells()) {
        const CSRect& rect = cell->GetRect();
        // Only cells wholly above or below the instance's table are lost rows; a cell that reaches
        // into its height is not counted.
        const bool isBeyond = rect.Bottom <= table.GetRect().Top || rect.Top >= table.GetRect().Bottom;
        // Here the height is rounded down but gives at least one line: at a text height of 20, a
        // cell 45 high counts 2 and one 15 high counts 1.
        if (!rect.IsEmpty() && isBeyond && OverlapVertically(rect, gap->GetRect()))
            linesCount += std::max(rect.Height() / textHeight, 1);
    }
    return linesCount;
}

int countMissingRowsLines(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    const CFoundTables otherTables(other);
    if (!tables.HaveTwoPlainColumns() || !otherTables.HaveTwoPlainColumns())
        return 0;
    const int commonHeight = GetCommonTextHeight(instance, other);
    // Without a common text height a fixed size takes its place, at least 1 because
    // countLostRowsLines divides by it.
    const int textHeight = commonHeight == -1 ? std::max(ToPixels(context, 4), 1) : commonHeight;
    int linesCount = 0;
    for (const CFoundTableBlock* table : tables) {
        // Every pair is tried; countLostRowsLines answers 0 for tables that do not meet.
        for (const CFoundTableBlock* otherTable : otherTables)
            linesCount += countLostRowsLines(context, *table, *otherTable, textHeight);
    }
    return linesCount;
}

// Values beside the table

const CFoundTableBlock& getTopTable(const CFoundTables& tables) {
    // There must be at least one table, or the end of the list would be dereferenced; the caller
    // tests that for both instances. The first star takes the iterator's element, the second the
    // table it points to.
    return **std::ranges::min_element(tables,
        [](const CFoundTableBlock* a, const CFoundTableBlock* b) { return a->GetRect().Top < b->GetRect().Top; });
}

// Whether a visible line parts the text from the table. Text that ends above the table is tested
// against the top border and any other against the bottom one, so the text must not lie beside the
// rows. A table without that border is not divided from it.
bool isDividedFromTable(const CFoundTableBlock& table, const CSRect& text) {
    const CSplitPoint* const border =
        text.Bottom < table.GetRect().Top ? table.GetTopBorder() : table.GetBottomBorder();
    return border != nullptr && border->CoversInterval(text.Left, text.Right, Kst::rational(3, 10), ExplicitKinds);
}

bool isAlignedWithValue(const CFoundTableBlock& table, int left, int tolerance) {
    return std::ranges::any_of(table.GetCells(), [&](const Kst::CPtr<CFoundTableCell>& cell) {
        return !IsKeyCell(*cell) && std::abs(cell->GetRect().Left - left) < tolerance;
    });
}

// Estimates the lines from the words alone: their widths are added up and divided by the width of
// the rectangle, rounded up. Words 450 wide in total in a rectangle 200 wide give 3 lines. Words
// that stick out are left out, and the rectangle must have a width.
int countTextLines(const CContext& context, const CSRect& rect) {
    auto words = GetExtractedObjects(context).GetWordFragments().FindInRect(rect);
    int width = 0;
    for (const CWordFragment* word : words)
        width += rect.IncludesRect(word->GetRect()) ? word->GetRect().Width() : 0;
    return width > 0 ? (width + rect.Width() - 1) / rect.Width() : 0;
}

// Looks for texts that the instance leaves outside its topmost table while the topmost table of
// the other one holds them in its value column. Both must have the same number of tables, so that
// the two topmost ones can be taken for the same table.
int countLostValuesLines(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    const CFoundTables otherTables(other);
    if (tables.IsEmpty() || tables.Size() != otherTables.Size() || !tables.HaveTwoPlainColumns() ||
        !otherTables.HaveTwoPlainColumns())
        return 0;
    const CFoundTableBlock& table = getTopTable(tables);
    const CFoundTableBlock& otherTable = getTopTable(otherTables);
    // The splits must share some width, and the other table may have at most one row border more
    // than the instance's.
    if (!OverlapHorizontally(table.GetVertSplit(0)->GetRect(), otherTable.GetVertSplit(0)->GetRect()) ||
        otherTable.GetHorzSplitsCount() > table.GetHorzSplitsCount() + 1)
        return 0;
    int votes = 0;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance, FBT_Text)) {
        // The rectangle is shrunk so that a text which only just touches a border or a row is not
        // judged by that. A text too small for this becomes empty and is skipped.
        CSRect rect = block->GetRect();
        rect.DeflateRect(ToPixels(context, Kst::rational(3, 2)));
        const bool isBesideRows = rect.Bottom >= table.GetRect().Top && rect.Top <= table.GetRect().Bottom;
        // The text must lie above or below the instance's table, wholly inside the other table and
        // to the right of its split.
        if (rect.IsEmpty() || isBesideRows || !otherTable.GetRect().IncludesRect(rect) ||
            rect.Left <= otherTable.GetVertSplitPosition(0) ||
            Kst::ClassCast<const CFoundTextBlock>(block).IsVertical() || isDividedFromTable(table, rect))
            continue;
        const bool isAligned = isAlignedWithValue(otherTable, rect.Left, ToPixels(context, 4));
        // Two lines at the left edge of the values give 14 votes, elsewhere 6.
        votes += countTextLines(context, rect) * (isAligned ? AlignedLineVotes : OtherLineVotes);
    }
    return votes;
}

// A heading between two tables that the instance reads as one

const CTableStructure* findNearestTable(const CTableStructures& tables, const CSRect& paragraph, bool isAbove) {
    // A distance of 0 or less means that the table touches or overlaps the paragraph, or lies on
    // its other side; such a table is passed over. Null means that none lies on the wanted side.
    const CTableStructure* nearest = nullptr;
    int minDistance = INT_MAX;
    for (const CTableStructure* table : tables) {
        const int distance = isAbove ? paragraph.Top - table->GetBottom() : table->GetTop() - paragraph.Bottom;
        if (distance > 0 && distance < minDistance) {
            minDistance = distance;
            nearest = table;
        }
    }
    return nearest;
}

// A cell is merged when it spans more than one column of the grid. The line must lie wholly inside
// it.
bool isInMergedCell(const CFoundTableBlock& table, const CSRect& line) {
    return std::ranges::any_of(table.GetCells(), [&](const Kst::CPtr<CFoundTableCell>& cell) {
        const CGridRange range = table.GetCellGridPosition(*cell);
        return range.LastColumn > range.FirstColumn && table.GetCellRect(*cell).IncludesRect(line);
    });
}

// Rates headings that the other instance, a form, keeps between two of its tables while the
// instance draws them into one table. It is a loss only where that table has had to put the
// heading into a merged cell.
int rateHeadersInTable(const CContext&, const CInstance& instance, const CInstance& other) {
    const CKeyValuePageInstance* const form = FindModelInstance<CKeyValuePageInstance>(&other);
    if (form == nullptr)
        return 0;
    CTableStructures formTables;
    form->GetTableStructures(formTables);
    const CFoundTables tables(instance);
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    form->GetObjects(objects);
    int votes = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        const CTableStructure* const above = findNearestTable(formTables, object->GetRect(), true);
        const CTableStructure* const below = findNearestTable(formTables, object->GetRect(), false);
        if (above == nullptr || below == nullptr)
            continue;
        // The table must reach both neighbours of the paragraph, which shows that it has joined
        // them. One with a drawn left or right border is left alone, since a frame is good
        // evidence for a single table.
        const auto* const table = std::ranges::find_if(tables, [&](const CFoundTableBlock* candidate) {
            return !IsDrawn(candidate->GetLeftBorder()) && !IsDrawn(candidate->GetRightBorder()) &&
                candidate->GetRect().Intersects(above->GetRect()) && candidate->GetRect().Intersects(below->GetRect());
        });
        if (table == tables.end())
            continue;
        // Lines are tested one by one, so three heading lines in merged cells give 12 votes and a
        // line split between columns gives none.
        for (const Kst::CPtr<CLineDocumentModelObject>& line :
            Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines()) {
            if (isInMergedCell(**table, line->GetKernelRect()))
                votes += LinesInHeaderVotes;
        }
    }
    return votes;
}

}

// The rate counts what the instance has lost, so the sign is turned to make a greater loss speak
// against it. The three comparators below do the same.
int CompareByLostKeyValueTables(const CInstancesComparison& comparison) {
    return -CompareRates<countLostTablesLines>(comparison);
}
int CompareByPartiallyFoundKeyValueTable(const CInstancesComparison& comparison) {
    return -CompareRates<countMissingRowsLines>(comparison);
}
int CompareByLostValueParts(const CInstancesComparison& comparison) {
    return -CompareRates<countLostValuesLines>(comparison);
}
int CompareByTwoKeyValuesAndHeaderBetweenInsideSingleTable(const CInstancesComparison& comparison) {
    return -CompareRates<rateHeadersInTable>(comparison);
}

}
