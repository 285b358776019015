#include "Finders/Tables/Hypotheses/KeyRowsColumns.h"
#include "Finders/Tables/Hypotheses/KeyRowsExtender.h"
#include "Finders/Tables/Hypotheses/KeyRowsNames.h"
#include "Finders/Tables/Hypotheses/KeyRowsSections.h"

#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <RectTools.h>

namespace Folian {

namespace {

// In line heights
constexpr int MinListTextDistance = 3; // of a single text
constexpr int MaxListTextHeight = 3;
constexpr int MaxStepsDistance = 4; // of a name to the text before or beside it
constexpr int MaxTablesDistance = 2; // side by side
constexpr int MaxHeadingDistance = 6; // of its top to the first text

// Looks for texts that begin at one place, and names before them: options and what they do, members and their types.
class CNamedTextsSearch : private CKeyRowsArea {
public:
    CNamedTextsSearch(CTableHypothesesSearch& output, const CKeyRowsArea& area)
        : CKeyRowsArea(area), output(output), extender(area) {}

    void Find(Kst::CArray<CTableSplitLine>& hypotheses) {
        Kst::CArray<CLineRects> columns;
        Kst::CArray<CLineRects> joinedColumns;
        FindKeyRowsColumns(*this, columns, joinedColumns);
        for (const CLineRects& texts : columns) {
            addTable(texts);
            addSteps(texts);
        }
        for (const CLineRects& texts : joinedColumns)
            addTable(texts);
        Kst::CArray<CLineRects> amountsColumns;
        FindKeyRowsAmounts(*this, amountsColumns);
        for (const CLineRects& amounts : amountsColumns) {
            const CSRect rect = UniteRects(amounts);
            const bool isInGrid = std::ranges::any_of(hypotheses, [&rect](const CTableSplitLine& hypothesis) {
                return hypothesis.Kind == THK_InnerCrossing && hypothesis.Rect.IncludesRect(rect);
            });
            if (!isInGrid)
                addTable(amounts, true);
        }
        joinTables();
        addWiderTables();
        FindKeyRowsSections(*this, tables);
        for (const CKeyRowsTable& table : tables) {
            if (search.IsFull())
                break;
            const CSRect rect = extender.FinishCells(table.Rect);
            add(rect, hypotheses);
            // The heading may be that of a section, with no more than this table in it.
            const CSRect heading = findHeading(rect.Left, rect.Top, rect.Bottom);
            if (!heading.IsEmpty())
                add({rect.Left, heading.Bottom, rect.Right, rect.Bottom}, hypotheses);
            CLineRects larger;
            extender.FindLarger(rect, table.TextsLeft, larger);
            for (const CSRect& other : larger)
                add(other, hypotheses);
        }
    }

private:
    CTableHypothesesSearch& output;
    const CKeyRowsExtender extender;
    Kst::CArray<CKeyRowsTable> tables;

    void add(const CSRect& table, Kst::CArray<CTableSplitLine>& hypotheses) {
        const CSRect rect = IntersectRects(table, search.Fitter.GetAreaRect());
        if (!rect.IsEmpty())
            output.Add(search.Fitter.WidenByWords(rect, lineHeight / 2), THK_TextColumns, hypotheses);
    }

    // Adds a table of the texts when there are names for them.
    void addTable(CLineRects texts, bool areAmounts = false) {
        CLineRects names;
        FindKeyRowsNames(*this, texts, names);
        if (names.IsEmpty())
            return;
        if (names.Size() < MinNamesCount && texts.Size() >= MinNamesCount) {
            names.DeleteAll();
            FindKeyRowsNames(*this, texts, names, true);
        }
        const CSRect first = texts.First();
        const CSRect heading =
            findHeading(first.Left, first.Top - MaxHeadingDistance * lineHeight, first.Top + lineHeight / 4);
        if (names.Size() < MinNamesCount && (heading.IsEmpty() || IsPartOfText(*this, texts))) {
            addList(names.First(), texts);
            return;
        }
        removeUnnamedEnds(names, heading.IsEmpty() ? lineHeight : 5 * lineHeight / 2, texts);
        CSRect titles;
        if (AreKeyRows(*this, names, texts, areAmounts, !heading.IsEmpty(), titles))
            tables.Add({UniteRects(heading.IsEmpty() ? titles : UniteRects(heading, first),
                            UniteRects(UniteRects(names), uniteWithIndented(texts))),
                first.Left});
    }

