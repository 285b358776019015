#include "Finders/Charts/Bars/BarsBySeparatorsFinder.h"

#include <algorithm>
#include <ArrayTools.h>
#include <ExtractedObjects.h>
#include <Histogram.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RectTools.h>
#include <Separators.h>

namespace Folian {

namespace {

int getCentre(const CSRect& rect, bool isVertical) {
    const CShortInterval extent = GetExtentAcross(rect, isVertical);
    return (extent.Begin + extent.End) / 2;
}

int getEnd(const CSRect& rect, bool isVertical) {
    return GetExtentAcross(rect, isVertical).End;
}

}

CBarsBySeparatorsFinder::CBarsBySeparatorsFinder(const IExtractedObjects* objects, const CBarChartCandidate& candidate,
    const CSRect& areaRect, int textHeight, bool isDigitalPage)
    : objects(objects),
      candidate(candidate),
      isVertical(candidate.Base.IsVertical),
      areaRect(areaRect),
      textHeight(textHeight),
      isDigitalPage(isDigitalPage),
      resolution(objects->GetResolution()),
      minThickness(std::max(1, textHeight / 2)) {
    findFrame();
}

// Finds the frame of the chart, between two sides of which the bars stand; of the other two one is enough.
void CBarsBySeparatorsFinder::findFrame() {
    const CSRect& rect = candidate.Area;
    const int depth = minThickness + textHeight + 1;
    CSeparatorsBoxSide left, top, right, bottom;
    const bool hasLeft =
        findFrameSide({rect.Left, rect.Top, std::min<int>(rect.Right, rect.Left + depth), rect.Bottom}, true, left);
    const bool hasTop =
        findFrameSide({rect.Left, rect.Top, rect.Right, std::min<int>(rect.Bottom, rect.Top + depth)}, false, top);
    const bool hasRight =
        findFrameSide({std::max<int>(rect.Left, rect.Right - depth), rect.Top, rect.Right, rect.Bottom}, true, right);
    const bool hasBottom = findFrameSide(
        {rect.Left, std::max<int>(rect.Top, rect.Bottom - depth), rect.Right, rect.Bottom}, false, bottom);
    const bool isFrame =
        isVertical ? hasLeft && hasRight && (hasTop || hasBottom) : hasTop && hasBottom && (hasLeft || hasRight);
    if (!isFrame)
        return;
    frame.SetSides(left, top, right, bottom);
    frame.Rect = UniteRects(UniteRects(left.Rect, top.Rect), UniteRects(right.Rect, bottom.Rect));
}

// Finds the first long separator that lies in the strip, a black one if possible.
bool CBarsBySeparatorsFinder::findFrameSide(const CSRect& strip, bool isSideVertical, CSeparatorsBoxSide& side) const {
    const int length = GetSizeAlong(strip, isSideVertical);
    const int minLength = std::max(3 * length / 4, length - 6 * textHeight);
    CSeparators separators; // black ones come first
    CollectBarSeparators(*objects, strip, isSideVertical, false, separators);
    for (const CSeparatorVariant& separator : separators) {
        if (strip.IncludesRect(separator.GetRect()) && GetSizeAlong(separator.GetRect(), isSideVertical) >= minLength) {
            side.Rect = separator.GetRect();
            side.Separators.Add(separator);
            return true;
        }
    }
    return false;
}

bool CBarsBySeparatorsFinder::isOnFrame(const CSeparatorVariant& separator) const {
    const auto isOnSide = [&separator](const CSeparatorsBoxSide& side) {
        return !side.Rect.IsEmpty() && InflatedRect(side.Rect, 1).IncludesRect(separator.GetRect());
    };
    return separator.IsVertical() ? isOnSide(frame.GetLeftSide()) || isOnSide(frame.GetRightSide())
                                  : isOnSide(frame.GetTopSide()) || isOnSide(frame.GetBottomSide());
}

void CBarsBySeparatorsFinder::collectSeparators(bool isBlack, CSeparators& separators) const {
    const int maxDistance = std::min(textHeight / 4, ConvertPointsToPixels(2, resolution));
    CollectSeparatorVariants(*objects, candidate.Area, isVertical, {isBlack ? SK_Black : SK_Gradient}, separators);
    RemoveIf(separators, [&](const CSeparatorVariant& separator) {
        const CSRect& rect = separator.GetRect();
        return rect.IsEmpty() || candidate.Base.GetDistance(rect) > maxDistance || !areaRect.IncludesRect(rect) ||
            (isDigitalPage && !isBlack && separator.GetGradientSeparator()->GetStrength() == -1) ||
            isOnFrame(separator);
    });
}

bool CBarsBySeparatorsFinder::FindBars(CBarsHypothesis& result) const {
    CSeparators blackSeparators;
    CSeparators gradientSeparators;
    collectSeparators(true, blackSeparators);
    collectSeparators(false, gradientSeparators);
    CRects filledBars;
    int thickness = -1;
    const bool areBarsOutlined = takeFilledBars(blackSeparators, filledBars, thickness);

    CRects thinSeparators;
    for (const CSeparators* separators : {&blackSeparators, &gradientSeparators}) {
        for (const CSeparatorVariant& separator : *separators)
            thinSeparators.Add(separator.GetRect());
    }
    SortBars(thinSeparators, isVertical);
    SortBars(filledBars, isVertical);

    result.Base = candidate.Base;
    if (areBarsOutlined)
        return chooseReading(thinSeparators, filledBars, thickness, result);
    result.BarWidth = filledBars.IsEmpty() ? estimateStep(thinSeparators) : thickness;
    result.Bars.DeleteAll();
    buildBars(thinSeparators, filledBars, result.BarWidth, true, result.Bars);
    return !result.Bars.IsEmpty();
}

// Takes the separators as thick as most thick ones for bars. Thicker ones go, thinner ones stay. Answers whether there
// are so many thin ones that they may be the outlines of the real bars.
bool CBarsBySeparatorsFinder::takeFilledBars(CSeparators& blackSeparators, CRects& filledBars, int& thickness) const {
    Kst::CArray<int> thicknesses;
    for (const CSeparatorVariant& separator : blackSeparators) {
        const int size = GetSizeAcross(separator.GetRect(), isVertical);
        if (size >= minThickness)
            thicknesses.Add(size);
    }
    if (thicknesses.Size() < 2)
        return false;
    thickness = CalculateMedian(thicknesses);
    const int tolerance = ConvertPointsToPixels(1, resolution) / 2 + 1;
    RemoveIf(blackSeparators, [&](const CSeparatorVariant& separator) {
        const int deviation = GetSizeAcross(separator.GetRect(), isVertical) - thickness;
        if (std::abs(deviation) < tolerance)
            filledBars.Add(separator.GetRect());
        return deviation > -tolerance;
    });
    return !filledBars.IsEmpty() && blackSeparators.Size() > filledBars.Size() + 1;
}

// Answers the most frequent distance between neighbours.
int CBarsBySeparatorsFinder::estimateStep(const CRects& separators) const {
    Kst::CArray<int> counts;
    counts.SetSize(GetSizeAcross(candidate.Area, isVertical) + 1);
    for (int i = 1; i < separators.Size(); i++) {
        const int distance = getCentre(separators[i], isVertical) - getCentre(separators[i - 1], isVertical);
        if (distance > minThickness && distance < counts.Size() / 2)
            counts[distance]++;
    }
    SmoothBySlidingSum(counts, ConvertPointsToPixels(1, resolution) + 1);
    return FindMaxIndex(counts.GetPtr(), 0, counts.Size());
}

// Goes along the base line, over thin separators and filled bars in one order. A thin separator ends the last bar, is the
// far side of a new one right behind it, or makes a bar with a separator before it. Without filled bars to go by, the
// width follows the bars found.
void CBarsBySeparatorsFinder::buildBars(
    const CRects& separators, const CRects& filledBars, int width, bool isFillEnough, CRects& bars) const {
    if (width < minThickness)
        return;
    const int tolerance = textHeight / 4 + 1;
    const int firstWidth = width;
    int widthsSum = firstWidth;
    int i = 0;
    int filled = 0;
    while (i < separators.Size() || filled < filledBars.Size()) {
        if (filled < filledBars.Size() &&
            (i == separators.Size() ||
                getCentre(filledBars[filled], isVertical) <= getCentre(separators[i], isVertical))) {
            const CSRect& bar = filledBars[filled++];
            if (bars.IsEmpty() || std::abs(getCentre(bar, isVertical) - getCentre(bars.Last(), isVertical)) > tolerance)
                bars.Add(bar);
            for (; i < separators.Size(); i++) {
                const int distance = getCentre(separators[i], isVertical) - getEnd(bars.Last(), isVertical);
                if (distance > tolerance)
                    break;
                if (std::abs(distance) < tolerance)
                    bars.Last().UnionRect(separators[i]);
            }
            continue;
        }

        const CSRect& separator = separators[i];
        const int index = i++;
        if (!bars.IsEmpty()) {
            const int distance = getCentre(separator, isVertical) - getEnd(bars.Last(), isVertical);
            if (std::abs(distance) < tolerance) {
                bars.Last().UnionRect(separator);
                continue;
            }
            if (distance <= width - tolerance)
                continue;
            if (std::abs(distance - width) < tolerance) {
                const CSRect bar = ReplaceExtentAcross(
                    separator, isVertical, getCentre(bars.Last(), isVertical), getEnd(separator, isVertical));
                if (isClosed(bar) || (isFillEnough && IsMoreThanQuarterBlack(*objects, bar)))
                    bars.Add(bar);
                continue;
            }
        }
        CSRect bar;
        if (!findPair(separators, index, width, bars, bar))
            continue;
        bars.Add(bar);
        if (!isFillEnough) {
            widthsSum += GetSizeAcross(bar, isVertical);
            width = widthsSum / (bars.Size() + 1);
        }
    }
}

bool CBarsBySeparatorsFinder::findPair(
    const CRects& separators, int index, int width, const CRects& bars, CSRect& bar) const {
    const CSRect& separator = separators[index];
    const int tolerance = textHeight / 4 + 1;
    const int target = getCentre(separator, isVertical) - width;
    for (int i = index - 1; i >= 0; i--) {
        const int distance = getCentre(separators[i], isVertical) - target;
        if (distance < -tolerance)
            break;
        if (std::abs(distance) < tolerance) {
            bar = UniteRects(separators[i], separator);
            return true;
        }
    }

    // Its partner may end away from the base line.
    const int place = getEnd(separator, isVertical) - width;
    const CSRect window = IntersectRects(
        ReplaceExtentAcross(separator, isVertical, place - textHeight / 8 - 1, place + 1 + textHeight / 8),
        candidate.Area);
    CSeparators partners; // black ones come first
    CollectBarSeparators(*objects, window, isVertical, false, partners);
    for (const CSeparatorVariant& partner : partners) {
        const CSRect& rect = partner.GetRect();
        const int length = std::max(GetSizeAlong(rect, isVertical), GetSizeAlong(separator, isVertical));
        if (isOnFrame(partner) || GetCommonLengthAlong(rect, separator, isVertical) <= length / 4)
            continue;
        bar = UniteRects(rect, separator);
        return bars.IsEmpty() ||
            GetExtentAcross(bar, isVertical).Begin > GetExtentAcross(bars.Last(), isVertical).Begin;
    }
    return false;
}

// Does a line run across the bar at both of its ends?
bool CBarsBySeparatorsFinder::isClosed(const CSRect& bar) const {
    const CShortInterval length = GetExtentAlong(bar, isVertical);
    return hasCap(bar, length.Begin) && hasCap(bar, length.End);
}

bool CBarsBySeparatorsFinder::hasCap(const CSRect& bar, int edge) const {
    const int depth = textHeight / 4 + 1;
    const CShortInterval extent = GetExtentAcross(bar, isVertical);
    const int margin = std::min(depth, extent.Length() / 4);
    const CSRect probe =
        ReplaceExtentAlong(ReplaceExtentAcross(bar, isVertical, extent.Begin + margin, extent.End - margin), isVertical,
            edge - depth, edge + depth);
    CSeparators caps;
    CollectBarSeparators(*objects, probe, !isVertical, false, caps);
    return !caps.IsEmpty();
}

// Chooses between two readings of the separators: thick ones may be bars, or the sides of bars that are drawn as
// outlines.
bool CBarsBySeparatorsFinder::chooseReading(
    CRects separators, const CRects& filledBars, int thickness, CBarsHypothesis& result) const {
    CRects filledReading;
    buildBars(separators, filledBars, thickness, true, filledReading);
    if (filledReading.IsEmpty())
        return false;
    separators.Append(filledBars);
    SortBars(separators, isVertical);
    const int step = estimateStep(separators);
    if (step > thickness) {
        CRects byStep;
        CRects byOuterStep;
        buildBars(separators, {}, step, true, byStep);
        buildBars(separators, {}, step + thickness, false, byOuterStep);
        const int preference = compareReadings(byOuterStep, byStep);
        CRects& outlined = preference > 0 ? byOuterStep : byStep;
        if (!outlined.IsEmpty() && compareReadings(filledReading, outlined) < 0) {
            int sum = 0;
            for (const CSRect& bar : outlined)
                sum += GetSizeAcross(bar, isVertical);
            result.BarWidth = preference > 0 ? sum / outlined.Size() : step;
            result.Bars = std::move(outlined);
            return true;
        }
    }
    result.BarWidth = thickness;
    result.Bars = std::move(filledReading);
    return true;
}

// Answers a number above 0 when the first reading is better: many more bars, or darker ones with more white between
// them.
int CBarsBySeparatorsFinder::compareReadings(const CRects& first, const CRects& second) const {
    if (first.Size() > 2 * second.Size() || second.Size() > 2 * first.Size())
        return first.Size() > second.Size() ? 1 : -1;
    long long black1, white1, black2, white2;
    measureFill(first, black1, white1);
    measureFill(second, black2, white2);
    if (black1 >= black2 && white1 >= white2)
        return 1;
    if (black1 <= black2 && white1 <= white2)
        return -1;
    const long long blackSum = black1 + black2 + 1;
    const long long whiteSum = white1 + white2 + 1;
    if (whiteSum == 0)
        return -1;
    return (black1 - black2) * 1024 / blackSum + (white2 - white1) * 1024 / whiteSum >= 0 ? 1 : -1;
}

void CBarsBySeparatorsFinder::measureFill(const CRects& bars, long long& black, long long& white) const {
    black = white = 0;
    for (int i = 0; i < bars.Size(); i++) {
        black += CalculateBlackArea(*objects, bars[i]);
        if (i == 0)
            continue;
        const CShortInterval a = GetExtentAlong(bars[i - 1], isVertical);
        const CShortInterval b = GetExtentAlong(bars[i], isVertical);
        const CSRect gap = ReplaceExtentAlong(ReplaceExtentAcross(bars[i], isVertical, getEnd(bars[i - 1], isVertical),
                                                  GetExtentAcross(bars[i], isVertical).Begin),
            isVertical, std::max(a.Begin, b.Begin), std::min(a.End, b.End));
        if (!gap.IsEmpty())
            white += gap.Area() - CalculateBlackArea(*objects, gap);
    }
}

}
