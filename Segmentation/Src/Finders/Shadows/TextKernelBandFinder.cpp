/*
 * Projects words onto one axis, cuts the profile into intervals and scores these as strips, first
 * along the lines and then across them. The band found along the lines limits the probe for the
 * second search, so findBand must come before findCrossBand. Dark and light text are scored apart
 * and weighed against each other when the cross band is chosen. Find does all this for horizontal
 * and for vertical lines and lets the weights decide whether one rectangle wins or both are
 * united.
 */
#include "Finders/Shadows/TextKernelBandFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <LanguageKind.h>
#include <LineFragment.h>
#include <QualityRamps.h>
#include <RecognizerTools.h>
#include <RectangularAreaIterators.h>
#include <RectTools.h>
#include <Rounding.h>
#include <WordFragment.h>

namespace Folian {

namespace {

constexpr int MinWordSize = 4; // points
constexpr int MaxWordWeight = 8; // of one word in the score of a strip
const CQuality MinSureWordQuality = 501;
const CQuality MinConfidentWordQuality = 922;
const CQuality MinStripQuality = 512;

int getLongerSide(const CRectangularArea& area) {
    return std::max(area.GetRect().Width(), area.GetRect().Height());
}

CSRect clipWord(const CWordFragment& word, const CSRect& rect) {
    if (!word.HasFreeShape())
        return IntersectRects(word.GetRect(), rect);
    // The region is copied because the cut changes it and the word must keep its shape. The result
    // can be empty although the bounding rectangles meet.
    const Kst::CPtr<Image::IRegion> region = word.GetOwnRegion()->Copy();
    region->IntersectRect(rect);
    return CSRect(region->GetBoundingRect());
}

CShortInterval getInterval(const CSRect& rect, bool isAlongX) {
    return isAlongX ? CShortInterval(rect.Left, rect.Right) : CShortInterval(rect.Top, rect.Bottom);
}

// Values over an interval of the page.
class CBandProfile {
public:
    // There is one value more than there are positions, so that an interval that ends with the
    // extent has a place for its closing entry.
    explicit CBandProfile(const CShortInterval& extent) : extent(extent) { values.SetSize(extent.Length() + 1); }

    // Notes only where the value starts and stops; Finish sums this up. With an extent from 10 to
    // 20, the value 3 over 12 to 15 is added at index 2 and taken off at index 5, which gives 3 at
    // the indexes 2 to 4. What lies outside the extent is cut off.
    void Add(const CShortInterval& interval, int value) {
        const int begin = std::max(interval.Begin, extent.Begin);
        const int end = std::min(interval.End, extent.End);
        if (begin >= end)
            return;
        values[begin - extent.Begin] += value;
        values[end - extent.Begin] -= value;
    }
    // Call it once, after the last Add: it sums in place and drops the extra value. The answer is
    // a member and lives only as long as the profile.
    Kst::CArray<int>& Finish() {
        AccumulateInPlace(values.GetPtr(), 0, values.Size());
        values.DeleteLast();
        return values;
    }

private:
    const CShortInterval extent;
    Kst::CArray<int> values;
};

// Joins neighbours when both are at least four times as long as the gap between them.
void joinNearIntervals(Kst::CArray<CShortInterval>& intervals) {
    int oldCount;
    // A joined interval is longer and may now reach a neighbour that it missed before, so the
    // passes go on until nothing changes. Of 0-20, 25-45 and 55-95, the first pass joins the first
    // two over a gap of 5. The gap of 10 needs lengths of 40, which only the joined 0-45 has, so
    // the second pass makes 0-95.
    do {
        oldCount = intervals.Size();
        // Going backwards keeps the indexes still to be visited valid after a deletion.
        for (int i = intervals.Size() - 1; i > 0; i--) {
            const int minLength = 4 * (intervals[i].Begin - intervals[i - 1].End);
            if (minLength > intervals[i].Length() || minLength > intervals[i - 1].Length())
                continue;
            intervals[i - 1].End = intervals[i].End;
            intervals.DeleteAt(i);
        }
    } while (intervals.Size() != oldCount);
}

void removeShortIntervals(int textHeight, Kst::CArray<CShortInterval>& intervals) {
    if (intervals.IsEmpty())
        return;
    // The mean is capped so that a few very long intervals do not drive out useful ones. Lengths
    // of 300, 200 and 40 have the mean 180; with a text height of 20 the cap is 100, and only what
    // is shorter than 50 goes. An unknown height of -1 makes the limit negative, so nothing is
    // removed.
    const int minLength = std::min(CalculateIntervalsLength(intervals) / intervals.Size(), 5 * textHeight);
    RemoveIf(intervals, [&](const auto& interval) { return 2 * interval.Length() < minLength; });
}

}

// Lines of one orientation.
struct CTextKernelBandFinder::CText {
    const CLineFragments& Lines;
    const bool IsVertical;
    const int TextHeight;