    // What stands apart from the named texts may only begin at the same place.
    void removeUnnamedEnds(const CLineRects& names, int maxWhite, CLineRects& texts) const {
        const CSRect rows = UniteRects(names);
        int end = texts.Size();
        while (end > 1 && texts[end - 1].Top >= rows.Bottom)
            end--;
        while (end < texts.Size() && doesTextGoOn(texts[end - 1], texts[end], maxWhite))
            end++;
        texts.SetSize(end);
        int begin = 0;
        while (begin + 1 < texts.Size() && texts[begin].Bottom <= rows.Top)
            begin++;
        while (begin > 0 && doesTextGoOn(texts[begin - 1], texts[begin], maxWhite))
            begin--;
        texts.DeleteAt(0, begin);
    }

    // Whether the next text goes on below the first one, with no more than a line of white between two lines and those
    // that are indented.
    bool doesTextGoOn(const CSRect& text, const CSRect& next, int maxWhite) const {
        int bottom = text.Bottom;
        forEachLine(text.Bottom, next.Top, [&](const CSRect& line) {
            if (isIndented(line, text.Left) && line.Top - bottom <= maxWhite)
                bottom = std::max<int>(bottom, line.Bottom);
        });
        return next.Top - bottom <= maxWhite;
    }

    CSRect uniteWithIndented(const CLineRects& texts) const {
        const CSRect rect = UniteRects(texts);
        CSRect whole = rect;
        forEachLine(rect.Top, rect.Bottom, [&](const CSRect& line) {
            if (isIndented(line, rect.Left) && rect.Top <= line.Top && line.Bottom <= rect.Bottom)
                whole.UnionRect(line);
        });
        // The last text may end with a list.
        for (const CSRect& line : lines) {
            if (line.Top < whole.Bottom - lineHeight / 4 || texts.Size() < MinListLines)
                continue;
            if (!isIndented(line, rect.Left) || line.Top - whole.Bottom > 2 * lineHeight)
                break;
            whole.UnionRect(line);
        }
        return whole;
    }

    // Adds tables whose names each stand a line above their text, in a column as wide as the widest. In a list of terms
    // the texts are only indented.
    void addSteps(const CLineRects& texts) {
        CKeyRowsTable table = {{}, texts.First().Left};
        int namesLeft = SHRT_MAX;
        int namesRight = 0;
        int namesCount = 0;
        const auto close = [&] {
            if (!table.Rect.IsEmpty() && table.TextsLeft - namesLeft > MaxIndent * lineHeight &&
                table.TextsLeft - namesRight <= MaxStepsDistance * lineHeight &&
                (addListAbove(table) || namesCount >= MinNamesCount))
                tables.Add(table);
            table.Rect = CSRect();
            namesLeft = SHRT_MAX;
            namesRight = 0;
            namesCount = 0;
        };
        for (const CSRect& text : texts) {
            const CSRect name = findNameAbove(text);
            if (name.IsEmpty() && !table.Rect.IsEmpty() && text.Top - table.Rect.Bottom <= 2 * lineHeight / 3) {
                table.Rect.UnionRect(text);
                continue;
            }
            if (name.IsEmpty() || name.Top - table.Rect.Bottom > MaxStepsDistance * lineHeight)
                close();
            if (name.IsEmpty())
                continue;
            table.Rect.UnionRect(UniteRects(name, text));
            namesLeft = std::min<int>(namesLeft, name.Left);
            namesRight = std::max<int>(namesRight, name.Right);
            namesCount++;
        }
        close();
    }

    // The only line before the text and the one above it; empty: none.
    CSRect findNameAbove(const CSRect& text) const {
        CSRect name;
        bool isAlone = true;
        forEachLine(text.Top - lineHeight, text.Bottom, [&](const CSRect& line) {
            if (line == text || line.Bottom <= text.Top - lineHeight / 2)
                return;
            isAlone = isAlone && name.IsEmpty() && line.Right <= text.Left && line.Bottom <= text.Top + lineHeight / 4;
            name = line;
        });
        return isAlone ? name : CSRect();
    }

    // The row of another name, with a list beside it. True when there is one.
    bool addListAbove(CKeyRowsTable& table) const {
        CSRect row = table.Rect;
        for (int i = lines.Size() - 1; i >= 0; i--) {
            const CSRect& line = lines[i];
            if (line.Bottom > table.Rect.Top)
                continue;
            const bool isName = line.Right <= table.TextsLeft && line.Right > table.Rect.Left;
            if (row.Top - line.Bottom > 2 * lineHeight || (!isName && !isIndented(line, table.TextsLeft)))
                return false;
            if (isName) {
                const bool hasText = std::ranges::any_of(lines,
                    [&](const CSRect& text) { return isIndented(text, table.TextsLeft) && areLevel(line, text); });
                if (hasText)
                    table.Rect.UnionRect(UniteRects(row, line));
                return hasText;
            }
            row.UnionRect(line);
        }
        return false;
    }

