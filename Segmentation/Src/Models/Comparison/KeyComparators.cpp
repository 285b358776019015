// What speaks for and against the keys of a form.

#include "Models/Comparison/ComparisonTools.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/KeyValueTables.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Objects/Text/LineTools.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <SeparatorVariant.h>
#include <TextLayer.h>
#include <XTools.h>

namespace Folian {

namespace {

using CContext = CInstancesComparisonContext;

constexpr CQuality EmptyKeyUnderTextQuality = 102;

// Colons

// Whether the text layer has a colon among the letters that lie in the words of the line.
bool hasColonLetter(const CContext& context, const CLineFragment& line) {
    bool isFound = false;
    for (const Kst::CPtr<CWordFragment>& word : line.GetWordFragments()) {
        ForEachCharacter(*word, *context.Context.GetPageObjects(),
            [&](const CXCharacter& character) { isFound |= character.Char == u':'; });
    }
    return isFound;
}

// Whether the key ends with a colon. The last line of the last row of text decides.
bool endsWithColon(const CContext& context, const CTableCell& key) {
    Kst::CArray<const CLineFragment*> lines;
    for (const CLineFragment* line : key.GetLines())
        lines.Add(line);
    lines.QuickSort([](const CLineFragment* a, const CLineFragment* b) { return a->GetBottom() < b->GetBottom(); });
    const CLineFragment* last = lines.Last();
    for (int i = lines.Size() - 2; i >= 0 && HaveOverlappingKernels(*lines[i], *last); i--) {
        if (last->GetRight() < lines[i]->GetLeft())
            last = lines[i];
    }
    return context.Context.IsDigitalPage() ? hasColonLetter(context, *last) : LineEndsWithColon(*last);
}

long long sumTextAreas(const Kst::CArray<const CTableCell*>& cells) {
    long long area = 0;
    for (const CTableCell* cell : cells)
        area += cell->GetLinesRect().Area();
    return area;
}

int rateColons(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CTableStructures tables = GetKeyValueTables(instance);
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    long long keysArea = 0;
    long long valuesArea = 0;
    int keysCount = 0;
    int colonsCount = 0;
    for (const CTableStructure* table : tables) {
        if (IsCoveredByOther(table->GetRect(), otherBlocks))
            return 0;
        const CTableSplitPoint* const split = FindKeyValueSplit(*table);
        if (split == nullptr)
            continue;
        const long long tableKeysArea = sumTextAreas(split->GetSegments().CellsBefore);
        keysArea += tableKeysArea;
        if (tableKeysArea > 0)
            valuesArea += sumTextAreas(split->GetSegments().CellsAfter);
        for (const CTableCell* key : split->GetSegments().CellsBefore) {
            if (key->GetLines().IsEmpty())
                continue;
            keysCount++;
            colonsCount += endsWithColon(context, *key);
        }
    }
    if (keysArea == 0 || keysCount == 0)
        return 0;
    const CQuality valuesQuality = RisingQuality(Kst::rational(valuesArea, keysArea), {0, 3});
    const CQuality colonsQuality =
        RisingQuality(Kst::rational(colonsCount, keysCount), {Kst::rational(1, 2), Kst::rational(1)});
    return ToVotes(colonsQuality * valuesQuality, 50);
}

// White columns through keys

bool isFramed(const CTableStructure& table) {
    return std::all_of(std::begin(TableCellSides), std::end(TableCellSides), [&table](TTableCellSide side) {
        const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
        return border != nullptr && !border->GetSplitPoint().GetPartsRect(ExplicitKinds).IsEmpty();
    });
}

bool dividesLines(const CWhiteSeparator& separator, const CTableCell& key) {
    const CSRect& rect = separator.GetRect();
    bool hasLeftLine = false;
    bool hasRightLine = false;
    for (const CLineFragment* line : key.GetLines()) {
        if (!OverlapVertically(line->GetRect(), rect))
            continue;
        const bool isLeft = (line->GetLeft() + line->GetRight()) / 2 < (rect.Left + rect.Right) / 2;
        (isLeft ? hasLeftLine : hasRightLine) = true;
    }
    return hasLeftLine && hasRightLine;
}

int rateWhiteSeparatorsInKeys(const CContext&, const CInstance& instance, const CInstance& other) {
    if (GetCommonTextHeight(instance, other) == -1)
        return 0;
    Kst::CArray<const CKeyValuePageInstance*> forms;
    CollectModelInstances(instance, forms);
    int count = 0;
    for (const CKeyValuePageInstance* form : forms) {
        CTableStructures tables;
        form->GetTableStructures(tables);
        for (const CTableStructure* table : tables) {
            if (isFramed(*table))
                continue;
            const CTableSplitPoint* const split = FindKeyValueSplit(*table);
            Kst::Check(split != nullptr);
            const Kst::CArray<const CTableCell*>& keys = split->GetSegments().CellsBefore;
            auto separators =
                form->GetPageObjects()->GetExtractedObjects()->GetVertWhiteSeparators().FindInRect(table->GetRect());
            for (const CWhiteSeparator* separator : separators) {
                count += std::ranges::any_of(
                    keys, [separator](const CTableCell* key) { return dividesLines(*separator, *key); });
            }
        }
    }
    return std::min(count, 2) * 50;
}

// Empty first keys

bool hasBlockAboveKeys(const CContext& context, const CSRect& keys, const CLeafBlocks& blocks) {
    const int margin = ToPixels(context, Kst::rational(3, 2));
    return std::ranges::any_of(blocks, [&](const Kst::CPtr<const CFoundBlock>& block) {
        const CSRect& rect = block->GetRect();
        return rect.Top + margin < keys.Top && keys.Left + margin < rect.Right && rect.Left < keys.Right - margin;
    });
}

bool hasObjectAboveKeys(const CInstance& form, const CSRect& keys) {
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    form.GetObjects(objects);
    return std::ranges::any_of(objects, [&keys](const Kst::CPtr<CDocumentModelObject>& object) {
        return object->GetTop() < keys.Top && OverlapHorizontally(object->GetRect(), keys);
    });
}

// Rates a table whose first key is empty. The text above may hold the key that is missing.
CQuality rateEmptyFirstKey(const CContext& context, const CInstance& form, const CTableStructure& table,
    const CLeafBlocks& otherBlocks, int textHeight) {
    const CSRect& rect = table.GetRect();
    const CSRect keys(rect.Left, rect.Top, FindKeyValueSplit(table)->GetPosition(), rect.Bottom);
    CQuality quality = hasObjectAboveKeys(form, keys) && hasBlockAboveKeys(context, keys, otherBlocks)
        ? EmptyKeyUnderTextQuality
        : CQuality::BestQuality;
    for (const Kst::CPtr<const CFoundBlock>& block : otherBlocks) {
        if (block->GetType() == FBT_Text && block->GetRect().Bottom <= rect.Top &&
            OverlapHorizontally(block->GetRect(), rect)) {
            quality = quality * FallingQuality(rect.Top - block->GetRect().Bottom, {textHeight, 20 * textHeight});
        }
    }
    return quality;
}

int rateEmptyFirstKeys(const CContext& context, const CInstance& instance, const CInstance& other) {
    const int textHeight = GetCommonTextHeight(instance, other);
    if (textHeight == -1)
        return 0;
    const CLeafBlocks otherBlocks = GetLeafBlocks(other);
    Kst::CArray<const CKeyValuePageInstance*> forms;
    CollectModelInstances(instance, forms);
    CQuality quality = CQuality::BestQuality;
    for (const CKeyValuePageInstance* form : forms) {
        CTableStructures tables;
        form->GetTableStructures(tables);
        for (const CTableStructure* table : tables) {
            const CTableSplitPoint* const split = FindKeyValueSplit(*table);
            Kst::Check(split != nullptr);
            if (split->GetSegments().CellsBefore.First()->GetContentRect().IsEmpty())
                quality = quality * rateEmptyFirstKey(context, *form, *table, otherBlocks, textHeight);
        }
    }
    return ToVotes(GetOppositeQuality(quality), 80);
}

int rateEmptyKeys(const CContext&, const CInstance& instance, const CInstance&) {
    const CFoundTables tables(instance);
    if (!tables.HaveTwoPlainColumns())
        return 0;
    const auto count = std::ranges::count_if(tables, [](const CFoundTableBlock* table) {
        return CountExplicitBorders(*table) == 0 &&
            std::ranges::any_of(table->GetCells(), [](const Kst::CPtr<CFoundTableCell>& cell) {
                return IsKeyCell(*cell) && cell->GetTopSplitIndex() == -1 && cell->GetRect().IsEmpty();
            });
    });
    return count >= 2 ? 100 : 0;
}

// Rules in keys

int rateVertSeparatorsInKeys(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    if (!tables.HaveTwoPlainColumns() || tables.IsAnyCoveredBy(other))
        return 0;
    int count = 0;
    for (const CFoundTableBlock* table : tables) {
        for (const Kst::CPtr<CFoundTableCell>& cell : table->GetCells()) {
            if (!IsKeyCell(*cell))
                continue;
            const CSRect& rect = cell->GetRect();
            Kst::CArray<CSeparatorVariant> separators;
            CollectSeparatorVariantsOfSecondSet(
                GetExtractedObjects(context), rect, {SK_Black, SK_Dotted, SK_Gradient}, separators);
            count += static_cast<int>(std::ranges::count_if(separators, [&rect](const CSeparatorVariant& separator) {
                return rect.Left <= separator.GetLeft() && separator.GetRight() <= rect.Right;
            }));
        }
    }
    return count <= 1 ? 0 : count == 2 ? 50 : 100;
}

// Keys that the other instance joins

int countTextLines(const CContext& context, const CSRect& rect) {
    const int margin = ToPixels(context, 1);
    auto words = GetExtractedObjects(context).GetWordFragments().FindInRect(rect);
    Kst::CArray<CShortInterval> rows;
    for (const CWordFragment* word : words) {
        const CSRect kernel = word->CalculateRoughKernelRect();
        if (word->GetSecondQuality() < word->GetQuality() && !kernel.IsEmpty())
            rows.Add(CShortInterval(kernel.Top + margin, kernel.Bottom - margin));
    }
    RemoveEmptyIntervals(rows);
    MergeIntervals(rows, 0);
    return rows.Size();
}

const CFoundTableCell* findCellBelow(const CFoundTableBlock& table, const CFoundTableCell& cell) {
    for (const Kst::CPtr<CFoundTableCell>& other : table.GetCells()) {
        if (cell.GetBottomSplitIndex() != -1 && other->GetTopSplitIndex() == cell.GetBottomSplitIndex() &&
            other->GetLeftSplitIndex() == cell.GetLeftSplitIndex() &&
            other->GetRightSplitIndex() == cell.GetRightSplitIndex())
            return other.Ptr();
    }
    return nullptr;
}

// Whether two keys that surely are two lie in one text block of the other instance.
bool areKeysMerged(
    const CContext& context, const CSRect& upper, const CSRect& lower, const CLeafBlocks& otherTexts, int textHeight) {
    if (upper.IsEmpty() || lower.IsEmpty() || lower.Top - upper.Bottom <= textHeight)
        return false;
    const CSRect rect = UniteRects(upper, lower);
    if (std::ranges::none_of(otherTexts,
            [&rect](const Kst::CPtr<const CFoundBlock>& block) { return block->GetRegion()->ContainsRect(rect); }))
        return false;
    const int upperLines = countTextLines(context, upper);
    const int lowerLines = countTextLines(context, lower);
    return (upperLines > 1 || lowerLines > 1) && upperLines < 4 && lowerLines < 4;
}

int rateKeysOfTable(
    const CContext& context, const CFoundTableBlock& table, const CLeafBlocks& otherTexts, int textHeight) {
    CSRect keysRect;
    CSRect valuesRect;
    long long keysArea = 0;
    long long valuesArea = 0;
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        (IsKeyCell(*cell) ? keysRect : valuesRect).UnionRect(cell->GetRect());
        (IsKeyCell(*cell) ? keysArea : valuesArea) += cell->GetRect().Area();
    }
    // Much less text on the right: then that is the column of keys.
    const bool areKeysRight = valuesArea * 3 < keysArea;
    int pairsCount = 0;
    int mergedCount = 0;
    for (const Kst::CPtr<CFoundTableCell>& cell : table.GetCells()) {
        if (areKeysRight ? cell->GetRightSplitIndex() != -1 : !IsKeyCell(*cell))
            continue;
        if (const CFoundTableCell* const below = findCellBelow(table, *cell)) {
            pairsCount++;
            mergedCount += areKeysMerged(context, cell->GetRect(), below->GetRect(), otherTexts, textHeight);
        }
    }
    if (pairsCount < 2 || keysRect.IsEmpty() || valuesRect.IsEmpty())
        return 0;
    const CQuality mergedQuality =
        RisingQuality(Kst::rational(mergedCount, pairsCount), {Kst::rational(7, 10), Kst::rational(1)});
    const CQuality gapQuality = RisingQuality(valuesRect.Left - keysRect.Right, {2 * textHeight, 5 * textHeight});
    return ToVotes(gapQuality * mergedQuality, 50);
}

int rateMergedKeys(const CContext& context, const CInstance& instance, const CInstance& other) {
    const CFoundTables tables(instance);
    const int textHeight = GetCommonTextHeight(instance, other);
    if (!tables.HaveTwoPlainColumns() || textHeight == -1)
        return 0;
    const CLeafBlocks otherTexts = GetLeafBlocks(other, FBT_Text);
    int votes = 0;
    for (const CFoundTableBlock* table : tables)
        votes += rateKeysOfTable(context, *table, otherTexts, textHeight);
    return votes;
}

}

int CompareByColonsInKey(const CInstancesComparison& comparison) {
    return CompareRates<rateColons>(comparison);
}
int CompareByWhiteSeparatorsInKey(const CInstancesComparison& comparison) {
    return -CompareRates<rateWhiteSeparatorsInKeys>(comparison);
}
int CompareByEmptyFirstKeyInKeyValueTable(const CInstancesComparison& comparison) {
    return -CompareRates<rateEmptyFirstKeys>(comparison);
}
int CompareByMoreThanOneEmptyKey(const CInstancesComparison& comparison) {
    return -CompareRates<rateEmptyKeys>(comparison);
}
int CompareByVertSeparatorsInKey(const CInstancesComparison& comparison) {
    return -CompareRates<rateVertSeparatorsInKeys>(comparison);
}
int CompareByMergedKeys(const CInstancesComparison& comparison) {
    return CompareRates<rateMergedKeys>(comparison);
}

}
