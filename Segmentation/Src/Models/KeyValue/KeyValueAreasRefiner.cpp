/*
 * Runs a fixed sequence of passes over the tables of a form, each working on what the one before
 * it left. A pass looks at one table and fills a division with smaller tables and with texts. If
 * it answers true, the division takes the place of the table, otherwise the table stays whole. The
 * texts of all passes gather in releasedTexts and join the blocks at the end. The early passes go
 * by rules, white rows and incuts, while the last one builds the structure of each table and reads
 * its cells.
 */
#include "Models/KeyValue/KeyValueAreasRefiner.h"

#include "Models/KeyValue/KeyCells.h"
#include "Models/KeyValue/KeyValueTablesMaker.h"
#include <algorithm>
#include <functional>
#include <IntervalTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

constexpr int MinDividingGap = 7; // line heights without any text
constexpr int MinGapAroundKey = 2;
// In line heights: what lies above or below an incut must be higher than this to be cut off as a
// table.
constexpr int MinRowsBesideIncut = 2;
constexpr int MaxGapInText = 3; // from key to value

CSRect getRows(const CSRect& table, int from, int to) {
    return CSRect(table.Left, from, table.Right, to);
}

// Closes a run of rows: stores the rectangle if it holds something and empties it, so that the
// next union starts afresh.
void addNotEmpty(CRects& rects, CSRect& rect) {
    if (!rect.IsEmpty())
        rects.Add(rect);
    rect = {};
}

}

// The order matters, as each pass replaces the tables for the next one. The structure pass comes
// last and so sees tables that are already cut at rules, white space and incuts.
void CKeyValueAreasRefiner::Refine(CKeyValueAreas& areas) {
    using CThis = CKeyValueAreasRefiner;
    releasedTexts.DeleteAll();
    apply(&CThis::splitAtRules, areas.Tables);
    apply(&CThis::splitAtTallGaps, areas.Tables);
    // Each incut gets a pass of its own, so a table beside two incuts can be cut again in the
    // pieces that the first one left.
    for (const CIncutEntry& entry : page.Incuts) {
        apply([&entry](const CThis& refiner, const CSRect& table,
                  CDivision& division) { return refiner.cutAroundIncut(table, entry.Incut, division); },
            areas.Tables);
    }
    // A colon tells keys without a value, and lines that run across the gap, from text.
    if (!areas.HaveKeysColons) {
        apply(&CThis::splitAtKeysWithoutValues, areas.Tables);
        apply(&CThis::cutOffNarrowFirstLine, areas.Tables);
    }
    apply(&CThis::splitAtUnkeyedValueLines, areas.Tables);
    if (!areas.HaveKeysColons)
        apply(&CThis::releaseRunningTextLines, areas.Tables);
    apply(&CThis::splitByStructureRows, areas.Tables);
    // The texts come in the order of the passes, not of the page, and the merge expects both lists
    // by top.
    SortRectsByTop(releasedTexts);
    MergeSortedByTop(areas.Blocks, releasedTexts);
}

// Replaces each table for which the pass answers true by its division. What a pass has put into
// the division before it answers false is lost, texts included, so nothing is released from a
// table that stays whole.
template <class TPass> void CKeyValueAreasRefiner::apply(TPass pass, CRects& tables) {
    CRects result;
    for (const CSRect& table : tables) {
        CDivision division;
        if (std::invoke(pass, *this, table, division)) {
            // A pass may add its pieces in any order, but the list of tables has to stay sorted by
            // top.
            SortRectsByTop(division.Tables);
            result.Append(division.Tables);
            releasedTexts.Append(division.Texts);
        } else {
            result.Add(table);
        }
    }
    tables = result;
}

// Adds what is left below the cursor. Answers false when nothing was cut off or nothing remains.
bool CKeyValueAreasRefiner::finish(const CSRect& table, int cursor, CDivision& division) const {
    if (cursor == table.Top)
        return false;
    if (cursor < table.Bottom)
        division.Tables.Add(getRows(table, cursor, table.Bottom));
    // Trims all tables of the division, not just the last one, so the callers may cut anywhere
    // within white rows.
    TrimEmptyRows(page, division.Tables);
    // Without a table left the answer is false, and the callers that pass it on keep the table as
    // it was.
    return !division.Tables.IsEmpty();
}

