/*
 * Keeps a cut as a list of parts and derives its rectangle, kinds, position and common band from
 * them. The constructors and each method that changes the parts end in recalculateGeometry, which
 * sorts the parts along the cut and works out all these values anew, so a position set by hand is
 * lost there. The queries pick parts by their kind bits and rely on that order and on the united
 * kinds being up to date.
 */
#include "Objects/Tables/SplitPoint.h"

#include <algorithm>
#include <climits>
#include <Errors.h>
#include <IntervalTools.h>
#include <Rational.h>

namespace Folian {

CSplitPoint::CSplitPoint(bool isVertical, const CSplitPointPart& part) : isVertical(isVertical) {
    AddPart(part);
}

CSplitPoint::CSplitPoint(bool isVertical, const Kst::CArray<CSplitPointPart>& parts)
    : isVertical(isVertical), parts(parts) {
    recalculateGeometry();
}

CSplitPoint::CSplitPoint(bool isVertical, const CSRect& rect, unsigned kind)
    : CSplitPoint(isVertical, CSplitPointPart{rect, kind}) {
}

CSRect CSplitPoint::GetPartsRect(unsigned kinds) const {
    CSRect rect;
    for (const CSplitPointPart& part : parts) {
        // A part of kind SPK_None has no bit set and so matches no set of kinds; it counts only in
        // the rectangle of the whole cut.
        if ((part.Kind & kinds) != 0)
            rect.UnionRect(part.Rect);
    }
    return rect;
}

// Adds up what the parts share with the interval until the rounded threshold is reached. From 0 to
// 100 with a share of 3/4 the threshold is 75: parts from 0 to 50 and from 40 to 70 give 50 + 30 =
// 80, which is enough. An interval without length gives false, since nothing overlaps it.
bool CSplitPoint::CoversInterval(int from, int to, const Kst::rational& share, unsigned kinds) const {
    if ((partKinds & kinds) == 0)
        return false;
    const int threshold = ((to - from) * share).Round();
    int total = 0;
    for (const CSplitPointPart& part : parts) {
        if ((part.Kind & kinds) == 0)
            continue;
        const CShortInterval extent = getExtentAlong(part.Rect);
        const int overlap = std::min<int>(to, extent.End) - std::max<int>(from, extent.Begin);
        if (overlap <= 0)
            continue;
        total += overlap;
        if (total >= threshold)
            return true;
    }
    return false;
}

bool CSplitPoint::HasPartsOutside(int from, int to, unsigned kinds) const {
    if ((partKinds & kinds) == 0)
        return false;
    for (const CSplitPointPart& part : parts) {
        const CShortInterval extent = getExtentAlong(part.Rect);
        if ((part.Kind & kinds) != 0 && (extent.Begin < from || extent.End > to))
            return true;
    }
    return false;
}

void CSplitPoint::GetCoveredIntervals(unsigned kinds, Kst::CArray<CShortInterval>& intervals) const {
    intervals.DeleteAll();
    if ((partKinds & kinds) == 0)
        return;
    for (const CSplitPointPart& part : parts) {
        const CShortInterval extent = getExtentAlong(part.Rect);
        if ((part.Kind & kinds) != 0 && !extent.IsEmpty())
            intervals.Add(extent);
    }
    // The parts are already sorted by where they begin, so the intervals arrive in the order that
    // this merge needs.
    MergeSortedIntervals(intervals, 0);
}

void CSplitPoint::AddPart(const CSplitPointPart& part) {
    parts.Add(part);
    recalculateGeometry();
}

void CSplitPoint::Merge(const CSplitPoint& other) {
    Kst::Check(isVertical == other.isVertical);
    // Must come before recalculateGeometry, which widens the rectangle to both cuts and would give
    // this one too much weight.
    quality = CQuality::CombineQualities(
        quality, getExtentAlong(GetRect()).Length(), other.quality, getExtentAlong(other.GetRect()).Length());
    parts.Append(Kst::CArray<CSplitPointPart>(other.parts));
    recalculateGeometry();
}

void CSplitPoint::Offset(int dx, int dy) {
    for (CSplitPointPart& part : parts)
        part.Rect.OffsetRect(dx, dy);
    recalculateGeometry();
}

CQuality CSplitPoint::CombinePartQualities(
    bool isVertical, const Kst::CArray<CQuality>& qualities, const Kst::CArray<CSRect>& rects) {
    Kst::Check(qualities.Size() == rects.Size());
    Kst::CFastArray<CQualityPerPiece, 16> pieces;
    for (int i = 0; i < rects.Size(); i++)
        pieces.Add({qualities[i], GetExtentAlong(isVertical, rects[i]).Length()});
    return CQuality::CombineQualities(pieces);
}

void CSplitPoint::recalculateGeometry() {
    parts.QuickSort([this](const CSplitPointPart& a, const CSplitPointPart& b) {
        return getExtentAlong(a.Rect).Begin < getExtentAlong(b.Rect).Begin;
    });

    CSRect bounds;
    partKinds = 0;
    // The band starts as wide as coordinates can be and each part narrows it. Vertical parts at x
    // 10 to 14 and 12 to 18 leave 12 to 14; parts at 10 to 12 and 15 to 18 leave 15 to 12, which
    // is empty and becomes all 0 below.
    int bandBegin = SHRT_MIN;
    int bandEnd = SHRT_MAX;
    // Begin + End is twice the centre, which saves the half that an integer centre would lose.
    // Drawn parts of length 30 across 10 to 12 and length 10 across 14 to 16 give (30 * 22 + 10 *
    // 30) / 40 = 24, so position 12.
    long long weightedCentres = 0; // doubled
    long long explicitLength = 0;
    for (const CSplitPointPart& part : parts) {
        const CShortInterval across = GetExtentAcross(isVertical, part.Rect);
        bounds.UnionRect(part.Rect);
        partKinds |= part.Kind;
        bandBegin = std::max<int>(bandBegin, across.Begin);
        bandEnd = std::min<int>(bandEnd, across.End);
        if ((part.Kind & ExplicitKinds) != 0) {
            const int length = getExtentAlong(part.Rect).Length();
            weightedCentres += static_cast<long long>(length) * (across.Begin + across.End);
            explicitLength += length;
        }
    }
    SetRect(bounds);

    const CShortInterval boundsAcross = GetExtentAcross(isVertical, bounds);
    // The length is also 0 when the drawn parts have no extent along the cut; the middle of the
    // rectangle then avoids a division by zero.
    const long long doubledPosition =
        explicitLength != 0 ? weightedCentres / explicitLength : boundsAcross.Begin + boundsAcross.End;
    position = static_cast<short>(doubledPosition / 2);

    commonBand = isVertical ? CSRect(bandBegin, bounds.Top, bandEnd, bounds.Bottom)
                            : CSRect(bounds.Left, bandBegin, bounds.Right, bandEnd);
    if (commonBand.IsEmpty())
        commonBand = CSRect();
}

// Compares all but the common band and the kinds, which follow from the parts.
bool CSplitPoint::IsEqual(const CSplitPoint& other) const {
    return GetRect() == other.GetRect() && isVertical == other.isVertical && position == other.position &&
        quality == other.quality && std::equal(parts.begin(), parts.end(), other.parts.begin(), other.parts.end());
}

// Arrays of different sizes are unequal. No entry may be null, as the cuts themselves are compared
// and not the pointers.
bool AreSplitPointArraysEqual(
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& first, const Kst::CArray<Kst::CPtr<CSplitPoint>>& second) {
    return std::equal(first.begin(), first.end(), second.begin(), second.end(),
        [](const Kst::CPtr<CSplitPoint>& a, const Kst::CPtr<CSplitPoint>& b) { return a->IsEqual(*b); });
}

bool IsSortedByPosition(const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) {
    for (int i = 1; i < splitPoints.Size(); i++) {
        if (splitPoints[i - 1]->GetPosition() > splitPoints[i]->GetPosition())
            return false;
    }
    return true;
}

void SortSplitPointsByPosition(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) {
    splitPoints.QuickSort(Kst::AscendingPtrByMethod<CSplitPoint, int, &CSplitPoint::GetPosition>());
}

}
