/*
 * Lifts the quality of a likely table when its layout shows a sign that people read as a table: a
 * title above indented rows, a full grid of rules, bold headings, rows set apart by white, and the
 * like. RaiseQualityBySigns is the entry that tries the signs, those with the highest reward
 * first, and stops at the first that holds. A sign typically rejects by the shape of the grid,
 * then gathers the text of the cells, and last looks at the words and rules around the table.
 * Nothing is kept between calls, and distances are mostly measured in text heights.
 */
#include "Finders/Tables/TableSigns.h"

#include "Finders/Tables/Hypotheses/UnevenLists.h"
#include "Finders/Tables/Quality/ComparisonTools.h"
#include "Finders/Tables/Quality/PrintBoldness.h"
#include "Finders/Tables/Structures/CentredTitles.h"
#include "Finders/Tables/Structures/TitledTableMaker.h"
#include <algorithm>
#include <climits>
#include <IntervalTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

// These are levels to which a quality is lifted, not factors: a table of 500 found to be a ruled
// grid gets 960. RaiseQualityBySigns goes through them from the highest to the lowest, so a
// changed value may call for another order there.
const CQuality TitledTableQuality = 960;
const CQuality RuledGridQuality = 960;
const CQuality HeadedRowQuality = 576;
const CQuality SpacedTableQuality = 672;
// White between rows is a weaker sign, so it asks for more than MinRaisedQuality to begin with.
const CQuality MinDoubtfulQuality = 400;
const CQuality HeadedTableQuality = 768;
// Worse tables only look as if they had a title.
const CQuality MinRaisedQuality = 358;
const CQuality MinRaisedListQuality = 77; // lists hardly differ from text

// The part of an edge that a rule must cover, which allows for small breaks: below a table 1000
// wide, 900 will do.
const Kst::rational MinRuleShare(9, 10);
const Kst::rational MaxTitleHeight(5, 2); // to that of the rows
// In text heights
const Kst::rational MinListIndent(3, 4);
const Kst::rational MaxListIndent(5, 2);
// Of the leftmost row text, from the left edge of the table.
constexpr int MaxIndent = 2;
const Kst::rational MaxColumnsGap(3, 2);
constexpr int MaxGap = 2; // words further apart are menus and fields
const Kst::rational MaxWhiteBetween(5, 2); // two rows
const Kst::rational MinWhiteBelow(7, 4); // else the table goes on
constexpr int MinWhiteBeside = 4;

const Kst::rational MaxTextsShare(1, 8); // of the names of a list
constexpr int MaxDoubtfulRows = 8; // of a list that may go on below
constexpr int MaxTitleLines = 2;
constexpr int MaxTitleWords = 2; // above names
constexpr int MaxTitleIndent = 5; // of the names below it, in text heights
constexpr int MaxBoldTitleWords = 4; // above names that may be flush right
constexpr double MinTitleBoldness = 1.2; // to the rows
constexpr int MinUnevenRows = 3;
constexpr int MinNamesRows = 5; // of names that don't all have a text
constexpr int MaxNamedTexts = 8; // of one name
// In text heights
const Kst::rational MinNamesDistance(7, 4);
constexpr int MinColumnWidth = 4;
constexpr int MinTextsDistance = 2;
constexpr int MaxBoldTitleIndent = 12;
const Kst::rational MinBoldTitleDistance(7, 4);
constexpr int MaxBoldTitleDistance = 3;
// A count of words on one line, not a height as the values above it.
constexpr int MaxNameWords = 8;
constexpr int MaxCellLines = 4; // longer ones may be columns of text
const Kst::rational MinStagger(1, 2); // of a text below its name, in text heights
const Kst::rational MaxStagger(3, 2);
constexpr int MinStaggeredIndent = 4; // that of a text below its term in a list is smaller
constexpr int MinStaggeredWidth = 2; // of a text: bits of a picture are narrower
const Kst::rational MinSpacedGap(5, 4); // in text heights
// Headings over several rows must stand out more than those over a single row, for which the next
// value is used.
constexpr double MinBoldness = 1.1; // of titles, to that of the rows
constexpr double MinRowBoldness = 1.07; // to that of a single one

// Only words count: rules and pictures leave a place white. What lies off the page is cut away
// first, so a rectangle wholly outside it is white too.
bool isWhite(Kst::CRect rect, const IExtractedObjects& extractedObjects) {
    rect.IntersectRect(extractedObjects.GetPageRect());
    Kst::CFastArray<const CWordFragment*, 16> words;
    if (!rect.IsEmpty())
        extractedObjects.GetWordFragments().GetObjectsIntersectingRect(CSRect(rect), words);
    return words.IsEmpty();
}

// Where its rows stand.
bool isWhiteBeside(const CSRect& table, const CSRect& text, int height, const IExtractedObjects& extractedObjects) {
    // The strips begin at the text, not at the edge of the table, so words in the margins within
    // the table spoil them as well. With a text height of 20 they reach 80 beyond the table on
    // either side.
    return isWhite({table.Left - MinWhiteBeside * height, text.Top, text.Left, text.Bottom}, extractedObjects) &&
        isWhite({text.Right, text.Top, table.Right + MinWhiteBeside * height, text.Bottom}, extractedObjects);
}

// But for a tab, which stands on the table.
bool isWhiteAbove(const CSRect& text, int height, const IExtractedObjects& extractedObjects) {
    Kst::CFastArray<const CWordFragment*, 16> words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(
        {text.Left, text.Top - height, text.Right, text.Top}, words);
    // Holds for an empty strip too; a single word that is not inverted makes it fail.
    return std::ranges::all_of(words, [](const CWordFragment* word) { return word->IsInverted(); });
}

