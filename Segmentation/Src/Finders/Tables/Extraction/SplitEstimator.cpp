/*
 * Scores how well the text in a band beside a table fits the cuts of that table, if they ran on
 * into the band. EstimateBand lists the cuts from one border to the other and passes them in that
 * order, with their neighbours, to a CSplitEstimator. The constructor of the estimator adds up the
 * words of the band once into a profile across the cuts, and the later calls just read it. For a
 * cut, the estimator looks for a wide and empty window of the profile, weighs its quality by
 * whether text lies beside the cut, and makes a score of it. EstimateBand sums these scores.
 */
#include "Finders/Tables/Extraction/SplitEstimator.h"

#include <algorithm>
#include <Histogram.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Rounding.h>
#include <Separators.h>
#include <TextExtents.h>

namespace Folian::TablesExtractor {

namespace {

const CQuality MinRoomQuality = 128;
const CQuality SureGapQuality = 960;
constexpr int UsualGap = 4; // in points

// `along` runs with the line and `across` is its thickness: for a vertical line, `along` holds top
// and bottom, and `across` holds left and right.
CSRect makeRect(const CShortInterval& along, const CShortInterval& across, bool isVertical) {
    return isVertical ? CSRect(across.Begin, along.Begin, across.End, along.End)
                      : CSRect(along.Begin, across.Begin, along.End, across.End);
}

// The rating rises from 0 at `worst` to 1024 at `best`.
int rate(int value, int worst, int best) {
    // For example, rate(5, 3, 11) is 1024 * 2 / 8 = 256. The division is reached only if `worst` <
    // `value` < `best`, so equal bounds cannot lead to a division by zero.
    return value <= worst ? 0 : value < best ? 1024 * (value - worst) / (best - worst) : 1024;
}

// Unites bands that overlap, as words that lie on separators say nothing.
void uniteOverlapping(Kst::CArray<CSRect>& bands) {
    // The bands must be sorted by where they begin. Going backwards, a united band is compared
    // with its own predecessor in the next step, and a deletion moves just the bands that were
    // already passed.
    for (int i = bands.Size() - 1; i > 0; i--) {
        if (DoRectsOverlap(bands[i], bands[i - 1])) {
            bands[i - 1].UnionRect(bands[i]);
            bands.DeleteAt(i);
        }
    }
}

}

// Builds the profile that the other methods read. The text height can be -1 for a table, and is
// raised to 0 so that sizes derived from it do not turn negative.
CSplitEstimator::CSplitEstimator(const CSRect& band, const IExtractedObjects& extractedObjects,
    const Kst::CArray<const CWordFragment*>& words, const CTableStructure& structure, bool areSplitsHorizontal)
    : band(band),
      areSplitsHorizontal(areSplitsHorizontal),
      textHeight(std::max(structure.GetTextHeight(), 0)),
      resolution(extractedObjects.GetResolution()),
      origin(GetExtentAcross(band, !areSplitsHorizontal).Begin) {
    // Separators are judged over band and table together, so that a line of the table that stops
    // short of the band still masks the words lying where it would run on.
    const CSRect wholeRect = UniteRects(band, structure.GetRect());
    Kst::CArray<CSRect> separatorBands;
    collectSeparatorBands(extractedObjects, wholeRect, false, separatorBands);
    collectSeparatorBands(extractedObjects, wholeRect, true, separatorBands);

    // At first this is a list of differences. It has one place more than the band, as a kernel
    // that ends at the edge of the band subtracts its length there.
    profile.SetSize(GetSizeAcross(band, !areSplitsHorizontal) + 1);
    for (const CWordFragment* word : words) {
        if (!isCounted(*word))
            continue;
        const CSRect kernel = IntersectRects(word->CalculateRoughKernelRect(), band);
        if (kernel.IsEmpty() || std::ranges::any_of(separatorBands, [&kernel](const CSRect& separatorBand) {
                return separatorBand.IncludesRect(kernel);
            }))
            continue;
        const CShortInterval across = GetExtentAcross(kernel, !areSplitsHorizontal);
        const int length = GetSizeAlong(kernel, !areSplitsHorizontal);
        // A kernel of length 30 over places 2 to 4 adds 30 at place 2 and subtracts it at place 5.
        // After the running sum below, places 2, 3 and 4 hold 30 from it and the others nothing,
        // so a place tells how much text a cut there would run through.
        profile[across.Begin - origin] += length;
        profile[across.End - origin] -= length;
    }
    AccumulateInPlace(profile.GetPtr(), 0, profile.Size());
    // The extra place has done its work, and from here on the size of the profile is that of the
    // band.
    profile.SetSize(profile.Size() - 1);
}

// Turns separators of one direction into bands that are as long as `wholeRect`, and appends them.
// The two directions are collected by separate calls, because uniting a horizontal band with a
// vertical one that crosses it would cover nearly everything.
void CSplitEstimator::collectSeparatorBands(const IExtractedObjects& extractedObjects, const CSRect& wholeRect,
    bool areVertical, Kst::CArray<CSRect>& bands) const {
    const CShortInterval wholeAlong = GetExtentAlong(wholeRect, areVertical);
    const CShortInterval wholeAcross = GetExtentAcross(wholeRect, areVertical);
    // Room for words that stick out a little from the line: with a text height of 20 it is 6
    // pixels on either side.
    const int margin = textHeight / 4 + 1;
    Kst::CArray<CSRect> found;
    const auto addBands = [&](const auto& separators) {
        for (const auto* separator : separators) {
            const CShortInterval along = GetExtentAlong(separator->GetRect(), areVertical);
            const CShortInterval across = GetExtentAcross(separator->GetRect(), areVertical);
            const int overlap = std::min(along.End, wholeAlong.End) - std::max(along.Begin, wholeAlong.Begin);
            // The separator must lie within the whole thickness and share enough of the length. If
            // that length is 600, a separator of 150 needs an overlap above min(100, 300) = 100,
            // and one of 900 needs more than min(600, 300) = 300.
            if (wholeAcross.Begin <= across.Begin && across.End <= wholeAcross.End &&
                overlap > std::min(2 * along.Length() / 3, wholeAlong.Length() / 2))
                found.Add(makeRect(wholeAlong,
                    CShortInterval(std::max<int>(wholeAcross.Begin, across.Begin - margin),
                        std::min<int>(wholeAcross.End, across.End + margin)),
                    areVertical));
        }
    };
    if (areVertical) {
        addBands(extractedObjects.GetVertBlackSeparators());
        addBands(extractedObjects.GetVertDottedSeparators());
    } else {
        addBands(extractedObjects.GetHorzBlackSeparators());
        addBands(extractedObjects.GetHorzDottedSeparators());
    }
    // uniteOverlapping compares neighbours in the list, so it depends on this order.
    found.QuickSort([areVertical](const CSRect& a, const CSRect& b) {
        return GetExtentAcross(a, areVertical).Begin < GetExtentAcross(b, areVertical).Begin;
    });
    uniteOverlapping(found);
    bands.Append(found);
}

// Whether the word is text of the band, and neither a speck nor a drawing.
bool CSplitEstimator::isCounted(const CWordFragment& word) const {
    const CSRect& rect = word.GetRect();
    // A word that covers the band entirely would fill every place of the profile and hide all
    // gaps, so it is left out like the specks.
    if (word.IsVertical() || !DoRectsOverlap(rect, band) || std::max(rect.Width(), rect.Height()) < textHeight / 3 ||
        rect.IncludesRect(band))
        return false;
    const CRasterObjectInfo* const info = word.GetRasterInfo();
    // A drawing is large, was read with the worst quality in both readings, and is dense if its
    // raster data is known. With a text height of 20 it is at least 30 high and 320 wide; at 30 by
    // 400 it needs 30 * 200 = 6000 black pixels, half of its area, and 4 holes.
    const bool isDrawing = word.GetXObjectInfo() == nullptr && rect.Height() >= 3 * textHeight / 2 &&
        rect.Width() >= 16 * textHeight && word.GetQuality() <= CQuality::WorstQuality &&
        word.GetSecondQuality() <= CQuality::WorstQuality &&
        (info == nullptr ||
            (info->BlackPixels >= rect.Height() * std::max(8 * textHeight, rect.Width() / 2) && info->Holes >= 4));
    return !isDrawing;
}

// The part of the profile that the rectangle covers.
CShortInterval CSplitEstimator::getRange(const CSRect& rect, int margin) const {
    const CShortInterval across = GetExtentAcross(rect, !areSplitsHorizontal);
    // Both ends are clamped to the profile, and the end also to the beginning, so a rectangle
    // outside the band gives an empty range and not a reversed one.
    const int begin = std::clamp(across.Begin - margin - origin, 0, profile.Size());
    return CShortInterval(begin, std::clamp(across.End + margin - origin, begin, profile.Size()));
}

// Looks for a place with text strictly between the two splits. Splits that touch or overlap leave
// no such place, and the answer is false.
bool CSplitEstimator::hasTextBetween(const CSplitPoint& first, const CSplitPoint& second) const {
    const int begin = std::max(GetExtentAcross(first.GetRect(), !areSplitsHorizontal).End - origin, 0);
    const int end = std::min(GetExtentAcross(second.GetRect(), !areSplitsHorizontal).Begin - origin, profile.Size());
    return begin < end && FindFirstNotLess(profile.GetPtr(), begin, end, 1) < end;
}

// Rates the room at the split first, then weighs it by the text on its sides. A null neighbour
// counts as no text on that side, so a split at the end of the list can reach SEK_TextOnOneSide at
// best.
CSplitEstimator::CEstimation CSplitEstimator::EstimateSplit(
    const CSplitPoint& split, const CSplitPoint* previous, const CSplitPoint* next, bool isStrict) const {
    Kst::Check(split.IsVertical() != areSplitsHorizontal);
    const CGap room = estimateRoom(split);
    TSplitKind kind = SEK_Plain;
    CQuality quality = room.Quality;
    // With so little room the text beside the split does not matter. The quality stays unweighted,
    // and the score is at most -9.
    if (quality > MinRoomQuality) {
        const bool isTextBefore = previous != nullptr && hasTextBetween(*previous, split);
        const bool isTextAfter = next != nullptr && hasTextBetween(split, *next);
        // An empty gap proves little unless it parts something. Full room scores 8 with text on
        // both sides, 4 with text on one side, -2 without text, and -4 without text if strict.
        CQuality weight = isStrict ? 409 : 512;
        if (isTextBefore && isTextAfter) {
            kind = SEK_TextOnBothSides;
            weight = CQuality::BestQuality;
        } else if (isTextBefore || isTextAfter) {
            kind = SEK_TextOnOneSide;
            weight = 819;
        }
        quality = weight * quality;
    }
    // A poor split keeps its score, but the kind no longer tells where the text is. Quality 0
    // gives -12 and quality 1024 gives 20 - 12 = 8.
    return {room.IsPoor ? SEK_Poor : kind, DivideRounded(20 * quality.GetValue(), 1024) - 12};
}

// Where the split has an explicit part, the room is sought around the part nearest to the band.
// Otherwise it is sought in the whole rectangle of the split, and then perhaps in its common band.
CSplitEstimator::CGap CSplitEstimator::estimateRoom(const CSplitPoint& split) const {
    const CShortInterval bandAlong = GetExtentAlong(band, !areSplitsHorizontal);
    const int center = (bandAlong.Begin + bandAlong.End) / 2;
    const CSplitPointPart* nearest = nullptr;
    int minDistance = 0;
    for (const CSplitPointPart& part : split.GetParts()) {
        if ((part.Kind & ExplicitKinds) == 0)
            continue;
        const CShortInterval along = GetExtentAlong(part.Rect, !areSplitsHorizontal);
        // The middles tell on which side of the band the part lies; the distance is then measured
        // between the facing ends, and is 0 if they overlap.
        const int distance = std::max(
            center >= (along.Begin + along.End) / 2 ? bandAlong.Begin - along.End : along.Begin - bandAlong.End, 0);
        // On equal distances the later part wins.
        if (nearest == nullptr || distance <= minDistance) {
            nearest = &part;
            minDistance = distance;
        }
    }
    if (nearest != nullptr) {
        const int thickness = GetSizeAcross(nearest->Rect, !areSplitsHorizontal);
        // Text may come a little closer than the separator is thick. With thickness 8 and text
        // height 24 the margin is min(2, 3) = 2: for a black separator the range is 8 + 2 * 4 = 16
        // wide, and windows of 3 to 8 are tried.
        const int margin = std::min(thickness / 4, textHeight / 8);
        return estimateGap(
            getRange(nearest->Rect, (nearest->Kind & SPK_BlackSeparator) != 0 ? margin + 2 : 1), margin + 1, thickness);
    }

    const CShortInterval range = getRange(split.GetRect());
    // A split narrower than the usual gap must be empty over its whole width, as the minimum then
    // equals the length of the range.
    const int minWidth = std::min(std::max(ConvertPointsToPixels(UsualGap, resolution), 4), range.Length());
    const int maxWidth = std::max(minWidth, std::min(range.Length(), 3 * textHeight));
    CGap gap = estimateGap(range, minWidth, maxWidth);
    // The common band gets its chance unless the first gap is already sure. It is asked for less:
    // a common range of 10 needs a window of just clamp(5, 1, 3) = 3.
    if (!split.GetCommonBand().IsEmpty() && (gap.Quality < SureGapQuality || gap.IsPoor)) {
        const CShortInterval commonRange = getRange(split.GetCommonBand());
        const int minCommonWidth = std::clamp(commonRange.Length() / 2, 1, 3);
        const CGap commonGap = estimateGap(
            commonRange, minCommonWidth, std::max(minCommonWidth + 1, std::min(maxWidth - 1, commonRange.Length())));
        if (commonGap.Quality >= gap.Quality)
            gap = commonGap;
    }
    return gap;
}

// Rates the range by its whitest window: the wider and emptier, the better.
CSplitEstimator::CGap CSplitEstimator::estimateGap(const CShortInterval& range, int minWidth, int maxWidth) const {
    minWidth = std::min(minWidth, range.Length()); // the range may end at the band
    maxWidth = std::clamp(maxWidth, minWidth, range.Length());
    // Nothing of the range lies in the band, so there is no room to speak of.
    if (minWidth <= 0)
        return {CQuality::WorstQuality, true};
    const bool isWhole = minWidth == range.Length();
    // One less than the minimum, so that a window of the minimal width still rates above 0.
    const int worst = minWidth - 1;
    const int good = std::min(std::max(minWidth + 1, maxWidth / 2), 3 * minWidth);
    const auto rateWindow = [&](int width, long long ink) {
        const int byGood = std::min(rate(width, worst, good), 768);
        const int byMax = rate(width, worst, maxWidth);
        // Joins both ratings so that either can raise the result, up to 1024. With widths from 4
        // to 24, `worst` is 3 and `good` is 12; a window of 12 gets 768 and 438, together 768 +
        // 438 - 328 = 878, and one of 24 gets 1024.
        const int byWidth = byGood + byMax - byGood * byMax / 1024;
        const long long capacity = static_cast<long long>(width) * textHeight / 2;
        // Ink that fills half of the window at text height brings the rating to 0. With width 12
        // and text height 20 the capacity is 120, and ink of 30 leaves 768. A text height of 0
        // gives capacity 0, which rates any ink as 0 without dividing.
        const int byInk = ink < 1 ? 1024 : capacity > ink ? static_cast<int>(1024 * (capacity - ink) / capacity) : 0;
        return byInk * byWidth / 1024;
    };
    if (isWhole) {
        const long long ink = CalculateSum(profile.GetPtr(), range.Begin, range.End);
        const CQuality quality = rateWindow(minWidth, ink);
        // There is no other window to move to, so any ink at all makes the range poor.
        return {quality, !(ink < 1 && quality > MinRoomQuality)};
    }

    Kst::CArray<long long> sums; // before each place of the range
    // The ink of a window is the difference of two sums: places 3, 0, 0, 5 give 0, 3, 3, 3, 8, and
    // the window of 2 from place 1 holds 3 - 3 = 0.
    sums.Add(0);
    for (int i = range.Begin; i < range.End; i++)
        sums.Add(sums.Last() + profile[i]);
    int best = 0;
    long long bestInk = 32767;
    // Wide windows come first, so the first empty one is also the widest empty one, and narrower
    // ones could not rate better.
    for (int width = maxWidth; width >= minWidth; width--) {
        long long minInk = sums[width];
        for (int i = 1; i + width < sums.Size() && minInk > 0; i++)
            minInk = std::min(minInk, sums[i + width] - sums[i]);
        const int quality = rateWindow(width, minInk);
        if (quality >= best) {
            best = quality;
            bestInk = minInk;
            if (bestInk == 0 && best == 1024)
                return {best, false};
        }
        // An empty window ends the search if it rates at least as well as the wider ones with some
        // ink. If it rates lower, `bestInk` stays above 0 and the range ends up poor below.
        if (bestInk == 0)
            return {best, CQuality(best) <= MinRoomQuality};
    }
    return {best, true};
}

namespace {

using CSplits = Kst::CArray<Kst::CPtr<CSplitPoint>>;

// Stands in for a border that the grid does not have. It fills the strip from the edge of the band
// to the table: a band from 100 and a table from 112 give 100 to 112. If both begin at 100 it is
// one pixel wide, so that the rectangle is not empty.
Kst::CPtr<CSplitPoint> makeBorder(const CSRect& band, const CSRect& tableRect, bool isVertical, bool isFirst) {
    const CShortInterval across = GetExtentAcross(band, isVertical);
    const CShortInterval tableAcross = GetExtentAcross(tableRect, isVertical);
    const int position = isFirst ? across.Begin : across.End;
    const CShortInterval borderAcross = isFirst
        ? CShortInterval(across.Begin, std::max<int>(across.Begin + 1, tableAcross.Begin))
        : CShortInterval(std::min<int>(across.End - 1, tableAcross.End), across.End);
    const Kst::CPtr<CSplitPoint> border =
        new CSplitPoint(isVertical, makeRect(GetExtentAlong(band, isVertical), borderAcross, isVertical), SPK_None);
    border->SetPosition(position);
    return border;
}

// The order matters, as EstimateBand takes the elements before and after a split for its
// neighbours. Counted pointers keep the borders made here alive as long as the list.
void collectSplits(const CTableStructure& structure, const CSRect& band, bool areVertical, CSplits& splits) {
    const CTableGridStructure& grid = structure.GetGrid();
    const auto addBorder = [&](TTableCellSide side, bool isFirst) {
        const CTableSplitPoint* const border = grid.GetBorder(side);
        splits.Add(border != nullptr ? Kst::CPtr<CSplitPoint>(&border->GetSplitPoint())
                                     : makeBorder(band, structure.GetRect(), areVertical, isFirst));
    };
    addBorder(areVertical ? TCS_Left : TCS_Top, true);
    for (const CTableSplitPoint* split : areVertical ? grid.GetVertSplits() : grid.GetHorzSplits())
        splits.Add(&split->GetSplitPoint());
    addBorder(areVertical ? TCS_Right : TCS_Bottom, false);
}

}

// The band must not be empty. `Score` and `IsPoor` are overwritten, and the other members of
// `result` stay as they are.
void EstimateBand(const IExtractedObjects& extractedObjects, const CTableStructure& structure, const CSRect& band,
    const Kst::CArray<const CWordFragment*>& words, bool areSplitsVertical, bool stopAtPoor, CEdgeCandidate& result) {
    Kst::Check(!band.IsEmpty());
    CSplits splits;
    collectSplits(structure, band, areSplitsVertical, splits);
    result.Score = 0;
    result.IsPoor = false;
    const CSplitEstimator estimator(band, extractedObjects, words, structure, !areSplitsVertical);
    const int last = splits.Size() - 1;
    for (int i = 0; i <= last; i++) {
        const auto [kind, score] = estimator.EstimateSplit(*splits[i], i == 0 ? nullptr : splits[i - 1].Ptr(),
            i == last ? nullptr : splits[i + 1].Ptr(), areSplitsVertical && stopAtPoor);
        if (kind == CSplitEstimator::SEK_Poor) {
            result.IsPoor = true;
            if (stopAtPoor) {
                // The sum so far may come from good splits, and must not make a band look good
                // when the search ends early. The score of the poor split itself is not added.
                result.Score = std::min(result.Score, 0);
                return;
            }
        }
        // These splits may lower the sum but not raise it. If the outer borders of the columns
        // score 4 and 4 and the inner splits 8 and -2, the band gets 0 + 8 - 2 + 0 = 6.
        const bool mustNotHelp =
            (areSplitsVertical && (i == 0 || i == last)) || (stopAtPoor && kind == CSplitEstimator::SEK_TextOnOneSide);
        result.Score += mustNotHelp ? std::min(score, 0) : score;
    }
}

}