    // Only beside the first of several names stands a text: often these are the titles of the columns.
    void addList(const CSRect& name, const CLineRects& texts) {
        const CSRect text = UniteRects(texts);
        if (!areLevel(name, texts.First()) || text.Left - name.Right < MinListTextDistance * lineHeight ||
            text.Height() > MaxListTextHeight * lineHeight)
            return;
        const CSRect row = UniteRects(name, text);
        bool isFirst = true;
        forEachLine(row.Top - 3 * lineHeight / 2, row.Bottom + lineHeight / 3, [&](const CSRect& line) {
            if (row.IncludesRect(line) || line.Left >= row.Right || line.Right <= row.Left)
                return;
            const bool isNear = line.Bottom > row.Top - lineHeight / 3;
            isFirst = isFirst && !isNear && std::abs(line.Left - name.Left) > lineHeight / 8;
        });
        const CSRect table = isFirst ? extender.ExtendByNames(row, text.Left) : row;
        if (table != row)
            tables.Add({table, text.Left});
    }

    // A table of more columns has several gaps along the same rows.
    void joinTables() {
        // The first lines of cells may begin a little further in than the others.
        const auto areOne = [this](const CKeyRowsTable& a, const CKeyRowsTable& b) {
            const int maxHeight = std::max(a.Rect.Height(), b.Rect.Height());
            return a.Rect.Intersects(b.Rect) &&
                (4 * GetCommonHeight(a.Rect, b.Rect) >= 3 * maxHeight ||
                    (std::abs(a.Rect.Left - b.Rect.Left) <= lineHeight / 4 &&
                        2 * std::abs(a.TextsLeft - b.TextsLeft) <= lineHeight));
        };
        for (int i = 0; i < tables.Size(); i++) {
            for (int j = 0; j < tables.Size();) {
                if (i == j || !areOne(tables[i], tables[j])) {
                    j++;
                    continue;
                }
                tables[i].Rect.UnionRect(tables[j].Rect);
                tables[i].TextsLeft = std::min(tables[i].TextsLeft, tables[j].TextsLeft);
                tables.DeleteAt(j);
                if (j < i)
                    i--;
                j = 0;
            }
        }
    }

    // A column that is filled only here and there makes tables of a few rows beside those of the other columns. Tables of
    // the same rows may stand side by side, too.
    void addWiderTables() {
        const int count = tables.Size();
        for (int i = 0; i < count; i++) {
            CKeyRowsTable wider = tables[i];
            for (int j = 0; j < count; j++) {
                const CSRect& rect = tables[j].Rect;
                if ((rect.Intersects(tables[i].Rect) &&
                        4 * GetCommonHeight(rect, tables[i].Rect) >= 3 * rect.Height()) ||
                    areBeside(rect, tables[i].Rect)) {
                    wider.Rect.UnionRect(rect);
                    wider.TextsLeft = std::min(wider.TextsLeft, tables[j].TextsLeft);
                }
            }
            if (wider.Rect.Left < tables[i].Rect.Left || wider.Rect.Right > tables[i].Rect.Right)
                tables.Add(wider);
        }
    }

    // Whether both have the same rows.
    bool areBeside(const CSRect& a, const CSRect& b) const {
        return !a.Intersects(b) && CalculateHorzGap(a, b) <= MaxTablesDistance * lineHeight &&
            10 * GetCommonHeight(a, b) >= 9 * std::max(a.Height(), b.Height());
    }
};

// Whether the lines cover each other more than they leave white, as what lies crosswise does. That has no rows, but all
// kinds of names.
bool doLinesCoverEachOther(const CLineRects& lines) {
    long long area = 0;
    for (const CSRect& line : lines)
        area += line.Area();
    return area > UniteRects(lines).Area();
}

}

void FindTablesByKeyRows(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    Kst::CArray<CTableSplitLine>& hypotheses) {
    if (search.LineHeight == -1)
        return;
    CLineRects headings;
    FindKeyRowsHeadings(search, headings);
    int usualCount = 0;
    for (const bool withNarrowSpaces : {false, true}) {
        CLineRects lines;
        CutLinesIntoAlignedTexts(
            search.Lines, search.ExtractedObjects, search.LineHeight, headings, withNarrowSpaces, lines);
        if (lines.Size() > usualCount && !doLinesCoverEachOther(lines))
            CNamedTextsSearch(search, {search, whiteSeparators, headings, lines}).Find(hypotheses);
        usualCount = lines.Size();
    }
}

}
