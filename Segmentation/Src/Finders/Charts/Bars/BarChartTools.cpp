/*
 * Helpers for building and testing bar hypotheses: they make a chart from one, sort and filter its
 * bars, gather separators and words, and measure how much of a rectangle is black. They keep no
 * state; results go into the caller's arrays or the return value. Orientation comes in as a flag
 * or with the base, and the helpers work on extents along and across the bars, so that both
 * directions share the code. The order made by SortBars is the one that code comparing
 * neighbouring bars builds on.
 */
#include "Finders/Charts/Bars/BarChartTools.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <PageAreas.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// Adds what the objects cover of the rectangle to the sum. True as soon as the sum is above the limit.
template <class T>
bool addAreas(const CRectangularObjectsContainer<T>& container, const CSRect& rect, long long limit, long long& sum) {
    // The sum is not reset, so that several containers can be added one after the other against
    // one limit.
    Kst::CFastArray<const T*, 64> objects;
    container.GetObjectsIntersectingRect(rect, objects);
    for (const T* object : objects) {
        // Objects with a region count with what they really cover; for the others the bounding
        // rectangle has to do.
        if constexpr (std::is_base_of_v<CRegionObject, T>)
            sum += GetObjectAreaInRect(*object, rect);
        else
            sum += IntersectRects(object->GetRect(), rect).Area();
        if (sum > limit)
            return true;
    }
    return false;
}

}

// Makes a chart from a hypothesis that has bars, a positive width and a base line. The bars must
// be added before the rectangle is set, since it is widened to hold those that stick out of the
// area.
Kst::CPtr<CBarChart> CreateBarChart(const CSRect& area, const CBarsHypothesis& hypothesis) {
    Kst::Check(!hypothesis.Bars.IsEmpty() && hypothesis.BarWidth >= 1 && hypothesis.Base.BaseLine >= 0);
    const Kst::CPtr<CBarChart> chart = new CBarChart(hypothesis.Base);
    chart->AddBars(hypothesis.Bars);
    chart->SetBarWidth(hypothesis.BarWidth);
    chart->SetRect(UniteRects(area, chart->GetBarsRect()));
    return chart;
}

int GetCommonLengthAcross(const CSRect& a, const CSRect& b, bool isVertical) {
    return GetCommonLength(GetExtentAcross(a, isVertical), GetExtentAcross(b, isVertical));
}

int GetCommonLengthAlong(const CSRect& a, const CSRect& b, bool isVertical) {
    // Along one direction is across the other, so the flag is simply turned round.
    return GetCommonLengthAcross(a, b, !isVertical);
}

void SortBars(Kst::CArray<CSRect>& bars, bool isVertical) {
    bars.QuickSort([isVertical](const CSRect& a, const CSRect& b) {
        return GetExtentAcross(a, isVertical).Begin < GetExtentAcross(b, isVertical).Begin;
    });
}

void SortSeparators(Kst::CArray<CSeparatorVariant>& separators, bool isVertical) {
    separators.QuickSort([isVertical](const CSeparatorVariant& a, const CSeparatorVariant& b) {
        return GetExtentAcross(a.GetRect(), isVertical).Begin < GetExtentAcross(b.GetRect(), isVertical).Begin;
    });
}

// Empty separators are dropped, so callers can take extents without testing them. Without
// withDotted, SK_None fills the place of the dotted kind.
void CollectBarSeparators(const IExtractedObjects& objects, const CSRect& rect, bool isVertical, bool withDotted,
    Kst::CArray<CSeparatorVariant>& separators) {
    CollectSeparatorVariants(
        objects, rect, isVertical, {SK_Black, withDotted ? SK_Dotted : SK_None, SK_Gradient}, separators);
    RemoveIf(separators, [](const CSeparatorVariant& separator) { return separator.GetRect().IsEmpty(); });
}

void CollectWords(const IExtractedObjects& objects, const CSRect& rect, Kst::CArray<CWordFragment*>& words) {
    objects.GetWordFragments().GetObjectsIntersectingRect(rect, words);
    RemoveIf(words, [](const CWordFragment* word) { return word->GetRect().IsEmpty(); });
}

bool HasOverlappingBar(bool isVertical, const CSRect& rect, const Kst::CArray<CSRect>& bars) {
    return std::ranges::any_of(bars, [&rect, isVertical](const CSRect& bar) {
        // More than three quarters of the bar's thickness must be shared: for a bar 40 wide, 31
        // pixels are enough and 30 are not.
        return DoRectsOverlap(rect, bar) &&
            4 * GetCommonLengthAcross(rect, bar, isVertical) > 3 * GetSizeAcross(bar, isVertical);
    });
}

// Candidates are compared with the given bars but not with each other, so two that overlap can
// both be selected. The results are added to what the array already holds.
void SelectNonOverlappingBars(bool isVertical, const Kst::CArray<CSRect>& candidates, const Kst::CArray<CSRect>& bars,
    Kst::CArray<CSRect>& selected) {
    for (const CSRect& candidate : candidates) {
        if (!HasOverlappingBar(isVertical, candidate, bars))
            selected.Add(candidate);
    }
}