    int GetLength(const CSRect& rect) const { return IsVertical ? rect.Height() : rect.Width(); }
};

// Light text on dark ground is measured on its own.
struct CTextKernelBandFinder::CStrip {
    CShortInterval Interval;
    CQuality Quality;
    CQuality InvertedQuality;
    // Not scored yet. scoreStrip sets both weights, to 0 if it finds no text of that kind.
    long long Weight = -1;
    long long InvertedWeight = -1;

    CQuality GetQuality() const { return Quality | InvertedQuality; }
    long long GetWeight() const { return Weight + InvertedWeight; }

    // Leaves out strips that are much worse than the best one, and at the ends those that are also light.
    static void RemoveWeak(CStrips& strips);
    // Leaves out narrow strips in the margin, far from the others.
    static void RemoveMarginal(const CShortInterval& range, CStrips& strips);
    static bool IsMarginal(const CShortInterval& range, const CStrip& strip, const CStrip& neighbour, int maxLength);

    // The good strips, and on both sides those that follow and are nearly as good.
    static bool FindGoodRange(const CStrips& strips, CQuality CStrip::*quality, CShortInterval& range);
    static long long SumWeights(const CStrips& strips, long long CStrip::*weight, const CShortInterval& range);
};

void CTextKernelBandFinder::CStrip::RemoveWeak(CStrips& strips) {
    CQuality maxQuality = CQuality::WorstQuality;
    // Starts below 0 so that even a scored strip without weight sets the heaviest quality.
    long long maxWeight = -1;
    CQuality heaviestQuality;
    for (const CStrip& strip : strips) {
        maxQuality = std::max(maxQuality, strip.GetQuality());
        if (strip.GetWeight() > maxWeight) {
            maxWeight = strip.GetWeight();
            heaviestQuality = strip.GetQuality();
        }
    }
    RemoveIf(strips, [&](const auto& strip) { return strip.GetQuality() < maxQuality * 512; });
    if (strips.Size() < 2)
        return;
    const auto isWeak = [&](const CStrip& strip) {
        // A strip must fail both tests to go. If the heaviest weighs 8000, a strip of 1200 stays
        // whatever its quality. The heaviest strip itself can never be weak.
        return strip.GetQuality() < heaviestQuality * 768 && strip.GetWeight() < maxWeight / 8;
    };
    const bool isFirstWeak = isWeak(strips.First());
    if (isWeak(strips.Last()))
        strips.DeleteLast();
    if (isFirstWeak)
        strips.DeleteAt(0);
}

void CTextKernelBandFinder::CStrip::RemoveMarginal(const CShortInterval& range, CStrips& strips) {
    if (range.IsEmpty())
        return;
    int maxLength = 0;
    for (const CStrip& strip : strips)
        maxLength = std::max(maxLength, strip.Interval.Length());
    // At most one strip goes at each end. The size is checked again for the second end, so one
    // strip is always left if there was one.
    if (strips.Size() >= 2 && IsMarginal(range, strips[0], strips[1], maxLength))
        strips.DeleteAt(0);
    if (strips.Size() >= 2 && IsMarginal(range, strips.Last(), strips[strips.Size() - 2], maxLength))
        strips.DeleteLast();
}

bool CTextKernelBandFinder::CStrip::IsMarginal(
    const CShortInterval& range, const CStrip& strip, const CStrip& neighbour, int maxLength) {
    const CShortInterval& a = strip.Interval;
    const CShortInterval& b = neighbour.Interval;
    const int length = a.Length();
    // With a range from 100 to 1100 and a longest strip of 600, a strip from 40 to 140 sticks out,
    // is short enough on both counts and needs a gap of more than 50. A neighbour that begins at
    // 200 leaves 60, so the strip goes.
    return (a.Begin < range.Begin || a.End > range.End) && 3 * length < range.Length() && length < maxLength / 2 &&
        length / 2 < CalculateGap(a.Begin, a.End, b.Begin, b.End);
}

bool CTextKernelBandFinder::CStrip::FindGoodRange(
    const CStrips& strips, CQuality CStrip::*quality, CShortInterval& range) {
    int first = -1;
    int last = -1;
    for (int i = 0; i < strips.Size(); i++) {
        if (strips[i].*quality < MinStripQuality)
            continue;
        first = first == -1 ? i : first;
        last = i;
    }
    if (first == -1)
        return false;
    Kst::CArray<CQualityPerPiece> pieces;
    for (int i = first; i <= last; i++) {
        // Weak strips between good ones stay in the range, but count with twice their length: one
        // of 30 enters as 60.
        const int factor = strips[i].*quality < MinStripQuality ? 2 : 1;
        pieces.Add({strips[i].*quality, factor * strips[i].Interval.Length()});
    }
    const CQuality minQuality = CQuality::CombineQualities(pieces) * 716;
    // The bar is fixed before the range grows, so added strips do not lower it. Each side stops at
    // the first strip that misses it; better ones beyond are not reached.
    while (last + 1 < strips.Size() && strips[last + 1].*quality >= minQuality)
        last++;
    while (first > 0 && strips[first - 1].*quality >= minQuality)
        first--;
    range = CShortInterval(strips[first].Interval.Begin, strips[last].Interval.End);
    return true;
}

long long CTextKernelBandFinder::CStrip::SumWeights(
    const CStrips& strips, long long CStrip::*weight, const CShortInterval& range) {
    long long sum = 0;
    for (const CStrip& strip : strips) {
        // A strip counts with its whole weight, not with the share that lies in the range.
        if (strip.Interval.End >= range.Begin && strip.Interval.Begin < range.End)
            sum += strip.*weight;
    }
    return sum;
}

// The area and the words are held by reference, so they must outlive the finder.
CTextKernelBandFinder::CTextKernelBandFinder(const CParams& params)
    : params(params), areaRect(params.Area.GetBoundingRect()) {
}

CSRect CTextKernelBandFinder::Find(
    const CLineFragments& horizontalLines, const CLineFragments& verticalLines, int textHeight) const {
    // The weight stays 0 for an orientation without a result, so the comparisons below then choose
    // the other one.
    long long horizontalWeight = 0;
    long long verticalWeight = 0;
    const CSRect horizontalRect = findOfOrientation({horizontalLines, false, textHeight}, horizontalWeight);
    const CSRect verticalRect = findOfOrientation({verticalLines, true, textHeight}, verticalWeight);
    // With weights of 900 and 100 the heavier orientation stands alone, as 800 is less than 900.
    // With 900 and 200 both rectangles are united.
    if (8 * verticalWeight < horizontalWeight)
        return horizontalRect;
    if (8 * horizontalWeight < verticalWeight)
        return verticalRect;
    return UniteRects(horizontalRect, verticalRect);
}

CSRect CTextKernelBandFinder::findOfOrientation(const CText& text, long long& weight) const {
    CShortInterval along;
    if (!findBand(text, along))
        return {};
    // The probe is as long as the band and covers the whole area across the lines, so words beside
    // the band have no say in the second search.
    const CSRect probe = text.IsVertical ? CSRect(areaRect.Left, along.Begin, areaRect.Right, along.End)
                                         : CSRect(along.Begin, areaRect.Top, along.End, areaRect.Bottom);
    CShortInterval across;
    if (!findCrossBand(text, probe, across, weight))
        return {};
    return text.IsVertical ? CSRect(across.Begin, along.Begin, across.End, along.End)
                           : CSRect(along.Begin, across.Begin, along.End, across.End);
}

bool CTextKernelBandFinder::findBand(const CText& text, CShortInterval& band) const {
    // An empty area would give a profile without values, and findTextIntervals divides by their
    // number.
    if (text.Lines.IsEmpty() || areaRect.IsEmpty())
        return false;
    Kst::CArray<CShortInterval> intervals;
    findTextIntervals(text, intervals);
    // Joining comes first, so that short pieces close together survive as one interval instead of
    // being dropped one by one.
    joinNearIntervals(intervals);
    removeShortIntervals(text.TextHeight, intervals);

    CStrips strips;
    for (const CShortInterval& interval : intervals)
        strips.Add({interval, {}, {}});
    const int minWordSize = ConvertPointsToPixels(MinWordSize, params.Resolution) + 1;
    scoreStrips(text, areaRect, !text.IsVertical, minWordSize, strips);
    CStrip::RemoveWeak(strips);
    const CShortInterval pageInterval = getInterval(params.InnerPageRect, !text.IsVertical);
    const int margin = ConvertPointsToPixels(1, params.Resolution);
    // The range is a point narrower on both sides, so a strip that begins right at the edge of the
    // inner page already counts as sticking out.
    CStrip::RemoveMarginal(CShortInterval(pageInterval.Begin + margin, pageInterval.End - margin), strips);
    if (strips.IsEmpty())
        return false;
    // Gaps between the strips that are left belong to the band.
    band = CShortInterval(strips.First().Interval.Begin, strips.Last().Interval.End);
    return true;
}

bool CTextKernelBandFinder::findCrossBand(
    const CText& text, const CSRect& probe, CShortInterval& band, long long& weight) const {
    Kst::CArray<CShortInterval> intervals;
    findCrossIntervals(text, probe, intervals);
    CStrips strips;
    for (const CShortInterval& interval : intervals)
        strips.Add({interval, {}, {}});
    // The axis is the other one than in findBand: strips of horizontal text are now rows.
    scoreStrips(text, probe, text.IsVertical, ConvertPointsToPixels(MinWordSize, params.Resolution), strips);

    CShortInterval range, invertedRange;
    const bool isFound = CStrip::FindGoodRange(strips, &CStrip::Quality, range);
    const bool isInvertedFound = CStrip::FindGoodRange(strips, &CStrip::InvertedQuality, invertedRange);
    if (!isFound && !isInvertedFound)
        return false;
    const long long normalWeight = isFound ? CStrip::SumWeights(strips, &CStrip::Weight, range) : 0;
    const long long invertedWeight =
        isInvertedFound ? CStrip::SumWeights(strips, &CStrip::InvertedWeight, invertedRange) : 0;
    // Dark text must outweigh light text more than eight times to stand alone, light text only
    // more than four times. Weights of 900 and 100 give the dark range, 100 and 500 the light one,
    // 300 and 200 both ranges with the weight 500.
    if (!isInvertedFound || (isFound && 8 * invertedWeight < normalWeight)) {
        band = range;
        weight = normalWeight;
    } else if (!isFound || 4 * normalWeight < invertedWeight) {
        band = invertedRange;
        weight = invertedWeight;
    } else {
        band = UniteIntervals(range, invertedRange);
        weight = normalWeight + invertedWeight;
    }
    return true;
}

bool CTextKernelBandFinder::isInRect(const CWordFragment& word, const CSRect& rect) const {
    return word.GetRect().Intersects(rect) && (!word.HasFreeShape() || word.GetOwnRegion()->IntersectsRect(rect));
}

bool CTextKernelBandFinder::hasSureWord(const CLineFragment& line) const {
    // One such word vouches for its line: findTextIntervals then counts the weaker words of the
    // line as well.
    const CQuality minQuality = HasIntricateLetters(params.LanguageKind) ? MinSureWordQuality : 272;
    const int minSize = ConvertPointsToPixels(MinWordSize, params.Resolution) + 1;
    const auto& words = line.GetWordFragments();
    return std::ranges::any_of(words, [&](const Kst::CPtr<CWordFragment>& word) {
        return word->GetQuality() >= minQuality && getLongerSide(*word) >= minSize;
    });
}

// Finds the intervals where more words than usual stand one above the other.
void CTextKernelBandFinder::findTextIntervals(const CText& text, Kst::CArray<CShortInterval>& intervals) const {
    const bool isAlongX = !text.IsVertical;
    const CShortInterval extent = getInterval(areaRect, isAlongX);
    CBandProfile profile(extent);
    for (const CLineFragment* const line : text.Lines) {
        const CSRect& rect = line->GetRect();
        // Skips lines with less than four fifths of their area inside: of 1000 pixels, 800 must be
        // there.
        if (rect.Area() * 8 > IntersectRects(rect, areaRect).Area() * 10 || !hasSureWord(*line))
            continue;
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            // Each word counts 1 whatever its quality, so the profile tells about how many lines
            // have text at a place.
            if (isInRect(*word, areaRect))
                profile.Add(getInterval(word->GetRect(), isAlongX), 1);
        }
    }
    Kst::CArray<int>& values = profile.Finish();
    // Smoothing closes the small gaps between words. It has to come before the threshold, which
    // would otherwise cut there.
    if (text.TextHeight != -1)
        SmoothByMovingAverage(values.GetPtr(), values.Size(), text.TextHeight / 2);
    const long long mean = CalculateSum(values.GetPtr(), 0, values.Size()) / values.Size();
    // With a mean of 10, values below 2 become 0 and no longer pull down the median in
    // findProfileRuns. On a facing page horizontal text needs a value of at least 5 in any case.
    const long long minValue = std::max(mean / 5, params.IsFacingPage && isAlongX ? 5LL : 0LL);
    for (int& value : values)
        value = value < minValue ? 0 : value;
    findProfileRuns(values, extent.Begin, intervals);
}

