/*
 * Groups the lines of an area, taken from top to bottom, into columns of texts with a common edge.
 * One search goes by left edges: a line first closes the open columns that it ends, then joins one
 * that is still open or begins a new one. Ended columns are handed over as they are and, where
 * what parts them may belong to the same table, once more in joined form. The other search goes by
 * right edges, takes short lines only and gives its columns a common left edge, so that callers
 * can treat both kinds alike.
 */
#include "Finders/Tables/Hypotheses/KeyRowsColumns.h"

#include "Finders/Tables/Hypotheses/KeyRowsNames.h"
#include <algorithm>
#include <ArrayTools.h>
#include <IntervalTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

// In line heights
constexpr int MaxTextsDistance = 4; // one below the other
constexpr int MaxRowsDistance = 8; // with much white between them
constexpr int MaxNamesHeight = 12; // of names that have no texts
constexpr int MaxAmountWidth = 8;

// Lines that begin at one place, and how far down they reach with those that are indented.
struct CColumn {
    CLineRects Texts;
    // Counts indented lines too, so it may lie below the last of the texts.
    int Bottom;
    int CrossingBottom = 0; // of the line at which it ended, which may be a row of the table; 0: none
};

class CColumnsSearch : private CKeyRowsArea {
public:
    explicit CColumnsSearch(const CKeyRowsArea& area) : CKeyRowsArea(area) {}

    void Find(Kst::CArray<CLineRects>& texts, Kst::CArray<CLineRects>& joinedTexts) {
        for (const CSRect& line : lines) {
            closeColumnsAbove(line);
            addText(line);
        }
        endedColumns.Append(columns);
        for (const CColumn& column : endedColumns)
            texts.Add(column.Texts);
        // Must come last: joining removes columns from endedColumns, and the separate ones have to
        // be handed over as well.
        joinEndedColumns(joinedTexts);
    }

private:
    Kst::CArray<CColumn> columns; // that may go on
    Kst::CArray<CColumn> endedColumns;

    // A column ends at a line that begins before it and runs into it, at a heading and at much white.
    void closeColumnsAbove(const CSRect& line) {
        // Backwards, since ended columns are deleted on the way.
        for (int i = columns.Size() - 1; i >= 0; i--) {
            CColumn& column = columns[i];
            const int position = column.Texts.First().Left;
            // Half a line height on both sides keeps slight overlaps from counting. With a line
            // height of 40 and a column at 200, a line from 100 to 400 crosses, one from 185 to
            // 400 does not.
            const bool isCrossed = line.Left < position - lineHeight / 2 && line.Right > position + lineHeight / 2;
            if (isCrossed ||
                !findHeading(position, column.Bottom - lineHeight / 4, line.Top + lineHeight / 4).IsEmpty() ||
                line.Top - column.Bottom > MaxTextsDistance * lineHeight) {
                // After a heading or white alone it stays 0, and isWideRowBetween then refuses the
                // column.
                column.CrossingBottom = isCrossed ? line.Bottom : 0;
                endedColumns.Add(column);
                columns.DeleteAt(i);
            } else if (isIndented(line, position)) {
                // Without this, white would be measured from the last text, and a long indented
                // list would end the column.
                column.Bottom = std::max<int>(column.Bottom, line.Bottom);
            }
        }
    }

    void addText(const CSRect& line) {
        for (CColumn& column : columns) {
            // Compared with the first text, not the last one, so that small shifts cannot add up
            // down the column.
            if (std::abs(column.Texts.First().Left - line.Left) <= lineHeight / 4) {
                column.Texts.Add(line);
                column.Bottom = std::max<int>(column.Bottom, line.Bottom);
                return;
            }
        }
        columns.Add({{}, line.Bottom});
        columns.Last().Texts.Add(line);
    }

    // Joins the columns of one table that rows across all columns, rows of names alone or much white have parted.
    void joinEndedColumns(Kst::CArray<CLineRects>& joinedTexts) {
        for (int i = 0; i < endedColumns.Size(); i++) {
            // A copy, as it grows by the texts of others while the array loses them.
            CColumn column = endedColumns[i];
            const int position = column.Texts.First().Left;
            bool isJoined = false;
            for (int j = i + 1; j < endedColumns.Size();) {
                const CColumn& next = endedColumns[j];
                const int top = next.Texts.First().Top;
                // The next column must begin at the same place and wholly below this one. One that
                // fails is skipped, and later ones are still tried.
                if (std::abs(next.Texts.First().Left - position) > lineHeight / 4 || top < column.Bottom ||
                    !(isWideRowBetween(column, top) || areNamesBetween(column, next) || isWhiteBetween(column, next))) {
                    j++;
                    continue;
                }
                column.Texts.Append(next.Texts);
                column.Bottom = next.Bottom;
                column.CrossingBottom = next.CrossingBottom;
                // Deleted only after its values are taken, as `next` refers into the array. The
                // column behind it moves to j and is compared with the grown one.
                endedColumns.DeleteAt(j);
                isJoined = true;
            }
            if (isJoined && column.Texts.Size() > MinNamesCount)
                joinedTexts.Add(column.Texts);
        }
    }

