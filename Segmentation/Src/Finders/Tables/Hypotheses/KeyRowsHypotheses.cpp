#include "Finders/Tables/Hypotheses/AlignedTexts.h"
#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"
#include "Finders/Tables/Hypotheses/UnevenLists.h"
#include "Finders/Tables/Structures/CentredTitles.h"
#include "Finders/Tables/Structures/TitledTableMaker.h"

#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <IntervalTools.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr int MinNamesCount = 2;
constexpr int MinListLines = 3;
constexpr int MaxChanceRows = 3;
// In line heights
constexpr int MaxColumnsDistance = 24; // between the widest name and the texts
constexpr int MaxUsualDistance = 8; // beside a longer list
constexpr int MinListTextDistance = 3; // of a single text
constexpr int MaxListTextHeight = 3;
constexpr int MaxTextsDistance = 4; // one below the other
constexpr int MaxRowsDistance = 8; // with much white between them
constexpr int MaxStepsDistance = 4; // of a name to the text before or beside it
constexpr int MaxNamesHeight = 12; // of names that have no texts
constexpr int MaxIndent = 4;
constexpr int MaxNarrowWidth = 16;
constexpr int MaxNameWidth = 8; // of one that is as wide as all others
constexpr int MaxHeadingDistance = 2; // of its text to the rule, and of the rule to the table
const Kst::rational MaxSectionIndent(5, 2);
constexpr int MaxTitledDistance = 3; // of rows below a title without a rule
constexpr int MaxListDistance = 2; // from line to line
constexpr int MaxTitleWidth = 10; // above names of a letter
constexpr int MaxTitledIndent = 5; // of these names
constexpr int MaxCentredTitlesHeight = 3;
constexpr int MaxTitledRowsDistance = 5; // below titles in the middle of their columns
constexpr int MinSparseColumnDistance = 3; // of texts beside some of the names
constexpr int MaxSparseTextHeight = 5;
constexpr int MaxTablesDistance = 2; // side by side
constexpr int MaxMarkBeforeName = 4;
constexpr int MaxMarkWidth = 2; // beside a text, numbers belong to its lines

using CLineRects = Kst::CArray<CSRect>;

int getMaxWidth(const CLineRects& rects) {
    int width = 0;
    for (const CSRect& rect : rects)
        width = std::max(width, rect.Width());
    return width;
}

int getMinWidth(const CLineRects& rects) {
    int width = INT_MAX;
    for (const CSRect& rect : rects)
        width = std::min(width, rect.Width());
    return width;
}

// Lines that begin at one place, and how far down they reach with those that are indented.
struct CColumn {
    CLineRects Texts;
    int Bottom;
    int CrossingBottom = 0; // of the line at which it ended, which may be a row of the table; 0: none
};

struct CTable {
    CSRect Rect;
    int TextsLeft; // of the first column behind the names
};

// Looks for texts that begin at one place, and names before them: options and what they do, members and their types.
class CNamedTextsSearch {
public:
    CNamedTextsSearch(
        CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators, bool withNarrowSpaces)
        : search(search), whiteSeparators(whiteSeparators), lineHeight(search.LineHeight) {
        findHeadings();
        CutLinesIntoAlignedTexts(search.Lines, search.ExtractedObjects, lineHeight, headings, withNarrowSpaces, lines);
    }

    const CLineRects& GetLines() const { return lines; }

    void Find(Kst::CArray<CTableSplitLine>& hypotheses) {
        for (const CSRect& line : lines) {
            closeColumnsAbove(line);
            addText(line);
        }
        endedColumns.Append(columns);
        for (const CColumn& column : endedColumns) {
            addTable(column.Texts);
            addSteps(column.Texts);
        }
        joinEndedColumns();
        joinTables();
        addWiderTables();
        addSections();
        addSectionsBelowTitles();
        Kst::CArray<CUnevenList> lists;
        FindUnevenLists(lines, lineHeight, lists);
        for (const CUnevenList& list : lists)
            tables.Add({uniteWithMarksBefore(list.Rect), list.TextsLeft});
        addRowsBelowCentredTitles();
        for (const CTable& table : tables) {
            if (search.IsFull())
                break;
            const CSRect rect = finishCells(table.Rect);
            add(rect, hypotheses);
            // The heading may be that of a section, with no more than this table in it.
            const CSRect heading = findHeading(rect.Left, rect.Top, rect.Bottom);
            if (!heading.IsEmpty())
                add({rect.Left, heading.Bottom, rect.Right, rect.Bottom}, hypotheses);
            for (const CSRect& other : {extendByMarks(rect), extendByLastColumn(rect),
                     extendBySparseColumn(rect, table.TextsLeft), extendByNames(rect, table.TextsLeft),
                     extendByCentredTitles(rect, table.TextsLeft), completeRows(rect, table.TextsLeft)}) {
                if (other != rect)
                    add(other, hypotheses);
            }
        }
    }

private:
    CTableHypothesesSearch& search;
    const Kst::CArray<CSeparatorVariant>& whiteSeparators;
    const int lineHeight;
    CLineRects lines; // by top
    CLineRects headings; // with the rules below them
    Kst::CArray<CColumn> columns; // that may go on
    Kst::CArray<CColumn> endedColumns;
    Kst::CArray<CTable> tables;