// On the same page.
bool isWhiteBelow(const CSRect& table, int bottom, int height, const IExtractedObjects& extractedObjects) {
    // With a text height of 20 this is 35 below the given bottom.
    const int end = bottom + (MinWhiteBelow * height).Round();
    // Tested apart, because isWhite would cut the strip at the foot of the page and take it for
    // white, though the table may go on overleaf.
    return end <= extractedObjects.GetPageRect().Bottom &&
        isWhite({table.Left, bottom, table.Right, end}, extractedObjects);
}

// The next text is indented below the title, as the rows are.
bool isRowBelow(const CSRect& table, int titleLeft, int bottom, int height, const IExtractedObjects& extractedObjects) {
    Kst::CFastArray<const CWordFragment*, 16> words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(
        {table.Left, bottom, table.Right, bottom + (MaxWhiteBetween * height).Round()}, words);
    // The leftmost word stands for the beginning of the next text, whichever line of the strip it
    // is on.
    const auto first = std::ranges::min_element(
        words, [](const CWordFragment* a, const CWordFragment* b) { return a->GetLeft() < b->GetLeft(); });
    // With a text height of 24 and a title at 100, the word must begin from 104 to 136. Further
    // left it is level with the title, further right it is no row of this table. An empty strip
    // has no such word, which must be tested before it is read.
    return first != words.end() && (*first)->GetLeft() >= titleLeft + height / 6 &&
        (*first)->GetLeft() <= titleLeft + 3 * height / 2;
}

// The next text begins where the title does, and not as the rows.
bool isNextTitleBelow(
    const CSRect& table, int titleLeft, int bottom, int height, const IExtractedObjects& extractedObjects) {
    // Two text heights are searched, but the upper one must be white, so the word has to begin in
    // the lower one. A title that follows closer than a text height is not accepted as the end of
    // the table.
    Kst::CFastArray<const CWordFragment*, 16> words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(
        {table.Left, bottom, table.Right, bottom + 2 * height}, words);
    return std::ranges::any_of(words,
               [&](const CWordFragment* word) {
                   // The slack of a sixth of the text height is the same as in isRowBelow, so that
                   // a word counts as level with the title in one or as indented in the other, not
                   // as both.
                   return word->GetLeft() < titleLeft + height / 6 && word->GetTop() >= bottom + height;
               }) &&
        isWhite({table.Left, bottom, table.Right, bottom + height}, extractedObjects);
}

// All that stands there, if it is a line of few words; else empty.
CSRect findShortTitle(const CSRect& rect, int height, const IExtractedObjects& extractedObjects) {
    // Words that are only partly inside are taken with their full rectangles, so the title may
    // reach beyond the given one; the caller has to test for that.
    auto words = extractedObjects.GetWordFragments().FindInRect(rect);
    CSRect title;
    for (const CWordFragment* word : words)
        title.UnionRect(word->GetRect());
    // Three words, or a second line that makes it two text heights tall, give an empty rectangle,
    // just as no words do.
    return words.Size() <= MaxTitleWords && title.Height() < 2 * height ? title : CSRect();
}

// A line of few words that stands apart from the rows, which are indented any way, and white below them.
bool isBelowBoldTitle(const CSRect& text, const Kst::CArray<const CTableCell*>& cells, int height,
    const IExtractedObjects& extractedObjects) {
    // The title may begin far to the left of the names, up to 240 with a text height of 20, so the
    // white above and below is tested over that whole width and not only over the names.
    const int left = text.Left - MaxBoldTitleIndent * height;
    // With a text height of 20 the 35 above the names must be white, and the title is looked for
    // from 60 to 35 above them.
    const int above = text.Top - (MinBoldTitleDistance * height).Round();
    if (!isWhite({left, above, text.Right, text.Top}, extractedObjects) ||
        !isWhiteBelow({left, text.Top, text.Right, text.Bottom}, text.Bottom, height, extractedObjects))
        return false;
    Kst::CArray<const CWordFragment*> words;
    extractedObjects.GetWordFragments().GetObjectsIntersectingRect(
        {left, text.Top - MaxBoldTitleDistance * height, text.Right, above}, words);
    CSRect title;
    for (const CWordFragment* word : words)
        title.UnionRect(word->GetRect());
    // The count of words is tested before the boldness is measured, so nothing is measured for an
    // empty strip or a line of running text. The title may be level with the names or left of
    // them, but not begin to their right.
    return !words.IsEmpty() && words.Size() <= MaxBoldTitleWords && title.Height() < 2 * height &&
        title.Left <= text.Left &&
        MeasureBoldness(extractedObjects, words) >= MinTitleBoldness * MeasureBoldness(extractedObjects, cells);
}

// As wide as the table, and the next thing below it.
bool isRuleBelow(const CSRect& table, int bottom, int height, const IExtractedObjects& extractedObjects) {
    // The strip is as deep as the white that would otherwise be asked for, so a rule is looked for
    // just where isWhiteBelow looks for words.
    const CSRect strip(table.Left, bottom, table.Right, bottom + (MinWhiteBelow * height).Round());
    auto rules = extractedObjects.GetHorzBlackSeparators().FindInRect(strip);
    return std::ranges::any_of(rules, [&](const CBlackSeparator* rule) {
        // Only the part of the rule below the table is measured, so one that lies mostly beside it
        // does not count. Words between the table and the rule would mean that the rule closes
        // something else.
        return IntersectRects(rule->GetRect(), strip).Width() >= MinRuleShare * table.Width() &&
            isWhite({table.Left, bottom, table.Right, rule->GetTop()}, extractedObjects);
    });
}

