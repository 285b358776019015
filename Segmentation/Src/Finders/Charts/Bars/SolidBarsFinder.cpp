/*
 * Filled bars are put together from rectangles of different origin: raster components, separators
 * and, in two of the three searches, badly read words. Each search narrows these pieces down to
 * one thickness and to the base line, drops overlapping ones and extends the rest to separators.
 * FindInArea learns the thickness from the pieces, FindAcrossRegion takes it from the area, and
 * both end in makeResult, which also corrects the base line and averages the width.
 * FindMissingBars takes width and base from the chart and leaves out pieces that its known bars
 * already cover.
 */
#include "Finders/Charts/Bars/SolidBarsFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MaxBaseDistance = 2; // points
constexpr int MinEqualPieces = 4;
const CQuality MaxWordQuality = 512; // of a word that may be a bar

template <class T>
void addRects(const CRectangularObjectsContainer<T>& container, const CSRect& rect, Kst::CArray<CSRect>& rects) {
    Kst::CFastArray<const T*, 64> found;
    container.GetObjectsIntersectingRect(rect, found);
    // The whole rectangle is added, not just its part inside the searched one. A narrow band at
    // the base is therefore enough to find bars of full length.
    for (const T* object : found)
        rects.Add(object->GetRect());
}

void addSeparatorRects(
    const IExtractedObjects& objects, const CSRect& rect, bool isVertical, Kst::CArray<CSRect>& rects) {
    addRects(isVertical ? objects.GetVertBlackSeparators() : objects.GetHorzBlackSeparators(), rect, rects);
    addRects(isVertical ? objects.GetVertDottedSeparators() : objects.GetHorzDottedSeparators(), rect, rects);
}

// Keeps the pieces whose thickness lies in [from, to).
void keepThickness(Kst::CArray<CSRect>& pieces, bool isVertical, int from, int to) {
    RemoveIf(pieces, [=](const CSRect& piece) {
        const int thickness = GetSizeAcross(piece, isVertical);
        return thickness < from || thickness >= to;
    });
}

// Removes the shorter one of two pieces that overlap across the bars by more than a fifth of the thickness.
void removeOverlapping(Kst::CArray<CSRect>& pieces, bool isVertical, int thickness) {
    SortBars(pieces, isVertical);
    Kst::CArray<bool> isRemoved;
    isRemoved.SetSize(pieces.Size());
    for (int i = 0; i < pieces.Size(); i++) {
        if (isRemoved[i])
            continue;
        for (int j = i + 1; j < pieces.Size(); j++) {
            // With a thickness of 20, two pieces may share 4 pixels across; from 5 on one of them
            // goes.
            if (isRemoved[j] || 5 * GetCommonLengthAcross(pieces[i], pieces[j], isVertical) <= thickness)
                continue;
            // Of two equally long pieces the first one goes.
            const bool isSecondShorter = GetSizeAlong(pieces[j], isVertical) < GetSizeAlong(pieces[i], isVertical);
            isRemoved[isSecondShorter ? j : i] = true;
        }
    }
    // Goes backwards so that the flags still match the pieces left to visit after a deletion.
    for (int i = pieces.Size() - 1; i >= 0; i--) {
        if (isRemoved[i])
            pieces.DeleteAt(i);
    }
}

void keepInsideFrame(const CSRect& frame, int playX, Kst::CArray<CSRect>& pieces) {
    Kst::Check(!frame.IsEmpty());
    // The play counts only to the left and right; at the top and bottom no pixel may stick out.
    RemoveIf(pieces, [&](const CSRect& piece) {
        return piece.Left < frame.Left - playX || piece.Right > frame.Right + playX || piece.Top < frame.Top ||
            piece.Bottom > frame.Bottom;
    });
}

}

CSolidBarsFinder::CSolidBarsFinder(const IExtractedObjects* objects, int textHeight, bool isDigitalPage)
    : objects(objects), textHeight(textHeight), isDigitalPage(isDigitalPage), resolution(objects->GetResolution()) {
    Kst::Check(textHeight >= 1);
}