void CTextKernelBandFinder::findCrossIntervals(
    const CText& text, const CSRect& probe, Kst::CArray<CShortInterval>& intervals) const {
    const bool isAlongX = text.IsVertical;
    const int minSize = ConvertPointsToPixels(MinWordSize, params.Resolution);
    const auto isSure = [&](const CWordFragment& word) {
        return word.GetQuality() >= MinSureWordQuality && getLongerSide(word) >= minSize;
    };
    const auto getWeight = [&](const CWordFragment& word) {
        // Both divisions round down. With a minimal size of 20, a word 170 long gives 8 at full
        // quality and then 2; one shorter than 80 adds nothing.
        return static_cast<int>(word.GetQuality().Scale(text.GetLength(word.GetRect()) / minSize)) / 4;
    };
    const CShortInterval extent = getInterval(probe, isAlongX);
    CBandProfile profile(extent);
    // The short pieces of cut lines would often round to 0 in getWeight, so here the length in
    // pixels counts.
    const bool isByLength = params.IsFacingPage || params.LanguageKind == LGK_StackedLetters;
    for (const CLineFragment* const line : text.Lines) {
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            if (!isSure(*word) || !isInRect(*word, probe))
                continue;
            const int weight = isByLength ? static_cast<int>(word->GetQuality().Scale(text.GetLength(word->GetRect())))
                                          : getWeight(*word);
            profile.Add(getInterval(word->GetRect(), isAlongX), weight);
        }
    }
    for (const CWordFragment* const word : params.Words) {
        const CSRect& rect = word->GetRect();
        // These words must lie in the probe with nine tenths of their area, while words of lines
        // need only reach into it.
        if (word->IsVertical() == text.IsVertical && isSure(*word) &&
            IntersectRects(rect, probe).Area() * 10 >= rect.Area() * 9)
            profile.Add(getInterval(rect, isAlongX), getWeight(*word));
    }
    findProfileRuns(profile.Finish(), extent.Begin, intervals);
}

