/*
 * Judges a straight strip across a page area as a place to cut it, and makes the two parts. The
 * first question about the strip's contents fetches its objects from the area, sorts them into
 * those that span the strip and the rest, and works out the free interval from the rest. Effective
 * width builds on that interval and on factors for the separators, and quality builds on effective
 * width. Rectangle, strip objects and side lines are each found on first use and kept, so later
 * changes to the area would go unnoticed.
 */
#include "PageSimpleSplit.h"

#include "PageSplitSideLines.h"
#include <algorithm>
#include <Errors.h>
#include <IntervalTools.h>
#include <RecognizerTools.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

const Kst::rational PartMargin(3, 2); // points that a part reaches into the strip
// All kinds but additional text blocks: the shift minus one sets a bit for each kind, and the
// subtraction clears one of them.
constexpr unsigned StripObjectKinds = (1u << PAOT_Count) - 1 - (1u << PAOT_AdditionalTextBlock);

// The cast is unchecked, so the caller must have seen that the type is PAOT_Separator.
const CSeparatorVariant& getSeparator(const CPageAreaObject& object) {
    return *static_cast<const CPageAreaSeparator&>(object).GetObject();
}

constexpr CQuality MinStrongSeparatorQuality = 615;

// How much separators that cross the strip take from its width, by the number of strong and of weak ones.
const Kst::rational CrossingFactors[][4] = {
    {1, {4, 5}, {2, 3}, {1, 4}},
    {{1, 2}, {1, 3}, {1, 4}, {1, 4}},
    {{1, 4}, {1, 4}, {1, 4}, {1, 4}},
};

// Moves one end of the free interval over the group of extents next to it, when they are near that end and the room
// behind them is more than twice as wide.
bool shrinkFromSide(CShortInterval& free, Kst::CArray<CShortInterval>& extents, int maxDistance, bool isFromBegin) {
    // The extents must be sorted and disjoint. With free 0..100, extents 5..10 and 40..45 and a
    // limit of 5, the first extent is 5 away and has 30 of room behind it, so free becomes 10..100
    // and that extent is deleted.
    if (extents.IsEmpty())
        return false;
    const int size = extents.Size();
    const int distance = isFromBegin ? extents.First().Begin - free.Begin : free.End - extents.Last().End;
    // An extent that touches the end breaks this check. calculateFreeInterval takes those off
    // before the first call.
    Kst::Check(distance >= 1);
    if (distance > maxDistance)
        return false;
    // The group grows while the room behind it is too small, but the distance stays that of its
    // nearest member. With free 0..100 and extents 4..10 and 15..20, one extent has a room of 5,
    // less than twice 4. Two have 80, so free starts at 20 and both go.
    for (int count = 1; count <= size; count++) {
        const CShortInterval& last = extents[isFromBegin ? count - 1 : size - count];
        // When the group holds all the extents, the room goes on to the other end of the free
        // interval.
        const int farBegin = isFromBegin && count < size ? extents[count].Begin : free.End;
        const int farEnd = !isFromBegin && count < size ? extents[size - count - 1].End : free.Begin;
        const int room = isFromBegin ? farBegin - last.End : last.Begin - farEnd;
        if (2 * distance >= room)
            continue;
        if (isFromBegin)
            free.Begin = last.End;
        else
            free.End = last.Begin;
        extents.DeleteAt(isFromBegin ? 0 : size - count, count);
        return true;
    }
    return false;
}

}

CPageSimpleSplit::CPageSimpleSplit(const CPageArea& area, const CShortInterval& interval, bool isVertical)
    : CPageSplit(PST_Simple), area(area), interval(interval), isVertical(isVertical) {
    // An empty strip would also give an empty rectangle, which GetRect takes for one not yet
    // calculated.
    Kst::Check(!interval.IsEmpty());
}

const CSRect& CPageSimpleSplit::GetRect() const {
    if (!rect.IsEmpty())
        return rect;
    const CSRect& areaRect = area.GetRect();
    rect = isVertical ? CSRect(interval.Begin, areaRect.Top, interval.End, areaRect.Bottom)
                      : CSRect(areaRect.Left, interval.Begin, areaRect.Right, interval.End);
    // In an area that isn't a rectangle the strip is cut down to the bounds of what lies inside
    // the region, so it may be shorter, and even narrower, than the interval.
    if (!area.GetRegion().IsRectangular())
        rect = CSRect(IntersectRegions(*CreateRegion(rect), area.GetRegion())->GetBoundingRect());
    return rect;
}

