/*
 * Finds white gaps by adding up the height of text over each column of pixels and walking that
 * profile inwards from either end. Words of the analysed area become lines, and these with the
 * inverted zones make the profile. The first fitting gap on a side is rated at its middle by what
 * crosses it and, unless the source image is synthetic, by how white its surroundings are. A gap
 * with no quality left never reaches the evaluator, so its side keeps a null column. A profile
 * holds differences until `finishProfile` runs and must not be read before.
 */
#include "Models/Columns/MarginSidesFinder.h"

#include "Models/Columns/MarginLines.h"
#include "Models/Columns/MarginSideEvaluator.h"
#include "Models/Framework/DocumentModelContext.h"
#include <algorithm>
#include <ArrayTools.h>
#include <climits>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <LanguageKind.h>
#include <optional>
#include <PageAreas.h>
#include <PageObjectsSource.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectObjects.h>
#include <RectTools.h>
#include <RegionTools.h>
#include <Separators.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// This limit also turns away the height of -1 that stands for an area without text.
constexpr int MinTextHeight = 4; // pixels
constexpr int CorridorHalfWidth = 6; // points
constexpr int CorridorAllowance = 2; // points
constexpr int TooManySeparators = 4;
const CQuality CrossingSeparatorQuality = 960;

// What counts as white in a profile, and how wide a gap is.
struct CGapLimits {
    // The greatest summed height that a column may hold and still pass as white.
    int MaxWhite;
    int MinWidth;
    int MaxWidth;
    // A gap must begin before this column but may end behind it.
    int MaxStart;
};

// Finds the first gap behind the first text. It decides: a wider one has nothing to do with a margin.
std::optional<CShortInterval> findGap(const Kst::CArray<int>& profile, const CGapLimits& limits) {
    const int* const values = profile.GetPtr();
    const int maxStart = std::min(limits.MaxStart, profile.Size());
    // White before the first text is skipped, so a gap always has text on its outer side. Without
    // text before maxStart the loop is not entered and there is no gap.
    int begin = FindFirstNotLess(values, 0, maxStart, limits.MaxWhite + 1);
    while (begin < maxStart) {
        begin = FindFirstNotGreater(values, begin, maxStart, limits.MaxWhite);
        if (begin == maxStart)
            break;
        // The end is looked for in the whole profile and not just up to maxStart, or a gap that
        // begins near the limit would seem narrower than it is.
        const int end = FindFirstNotLess(values, begin, profile.Size(), limits.MaxWhite + 1);
        if (end - begin > limits.MaxWidth)
            break;
        if (end - begin >= limits.MinWidth)
            return CShortInterval(begin, end);
        // A gap below MinWidth is passed over and the search goes on behind it.
        begin = end;
    }
    return std::nullopt;
}

// Adds the height of a rectangle to all columns that it covers. The profile has one place more than columns.
void addToProfile(const CSRect& rect, int left, Kst::CArray<int>& profile) {
    // Only the ends are written. A rectangle 20 high over columns 3 to 7 gives +20 at 3 and -20 at
    // 8, which sum up to 20 in just these five. One that reaches the last column writes into the
    // extra place, and one that stuck out of the profile would write outside the array.
    profile[rect.Left - left] += rect.Height();
    profile[rect.Right - left] -= rect.Height();
}

// Turns the differences into heights by a running sum and drops the extra place. It must run once,
// after the last rectangle.
void finishProfile(Kst::CArray<int>& profile) {
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    profile.DeleteLast();
}

}

