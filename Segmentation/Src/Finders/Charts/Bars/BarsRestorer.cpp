/*
 * Recovers bars of a framed chart that were taken for words. Words that look like bars and leave
 * room beside the known ones are stretched to the base line, and the separators inside them are
 * used to lay out a grid of cells one bar wide. Each cell becomes a bar that ends at the line
 * closing it, or gets a short default length. The results are extended to separators and then
 * matched against the known bars, so that only new ones are returned.
 */
#include "Finders/Charts/Bars/BarsRestorer.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

using CIntervals = Kst::CArray<CShortInterval>;

int getMiddle(const CShortInterval& interval) {
    return (interval.Begin + interval.End) / 2;
}

// Do two dividers lie a whole number of bars apart?
bool areOnOneGrid(const CShortInterval& divider, const CShortInterval& other, int barWidth) {
    // Edges on the same side are compared, so differing line thickness matters less. The allowed
    // remainder is the thickness of this divider.
    if (getMiddle(divider) >= getMiddle(other))
        return std::abs(other.End - divider.End) % barWidth <= divider.Length();
    const int distance = std::abs(other.Begin - divider.Begin);
    // Catches distances just short of a whole number of bars. With a width of 40 and dividers 100
    // to 104 and 218 to 222, the distance of 118 leaves 38, but the next grid place, 220, falls
    // inside the other divider.
    const int next = divider.Begin + (distance / barWidth + 1) * barWidth;
    return distance % barWidth <= divider.Length() || (other.Begin <= next && next < other.End);
}

// Answers the divider that most others agree with, or -1.
int findReferenceDivider(const CIntervals& dividers, int barWidth) {
    int best = -1;
    // Each divider agrees with itself, so starting at one demands at least one other that agrees.
    // On equal counts the first stays.
    int bestCount = 1;
    for (int i = 0; i < dividers.Size(); i++) {
        const int count = static_cast<int>(std::ranges::count_if(
            dividers, [&](const CShortInterval& other) { return areOnOneGrid(dividers[i], other, barWidth); }));
        if (count > bestCount) {
            best = i;
            bestCount = count;
        }
    }
    return best;
}

void buildCells(const CIntervals& dividers, int barWidth, const CShortInterval& span, CIntervals& cells) {
    // The width is used as a divisor when dividers are compared, so zero has to be ruled out
    // first.
    Kst::Check(barWidth >= 1);
    if (span.IsEmpty() || span.Length() < barWidth)
        return;
    const int reference = findReferenceDivider(dividers, barWidth);
    if (reference == -1)
        return;
    // An outer cell may stick out of the span by a fifth of the width. With a width of 40, a span
    // of 20 to 175 and a start of 100, the cells are 100 to 140, 140 to 180, 60 to 100 and 20 to
    // 60.
    const int tolerance = barWidth / 5;
    const int start = getMiddle(dividers[reference]);
    for (int x = start; x + barWidth - tolerance <= span.End; x += barWidth)
        cells.Add({x, x + barWidth});
    for (int x = start; x - barWidth + tolerance >= span.Begin; x -= barWidth)
        cells.Add({x - barWidth, x});
}

// Answers the inner edge of the frame at the base of the bars.
int getFrameBase(const CBarChart& chart) {
    const CSeparatorsBox& box = chart.GetFrame().Box;
    if (chart.IsHorizontal())
        return chart.IsBaseAtStart() ? box.GetLeftSide().Rect.Right : box.GetRightSide().Rect.Left;
    return chart.IsBaseAtStart() ? box.GetTopSide().Rect.Bottom : box.GetBottomSide().Rect.Top;
}

}

CBarsRestorer::CBarsRestorer(const IExtractedObjects* objects)
    : objects(objects), resolution(objects->GetResolution()) {
}

// The bars are cleared first and stay empty on failure. A frame is required because it bounds the
// search for words and limits how far they reach.
bool CBarsRestorer::RestoreBars(const CBarChart& chart, Kst::CArray<CSRect>& bars) const {
    bars.DeleteAll();
    if (chart.IsBaseIrregular() || !chart.HasFrame())
        return false;
    const CSRect innerRect = chart.GetFrame().Box.GetInnerRect();
    if (innerRect.IsEmpty())
        return false;

    Kst::CArray<CWordFragment*> words;
    collectCandidates(chart, words);
    Kst::CArray<CSRect> restoredBars;
    // The answer is not needed: a word without cells simply adds nothing.
    for (const CWordFragment* word : words)
        RestoreFromRect(word->GetRect(), chart.GetBarWidth(), chart.GetBase(), innerRect, restoredBars);
    for (CSRect& bar : restoredBars)
        ExtendBarToSeparators(*objects, chart.GetBase(), bar);
    SelectNonOverlappingBars(chart.GetBase().IsVertical, restoredBars, chart.GetBars(), bars);
    return !bars.IsEmpty();
}