// Ends tables at what stands between two long rules without a value.
bool CKeyValueAreasRefiner::splitAtRules(const CSRect& table, CDivision& division) const {
    const CRects& rules = page.LongRules;
    // The first long rule that begins below the top of the table. When none begins above, the
    // search gives -1 and this is rule 0.
    int rule = FindLastBeginningAbove(rules, table.Top) + 1;
    if (rule >= rules.Size() || rules[rule].Bottom >= table.Bottom)
        return false;
    int cursor = table.Top;
    cutBetweenRules(table.Top, rules[rule].Top, cursor, division);
    for (; rule + 1 < rules.Size() && rules[rule + 1].Bottom < table.Bottom; rule++)
        cutBetweenRules(rules[rule].Bottom, rules[rule + 1].Top, cursor, division);
    cutBetweenRules(rules[rule].Bottom, table.Bottom, cursor, division);
    return finish(table, cursor, division);
}

// Handles one strip between rules. A strip with a value stays uncut and is taken up later, as the
// cursor does not move. Otherwise the rows from the cursor to the strip become a table, the strip
// becomes text if anything stands in it, and the cursor goes to its end.
void CKeyValueAreasRefiner::cutBetweenRules(int from, int to, int& cursor, CDivision& division) const {
    if (!page.Rows.Values.IsEmpty(from, to))
        return;
    if (cursor < from)
        division.Tables.Add(page.GetRowsRect(cursor, from));
    if (!page.Rows.Width.IsEmpty(from, to))
        division.Texts.Add(page.GetRowsRect(from, to));
    cursor = to;
}

bool CKeyValueAreasRefiner::splitAtTallGaps(const CSRect& table, CDivision& division) const {
    const CKeyValueRows& width = page.Rows.Width;
    int start = table.Top;
    for (int row = table.Top;;) {
        const int gapTop = width.FindFirstEmpty(row, table.Bottom);
        if (gapTop >= table.Bottom)
            break;
        row = width.FindFirstFilled(gapTop, table.Bottom);
        // The search goes on behind a small gap, but start stays, so the piece grows across it.
        if (row - gapTop < MinDividingGap * page.LineHeight)
            continue;
        division.Tables.Add(getRows(table, start, gapTop));
        start = row;
    }
    return finish(table, start, division);
}

// Cuts off what lies above and below the incut at full width, so that only the rows beside it are
// clipped. The incut must overlap the rows of the table without covering them all.
bool CKeyValueAreasRefiner::cutAroundIncut(
    const CSRect& table, const CTextColumnIncut& incut, CDivision& division) const {
    const CSRect& rect = incut.GetRect();
    if (!OverlapVertically(rect, table) || (rect.Top <= table.Top && table.Bottom <= rect.Bottom))
        return false;
    const int minHeight = MinRowsBesideIncut * page.LineHeight;
    CSRect rest = table;
    if (table.Top < rect.Top) {
        const int row = page.Rows.Width.FindLastEmpty(table.Top, rect.Top);
        if (row > table.Top + minHeight) {
            division.Tables.Add(getRows(table, table.Top, row));
            rest.Top = static_cast<short>(row + 1);
        }
    }
    if (rect.Bottom < table.Bottom) {
        const int row = page.Rows.Width.FindFirstEmpty(rect.Bottom, table.Bottom);
        if (row < table.Bottom - minHeight) {
            division.Tables.Add(getRows(table, row, table.Bottom));
            rest.Bottom = static_cast<short>(row - 1);
        }
    }
    // If neither part is high enough to be cut off, the table keeps its full width.
    if (division.IsEmpty())
        return false;
    // The middle part is added after the one below it; apply puts them in order.
    rest = clipBesideIncut(rest, incut);
    if (!rest.IsEmpty())
        (page.SpansGap(rest) ? division.Tables : division.Texts).Add(rest);
    return true;
}