    // With a line height of 40, a column that ends at 400 and is crossed by a line down to 450
    // goes on at 500: 100 is within 160, and 50 within 80.
    bool isWideRowBetween(const CColumn& column, int top) const {
        return column.CrossingBottom != 0 && top - column.Bottom <= MaxTextsDistance * lineHeight &&
            top - column.CrossingBottom <= 2 * lineHeight;
    }

    // Whether names without texts stand between the two, as close to each other as the rows do.
    bool areNamesBetween(const CColumn& column, const CColumn& next) const {
        const int position = column.Texts.First().Left;
        const int top = column.Bottom;
        const int bottom = next.Texts.First().Top;
        // The rows set the measure within fixed bounds. With a line height of 40 and a largest
        // white of 90, names may be 110 apart; the bounds are 100 and 160.
        const int maxWhite = std::clamp(std::max(findMaxWhite(column.Texts), findMaxWhite(next.Texts)) + lineHeight / 2,
            5 * lineHeight / 2, MaxTextsDistance * lineHeight);
        if (bottom - top > MaxNamesHeight * lineHeight)
            return false;
        int end = top;
        bool areNames = true;
        forEachLine(top, bottom, [&](const CSRect& line) {
            if (line.Left >= position || line.Top < top)
                return;
            // A line that begins before the texts but reaches into them is no name and rules out
            // the join.
            areNames = areNames && line.Right <= position && line.Top - end <= maxWhite;
            end = std::max<int>(end, line.Bottom);
        });
        // If `end` has not moved, no name was found. The white below the last name counts like
        // that between names.
        return areNames && end != top && bottom - end <= maxWhite;
    }

    static int findMaxWhite(const CLineRects& texts) {
        int white = 0;
        for (int i = 1; i < texts.Size(); i++)
            white = std::max<int>(white, texts[i].Top - texts[i - 1].Bottom);
        return white;
    }

    // Whether all text between the two belongs to the rows of one or the other.
    bool isWhiteBetween(const CColumn& column, const CColumn& next) const {
        // Both neighbouring rows are included, so that exactly two rows remain when nothing stands
        // between them.
        const int top = column.Texts.Last().Top;
        const int bottom = next.Texts.First().Bottom;
        if (next.Texts.First().Top - column.Bottom > MaxRowsDistance * lineHeight)
            return false;
        CLineRects texts = column.Texts;
        texts.Append(next.Texts);
        CLineRects names;
        FindKeyRowsNames(*this, texts, names);
        const int left = UniteRects(names).Left;
        Kst::CFastArray<CShortInterval, 16> rows;
        forEachLine(top, bottom, [&](const CSRect& line) {
            // What lies wholly to the left of the names is outside the table and does not count.
            if (line.Right > left)
                rows.Add({line.Top, line.Bottom});
        });
        MergeIntervals(rows, lineHeight / 2);
        // A third row would be text that belongs to neither column; a single one means that the
        // two are not apart.
        return !names.IsEmpty() && rows.Size() == 2;
    }
};

class CAmountsSearch : private CKeyRowsArea {
public:
    explicit CAmountsSearch(const CKeyRowsArea& area) : CKeyRowsArea(area) {}

    void Find(Kst::CArray<CLineRects>& amounts) const {
        Kst::CArray<CLineRects> columns;
        for (const CSRect& line : lines) {
            if (line.Width() <= MaxAmountWidth * lineHeight)
                addAmount(line, columns);
        }
        for (CLineRects& column : columns) {
            const short left = UniteRects(column).Left;
            // Columns that also begin at one place are left to CColumnsSearch. This drops single
            // lines as well, as they never differ from their own left edge.
            if (std::ranges::all_of(column, [&](const CSRect& line) { return line.Left - left <= lineHeight / 4; }))
                continue;
            // With a line height of 40, amounts that begin at 500, 520 and 505 are kept, since 20
            // exceeds 10, and all then begin at 500.
            for (CSRect& amount : column)
                amount.Left = left;
            amounts.Add(column);
        }
    }

private:
    // Only the last column at a place may go on.
    void addAmount(const CSRect& line, Kst::CArray<CLineRects>& columns) const {
        for (int i = columns.Size() - 1; i >= 0; i--) {
            const CSRect& last = columns[i].Last();
            // Compared with the last amount, so the right edge may shift little by little.
            if (std::abs(last.Right - line.Right) > lineHeight / 4)
                continue;
            // The search stops here instead of trying older columns at this place, and the line
            // begins a new one.
            if (line.Top - last.Bottom > MaxTextsDistance * lineHeight ||
                !findHeading(line.Left, last.Bottom - lineHeight / 4, line.Top + lineHeight / 4).IsEmpty())
                break;
            columns[i].Add(line);
            return;
        }
        columns.Add(CLineRects());
        columns.Last().Add(line);
    }
};

}

// Results are appended to both arrays. Each call needs a new search object, as the columns it
// collects are never cleared.
void FindKeyRowsColumns(const CKeyRowsArea& area, Kst::CArray<CLineRects>& columns, Kst::CArray<CLineRects>& joined) {
    CColumnsSearch(area).Find(columns, joined);
}

void FindKeyRowsAmounts(const CKeyRowsArea& area, Kst::CArray<CLineRects>& columns) {
    CAmountsSearch(area).Find(columns);
}

}