// One line of more than eight words is enough; the number of lines does not matter here.
bool isLongText(const CTableCell& cell) {
    return std::ranges::any_of(
        cell.GetLines(), [](const CLineFragment* line) { return line->GetWordFragments().Size() > MaxNameWords; });
}

// As the edge of a frame that holds more than the table.
bool doesRuleGoOn(const CSRect& table, int position, int height, const IExtractedObjects& extractedObjects) {
    Kst::CFastArray<const CBlackSeparator*, 8> rules;
    extractedObjects.GetHorzBlackSeparators().GetObjectsIntersectingRect(
        {table.Left, position - height, table.Right, position + height}, rules);
    // A rule may stick out by up to one text height on either side and still end with the table.
    // With a text height of 20 and a table from 100 to 500, a rule from 85 to 515 is its own, and
    // one from 70 is not.
    return std::ranges::any_of(rules, [&](const CBlackSeparator* rule) {
        return rule->GetLeft() < table.Left - height || rule->GetRight() > table.Right + height;
    });
}

// Beyond any of the sides, as where the table is a part of a larger one.
bool doRulesGoOn(const CSRect& table, int height, const IExtractedObjects& extractedObjects) {
    // Gives some slack, as the rules of the outer border may lie slightly outside the table. With
    // a text height of 20 it is 5.
    const int margin = height / 4;
    const CSRect rect(table.Left - margin, table.Top - margin, table.Right + margin, table.Bottom + margin);
    const auto isAnyLeaving = [&](const CBlackSeparators& separators) {
        auto rules = separators.FindInRect(rect);
        // A rule that touches the widened table must lie in it entirely. One that crosses any
        // side, even a single one, shows that the grid goes on.
        return std::ranges::any_of(
            rules, [&](const CBlackSeparator* rule) { return !rect.IncludesRect(rule->GetRect()); });
    };
    return isAnyLeaving(extractedObjects.GetHorzBlackSeparators()) ||
        isAnyLeaving(extractedObjects.GetVertBlackSeparators());
}

// Below the title or around it: the rule is one of its edges.
bool isFrameBeside(
    const CSRect& table, const CTableCell& title, int height, const IExtractedObjects& extractedObjects) {
    // Looks along the left edge only, from the top of the title's text to one text height below
    // its cell, half a text height to both sides.
    Kst::CFastArray<const CBlackSeparator*, 8> edges;
    extractedObjects.GetVertBlackSeparators().GetObjectsIntersectingRect(
        {table.Left - height / 2, title.GetLinesRect().Top, table.Left + height / 2, title.GetBottom() + height},
        edges);
    return !edges.IsEmpty();
}

// A short line above a rule that ends with the table.
bool isTitle(const CTableCell& cell, const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    // In a table 800 wide with a text height of 20, the title may be at most 600 wide and begin at
    // most 20 from the left edge. Its lower border must be ruled almost throughout, and that rule
    // must not run on past the table, where it would belong to a larger frame.
    const CSRect& table = structure.GetRect();
    const CSRect& text = cell.GetLinesRect();
    const int height = structure.GetTextHeight();
    return cell.GetLinesInfo().LinesCount == 1 && 4 * text.Width() <= 3 * table.Width() &&
        text.Left - table.Left <= height && structure.GetCells().IsBorderExplicit(cell, TCS_Bottom, MinRuleShare) &&
        !doesRuleGoOn(table, cell.GetBottom(), height, extractedObjects);
}

// Without merging, each place of the grid has a cell of its own: 3 rows of 2 columns make 6 cells,
// and a title across both columns leaves 5. The tests that pair cells by their index in a row rely
// on this.
bool hasMergedCells(const CTableStructure& structure) {
    return structure.GetCells().GetCellsCount() != structure.GetRowsCount() * structure.GetColumnsCount();
}

// From left to right. There must be several rows.
const Kst::CArray<const CTableCell*>& getRowCells(const CTableStructure& structure, int row) {
    // The first row has no split above it, so it is read from the upper side of the first split;
    // row 2 is read from the lower side of split 1. Without any split there is nothing to read
    // from, which is why callers reject a single row first.
    const CTableSplits& splits = structure.GetGrid().GetHorzSplits();
    return row == 0 ? splits.First()->GetSegments().CellsBefore : splits[row - 1]->GetSegments().CellsAfter;
}

// The cell must have lines, or this divides by zero; callers test the count before. White between
// the lines is shared out among them, so two lines that are 50 tall together give 25.
int getLineHeight(const CTableCell& cell) {
    return cell.GetLinesRect().Height() / cell.GetLinesInfo().LinesCount;
}

// Pieces of one line side by side overlap in height and are merged, so that they don't count as
// lines of their own. Pieces at 0 to 20, 0 to 18 and 30 to 50 become two lines with 10 between
// them. A single line or none gives 0.
int findWidestInterline(const CTableCell& cell) {
    Kst::CFastArray<CShortInterval, 16> lines;
    for (const CLineFragment* line : cell.GetLines())
        lines.Add({line->GetRect().Top, line->GetRect().Bottom});
    MergeIntervals(lines, 0);
    int widest = 0;
    for (int i = 1; i < lines.Size(); i++)
        widest = std::max(widest, lines[i].Begin - lines[i - 1].End);
    return widest;
}

