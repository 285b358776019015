// A form, where the other instance reads text: as one column, several columns, text with marginal notes or areas.

#include "Finders/Conflicts/TableVsListConflictResolver.h"
#include "FoundLayout/FoundTextBlock.h"
#include "Models/Columns/MarginTextDocumentModelInstance.h"
#include "Models/Columns/MultyColumnDocumentModelInstance.h"
#include "Models/Columns/SingleColumnDocumentModelInstance.h"
#include "Models/Comparison/ComparisonTools.h"
#include "Models/Comparison/KeyValueComparators.h"
#include "Models/Comparison/KeyValueTables.h"
#include "Models/CompoundPage/CompoundPageDocumentModelInstance.h"
#include "Models/Framework/ModelInstances.h"
#include "Models/KeyValue/KeyCells.h"
#include "Models/KeyValue/KeyValuePageInstance.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <ExtractedObjects.h>
#include <FuzzyInterval.h>
#include <LanguageKind.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

using CContext = CInstancesComparisonContext;
using CRects = Kst::CArray<CSRect>;

// Part of a border's or split's length that separators must cover before it counts as drawn.
const Kst::rational MinExplicitShare(2, 3);
// Returned by rateColumns when the count of columns alone decides.
constexpr int ManyColumnsVotes = 16;

// Chooses the optional checks of rateTable. rateForm sets them by the kind of page the form is
// compared with, while row splits are rated in any case.
struct CCriteria {
    bool ByAlignment = false;
    bool ByExplicitColumns = false;
    bool ByHeader = false;
};

// Collects the rectangles of tables and tables of contents.
CRects getTableRects(const CInstance& instance) {
    CRects rects;
    for (const Kst::CPtr<const CFoundBlock>& block : GetLeafBlocks(instance)) {
        const auto* const text = Kst::TryCast<const CFoundTextBlock>(block);
        if (block->GetType() == FBT_Table || (text != nullptr && text->GetKind() == FTK_TableOfContents))
            rects.Add(block->GetRect());
    }
    return rects;
}

// Whether the other instance has a table there as well.
bool isCovered(const CSplitPoint& rowSplit, const CRects& tables) {
    const CSRect& rect = rowSplit.GetRect();
    // Across, a mere overlap is enough, but the split must lie inside the table from top to
    // bottom. A split from 100 to 110 is covered by a table from 90 to 300, but not by one from
    // 105 to 300.
    return std::ranges::any_of(tables, [&rect](const CSRect& table) {
        return OverlapHorizontally(table, rect) && table.Top <= rect.Top && rect.Bottom <= table.Bottom;
    });
}

// Takes null for a missing border. Only black separators count here, unlike for rows, where all of
// ExplicitKinds do. The callers add the result up as 0 or 1.
bool isExplicitColumnBorder(const CTableSplitPoint* border) {
    return border != nullptr &&
        border->GetSplitPoint().CoversInterval(border->GetSplitPoint().GetTop(), border->GetSplitPoint().GetBottom(),
            MinExplicitShare, SPK_BlackSeparator);
}

// Both rows at the split need exactly two cells with content. Next to an empty cell the height of
// the split says little about the distance between rows.
bool isBetweenFullRows(const CTableSplitPoint& split) {
    const CTableSplitSegments& segments = split.GetSegments();
    const auto isFull = [](const Kst::CArray<const CTableCell*>& cells) {
        return cells.Size() == 2 && !cells[0]->GetContentRect().IsEmpty() && !cells[1]->GetContentRect().IsEmpty();
    };
    return isFull(segments.CellsBefore) && isFull(segments.CellsAfter);
}

