#pragma once

#include "Objects/Charts/BarChart.h"
#include <Array.h>
#include <Object.h>
#include <Rect.h>
#include <SeparatorVariant.h>
#include <TextExtents.h>

namespace Folian {

class CWordFragment;
class IExtractedObjects;

// What all finders of bars share. The extents of a bar are those of a separator: a vertical one is measured along from
// top to bottom and across from left to right.

// Bars that a finder takes for those of one chart.
struct CBarsHypothesis {
    CBarsBase Base;
    int BarWidth = -1;
    Kst::CArray<CSRect> Bars;
};

// The chart covers the area and the bars, of which there must be one.
Kst::CPtr<CBarChart> CreateBarChart(const CSRect& area, const CBarsHypothesis& hypothesis);

// The rectangle with other sides along or across a bar.
constexpr CSRect ReplaceExtentAcross(const CSRect& rect, bool isVertical, int begin, int end) {
    return isVertical ? CSRect(begin, rect.Top, end, rect.Bottom) : CSRect(rect.Left, begin, rect.Right, end);
}
constexpr CSRect ReplaceExtentAlong(const CSRect& rect, bool isVertical, int begin, int end) {
    return ReplaceExtentAcross(rect, !isVertical, begin, end);
}

// How much two objects have in common across the bars, at least 0.
int GetCommonLengthAcross(const CSRect& a, const CSRect& b, bool isVertical);
int GetCommonLengthAlong(const CSRect& a, const CSRect& b, bool isVertical);

void SortBars(Kst::CArray<CSRect>& bars, bool isVertical);
void SortSeparators(Kst::CArray<CSeparatorVariant>& separators, bool isVertical); // by place, not by length

// Append what overlaps the rectangle. Objects without area are left out.
void CollectBarSeparators(const IExtractedObjects& objects, const CSRect& rect, bool isVertical, bool withDotted,
    Kst::CArray<CSeparatorVariant>& separators); // black and gradient ones
void CollectWords(const IExtractedObjects& objects, const CSRect& rect, Kst::CArray<CWordFragment*>& words);

// Does a known bar overlap the rectangle, by more than three quarters of its own thickness?
bool HasOverlappingBar(bool isVertical, const CSRect& rect, const Kst::CArray<CSRect>& bars);
// Appends the candidates that repeat no known bar.
void SelectNonOverlappingBars(bool isVertical, const Kst::CArray<CSRect>& candidates, const Kst::CArray<CSRect>& bars,
    Kst::CArray<CSRect>& selected);

// Do the edges at the base differ by less than the tolerance? Not without bars.
bool AreBarEdgesAligned(const Kst::CArray<CSRect>& bars, const CBarsBase& base, int tolerance);
// Is any of them long enough besides?
bool AreBarsAlignedAndLong(const Kst::CArray<CSRect>& bars, const CBarsBase& base, int tolerance, int minLength);

// Keeps words that may be one bar or some that touch, standing at the base line.
void FilterBarLikeWords(int barWidth, int baseLine, bool isVertical, Kst::CArray<CWordFragment*>& words);

// The last place where the counts reach the level, moved to the middle of equal counts before it; -1 without any.
int FindLastLevelCrossing(const Kst::CArray<int>& histogram, int level);

// The area of dark objects inside a rectangle. Objects that overlap count twice.
long long CalculateBlackArea(const IExtractedObjects& objects, const CSRect& rect);
bool IsMoreThanQuarterBlack(const IExtractedObjects& objects, const CSRect& rect); // without separators

// Moves the free end of the bar to the farthest end of the separators in it.
void ExtendBarToSeparators(const IExtractedObjects& objects, const CBarsBase& base, CSRect& bar);

}
