/*
 * Gathers separators into straight lines, works out which horizontal and vertical ones cross, and
 * splits them into connected grids. Crossings are plain pointers held by both partners, so a line
 * has to leave the lists of the others before it is deleted. FindCrossings sorts, joins and then
 * crosses the lines; removing weakly crossed ones, building groups and asking for common crossings
 * depend on what it leaves. The marks on the lines are scratch shared by these steps, and a public
 * method that uses them clears them first.
 */
#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include <algorithm>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

Kst::CRect inflate(const CSRect& rect, int dx, int dy) {
    return {rect.Left - dx, rect.Top - dy, rect.Right + dx, rect.Bottom + dy};
}

// Ends are exclusive: a rectangle that ends at 50 does not overlap one that begins at 50. A
// tolerance therefore has to be larger than the gap it bridges.
bool overlap(const Kst::CRect& a, const Kst::CRect& b) {
    return a.Left < b.Right && b.Left < a.Right && a.Top < b.Bottom && b.Top < a.Bottom;
}

}

CSeparatorsConglomerate::CSeparatorsConglomerate(
    const CSeparatorVariant& separator, int alongTolerance, int acrossTolerance)
    : rect(separator.GetRect()), alongTolerance(alongTolerance), acrossTolerance(acrossTolerance) {
    separators.Add(separator);
}

// Widens the rectangle but leaves tolerances and crossings alone, so crossings found earlier do
// not reflect the new separator.
void CSeparatorsConglomerate::AddSeparator(const CSeparatorVariant& separator) {
    separators.Add(separator);
    rect.UnionRect(separator.GetRect());
}

// Leaves the tolerances to the caller: joinTouching sets the merged ones itself and then deletes
// the other line.
void CSeparatorsConglomerate::Absorb(const CSeparatorsConglomerate& other) {
    separators.Append(other.separators);
    rect.UnionRect(other.rect);
}

// Starts a line of its own for the separator; joining waits for FindCrossings. The orientation
// serves as the index, 0 or 1.
void CSeparatorsConglomeratesSet::AddSeparator(
    const CSeparatorVariant& separator, int alongTolerance, int acrossTolerance) {
    conglomerates[separator.IsVertical()].Add(new CSeparatorsConglomerate(separator, alongTolerance, acrossTolerance));
}

void CSeparatorsConglomeratesSet::AddBlackSeparator(
    const CBlackSeparator* separator, int alongTolerance, int acrossTolerance) {
    AddSeparator(separator, alongTolerance, acrossTolerance);
}

void CSeparatorsConglomeratesSet::AddDottedSeparator(
    const CDottedSeparator* separator, int alongTolerance, int acrossTolerance) {
    AddSeparator(separator, alongTolerance, acrossTolerance);
}

void CSeparatorsConglomeratesSet::clearMarks() {
    for (const CConglomerates& lines : conglomerates) {
        for (CSeparatorsConglomerate* line : lines)
            line->isMarked = false;
    }
}

// May run again on lines that already have crossings, as it does for a new group, so the old ones
// are dropped first. Joining has to come before crossing, since it deletes lines that crossings
// would still point to.
void CSeparatorsConglomeratesSet::FindCrossings() {
    clearMarks();
    for (const CConglomerates& lines : conglomerates) {
        for (CSeparatorsConglomerate* line : lines)
            line->crossings.DeleteAll();
    }
    conglomerates[false].QuickSort(
        [](const CSeparatorsConglomerate* a, const CSeparatorsConglomerate* b) { return a->rect.Top < b->rect.Top; });
    conglomerates[true].QuickSort(
        [](const CSeparatorsConglomerate* a, const CSeparatorsConglomerate* b) { return a->rect.Left < b->rect.Left; });
    joinTouching(conglomerates[false], false);
    joinTouching(conglomerates[true], true);

    crossLines();

    rect = {};
    for (const CConglomerates& lines : conglomerates) {
        for (const CSeparatorsConglomerate* line : lines)
            rect.UnionRect(line->rect);
    }
}