void CMarginSidesFinder::FindSides(CMarginSide& left, CMarginSide& right) const {
    left = right = CMarginSide();
    const Kst::CPtr<CLineFragments> lines = buildLines();
    const CSRect textRect = lines->GetMap().GetObjectsRect();
    const int width = textRect.Width();
    const int textHeight = textRect.IsEmpty() ? -1 : CalculateTypicalLineHeight(*lines, textRect);
    if (textHeight < MinTextHeight || width <= 3 * textHeight)
        return;

    const bool hasManyMarks = IsRichDiacriticsLanguageKind(context.GetPageObjects()->GetPageInfo()->GetLanguageKind());
    // With a text height of 20 and a width of 900, columns with up to 10 pixels of text are white,
    // or up to 8 with many marks. Gaps are 5 to 200 wide and begin in the first 300 columns.
    const CGapLimits limits = {
        hasManyMarks ? 2 * textHeight / 5 : textHeight / 2, textHeight / 4, 10 * textHeight, width / 3};
    const CMarginSideEvaluator evaluator(context, *lines);
    const auto evaluate = [&](CMarginSide& side, bool isLeft) {
        const CQuality gapQuality = calculateGapQuality(side.GetGapMiddle());
        if (gapQuality > CQuality::WorstQuality)
            evaluator.Evaluate(gapQuality, isLeft, side);
    };
    Kst::CArray<int> profile = buildColumnProfile(*lines, textRect);
    if (const std::optional<CShortInterval> gap = findGap(profile, limits)) {
        left.GapStart = textRect.Left + gap->Begin;
        left.GapEnd = textRect.Left + gap->End;
        evaluate(left, true);
    }
    // The same search then runs from the right edge inwards. The left side must be done by now, as
    // the profile is turned round in place.
    std::reverse(profile.begin(), profile.end());
    if (const std::optional<CShortInterval> gap = findGap(profile, limits)) {
        // Distances now count from the right edge: with that at 1000, a gap from 50 to 70 gives a
        // start of 950 and an end of 930. GapStart is thus the greater one on this side.
        right.GapStart = textRect.Right - gap->Begin;
        right.GapEnd = textRect.Right - gap->End;
        evaluate(right, false);
    }
}

Kst::CPtr<CLineFragments> CMarginSidesFinder::buildLines() const {
    CWords words;
    context.GetPageObjects()->GetExtractedObjects()->GetWordFragments().GetObjectsIntersectingRect(
        context.GetAnalysedAreaRect(), words);
    CWords innerWords;
    // The query goes by the bounding rectangle, so words that lie in it but not inside an area of
    // another shape are dropped here.
    for (CWordFragment* const word : words) {
        if (IsObjectInsideRegion(*word, *context.GetAnalysedArea()))
            innerWords.Add(word);
    }
    return BuildMarginLines(context, innerWords, context.GetAnalysedAreaRect(), true);
}

// How much height lines and inverted zones take in each column of pixels.
Kst::CArray<int> CMarginSidesFinder::buildColumnProfile(const CLineFragments& lines, const CSRect& textRect) const {
    Kst::CArray<int> profile;
    profile.SetSize(textRect.Width() + 1);
    for (const CLineFragment* const line : lines)
        addToProfile(line->GetRect(), textRect.Left, profile);
    Kst::CArray<const CInvertedZone*> zones;
    context.GetPageObjects()->GetExtractedObjects()->GetInvertedZones().GetObjectsIntersectingRect(
        context.GetAnalysedAreaRect(), zones);
    for (const CInvertedZone* const zone : zones) {
        // A zone may reach beyond the text, and without the cut it would write outside the
        // profile.
        const CSRect rect = IntersectRects(zone->GetRect(), textRect);
        if (!rect.IsEmpty() && DoesObjectIntersectRegion(*zone, *context.GetAnalysedArea()))
            addToProfile(rect, textRect.Left, profile);
    }
    finishProfile(profile);
    return profile;
}

// Rates a gap at x by what stands in the way from top to bottom.
CQuality CMarginSidesFinder::calculateGapQuality(int x) const {
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    const Kst::CPtr<Image::IRegion> strip = context.GetAnalysedArea()->Copy();
    // The strip is one pixel wide and follows the shape of the area, so things outside that shape
    // do not count as crossing.
    strip->IntersectRect({x, areaRect.Top, x + 1, areaRect.Bottom});
    CQuality quality = calculateCrossingWordsQuality(*strip);
    if (quality > CQuality::WorstQuality)
        quality = quality * calculateCrossingSeparatorsQuality(*strip);
    if (quality == CQuality::WorstQuality || context.GetPageObjects()->IsSourceImageSynthetic())
        return quality;
    const int resolution = context.GetPageObjects()->GetExtractedObjects()->GetResolution();
    // At 300 dots per inch this is 26 pixels, while the window is up to 53 wide. The ramp ends at
    // about half the window, so the white need not lie evenly on both sides of x.
    const int halfWidth = ConvertPointsToPixels(CorridorHalfWidth, resolution) + 1;
    return quality * RisingQuality(measureWhiteCorridor(x, halfWidth), {0, halfWidth});
}

