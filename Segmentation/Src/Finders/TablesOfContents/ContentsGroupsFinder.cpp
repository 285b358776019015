/*
 * Gathers lines whose wide gaps stand above one another into groups. A profile that counts the
 * gaps at each x gives rough columns, and each column collects its lines. These groups are split
 * where members stand too far apart, narrowed to the part of the gap with little text, merged
 * where they continue each other, and finally extended by neighbouring lines. Groups refer to
 * lines by index; their columns are in the coordinates of the lines, whereas profiles start at the
 * left edge of the area, hence the shifts between the two.
 */
#include "Finders/TablesOfContents/ContentsGroupsFinder.h"
#include "Finders/TablesOfContents/ContentsLines.h"
#include "Objects/Text/LineDocumentModelObject.h"
#include <algorithm>
#include <Histogram.h>
#include <IntervalTools.h>
#include <Separators.h>

namespace Folian {

namespace {

using CColumns = Kst::CArray<CShortInterval>;
using CProfile = CContentsLines::CProfile;

// Widths of gaps in typical gaps of the line.
constexpr int GapOfColumn = 6;
// Lower than for a column: gaps of 6 are needed to discover a column, but once it is known a gap
// of 3 is enough to join it.
constexpr int GapOfMember = 3;

constexpr int MaxLinesBetweenMembers = 3;
constexpr int MaxLinesBetweenMergedGroups = 7;
constexpr int MaxLinesWithoutSeparator = 3;
constexpr int MaxAddedLines = 5; // in each direction

// The peaks of a profile that are high enough, or its troughs that are low enough.
Kst::CArray<int> findExtremums(const CProfile& profile, int from, int to, bool areMaxima, int limit) {
    Kst::CArray<CExtremum> extremums;
    FindLocalExtremums(profile.GetPtr(), from, to, false, false, extremums);
    // A profile without local extremums still has a highest and a lowest value, so one of these
    // stands in and must pass the same limit.
    if (extremums.IsEmpty()) {
        extremums.Add({areMaxima ? FindMaxIndex(profile.GetPtr(), from, to) : FindMinIndex(profile.GetPtr(), from, to),
            areMaxima});
    }
    Kst::CArray<int> result;
    for (const CExtremum& extremum : extremums) {
        const int value = profile[extremum.Index];
        if (extremum.IsMaximum == areMaxima && (areMaxima ? value >= limit : value <= limit))
            result.Add(extremum.Index);
    }
    return result;
}

// The values [from, to) around an index that the test holds for.
template <class TTest> CShortInterval growRun(const CProfile& profile, int index, int from, int to, TTest test) {
    // The value at the index should pass the test too, or nothing to the right of it is taken.
    // Callers ensure this by deriving their limit from that value.
    int begin = index;
    while (begin > from && test(profile[begin - 1]))
        begin--;
    int end = index;
    while (end < to && test(profile[end]))
        end++;
    return {begin, end};
}

CShortInterval growPeak(const CProfile& profile, int index, int minValue) {
    return growRun(profile, index, 0, profile.Size(), [minValue](int value) { return value >= minValue; });
}

// The widest stretch [from, to) of a gap with so little text that it parts titles from numbers; empty without any.
CShortInterval findClearPart(const CProfile& text, const CShortInterval& gap, int maxText, int minWidth) {
    CColumns parts;
    // Each trough grows only over values no higher than its own. A stretch with no text at all
    // counts at any width, while one that some words cross must be wider than a quarter of the
    // minimum.
    for (const int index : findExtremums(text, gap.Begin, gap.End, false, maxText)) {
        const int level = text[index];
        const CShortInterval part =
            growRun(text, index, gap.Begin, gap.End, [level](int value) { return value <= level; });
        if (level == 0 || part.Length() > minWidth / 4)
            parts.Add(part);
    }
    if (parts.IsEmpty()) {
        // The second attempt tolerates more text but insists on the full width. With maxText 2 the
        // level is 10 / 3 = 3, so runs of values up to 3 qualify, and the search resumes behind
        // the value that ended the run.
        const int level = 5 * maxText / 3;
        for (int begin = gap.Begin; begin < gap.End; begin++) {
            const int end = FindFirstNotLess(text.GetPtr(), begin, gap.End, level + 1);
            if (end - begin >= minWidth)
                parts.Add({begin, end});
            begin = end;
        }
    }
    CShortInterval widest;
    for (const CShortInterval& part : parts) {
        if (part.Length() > widest.Length())
            widest = part;
    }
    return widest;
}

CShortInterval shift(const CShortInterval& interval, int distance) {
    return {interval.Begin + distance, interval.End + distance};
}

CShortInterval shrink(const CShortInterval& interval, int margin) {
    return {interval.Begin + margin, interval.End - margin};
}

}

void CContentsGroupsFinder::FindGroups(
    int first, int last, CGroups& groups, Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) const {
    CGroups wideGroups;
    createGroups(first, last, findGapColumns(first, last), wideGroups);
    CGroups parts;
    for (CContentsGroup& group : wideGroups) {
        // Each call moves the topmost part into the other list. What remains at the end holds
        // together and stays in place, so appending the parts loses no member.
        while (splitOffFirstPart(group, parts)) {}
    }
    wideGroups.Append(parts);

    CGroups newGroups;
    // The range runs from the first member to the last, so lines in between that lack the gap take
    // part from here on.
    for (const CContentsGroup& group : wideGroups)
        AddNarrowedGroups(group.GetFirst(), group.GetLast() + 1, group.Column, newGroups);
    mergeGroups(newGroups);
    // Separators are made before the groups are extended and thus cover only the lines that
    // established the column.
    for (const CContentsGroup& group : newGroups)
        addSeparator(group, separators);
    for (CContentsGroup& group : newGroups)
        extendGroup(first, last, group);
    groups.Append(newGroups);
}

CColumns CContentsGroupsFinder::findGapColumns(int first, int last) const {
    const int height = lines.CalculateMedianKernelHeight(first, last);
    const CProfile profile = lines.BuildGapProfile(first, last, height, GapOfColumn);
    CColumns columns;
    // At least two lines must share the gap. The column may spread to where slightly fewer do: a
    // peak of 16 grows down to 14, one of 8 to 7, and one of 5 not below 5.
    for (const int peak : findExtremums(profile, 0, profile.Size(), true, 2)) {
        const int value = profile[peak];
        const CShortInterval column = growPeak(profile, peak, std::max(2, value - std::min(2, value / 8)));
        if (column.Length() > height)
            columns.Add(shift(column, lines.GetAreaRect().Left));
    }
    MergeIntervals(columns, -1);
    return columns;
}

void CContentsGroupsFinder::createGroups(int first, int last, const CColumns& columns, CGroups& groups) const {
    for (const CShortInterval& column : columns) {
        CContentsGroup group{column, {}};
        for (int i = first; i < last; i++) {
            // Touching the column is enough here. At least two lines with even wider gaps produced
            // it, so no group is left empty, and a line can belong to several groups.
            if (lines.HasGapAtColumn(i, column, GapOfMember))
                group.Lines.Include(i);
        }
        groups.Add(group);
    }
}

// Parts the group where lines without the gap, or much white, stand between two members. False when it is one.
bool CContentsGroupsFinder::splitOffFirstPart(CContentsGroup& group, CGroups& parts) const {
    CContentsGroup part{group.Column, {}};
    int previous = group.GetFirst();
    for (int line = group.Lines.FindNext(previous); line != -1; line = group.Lines.FindNext(line)) {
        part.Lines.Include(previous);
        // With members 2, 3 and 9 there are five lines between 3 and 9, so 2 and 3 split off and 9
        // stays. When no such place is found, the group is left untouched.
        if (line - previous - 1 > MaxLinesBetweenMembers || lines.AreTooFarApart(previous, line)) {
            group.Lines -= part.Lines;
            parts.Add(part);
            return true;
        }
        previous = line;
    }
    return false;
}

void CContentsGroupsFinder::AddNarrowedGroups(
    int first, int last, const CShortInterval& column, CGroups& groups) const {
    for (const CShortInterval& narrowed : narrowColumn(first, last, column)) {
        CContentsGroup group{narrowed, {}};
        for (int i = first; i < last; i++)
            group.Lines.Include(i);
        groups.Add(group);
    }
}

CColumns CContentsGroupsFinder::narrowColumn(int first, int last, const CShortInterval& column) const {
    const int count = last - first;
    const int left = lines.GetAreaRect().Left;
    const int height = lines.CalculateMedianKernelHeight(first, last);
    const int minWidth = 3 * height / 4 + 1;
    // For 16 lines of median height 20, a gap must be shared by 4 lines and be wider than 16, and
    // its clear part may be crossed by 2 words. Below 8 lines, count / 8 is zero and the first
    // search in findClearPart accepts no text.
    const int minValue = std::max(1, count / 4);
    const CProfile gapProfile = lines.BuildGapProfile(first, last, height, GapOfMember);
    const CProfile textProfile = lines.BuildTextProfile(first, last);
    CColumns result;
    for (const int peak : findExtremums(gapProfile, 0, gapProfile.Size(), true, minValue)) {
        const int value = gapProfile[peak];
        const CShortInterval gap =
            growPeak(gapProfile, peak, std::max(minValue, value - std::min(value / 16 + 1, value / 8)));
        // The profile covers the whole width of the area, so gaps that lie outside the given
        // column turn up as well and are skipped.
        if (gap.Length() <= minWidth || GetCommonLength(shift(gap, left), column) == 0)
            continue;
        const CShortInterval clearPart = findClearPart(textProfile, gap, count / 8, minWidth);
        if (!clearPart.IsEmpty())
            result.Add(shift(clearPart, left));
    }
    return result;
}

void CContentsGroupsFinder::mergeGroups(CGroups& groups) const {
    for (int i = 0; i < groups.Size(); i++) {
        // Going backwards lets a merged group be deleted without skipping another. Later
        // comparisons use the column and lines that group i has by then.
        for (int j = groups.Size() - 1; j > i; j--) {
            if (tryMerge(groups[i], groups[j]))
                groups.DeleteAt(j);
        }
    }
}

// Joins two groups that share a column which also stays free between them. False when they don't.
bool CContentsGroupsFinder::tryMerge(CContentsGroup& group, const CContentsGroup& other) const {
    const CShortInterval overlap(
        std::max(group.Column.Begin, other.Column.Begin), std::min(group.Column.End, other.Column.End));
    // The shared part must be at least half of the narrower column: for widths 60 and 40, an
    // overlap of 20 passes and 19 does not.
    if (overlap.IsEmpty() || std::min(group.Column.Length(), other.Column.Length()) > 2 * overlap.Length())
        return false;
    // Only groups that lie wholly above one another can merge; those whose line ranges interleave
    // stay apart.
    const bool isAbove = group.GetLast() < other.GetFirst();
    if (!isAbove && other.GetLast() >= group.GetFirst())
        return false;
    const int upper = (isAbove ? group : other).GetLast();
    const int lower = (isAbove ? other : group).GetFirst();
    if (lower - upper - 1 > MaxLinesBetweenMergedGroups || lines.AreTooFarApart(upper, lower))
        return false;
    for (int i = upper + 1; i < lower; i++) {
        // The margin forgives words that slightly touch the column, yet leaves at least half of
        // its width. Lines that lie wholly to one side of it do not matter.
        const CShortInterval inner = shrink(overlap, std::min(lines[i].GetKernelHeight(), overlap.Length() / 4));
        const bool isInWay = lines[i].GetLeft() < inner.End && lines[i].GetRight() > inner.Begin;
        if (isInWay && !lines.HasGapAround(i, inner))
            return false;
    }
    group.Column = overlap;
    group.Lines |= other.Lines;
    return true;
}

void CContentsGroupsFinder::addSeparator(
    const CContentsGroup& group, Kst::CArray<Kst::CPtr<CWhiteSeparator>>& separators) const {
    const int first = group.GetFirst();
    const int last = group.GetLast();
    if (last - first < MaxLinesWithoutSeparator)
        return;
    const CSRect rect(group.Column.Begin, lines[first].GetTop(), group.Column.End, lines[last].GetBottom());
    separators.Add(new CWhiteSeparator(rect, true, CQuality::BestQuality));
}

// Adds the neighbouring lines that leave the column free.
void CContentsGroupsFinder::extendGroup(int first, int last, CContentsGroup& group) const {
    const int top = group.GetFirst();
    const int bottom = group.GetLast();
    if (top == bottom)
        return;
    Kst::CFastArray<CWeightedValue, 64> distances;
    for (int i = top; i < bottom; i++) {
        // Capping at the two kernel heights keeps single large spaces from raising the typical
        // distance, and the widths as weights give long lines more say.
        const int maxDistance = lines[i].GetKernelHeight() + lines[i + 1].GetKernelHeight();
        distances.Add({std::max(0, std::min(lines.GetInterlineDistance(i, i + 1), maxDistance)),
            lines[i].GetRect().Width() + lines[i + 1].GetRect().Width()});
    }
    const int typicalDistance = CalculateWeightedMedian(distances);

    int newTop = top;
    while (newTop > first &&
        fits(newTop - 1, group.Column, lines.GetInterlineDistance(newTop - 1, newTop), typicalDistance))
        newTop--;
    int newBottom = bottom;
    while (newBottom < last - 1 &&
        fits(newBottom + 1, group.Column, lines.GetInterlineDistance(newBottom, newBottom + 1), typicalDistance))
        newBottom++;
    // This is all or nothing in each direction: if six or more neighbours fit, none of them is
    // added.
    for (int i = newTop; top - newTop <= MaxAddedLines && i < top; i++)
        group.Lines.Include(i);
    for (int i = newBottom; newBottom - bottom <= MaxAddedLines && i > bottom; i--)
        group.Lines.Include(i);
}

bool CContentsGroupsFinder::fits(int line, const CShortInterval& column, int distance, int typicalDistance) const {
    if (distance >= 4 * typicalDistance)
        return false;
    if (lines.HasGapAround(line, column))
        return true;
    if (distance >= 2 * typicalDistance)
        return false;
    const bool isBeside = lines[line].GetLeft() >= column.End || lines[line].GetRight() <= column.Begin;
    return isBeside ||
        lines.HasGapAround(line, shrink(column, std::min(column.Length() / 4, lines[line].GetKernelHeight())));
}

}
