/*
 * Finds places where a page can be cut and rates each one. Word rectangles are projected onto one
 * axis, runs without words become white gaps, and for vertical cuts black rules are gathered first
 * and then block the gaps they stand in. Both public methods append to the caller's array and
 * afterwards rate just what they appended. The rating multiplies the quality a split already has
 * by factors for its size and, for vertical cuts, for the rules that cross it.
 */
#include "Models/BusinessDocuments/LegalPreprinted/SplitsFinder.h"

#include <algorithm>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RectTools.h>
#include <Region.h>
#include <SeparatorVariant.h>
#include <WordFragment.h>

namespace Folian::LegalPreprintedDocumentModelGenerator {

namespace {

// Horizontal rules across a vertical cut: so many do no harm, so many forbid it.
constexpr CQualityRange<long long> CrossingsRange{2, 10};

}

void CSplitsFinder::FindHorizontalSplits(const CSRect& rect, CSplitPoints& splits) const {
    // The array may already hold splits of the caller. Rating multiplies into the stored quality,
    // so rating those again would lower them twice.
    const int first = splits.Size();
    findWhiteSplits(rect, collectWordRects(rect), false, splits);
    for (int i = first; i < splits.Size(); i++)
        rateSplit(*splits[i]);
}

void CSplitsFinder::FindVerticalSplits(const CSRect& band, CSplitPoints& splits) const {
    const int first = splits.Size();
    Kst::CArray<CSRect> rects = collectWordRects(band);
    if (UseSeparators) {
        for (const Kst::CPtr<CSplitPoint>& split : findSeparatorSplits(band)) {
            rects.Add(split->GetRect()); // a rule is no white gap
            splits.Add(split);
        }
    }
    // With a rule at 100 to 104 in a gap from 80 to 130, the rule counts as covered, which leaves
    // two white gaps, 80 to 100 and 104 to 130, beside the split of the rule itself.
    findWhiteSplits(band, rects, true, splits);
    for (int i = first; i < splits.Size(); i++)
        rateSplit(*splits[i]);
}

Kst::CArray<CSRect> CSplitsFinder::collectWordRects(const CSRect& rect) const {
    auto words = context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().FindInRect(rect);
    Kst::CArray<CSRect> rects;
    for (const CWordFragment* const word : words)
        rects.Add(word->GetRect());
    return rects;
}

CSplitPoints CSplitsFinder::findSeparatorSplits(const CSRect& band) const {
    Kst::CArray<CSeparatorVariant> separators;
    CollectSeparatorVariantsOfSecondSet(*context.GetPageObjects()->GetExtractedObjects(), band, {SK_Black}, separators);
    CSplitPoints splits;
    for (const CSeparatorVariant& separator : separators) {
        // Rules that stick out of the band to the left or right are dropped; touching its edge is
        // allowed.
        if (band.Left <= separator.GetLeft() && separator.GetRight() <= band.Right)
            splits.Add(new CSplitPoint(true, separator.GetRect(), SPK_BlackSeparator));
    }
    mergeCloseSplits(splits);
    return splits;
}

// Joins rules that stand closer than one number height, such as the two strokes of a double rule.
// With a number height of 20, rules at 100 to 103, 110 to 113 and 150 to 153 give two splits: the
// gap of 37 parts the last one, the gap of 7 joins the first two.
void CSplitsFinder::mergeCloseSplits(CSplitPoints& splits) const {
    SortSplitPointsByPosition(splits);
    CSplitPoints merged; // from right to left
    // Each round takes one run of neighbours and moves end to its first member, which lies at
    // least one lower, so the loop comes to an end.
    for (int end = splits.Size(); end > 0;) {
        int first = end - 1;
        CSRect rect = splits[first]->GetRect();
        for (; first > 0 && CalculateHorzGap(splits[first - 1]->GetRect(), rect) < context.GetNumberHeight(); first--)
            rect.UnionRect(splits[first - 1]->GetRect());
        Kst::CArray<CSplitPointPart> parts;
        for (int i = first; i < end; i++)
            parts.Append(Kst::CArray<CSplitPointPart>(splits[i]->GetParts()));
        // The union rectangle above serves only to measure gaps; the new split is made from the
        // parts of the old ones.
        merged.Add(new CSplitPoint(true, parts));
        end = first;
    }
    std::ranges::reverse(merged);
    splits = merged;
}

// Counts the rectangles that stand in each column or row of the band.
Kst::CArray<int> CSplitsFinder::buildCoverageProfile(
    const CSRect& band, const Kst::CArray<CSRect>& rects, bool isVertical) const {
    Kst::CArray<int> profile;
    // One slot more than there are columns or rows, since a rectangle that ends at the band's far
    // edge writes its -1 there.
    profile.SetSize((isVertical ? band.Width() : band.Height()) + 1);
    const int start = isVertical ? band.Left : band.Top;
    for (const CSRect& rect : rects) {
        // Skipping rectangles that leave the band also keeps the indexes below within the profile.
        if (!band.IncludesRect(rect) || !context.GetAnalysedAreaRect().IncludesRect(rect) ||
            !context.GetAnalysedArea()->IntersectsRect(rect))
            continue;
        // Marks only where a rectangle begins and ends; the running sum then gives the counts. A
        // rectangle from 2 to 5 writes +1 at 2 and -1 at 5, which sums to 1 in columns 2, 3 and 4.
        profile[(isVertical ? rect.Left : rect.Top) - start]++;
        profile[(isVertical ? rect.Right : rect.Bottom) - start]--;
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    profile.DeleteLast();
    return profile;
}

// Finds the white gaps that part the band; those at its edges part nothing.
void CSplitsFinder::findWhiteSplits(
    const CSRect& band, const Kst::CArray<CSRect>& rects, bool isVertical, CSplitPoints& splits) const {
    if (band.IsEmpty())
        return;
    const Kst::CArray<int> profile = buildCoverageProfile(band, rects, isVertical);
    Kst::CArray<CShortInterval> gaps;
    FindZeroRuns(profile.GetPtr(), 0, profile.Size(), gaps);
    for (const CShortInterval& gap : gaps) {
        // A band without words is a single run from 0 to the end and so yields no split.
        if (gap.Begin == 0 || gap.End == profile.Size())
            continue;
        const CSRect rect = isVertical ? CSRect(band.Left + gap.Begin, band.Top, band.Left + gap.End, band.Bottom)
                                       : CSRect(band.Left, band.Top + gap.Begin, band.Right, band.Top + gap.End);
        splits.Add(new CSplitPoint(isVertical, rect, SPK_WhiteGap));
    }
}

void CSplitsFinder::rateSplit(CSplitPoint& split) const {
    const bool isVertical = split.IsVertical();
    const CSRect& rect = split.GetRect();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    CQuality quality = split.GetQuality();
    // Splits are rated by kind: a gap by how thick it is, a rule by how long it is.
    if (split.GetPartKinds() == SPK_WhiteGap) {
        const int thickness = isVertical ? rect.Width() : rect.Height();
        // With a number height of 20, a gap reaches full quality at 10 pixels.
        quality = quality * RisingQuality(thickness, {0, context.GetNumberHeight() / 2});
    } else if (split.GetPartKinds() == SPK_BlackSeparator) {
        const int length = isVertical ? rect.Height() : rect.Width();
        const int areaLength = isVertical ? areaRect.Height() : areaRect.Width();
        // In an area 2000 pixels high, a vertical rule of 1000 pixels or less is worth nothing,
        // and only one over the full height keeps its whole quality.
        quality = quality * RisingQuality(length, {areaLength / 2, areaLength});
    }
    if (isVertical) {
        // Crossings are looked for in a strip one pixel wide down the middle of the cut.
        const int middle = (rect.Left + rect.Right) / 2;
        Kst::CArray<CSeparatorVariant> crossings;
        CollectSeparatorVariantsOfFirstSet(*context.GetPageObjects()->GetExtractedObjects(),
            {middle, rect.Top, middle + 1, rect.Bottom}, {SK_Black, SK_Dotted, SK_Gradient}, crossings);
        quality = quality * FallingQuality(crossings.Size(), CrossingsRange);
    }
    split.SetQuality(quality);
}

}