// Of two columns: of one kind, and clearly apart.
bool areTitles(const CTableCell& left, const CTableCell& right, int height) {
    // Both cells must have lines, as their first ones are read. The line heights may differ by
    // half a text height, and either both titles are light on dark or neither is.
    const CSRect& leftRect = left.GetLinesRect();
    const CSRect& rightRect = right.GetLinesRect();
    return rightRect.Left - leftRect.Right >= height &&
        2 * std::abs(getLineHeight(right) - getLineHeight(left)) <= height &&
        left.GetLines().First()->IsInverted() == right.GetLines().First()->IsInverted();
}

// As those that open and close the parts of a tree.
bool hasOnlyMarks(Kst::CRect rect, int height, const IExtractedObjects& extractedObjects) {
    rect.IntersectRect(extractedObjects.GetPageRect());
    Kst::CFastArray<const CWordFragment*, 16> words;
    if (!rect.IsEmpty())
        extractedObjects.GetWordFragments().GetObjectsIntersectingRect(CSRect(rect), words);
    // Marks are no wider than a text height. An empty strip passes too.
    return std::ranges::all_of(
        words, [height](const CWordFragment* word) { return word->GetRect().Width() <= height; });
}

// No further name follows above or below as close as the others are.
bool isWholeList(const Kst::CArray<CSRect>& names, int height, const IExtractedObjects& extractedObjects) {
    const CSRect list = UniteRects(names);
    // The mean white between names: 5 names of height 20 in a list 260 tall leave (260 - 100) / 4
    // = 40. A quarter more is then searched on either side, here 50, to catch a name at the usual
    // distance. There must be two names at least, or this divides by zero.
    const int white = std::max(height / 2, (list.Height() - names.Size() * height) / (names.Size() - 1));
    return isWhite({list.Left, list.Top - 5 * white / 4, list.Right, list.Top}, extractedObjects) &&
        isWhite({list.Left, list.Bottom, list.Right, list.Bottom + 5 * white / 4}, extractedObjects);
}

// Each text on the line of a name.
bool areBesideNames(const Kst::CArray<CSRect>& texts, const Kst::CArray<CSRect>& names, int height) {
    return std::ranges::all_of(texts, [&](const CSRect& text) {
        return std::ranges::any_of(names, [&](const CSRect& name) {
            // One level edge is enough, so that a text taller or lower than its name still matches
            // it.
            return std::min(std::abs(text.Top - name.Top), std::abs(text.Bottom - name.Bottom)) <= height / 6;
        });
    });
}

bool haveNamesSomeTexts(const Kst::CArray<CSRect>& names, const Kst::CArray<CSRect>& texts, int height,
    const IExtractedObjects& extractedObjects) {
    // The number of names is tested first, since isWholeList can't do with a single one. Some
    // names must lack a text, otherwise the table is not uneven. Both columns must be wide enough,
    // 80 with a text height of 20, so that bullets or numbers don't pass for one of them.
    return names.Size() >= MinNamesRows && !texts.IsEmpty() && texts.Size() < names.Size() &&
        std::min(UniteRects(names).Width(), UniteRects(texts).Width()) >= MinColumnWidth * height &&
        AreEvenlySpaced(names, texts, (MinNamesDistance * height).Round(), height / 3) &&
        areBesideNames(texts, names, height) && isWholeList(names, height, extractedObjects);
}

// The first of them is a single line, as the type of a value.
bool haveNamesSeveralTexts(const Kst::CArray<CSRect>& names, const Kst::CArray<CSRect>& texts, int height) {
    const auto isBesideName = [&names](const CSRect& text) {
        return std::ranges::any_of(names, [&text](const CSRect& name) { return OverlapVertically(name, text); });
    };
    // A text of one and a half text heights or more has several lines; it is refused beside a name
    // but allowed further down. Three names need from 6 to 24 texts. Both lists are known to have
    // entries before their first ones are compared, which must stand on one line.
    return std::ranges::none_of(
               texts, [&](const CSRect& text) { return 2 * text.Height() >= 3 * height && isBesideName(text); }) &&
        !names.IsEmpty() && 2 * names.Size() <= texts.Size() && texts.Size() <= MaxNamedTexts * names.Size() &&
        OverlapVertically(names.First(), texts.First()) &&
        UniteRects(texts).Left - UniteRects(names).Right >= MinTextsDistance * height;
}

}