// Finds where lines cross. Goes down the horizontal ones along with the vertical ones that reach so far, from left to
// right.
void CSeparatorsConglomeratesSet::crossLines() {
    struct CVertical {
        Kst::CRect Reach;
        int Index; // from left to right
    };
    Kst::CFastArray<CVertical, 32> verticals;
    for (int i = 0; i < conglomerates[true].Size(); i++) {
        const CSeparatorsConglomerate& line = *conglomerates[true][i];
        // Only the ends are stretched: a vertical line from 10 to 50 with tolerance 3 reaches from
        // 7 to 53 and still crosses a horizontal one whose top is at 52.
        verticals.Add({inflate(line.rect, 0, line.alongTolerance), i});
    }
    std::sort(verticals.begin(), verticals.end(),
        [](const CVertical& a, const CVertical& b) { return a.Reach.Top < b.Reach.Top; });
    Kst::CFastArray<CVertical, 32> open;
    const CVertical* next = verticals.begin();
    for (CSeparatorsConglomerate* horizontal : conglomerates[false]) {
        const Kst::CRect reach = inflate(horizontal->rect, horizontal->alongTolerance, 0);
        // The tops of the horizontal lines never decrease, so a vertical one that ends above this
        // line cannot meet a later one either.
        const auto end = std::remove_if(open.begin(), open.end(),
            [&reach](const CVertical& vertical) { return vertical.Reach.Bottom <= reach.Top; });
        open.SetSize(static_cast<int>(end - open.begin()));
        for (; next != verticals.end() && next->Reach.Top < reach.Bottom; next++) {
            // The open lines are kept by index, which is the order of their left edges. That
            // allows the early break below and puts the crossings in the order getCrossingBoth
            // needs.
            const auto place = std::partition_point(
                open.begin(), open.end(), [next](const CVertical& vertical) { return vertical.Index < next->Index; });
            open.InsertAt(*next, static_cast<int>(place - open.begin()));
        }
        for (const CVertical& vertical : open) {
            if (vertical.Reach.Left >= reach.Right)
                break;
            // An open line can still miss: it may end left of this one, or begin below it, let in
            // by an earlier horizontal line that reached further down.
            if (!overlap(reach, vertical.Reach))
                continue;
            CSeparatorsConglomerate* const line = conglomerates[true][vertical.Index];
            horizontal->crossings.Add(line);
            line->crossings.Add(horizontal);
        }
    }
}

// Joins lines that touch. They are sorted across their direction and stay so: the first of those that join takes the
// others over.
void CSeparatorsConglomeratesSet::joinTouching(CConglomerates& lines, bool isVertical) {
    // The lines are sorted by where they begin, without regard to tolerance, so the largest one
    // bounds the search. The test of a pair then uses the larger of its two.
    int maxTolerance = 0;
    for (const CSeparatorsConglomerate* line : lines)
        maxTolerance = std::max(maxTolerance, line->acrossTolerance);
    for (int i = 0; i < lines.Size(); i++) {
        CSeparatorsConglomerate& line = *lines[i];
        const auto findEndOfReach = [&] {
            const int reach = GetExtentAcross(line.rect, isVertical).End + maxTolerance;
            return static_cast<int>(std::partition_point(lines.begin() + i + 1, lines.end(),
                                        [&](const CSeparatorsConglomerate* other) {
                                            return GetExtentAcross(other->rect, isVertical).Begin < reach;
                                        }) -
                lines.begin());
        };
        for (int j = findEndOfReach() - 1; j > i; j--) {
            const int along = std::max(line.alongTolerance, lines[j]->alongTolerance);
            const int across = std::max(line.acrossTolerance, lines[j]->acrossTolerance);
            // With a tolerance of 5 along the line, a rule that ends at 100 joins one that begins
            // at 104, as 105 > 104, but not one that begins at 105.
            if (!overlap(inflate(line.rect, isVertical ? across : along, isVertical ? along : across), lines[j]->rect))
                continue;
            // The line at i begins no later across than those after it, so taking one over can
            // move its end but not its beginning, and the order holds.
            line.Absorb(*lines[j]);
            line.alongTolerance = along;
            line.acrossTolerance = across;
            lines.DeleteAt(j);
            j = findEndOfReach(); // the longer line may reach others
        }
    }
}