// Clips the rectangle at the middle between the incut and the next mark on the page.
CSRect CKeyValueAreasRefiner::clipBesideIncut(const CSRect& rect, const CTextColumnIncut& incut) const {
    // The sides below are chosen by IsLeft alone, so an incut that is neither left nor right must
    // not get here.
    Kst::Check(incut.IsLeft() || incut.IsRight());
    CSRect result = rect;
    if (incut.IsLeft())
        result.Left = static_cast<short>(incut.GetRect().Right + 1);
    else
        result.Right = static_cast<short>(incut.GetRect().Left - 1);
    auto marks = page.ExtractedObjects.GetExtraRasterComponents().FindInRect(result);
    int nearest = incut.IsLeft() ? result.Right : result.Left;
    for (const CRasterComponent* mark : marks)
        nearest = incut.IsLeft() ? std::min(nearest, mark->GetLeft()) : std::max(nearest, mark->GetRight());
    // For an incut that ends at 200 and a nearest mark that begins at 241, the left side becomes
    // (201 + 241) / 2 = 221.
    if (incut.IsLeft() && nearest > result.Left)
        result.Left = static_cast<short>((result.Left + nearest) / 2);
    if (incut.IsRight() && nearest < result.Right)
        result.Right = static_cast<short>((result.Right + nearest) / 2);
    return result;
}

// Ends tables at keys without a value. One set off by white space on both sides is a heading. With white on one side
// only it ends, or begins, a table.
bool CKeyValueAreasRefiner::splitAtKeysWithoutValues(const CSRect& table, CDivision& division) const {
    const CKeyValueRows& width = page.Rows.Width;
    const int minGap = MinGapAroundKey * page.LineHeight;
    int start = table.Top;
    for (int row = table.Top; row < table.Bottom;) {
        const int keyTop = page.Rows.Keys.FindFirstFilled(row, table.Bottom);
        if (keyTop >= table.Bottom)
            break;
        const int keyBottom = page.Rows.Keys.FindFirstEmpty(keyTop, table.Bottom);
        // A key in the first row of the search opens the table, or the piece behind a cut, and is
        // passed over.
        const bool isFirst = keyTop == row;
        row = keyBottom;
        if (isFirst || !page.Rows.Values.IsEmpty(keyTop, keyBottom))
            continue;

        // The nearest rows with text above and below the key; the white between them and the key
        // is measured next.
        const int before = start < keyTop ? width.FindLastFilled(start, keyTop) : keyTop;
        const int after = width.FindFirstFilled(keyBottom, table.Bottom);
        // White space near a long rule does not count, however high it is.
        const bool isGapAbove = keyTop - before > minGap && !isRuleNear(before, keyTop);
        const bool isGapBelow = after - keyBottom > minGap && !isRuleNear(keyBottom, after);
        if (!isGapAbove && !isGapBelow)
            continue;
        const int cut = std::min<int>((isGapAbove ? before : after) + 1, table.Bottom);
        if (start < cut)
            division.Tables.Add(getRows(table, start, cut));
        row = after;
        if (!isGapBelow) {
            // With white above only, the key opens the next table, which begins in the middle of
            // the white: for a cut at 101 and a key at 181, at row 141.
            start = (cut + keyTop) / 2;
        } else {
            // With white on both sides the key is released as a heading. With white below only it
            // stays at the end of the table above.
            if (isGapAbove)
                division.Texts.Add(getRows(table, cut, after));
            start = after;
        }
    }
    // The answer is not used, since a cut counts here even if no table is left and only headings
    // are released.
    finish(table, start, division);
    return start != table.Top;
}

// Whether a long rule is nearer to these rows than it is wide.
bool CKeyValueAreasRefiner::isRuleNear(int top, int bottom) const {
    // A rule 200 pixels wide in the rows 500 to 503 is near to the rows 650 to 690, as 650 < 703,
    // but not to the rows 710 to 750.
    return std::ranges::any_of(page.LongRules,
        [&](const CSRect& rule) { return rule.Top - rule.Width() < bottom && top < rule.Bottom + rule.Width(); });
}

