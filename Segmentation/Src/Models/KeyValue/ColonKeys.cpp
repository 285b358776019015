/*
 * Finds blocks of text that are really rows of a key-value table, recognized by colons at the
 * right edge of the gap between keys and values. This is tried only when enough keys of the tables
 * found so far end with a colon. Such blocks leave the list of blocks, and their lines are split
 * at the gap. Each row then joins a near table, closes the space between two tables or becomes a
 * table of its own. Tables and blocks must come sorted by their tops, and the tables stay so.
 */
#include "Models/KeyValue/ColonKeys.h"

#include "Objects/Text/LineTools.h"
#include <RectObjects.h>
#include <RectTools.h>

namespace Folian {

namespace {

bool areSortedByTop(const CRects& rects) {
    return std::is_sorted(rects.begin(), rects.end(), [](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
}

struct CColonCount {
    int Rows = 0;
    int ColonRows = 0;
};

// Counts rows of text and those that end with a colon.
void countColons(const CKeyValuePage& page, const CSRect& rect, CColonCount& count) {
    auto lines = page.Lines->FindInRect(rect);
    SortRectObjectsByPosition(lines, true);
    for (int first = 0, next = 0; first < lines.Size(); first = next) {
        next = FindTextRowEnd(lines, first);
        count.Rows++;
        count.ColonRows += LineEndsWithColon(*GetRightmostLine(lines, first, next - first));
    }
}

bool haveKeysColons(const CKeyValuePage& page, const CRects& tables) {
    // Keys may reach into the first quarter of the gap: with a gap from 400 to 480 the limit is
    // 420.
    const int right = (3 * page.Gap.Rect.Left + page.Gap.Rect.Right) / 4;
    CColonCount count;
    for (const CSRect& table : tables)
        countColons(page, CSRect(table.Left, table.Top, right, table.Bottom), count);
    // The division rounds down: of 8 rows 3 must have a colon, of 2 rows one is enough. Without
    // rows the answer is false.
    return count.ColonRows > count.Rows / 3;
}

// Splits the line; both parts take its place.
void splitLine(CLineFragments& lines, CLineFragment& line, int x) {
    Kst::CPtr<CLineFragment> left;
    Kst::CPtr<CLineFragment> right;
    line.SplitAtPosition(x, left, right);
    if (left == nullptr || right == nullptr)
        return;
    // The index has to be found while the line is still in the list.
    const auto index = static_cast<int>(std::ranges::find(lines, &line) - lines.begin());
    lines.GetMap().DeleteObject(&line);
    lines.ReplaceObject(index, left.Ptr());
    lines.GetMap().AddObject(left.Ptr());
    lines.AddObject(right.Ptr());
}

// Whether each line that ends in the last part of the gap, or goes on from there, has a colon in that part. Splits these
// lines.
bool isColonRow(const CKeyValuePage& page, const CSRect& block) {
    const int height = page.LineHeight;
    const int gapRight = page.Gap.Rect.Right;
    auto lines = page.Lines->FindInRect<CLineFragment>(IntersectRects(block, page.Gap.Rect));
    Kst::CArray<CLineFragment*> colonLines;
    long long area = 0;
    for (CLineFragment* line : lines) {
        area += line->GetRect().Area();
        // With a line height of 20 and a gap that ends at 480, lines that begin right of 460 or
        // end left of 440 are skipped. The others need a colon between 440 and 480.
        if (line->GetLeft() > gapRight - height || line->GetRight() < gapRight - 2 * height)
            continue;
        if (!HasColonInRange(*line, gapRight - 2 * height, gapRight))
            return false;
        colonLines.Add(line);
    }
    if (area < 4LL * height * height)
        return false;
    // Splitting waits until all tests have passed, so that a rejected block keeps its lines whole.
    for (CLineFragment* line : colonLines)
        splitLine(*page.Lines, *line, gapRight);
    return true;
}

struct CAttachment {
    int Table = -1; // none is near enough
    bool IsBetweenTables = false; // the next one belongs to it as well
};

// Measures how far up the nearest table is, when no block stands nearer; else answers the largest number.
int getDistanceUp(const CKeyValueAreas& areas, const CSRect& row, int table) {
    if (table < 0)
        return INT_MAX;
    const int distance = row.Top - areas.Tables[table].Bottom;
    const int block = FindLastBeginningAbove(areas.Blocks, row.Top);
    // A block in between makes the table unreachable: if the table ends 60 above the row and a
    // block 20 above it, the answer is INT_MAX. At equal distance the table still counts.
    return block != -1 && row.Top - areas.Blocks[block].Bottom < distance ? INT_MAX : distance;
}

int getDistanceDown(const CKeyValueAreas& areas, const CSRect& row, int table) {
    if (table >= areas.Tables.Size())
        return INT_MAX;
    const int distance = areas.Tables[table].Top - row.Bottom;
    const int block = FindLastBeginningAbove(areas.Blocks, row.Top) + 1;
    return block < areas.Blocks.Size() && areas.Blocks[block].Top - row.Bottom < distance ? INT_MAX : distance;
}

CAttachment findTableToAttach(const CKeyValueAreas& areas, const CSRect& row, int lineHeight) {
    Kst::Check(areSortedByTop(areas.Tables) && areSortedByTop(areas.Blocks));
    const int above = FindLastBeginningAbove(areas.Tables, row.Top);
    const int up = getDistanceUp(areas, row, above);
    const int down = getDistanceDown(areas, row, above + 1);
    const int limit = 7 * lineHeight - 1;
    // With a line height of 20 the limit is 139. Distances of 60 up and 100 down join both tables
    // through the row; with 60 up and 200 down it goes only to the upper one.
    if (up < limit && down < limit)
        return {above, true};
    if (up <= std::min(limit, down))
        return {above, false};
    if (down > std::min(limit, up))
        return {};
    return {above + 1, false};
}

}

void AttachColonRows(const CKeyValuePage& page, CKeyValueAreas& areas) {
    if (!haveKeysColons(page, areas.Tables))
        return;
    areas.HaveKeysColons = true;
    CRects rows;
    CRects blocks;
    for (const CSRect& block : areas.Blocks) {
        (isColonRow(page, block) ? rows : blocks).Add(block);
    }
    areas.Blocks = blocks;
    // Going from the bottom up lets a table grow upwards row by row, so a row too far from the
    // original table can reach it through the rows below. It also keeps the remaining indices
    // valid after a deletion.
    for (int i = rows.Size() - 1; i >= 0; i--) {
        const CAttachment attachment = findTableToAttach(areas, rows[i], page.LineHeight);
        if (attachment.Table == -1)
            continue;
        CSRect& table = areas.Tables[attachment.Table];
        table.UnionRect(rows[i]);
        rows.DeleteAt(i);
        if (attachment.IsBetweenTables) {
            table.UnionRect(areas.Tables[attachment.Table + 1]);
            areas.Tables.DeleteAt(attachment.Table + 1);
        }
    }
    MergeSortedByTop(areas.Tables, rows);
}

}
