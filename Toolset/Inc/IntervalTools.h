#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

// Lists of intervals on one axis of the page: projections of objects, runs of a profile, free strips between columns.
// Everything works in place; a sorted list is one that ascends by begin.

// Joins neighbours that are at most `maxGap` apart: 0 joins touching intervals, -1 only overlapping ones. All intervals
// of a sorted list but the first must have a length.
void MergeIntervals(Kst::CArray<CShortInterval>& intervals, int maxGap);
void MergeSortedIntervals(Kst::CArray<CShortInterval>& intervals, int maxGap);

// The sum of the lengths; overlaps count as often as they are covered.
int CalculateIntervalsLength(const Kst::CArray<CShortInterval>& intervals);

void RemoveEmptyIntervals(Kst::CArray<CShortInterval>& intervals);

// Appends what lies between each two neighbours of a sorted list; an empty interval where they overlap.
void GetIntervalGaps(const Kst::CArray<CShortInterval>& intervals, Kst::CArray<CShortInterval>& gaps);

// Does the interval overlap one of a sorted list of disjoint ones? Touching is not enough.
bool IntersectsSortedIntervals(const Kst::CArray<CShortInterval>& intervals, const CShortInterval& interval);

// Leaves of each interval what lies within `clip`, which must not be empty.
void ClipIntervals(const CShortInterval& clip, Kst::CArray<CShortInterval>& intervals);

constexpr int GetCommonLength(const CShortInterval& a, const CShortInterval& b) {
    const int length = (a.End < b.End ? a.End : b.End) - (a.Begin > b.Begin ? a.Begin : b.Begin);
    return length > 0 ? length : 0;
}
// From the first begin to the last end. An empty interval is ignored.
constexpr CShortInterval UniteIntervals(const CShortInterval& a, const CShortInterval& b) {
    if (a.IsEmpty() || b.IsEmpty())
        return a.IsEmpty() ? b : a;
    return {a.Begin < b.Begin ? a.Begin : b.Begin, a.End > b.End ? a.End : b.End};
}

// The smaller of two measures of which each may be unknown, that is -1.
constexpr int MinIgnoringUndefined(int a, int b) {
    return a == -1 || (b != -1 && b < a) ? b : a;
}

}