CShortInterval CPageSimpleSplit::GetLineInterval() const {
    return getExtentAlong(GetRect());
}

// With an area of 0..1000 and a strip of 100..130 this is 100, the smaller of 100 and 870. It is 0
// when the strip touches the border.
int CPageSimpleSplit::GetDistanceToAreaBorder() const {
    const CShortInterval extent = getExtentAcross(area.GetRect());
    Kst::Check(extent.Begin <= interval.Begin && interval.End <= extent.End);
    return std::min(interval.Begin - extent.Begin, extent.End - interval.End);
}

const CShortInterval& CPageSimpleSplit::GetFreeInterval() const {
    return getStripObjects().FreeInterval;
}

// Separators that cross leave the width as it is; getCrossingSeparatorsFactor accounts for them
// instead.
int CPageSimpleSplit::GetFreeWidth(bool ignoresCrossingObjects) const {
    const CStripObjects& objects = getStripObjects();
    const bool isCrossed = std::ranges::any_of(
        objects.Crossing, [](const CPageAreaObject* object) { return object->GetType() != PAOT_Separator; });
    return isCrossed && !ignoresCrossingObjects ? 0 : objects.FreeInterval.Length();
}

const Kst::CArray<CSeparatorVariant>& CPageSimpleSplit::GetParallelSeparators() const {
    return getStripObjects().ParallelSeparators;
}
const Kst::CArray<CSeparatorVariant>& CPageSimpleSplit::GetCrossingSeparators() const {
    return getStripObjects().CrossingSeparators;
}

void CPageSimpleSplit::GetPartsRegions(
    const CPageArea& splitArea, int resolution, Kst::CArray<Kst::CPtr<const Image::IRegion>>& regions) const {
    // When objects fill the whole strip there is no free interval, and the strip itself serves as
    // the gap.
    const CShortInterval& gap = GetFreeInterval().IsEmpty() ? interval : GetFreeInterval();
    const int margin = ConvertPointsToPixels(PartMargin, resolution);
    // With a margin of 6 and a gap of 100..120, the first part ends at 106 and the second begins
    // at 114. In a gap of 100..104 the limits give 104 and 100, so the parts overlap there but
    // don't reach beyond the gap.
    const int firstEnd = std::min<int>(gap.Begin + margin, gap.End);
    const int secondBegin = std::max<int>(gap.End - margin, gap.Begin);
    // The left or upper part goes first. GetPartsInReadingOrder relies on that, as it leaves the
    // parts of a simple split as they come.
    CSRect first = splitArea.GetRect();
    CSRect second = first;
    (isVertical ? first.Right : first.Bottom) = static_cast<short>(firstEnd);
    (isVertical ? second.Left : second.Top) = static_cast<short>(secondBegin);
    for (const CSRect& part : {first, second}) {
        const Kst::CPtr<const Image::IRegion> region = IntersectRegions(*CreateRegion(part), splitArea.GetRegion());
        Kst::Check(!region->IsEmpty());
        regions.Add(region);
    }
}

// The result is put together in a local and moved into the member when complete, so a failed check
// halfway leaves nothing half known.
const CPageSimpleSplit::CStripObjects& CPageSimpleSplit::getStripObjects() const {
    if (stripObjects.AreKnown)
        return stripObjects;
    Kst::CArray<const CPageAreaObject*> objects;
    area.GetObjectsContainer().GetObjects(CPageAreaObjectRequest(StripObjectKinds, GetRect()), objects);
    CStripObjects result;
    Kst::CArray<const CPageAreaObject*> others;
    for (const CPageAreaObject* object : objects) {
        const bool isCrossingObject = isCrossing(*object);
        (isCrossingObject ? result.Crossing : others).Add(object);
        if (object->GetType() != PAOT_Separator)
            continue;
        // A parallel separator is kept even if it covers just some of the strip's width. One
        // across the strip must span it whole; otherwise it is treated like any other object that
        // reaches in.
        if (getSeparator(*object).IsVertical() == isVertical)
            result.ParallelSeparators.Add(getSeparator(*object));
        else if (isCrossingObject)
            result.CrossingSeparators.Add(getSeparator(*object));
    }
    // Spanning objects are left out, since one of them would use up the whole strip. GetFreeWidth
    // deals with them, so that its caller can choose to ignore them.
    result.FreeInterval = calculateFreeInterval(others);
    result.AreKnown = true;
    stripObjects = std::move(result);
    return stripObjects;
}