void CBarsRestorer::collectCandidates(const CBarChart& chart, Kst::CArray<CWordFragment*>& words) const {
    CollectWords(*objects, chart.GetFrame().Box.Rect, words);
    FilterBarLikeWords(chart.GetBarWidth(), getFrameBase(chart), chart.GetBase().IsVertical, words);
    RemoveIf(words, [&](const CWordFragment* word) { return isCoveredByBars(word->GetRect(), chart); });
}

bool CBarsRestorer::isCoveredByBars(const CSRect& rect, const CBarChart& chart) const {
    const bool isVertical = chart.GetBase().IsVertical;
    const CShortInterval extent = GetExtentAcross(rect, isVertical);
    CIntervals covered;
    for (const CSRect& bar : chart.GetBars())
        covered.Add(GetExtentAcross(bar, isVertical));
    ClipIntervals(extent, covered);
    // Without this, a word narrower than a bar would count as covered even with no bar near it.
    if (covered.IsEmpty())
        return false;
    // Merging keeps the common part of overlapping bars from being counted twice.
    MergeIntervals(covered, 0);
    const int minFree = std::max(chart.GetBarWidth() - ConvertPointsToPixels(1, resolution), 0);
    // With bars 40 wide and a point of 4 pixels, a word must keep 36 free. One 100 wide with 62
    // covered keeps 38 and stays a candidate; with 65 covered it is dropped.
    return extent.Length() - CalculateIntervalsLength(covered) < minFree;
}

bool CBarsRestorer::RestoreFromRect(
    const CSRect& rect, int barWidth, const CBarsBase& base, const CSRect& innerRect, Kst::CArray<CSRect>& bars) const {
    const CSRect inside = IntersectRects(rect, innerRect);
    const CShortInterval length = GetExtentAlong(inside, base.IsVertical);
    // The side facing the base is moved onto the base line, and the free end stays. A word wholly
    // beyond the base comes out empty.
    const CSRect standing = base.IsBaseAtStart
        ? ReplaceExtentAlong(inside, base.IsVertical, base.BaseLine, length.End)
        : ReplaceExtentAlong(inside, base.IsVertical, length.Begin, base.BaseLine);
    if (standing.IsEmpty())
        return false;

    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*objects, standing, base.IsVertical, false, separators);
    // Widening the dividers also loosens the grid test, which allows a remainder up to their
    // length. A point of 4 pixels gives 1; below that the division gives 0.
    const int play = ConvertPointsToPixels(1, resolution) / 4;
    CIntervals dividers;
    for (const CSeparatorVariant& separator : separators) {
        const CShortInterval extent = GetExtentAcross(separator.GetRect(), base.IsVertical);
        dividers.Add({extent.Begin - play, extent.End + play});
    }

    CIntervals cells;
    buildCells(dividers, barWidth, GetExtentAcross(standing, base.IsVertical), cells);
    for (const CShortInterval& cell : cells) {
        const CSRect cellRect = ReplaceExtentAcross(standing, base.IsVertical, cell.Begin, cell.End);
        int farEnd = findFarEnd(cellRect, base);
        // With no closing line the bar gets a token length, 21 pixels for a width of 40. The added
        // pixel keeps it from being empty even at a width of 1.
        if (farEnd == -1)
            farEnd = base.BaseLine + (base.IsBaseAtStart ? 1 : -1) * (barWidth / 2 + 1);
        const CSRect bar = ReplaceExtentAlong(
            cellRect, base.IsVertical, std::min(base.BaseLine, farEnd), std::max(base.BaseLine, farEnd));
        Kst::Check(!bar.IsEmpty());
        bars.Add(bar);
    }
    return !cells.IsEmpty();
}

// Answers the middle of the line that closes a bar farthest from its base, or -1.
int CBarsRestorer::findFarEnd(const CSRect& cell, const CBarsBase& base) const {
    Kst::CArray<CSeparatorVariant> caps;
    CollectBarSeparators(*objects, cell, !base.IsVertical, false, caps);
    const int minDistance = ConvertPointsToPixels(1, resolution);
    // Points into `caps`, which must stay unchanged until the middle has been read.
    const CSRect* farthest = nullptr;
    for (const CSeparatorVariant& cap : caps) {
        const CSRect& rect = cap.GetRect();
        const CShortInterval extent = GetExtentAlong(rect, base.IsVertical);
        // A line must span at least half the cell and lie a point or more from the base line,
        // which keeps the base itself from being taken for the end of the bar.
        if (2 * GetCommonLengthAcross(rect, cell, base.IsVertical) < GetSizeAcross(cell, base.IsVertical) ||
            std::max(extent.Begin - base.BaseLine, base.BaseLine - extent.End) < minDistance)
            continue;
        const int begin = farthest == nullptr ? extent.Begin : GetExtentAlong(*farthest, base.IsVertical).Begin;
        if (farthest == nullptr || (base.IsBaseAtStart ? extent.Begin > begin : extent.Begin < begin))
            farthest = &rect;
    }
    return farthest == nullptr ? -1 : getMiddle(GetExtentAlong(*farthest, base.IsVertical));
}

}