// A line that goes lowers the count of those it crossed, so marking repeats until a round changes
// nothing. With a threshold of 2, a horizontal line with two crossings falls once one of them is
// marked. Marks are only added in these rounds, so they come to an end.
void CSeparatorsConglomeratesSet::RemoveWeaklyCrossed(int threshold) {
    clearMarks();
    bool isChanged = true;
    while (isChanged) {
        isChanged = false;
        for (const CConglomerates& lines : conglomerates)
            isChanged |= markWeaklyCrossed(lines, threshold);
    }
    for (CConglomerates& lines : conglomerates) {
        for (int i = lines.Size() - 1; i >= 0; i--) {
            if (!lines[i]->isMarked)
                continue;
            // Crossings are mutual, so the line is found in the list of each partner. It has to
            // leave them before it is deleted, or they would keep a dangling pointer.
            for (CSeparatorsConglomerate* crossing : lines[i]->crossings)
                crossing->crossings.DeleteAt(crossing->crossings.Find(lines[i]));
            lines.DeleteAt(i);
        }
    }
}

// Counts only crossings that are not marked, so a mark set earlier in the same round already
// tells. Answers whether a mark was added.
bool CSeparatorsConglomeratesSet::markWeaklyCrossed(const CConglomerates& lines, int threshold) {
    bool isChanged = false;
    for (CSeparatorsConglomerate* line : lines) {
        const auto isLeft = [](const CSeparatorsConglomerate* crossing) { return !crossing->isMarked; };
        if (!line->isMarked && std::ranges::count_if(line->crossings, isLeft) < threshold)
            isChanged = line->isMarked = true;
    }
    return isChanged;
}

// Leaves this set without lines. A line that crosses nothing becomes a group of its own.
void CSeparatorsConglomeratesSet::BuildConnectedGroups(Kst::CPointerArray<CSeparatorsConglomeratesSet>& groups) {
    clearMarks();
    while (!conglomerates[false].IsEmpty() || !conglomerates[true].IsEmpty()) {
        // The test is the index: 0 starts from the first horizontal line, 1 from the first
        // vertical one when no horizontal ones are left.
        markConnected(*conglomerates[conglomerates[false].IsEmpty()].First());
        auto* const group = new CSeparatorsConglomeratesSet;
        groups.Add(group);
        for (const bool isVertical : {false, true}) {
            CConglomerates& lines = conglomerates[isVertical];
            for (int i = 0; i < lines.Size();) {
                // Detaching moves the next line to i, so i advances only past lines that stay.
                // Those are unmarked, and the next round needs no clearing.
                if (lines[i]->isMarked)
                    group->conglomerates[isVertical].Add(lines.DetachAt(i));
                else
                    i++;
            }
        }
        // Clears the marks the lines bring along and gives the group its own rectangle.
        group->FindCrossings();
    }
}

// The list is also the queue and grows while the loop runs over it. A line is marked when it is
// added, so it enters once even where crossings form a ring.
void CSeparatorsConglomeratesSet::markConnected(CSeparatorsConglomerate& first) {
    first.isMarked = true;
    Kst::CFastArray<CSeparatorsConglomerate*, 64> lines{&first};
    for (int i = 0; i < lines.Size(); i++) {
        for (CSeparatorsConglomerate* crossing : lines[i]->crossings) {
            if (!crossing->isMarked) {
                crossing->isMarked = true;
                lines.Add(crossing);
            }
        }
    }
}

void CSeparatorsConglomeratesSet::GetHorizontalsCrossingBoth(
    int verticalA, int verticalB, Kst::CDynamicBitSet& horizontals) const {
    getCrossingBoth(verticalA, verticalB, true, horizontals);
}

void CSeparatorsConglomeratesSet::GetVerticalsCrossingBoth(
    int horizontalA, int horizontalB, Kst::CDynamicBitSet& verticals) const {
    getCrossingBoth(horizontalA, horizontalB, false, verticals);
}

// Here isVertical is the orientation of a and b; the result holds indices of the other orientation
// and replaces what was in crossing.
void CSeparatorsConglomeratesSet::getCrossingBoth(int a, int b, bool isVertical, Kst::CDynamicBitSet& crossing) const {
    const CConglomerates& others = conglomerates[!isVertical];
    const auto getIndices = [&](int index) {
        Kst::CDynamicBitSet indices;
        int i = 0;
        for (const CSeparatorsConglomerate* line : conglomerates[isVertical][index]->crossings) {
            while (others[i] != line) // both are in the same order
                i++;
            indices.Include(i);
        }
        return indices;
    };
    crossing = getIndices(a);
    crossing &= getIndices(b);
}

}