CShortInterval CPageSimpleSplit::getExtentAcross(const CSRect& objectRect) const {
    return isVertical ? CShortInterval(objectRect.Left, objectRect.Right)
                      : CShortInterval(objectRect.Top, objectRect.Bottom);
}

CShortInterval CPageSimpleSplit::getExtentAlong(const CSRect& objectRect) const {
    return isVertical ? CShortInterval(objectRect.Top, objectRect.Bottom)
                      : CShortInterval(objectRect.Left, objectRect.Right);
}

// Reaching both edges is enough: on a strip of 100..130 an object of 100..130 crosses, one of
// 101..200 doesn't.
bool CPageSimpleSplit::isCrossing(const CPageAreaObject& object) const {
    const CShortInterval extent = getExtentAcross(object.GetRect());
    const CShortInterval strip = getExtentAcross(GetRect());
    return extent.Begin <= strip.Begin && extent.End >= strip.End;
}

// Takes objects off both ends of the strip. With a strip of 100..140, a line spacing of 20 and
// objects at 90..104 and 110..112, the first moves the begin to 104. The second is then 6 away
// with 28 of room behind it, so the result is 112..140.
CShortInterval CPageSimpleSplit::calculateFreeInterval(const Kst::CArray<const CPageAreaObject*>& objects) const {
    Kst::CArray<CShortInterval> extents;
    for (const CPageAreaObject* object : objects) {
        if (object->GetType() == PAOT_Separator && getSeparator(*object).IsWhite())
            continue;
        const CShortInterval extent = getExtentAcross(object->GetRect());
        Kst::Check(GetCommonLength(extent, interval) > 0);
        extents.Add({std::max(extent.Begin, interval.Begin), std::min(extent.End, interval.End)});
    }
    // Sorted and disjoint extents are what the steps below need: at most one can touch each end,
    // and First and Last are the outermost.
    MergeIntervals(extents, 0);
    if (extents.Size() == 1 && extents[0] == interval)
        return {};

    CShortInterval free = interval;
    if (!extents.IsEmpty() && extents.First().Begin == free.Begin) {
        free.Begin = extents.First().End;
        extents.DeleteAt(0);
    }
    if (!extents.IsEmpty() && extents.Last().End == free.End) {
        free.End = extents.Last().Begin;
        extents.DeleteLast();
    }
    const int lineSpacing = area.GetLineSpacing();
    // The limit comes from the length before any shrinking and isn't renewed in the loop.
    const int maxDistanceEnd = std::min(free.Length() / 2, 2 * lineSpacing);
    // The distance grows step by step so that objects nearest to an end go first, from either
    // side. Each success deletes at least one extent, so the inner loops end. Extents still left
    // afterwards don't narrow the result.
    for (int distance = lineSpacing / 2; distance < maxDistanceEnd && !extents.IsEmpty(); distance++) {
        while (shrinkFromSide(free, extents, distance, true)) {}
        while (shrinkFromSide(free, extents, distance, false)) {}
    }
    return free;
}

const CPageSimpleSplit::CSideLines& CPageSimpleSplit::getSideLines() const {
    if (!sideLines.AreKnown) {
        FindSideLines(area, interval, isVertical, sideLines.First, sideLines.Second);
        sideLines.AreKnown = true;
    }
    return sideLines;
}

// How much of the strip's length has separators along it. Those that only just reach into the strip don't count.
int CPageSimpleSplit::getSeparatorsCoverage(bool withWhite) const {
    Kst::CArray<CShortInterval> extents;
    for (const CSeparatorVariant& separator : GetParallelSeparators()) {
        if (separator.IsWhite() && !withWhite)
            continue;
        const CShortInterval across = getExtentAcross(separator.GetRect());
        const int common = GetCommonLength(across, interval);
        Kst::Check(common > 0);
        // A separator is left out if it fills less than half of the strip's width and has less
        // than two thirds of its own width inside. In a strip 30 wide, a separator 12 wide counts
        // with 9 inside but not with 4.
        if (2 * common < interval.Length() && 3 * common < 2 * across.Length())
            continue;
        extents.Add(getExtentAlong(separator.GetRect()));
    }
    ClipIntervals(GetLineInterval(), extents);
    // Merging makes overlapping separators count once: 0..60 and 40..100 cover 100, not 120.
    MergeIntervals(extents, 0);
    return CalculateIntervalsLength(extents);
}