bool CSolidBarsFinder::FindInArea(const CSRect& area, const CBarsBase& base, CBarsHypothesis& result) const {
    const bool isVertical = base.IsVertical;
    Kst::CArray<CSRect> pieces;
    collectPieces(IntersectRects(getBaseBand(area, base), area), isVertical, pieces);
    int thickness = 0;
    if (!findThickness(pieces, isVertical, thickness))
        return false;
    const int play = ConvertPointsToPixels(1, resolution);
    // The upper limit is exclusive: with a thickness of 30 and a play of 4, pieces from 26 to 33
    // pass.
    keepThickness(pieces, isVertical, thickness - play, thickness + play);
    return makeResult(pieces, base, thickness, result);
}

bool CSolidBarsFinder::FindAcrossRegion(
    const CSRect& area, const CSRect& region, const CBarsBase& base, CBarsHypothesis& result) const {
    const bool isVertical = base.IsVertical;
    const CShortInterval regionAcross = GetExtentAcross(region, isVertical);
    // The band keeps its place along the bars but spans the whole region across them.
    const CSRect band = ReplaceExtentAcross(getBaseBand(area, base), isVertical, regionAcross.Begin, regionAcross.End);
    Kst::CArray<CSRect> pieces;
    collectPiecesOnBaseLine(IntersectRects(band, region), base, pieces);
    const int thickness = GetSizeAcross(area, isVertical);
    const int play = ConvertPointsToPixels(1, resolution) + textHeight / 3;
    keepThickness(pieces, isVertical, thickness - play, thickness + play);
    return makeResult(pieces, base, thickness, result);
}

bool CSolidBarsFinder::FindMissingBars(const CBarChart& chart, Kst::CArray<CSRect>& bars) const {
    if (chart.IsBaseIrregular())
        return false;
    const CBarsBase& base = chart.GetBase();
    const bool isVertical = base.IsVertical;
    const int width = chart.GetBarWidth();
    const Kst::CArray<CSRect>& knownBars = chart.GetBars();
    Kst::Check(!knownBars.IsEmpty());
    Kst::CArray<CSRect> pieces;
    collectPieces(chart.GetRect(), isVertical, pieces);
    const int play = std::min(width / 3, ConvertPointsToPixels(3, resolution));
    keepThickness(pieces, isVertical, width - play, width + play);

    // The known bars may start from slightly different base edges. A piece has to match the
    // smallest or the largest of them; one in between that is more than two points from both is
    // dropped.
    const auto [first, last] = std::minmax_element(knownBars.begin(), knownBars.end(),
        [&base](const CSRect& a, const CSRect& b) { return base.GetBaseEdge(a) < base.GetBaseEdge(b); });
    const int edges[] = {base.GetBaseEdge(*first), base.GetBaseEdge(*last)};
    const int maxDistance = ConvertPointsToPixels(MaxBaseDistance, resolution);
    RemoveIf(pieces, [&](const CSRect& piece) {
        const int edge = base.GetBaseEdge(piece);
        return std::abs(edge - edges[0]) > maxDistance && std::abs(edge - edges[1]) > maxDistance;
    });
    if (chart.HasFrame())
        keepInsideFrame(chart.GetFrame().Box.Rect, ConvertPointsToPixels(Kst::rational(5, 2), resolution), pieces);
    // A piece may share a fifth of the width with a known bar: for a width of 30 an overlap of 6
    // pixels passes, one of 7 does not.
    RemoveIf(pieces, [&](const CSRect& piece) {
        return std::ranges::any_of(
            knownBars, [&](const CSRect& bar) { return 5 * GetCommonLengthAcross(piece, bar, isVertical) > width; });
    });
    if (pieces.IsEmpty())
        return false;

    removeOverlapping(pieces, isVertical, width);
    // Up to here `bars` is left as it was, so a search that returns false earlier does not clear
    // it.
    bars.DeleteAll();
    SelectNonOverlappingBars(isVertical, pieces, knownBars, bars);
    extendBars(base, bars);
    return !bars.IsEmpty();
}