// Finds the runs of the profile above a small part of the usual height.
void CTextKernelBandFinder::findProfileRuns(
    const Kst::CArray<int>& profile, int shift, Kst::CArray<CShortInterval>& runs) const {
    // Blank places are left out, or a mostly empty page would have a median of 0. For 0, 0, 0, 0,
    // 20, 30, 40 the median is 30 and the level 3, or 1 for stacked letters.
    Kst::CArray<int> positiveValues;
    for (const int value : profile) {
        if (value > 0)
            positiveValues.Add(value);
    }
    if (positiveValues.IsEmpty())
        return;
    const int level = CalculateMedian(positiveValues) / (params.LanguageKind == LGK_StackedLetters ? 21 : 10);
    FindRunsAbove(profile.GetPtr(), 0, profile.Size(), level, runs);
    // The profile counts from 0, the strips are in page coordinates.
    for (CShortInterval& run : runs)
        run = CShortInterval(run.Begin + shift, run.End + shift);
}

void CTextKernelBandFinder::scoreStrips(
    const CText& text, const CSRect& place, bool isAlongX, int minWordSize, CStrips& strips) const {
    double squares = 0;
    for (const CLineFragment* const line : text.Lines) {
        const CSRect& rect = line->GetRect();
        const double ratio = static_cast<double>(rect.Width()) / rect.Height();
        // Counts how many squares of the line height fit into the lines: one 300 by 30 adds 10.
        // All lines count, not just those in a strip, so the base quality is the same for every
        // strip and helps where there is little text.
        squares += text.IsVertical ? 1 / ratio : ratio;
    }
    const CQuality baseQuality = FallingQuality(Round(squares), {25, 50}) * MinStripQuality;

    Kst::CArray<const CRectangularArea*> wordAreas;
    for (const CWordFragment* const word : params.Words)
        wordAreas.Add(word);
    CRectangularAreaHorzIterator columns(wordAreas);
    CRectangularAreaVertIterator rows(wordAreas);
    CRectangularAreaIterator& iterator =
        isAlongX ? static_cast<CRectangularAreaIterator&>(columns) : static_cast<CRectangularAreaIterator&>(rows);
    Kst::CArray<const CRectangularArea*> foundAreas;
    Kst::CArray<const CWordFragment*> words;
    for (CStrip& strip : strips) {
        const CShortInterval& interval = strip.Interval;
        const CSRect rect = isAlongX ? CSRect(interval.Begin, place.Top, interval.End, place.Bottom)
                                     : CSRect(place.Left, interval.Begin, place.Right, interval.End);
        // This looks at one axis only. Words outside the place on the other axis come along, and
        // clipWord sorts them out in scoreStrip.
        iterator.GetAreas(interval.Begin, interval.End, foundAreas);
        words.DeleteAll();
        for (const CRectangularArea* const area : foundAreas)
            words.Add(static_cast<const CWordFragment*>(static_cast<const CRectangularObject*>(area)));
        strip.Quality = scoreStrip(text, rect, words, minWordSize, false, baseQuality, strip.Weight);
        // Both calls get the same loose words, so noise counts against dark and light text alike.
        strip.InvertedQuality = scoreStrip(text, rect, words, minWordSize, true, baseQuality, strip.InvertedWeight);
    }
}