// The spread of the base edges must stay below the tolerance, so a tolerance of 0 fails even for a
// single bar. No bars count as not aligned.
bool AreBarEdgesAligned(const Kst::CArray<CSRect>& bars, const CBarsBase& base, int tolerance) {
    if (bars.IsEmpty())
        return false;
    const auto [first, last] = std::minmax_element(bars.begin(), bars.end(),
        [&base](const CSRect& a, const CSRect& b) { return base.GetBaseEdge(a) < base.GetBaseEdge(b); });
    return base.GetBaseEdge(*last) - base.GetBaseEdge(*first) < tolerance;
}

// One bar of the minimum length is enough; the others may be short, as small values give short
// bars.
bool AreBarsAlignedAndLong(const Kst::CArray<CSRect>& bars, const CBarsBase& base, int tolerance, int minLength) {
    Kst::Check(minLength >= 1);
    return AreBarEdgesAligned(bars, base, tolerance) &&
        std::ranges::any_of(bars, [&](const CSRect& bar) { return GetSizeAlong(bar, base.IsVertical) >= minLength; });
}

// Keeps words that could be bars: they reach the base line, are one to four bar widths thick and
// at least three long. With a width of 26 the play is 2, so thickness must be 26 to 104 and length
// at least 78.
void FilterBarLikeWords(int barWidth, int baseLine, bool isVertical, Kst::CArray<CWordFragment*>& words) {
    Kst::Check(barWidth >= 1);
    const int play = barWidth / 13;
    RemoveIf(words, [=](const CWordFragment* word) {
        const CSRect& rect = word->GetRect();
        const CShortInterval length = GetExtentAlong(rect, isVertical);
        const int width = GetSizeAcross(rect, isVertical);
        return baseLine < length.Begin - play || baseLine >= length.End + play || width < barWidth ||
            width > 4 * barWidth || length.Length() < 3 * barWidth;
    });
}

// Finds the last place that reaches the level and goes back to the middle of its run of equal
// values. For 0, 3, 7, 7, 7, 7, 1 and level 5, last is 5 and other is 1, which gives 3. A hit at
// index 0 counts as none and returns -1.
int FindLastLevelCrossing(const Kst::CArray<int>& histogram, int level) {
    const int last = FindLastNotLess(histogram.GetPtr(), 0, histogram.Size(), level);
    if (last < 1)
        return -1;
    const int other = FindLastNotEqual(histogram.GetPtr(), 0, last, histogram[last]);
    return other < 1 ? last : (last + other) / 2;
}

// Objects that overlap each other are added separately, so the sum can exceed the area of the
// rectangle.
long long CalculateBlackArea(const IExtractedObjects& objects, const CSRect& rect) {
    constexpr long long NoLimit = LLONG_MAX;
    long long sum = 0;
    addAreas(objects.GetInvertedZones(), rect, NoLimit, sum);
    addAreas(objects.GetRasterComponents(), rect, NoLimit, sum);
    addAreas(objects.GetExtraRasterComponents(), rect, NoLimit, sum);
    for (const CBlackSeparators* separators : {&objects.GetHorzBlackSeparators(), &objects.GetVertBlackSeparators()}) {
        auto found = separators->FindInRect(rect);
        for (const CBlackSeparator* separator : found)
            sum += IntersectRects(separator->GetRect(), rect).Area();
    }
    return sum;
}

bool IsMoreThanQuarterBlack(const IExtractedObjects& objects, const CSRect& rect) {
    // The product is taken as long long, since large sides could overflow an int. A rectangle of
    // 40 by 10 has a limit of 101, and the sum must exceed it.
    const long long limit = static_cast<long long>(rect.Width()) * rect.Height() / 4 + 1;
    long long sum = 0;
    // One sum runs through the three calls, and the first to pass the limit spares the rest.
    // Separators are not counted here, unlike in CalculateBlackArea.
    return addAreas(objects.GetInvertedZones(), rect, limit, sum) ||
        addAreas(objects.GetRasterComponents(), rect, limit, sum) ||
        addAreas(objects.GetExtraRasterComponents(), rect, limit, sum);
}

// Lengthens a bar to the farthest separator that meets it. Only the value end moves; the base end
// and the thickness stay, so the alignment at the base line is kept.
void ExtendBarToSeparators(const IExtractedObjects& objects, const CBarsBase& base, CSRect& bar) {
    Kst::Check(!bar.IsEmpty());
    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(objects, bar, base.IsVertical, false, separators);
    CShortInterval length = GetExtentAlong(bar, base.IsVertical);
    for (const CSeparatorVariant& separator : separators) {
        const CShortInterval other = GetExtentAlong(separator.GetRect(), base.IsVertical);
        if (base.IsBaseAtStart)
            length.End = std::max(length.End, other.End);
        else
            length.Begin = std::min(length.Begin, other.Begin);
    }
    bar = ReplaceExtentAlong(bar, base.IsVertical, length.Begin, length.End);
}

}