// Answers the band at the base of the area, one text height deep.
CSRect CSolidBarsFinder::getBaseBand(const CSRect& area, const CBarsBase& base) const {
    const int edge = base.GetBaseEdge(area);
    // The band reaches from the base line towards the bars, so its direction depends on the end at
    // which the base lies.
    return base.IsBaseAtStart ? ReplaceExtentAlong(area, base.IsVertical, edge, edge + textHeight)
                              : ReplaceExtentAlong(area, base.IsVertical, edge - textHeight, edge);
}

void CSolidBarsFinder::collectPieces(const CSRect& rect, bool isVertical, Kst::CArray<CSRect>& pieces) const {
    addRects(objects->GetExtraRasterComponents(), rect, pieces);
    addSeparatorRects(*objects, rect, isVertical, pieces);
    Kst::CArray<CWordFragment*> words;
    CollectWords(*objects, rect, words);
    for (const CWordFragment* word : words) {
        // Words that were read better are taken for text and stay out, even if their thickness
        // would fit.
        if (word->GetQuality() <= MaxWordQuality)
            pieces.Add(word->GetRect());
    }
}

void CSolidBarsFinder::collectPiecesOnBaseLine(
    const CSRect& rect, const CBarsBase& base, Kst::CArray<CSRect>& pieces) const {
    addRects(objects->GetRasterComponents(), rect, pieces);
    addSeparatorRects(*objects, rect, base.IsVertical, pieces);
    // This is a coarse limit; makeResult later applies the two points alone.
    const int maxDistance = ConvertPointsToPixels(MaxBaseDistance, resolution) + textHeight / 2;
    RemoveIf(pieces, [&](const CSRect& piece) { return base.GetDistance(piece) > maxDistance; });
}

// Answers the largest thickness that several pieces have.
bool CSolidBarsFinder::findThickness(const Kst::CArray<CSRect>& pieces, bool isVertical, int& thickness) const {
    if (pieces.IsEmpty())
        return false;
    Kst::CArray<int> counts;
    for (const CSRect& piece : pieces) {
        const int size = GetSizeAcross(piece, isVertical);
        if (size >= counts.Size())
            counts.SetSize(size + 1);
        counts[size]++;
    }
    SmoothBySlidingSum(counts, ConvertPointsToPixels(1, resolution));
    // Takes the last thickness with enough pieces, not the most frequent one: four bars of 40 win
    // over a dozen strokes of 3. The smoothing lets pieces that differ by about a point count
    // together.
    thickness = FindLastLevelCrossing(counts, MinEqualPieces);
    return thickness != -1;
}

bool CSolidBarsFinder::makeResult(
    Kst::CArray<CSRect>& pieces, const CBarsBase& base, int thickness, CBarsHypothesis& result) const {
    const int maxDistance = ConvertPointsToPixels(MaxBaseDistance, resolution);
    RemoveIf(pieces, [&](const CSRect& piece) { return base.GetDistance(piece) > maxDistance; });
    removeOverlapping(pieces, base.IsVertical, thickness);
    // The pieces are tested as they were found, before extendBars may change their length. A set
    // that fails leaves `result` untouched.
    if (!AreBarsAlignedAndLong(pieces, base, maxDistance, 2 * textHeight))
        return false;
    extendBars(base, pieces);

    CSRect rect;
    int sum = 0;
    for (const CSRect& bar : pieces) {
        rect.UnionRect(bar);
        sum += GetSizeAcross(bar, base.IsVertical);
    }
    // The base edge of all bars together replaces the estimate that came with the call.
    result.Base = {base.IsVertical, base.IsBaseAtStart, base.GetBaseEdge(rect)};
    // The mean is rounded down to whole pixels: 29, 30 and 32 give 30.
    result.BarWidth = sum / pieces.Size();
    result.Bars = std::move(pieces);
    return true;
}

void CSolidBarsFinder::extendBars(const CBarsBase& base, Kst::CArray<CSRect>& bars) const {
    for (CSRect& bar : bars) {
        // On a page that is not digital, a piece with little ink keeps the length it was found
        // with.
        if (isDigitalPage || IsMoreThanQuarterBlack(*objects, bar))
            ExtendBarToSeparators(*objects, base, bar);
    }
}

}
