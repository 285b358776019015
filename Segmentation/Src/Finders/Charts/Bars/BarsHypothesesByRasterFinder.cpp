/*
 * Detects filled bars in the run-length image and turns them into hypotheses about where their
 * base lies. Solid rectangles come first: they settle the direction and the expected thickness,
 * and without at least two of them nothing is found. Components free of solid rectangles are then
 * cut at places that fit that thickness. Both kinds end up in one group, whose extreme starts,
 * ends and thicknesses decide which ends are in line. Hypotheses are appended, so earlier ones in
 * the array stay.
 */
#include "Finders/Charts/Bars/BarsHypothesesByRasterFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <ImageWrapper.h>
#include <RasterInfo.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <RleRows.h>

namespace Folian {

namespace {

bool areDisjointAcross(const Kst::CArray<CSRect>& rects, bool isVertical) {
    for (int i = 1; i < rects.Size(); i++) {
        for (int j = 0; j < i; j++) {
            if (GetCommonLengthAcross(rects[i], rects[j], isVertical) > 0)
                return false;
        }
    }
    return true;
}

// Answers the place of the largest value, the middle one of several.
int findMiddleMaxIndex(const Kst::CArray<int>& values, int from, int to) {
    const int max = values[FindMaxIndex(values.GetPtr(), from, to)];
    const int* const begin = values.begin();
    // For the values 1, 5, 5, 5, 2 the maximum occurs three times, so one occurrence is passed
    // over and index 2 is the answer. Of two equal maxima the second wins. The range must not be
    // empty; the loop stops because the maximum lies within it.
    int rest = static_cast<int>(std::count(begin + from, begin + to, max)) / 2;
    int index = from;
    while (values[index] != max || rest-- > 0)
        index++;
    return index;
}

}

// Gathers bars along with the extremes of their ends and thickness. The extremes can only widen,
// so a group that has become too uneven stays so.
struct CBarsHypothesesByRasterFinder::CBarsGroup {
    Kst::CArray<CSRect> Bars;
    // The limits start out reversed, so the first bar sets both of each pair.
    int MinStart = INT_MAX;
    int MaxStart = -1;
    int MinEnd = INT_MAX;
    int MaxEnd = -1;
    int MinThickness = INT_MAX;
    int MaxThickness = -1;

