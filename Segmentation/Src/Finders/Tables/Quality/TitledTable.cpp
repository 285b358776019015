/*
 * Recognises a table of two columns whose only full-width cell is a one-line title at the top with
 * a rule under it. One pass over the cells finds the title and unites the lines of the left cells
 * and those of the others, and the tests after it measure these rectangles in text heights. Two
 * tests ask the page instead of the table: whether the rule runs on past the sides, and whether
 * words follow closely below.
 */
#include "Finders/Tables/Quality/TitledTable.h"

#include "Finders/Tables/Quality/ComparisonTools.h"
#include <algorithm>
#include <Separators.h>

namespace Folian {

namespace {

const Kst::rational MinRuleShare(9, 10);
// In text heights
constexpr int MaxIndent = 2;
constexpr int MaxGap = 2; // words further apart are menus and fields
const Kst::rational MinWhiteBelow(7, 4); // else the table goes on

// As the edge of a frame that holds more than the table.
bool doesRuleGoOn(const CSRect& table, int position, int height, const IExtractedObjects& extractedObjects) {
    Kst::CFastArray<const CBlackSeparator*, 8> rules;
    extractedObjects.GetHorzBlackSeparators().GetObjectsIntersectingRect(
        {table.Left, position - height, table.Right, position + height}, rules);
    return std::any_of(rules.begin(), rules.end(), [&](const CBlackSeparator* rule) {
        // With a height of 20, a rule must reach 21 pixels past a side to count.
        return rule->GetLeft() < table.Left - height || rule->GetRight() > table.Right + height;
    });
}

}

bool IsTitledTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    if (structure.GetColumnsCount() != 2)
        return false;
    const CSRect& table = structure.GetRect();
    const CTableCell* title = nullptr;
    int wideCellsCount = 0;
    CSRect names;
    CSRect texts;
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (cell.GetRect().Width() == table.Width()) {
            wideCellsCount++;
            if (cell.GetTop() == table.Top)
                title = &cell;
        } else {
            (cell.GetLeft() == table.Left ? names : texts).UnionRect(cell.GetLinesRect());
        }
    });
    // A single wide cell that is not at the top leaves the title null, so it is rejected too.
    if (title == nullptr || wideCellsCount != 1 || names.IsEmpty() || texts.IsEmpty() ||
        title->GetLinesInfo().LinesCount != 1 ||
        !structure.GetCells().IsBorderExplicit(*title, TCS_Bottom, MinRuleShare))
        return false;
    const int height = structure.GetTextHeight();
    const CSRect& titleRect = title->GetLinesRect();
    if (2 * titleRect.Width() > table.Width() || titleRect.Left - table.Left > height ||
        names.Left - table.Left > MaxIndent * height || texts.Left - names.Right > MaxGap * height ||
        doesRuleGoOn(table, title->GetBottom(), height, extractedObjects))
        return false;
    // Measured from the lowest text, not from the table's edge. A text height of 20 asks for 35
    // pixels without words.
    const int bottom = std::max(names.Bottom, texts.Bottom);
    Kst::CFastArray<const CWordFragment*, 16> below;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(
        {table.Left, bottom, table.Right, bottom + (MinWhiteBelow * height).Round()}, below);
    return below.IsEmpty();
}

}