// Cuts off a first line with hardly a gap, which is the heading of the table.
bool CKeyValueAreasRefiner::cutOffNarrowFirstLine(const CSRect& table, CDivision& division) const {
    Kst::Check(!table.IsEmpty());
    const int lineTop = page.Rows.Width.FindFirstFilled(table.Top, table.Bottom);
    const int lineBottom = page.Rows.Width.FindFirstEmpty(lineTop, table.Bottom);
    // The table must begin with text and go on below its first line, or nothing would remain as a
    // table.
    if (lineTop != table.Top || lineBottom + 1 >= table.Bottom)
        return false;
    // In the rest, gaps up to about five line heights are closed first, so only a wide column
    // counts. In the first line every gap counts.
    const int restWidth = findGapWidth(page.GetRowsRect(lineBottom + 1, table.Bottom), 5 * page.LineHeight);
    const int lineWidth = findGapWidth(page.GetRowsRect(lineTop, lineBottom), 0);
    // The gap of the line must be less than a tenth of the other: beside 150 pixels, 14 cut the
    // line off and 15 do not. A line without any gap in this place stays as well.
    if (restWidth == -1 || lineWidth == -1 || 10 * lineWidth >= restWidth)
        return false;
    division.Tables.Add(getRows(table, lineBottom + 1, table.Bottom));
    division.Texts.Add(getRows(table, lineTop, lineBottom));
    TrimEmptyRows(page, division.Tables);
    return true;
}

// Measures the widest white column in these rows that overlaps the one between keys and values; -1 for none.
int CKeyValueAreasRefiner::findGapWidth(const CSRect& rows, int mergeDistance) const {
    auto lines = page.Lines->FindInRect(rows);
    Kst::CArray<CShortInterval> texts;
    // Only the horizontal extents matter, so one line that runs across the column closes it for
    // all rows.
    for (const CLineFragment* line : lines)
        texts.Add(CShortInterval(line->GetLeft(), line->GetRight()));
    RemoveEmptyIntervals(texts);
    MergeIntervals(texts, mergeDistance);
    Kst::CArray<CShortInterval> gaps;
    GetIntervalGaps(texts, gaps);
    int width = -1;
    for (const CShortInterval& gap : gaps) {
        if (GetCommonLength(gap, CShortInterval(page.Gap.Rect.Left, page.Gap.Rect.Right)) > 0)
            width = std::max(width, gap.Length());
    }
    return width;
}

// Ends tables at rules under the keys whose text stands in the column of values: a signature, for instance.
bool CKeyValueAreasRefiner::splitAtUnkeyedValueLines(const CSRect& table, CDivision& division) const {
    const CSRect& gap = page.Gap.Rect;
    auto rules = page.ExtractedObjects.GetHorzBlackSeparators().FindInRect(table);
    SortRectObjectsByTop(rules);
    int cursor = table.Top;
    for (const CBlackSeparator* rule : rules) {
        if (!table.IncludesRect(rule->GetRect()) || rule->GetRight() > gap.Right)
            continue;
        // Takes the lines that meet the rows of the rule, not just those inside them, since a rule
        // is much lower than a line of text.
        const CSRect value =
            GetRectOfMeetingLines(page, CSRect(gap.Right, rule->GetTop(), table.Right, rule->GetBottom()));
        // Text to the left in the rows of the value is its key, so this is an ordinary row.
        if (value.IsEmpty() || page.HasLineIn(CSRect(table.Left, value.Top, gap.Left, value.Bottom)))
            continue;
        addChunk(getRows(table, cursor, value.Top), division);
        division.Texts.Add(getRows(table, value.Top, value.Bottom));
        cursor = value.Bottom;
    }
    // A table without such a rule goes through here as a whole, so this pass also fits tables to
    // their text.
    if (cursor < table.Bottom)
        addChunk(getRows(table, cursor, table.Bottom), division);
    return !division.IsEmpty();
}

