/*
 * Outlined bars are rebuilt here from the separators that run along them and stand on the base
 * line. Distances between near separators vote for up to three widths, overlapping separators are
 * reduced to one edge, and for each width a dynamic program pairs the edges so that the most bars
 * result. A pair becomes a bar only if it is dark enough or, on a digital page, closed by a line
 * at its free end. Separators and edges have to be sorted first, since the voting and the pairing
 * both look back at neighbours.
 */
#include "Finders/Charts/Bars/OptimalBarsFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>

namespace Folian {

namespace {

constexpr int MaxWidthsCount = 3;
constexpr int MinPeak = 4; // pairs of separators that agree on a width
constexpr int MinBarsCount = 3;
const Kst::rational MaxSeparatorToBase(3, 2); // points
constexpr int MaxBarToBase = 2; // points

// The best way to read the edges up to one of them.
struct CChainEntry {
    int Previous = -1;
    // Tells which of the two chains of the previous edge to follow on the way back.
    bool IsPreviousFree = true;
    int BarsCount = 0; // -1: impossible
};

}

COptimalBarsFinder::COptimalBarsFinder(const IExtractedObjects* objects, bool isDigitalPage)
    : objects(objects), isDigitalPage(isDigitalPage), resolution(objects->GetResolution()) {
}

bool COptimalBarsFinder::Find(const CBarChartCandidate& candidate, Kst::CArray<CBarsHypothesis>& hypotheses) const {
    const CBarsBase& base = candidate.Base;
    const bool isVertical = base.IsVertical;
    CSeparators separators;
    collectSeparatorsAtBase(candidate.Area, base, separators);
    const int minLength = ConvertPointsToPixels(1, resolution);
    RemoveIf(separators,
        [=](const CSeparatorVariant& separator) { return GetSizeAlong(separator.GetRect(), isVertical) < minLength; });
    SortSeparators(separators, isVertical);

    Kst::CArray<int> widths;
    findBarWidths(separators, candidate, widths);
    if (widths.IsEmpty())
        return !hypotheses.IsEmpty();
    if (isDigitalPage) {
        Kst::CArray<int> thicknesses;
        for (const CSeparatorVariant& separator : separators)
            thicknesses.Add(GetSizeAcross(separator.GetRect(), isVertical));
        // The limit comes from the thinner separators, so a few thick blocks cannot raise it: if
        // the quantile is 2 pixels, separators of 20 or more are dropped. The vote on widths above
        // still included them.
        const int limit = 10 * CalculateQuantile(thicknesses, Kst::rational(4, 10));
        RemoveIf(separators, [=](const CSeparatorVariant& separator) {
            return GetSizeAcross(separator.GetRect(), isVertical) >= limit;
        });
    }
    Kst::CArray<CSRect> edges;
    findEdges(separators, candidate, edges);

    for (const int width : widths) {
        CBarsHypothesis hypothesis{base, width, {}};
        pairEdges(edges, width, isVertical, hypothesis.Bars);
        const int maxDistance = ConvertPointsToPixels(MaxBarToBase, resolution);
        RemoveIf(hypothesis.Bars, [&](const CSRect& bar) {
            return base.GetDistance(bar) > maxDistance ||
                !(IsMoreThanQuarterBlack(*objects, bar) || (isDigitalPage && hasClosingCap(bar, base)));
        });
        if (hypothesis.Bars.Size() >= MinBarsCount)
            hypotheses.Add(std::move(hypothesis));
    }
    return !hypotheses.IsEmpty();
}

void COptimalBarsFinder::collectSeparatorsAtBase(
    const CSRect& rect, const CBarsBase& base, CSeparators& separators) const {
    CollectBarSeparators(*objects, rect, base.IsVertical, true, separators);
    const int maxDistance = ConvertPointsToPixels(MaxSeparatorToBase, resolution);
    RemoveIf(separators,
        [&](const CSeparatorVariant& separator) { return base.GetDistance(separator.GetRect()) > maxDistance; });
}

// Finds the likely widths of bars. Two separators, next to each other or with one between them, speak for every width
// from their gap to their outer distance.
void COptimalBarsFinder::findBarWidths(
    const CSeparators& separators, const CBarChartCandidate& candidate, Kst::CArray<int>& widths) const {
    const bool isVertical = candidate.Base.IsVertical;
    const int minGap = ConvertPointsToPixels(3, resolution);
    Kst::CArray<int> counts;
    counts.SetSize(GetSizeAcross(candidate.Area, isVertical) + 1);
    for (int k = 1; k < separators.Size(); k++) {
        const CShortInterval last = GetExtentAcross(separators[k].GetRect(), isVertical);
        for (int j = k - 1; j >= std::max(0, k - 2); j--) {
            const CShortInterval first = GetExtentAcross(separators[j].GetRect(), isVertical);
            const int span = last.End - first.Begin;
            const int gap = last.Begin - first.End;
            // The lower bound also keeps out overlapping separators, whose negative gap would
            // index before the array; the upper one keeps widths below half of the area.
            if (gap > minGap && span < counts.Size() / 2) {
                // Marks the start and the end of a range of widths; the running sum below turns
                // the marks into votes. Separators at 10 to 12 and 30 to 32 have a gap of 18 and a
                // span of 22, so the widths 18 to 21 get one vote each.
                counts[gap]++;
                counts[span]--;
            }
        }
    }
    AccumulateInPlace(counts.GetPtr(), 0, counts.Size());
    const int radius = ConvertPointsToPixels(1, resolution) + 1;
    // The outlines of equal bars may differ by a pixel or so; summing over neighbouring widths
    // lets their votes meet in one peak.
    SmoothBySlidingSum(counts, radius);

    Kst::CArray<CMaximum> peaks;
    FindLocalMaxima(counts.GetPtr(), 0, counts.Size(), false, peaks);
    peaks.QuickSort([](const CMaximum& a, const CMaximum& b) { return a.Value > b.Value; });
    for (const CMaximum& peak : peaks) {
        if (peak.Value < MinPeak || widths.Size() == MaxWidthsCount)
            break;
        if (widths.IsEmpty() || std::abs(widths.Last() - peak.Index) > radius)
            widths.Add(peak.Index);
    }
}

// Finds one edge for each place across: the longest separator there.
void COptimalBarsFinder::findEdges(
    const CSeparators& separators, const CBarChartCandidate& candidate, Kst::CArray<CSRect>& edges) const {
    const bool isVertical = candidate.Base.IsVertical;
    Kst::CArray<CShortInterval> places;
    for (const CSeparatorVariant& separator : separators)
        places.Add(GetExtentAcross(separator.GetRect(), isVertical));
    MergeIntervals(places, 0);
    for (const CShortInterval& place : places) {
        CSeparators found;
        // Separators that overlap across the bars, such as pieces of one broken line, give a
        // single edge this way and cannot be paired with each other.
        collectSeparatorsAtBase(
            ReplaceExtentAcross(candidate.Area, isVertical, place.Begin, place.End), candidate.Base, found);
        // Each place was made from separators that passed the same search, so at least one must
        // turn up again.
        Kst::Check(!found.IsEmpty());
        edges.Add(std::ranges::max_element(found, [isVertical](const CSeparatorVariant& a, const CSeparatorVariant& b) {
            return GetSizeAlong(a.GetRect(), isVertical) < GetSizeAlong(b.GetRect(), isVertical);
        })->GetRect());
    }
    SortBars(edges, isVertical);
}

// Finds the bars that the edges make in the best pairs. For each edge two chains are kept: one in which it closes a
// bar, and one in which it is free to begin the next.
void COptimalBarsFinder::pairEdges(
    const Kst::CArray<CSRect>& edges, int width, bool isVertical, Kst::CArray<CSRect>& bars) const {
    Kst::Check(width >= 1);
    const int count = edges.Size();
    if (count < 2)
        return;
    // The allowed error is a fifth of the width, but no more than 2.5 points. A width of 20 allows
    // 4 pixels at most, and with 4 the strict test passes outer distances from 17 to 23.
    const int tolerance = std::min(width / 5, ConvertPointsToPixels(Kst::rational(5, 2), resolution));
    Kst::CArray<CChainEntry> closing;
    Kst::CArray<CChainEntry> free;
    closing.SetSize(count);
    free.SetSize(count);
    // Edge 0 keeps the default entries, with no bars and nothing before it, so the way back ends
    // there at the latest. Take one-pixel edges that begin at 0, 19, 30 and 49 and a width of 20:
    // edge 1 closes a bar with edge 0, edge 2 is free after it, and edge 3 closes a second bar
    // with edge 2.
    for (int k = 1; k < count; k++) {
        free[k] = {k - 1, closing[k - 1].BarsCount <= free[k - 1].BarsCount,
            std::max(closing[k - 1].BarsCount, free[k - 1].BarsCount)};
        int best = -1;
        for (int j = k - 1; j >= 0; j--) {
            const int span =
                GetExtentAcross(edges[k], isVertical).End - GetExtentAcross(edges[j], isVertical).Begin - width;
            if (std::abs(span) < tolerance) {
                // Only the free chain of j is continued, so no edge serves two bars. Among equal
                // counts the nearest edge stays.
                if (best == -1 || free[j].BarsCount > free[best].BarsCount)
                    best = j;
            } else if (span > tolerance) {
                // The edges are sorted, so going further back only makes the bar wider.
                break;
            }
        }
        closing[k] = best == -1 ? CChainEntry{-1, true, -1} : CChainEntry{best, true, free[best].BarsCount + 1};
    }

    int i = count - 1;
    bool isFree = closing[i].BarsCount <= free[i].BarsCount;
    while (true) {
        const CChainEntry& entry = isFree ? free[i] : closing[i];
        if (entry.BarsCount < 1 || entry.Previous == -1)
            break;
        if (!isFree)
            bars.Add(UniteRects(edges[i], edges[entry.Previous]));
        isFree = entry.IsPreviousFree;
        i = entry.Previous;
    }
}

// Does a line close the free end of an outlined bar?
bool COptimalBarsFinder::hasClosingCap(const CSRect& bar, const CBarsBase& base) const {
    const CShortInterval length = GetExtentAlong(bar, base.IsVertical);
    const int farEnd = base.IsBaseAtStart ? length.End : length.Begin;
    const CSRect probe = ReplaceExtentAlong(bar, base.IsVertical, farEnd - 1, farEnd + 1);
    const int maxDistance = ConvertPointsToPixels(1, resolution);
    CSeparators caps;
    CollectBarSeparators(*objects, bar, !base.IsVertical, true, caps);
    return std::ranges::any_of(caps, [&](const CSeparatorVariant& cap) {
        const CSRect& rect = cap.GetRect();
        const int distance = base.IsVertical ? CalculateVertGap(rect, probe) : CalculateHorzGap(rect, probe);
        const int common = GetCommonLengthAcross(rect, probe, base.IsVertical);
        // The line must cover more than four fifths of the bar, and more than half of the line
        // must lie over the bar, so a grid line that runs past several bars does not count. For a
        // bar 20 wide, 17 common pixels are enough if the line is at most 33 long.
        return distance < maxDistance && 5 * common > 4 * GetSizeAcross(bar, base.IsVertical) &&
            2 * common > GetSizeAcross(rect, base.IsVertical);
    });
}

}