bool IsTitledTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    // One column for the names and one for their texts; the title and other wide rows are cells
    // merged across both.
    if (structure.GetColumnsCount() != 2)
        return false;
    const CSRect& table = structure.GetRect();
    const CTableCell* title = nullptr;
    bool areNamesShort = true;
    bool hasPlainText = false;
    int rowHeight = 0;
    CSRect wideTexts;
    CSRect names;
    CSRect texts;
    // Sorts the text of the cells into four: the title at the top, other rows across the full
    // width, names on the left and texts on the right. If the top row is not merged, no title is
    // found and the table is refused.
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (cell.GetTop() > table.Top)
            hasPlainText = hasPlainText ||
                std::ranges::any_of(cell.GetLines(), [](const CLineFragment* line) { return !line->IsInverted(); });
        if (cell.GetRect().Width() == table.Width()) {
            if (cell.GetTop() == table.Top)
                title = &cell;
            else
                wideTexts.UnionRect(cell.GetLinesRect());
        } else {
            const bool isName = cell.GetLeft() == table.Left;
            (isName ? names : texts).UnionRect(cell.GetLinesRect());
            // The tallest of the usual line heights in the rows, with which the title is compared:
            // rows of 20 allow a title up to 50 tall.
            rowHeight = std::max(rowHeight, cell.GetLinesInfo().MedianLineHeight);
            areNamesShort = areNamesShort && !(isName && isLongText(cell));
        }
    });
    // The title may show itself in two ways: by a rule below it, or by standing out from the rows
    // without one.
    if (title == nullptr || names.IsEmpty() || !areNamesShort || texts.IsEmpty() ||
        !(isTitle(*title, structure, extractedObjects) ||
            HasProminentTitle(table, structure.GetLines(), structure.GetTextHeight(), extractedObjects)) ||
        title->GetLinesRect().Height() > MaxTitleHeight * rowHeight) // that of the page stands above a menu
        return false;
    const int height = structure.GetTextHeight();
    if (!hasPlainText && !title->GetLines().First()->IsInverted()) // the rule is the edge of a dark ground
        return false;
    if (2 * names.Width() < height) // the bullets of a list
        return false;
    // A row across the full width must be indented from the title like the others; one that begins
    // level with it is taken for another title.
    if (!wideTexts.IsEmpty() && wideTexts.Left < title->GetLinesRect().Left + height / 6)
        return false;
    const int bottom = std::max({names.Bottom, texts.Bottom, wideTexts.Bottom});
    // The last text must reach down to about the last name. A name alone at the end may be a title
    // whose rows were not included, and then a rule below it proves nothing.
    const bool isRowLast =
        std::max(texts.Bottom, wideTexts.Bottom) > names.Bottom - height / 2; // and not the next title
    const int left = wideTexts.IsEmpty() ? names.Left : std::min(names.Left, wideTexts.Left);
    // The table has to end where the structure does, which is shown by white, by the next title or
    // by a closing rule. With a text height of 20, white needs 35 free of words, but an indented
    // row is looked for down to 50, so a row 40 below still shows that the list goes on.
    return left - table.Left <= MaxIndent * height && texts.Left - names.Right <= MaxColumnsGap * height &&
        ((isWhiteBelow(table, bottom, height, extractedObjects) &&
             !isRowBelow(table, title->GetLinesRect().Left, bottom, height, extractedObjects)) ||
            isNextTitleBelow(table, title->GetLinesRect().Left, bottom, height, extractedObjects) ||
            (isRowLast && isRuleBelow(table, bottom, height, extractedObjects)));
}

bool IsTitledList(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    // With a single column there are no names to go by, so the title's rule and the indent below
    // it have to carry the decision.
    if (structure.GetColumnsCount() != 1 || structure.GetRowsCount() < 2)
        return false;
    const CSRect& table = structure.GetRect();
    const int height = structure.GetTextHeight();
    const CTableCell* title = nullptr;
    bool areTextsPlain = true;
    CSRect texts;
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (cell.GetTop() == table.Top) {
            title = &cell;
            return;
        }
        // Every row below the title must be plain text: no wide gaps as in a menu, no rule below
        // it and no inverted line. One row that differs refuses the list.
        areTextsPlain = areTextsPlain && cell.GetLinesInfo().MaxHorizontalGap <= MaxGap * height &&
            !structure.GetCells().IsBorderExplicit(cell, TCS_Bottom, MinRuleShare) &&
            std::ranges::none_of(cell.GetLines(), [](const CLineFragment* line) { return line->IsInverted(); });
        texts.UnionRect(cell.GetLinesRect());
    });
    // An edge at the left of the title makes it the caption of a box, and the text below it the
    // content of that box.
    if (title == nullptr || !areTextsPlain || texts.IsEmpty() || !isTitle(*title, structure, extractedObjects) ||
        isFrameBeside(table, *title, height, extractedObjects))
        return false;
    // With a text height of 20, the rows must begin from 15 to 50 right of the title. Less is
    // hardly an indent, and more is no longer tied to the title.
    const int indent = texts.Left - title->GetLinesRect().Left;
    return indent >= MinListIndent * height && indent <= MaxListIndent * height &&
        isWhiteBelow(table, texts.Bottom, height, extractedObjects);
}

bool IsHeadedRow(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    // Exactly two rows without merged cells, so that a title and the entry below it have the same
    // index in the two lists of cells.
    if (structure.GetColumnsCount() < 2 || structure.GetRowsCount() != 2 || hasMergedCells(structure))
        return false;
    const CTableSplitSegments& rows = structure.GetGrid().GetHorzSplits().First()->GetSegments();
    const Kst::CArray<CLineFragment*>& firstEntry = rows.CellsAfter.First()->GetLines();
    if (!firstEntry.IsEmpty() && firstEntry.First()->IsInverted()) // a menu at the dark foot of a page
        return false;
    const int height = structure.GetTextHeight();
    CSRect text;
    for (int i = 0; i < rows.CellsBefore.Size(); i++) {
        const CTableCell& title = *rows.CellsBefore[i];
        const CSRect& below = rows.CellsAfter[i]->GetLinesRect();
        // An entry may be missing below a title, but not below the first one. With a text height
        // of 20, an entry begins at most 15 from the left edge of its title. The count of lines
        // comes first, since areTitles divides by it.
        if (title.GetLinesInfo().LinesCount != 1 || (i > 0 && !areTitles(*rows.CellsBefore[i - 1], title, height)) ||
            (below.IsEmpty() ? i == 0 : 4 * std::abs(below.Left - title.GetLinesRect().Left) > 3 * height))
            return false;
        text.UnionRect(title.GetLinesRect());
        text.UnionRect(below);
    }
    const CSRect& table = structure.GetRect();
    // A single row proves little by itself, so all four sides must be free, and the titles must be
    // at least slightly bolder than the entries. The cheap looks around come before the boldness
    // is measured.
    return isWhiteBelow(table, text.Bottom, height, extractedObjects) && isWhiteAbove(text, height, extractedObjects) &&
        isWhiteBeside(table, text, height, extractedObjects) &&
        MeasureBoldness(extractedObjects, rows.CellsBefore) >=
        MinRowBoldness * MeasureBoldness(extractedObjects, rows.CellsAfter);
}