// Rates the splits between rows that the other instance does not explain by a table of its own.
// Drawn lines and wide gaps speak for the form.
int rateRowSplits(const CTableStructure& table, const CRects& otherTables, bool isCjk) {
    const int textHeight = table.GetTextHeight();
    // For a text height of 20 this is 40 in CJK text and 31 otherwise.
    const int wideGap = isCjk ? 2 * textHeight : 3 * textHeight / 2 + 1;
    const Kst::CPointerArray<CTableSplitPoint>& splits = table.GetGrid().GetHorzSplits();
    int votes = 0;
    int wideCount = 0;
    for (const CTableSplitPoint* split : splits) {
        const CSplitPoint& splitPoint = split->GetSplitPoint();
        if (isCovered(splitPoint, otherTables))
            continue;
        // Comes before the test for full rows, so a drawn line counts even beside an empty cell.
        if (splitPoint.CoversInterval(table.GetLeft(), table.GetRight(), MinExplicitShare, ExplicitKinds))
            votes += 3;
        if (!isBetweenFullRows(*split))
            continue;
        const int gap = splitPoint.GetRect().Height();
        wideCount += gap > wideGap;
        // With a text height of 20 outside CJK, a gap of 35 gives one vote and a gap of 45 two. In
        // CJK text both limits are 40, so a gap gives two votes or none.
        votes += (gap > wideGap) + (gap > 2 * textHeight);
    }
    // A bonus when every split is wide: five splits give 3 votes. A split that was skipped above
    // is missing from wideCount, so a single covered one rules the bonus out. Without splits it is
    // zero.
    if (wideCount == splits.Size())
        votes += (splits.Size() + 1) / 2;

    int uncoveredCount = 0;
    for (TTableCellSide side : {TCS_Top, TCS_Bottom}) {
        const CTableSplitPoint* const border = table.GetGrid().GetBorder(side);
        // The frame counts only if both the top and the bottom are drawn. If either fails, the
        // votes so far are returned and the other border gains nothing.
        if (border == nullptr ||
            !border->GetSplitPoint().CoversInterval(
                border->GetSplitPoint().GetLeft(), border->GetSplitPoint().GetRight(), MinExplicitShare, ExplicitKinds))
            return votes;
        uncoveredCount += !isCovered(border->GetSplitPoint(), otherTables);
    }
    // Up to 4 more votes, 2 for each drawn border outside the other instance's tables.
    return votes + 2 * uncoveredCount;
}

// Rates whether values start beside their keys. Tables of another model get zero, and a key-value
// table without a split or a text height gets a small penalty.
int rateAlignment(const CTableStructure& table) {
    const int height = table.GetTextHeight();
    const CTableSplitPoint* const split = FindKeyValueSplit(table);
    if (table.GetModel() != TSM_KeyValueTableModel)
        return 0;
    if (split == nullptr)
        return -2;
    if (height == -1)
        return -1;
    int votes = 0;
    for (const CTableCell* key : split->GetSegments().CellsBefore) {
        if (!HasText(*key))
            continue;
        // A key without exactly one neighbour on its right costs a vote, and it must not reach the
        // lookup of its value below.
        if (table.GetCells().GetNeighboursCount(*key, TCS_Right) != 1) {
            votes--;
            continue;
        }
        const CTableCell& value = GetValueCell(table, *key);
        const CSRect& rect = key->GetLinesRect();
        if (HasText(value)) {
            // For a key from 100 to 120 and a text height of 20, a value that starts between 80
            // and 130 fits fully, and one at 60 or 160 not at all. A full fit gives 1 vote, a
            // complete miss takes 3.
            const CFuzzyIntervalBase<int> place(rect.Top - 2 * height, rect.Top - height,
                (rect.Top + rect.Bottom) / 2 + height, rect.Bottom + 2 * height);
            votes += ToVotes(place.CalculateQuality(value.GetLinesRect().Top), 4) - 3;
        }
    }
    // Only the gain is capped. Ten well placed values still give 3 votes, but each misplaced one
    // keeps pulling the sum down.
    return std::min(votes, 3);
}

int rateTable(const CTableStructure& table, const CRects& otherTables, bool isCjk, const CCriteria& criteria) {
    const CTableGridStructure& grid = table.GetGrid();
    int votes = rateRowSplits(table, otherTables, isCjk);
    if (criteria.ByAlignment)
        votes += rateAlignment(table);
    if (criteria.ByExplicitColumns) {
        // A drawn outer border gives one vote and a drawn split between columns two, since a frame
        // can also stand around plain text.
        votes += isExplicitColumnBorder(grid.GetLeftBorder()) + isExplicitColumnBorder(grid.GetRightBorder());
        for (const CTableSplitPoint* split : grid.GetVertSplits())
            votes += 2 * isExplicitColumnBorder(split);
    }
    // A header gives between -8 and 12 votes depending on the table's quality, so a header on a
    // poor table counts against the form.
    if (criteria.ByHeader && table.GetTopHeaderRowsCount() > 0)
        votes += ToVotes(table.GetQualityRef(), 20) - 8;
    const auto newSplitsCount = static_cast<int>(std::ranges::count_if(grid.GetHorzSplits(),
        [&](const CTableSplitPoint* split) { return !isCovered(split->GetSplitPoint(), otherTables); }));
    // Rewards the number of rows that only the form finds. One new split gives nothing, two give 1
    // vote, and from fourteen on the limit of 5 is reached.
    return votes + std::min((newSplitsCount + 1) / 3 + newSplitsCount / 16, 5);
}