// Adds a piece of the table. The first one is a table in any case, later ones need keys.
void CKeyValueAreasRefiner::addChunk(const CSRect& chunk, CDivision& division) const {
    const CSRect text = GetRectOfLinesInside(page, chunk);
    // The chunk shrinks to its lines only if these still reach across the gap; otherwise it keeps
    // its full size.
    const CSRect rect = page.SpansGap(text) ? text : chunk;
    if (rect.IsEmpty())
        return;
    if (division.Tables.IsEmpty() || page.HasLineIn(CSRect(rect.Left, rect.Top, page.Gap.Rect.Left, rect.Bottom)))
        division.Tables.Add(WidenBySeparators(page, rect, chunk));
    else
        division.Texts.Add(rect);
}

// Releases lines of running text. On a digital page a mark in the gap leads from one word of a text to the next.
bool CKeyValueAreasRefiner::releaseRunningTextLines(const CSRect& table, CDivision& division) const {
    if (!page.PageObjects.IsSourceImageSynthetic())
        return false;
    const CSRect& gap = page.Gap.Rect;
    const CKeyValueRows& width = page.Rows.Width;
    int start = table.Top;
    for (int row = table.Top; row < table.Bottom;) {
        const int top = width.FindFirstFilled(row, table.Bottom);
        if (top >= table.Bottom)
            break;
        const int bottom = width.FindFirstEmpty(top, table.Bottom);
        const bool isFirst = top == row;
        row = bottom;
        if (isFirst || !isLeadByMark(top, bottom))
            continue;
        const CSRect key = GetRectOfMeetingLines(page, CSRect(table.Left, top, gap.Left, bottom));
        const CSRect value = GetRectOfMeetingLines(page, CSRect(gap.Right, top, table.Right, bottom));
        if (key.IsEmpty() || value.IsEmpty() || value.Left - key.Right >= MaxGapInText * page.LineHeight)
            continue;
        // The table ends right below its last text, and the released rows take the white on both
        // sides of the line.
        const int end = width.FindLastFilled(start, top) + 1;
        if (start < end)
            division.Tables.Add(getRows(table, start, end));
        row = width.FindFirstFilled(bottom, table.Bottom);
        division.Texts.Add(getRows(table, end, row));
        start = row;
    }
    if (division.Tables.IsEmpty())
        return false;
    finish(table, start, division);
    return true;
}

// Whether a mark in the gap, wider than high, leads from the key to the value.
bool CKeyValueAreasRefiner::isLeadByMark(int top, int bottom) const {
    auto marks = page.ExtractedObjects.GetExtraRasterComponents().FindInRect(
        CSRect(page.Gap.Rect.Left, top, page.Gap.Rect.Right, bottom));
    return std::ranges::any_of(marks, [](const CRasterComponent* mark) { return mark->ColumnRuns > mark->RowRuns; });
}

// Splits the table at rows whose key has no value, which are headings.
bool CKeyValueAreasRefiner::splitByStructureRows(const CSRect& table, CDivision& division) const {
    // Without a structure the cells cannot be told apart, and the table stays as it is.
    const Kst::CPtr<CTableStructure> structure = tablesMaker.MakeTable(table, false);
    if (structure == nullptr)
        return false;
    CSRect rows;
    CSRect headings;
    // Gathers neighbouring rows of the same kind. A change of kind closes the other run first, so
    // a row, two headings and a row give two tables and one text.
    for (const CTableCell* key : GetKeyCells(*structure)) {
        const CTableCell& value = GetValueCell(*structure, *key);
        // A row without any text is no heading and stays with the rows of the table.
        const bool isHeading = HasText(*key) && !HasText(value);
        if (isHeading)
            addNotEmpty(division.Tables, rows);
        else
            addNotEmpty(division.Texts, headings);
        (isHeading ? headings : rows).UnionRect(UniteRects(key->GetRect(), value.GetRect()));
    }
    addNotEmpty(division.Texts, headings);
    addNotEmpty(division.Tables, rows);
    return !division.IsEmpty();
}

}