bool IsHeadedTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    const int columnsCount = structure.GetColumnsCount();
    const int rowsCount = structure.GetRowsCount();
    // Two rows at least are needed below the titles; a single one is left to IsHeadedRow.
    if (columnsCount < 2 || rowsCount < 3 || hasMergedCells(structure))
        return false;
    const int height = structure.GetTextHeight();
    const Kst::CArray<const CTableCell*>& titles =
        structure.GetGrid().GetHorzSplits().First()->GetSegments().CellsBefore;
    bool areTitlesShort = true;
    for (int i = 0; i < titles.Size(); i++) {
        const CTableCellLinesInfo& lines = titles[i]->GetLinesInfo();
        // Titles without lines are refused before areTitles reads their first line and divides by
        // their count.
        if (lines.LinesCount < 1 || lines.LinesCount > MaxTitleLines || lines.MaxHorizontalGap > MaxGap * height ||
            (i > 0 && !areTitles(*titles[i - 1], *titles[i], height)))
            return false;
        areTitlesShort = areTitlesShort && lines.LinesCount == 1;
    }
    const CSRect& table = structure.GetRect();
    CSRect text;
    int textsCount = 0;
    bool areNamesShort = true;
    bool areBelowTitles = true;
    Kst::CArray<const CTableCell*> body;
    ForEachCell(structure, [&](const CTableCell& cell) {
        const CSRect& rect = cell.GetLinesRect();
        text.UnionRect(rect);
        if (cell.GetTop() == table.Top)
            return;
        const bool isName = cell.GetLeft() == table.Left;
        if (rect.IsEmpty()) {
            // An empty cell is fine in the other columns, but a row without a name is not.
            areBelowTitles = areBelowTitles && !isName;
            return;
        }
        body.Add(&cell);
        // Adds 1 for each filled cell outside the first column; with three columns, one row may
        // add 2.
        textsCount += !isName;
        areNamesShort = areNamesShort && cell.GetLinesInfo().LinesCount == 1;
        // Without merged cells, the title of a column has the same left edge as the cells below
        // it.
        const auto title = std::ranges::find_if(
            titles, [&cell](const CTableCell* other) { return other->GetLeft() == cell.GetLeft(); });
        areBelowTitles = areBelowTitles && title != titles.end() && !cell.GetLines().First()->IsInverted() &&
            2 * std::abs(rect.Left - (*title)->GetLinesRect().Left) <= height;
    });
    // A list of names whose other columns are nearly empty. The title row counts among the rows:
    // 16 rows allow 2 texts, while 7 rows allow none.
    const bool isList = areTitlesShort && areNamesShort && MaxTextsShare * rowsCount >= textsCount;
    // Such a list is accepted without bold titles, others are not. Beyond eight rows, the rows
    // themselves are proof enough and the table may go on below.
    return areBelowTitles &&
        (isList || MeasureBoldness(extractedObjects, titles) > MinBoldness * MeasureBoldness(extractedObjects, body)) &&
        (rowsCount > MaxDoubtfulRows || isWhiteBelow(table, text.Bottom, height, extractedObjects)) &&
        isWhiteBeside(table, text, height, extractedObjects);
}

bool IsTableOfNames(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    const Kst::CPointerArray<CTableSplitPoint>& columns = structure.GetGrid().GetVertSplits();
    const auto isBehindNames = [](const CTableSplitPoint* split) {
        return (split->GetSplitPoint().GetPartKinds() & SPK_NamesGap) != 0;
    };
    // All gaps between columns must carry the mark of a gap behind names; one gap of another kind
    // refuses the table.
    if (structure.GetRowsCount() < 2 || columns.IsEmpty() || hasMergedCells(structure) ||
        !std::ranges::all_of(columns, isBehindNames))
        return false;
    CSRect text;
    Kst::CArray<const CTableCell*> cells;
    ForEachCell(structure, [&](const CTableCell& cell) {
        text.UnionRect(cell.GetLinesRect());
        cells.Add(&cell);
    });
    const int height = structure.GetTextHeight();
    // A bold title is tried first, since it allows names with any indent. What follows asks for a
    // shorter title that stands closer, but not for boldness.
    if (isBelowBoldTitle(text, cells, height, extractedObjects))
        return true;
    // With a text height of 20, the title is looked for from 100 left of the names to their right
    // edge, and from 40 to 5 above them.
    const int left = text.Left - MaxTitleIndent * height;
    const CSRect title =
        findShortTitle({left, text.Top - 2 * height, text.Right, text.Top - height / 4}, height, extractedObjects);
    // A title that begins further left belongs to a wider line that the search only cut into. It
    // must also begin at least half a text height left of the names, or it might be a name itself.
    if (title.IsEmpty() || title.Left < left || 2 * (text.Left - title.Left) < height)
        return false;
    const CSRect next = findShortTitle(
        {left, text.Bottom, text.Right, text.Bottom + (MinWhiteBelow * height).Round()}, height, extractedObjects);
    // The list ends at another short title that begins level with the first, within a sixth of a
    // text height, or else at white.
    return (!next.IsEmpty() && 6 * std::abs(next.Left - title.Left) <= height) ||
        isWhiteBelow({left, text.Top, text.Right, text.Bottom}, text.Bottom, height, extractedObjects);
}