// Sums up the tables of the form that touch the area the other instance has analysed. The tables
// of the other instance are gathered once and shared by all ratings.
int rateTables(const CContext& context, const CKeyValuePageInstance& form, const CInstance& text,
    const Image::IRegion& area, const CCriteria& criteria) {
    const CRects otherTables = getTableRects(text);
    const bool isCjk = IsCjkLanguageKind(context.Context.GetPageObjects()->GetPageInfo()->GetLanguageKind());
    CTableStructures tables;
    form.GetTableStructures(tables);
    // Starts below zero, so a form whose tables show nothing special loses by one vote. This
    // applies only if a table lies in the area; otherwise the result is zero.
    int votes = -1;
    bool isAnyInArea = false;
    for (const CTableStructure* table : tables) {
        if (!DoRectsOverlap(table->GetRect(), CSRect(area.GetBoundingRect())))
            continue;
        isAnyInArea = true;
        votes += rateTable(*table, otherTables, isCjk, criteria);
    }
    return isAnyInArea ? votes : 0;
}

// Counts text lines that touch the table, even if they only reach into it. Only paragraphs are
// searched, so lines in other objects of the column do not count.
int countCrossingLines(const CSRect& table, const CSingleColumnDocumentModelInstance& page) {
    int count = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : page.GetTextColumn().GetObjects()) {
        if (object->GetType() != MOT_Paragraph)
            continue;
        for (const Kst::CPtr<CLineDocumentModelObject>& line :
            Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines())
            count += DoRectsOverlap(line->GetRect(), table);
    }
    return count;
}

using CTables = Kst::CArray<const CTableDocumentModelObject*>;

// Finds the tables of a form that are lists rather than tables.
CTables findLists(const CContext& context, const CKeyValuePageInstance& form) {
    // The result holds plain pointers, while the owners in the local array go away on return. It
    // can be used only as long as something else, such as the form, keeps the objects.
    CTables lists;
    IPageRecognizer* const recognizer = context.Context.GetRecognizer();
    // Without a recognizer no table can be judged, so the rates built on this list become zero.
    if (recognizer == nullptr)
        return lists;
    const Scrivo::IPageObjects& pageObjects = *context.Context.GetPageObjects();
    const CTableVsListConflictResolver resolver(
        pageObjects.GetExtractedObjects()->GetResolution(), pageObjects.GetPageInfo(), recognizer);
    Kst::CArray<Kst::CPtr<CDocumentModelObject>> objects;
    form.GetObjects(objects);
    for (const Kst::CPtr<CDocumentModelObject>& object : objects) {
        if (object->GetType() != MOT_Table)
            continue;
        const auto& table = Kst::ClassCast<const CTableDocumentModelObject>(object);
        // A single row is not put to the resolver, as one item makes no list.
        if (table.GetTableInfo().Structure->GetRowsCount() >= 2 && resolver.IsListNotTable(table))
            lists.Add(&table);
    }
    return lists;
}

bool hasText(const Kst::CArray<const CTableCell*>& cells) {
    return std::ranges::any_of(cells, [](const CTableCell* cell) { return HasText(*cell); });
}

// Whether the keys have one line each, with values beside them.
bool hasShortKeys(const CTableStructure& table) {
    // Fails without a split or a text height, when either side of the split has no text, and as
    // soon as one key has two lines.
    const CTableSplitPoint* const split = FindKeyValueSplit(table);
    if (split == nullptr || table.GetTextHeight() == -1)
        return false;
    const CTableSplitSegments& segments = split->GetSegments();
    return hasText(segments.CellsBefore) && hasText(segments.CellsAfter) &&
        std::ranges::none_of(
            segments.CellsBefore, [](const CTableCell* key) { return key->GetLinesInfo().LinesCount > 1; });
}

// Rates the lines of text that run through lists.
int rateListsInText(
    const CContext& context, const CKeyValuePageInstance& form, const CSingleColumnDocumentModelInstance& page) {
    int votes = 0;
    for (const CTableDocumentModelObject* list : findLists(context, form)) {
        // Four crossing lines cost the form 10 votes, as rateForm subtracts the result. Rounding
        // is done for each list, not for the sum.
        if (hasShortKeys(*list->GetTableInfo().Structure))
            votes += (Kst::rational(5, 2) * countCrossingLines(list->GetRect(), page)).Round();
    }
    return votes;
}