// The better of two factors. With white separators it rises from 1 at half the length to 4/3 at
// full length; without them, from 1 at 7/10 to 3. If black ones cover 85 percent and there are no
// white ones, the second gives 2 and wins over about 1.23.
Kst::rational CPageSimpleSplit::getParallelSeparatorsFactor() const {
    const int length = GetLineInterval().Length();
    Kst::Check(length >= 1);
    const auto getFactor = [&](bool withWhite, const Kst::rational& minShare, const Kst::rational& best) {
        const Kst::rational share(getSeparatorsCoverage(withWhite), length);
        return share < minShare ? Kst::rational(1) : InterpolateLinearly(minShare, 1, 1, best, share);
    };
    return std::max(
        getFactor(true, Kst::rational(1, 2), Kst::rational(4, 3)), getFactor(false, Kst::rational(7, 10), 3));
}

bool CPageSimpleSplit::isStrongCrossingSeparator(const CSeparatorVariant& separator) const {
    if (separator.IsWhite() || separator.IsGradient() || separator.GetQuality() < MinStrongSeparatorQuality)
        return false;
    // A strong separator keeps a tenth of the strip's length from both ends: on a line of 0..1000
    // it must lie within 100..900.
    const CShortInterval line = GetLineInterval();
    const int margin = line.Length() / 10;
    const CShortInterval extent = getExtentAlong(separator.GetRect());
    return extent.Begin >= line.Begin + margin && extent.End <= line.End - margin;
}

Kst::rational CPageSimpleSplit::getCrossingSeparatorsFactor() const {
    int strongCount = 0;
    int weakCount = 0;
    for (const CSeparatorVariant& separator : GetCrossingSeparators())
        (isStrongCrossingSeparator(separator) ? strongCount : weakCount)++;
    // The counts are capped to the size of the table. One strong and one weak separator give 1/3;
    // five weak ones are read as three and give 1/4.
    return CrossingFactors[std::min(strongCount, 2)][std::min(weakCount, 3)];
}

// Blends free width with full width, trusting the free width more the smaller it is. With a line
// spacing of 20 and a strip of 40, a free width of 30 weighs 1/2 and gives 35. A free width of 0
// weighs 11/12, so 1/12 of the strip is left, which rounds to 3. The separator factors are applied
// after that.
int CPageSimpleSplit::GetEffectiveWidth(bool ignoresCrossingObjects) const {
    const int lineSpacing = area.GetLineSpacing();
    Kst::Check(lineSpacing > 0);
    const int freeWidth = GetFreeWidth(ignoresCrossingObjects);
    const Kst::rational wideShare(3, 2); // of the free width to the line spacing
    const Kst::rational share(freeWidth, lineSpacing);
    const Kst::rational weight = share >= wideShare
        ? Kst::rational(1, 2)
        : InterpolateLinearly(wideShare, 0, Kst::rational(1, 2), Kst::rational(11, 12), share);
    const Kst::rational width = weight * freeWidth + (Kst::rational(1) - weight) * interval.Length();
    return (width * getCrossingSeparatorsFactor() * getParallelSeparatorsFactor()).Round();
}

// The width is measured in text heights or line spacings, whichever is smaller. Above 5 the
// quality is the best. From 1 to 5 it stays at 972, and below 1 it falls in a line to 921 at 0.
CQuality CPageSimpleSplit::CalculateQuality(bool ignoresCrossingObjects) const {
    const int unit = std::min(area.GetTextHeight(), area.GetLineSpacing());
    Kst::Check(unit > 0);
    const Kst::rational width(GetEffectiveWidth(ignoresCrossingObjects), unit);
    if (width > 5)
        return CQuality::BestQuality;
    const Kst::rational quality =
        InterpolateLinearly(1, 0, Kst::rational(95, 100), Kst::rational(9, 10), std::min(width, Kst::rational(1)));
    return (quality * 1024).Truncate();
}

Kst::rational InterpolateLinearly(const Kst::rational& x1, const Kst::rational& x2, const Kst::rational& y1,
    const Kst::rational& y2, const Kst::rational& x) {
    // Equal x values would divide by zero. x1 may be the larger one, and x isn't limited to the
    // range: outside it the line simply goes on, so callers limit x themselves.
    Kst::Check(!(x1 == x2));
    return y1 + (y2 - y1) * (x - x1) / (x2 - x1);
}

}