CQuality CMarginSidesFinder::calculateCrossingWordsQuality(const Image::IRegion& strip) const {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const int resolution = objects.GetResolution();
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(CSRect(strip.GetBoundingRect()), words);
    CQuality quality = CQuality::BestQuality;
    for (const CWordFragment* const word : words) {
        // The longer side counts, so upright words are rated like level ones. At 300 dots per inch
        // the ramp runs from 150 to 451 pixels, and each further word lowers the product.
        if (DoesObjectIntersectRegion(*word, strip))
            quality = quality *
                FallingQuality(std::max(word->GetRect().Width(), word->GetRect().Height()),
                    {resolution / 2, 3 * resolution / 2 + 1});
    }
    return quality;
}

// Rates the rules that run over the gap. Two may frame something that reaches over it, if they are far apart or one
// thing.
CQuality CMarginSidesFinder::calculateCrossingSeparatorsQuality(const Image::IRegion& strip) const {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const int resolution = objects.GetResolution();
    const CSRect stripRect(strip.GetBoundingRect());
    Kst::CArray<const CPageSeparator*> found;
    objects.GetHorzBlackSeparators().GetObjectsIntersectingRect(stripRect, found);
    if (context.IsDigitalPage()) {
        // What is drawn along the edge of a shade is its border and no rule.
        RemoveIf(found, [&](const auto& rule) {
            return HasObjectIntersectingRect(objects.GetHorzGradientSeparators().GetMap(), rule->GetRect());
        });
    }
    // Dotted rules are fetched after the filter and so are not checked against shades.
    objects.GetHorzDottedSeparators().GetObjectsIntersectingRect(stripRect, found);
    Kst::CArray<CSRect> separators;
    for (const CPageSeparator* const separator : found) {
        if (DoesObjectIntersectRegion(*separator, strip))
            separators.Add(separator->GetRect());
    }
    if (separators.IsEmpty())
        return CQuality::BestQuality;
    if (separators.Size() >= TooManySeparators)
        return CQuality::WorstQuality;
    // Distances are taken between neighbours, which needs the order from top to bottom.
    separators.QuickSort([](const CSRect& a, const CSRect& b) { return a.Top < b.Top; });
    CQuality quality = CrossingSeparatorQuality;
    for (int i = 1; i < separators.Size(); i++) {
        const int gap = separators[i].Top - separators[i - 1].Bottom;
        // At 300 dots per inch the first ramp runs from 150 to 450 pixels and the second from 0 to
        // 40. A distance of 100 lies outside both, as the two rules are neither one thing nor far
        // apart.
        quality = quality *
            (RisingQuality(gap, {resolution / 2, 3 * resolution / 2}) |
                FallingQuality(gap, {0, 2 * (resolution / 15)}));
    }
    return quality;
}

// The width around x in which words take not much more height than at x.
int CMarginSidesFinder::measureWhiteCorridor(int x, int halfWidth) const {
    const IExtractedObjects& objects = *context.GetPageObjects()->GetExtractedObjects();
    const CSRect& areaRect = context.GetAnalysedAreaRect();
    const CSRect window(std::max<int>(areaRect.Left, x - halfWidth), areaRect.Top,
        std::min({areaRect.Right + 1, x + halfWidth + 1, SHRT_MAX}), areaRect.Bottom);
    const Kst::CPtr<Image::IRegion> windowRegion = CreateRegion(window);
    Kst::CArray<const CWordFragment*> words;
    objects.GetWordFragments().GetObjectsIntersectingRect(window, words);
    Kst::CArray<int> profile;
    profile.SetSize(window.Width() + 1);
    for (const CWordFragment* const word : words) {
        if (!DoesObjectIntersectRegion(*word, *windowRegion))
            continue;
        const CSRect& rect = word->GetRect();
        // Words are cut to the window, since the profile has places for its columns only.
        const int left = std::max(rect.Left, window.Left);
        const int right = std::min(rect.Right, window.Right);
        addToProfile(CSRect(left, rect.Top, right, rect.Bottom), window.Left, profile);
    }
    finishProfile(profile);

    const int place = x - window.Left;
    // Height at x itself is the base, because words that cross there are already rated by
    // `calculateCrossingWordsQuality`.
    const int minHeight = profile[place] + ConvertPointsToPixels(CorridorAllowance, objects.GetResolution()) + 1;
    const int left = place == 0 ? -1 : FindLastNotLess(profile.GetPtr(), 0, place, minHeight);
    // The result is the distance between the nearest columns on both sides that reach minHeight:
    // with these at 10 and 40 it is 30. Without one on the left, -1 takes its place.
    return FindFirstNotLess(profile.GetPtr(), place, profile.Size(), minHeight) - left;
}

}