    void AddBars(const Kst::CArray<CSRect>& bars, bool isVertical) {
        for (const CSRect& bar : bars) {
            const CShortInterval length = GetExtentAlong(bar, isVertical);
            widen(MinStart, MaxStart, length.Begin);
            widen(MinEnd, MaxEnd, length.End);
            widen(MinThickness, MaxThickness, GetSizeAcross(bar, isVertical));
            Bars.Add(bar);
        }
    }
    // With a text height of 30 the thickest bar may exceed the thinnest by 10 pixels.
    bool IsEvenlyThick(int textHeight) const { return MaxThickness - MinThickness <= textHeight / 3; }

private:
    static void widen(int& min, int& max, int value) {
        min = std::min(min, value);
        max = std::max(max, value);
    }
};

CBarsHypothesesByRasterFinder::CBarsHypothesesByRasterFinder(
    const IExtractedObjects* objects, const CSRect& areaRect, int textHeight)
    : objects(objects), areaRect(areaRect), textHeight(textHeight), resolution(objects->GetResolution()) {
}

bool CBarsHypothesesByRasterFinder::Find(const CSRect& rect, Kst::CArray<CBarsHypothesis>& hypotheses) const {
    Kst::CArray<CSRect> solid;
    findSolidRects(rect, solid);
    // One rectangle alone shows neither a direction nor a common thickness.
    if (solid.Size() < 2)
        return false;
    const bool isVertical = areDisjointAcross(solid, true);
    // The rectangles must be side by side in exactly one direction. Two placed diagonally are
    // disjoint in both and a grid in neither, so the direction of such bars would be arbitrary.
    if (isVertical == areDisjointAcross(solid, false))
        return false;

    CBarsGroup group;
    group.AddBars(solid, isVertical);
    // Giving up here saves the work on components: adding bars cannot bring scattered ends or
    // thicknesses closer together.
    if (!group.IsEvenlyThick(textHeight) ||
        (group.MaxEnd - group.MinEnd > textHeight && group.MaxStart - group.MinStart > textHeight))
        return false;

    Kst::CArray<CSRect> others;
    collectOtherComponents(rect, solid, others);
    // Cut bars are kept apart until all components are done. Added at once, they would change the
    // thickness by which the next component is cut.
    Kst::CArray<CSRect> cutBars;
    for (const CSRect& other : others) {
        // With solid bars at least 40 thick and a text height of 20, components under 30 across
        // are too thin to hold a bar.
        if (GetSizeAcross(other, isVertical) >= group.MinThickness - textHeight / 2)
            split(other, group, isVertical, cutBars);
    }
    group.AddBars(cutBars, isVertical);
    return addHypotheses(group, isVertical, hypotheses);
}

bool CBarsHypothesesByRasterFinder::addHypotheses(
    const CBarsGroup& group, bool isVertical, Kst::CArray<CBarsHypothesis>& hypotheses) const {
    // Tested again because the cut bars may have widened the range. A single misfit then rejects
    // the whole group.
    if (!group.IsEvenlyThick(textHeight))
        return false;
    const bool areEndsAligned = group.MaxEnd - group.MinEnd < textHeight;
    const bool areStartsAligned = group.MaxStart - group.MinStart < textHeight;
    const int width = (group.MaxThickness + group.MinThickness) / 2;
    // Ends between 498 and 502 give a base line at 500. If both ends are in line, the same bars
    // yield two hypotheses, the one with the base at the end coming first.
    if (areEndsAligned)
        hypotheses.Add({{isVertical, false, (group.MaxEnd + group.MinEnd) / 2}, width, group.Bars});
    if (areStartsAligned)
        hypotheses.Add({{isVertical, true, (group.MaxStart + group.MinStart) / 2}, width, group.Bars});
    return areEndsAligned || areStartsAligned;
}

// Finds solid rectangles, which are rows whose runs begin and end at the same places. Unlike components they do not
// hang together with an axis. A line across them does not end them.
void CBarsHypothesesByRasterFinder::findSolidRects(const CSRect& rect, Kst::CArray<CSRect>& solid) const {
    constexpr int Play = 2; // pixels
    const int maxGap = ConvertPointsToPixels(2, resolution);
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*objects->GetRunLengthImage());
    Kst::CArray<CSRect> growing;
    for (int y = rect.Top; y < rect.Bottom; y++) {
        // The gap is the number of rows missed so far. With maxGap at 8, a part 9 rows high
        // survives 8 missed rows, which bridges a line across it, while a part of 8 rows ends at
        // the first miss. The predicate also hands finished parts to `solid`, so it must run once
        // for each part.
        RemoveIf(growing, [&](const CSRect& part) {
            const int gap = y - part.Bottom;
            if (gap <= (part.Height() > maxGap ? maxGap : 0))
                return false;
            if (part.Height() >= textHeight)
                solid.Add(part);
            return true;
        });
        for (const Image::CRleRun* run = SkipRunsBefore(reader->GetRow(y), rect.Left);
             !IsRleRowEnd(*run) && run->Start < rect.Right; run++) {
            if (run->End - run->Start < textHeight)
                continue;
            const int begin = std::max(run->Start, rect.Left);
            const int end = std::min(run->End, rect.Right);
            // Clipping can shorten a run, so the width is tested again. Runs narrower than the
            // text height start no part.
            if (end - begin < textHeight)
                continue;
            // Rows are compared with the edges of the first row, which are not updated later. A
            // slanted shape therefore drifts out of the tolerance instead of being followed.
            const auto part = std::ranges::find_if(growing, [=](const CSRect& other) {
                return std::abs(other.Left - begin) <= Play && std::abs(other.Right - end) <= Play;
            });
            if (part != growing.end())
                part->Bottom = static_cast<short>(y + 1);
            else
                growing.Add({begin, y, end, y + 1});
        }
        reader->ReleaseRow(y);
    }
    // Parts that reach the bottom of the rectangle are still growing when the rows run out and
    // would otherwise be lost.
    for (const CSRect& part : growing) {
        if (part.Height() >= textHeight)
            solid.Add(part);
    }
}

// Collects the components that hold no solid rectangle but are large enough to be cut into bars.
void CBarsHypothesesByRasterFinder::collectOtherComponents(
    const CSRect& rect, const Kst::CArray<CSRect>& solid, Kst::CArray<CSRect>& others) const {
    for (const CRasterComponents* components :
        {&objects->GetRasterComponents(), &objects->GetExtraRasterComponents()}) {
        auto found = components->FindInRect(rect);
        for (const CRasterComponent* component : found) {
            const CSRect& componentRect = component->GetRect();
            // A bounding box that merely overlaps a solid rectangle is enough to leave the
            // component out, so no bar is taken twice this way.
            if (std::min(componentRect.Width(), componentRect.Height()) >= textHeight &&
                rect.IncludesRect(componentRect) &&
                std::ranges::none_of(solid, [&](const CSRect& part) { return DoRectsOverlap(part, componentRect); }))
                others.Add(componentRect);
        }
    }
}