bool IsStaggeredTable(const CTableStructure& structure) {
    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    if (structure.GetColumnsCount() != 2 || rows.IsEmpty() || hasMergedCells(structure))
        return false;
    const int height = structure.GetTextHeight();
    CSRect names;
    CSRect texts;
    // There is one row more than there are splits.
    for (int i = 0; i <= rows.Size(); i++) {
        const Kst::CArray<const CTableCell*>& cells = getRowCells(structure, i);
        const Kst::CArray<CLineFragment*>& name = cells.First()->GetLines();
        const Kst::CArray<CLineFragment*>& text = cells.Last()->GetLines();
        if (cells.Size() != 2 || name.Size() != 1 || text.IsEmpty())
            return false;
        const CSRect& nameRect = name.First()->GetRect();
        const CSRect& textRect = text.First()->GetRect();
        // From the bottom of the name to that of the first line of its text. With a text height of
        // 20 it must be from 10 to 30: the text begins lower than the name, but not a whole
        // paragraph lower.
        const int stagger = textRect.Bottom - nameRect.Bottom;
        // The next name must also keep a full text height from the texts above it, so that each
        // text clearly belongs to the name before it.
        if (textRect.Width() < MinStaggeredWidth * height || stagger < MinStagger * height ||
            stagger > MaxStagger * height || (i > 0 && nameRect.Top - texts.Bottom < height))
            return false;
        names.UnionRect(nameRect);
        texts.UnionRect(cells.Last()->GetLinesRect());
    }
    // Measured over all rows: the leftmost text against the widest name, then against the left
    // edge of the names. A mere hanging indent fails at the second.
    return 2 * (texts.Left - names.Right) >= height && texts.Left - names.Left >= MinStaggeredIndent * height;
}

bool IsSpacedTable(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    const int columnsCount = structure.GetColumnsCount();
    if (columnsCount < 2 || rows.IsEmpty() || hasMergedCells(structure))
        return false;
    const int height = structure.GetTextHeight();
    CSRect text;
    int rowsWhite = INT_MAX;
    // Begins at half a text height, so that cells of single lines, which have no white between
    // lines, still need a full text height between rows.
    int linesWhite = height / 2;
    for (int i = 0; i <= rows.Size(); i++) {
        const Kst::CArray<const CTableCell*>& cells = getRowCells(structure, i);
        CSRect row;
        for (int j = 0; j < cells.Size(); j++) {
            const CSRect& rect = cells[j]->GetLinesRect();
            // Each cell needs text without wide gaps and must begin near the cell of its column in
            // the first row. With a text height of 20, columns must be 25 apart and may be shifted
            // by 10.
            if (cells[j]->GetLines().IsEmpty() || cells[j]->GetLines().First()->IsInverted() ||
                cells[j]->GetLinesInfo().MaxHorizontalGap > MaxGap * height ||
                (j > 0 && rect.Left - row.Right < MinSpacedGap * height) ||
                2 * std::abs(rect.Left - getRowCells(structure, 0)[j]->GetLinesRect().Left) > height)
                return false;
            row.UnionRect(rect);
            linesWhite = std::max(linesWhite, findWidestInterline(*cells[j]));
        }
        // The narrowest gap between rows counts, as one close pair is enough to make them look
        // like running text.
        if (i > 0)
            rowsWhite = std::min(rowsWhite, row.Top - text.Bottom);
        text.UnionRect(row);
    }
    const CSRect& table = structure.GetRect();
    // The white to be kept below is wider than that between rows, so that a further row would be
    // found.
    const int outerWhite = rowsWhite + height / 2;
    return 2 * (rowsWhite - linesWhite) >= height &&
        !isWhite({table.Left, text.Top - outerWhite - height, table.Right, text.Top}, extractedObjects) &&
        isWhite({table.Left, text.Bottom, table.Right, text.Bottom + outerWhite}, extractedObjects) &&
        isWhiteBeside(table, text, height, extractedObjects);
}

bool IsUnevenList(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    const int rowsCount = structure.GetRowsCount();
    // Three rows at least, as gaps in a shorter list may be chance.
    if (structure.GetColumnsCount() != 2 || rowsCount < MinUnevenRows || hasMergedCells(structure))
        return false;
    const CSRect& table = structure.GetRect();
    Kst::CArray<CSRect> names;
    Kst::CArray<CSRect> texts;
    bool areNamesShort = true;
    bool isAnyDark[2] = {};
    // Empty cells are skipped, so the sizes of the two lists tell which column is filled in every
    // row.
    ForEachCell(structure, [&](const CTableCell& cell) {
        if (cell.GetLines().IsEmpty())
            return;
        const bool isName = cell.GetLeft() == table.Left;
        (isName ? names : texts).Add(cell.GetLinesRect());
        // Index 1 stands for names and 0 for texts. One inverted cell marks its column, and both
        // columns or neither must be marked.
        isAnyDark[isName] = isAnyDark[isName] || cell.GetLines().First()->IsInverted();
        areNamesShort = areNamesShort && !(isName && (cell.GetLinesInfo().LinesCount > 1 || isLongText(cell)));
    });
    const int height = structure.GetTextHeight();
    // Either every row has a name and only some have a text, or every row has a text and names
    // come now and then. If both columns are full, the first case applies and fails. Small marks
    // are allowed on the left only.
    return areNamesShort && isAnyDark[0] == isAnyDark[1] &&
        (names.Size() == rowsCount ? haveNamesSomeTexts(names, texts, height, extractedObjects)
                                   : texts.Size() == rowsCount && haveNamesSeveralTexts(names, texts, height)) &&
        hasOnlyMarks(
            {table.Left - MinWhiteBeside * height, table.Top, table.Left, table.Bottom}, height, extractedObjects) &&
        isWhite({table.Right, table.Top, table.Right + MinWhiteBeside * height, table.Bottom}, extractedObjects);
}

