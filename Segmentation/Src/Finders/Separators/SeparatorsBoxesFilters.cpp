/*
 * Thins out a list of boxes by size, by lines that cross them, by overlaps and by separators that
 * they have in common. Each filter decides by index which boxes go and leaves the removal to
 * removeBoxes, which closes the gaps in place. Indexes shift with that, so marks and maps hold for
 * one removal and are made anew for the next.
 */
#include "Finders/Separators/SeparatorsBoxesFilters.h"
#include <Map.h>
#include <RectsMap.h>
#include <RectTools.h>
#include <utility>

namespace Folian {

namespace {

constexpr int SidesCount = 4;

using CMarks = Kst::CArray<bool>; // one for each box

template <class Condition> void removeBoxes(Kst::CArray<CSeparatorsBox>& boxes, const Condition& isRemoved) {
    // Kept boxes move forward over removed ones: when 1 and 3 of five go, 2 moves to 1 and 4 to 2.
    // The condition is asked about a box before it moves, but boxes in front of it may have been
    // overwritten by then.
    int keptCount = 0;
    for (int i = 0; i < boxes.Size(); i++) {
        if (isRemoved(i))
            continue;
        if (keptCount < i)
            boxes[keptCount] = std::move(boxes[i]);
        keptCount++;
    }
    boxes.SetSize(keptCount);
}

bool doesLineCrossBox(const CSRect& line, const CSRect& box, int distance) {
    // A line crosses the box when it goes more than `distance` into it and also sticks out by more
    // than that. With distance 10 and a box at x 100 to 300, y 100 to 200, a thin line at y 150
    // from x 80 to 250 crosses it; one from 95 to 250 does not. A line close along an edge is not
    // deep enough inside to count.
    const Kst::CRect core(line.Left + distance, line.Top + distance, line.Right - distance, line.Bottom - distance);
    const bool isInside =
        core.Left < box.Right && box.Left < core.Right && core.Top < box.Bottom && box.Top < core.Bottom;
    const bool isOutside =
        box.Left > core.Left || core.Right > box.Right || box.Top > core.Top || core.Bottom > box.Bottom;
    return isInside && isOutside;
}

const CSRect& getRect(const CSeparatorsBox& box) {
    return box.Rect;
}

// Marks boxes that overlap others. What overlaps only boxes that are marked already may stay without a mark.
void markOverlappingBoxes(const Kst::CArray<CSeparatorsBox>& boxes, const CRectsMap& map, CMarks& marks) {
    marks.DeleteAll();
    marks.SetSize(boxes.Size());
    for (int i = 0; i < boxes.Size(); i++) {
        // When 1 overlaps both 0 and 2, which lie apart, the first round marks 0 and 1; then 1 is
        // skipped and 2 stays unmarked. The result depends on the order of the boxes.
        if (marks[i])
            continue;
        map.ForEachInRect(boxes[i].Rect, [&](int j) {
            if (j > i && boxes[i].Rect.Intersects(boxes[j].Rect))
                marks[i] = marks[j] = true;
        });
    }
}

// Whether the larger box is the smaller one and a strip on one side, along which its own sides do not run.
bool isBoxWithUnframedStrip(const CSeparatorsBox& largeBox, const CSeparatorsBox& smallBox) {
    const CSRect& large = largeBox.Rect;
    const CSRect& small = smallBox.Rect;
    if (!large.IncludesRect(small) || large == small || smallBox.GetSidesCount() < SidesCount)
        return false;
    if (largeBox.GetSidesCount() < SidesCount)
        return true;

    const bool isSameWidth = large.Left == small.Left && large.Right == small.Right;
    const bool isSameHeight = large.Top == small.Top && large.Bottom == small.Bottom;
    if (isSameWidth && (large.Top == small.Top || large.Bottom == small.Bottom)) {
        // The strip lies opposite the shared side. For heights 100 to 400 and 150 to 400 it is 100
        // to 150; a left or right side beginning at 150 merely touches it and does not count.
        const auto runsAlong = [begin = large.Bottom == small.Bottom ? large.Top : small.Bottom,
                                   end = large.Bottom == small.Bottom ? small.Top : large.Bottom](
                                   const CSRect& side) { return side.Top < end && begin < side.Bottom; };
        return !runsAlong(largeBox.GetLeftSide().Rect) && !runsAlong(largeBox.GetRightSide().Rect);
    }
    if (isSameHeight && (large.Left == small.Left || large.Right == small.Right)) {
        const auto runsAlong = [begin = large.Right == small.Right ? large.Left : small.Right,
                                   end = large.Right == small.Right ? small.Left : large.Right](
                                   const CSRect& side) { return side.Left < end && begin < side.Right; };
        return !runsAlong(largeBox.GetTopSide().Rect) && !runsAlong(largeBox.GetBottomSide().Rect);
    }
    return false;
}

}

void RemoveSmallBoxes(int minWidth, int minHeight, Kst::CArray<CSeparatorsBox>& boxes) {
    removeBoxes(boxes, [&](int i) { return boxes[i].Rect.Width() < minWidth || boxes[i].Rect.Height() < minHeight; });
}

void RemoveCrossedBoxes(const Kst::CPointerArray<CSeparatorsBoxSide>& horzLines,
    const Kst::CPointerArray<CSeparatorsBoxSide>& vertLines, int distance, Kst::CArray<CSeparatorsBox>& boxes) {
    const auto getLineRect = [](const CSeparatorsBoxSide* line) { return line->Rect; };
    const CRectsMap horzMap(horzLines, getLineRect);
    const CRectsMap vertMap(vertLines, getLineRect);
    removeBoxes(boxes, [&](int i) {
        const CSRect& box = boxes[i].Rect;
        return horzMap.HasInRect(box, [&](int j) { return doesLineCrossBox(horzLines[j]->Rect, box, distance); }) ||
            vertMap.HasInRect(box, [&](int j) { return doesLineCrossBox(vertLines[j]->Rect, box, distance); });
    });
}

void RemoveOverlappingBoxes(Kst::CArray<CSeparatorsBox>& boxes) {
    // Largest first, so a later box is not larger. The test `j > i` and the choice of the survivor
    // below rely on it.
    boxes.QuickSort([](const CSeparatorsBox& a, const CSeparatorsBox& b) { return a.Rect.Area() > b.Rect.Area(); });

    CMarks marks;
    CMarks removed;
    removed.SetSize(boxes.Size());
    {
        const CRectsMap map(boxes, getRect);
        markOverlappingBoxes(boxes, map, marks);
        for (int i = 0; i < boxes.Size(); i++) {
            removed[i] = marks[i] && map.HasInRect(boxes[i].Rect, [&](int j) {
                return j > i && marks[j] && isBoxWithUnframedStrip(boxes[i], boxes[j]);
            });
        }
    }
    removeBoxes(boxes, [&](int i) { return removed[i]; });

    markOverlappingBoxes(boxes, CRectsMap(boxes, getRect), marks);
    // Because of the sorting the first mark belongs to the largest marked box. It alone stays of
    // them, whether or not the others overlap it.
    const int largestOverlapping = marks.Find(true);
    removeBoxes(boxes, [&](int i) { return marks[i] && i != largestOverlapping; });
}

void RemoveBoxesWithSharedSeparators(Kst::CArray<CSeparatorsBox>& boxes) {
    CMarks removed;
    removed.SetSize(boxes.Size());
    Kst::CMap<const CRectangularArea*, int> firstBoxes;
    for (int i = 0; i < boxes.Size(); i++) {
        for (const CSeparatorsBoxSide* side :
            {&boxes[i].GetLeftSide(), &boxes[i].GetTopSide(), &boxes[i].GetRightSide(), &boxes[i].GetBottomSide()}) {
            for (const CSeparatorVariant& separator : side->Separators) {
                // The address tells separators apart, so two with equal rectangles are not mixed
                // up. A third box with the same separator is again compared with the first, so all
                // that share it go. One box that has it on two sides is not marked for that.
                const int* const firstBox = firstBoxes.Find(separator.GetRectangularArea());
                if (firstBox == nullptr)
                    firstBoxes.Add(separator.GetRectangularArea(), i);
                else if (*firstBox != i)
                    removed[*firstBox] = removed[i] = true;
            }
        }
    }
    removeBoxes(boxes, [&](int i) { return removed[i]; });
}

}
