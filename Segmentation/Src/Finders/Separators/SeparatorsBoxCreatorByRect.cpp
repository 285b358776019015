/*
 * Decides whether separators and page borders cover enough of a rectangle's perimeter to frame it.
 * The separators, taken from the page or handed in by the caller, are sorted into the four sides
 * by their distance from them. The covered lengths are then added up and compared with the wanted
 * share of the perimeter.
 */
#include "Finders/Separators/SeparatorsBoxCreatorByRect.h"
#include <climits>
#include <cstdlib>
#include <ExtractedObjects.h>
#include <PageObjectsSource.h>
#include <RectTools.h>
#include <TextExtents.h>

namespace Folian {

namespace {

// Answers the part of the rectangle that is too far from the sides that run along the separators.
CSRect getInnerRect(CSRect rect, bool isVertical, int distance) {
    // Shrinks the rectangle across the separators but not along them. With distance 10 and x from
    // 100 to 300, vertical separators get 110 to 290, and one that lies wholly in there is near
    // neither side.
    rect.InflateRect(isVertical ? -distance : 0, isVertical ? 0 : -distance);
    return rect;
}

}

CSeparatorsBoxCreatorByRect::CSeparatorsBoxCreatorByRect(Scrivo::IPageObjects* pageObjects, int distance)
    : pageObjects(pageObjects), distance(distance), alongSearchDistance(distance) {
}

CSeparatorsBoxCreatorByRect::~CSeparatorsBoxCreatorByRect() = default;

void CSeparatorsBoxCreatorByRect::SetMinPerimeterCoverage(const Kst::rational& share) {
    Kst::Check(share > 0 && share <= 1);
    minPerimeterCoverage = share;
}

void CSeparatorsBoxCreatorByRect::SetAlongSearchDistance(int value) {
    Kst::Check(value >= -1);
    alongSearchDistance = value;
}

void CSeparatorsBoxCreatorByRect::SetMaxBorderSides(int count) {
    Kst::Check(count >= 0 && count <= 4);
    maxBorderSides = count;
}

void CSeparatorsBoxCreatorByRect::SetSeparatorKinds(bool black, bool dotted, bool gradient) {
    withBlack = black;
    withDotted = dotted;
    withGradient = gradient;
}

bool CSeparatorsBoxCreatorByRect::CreateBox(const CSRect& rect, CSeparatorsBox& box) const {
    return hasKinds() && CreateBox(rect, collectSeparators(rect, false), collectSeparators(rect, true), box);
}

bool CSeparatorsBoxCreatorByRect::CreateBox(const CSRect& rect, const CSeparators& horzSeparators,
    const CSeparators& vertSeparators, CSeparatorsBox& box) const {
    // The constructor takes any distance, so it is checked here, before a side is filled.
    Kst::Check(distance >= 0 && alongSearchDistance >= -1);
    if (!hasKinds())
        return false;
    CSeparatorsBoxSide left;
    CSeparatorsBoxSide top;
    CSeparatorsBoxSide right;
    CSeparatorsBoxSide bottom;
    addToSides(rect, horzSeparators, false, top, bottom);
    addToSides(rect, vertSeparators, true, left, right);
    box.SetSides(left, top, right, bottom);
    box.Rect = rect.IsEmpty() ? CSRect() : rect;
    return isFramed(box);
}

CSeparatorsBoxCreatorByRect::CSeparators CSeparatorsBoxCreatorByRect::collectSeparators(
    const CSRect& rect, bool isVertical) const {
    const int along = alongSearchDistance == -1 ? SHRT_MAX : alongSearchDistance;
    const CSRect searchRect = InflatedRect(rect, isVertical ? distance : along, isVertical ? along : distance);
    CSeparators separators;
    CollectSeparatorVariants(*pageObjects->GetExtractedObjects(), searchRect, isVertical, withBlack, withDotted,
        withGradient, false, separators);
    return separators;
}

bool CSeparatorsBoxCreatorByRect::isKindWanted(const CSeparatorVariant& separator) const {
    // Separators given by the caller have not passed the search by kind, so the switches are
    // applied to them here. Kinds without a switch of their own are let through.
    switch (separator.GetKind()) {
    case SK_Black:
        return withBlack;
    case SK_Dotted:
        return withDotted;
    case SK_Gradient:
        return withGradient;
    default:
        return true;
    }
}

// Gives the separators to the sides that they are near. One that is near both belongs to the left or upper one.
void CSeparatorsBoxCreatorByRect::addToSides(const CSRect& rect, const CSeparators& separators, bool isVertical,
    CSeparatorsBoxSide& nearSide, CSeparatorsBoxSide& farSide) const {
    const CSRect innerRect = getInnerRect(rect, isVertical, distance);
    const CShortInterval sides = GetExtentAcross(rect, isVertical);
    const CShortInterval extentAlong = GetExtentAlong(rect, isVertical);
    for (const CSeparatorVariant& separator : separators) {
        Kst::Check(separator.IsVertical() == isVertical);
        const CSRect& separatorRect = separator.GetRect();
        if (!isKindWanted(separator) || separatorRect.IsEmpty() || innerRect.IncludesRect(separatorRect))
            continue;
        const CShortInterval along = GetExtentAlong(separatorRect, isVertical);
        // With a limit of 10 and a rectangle that begins at 100, a separator beginning at 90 stays
        // and one beginning at 89 is dropped.
        if (alongSearchDistance != -1 &&
            (extentAlong.Begin - along.Begin > alongSearchDistance ||
                along.End - extentAlong.End > alongSearchDistance))
            continue;
        const CShortInterval across = GetExtentAcross(separatorRect, isVertical);
        // The side is taken as an interval without length. The gap has to be smaller than the
        // distance: 9 pixels are near when it is 10, and 10 pixels are not.
        const auto isNear = [&](int side) { return CalculateGap(across.Begin, across.End, side, side) < distance; };
        if (isNear(sides.Begin))
            nearSide.Separators.Add(separator);
        else if (isNear(sides.End))
            farSide.Separators.Add(separator);
    }
    nearSide.RecalculateRect();
    farSide.RecalculateRect();
}

bool CSeparatorsBoxCreatorByRect::isFramed(const CSeparatorsBox& box) const {
    const CSRect pageRect = pageObjects->GetExtractedObjects()->GetPageRect();
    const CSRect& rect = box.Rect;
    int borderSides = 0;
    int length = box.CalculateCoveredLength();
    const auto addBorderSide = [&](int pageSide, int side, int sideLength) {
        // The halving drops the remainder: a distance of 9 gives 4, so sides up to 3 pixels from
        // the page border count. With a distance below 2 no side can lie on the border.
        if (std::abs(pageSide - side) >= distance / 2)
            return;
        borderSides++;
        length += sideLength;
    };
    addBorderSide(pageRect.Right, rect.Right, rect.Height());
    addBorderSide(pageRect.Left, rect.Left, rect.Height());
    addBorderSide(pageRect.Top, rect.Top, rect.Width());
    addBorderSide(pageRect.Bottom, rect.Bottom, rect.Width());
    // Both conditions have to hold. A rectangle of 200 by 100 has a perimeter of 600, so at 6/10
    // it needs 360 covered pixels: its two long sides in full are enough, one long and one short
    // side are not.
    return borderSides <= maxBorderSides && length >= minPerimeterCoverage * 2 * (rect.Width() + rect.Height());
}

}