    void add(const CSRect& table, Kst::CArray<CTableSplitLine>& hypotheses) {
        const CSRect rect = IntersectRects(table, search.Fitter.GetAreaRect());
        if (!rect.IsEmpty())
            search.Add(search.Fitter.WidenByWords(rect, lineHeight / 2), THK_TextColumns, hypotheses);
    }

    // That meet the rows.
    template <class TFunction> void forEachLine(int top, int bottom, const TFunction& function) const {
        ForEachTextBetween(lines, top, bottom, lineHeight, function);
    }

    // A short line at the beginning of a rule, with white above and beside it.
    void findHeadings() {
        for (const CSeparatorVariant& separator : search.Separators) {
            const CSRect& rule = separator.GetRect();
            if (separator.IsVertical())
                continue;
            Kst::CFastArray<CLineFragment*, 16> above;
            search.Lines.GetObjectsIntersectingRect(
                {rule.Left, rule.Top - (MaxHeadingDistance + 3) * lineHeight, rule.Right, rule.Top}, above);
            CSRect heading;
            for (const CLineFragment* line : above) {
                if (line->GetRect().Bottom > heading.Bottom)
                    heading = line->GetRect();
            }
            const auto isNear = [&heading](const CLineFragment* line) {
                return line->GetRect() != heading && line->GetRect().Bottom > heading.Top - heading.Height();
            };
            if (!heading.IsEmpty() && heading.Bottom >= rule.Top - MaxHeadingDistance * lineHeight &&
                std::abs(heading.Left - rule.Left) <= lineHeight && 4 * heading.Width() <= 3 * rule.Width() &&
                std::none_of(above.begin(), above.end(), isNear))
                headings.Add(UniteRects(heading, rule));
        }
    }

    // The heading between two rows that covers the position; empty: none.
    CSRect findHeading(int position, int top, int bottom) const {
        for (const CSRect& heading : headings) {
            if (heading.Left <= position && position < heading.Right && heading.Top >= top && heading.Bottom <= bottom)
                return heading;
        }
        return {};
    }

    // Texts that are indented below a heading with a rule, up to the next text that begins where the rule does. Some have
    // no names. A remark on them may stand before the first one.
    void addSections() {
        for (const CSRect& heading : headings) {
            CSRect section = heading;
            int textsLeft = SHRT_MAX;
            bool isApart = true;
            for (const CSRect& line : lines) {
                if (line.Top < heading.Bottom - lineHeight / 4 || line.Right <= heading.Left ||
                    line.Left >= heading.Right)
                    continue;
                if (section == heading && isRemark(line, heading)) {
                    section.UnionRect(line);
                    continue;
                }
                if (line.Left < heading.Left + lineHeight / 4 || line.Top - section.Bottom > 2 * lineHeight) {
                    isApart = std::abs(line.Left - heading.Left) <= lineHeight / 4 || isRuleBetween(section, line.Top);
                    break;
                }
                textsLeft = std::min<int>(textsLeft, line.Left);
                section.UnionRect(line);
            }
            if (isApart && textsLeft - heading.Left <= MaxSectionIndent * lineHeight) {
                addLastMark(section);
                tables.Add({section, textsLeft});
            }
        }
    }

    // A short line that begins where the heading does, close below it and with an indented one close to it.
    bool isRemark(const CSRect& text, const CSRect& heading) const {
        if (std::abs(text.Left - heading.Left) >= lineHeight / 4 || text.Top - heading.Bottom > 2 * lineHeight ||
            2 * text.Width() > heading.Width())
            return false;
        const auto next = std::find_if(lines.begin(), lines.end(), [&](const CSRect& line) {
            return line.Top >= text.Bottom - lineHeight / 4 && line.Right > heading.Left && line.Left < heading.Right;
        });
        return next != lines.end() && next->Left >= heading.Left + lineHeight / 4 &&
            next->Top - text.Bottom <= 2 * lineHeight;
    }

    // Texts that are indented below a line in bolder print, up to the next one that begins where it does.
    void addSectionsBelowTitles() {
        for (const CLineFragment* title : search.Lines) {
            const CSRect& rect = title->GetRect();
            const auto isTitle = [&rect](const CSRect& heading) { return heading.IncludesRect(rect); };
            if (title->IsVertical() || title->IsInverted() || std::any_of(headings.begin(), headings.end(), isTitle))
                continue;
            CSRect section = rect;
            int textsLeft = SHRT_MAX;
            bool hasRows = false;
            for (const CSRect& line : lines) {
                if (line.Bottom <= rect.Top || line.Right <= rect.Left || rect.IncludesRect(line))
                    continue;
                if (line.Top < rect.Bottom - lineHeight / 4) {
                    hasRows = false; // beside it
                    break;
                }
                if (line.Left < rect.Left + lineHeight / 5 ||
                    line.Top - section.Bottom > MaxTitledDistance * lineHeight)
                    break;
                hasRows = true;
                textsLeft = std::min<int>(textsLeft, line.Left);
                section.UnionRect(line);
            }
            if (hasRows && HasBoldTitle(section, search.Lines, lineHeight, search.ExtractedObjects))
                tables.Add({section, textsLeft});
        }
    }