// Like rateListsInText, but for each area with a single column, at 3 votes a line and without a
// look at the keys. Areas of another kind add nothing.
int rateListsInAreas(
    const CContext& context, const CKeyValuePageInstance& form, const CCompoundPageDocumentModelInstance& page) {
    int votes = 0;
    for (const CTableDocumentModelObject* list : findLists(context, form)) {
        for (const Kst::CPtr<CDocumentModelInstance>& area : page.GetAreas()) {
            if (const auto* const column = Kst::TryCast<const CSingleColumnDocumentModelInstance>(area))
                votes += 3 * countCrossingLines(list->GetRect(), *column);
        }
    }
    return votes;
}

// Tells how many times the column is higher than twice its content. A column 1000 high with 100 of
// lines gives 1000 / 201 = 4, one with 600 of lines gives 0. The result is at most 8.
int calculateSparseness(const CTextColumnDocumentModelObject& column) {
    int height = 0;
    for (const Kst::CPtr<CDocumentModelObject>& object : column.GetObjects()) {
        // Other objects count with their full height, paragraphs only with their lines, so the
        // space between lines counts as empty.
        if (object->GetType() != MOT_Paragraph) {
            height += object->GetRect().Height();
            continue;
        }
        for (const Kst::CPtr<CLineDocumentModelObject>& line :
            Kst::ClassCast<const CParagraphDocumentModelObject>(object).GetLines())
            height += line->GetRect().Height();
    }
    // The added 1 keeps the divisor above zero for a column without objects.
    return std::min(column.GetRect().Height() / (2 * height + 1), 8);
}

// Rates the columns of the other instance. Two of equal width, full of text, surely are columns.
int rateColumns(const CMultyColumnDocumentModelInstance& page) {
    const auto& columns = page.GetColumns();
    // More than two columns are taken as real ones and fewer as none. rateForm subtracts the
    // votes, so a positive result works against the form.
    if (columns.Size() != 2)
        return columns.Size() > 2 ? ManyColumnsVotes : -ManyColumnsVotes;
    const int left = columns[0]->GetRect().Width();
    const int right = columns[1]->GetRect().Width();
    // Also keeps the division below from a zero sum of widths.
    if (page.GetKernelHeight() < 1 || left + right == 0)
        return 0;
    // Widths of 300 and 200 differ by 1/5 of their sum, which lies inside the falling range. At
    // 1/3, where one column is twice as wide as the other, nothing is left.
    const CQuality quality =
        FallingQuality(Kst::rational(std::abs(left - right), left + right), {Kst::rational(0), Kst::rational(1, 3)});
    // At most 10 for equal, dense columns, and down to -16 when both are unequal and nearly empty.
    return ToVotes(quality, 10) - calculateSparseness(*columns[0]) - calculateSparseness(*columns[1]);
}

// Rates rules over the whole height of the gap, which divide notes from the text.
int rateRulesInGap(const CContext& context, const CSRect& gap) {
    if (gap.Height() < 5)
        return 0;
    const IExtractedObjects& objects = GetExtractedObjects(context);
    // A rule may end this much short of the gap at either end and still count as running over the
    // whole height.
    const int tolerance = ConvertPointsToPixels(2, objects.GetResolution()) + 1;
    const int middle = (gap.Top + gap.Bottom) / 2;
    // A rule over the whole height must cross the middle, so a thin strip there finds all
    // candidates. The full conditions are tested below.
    auto rules = objects.GetVertBlackSeparators().FindInRect(CSRect(gap.Left, middle - 1, gap.Right, middle + 1));
    int votes = 0;
    for (const CBlackSeparator* rule : rules) {
        // Horizontal rules that touch the vertical one rule it out, as such a crossing speaks for
        // the grid of a table rather than for a margin.
        auto crossingRules = objects.GetHorzBlackSeparators().FindInRect(rule->GetRect());
        if (gap.Left <= rule->GetLeft() && rule->GetRight() <= gap.Right && rule->GetTop() - tolerance <= gap.Top &&
            gap.Bottom <= rule->GetBottom() + tolerance && crossingRules.IsEmpty())
            votes += (rule->EstimateThickness() / (ConvertPointsToPixels(1, objects.GetResolution()) + 1)).Floor();
    }
    return votes;
}

