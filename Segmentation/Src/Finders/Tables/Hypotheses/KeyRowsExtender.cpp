/*
 * Tries to enlarge a table of names and texts by lines that stand at its borders. FinishCells
 * lengthens the table to the end of its last cells; the caller passes the result on to FindLarger,
 * which tries each further extension on that same table and hands over those that differ from it.
 * An extension whose conditions are not met returns the table unchanged, which stands for no
 * result. Nothing is kept between calls, but several methods rely on the lines being ordered by
 * top.
 */
#include "Finders/Tables/Hypotheses/KeyRowsExtender.h"

#include <algorithm>
#include <IntervalTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// In line heights
constexpr int MaxTitledRowsDistance = 5; // below titles in the middle of their columns
constexpr int MinSparseColumnDistance = 3; // of texts beside some of the names
constexpr int MaxSparseTextHeight = 5;
constexpr int MaxMarkBeforeName = 4;

}

CSRect CKeyRowsExtender::FinishCells(CSRect table) const {
    // Taken from the table as it was passed in; it does not move down while the table grows.
    const CSRect lastRows(table.Left, table.Bottom - 2 * lineHeight, table.Right, table.Bottom);
    for (const CSRect& line : lines) {
        if (line.Top < lastRows.Top || line.Bottom <= table.Bottom || line.Left < table.Left ||
            line.Right > table.Right)
            continue;
        bool goesOn = false; // a cell
        bool isCrossing = false;
        forEachLine(lastRows.Top, line.Top + lineHeight / 4, [&](const CSRect& other) {
            // Lines below the current end do not count until they are accepted themselves. As the
            // end moves with each accepted line, a cell of several lines is followed one by one.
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

CSRect CKeyRowsExtender::ExtendByNames(const CSRect& table, int position) const {
    CSRect longer = table;
    // Kept because a text may turn up beside a name that has already been added.
    CSRect shorter = table; // by one row
    for (const CSRect& line : lines) {
        if (line.Top < table.Bottom - lineHeight / 4 || line.Right <= table.Left || line.Left >= table.Right)
            continue;
        // With a line height of 40 and a name from 410 to 440 just added, a line at 415 is in its
        // row, as 415 is less than 430. If it reaches the texts, that row is given up again.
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

void CKeyRowsExtender::FindLarger(const CSRect& table, int position, CLineRects& larger) const {
    // Each way starts from the same table, so the extensions are never combined with each other.
    for (const CSRect& other : {extendByMarks(table), extendByLastColumn(table), extendBySparseColumn(table, position),
             ExtendByNames(table, position), extendByCentredTitles(table, position), completeRows(table, position)}) {
        if (other != table)
            larger.Add(other);
    }
}

// With a line height of 30, a distance of up to 10 is enough by itself. One of 18 needs a row
// above that ends at least 36 higher.
bool CKeyRowsExtender::isNextLine(const CSRect& other, const CSRect& line, const CSRect& table) const {
    const int distance = line.Top - other.Bottom;
    if (distance <= lineHeight / 3)
        return true;
    int rowAbove = SHRT_MIN;
    forEachLine(table.Top, other.Top, [&](const CSRect& text) {
        if (text.Bottom <= other.Top && text.Left < table.Right && text.Right > table.Left)
            rowAbove = std::max<int>(rowAbove, text.Bottom);
    });
    // Without a row above there is nothing to compare the distance with, so the line is refused.
    return 3 * distance <= 2 * lineHeight && rowAbove != SHRT_MIN && other.Top - rowAbove >= 2 * distance;
}

CSRect CKeyRowsExtender::extendByMarks(const CSRect& table) const {
    CSRect wider = table;
    forEachLine(table.Top, table.Bottom, [&](const CSRect& line) {
        // Measured from the original table, so a mark before another mark is not reached. Slightly
        // negative distances allow for marks that touch the names.
        const int distance = table.Left - line.Right;
        if (line.Top >= table.Top - lineHeight / 4 && line.Bottom <= table.Bottom + lineHeight / 4 &&
            distance >= -lineHeight / 4 && distance <= lineHeight && line.Width() <= MaxMarkBeforeName * lineHeight)
            wider.UnionRect(line);
    });
    return wider;
}

CSRect CKeyRowsExtender::extendByLastColumn(const CSRect& table) const {
    CLineRects texts;
    CLineRects rows;
    // Looks one line height beyond the table: a column that goes on there gets more texts than
    // rows and is refused.
    forEachLine(table.Top - lineHeight, table.Bottom + lineHeight, [&](const CSRect& line) {
        if (line.Left >= table.Right && line.Left - table.Right <= MaxColumnsDistance * lineHeight)
            texts.Add(line);
        else if (4 * (line.Left - table.Left) <= 3 * lineHeight && line.Left >= table.Left && table.Top <= line.Top &&
            line.Bottom <= table.Bottom + lineHeight / 4)
            rows.Add(line);
    });
    // Both lists are compared pair by pair below, which needs equal counts. A name of two lines
    // therefore rules out this way.
    if (texts.Size() < MinNamesCount || texts.Size() != rows.Size())
        return table;
    for (int i = 0; i < texts.Size(); i++) {
        if (2 * std::abs(texts[i].Left - texts.First().Left) > lineHeight || !areLevel(texts[i], rows[i]))
            return table;
    }
    return UniteRects(table, UniteRects(texts));
}

CSRect CKeyRowsExtender::extendBySparseColumn(const CSRect& table, int position) const {
    CLineRects texts;
    CLineRects names;
    bool areAlone = true;
    // The margin lets in texts that are higher than their names and begin above or end below the
    // table.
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
            // A line near the right border or across it breaks the white, unless it lies wholly
            // above or below the table.
            areAlone = areAlone && (line.Bottom <= table.Top || line.Top >= table.Bottom);
        } else if (!texts.IsEmpty() && line.Top - texts.Last().Bottom <= lineHeight / 3) {
            // A close line goes on the text above only if it begins at the same place. Otherwise
            // there is more than one column, and the table stays as it is.
            areAlone = areAlone && 4 * std::abs(line.Left - texts.Last().Left) <= lineHeight;
            texts.Last().UnionRect(line);
        } else {
            texts.Add(line);
        }
    });
    // A text belongs to a name if their tops or their middles are level. With a line height of 40,
    // a text from 70 to 160 fits a name from 100 to 130: the tops are 30 apart, but both sums of
    // top and bottom are 230.
    const auto isInRow = [&](const CSRect& text) {
        return 4 * std::abs(text.Left - texts.First().Left) <= lineHeight &&
            text.Height() <= MaxSparseTextHeight * lineHeight && std::ranges::any_of(names, [&](const CSRect& name) {
                return std::abs(text.Top - name.Top) <= lineHeight / 4 ||
                    std::abs(text.Top + text.Bottom - name.Top - name.Bottom) <= lineHeight / 2;
            });
    };
    return areAlone && std::ranges::all_of(texts, isInRow) ? UniteRects(table, UniteRects(texts)) : table;
}

CSRect CKeyRowsExtender::extendByCentredTitles(const CSRect& table, int position) const {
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
    // The title must be narrower than its column on both sides. Sums of edges are twice the
    // middles, so these may differ by half a line height: a title from 150 to 260 fits a column
    // from 100 to 300, as 410 and 400 are close.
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
    // Lines come by top, so the title over the texts may be found first.
    titles.QuickSort([](const CSRect& a, const CSRect& b) { return a.Left < b.Left; });
    return titles.Size() == 2 && isCentred(titles.First(), table.Left, textsLeft) &&
            isCentred(titles.Last(), textsLeft, table.Right)
        ? UniteRects(table, UniteRects(titles))
        : table;
}

CSRect CKeyRowsExtender::completeRows(const CSRect& table, int position) const {
    Kst::CFastArray<CShortInterval, 64> rows;
    // Takes lines of the whole height, as rows cut by the table's border and the neighbours beyond
    // it are needed too.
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
        // Where any row that meets the table is less than a line height from the next, it is
        // unclear which lines make up a name.
        if ((i > 0 && row.Begin - rows[i - 1].End < lineHeight) ||
            (i + 1 < rows.Size() && rows[i + 1].Begin - row.End < lineHeight))
            return table;
        if (row.Begin >= table.Top && row.End <= table.Bottom)
            maxHeight = std::max<int>(maxHeight, row.Length());
        whole.Top = std::min(whole.Top, row.Begin);
        whole.Bottom = std::max(whole.Bottom, row.End);
    }
    // Only rows wholly inside give a measure. If the highest is 60, the table may grow by 30 at
    // each end; without such a row it cannot grow.
    const int maxAddition = maxHeight / 2;
    bool areCells = table.Top - whole.Top <= maxAddition && whole.Bottom - table.Bottom <= maxAddition;
    forEachLine(whole.Top, whole.Bottom, [&](const CSRect& line) {
        // A line that spans the gap between names and texts is no cell and undoes the extension.
        if (line.Right > table.Left && line.Left < table.Right)
            areCells = areCells && (line.Right <= position || line.Left >= position - lineHeight / 4);
    });
    return areCells ? whole : table;
}

}