    // With much white between them, in the middle above the columns of a row. Some may have two lines.
    void addRowsBelowCentredTitles() {
        for (const CSRect& first : lines) {
            CSRect titles = first;
            for (CSRect previous; previous != titles;) {
                previous = titles;
                forEachLine(previous.Top, previous.Bottom, [&](const CSRect& line) {
                    if (titles.Bottom - first.Top <= MaxCentredTitlesHeight * lineHeight)
                        titles.UnionRect(line);
                });
            }
            if (titles.Width() == first.Width())
                continue;
            CSRect table = titles;
            bool isAlone = true;
            for (const CSRect& line : lines) {
                if (line.Top < titles.Bottom || line.Right <= titles.Left || line.Left >= titles.Right)
                    continue;
                const int distance = line.Top - table.Bottom;
                if (2 * distance > (table.Bottom == titles.Bottom ? 3 : 1) * lineHeight) {
                    isAlone = 2 * distance >= 3 * lineHeight;
                    break;
                }
                table.UnionRect(line);
            }
            if (isAlone && table != titles && FindCentredTitles(table, search.Lines, lineHeight))
                tables.Add({table, titles.Left});
        }
    }

    // Of the whole width, as above the foot of a page.
    bool isRuleBetween(const CSRect& section, int bottom) const {
        return std::any_of(search.Separators.begin(), search.Separators.end(), [&](const CSeparatorVariant& separator) {
            const CSRect& rule = separator.GetRect();
            return !separator.IsVertical() && rule.Top >= section.Bottom && rule.Bottom <= bottom &&
                rule.Left < section.Left && rule.Right > section.Right;
        });
    }

    // That is no text, as a bracket that closes what stands above.
    void addLastMark(CSRect& section) const {
        Kst::CFastArray<CLineFragment*, 16> below;
        search.Lines.GetObjectsIntersectingRect(
            {section.Left, section.Bottom, section.Right, section.Bottom + lineHeight}, below);
        if (below.Size() == 1 && below.First()->GetRect().Width() <= lineHeight)
            section.UnionRect(below.First()->GetRect());
    }

    // A column ends at a line that begins before it and runs into it, at a heading and at much white.
    void closeColumnsAbove(const CSRect& line) {
        for (int i = columns.Size() - 1; i >= 0; i--) {
            CColumn& column = columns[i];
            const int position = column.Texts.First().Left;
            const bool isCrossed = line.Left < position - lineHeight / 2 && line.Right > position + lineHeight / 2;
            if (isCrossed ||
                !findHeading(position, column.Bottom - lineHeight / 4, line.Top + lineHeight / 4).IsEmpty() ||
                line.Top - column.Bottom > MaxTextsDistance * lineHeight) {
                column.CrossingBottom = isCrossed ? line.Bottom : 0;
                endedColumns.Add(column);
                columns.DeleteAt(i);
            } else if (isIndented(line, position)) {
                column.Bottom = std::max<int>(column.Bottom, line.Bottom);
            }
        }
    }

    void addText(const CSRect& line) {
        for (CColumn& column : columns) {
            if (std::abs(column.Texts.First().Left - line.Left) <= lineHeight / 4) {
                column.Texts.Add(line);
                column.Bottom = std::max<int>(column.Bottom, line.Bottom);
                return;
            }
        }
        columns.Add({{}, line.Bottom});
        columns.Last().Texts.Add(line);
    }

    // When there are names for them.
    void addTable(CLineRects texts) {
        CLineRects names;
        findNames(texts, names);
        if (names.IsEmpty())
            return;
        if (names.Size() < MinNamesCount && texts.Size() >= MinNamesCount) {
            names.DeleteAll();
            findNames(texts, names, true);
        }
        const CSRect first = texts.First();
        const CSRect heading =
            findHeading(first.Left, first.Top - (2 * MaxHeadingDistance + 2) * lineHeight, first.Top + lineHeight / 4);
        if (names.Size() < MinNamesCount && (heading.IsEmpty() || isPartOfText(texts))) {
            addList(names.First(), texts);
            return;
        }
        removeUnnamedEnds(names, heading.IsEmpty() ? lineHeight : 5 * lineHeight / 2, texts);
        const CSRect titles = areMarks(names) ? findTitles(UniteRects(names), UniteRects(texts)) : CSRect();
        if ((!titles.IsEmpty() || areColumns(names, texts, !heading.IsEmpty())) && areShort(names, texts) &&
            areInRows(names, texts))
            tables.Add({UniteRects(heading.IsEmpty() ? titles : UniteRects(heading, first),
                            UniteRects(UniteRects(names), uniteWithIndented(texts))),
                first.Left});
    }