// Cuts a component into bars. The number of runs rises where a bar begins and falls where it ends; edges that fit the
// thickness make a bar.
void CBarsHypothesesByRasterFinder::split(
    const CSRect& component, const CBarsGroup& solidBars, bool isVertical, Kst::CArray<CSRect>& bars) const {
    // The margin takes in some space beside the component, so that the rise and fall at its outer
    // borders can show in the profile.
    const int margin = textHeight / 7;
    const CSRect strip =
        IntersectRects(InflatedRect(component, isVertical ? margin : 0, isVertical ? 0 : margin), areaRect);
    const int size = GetSizeAcross(strip, isVertical);
    if (size < 2)
        return;

    // The array first holds the run counts, which are smoothed and then replaced by their
    // differences. Separator edges are boosted last, since that step works on differences.
    Kst::CArray<int> slope;
    calculateRunsProfile(strip, isVertical, slope);
    const int radius =
        std::max(ConvertPointsToPixels(1, resolution) / 2, (solidBars.MaxThickness - solidBars.MinThickness) / 3);
    SmoothByMovingAverage(slope.GetPtr(), size - 1, radius);
    DifferenceInPlace(slope.GetPtr(), 0, size);
    boostSeparatorEdges(strip, isVertical, slope);

    Kst::CArray<CExtremum> edges;
    FindLocalExtremums(slope.GetPtr(), 0, size, true, false, edges);
    const int thickness = (solidBars.MaxThickness + solidBars.MinThickness) / 2;
    // With a text height of 20 the tolerance is 6, so for a thickness of 40 edges 35 to 45 apart
    // are accepted.
    const int tolerance = textHeight / 4 + 1;
    const int stripBegin = GetExtentAcross(strip, isVertical).Begin;
    int start = -1;
    for (const CExtremum& edge : edges) {
        if (edge.IsMaximum) {
            // A later rise takes over unless the held one is more than twice as steep: a held 10
            // yields to 5 but not to 4. A fall at the wrong distance leaves the start in place, so
            // a later one can still match.
            if (start == -1 || slope[start] <= 2 * slope[edge.Index])
                start = edge.Index;
        } else if (start != -1 && std::abs(thickness - (edge.Index - start)) < tolerance) {
            // The bar gets the full length of the component, so bars cut from one component share
            // both ends.
            bars.Add(ReplaceExtentAcross(strip, isVertical, stripBegin + start, stripBegin + edge.Index));
            start = -1;
        }
    }
}

// Counts the runs at each place across the strip. A run counts up to the pixel before its last one.
void CBarsHypothesesByRasterFinder::calculateRunsProfile(
    const CSRect& strip, bool isVertical, Kst::CArray<int>& profile) const {
    // The transposed image turns columns into rows, so horizontal bars are handled by the same
    // loop.
    const Image::IImage* const image = isVertical ? objects->GetRunLengthImage() : objects->GetTransposedImage();
    const Kst::CPtr<Image::IRLEImageReader> reader = GetRleImageReader(*image);
    const CShortInterval lines = GetExtentAlong(strip, isVertical);
    const CShortInterval across = GetExtentAcross(strip, isVertical);
    profile.SetSize(across.Length());
    for (int line = lines.Begin; line < lines.End; line++) {
        for (const Image::CRleRun* run = SkipRunsBefore(reader->GetRow(line), across.Begin);
             !IsRleRowEnd(*run) && run->Start < across.End; run++) {
            const int begin = std::max(run->Start, across.Begin);
            const int end = std::min(run->End, across.End);
            if (begin < end) {
                // Just the two changes of each run are noted, and the accumulation below turns
                // them into counts. A run from 3 to 7, end excluded, adds one at 3 and takes it
                // off at 6, so it counts at 3, 4 and 5. A run of one pixel cancels itself out.
                profile[begin - across.Begin]++;
                profile[end - 1 - across.Begin]--;
            }
        }
        reader->ReleaseRow(line);
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size() - 1);
}

// Strengthens the edges of separators in the slope: of the two edges the one that clearly dominates is that of a bar.
void CBarsHypothesesByRasterFinder::boostSeparatorEdges(
    const CSRect& strip, bool isVertical, Kst::CArray<int>& slope) const {
    constexpr int Factor = 3;
    Kst::CArray<CSeparatorVariant> separators;
    CollectBarSeparators(*objects, strip, isVertical, false, separators);
    const CShortInterval across = GetExtentAcross(strip, isVertical);
    for (const CSeparatorVariant& separator : separators) {
        const CShortInterval extent = GetExtentAcross(separator.GetRect(), isVertical);
        const int begin = std::max(across.Begin, extent.Begin) - across.Begin;
        const int end = std::min(across.End, extent.End) - across.Begin;
        // A separator outside the strip would give the searches below an empty range.
        if (begin >= end)
            continue;
        const int minIndex = FindLastMinIndex(slope.GetPtr(), begin, end);
        const int maxIndex = findMiddleMaxIndex(slope, begin, end);
        const int fall = -slope[minIndex];
        const int rise = slope[maxIndex];
        // A rise of 12 against a fall of 3 is tripled to 36, but 5 against 3 leaves both alone. A
        // free-standing line rises and falls about equally and so gains nothing.
        if (fall > 0 && (rise < 0 || fall > Factor * rise))
            slope[minIndex] *= Factor;
        else if (rise > 0 && (fall <= 0 || rise > Factor * fall))
            slope[maxIndex] *= Factor;
    }
}

}