bool IsTableOfLines(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    const CTableSplits& rows = structure.GetGrid().GetHorzSplits();
    const int columnsCount = structure.GetColumnsCount();
    if (columnsCount < 2 || rows.IsEmpty() || hasMergedCells(structure))
        return false;
    const int height = structure.GetTextHeight();
    CSRect text;
    CSRect lastRow;
    int maxLinesDistance = 0;
    int minRowsDistance = INT_MAX;
    for (int i = 0; i <= rows.Size(); i++) {
        const Kst::CArray<const CTableCell*>& cells = getRowCells(structure, i);
        CSRect row;
        for (const CTableCell* cell : cells) {
            const CTableCellLinesInfo& lines = cell->GetLinesInfo();
            const CSRect& rect = cell->GetLinesRect();
            // Each cell must have from 2 to 4 lines, so an empty cell or one of a single line
            // refuses the table. Cells of a row keep at least a text height between them.
            if (lines.LinesCount < 2 || lines.LinesCount > MaxCellLines || cell->GetLines().First()->IsInverted() ||
                (!row.IsEmpty() && rect.Left - row.Right < height))
                return false;
            maxLinesDistance = std::max(maxLinesDistance, lines.MedianInterlineDistance);
            row.UnionRect(rect);
        }
        // Measured from the lowest text of the row above to the highest of this one.
        if (i > 0)
            minRowsDistance = std::min(minRowsDistance, row.Top - lastRow.Bottom);
        lastRow = row;
        text.UnionRect(row);
    }
    const CSRect& table = structure.GetRect();
    return 3 * minRowsDistance >= 4 * maxLinesDistance && 2 * minRowsDistance >= height &&
        isWhiteBelow(table, text.Bottom, height, extractedObjects) &&
        isWhiteBeside(table, text, height, extractedObjects);
}

bool IsRowBelowCentredTitles(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    const CSRect& table = structure.GetRect();
    const int height = structure.GetTextHeight();
    CCentredTitles titles;
    // The titles are filled in by the search, so their gap is read only after it has succeeded.
    if (structure.GetRowsCount() != 2 || structure.GetColumnsCount() < 2 ||
        !FindCentredTitles(table, structure.GetLines(), height, &titles))
        return false;
    // A third more than the text height or the gap of the titles, whichever is larger: a height of
    // 20 and a gap of 30 give 120 / 3 = 40.
    const int distance = std::max(4 * height, 4 * titles.Gap.Length()) / 3; // further rows would stand closer
    return isWhite({table.Left, table.Bottom, table.Right, table.Bottom + distance}, extractedObjects);
}

bool IsRuledGrid(const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    if (structure.GetColumnsCount() < 2 || structure.GetRowsCount() < 2 || hasMergedCells(structure))
        return false;
    bool isComplete = true;
    ForEachCell(structure, [&](const CTableCell& cell) {
        // A cell without text is refused even if it is ruled on all sides, as empty boxes may be a
        // form or a drawing.
        isComplete = isComplete && !cell.GetLines().IsEmpty() &&
            std::all_of(std::begin(TableCellSides), std::end(TableCellSides),
                [&](TTableCellSide side) { return structure.GetCells().IsBorderExplicit(cell, side, MinRuleShare); });
    });
    // A complete grid may still be a cut-out of a larger one, which shows in rules that leave it.
    return isComplete && !doRulesGoOn(structure.GetRect(), structure.GetTextHeight(), extractedObjects);
}

CQuality RaiseQualityBySigns(
    CQuality quality, const CTableStructure& structure, const IExtractedObjects& extractedObjects) {
    // Below this, no sign is tried at all. From 77 to 357, only a titled list, a ruled grid and an
    // uneven list can raise the quality.
    if (quality < MinRaisedListQuality)
        return quality;
    const bool isTableLikely = quality >= MinRaisedQuality;
    // Each step is taken only if its level is above the present quality, so a sign can't lower it.
    // This also spares the tests when they could gain nothing: at 700 the spaced table is skipped,
    // while headings may still give 768.
    if (quality < TitledTableQuality &&
        ((isTableLikely && IsTitledTable(structure, extractedObjects)) || IsTitledList(structure, extractedObjects)))
        return TitledTableQuality;
    if (quality < RuledGridQuality && IsRuledGrid(structure, extractedObjects))
        return RuledGridQuality;
    if (isTableLikely && quality < HeadedTableQuality &&
        (IsHeadedTable(structure, extractedObjects) || IsTableOfLines(structure, extractedObjects) ||
            IsRowBelowCentredTitles(structure, extractedObjects)))
        return HeadedTableQuality;
    // A quality from 358 to 399 passes by this step but can still be raised by the last one.
    if (quality >= MinDoubtfulQuality && quality < SpacedTableQuality && IsSpacedTable(structure, extractedObjects))
        return SpacedTableQuality;
    // The weakest signs come last; if none of them holds, the quality is returned as it came.
    return quality < HeadedRowQuality &&
            ((isTableLikely &&
                 (IsHeadedRow(structure, extractedObjects) || IsTableOfNames(structure, extractedObjects) ||
                     IsStaggeredTable(structure))) ||
                IsUnevenList(structure, extractedObjects))
        ? HeadedRowQuality
        : quality;
}

}
