#include "Finders/Tables/Hypotheses/TableHypothesesSearch.h"

#include <algorithm>
#include <ArrayTools.h>
#include <RectTools.h>
#include <Rounding.h>

namespace Folian {

namespace {

constexpr int MinRowsCount = 2;
constexpr int MaxColumnsDistance = 14; // line heights between the widest name and the texts
constexpr int MaxRowsDistance = 4; // line heights of white between rows
constexpr int MaxNarrowWidth = 16; // line heights
constexpr int MaxMarkWidth = 2; // line heights: beside a text, bullets and numbers belong to its lines

// Rows whose second text begins at the same place, as those of names and what is said of them.
struct CKeyRows {
    CSRect Rect;
    int Position; // where the second texts begin
    int RowsCount;
    int LevelCount; // rows whose texts stand on one line
    int KeysWidth; // of the widest
    int TextsWidth;
    int KeysWidthSum;
    int KeysRight;
};

class CKeyRowsSearch {
public:
    explicit CKeyRowsSearch(CTableHypothesesSearch& search) : search(search), lineHeight(search.LineHeight) {
        for (const CLineFragment* line : search.Lines) {
            const int height = line->GetRect().Height();
            if (!line->IsVertical() && height >= DivideRounded(lineHeight, 2) && height <= 4 * lineHeight)
                lines.Add(line->GetRect());
        }
        lines.QuickSort(
            [](const CSRect& a, const CSRect& b) { return a.Top != b.Top ? a.Top < b.Top : a.Left < b.Left; });
    }

    void Find(Kst::CArray<CTableSplitLine>& hypotheses) {
        for (const CSRect& line : lines) {
            const CSRect key = findKey(line);
            closeCrossed(line);
            if (!key.IsEmpty())
                addRow(key, line);
            else
                continueText(line);
        }
        for (const CKeyRows& rows : open)
            close(rows);
        joinColumns();
        for (const CSRect& table : tables) {
            if (search.IsFull())
                break;
            const CSRect rect = IntersectRects(table, search.Fitter.GetAreaRect());
            if (!rect.IsEmpty())
                search.Add(search.Fitter.WidenByWords(rect, lineHeight / 2), THK_TextColumns, hypotheses);
        }
    }

private:
    CTableHypothesesSearch& search;
    const int lineHeight;
    Kst::CArray<CSRect> lines; // by top
    Kst::CArray<CKeyRows> open;
    Kst::CArray<CSRect> tables;

    // The text before the line in the same row.
    CSRect findKey(const CSRect& line) const {
        CSRect key;
        Kst::CFastArray<CLineFragment*, 16> found;
        search.Lines.GetObjectsIntersectingRect(
            {search.Fitter.GetAreaRect().Left, line.Top, line.Left, line.Bottom}, found);
        for (const CLineFragment* other : found) {
            const CSRect& rect = other->GetRect();
            const int commonHeight = std::min(rect.Bottom, line.Bottom) - std::max(rect.Top, line.Top);
            if (rect.Right <= line.Left && 3 * commonHeight >= std::min(rect.Height(), line.Height()) &&
                (key.IsEmpty() || rect.Right > key.Right))
                key = rect;
        }
        return key;
    }

    void addRow(const CSRect& key, const CSRect& text) {
        for (CKeyRows& rows : open) {
            if (std::abs(rows.Position - text.Left) > lineHeight / 4)
                continue;
            rows.Rect.UnionRect(UniteRects(key, text));
            rows.RowsCount++;
            rows.LevelCount += areLevel(key, text);
            rows.KeysWidth = std::max(rows.KeysWidth, key.Width());
            rows.KeysWidthSum += key.Width();
            rows.KeysRight = std::max<int>(rows.KeysRight, key.Right);
            rows.TextsWidth = std::max(rows.TextsWidth, text.Width());
            return;
        }
        open.Add({UniteRects(key, text), text.Left, 1, areLevel(key, text), key.Width(), text.Width(), key.Width(),
            key.Right});
    }

    void continueText(const CSRect& line) {
        for (CKeyRows& rows : open) {
            if (std::abs(rows.Position - line.Left) <= lineHeight / 4) {
                rows.Rect.UnionRect(line);
                rows.TextsWidth = std::max(rows.TextsWidth, line.Width());
            }
        }
    }

    // Rows end at a line that runs across the gap, and at much white.
    void closeCrossed(const CSRect& line) {
        RemoveIf(open, [&](const CKeyRows& rows) {
            const bool isCrossed =
                line.Left < rows.Position - lineHeight / 2 && line.Right > rows.Position + lineHeight / 2;
            if (!isCrossed && line.Top - rows.Rect.Bottom <= MaxRowsDistance * lineHeight)
                return false;
            close(rows);
            return true;
        });
    }

    void close(const CKeyRows& rows) {
        if (rows.RowsCount >= MinRowsCount && std::min(rows.KeysWidth, rows.TextsWidth) > MaxMarkWidth * lineHeight &&
            rows.Position - rows.KeysRight <= MaxColumnsDistance * lineHeight && areKeysShort(rows) &&
            areKeysInRows(rows))
            tables.Add(rows.Rect);
    }

    // Lines of text that stand side by side are wide and nearly all of one width.
    bool areKeysShort(const CKeyRows& rows) const {
        return std::min(rows.KeysWidth, rows.TextsWidth) <= MaxNarrowWidth * lineHeight ||
            5 * rows.KeysWidthSum <= 4 * rows.KeysWidth * rows.RowsCount;
    }

    // A text beside has lines of its own, which face those of the other only by chance. A name may stand in the middle
    // of a text of several lines.
    bool areKeysInRows(const CKeyRows& rows) const {
        int keyLinesCount = 0;
        int textLinesCount = 0;
        for (const CSRect& line : lines) {
            if (line.Intersects(rows.Rect))
                (line.Right <= rows.Position ? keyLinesCount : textLinesCount)++;
        }
        return 2 * keyLinesCount <= 3 * rows.RowsCount &&
            (3 * rows.LevelCount >= 2 * rows.RowsCount || textLinesCount >= 2 * keyLinesCount);
    }

    bool areLevel(const CSRect& a, const CSRect& b) const {
        return std::min(std::abs(a.Top - b.Top), std::abs(a.Bottom - b.Bottom)) <= lineHeight / 6;
    }

    // A table of more columns has several gaps along the same rows.
    void joinColumns() {
        for (int i = 0; i < tables.Size(); i++) {
            for (int j = 0; j < tables.Size();) {
                const int commonHeight =
                    std::min(tables[i].Bottom, tables[j].Bottom) - std::max(tables[i].Top, tables[j].Top);
                if (i == j || !tables[i].Intersects(tables[j]) ||
                    4 * commonHeight < 3 * std::max(tables[i].Height(), tables[j].Height())) {
                    j++;
                    continue;
                }
                tables[i].UnionRect(tables[j]);
                tables.DeleteAt(j);
                if (j < i)
                    i--;
                j = 0;
            }
        }
    }
};

}

void FindTablesByKeyRows(CTableHypothesesSearch& search, Kst::CArray<CTableSplitLine>& hypotheses) {
    if (search.LineHeight != -1)
        CKeyRowsSearch(search).Find(hypotheses);
}

}