    // Names that each stand a line above their text, in a column as wide as the widest. In a list of terms the texts are
    // only indented.
    void addSteps(const CLineRects& texts) {
        CTable table = {{}, texts.First().Left};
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

    // As those that open and close the parts of a tree.
    CSRect uniteWithMarksBefore(const CSRect& list) const {
        Kst::CFastArray<const CWordFragment*, 16> words;
        search.ExtractedObjects.GetWordFragments().GetObjectsIntersectingRect(
            {list.Left - 2 * lineHeight, list.Top, list.Left, list.Bottom}, words);
        CSRect whole = list;
        for (const CWordFragment* word : words) {
            if (word->GetRect().Width() > lineHeight)
                return list;
            whole.Left = std::min(whole.Left, word->GetRect().Left);
        }
        return whole;
    }

    // The row of another name, with a list beside it. True when there is one.
    bool addListAbove(CTable& table) const {
        CSRect row = table.Rect;
        for (int i = lines.Size() - 1; i >= 0; i--) {
            const CSRect& line = lines[i];
            if (line.Bottom > table.Rect.Top)
                continue;
            const bool isName = line.Right <= table.TextsLeft && line.Right > table.Rect.Left;
            if (row.Top - line.Bottom > 2 * lineHeight || (!isName && !isIndented(line, table.TextsLeft)))
                return false;
            if (isName) {
                const bool hasText = std::any_of(lines.begin(), lines.end(),
                    [&](const CSRect& text) { return isIndented(text, table.TextsLeft) && areLevel(line, text); });
                if (hasText)
                    table.Rect.UnionRect(UniteRects(row, line));
                return hasText;
            }
            row.UnionRect(line);
        }
        return false;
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

    bool areColumns(const CLineRects& names, const CLineRects& texts, bool haveHeading) const {
        const int distance = texts.First().Left - UniteRects(names).Right;
        if ((areMarks(names) || areMarks(texts)) && !areShortNames(names, haveHeading) &&
            !arePartedByWhite(names, texts) && !areLettersBelowTitle(names, texts))
            return false;
        // Wide spaces stand below each other by chance, too.
        if (names.Size() <= MaxChanceRows && 2 * distance < 3 * lineHeight && isPartOfText(texts))
            return false;
        return distance <= MaxUsualDistance * lineHeight ||
            (distance <= MaxColumnsDistance * lineHeight && !doNamesGoOn(names, texts));
    }

    // As narrow as numbers, also in small print.
    bool areMarks(const CLineRects& rects) const {
        int height = 0;
        for (const CSRect& rect : rects)
            height = std::max(height, rect.Height());
        return getMaxWidth(rects) <= std::min(MaxMarkWidth * lineHeight, 5 * height / 2);
    }

    // One directly above the names and one above their texts; empty: none.
    CSRect findTitles(const CSRect& names, const CSRect& texts) const {
        CSRect name;
        CSRect text;
        int count = 0;
        const int bottom = std::min(names.Top, texts.Top);
        forEachLine(bottom - 2 * lineHeight, bottom, [&](const CSRect& line) {
            count++;
            if (std::abs(line.Left - names.Left) <= lineHeight / 4 && line.Right < texts.Left)
                name = line;
            else if (line.Left >= texts.Left - lineHeight / 4 && line.Right <= texts.Right + lineHeight / 4)
                text = line;
        });
        return count == 2 && !name.IsEmpty() && !text.IsEmpty() && areLevel(name, text) ? UniteRects(name, text)
                                                                                        : CSRect();
    }

    // Numbers of a list begin narrower, and those of lines stand closer.
    bool areShortNames(const CLineRects& names, bool haveHeading) const {
        return haveHeading ? getMaxWidth(names) >= lineHeight
                           : getMinWidth(names) >= lineHeight && areApart(names, {3, 2});
    }

    // Indented below a short line, and without the dots or brackets behind the numbers of a list.
    bool areLettersBelowTitle(const CLineRects& names, const CLineRects& texts) const {
        if (names.Size() < MinNamesCount || areMarks(texts) ||
            !std::all_of(names.begin(), names.end(),
                [this](const CSRect& name) { return EndsWithLetter(name, search.ExtractedObjects, lineHeight); }))
            return false;
        const CSRect rect = UniteRects(names);
        const int top = std::min(rect.Top, UniteRects(texts).Top);
        CSRect title;
        forEachLine(top - MaxTitledDistance * lineHeight, top, [&](const CSRect& line) {
            if (line.Bottom <= top + lineHeight / 4 && line.Bottom > title.Bottom)
                title = line;
        });
        const int indent = findRowLeft(rect) - title.Left;
        return !title.IsEmpty() && title.Width() <= MaxTitleWidth * lineHeight && 2 * indent >= lineHeight &&
            indent <= MaxTitledIndent * lineHeight;
    }

    // Another column may stand before the names.
    int findRowLeft(const CSRect& names) const {
        int left = names.Left;
        forEachLine(names.Top, names.Bottom, [&](const CSRect& line) {
            if (line.Right <= names.Left && names.Left - line.Right <= 2 * lineHeight)
                left = std::min<int>(left, line.Left);
        });
        return left;
    }

    // By white that is known along these rows alone. It also stands behind the numbers of a listing, but these are more
    // than two.
    bool arePartedByWhite(const CLineRects& names, const CLineRects& texts) const {
        if (areMarks(names) && (areMarks(texts) || names.Size() > MinNamesCount))
            return false;
        const CSRect rows = UniteRects(UniteRects(names), UniteRects(texts));
        const CSRect gap(UniteRects(names).Right, rows.Top, texts.First().Left, rows.Bottom);
        return std::any_of(whiteSeparators.begin(), whiteSeparators.end(), [&](const CSeparatorVariant& separator) {
            const CSRect& white = separator.GetRect();
            return separator.IsVertical() && white.Intersects(gap) &&
                4 * GetCommonHeight(white, rows) >= 3 * std::max(rows.Height(), white.Height());
        });
    }

    // Whether the lines lie at least so many line heights one below the other.
    bool areApart(const CLineRects& rects, const Kst::rational& distance) const {
        const int stepsCount = rects.Size() - 1;
        return stepsCount > 0 && UniteRects(rects).Height() - lineHeight >= distance * (stepsCount * lineHeight);
    }

    // The last cells of the columns end at different rows.
    CSRect finishCells(CSRect table) const {
        const CSRect lastRows(table.Left, table.Bottom - 2 * lineHeight, table.Right, table.Bottom);
        for (const CSRect& line : lines) {
            if (line.Top < lastRows.Top || line.Bottom <= table.Bottom || line.Left < table.Left ||
                line.Right > table.Right)
                continue;
            bool goesOn = false; // a cell
            bool isCrossing = false;
            forEachLine(lastRows.Top, line.Top + lineHeight / 4, [&](const CSRect& other) {
                if (other == line || other.Bottom > table.Bottom)
                    return;
                if (std::abs(other.Left - line.Left) <= lineHeight / 4)
                    goesOn = goesOn || isNextLine(other, line, table);
                else
                    isCrossing = isCrossing || (other.Left > line.Left && other.Left < line.Right);
            });
            if (goesOn && !isCrossing)
                table.Bottom = line.Bottom;
        }
        return table;
    }

    // Close below the other one, or closer than the rows are to each other.
    bool isNextLine(const CSRect& other, const CSRect& line, const CSRect& table) const {
        const int distance = line.Top - other.Bottom;
        if (distance <= lineHeight / 3)
            return true;
        int rowAbove = SHRT_MIN;
        forEachLine(table.Top, other.Top, [&](const CSRect& text) {
            if (text.Bottom <= other.Top && text.Left < table.Right && text.Right > table.Left)
                rowAbove = std::max<int>(rowAbove, text.Bottom);
        });
        return 3 * distance <= 2 * lineHeight && rowAbove != SHRT_MIN && other.Top - rowAbove >= 2 * distance;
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
        const CSRect table = isFirst ? extendByNames(row, text.Left) : row;
        if (table != row)
            tables.Add({table, text.Left});
    }

    // By what stands right before some of the names, as the way of a parameter.
    CSRect extendByMarks(const CSRect& table) const {
        CSRect wider = table;
        forEachLine(table.Top, table.Bottom, [&](const CSRect& line) {
            const int distance = table.Left - line.Right;
            if (line.Top >= table.Top - lineHeight / 4 && line.Bottom <= table.Bottom + lineHeight / 4 &&
                distance >= -lineHeight / 4 && distance <= lineHeight && line.Width() <= MaxMarkBeforeName * lineHeight)
                wider.UnionRect(line);
        });
        return wider;
    }

    // By texts that hardly begin at one place, one beside each row.
    CSRect extendByLastColumn(const CSRect& table) const {
        CLineRects texts;
        CLineRects rows;
        forEachLine(table.Top - lineHeight, table.Bottom + lineHeight, [&](const CSRect& line) {
            if (line.Left >= table.Right && line.Left - table.Right <= MaxColumnsDistance * lineHeight)
                texts.Add(line);
            else if (4 * (line.Left - table.Left) <= 3 * lineHeight && line.Left >= table.Left &&
                table.Top <= line.Top && line.Bottom <= table.Bottom + lineHeight / 4)
                rows.Add(line);
        });
        if (texts.Size() < MinNamesCount || texts.Size() != rows.Size())
            return table;
        for (int i = 0; i < texts.Size(); i++) {
            if (2 * std::abs(texts[i].Left - texts.First().Left) > lineHeight || !areLevel(texts[i], rows[i]))
                return table;
        }
        return UniteRects(table, UniteRects(texts));
    }

    // By far texts that begin at one place beside some of the rows, with white all around them. They may have more lines
    // than the names.
    CSRect extendBySparseColumn(const CSRect& table, int position) const {
        CLineRects texts;
        CLineRects names;
        bool areAlone = true;
        const int margin = MaxSparseTextHeight * lineHeight;
        forEachLine(table.Top - margin, table.Bottom + margin, [&](const CSRect& line) {
            if (line.Right <= table.Right) {
                if (table.Top <= line.Top && line.Bottom <= table.Bottom && line.Left >= table.Left &&
                    line.Right <= position)
                    names.Add(line);
                return;
            }
            const bool isBeside = line.Left - table.Right >= MinSparseColumnDistance * lineHeight;
            if (!isBeside) {
                areAlone = areAlone && (line.Bottom <= table.Top || line.Top >= table.Bottom);
            } else if (!texts.IsEmpty() && line.Top - texts.Last().Bottom <= lineHeight / 3) {
                areAlone = areAlone && 4 * std::abs(line.Left - texts.Last().Left) <= lineHeight;
                texts.Last().UnionRect(line);
            } else {
                texts.Add(line);
            }
        });
        const auto isInRow = [&](const CSRect& text) {
            return 4 * std::abs(text.Left - texts.First().Left) <= lineHeight &&
                text.Height() <= MaxSparseTextHeight * lineHeight &&
                std::any_of(names.begin(), names.end(), [&](const CSRect& name) {
                    return std::abs(text.Top - name.Top) <= lineHeight / 4 ||
                        std::abs(text.Top + text.Bottom - name.Top - name.Bottom) <= lineHeight / 2;
                });
        };
        return areAlone && std::all_of(texts.begin(), texts.end(), isInRow) ? UniteRects(table, UniteRects(texts))
                                                                            : table;
    }

    // By further names that have no texts.
    CSRect extendByNames(const CSRect& table, int position) const {
        CSRect longer = table;
        CSRect shorter = table; // by one row
        for (const CSRect& line : lines) {
            if (line.Top < table.Bottom - lineHeight / 4 || line.Right <= table.Left || line.Left >= table.Right)
                continue;
            const bool isInLastRow = line.Top < longer.Bottom - lineHeight / 4;
            if ((!isInLastRow && std::abs(line.Left - table.Left) > lineHeight / 4) || line.Right >= position ||
                line.Top - longer.Bottom > 2 * lineHeight)
                return isInLastRow ? shorter : longer;
            if (!isInLastRow)
                shorter = longer;
            longer.UnionRect(line);
        }
        return longer;
    }

    // Of which the next two lines above are one for the names and one for their texts.
    CSRect extendByCentredTitles(const CSRect& table, int position) const {
        CSRect title;
        for (const CSRect& line : lines) {
            if (line.Bottom <= table.Top && line.Right > table.Left && line.Left < table.Right)
                title = line;
        }
        if (title.IsEmpty() || table.Top - title.Bottom > MaxTitledRowsDistance * lineHeight)
            return table;
        CLineRects titles;
        forEachLine(title.Top, title.Bottom, [&](const CSRect& line) {
            if (line.Right > table.Left && line.Left < table.Right)
                titles.Add(line);
        });
        const auto isCentred = [&](const CSRect& rect, int left, int right) {
            CSRect column;
            forEachLine(table.Top, table.Bottom, [&](const CSRect& line) {
                if (line.Left >= left && line.Right <= right)
                    column.UnionRect(line);
            });
            return rect.Left > column.Left && rect.Right < column.Right &&
                std::abs(rect.Left + rect.Right - column.Left - column.Right) <= lineHeight;
        };
        const int textsLeft = position - lineHeight / 4;
        titles.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
        return titles.Size() == 2 && isCentred(titles.First(), table.Left, textsLeft) &&
                isCentred(titles.Last(), textsLeft, table.Right)
            ? UniteRects(table, UniteRects(titles))
            : table;
    }

    // Texts in the middle of their rows have names that begin above the first one and end below the last one. It is seen
    // where all rows stand apart.
    CSRect completeRows(const CSRect& table, int position) const {
        Kst::CFastArray<CShortInterval, 64> rows;
        for (const CSRect& line : lines) {
            if (line.Right > table.Left && line.Left < table.Right)
                rows.Add({line.Top, line.Bottom});
        }
        MergeIntervals(rows, lineHeight / 2);
        CSRect whole = table;
        int maxHeight = 0; // of the rows between the first and the last one
        for (int i = 0; i < rows.Size(); i++) {
            const CShortInterval& row = rows[i];
            if (row.End <= table.Top || row.Begin >= table.Bottom)
                continue;
            if ((i > 0 && row.Begin - rows[i - 1].End < lineHeight) ||
                (i + 1 < rows.Size() && rows[i + 1].Begin - row.End < lineHeight))
                return table;
            if (row.Begin >= table.Top && row.End <= table.Bottom)
                maxHeight = std::max<int>(maxHeight, row.Length());
            whole.Top = std::min(whole.Top, row.Begin);
            whole.Bottom = std::max(whole.Bottom, row.End);
        }
        const int maxAddition = maxHeight / 2;
        bool areCells = table.Top - whole.Top <= maxAddition && whole.Bottom - table.Bottom <= maxAddition;
        forEachLine(whole.Top, whole.Bottom, [&](const CSRect& line) {
            if (line.Right > table.Left && line.Left < table.Right)
                areCells = areCells && (line.Right <= position || line.Left >= position - lineHeight / 4);
        });
        return areCells ? whole : table;
    }

    // Lines that are no columns stand directly above or below.
    bool isPartOfText(const CLineRects& texts) const {
        const CSRect rect = UniteRects(texts);
        bool isPart = false;
        forEachLine(rect.Top - lineHeight / 2, rect.Bottom + lineHeight / 2, [&](const CSRect& line) {
            isPart = isPart || (line.Left < rect.Left - lineHeight / 2 && line.Right > rect.Left + lineHeight / 2);
        });
        return isPart;
    }

    bool isWideRowBetween(const CColumn& column, int top) const {
        return column.CrossingBottom != 0 && top - column.Bottom <= MaxTextsDistance * lineHeight &&
            top - column.CrossingBottom <= 2 * lineHeight;
    }

    // That have no texts, and stand as close to the next as the rows do.
    bool areNamesBetween(const CColumn& column, const CColumn& next) const {
        const int position = column.Texts.First().Left;
        const int top = column.Bottom;
        const int bottom = next.Texts.First().Top;
        const int maxWhite = std::clamp(std::max(findMaxWhite(column.Texts), findMaxWhite(next.Texts)) + lineHeight / 2,
            5 * lineHeight / 2, MaxTextsDistance * lineHeight);
        if (bottom - top > MaxNamesHeight * lineHeight)
            return false;
        int end = top;
        bool areNames = true;
        forEachLine(top, bottom, [&](const CSRect& line) {
            if (line.Left >= position || line.Top < top)
                return;
            areNames = areNames && line.Right <= position && line.Top - end <= maxWhite;
            end = std::max<int>(end, line.Bottom);
        });
        return areNames && end != top && bottom - end <= maxWhite;
    }

    static int findMaxWhite(const CLineRects& texts) {
        int white = 0;
        for (int i = 1; i < texts.Size(); i++)
            white = std::max<int>(white, texts[i].Top - texts[i - 1].Bottom);
        return white;
    }

    // The text between the two belongs to the rows of one or the other.
    bool isWhiteBetween(const CColumn& column, const CColumn& next) const {
        const int top = column.Texts.Last().Top;
        const int bottom = next.Texts.First().Bottom;
        if (next.Texts.First().Top - column.Bottom > MaxRowsDistance * lineHeight)
            return false;
        CLineRects texts = column.Texts;
        texts.Append(next.Texts);
        CLineRects names;
        findNames(texts, names);
        const int left = UniteRects(names).Left;
        Kst::CFastArray<CShortInterval, 16> rows;
        forEachLine(top, bottom, [&](const CSRect& line) {
            if (line.Right > left)
                rows.Add({line.Top, line.Bottom});
        });
        MergeIntervals(rows, lineHeight / 2);
        return !names.IsEmpty() && rows.Size() == 2;
    }

    // Rows across all columns, or of names alone, stand between the others, or much white.
    void joinEndedColumns() {
        for (int i = 0; i < endedColumns.Size(); i++) {
            CColumn column = endedColumns[i];
            const int position = column.Texts.First().Left;
            bool isJoined = false;
            for (int j = i + 1; j < endedColumns.Size();) {
                const CColumn& next = endedColumns[j];
                const int top = next.Texts.First().Top;
                if (std::abs(next.Texts.First().Left - position) > lineHeight / 4 || top < column.Bottom ||
                    !(isWideRowBetween(column, top) || areNamesBetween(column, next) || isWhiteBetween(column, next))) {
                    j++;
                    continue;
                }
                column.Texts.Append(next.Texts);
                column.Bottom = next.Bottom;
                column.CrossingBottom = next.CrossingBottom;
                endedColumns.DeleteAt(j);
                isJoined = true;
            }
            if (isJoined && column.Texts.Size() > MinNamesCount)
                addTable(column.Texts);
        }
    }

    // The next ones before the texts, each beside one of them or between it and the next.
    void findNames(const CLineRects& texts, CLineRects& names, bool shouldJoinWords = false) const {
        const int position = texts.First().Left;
        for (int i = 0; i < texts.Size(); i++) {
            const int top = texts[i].Top - (i == 0 ? lineHeight / 2 : 0);
            const int bottom = i + 1 < texts.Size() ? texts[i + 1].Top : texts[i].Bottom + lineHeight / 2;
            Kst::CFastArray<CSRect, 16> row;
            forEachLine(top, bottom, [&](const CSRect& line) {
                const int middle = (line.Top + line.Bottom) / 2;
                if (line.Right <= position && middle >= top && middle < bottom && !IsBracket(line, lineHeight))
                    row.Add(line);
            });
            for (const CSRect& name : row) {
                const bool isNext = std::none_of(row.begin(), row.end(), [&name](const CSRect& other) {
                    return other.Left >= name.Right && 2 * GetCommonHeight(name, other) >= name.Height();
                });
                if (isNext)
                    names.Add(shouldJoinWords ? joinWords(name, row) : name);
            }
        }
        removeOtherColumns(names);
    }

    // With those before it, which wide spaces of monospaced text cut off.
    CSRect joinWords(const CSRect& last, const Kst::CArray<CSRect>& row) const {
        CSRect name = last;
        for (bool isGrowing = true; isGrowing;) {
            isGrowing = false;
            for (const CSRect& other : row) {
                if (other.Left < name.Left && name.Left - other.Right <= lineHeight && areLevel(other, name)) {
                    name.UnionRect(other);
                    isGrowing = true;
                }
            }
        }
        return name;
    }

    // Beside a text without a name, what stands further left comes next: a menu of the page, another column. But the next
    // column may be nearly empty.
    static void removeOtherColumns(CLineRects& names) {
        names.QuickSort([](const CSRect& a, const CSRect& b) { return a.Right > b.Right; });
        int count = 0;
        const auto addColumn = [&names, &count] {
            const int begin = count;
            for (int left = SHRT_MAX; count < names.Size() && (count == begin || names[count].Right > left); count++)
                left = std::min<int>(left, names[count].Left);
        };
        addColumn();
        if (count < MinNamesCount && names.Size() - count > MinNamesCount)
            addColumn();
        names.SetSize(count);
    }

    bool isIndented(const CSRect& line, int position) const {
        return line.Left > position && line.Left < position + MaxIndent * lineHeight;
    }

    // With no more than a line of white between two lines and those that are indented.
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

    // Lines of text that stand side by side are wide and nearly all of one width. In narrow columns they fill it. Names may
    // do so, too, but then there is more white between them.
    bool areShort(const CLineRects& names, const CLineRects& texts) const {
        if (names.Size() == 1 || areApart(names, {5, 3}))
            return true;
        const int width = std::min(getMaxWidth(names), getMaxWidth(texts));
        if (width > MaxNarrowWidth * lineHeight)
            return getMeanWidth(names) <= Kst::rational(4 * getMaxWidth(names), 5);
        return width <= MaxNameWidth * lineHeight || !areFilled(names) || !areFilled(texts);
    }

    static Kst::rational getMeanWidth(const CLineRects& rects) {
        int sum = 0;
        for (const CSRect& rect : rects)
            sum += rect.Width();
        return {sum, rects.Size()};
    }

    static bool areFilled(const CLineRects& rects) {
        return getMeanWidth(rects) >= Kst::rational(9 * getMaxWidth(rects), 10);
    }

    // The lines of a text beside face those of the other only by chance. Names stand on the first line of their texts or
    // in the middle of several lines.
    bool areInRows(const CLineRects& names, const CLineRects& texts) const {
        if (texts.Size() >= 2 * names.Size())
            return true;
        int facingCount = 0;
        int levelCount = 0;
        for (const CSRect& name : names) {
            facingCount += std::any_of(texts.begin(), texts.end(),
                [&](const CSRect& text) { return GetCommonHeight(name, text) > lineHeight / 4; });
            levelCount +=
                std::any_of(texts.begin(), texts.end(), [&](const CSRect& text) { return areLevel(name, text); });
        }
        return (levelCount != 0 && 3 * levelCount >= 2 * facingCount) ||
            (areRowsApart(names, texts) && !doNamesGoOn(names, texts));
    }

    // Rows in other fonts or of several lines are not level, but stand apart. In nearly all of them the name and its text
    // begin together or have one middle.
    bool areRowsApart(const CLineRects& names, const CLineRects& texts) const {
        Kst::CFastArray<CShortInterval, 64> rows;
        for (const CLineRects* rects : {&names, &texts}) {
            for (const CSRect& rect : *rects)
                rows.Add({rect.Top, rect.Bottom});
        }
        MergeIntervals(rows, lineHeight / 2);
        bool areSure = rows.Size() > MinNamesCount;
        for (int i = 1; i < rows.Size(); i++)
            areSure = areSure && rows[i].Begin - rows[i - 1].End >= lineHeight;
        const int tolerance = lineHeight / (areSure ? 2 : 4);
        const auto count = std::count_if(rows.begin(), rows.end(), [&](const CShortInterval& row) {
            const auto getPart = [&row](const CLineRects& rects) {
                CSRect part;
                for (const CSRect& rect : rects) {
                    if (row.Begin <= rect.Top && rect.Top < row.End)
                        part.UnionRect(rect);
                }
                return part;
            };
            const CSRect name = getPart(names);
            const CSRect text = getPart(texts);
            const int middlesDistance = std::abs(name.Top + name.Bottom - text.Top - text.Bottom) / 2;
            return !name.IsEmpty() && !text.IsEmpty() &&
                std::min(std::abs(name.Top - text.Top), middlesDistance) <= tolerance;
        });
        return count >= MinNamesCount && 4 * count >= 3 * rows.Size();
    }

    // A list that stands beside other text by chance has more lines above and below.
    bool doNamesGoOn(const CLineRects& names, const CLineRects& texts) const {
        const CSRect rect = UniteRects(names);
        const auto isNext = [&](const CSRect& line) {
            return line.Right <= texts.First().Left && line.Left >= rect.Left - lineHeight / 4 &&
                line.Left <= rect.Left + MaxIndent * lineHeight;
        };
        int count = 0;
        int bottom = rect.Bottom;
        for (const CSRect& line : lines) {
            if (line.Top >= bottom && line.Top - bottom <= MaxListDistance * lineHeight && isNext(line)) {
                count++;
                bottom = line.Bottom;
            }
        }
        int top = rect.Top;
        for (int i = lines.Size() - 1; i >= 0; i--) {
            if (lines[i].Bottom <= top && top - lines[i].Bottom <= MaxListDistance * lineHeight && isNext(lines[i])) {
                count++;
                top = lines[i].Top;
            }
        }
        return count >= MinListLines;
    }

    // A line of short letters lies inside the rows of one with long ones.
    bool areLevel(const CSRect& a, const CSRect& b) const {
        return std::min(std::abs(a.Top - b.Top), std::abs(a.Bottom - b.Bottom)) <= lineHeight / 6 ||
            GetCommonHeight(a, b) == std::min(a.Height(), b.Height());
    }

    // Of the same rows.
    bool areBeside(const CSRect& a, const CSRect& b) const {
        return !a.Intersects(b) && CalculateHorzGap(a, b) <= MaxTablesDistance * lineHeight &&
            10 * GetCommonHeight(a, b) >= 9 * std::max(a.Height(), b.Height());
    }

    // A column that is filled only here and there makes tables of a few rows beside those of the other columns. Tables of
    // the same rows may stand side by side, too.
    void addWiderTables() {
        const int count = tables.Size();
        for (int i = 0; i < count; i++) {
            CTable wider = tables[i];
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

    // A table of more columns has several gaps along the same rows.
    void joinTables() {
        // The first lines of cells may begin a little further in than the others.
        const auto areOne = [this](const CTable& a, const CTable& b) {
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
};

}

void FindTablesByKeyRows(CTableHypothesesSearch& search, const Kst::CArray<CSeparatorVariant>& whiteSeparators,
    Kst::CArray<CTableSplitLine>& hypotheses) {
    if (search.LineHeight == -1)
        return;
    CNamedTextsSearch usual(search, whiteSeparators, false);
    usual.Find(hypotheses);
    CNamedTextsSearch narrow(search, whiteSeparators, true);
    if (narrow.GetLines().Size() > usual.GetLines().Size())
        narrow.Find(hypotheses);
}

}