// Adds up the rules on both sides of the main text. A missing margin is null and adds nothing.
int rateMargins(const CContext& context, const CMarginTextDocumentModelInstance& page) {
    const CSRect text(page.GetMainInstance().GetRegion().GetBoundingRect());
    int votes = 0;
    if (const CTextColumnDocumentModelObject* const margin = page.GetLeftColumn()) {
        const CSRect& rect = margin->GetRect();
        // The gap spans from the higher top to the lower bottom of margin and text, so a rule must
        // run along both of them to count.
        votes += rateRulesInGap(
            context, CSRect(rect.Right, std::min(rect.Top, text.Top), text.Left, std::max(rect.Bottom, text.Bottom)));
    }
    if (const CTextColumnDocumentModelObject* const margin = page.GetRightColumn()) {
        const CSRect& rect = margin->GetRect();
        votes += rateRulesInGap(
            context, CSRect(text.Right, std::min(rect.Top, text.Top), rect.Left, std::max(rect.Bottom, text.Bottom)));
    }
    return votes;
}

// Also true for a form without tables.
bool hasSingleRowsOnly(const CKeyValuePageInstance& form) {
    CTableStructures tables;
    form.GetTableStructures(tables);
    return std::ranges::all_of(tables, [](const CTableStructure* table) { return table->GetRowsCount() <= 1; });
}

// Picks the first kind of page that the other instance matches and weighs the form's tables
// against the signs of that kind. Positive votes speak for the form. Nothing is rated if both
// instances contain a form, or if just one is of the legal preprinted model.
int rateForm(const CContext& context, const CInstance& instance, const CInstance& other) {
    // Line numbers look like keys.
    if ((instance.GetModel() == DM_LegalPreprintedModel) != (other.GetModel() == DM_LegalPreprintedModel))
        return 0;
    const auto* const form = FindModelInstance<CKeyValuePageInstance>(&instance);
    if (form == nullptr || FindModelInstance<CKeyValuePageInstance>(&other) != nullptr)
        return 0;
    // Lines that run through a list count against the form, as the list is then likely plain text.
    if (const auto* const columnPage = FindModelInstance<CSingleColumnDocumentModelInstance>(&other)) {
        return rateTables(context, *form, *columnPage, *columnPage->GetAnalysedArea(), {.ByExplicitColumns = true}) -
            rateListsInText(context, *form, *columnPage);
    }
    if (const auto* const columnsPage = FindModelInstance<CMultyColumnDocumentModelInstance>(&other)) {
        // Drawn column borders are not asked for, since columns of text can have them as well. A
        // form with no table of two rows loses 5 more votes.
        return rateTables(context, *form, *columnsPage, *columnsPage->GetAnalysedArea(), {}) -
            rateColumns(*columnsPage) - (hasSingleRowsOnly(*form) ? 5 : 0);
    }
    // Comes before the branch for areas, because the main instance inside the margins can be a
    // page of areas itself. Then both the rules at the margins and the lists in the areas are
    // subtracted.
    if (const auto* const marginsPage = FindModelInstance<CMarginTextDocumentModelInstance>(&other)) {
        const CInstance& main = marginsPage->GetMainInstance();
        // Only tables inside the main instance can cover rows of the form, but the area is that of
        // the whole page, margins included.
        const int votes = rateTables(context, *form, main, *marginsPage->GetAnalysedArea(), {true, true, true}) -
            rateMargins(context, *marginsPage);
        const auto* const areasPage = Kst::TryCast<const CCompoundPageDocumentModelInstance>(&main);
        return areasPage == nullptr ? votes : votes - rateListsInAreas(context, *form, *areasPage);
    }
    if (const auto* const areasPage = FindModelInstance<CCompoundPageDocumentModelInstance>(&other)) {
        return rateTables(context, *form, *areasPage, *areasPage->GetAnalysedArea(),
                   {.ByExplicitColumns = true, .ByHeader = true}) -
            rateListsInAreas(context, *form, *areasPage);
    }
    // For any other kind of page there is no opposing sign to subtract.
    return rateTables(context, *form, other, *other.GetAnalysedArea(), {.ByExplicitColumns = true});
}

}

int CompareByKeyValue(const CInstancesComparison& comparison) {
    return CompareRates<rateForm>(comparison);
}

}
