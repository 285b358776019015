/*
 * Holds the obstacles between which column gaps are sought, and the tests of how two of them lie.
 * A word is a rectangle unless it was given a region that is not one; all code relies on a null
 * region meaning the plain rectangle. The pixel test uses the shapes, the two tests of position
 * only the rectangles.
 */
#include "DivisionWord.h"

#include <RectTools.h>
#include <RegionTools.h>

namespace Folian {

// The body is the whole height until SetBodyBounds narrows it.
CDivisionWord::CDivisionWord(const CSRect& rect, TDivisionWordKind kind)
    : kind(kind), rect(rect), fullRect(rect), bodyTop(rect.Top), bodyBottom(rect.Bottom) {
}

CDivisionWord::CDivisionWord(const Image::IRegion& region, TDivisionWordKind kind)
    : kind(kind),
      rect(region.GetBoundingRect()),
      region(region.IsRectangular() ? nullptr : region.Copy()),
      fullRect(rect),
      bodyTop(rect.Top),
      bodyBottom(rect.Bottom) {
}

CDivisionWord::~CDivisionWord() = default;

Kst::CPtr<Image::IRegion> CDivisionWord::GetRegion() const {
    // No region is kept for a rectangle, so one is made at each call.
    return region != nullptr ? region : CreateRegion(rect);
}

void CDivisionWord::SetTextQuality(CQuality quality) {
    Kst::Check(kind == DWK_Text && quality.IsDefined());
    textQuality = quality;
}

void CDivisionWord::SetMarkQuality(CQuality quality) {
    Kst::Check(kind == DWK_Text && quality.IsDefined());
    markQuality = quality;
}

void CDivisionWord::SetBodyBounds(int top, int bottom) {
    // Keeps the body at least one row high, so that ratios to its height make sense.
    Kst::Check(kind == DWK_Text && rect.Top <= top && top < bottom && bottom <= rect.Bottom);
    bodyTop = top;
    bodyBottom = bottom;
}

bool DoWordsMeet(const CDivisionWord& a, const CDivisionWord& b) {
    // Shapes lie within their rectangles, so this settles most pairs without looking at regions.
    if (!DoRectsOverlap(a.GetRect(), b.GetRect()))
        return false;
    const Image::IRegion* const regionA = a.GetOwnRegion();
    const Image::IRegion* const regionB = b.GetOwnRegion();
    if (regionA != nullptr)
        return regionB != nullptr ? regionA->Intersects(*regionB) : regionA->IntersectsRect(b.GetRect());
    // The rectangles overlap here, so two plain ones are sure to meet.
    return regionB == nullptr || regionB->IntersectsRect(a.GetRect());
}

bool AreSideBySide(const CDivisionWord& a, const CDivisionWord& b) {
    // Words placed diagonally share neither rows nor columns and fail both this test and
    // AreStacked.
    return OverlapVertically(a.GetRect(), b.GetRect()) && !OverlapHorizontally(a.GetRect(), b.GetRect());
}

bool AreStacked(const CDivisionWord& a, const CDivisionWord& b) {
    return OverlapHorizontally(a.GetRect(), b.GetRect()) && !OverlapVertically(a.GetRect(), b.GetRect());
}

}
