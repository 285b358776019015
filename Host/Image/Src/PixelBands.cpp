/*
 * Merges two lists of bands under a set rule into a new list. CombineBands sweeps both lists
 * downwards: rows that only one list has are copied or skipped in bulk, and rows that both have
 * are merged run by run. CRowsBuilder joins a row to the band above it when they touch and have
 * equal runs. A row is first written into the room behind the builder's runs and must be taken in
 * by AddRow before the next one is begun.
 */
#include "PixelBands.h"

#include <algorithm>
#include <climits>

namespace Image {

namespace {

// Passes the rows of `view` from `top` on that lie above `end`, as many as can be taken at once. `y` becomes the row
// below them.
template <bool IsKept> int passRows(const CRowsView& view, int band, int top, int end, int& y, CRowsBuilder& result) {
    // A band that is cut by `top` or `end` is passed alone and in part. If `end` cuts it, its
    // index is returned again, so that the caller goes on with the rest of it from `y`.
    const CBand& first = view.Bands[band];
    if (top > first.Top || first.Bottom > end) {
        y = std::min(first.Bottom, end);
        if (IsKept)
            result.AddBandPart(view, band, top, y);
        return y == first.Bottom ? band + 1 : band;
    }
    // The neighbour is looked at first, which saves the binary search when only one band fits.
    // With `end` 10 and bands [0, 4), [4, 8), [8, 12), two bands are passed and `y` becomes 8; the
    // part [8, 10) follows in the next call.
    const bool isOne = band + 1 == view.Count || view.Bands[band + 1].Bottom > end;
    const int next = isOne ? band + 1 : view.FindBandBelow(end, band + 1);
    if (IsKept)
        result.AddBands(view, band, next);
    y = view.Bands[next - 1].Bottom;
    return next;
}

template <bool IsKept> void passRemainingRows(const CRowsView& view, int band, int y, CRowsBuilder& result) {
    if (!IsKept || band == view.Count)
        return;
    // The sweep may have stopped inside this band: of [0, 10) with `y` 6, only [6, 10) is still to
    // come.
    if (y > view.Bands[band].Top) {
        result.AddBandPart(view, band, y, view.Bands[band].Bottom);
        band++;
    }
    result.AddBands(view, band, view.Count);
}

template <TSetRule Rule>
void combineBandRows(
    const CRowsView& first, int i, const CRowsView& second, int j, int top, int bottom, CRowsBuilder& result) {
    const int count1 = first.Bands[i].RunCount;
    const int count2 = second.Bands[j].RunCount;
    const CRleRun* const row1 = first.GetRow(i);
    const CRleRun* const row2 = second.GetRow(j);
    CRleRun* const buffer = result.GetRowBuffer(count1 + count2);
    CRleRun* end;
    // A single run can stand on either side as long as the rule is symmetric. Subtraction is not,
    // so there only the second operand may take this way.
    if (count2 == 1)
        end = CombineRowWithRun<Rule>(row1, count1, *row2, buffer);
    else if (count1 == 1 && Rule != SR_Subtract)
        end = CombineRowWithRun<Rule>(row2, count2, *row1, buffer);
    else
        end = CombineRows<Rule>(row1, row2, buffer);
    result.AddRow(top, bottom, end);
}

}

// The view points into itself, which is why it cannot be copied. The rectangle must lie within the
// limits of coordinates, since its edges are narrowed to short; the greatest width, 65535, still
// fits into the band's unsigned short.
CRowsView::CRowsView(const Kst::CRect& rect) : Bands(&ownBand), Count(rect.IsEmpty() ? 0 : 1), Runs(ownRow) {
    ownBand = {rect.Top, rect.Bottom, 0, 1, static_cast<unsigned short>(rect.Right - rect.Left)};
    ownRow[0] = {static_cast<short>(rect.Left), static_cast<short>(rect.Right)};
    ownRow[1] = RleRowEnd;
}

// Needs ascending bottoms and answers `Count` if no band reaches that far. A band that ends
// exactly at `y` is passed over, because bottoms are exclusive.
int CRowsView::FindBandBelow(int y, int first) const {
    const CBand* const found =
        std::partition_point(Bands + first, Bands + Count, [y](const CBand& band) { return band.Bottom <= y; });
    return static_cast<int>(found - Bands);
}

void CRowsBuilder::DeleteAll() {
    bands.DeleteAll();
    runs.DeleteAll();
    listStart = 0;
}

void CRowsBuilder::AddRow(int top, int bottom, const CRleRun* end) {
    CRleRun* const row = runs.end();
    const int runCount = static_cast<int>(end - row);
    // Empty rows are not stored; they show only as a gap between bands.
    if (runCount == 0)
        return;
    int width = 0;
    for (const CRleRun* run = row; run != end; run++)
        width += run->End - run->Start;
    // Bands before `listStart` belong to another list and must not be continued. The width is
    // compared before the runs because it is cheap. After a merge the size of `runs` stays, so the
    // next row overwrites this one.
    if (bands.Size() > listStart) {
        CBand& last = bands.Last();
        if (last.Bottom == top && last.Width == width && last.RunCount == runCount &&
            std::equal(row, row + runCount, runs.GetPtr() + last.FirstRun)) {
            last.Bottom = bottom;
            return;
        }
    }
    row[runCount] = RleRowEnd;
    bands.Add({top, bottom, runs.Size(), static_cast<unsigned short>(runCount), static_cast<unsigned short>(width)});
    runs.SetSize(runs.Size() + runCount + 1);
}

void CRowsBuilder::AddBandPart(const CRowsView& view, int band, int top, int bottom) {
    const int runCount = view.Bands[band].RunCount;
    CRleRun* const row = GetRowBuffer(runCount);
    AddRow(top, bottom, std::copy_n(view.GetRow(band), runCount, row));
}

void CRowsBuilder::AddBands(const CRowsView& view, int first, int last) {
    if (first == last)
        return;
    AddBandPart(view, first, view.Bands[first].Top, view.Bands[first].Bottom);
    first++;
    if (first == last)
        return;
    // Only the first band can continue the one before it: the others are copied as they are.
    const int sourceRun = view.Bands[first].FirstRun;
    const int runCount = view.Bands[last - 1].FirstRun + view.Bands[last - 1].RunCount + 1 - sourceRun;
    // Runs of successive bands stand without gaps, so one copy and one shift serve all of them. If
    // the source begins at run 10 and the target has 4 runs, each FirstRun drops by 6.
    const int shift = runs.Size() - sourceRun;
    std::copy_n(view.Runs + sourceRun, runCount, runs.Reserve(runCount));
    runs.SetSize(runs.Size() + runCount);
    CBand* target = bands.Reserve(last - first);
    for (int band = first; band < last; band++) {
        *target = view.Bands[band];
        target->FirstRun += shift;
        target++;
    }
    bands.SetSize(bands.Size() + last - first);
}

void CRowsBuilder::MoveRows(int dy) {
    for (CBand& band : bands) {
        band.Top += dy;
        band.Bottom += dy;
    }
}

// Goes through both lists in one sweep. Stretches where only one of them has rows are copied or left out as a whole.
template <TSetRule Rule> void CombineBands(const CRowsView& first, const CRowsView& second, CRowsBuilder& result) {
    int i = 0;
    int j = 0;
    int y = INT_MIN; // all above is done
    while (i < first.Count && j < second.Count) {
        const CBand& band1 = first.Bands[i];
        const CBand& band2 = second.Bands[j];
        const int top1 = std::max(band1.Top, y);
        const int top2 = std::max(band2.Top, y);
        // The list that begins higher is passed down to where the other begins. Uniting [0, 10)
        // with [4, 6) copies [0, 4), merges [4, 6), and leaves [6, 10) to passRemainingRows.
        if (top1 < top2) {
            i = passRows<KeepsFirst(Rule)>(first, i, top1, top2, y, result);
        } else if (top2 < top1) {
            j = passRows<KeepsSecond(Rule)>(second, j, top2, top1, y, result);
        } else {
            y = std::min(band1.Bottom, band2.Bottom);
            combineBandRows<Rule>(first, i, second, j, top1, y, result);
            // A band that reaches below `y` stays current, and the next round takes it from `y`
            // on. With equal bottoms both lists advance.
            i += band1.Bottom == y;
            j += band2.Bottom == y;
        }
    }
    passRemainingRows<KeepsFirst(Rule)>(first, i, y, result);
    passRemainingRows<KeepsSecond(Rule)>(second, j, y, result);
}

// The template is defined in this source file, so other sources can link only with the rules
// instantiated here.
template void CombineBands<SR_Intersect>(const CRowsView& first, const CRowsView& second, CRowsBuilder& result);
template void CombineBands<SR_Unite>(const CRowsView& first, const CRowsView& second, CRowsBuilder& result);
template void CombineBands<SR_Subtract>(const CRowsView& first, const CRowsView& second, CRowsBuilder& result);
template void CombineBands<SR_Xor>(const CRowsView& first, const CRowsView& second, CRowsBuilder& result);

}