// Rates a strip: good text in lines against weak and loose words.
CQuality CTextKernelBandFinder::scoreStrip(const CText& text, const CSRect& rect,
    const Kst::CArray<const CWordFragment*>& words, int minWordSize, bool isInverted, CQuality baseQuality,
    long long& weight) const {
    long long textSum = 0;
    bool hasConfidentWord = false;
    for (const CLineFragment* const line : text.Lines) {
        if (line->IsInverted() != isInverted || !line->GetRect().Intersects(rect))
            continue;
        for (const Kst::CPtr<CWordFragment>& word : line->GetWordFragments()) {
            const CSRect clipped = clipWord(*word, rect);
            if (clipped.IsEmpty())
                continue;
            // The whole word gives the size, but only the part in the strip gives the width. At
            // full quality and a minimal size of 20, a word 100 long with 60 in the strip adds 5 *
            // 60 = 300. From 160 on the factor stays at 8, so one long word cannot decide alone.
            const long long size = word->GetQuality().Scale(text.GetLength(word->GetRect()) / minWordSize);
            textSum += std::min<long long>(MaxWordWeight, size) * clipped.Width();
            hasConfidentWord = hasConfidentWord || word->GetQuality() >= MinConfidentWordQuality;
        }
    }
    // Set before the early return, so that a strip without text weighs 0.
    weight = textSum;
    if (textSum == 0)
        return CQuality::WorstQuality;

    const CQuality minGoodQuality = IsCjkLanguageKind(params.LanguageKind) ? 460 : 307;
    long long noiseSum = 0;
    for (const CWordFragment* const word : words) {
        const bool isGood = word->GetQuality() >= minGoodQuality && getLongerSide(*word) >= minWordSize;
        // Good words are no noise even if they stand in no line. Words of the other orientation
        // and pictures are not held against the strip either.
        if (isGood || word->IsVertical() != text.IsVertical || word->IsXPicture())
            continue;
        const CSRect clipped = clipWord(*word, rect);
        if (clipped.IsEmpty())
            continue;
        const int size = (clipped.Width() + clipped.Height()) / (2 * minWordSize) + 1;
        // Squaring makes middling words count nearly as bad ones: half the quality leaves a
        // quarter, so the badness is three quarters.
        const CQuality badness = GetOppositeQuality(word->GetQuality() * word->GetQuality());
        noiseSum += std::min<long long>(MaxWordWeight, badness.Scale(size)) * clipped.Width();
    }

    // For a text sum of 1000, noise up to 500 costs nothing and noise of 4000 leaves no quality.
    CQuality quality = FallingQuality(noiseSum, {textSum / 2, 4 * textSum});
    if (textSum <= noiseSum) {
        const int fullSum = rect.Width() / 4;
        // Where noise at least equals the text, the text must also fill the strip somewhat. A
        // width of 400 asks for a sum of 100, so 50 halves the quality. Strips narrower than 4 ask
        // for 0 and never reach the division.
        quality = quality * (textSum >= fullSum ? CQuality::BestQuality : CQuality(textSum, fullSum));
    }
    // The base quality helps only strips with a word that was read very well, so a few doubtful
    // marks on an empty page gain nothing.
    return hasConfidentWord ? baseQuality | quality : quality;
}

}
