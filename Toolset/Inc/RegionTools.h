#pragma once

#include <Array.h>
#include <Region.h>

namespace Folian {

class CRegionObject;

// Regions are made and combined here; the regions given stay as they are unless they are changed in place.

Kst::CPtr<Image::IRegion> CreateRegion(); // empty
Kst::CPtr<Image::IRegion> CreateRegion(const Kst::CRect& rect);
Kst::CPtr<Image::IRegion> CreateRegionFromRects(const Kst::CArray<Kst::CRect>& rects);
Kst::CPtr<Image::IRegion> CreateRegionFromRects(const Kst::CArray<CSRect>& rects);

Kst::CPtr<Image::IRegion> IntersectRegions(const Image::IRegion& a, const Image::IRegion& b);
Kst::CPtr<Image::IRegion> UniteRegions(const Image::IRegion& a, const Image::IRegion& b);
// The union, with a rectangle that joins the regions across the gap when they have no common pixel.
Kst::CPtr<Image::IRegion> ConnectRegions(const Image::IRegion& a, const Image::IRegion& b);

// Answers for each row of the region the span from x to its first pixel, or from its last pixel to x.
Kst::CPtr<Image::IRegion> CreateLeftFillRegion(short x, const Image::IRegion& region);
Kst::CPtr<Image::IRegion> CreateRightFillRegion(const Image::IRegion& region, short x);

// These go by the shape of the object, that is its rectangle unless it has a free one.
bool IsObjectInsideRegion(const CRegionObject& object, const Image::IRegion& region);
bool DoesObjectIntersectRegion(const CRegionObject& object, const Image::IRegion& region);
long long GetObjectAreaInRegion(const CRegionObject& object, const Image::IRegion& region);
long long GetObjectAreaInRect(const CRegionObject& object, const CSRect& rect);

// Replaces the content of `rects` by the region's rectangles.
void GetRegionRects(const Image::IRegion& region, Kst::CArray<CSRect>& rects);

// These change the region in place.
void NormalizeRegion(Image::IRegion& region); // its rectangles in normal form, the same pixels
void SimplifyRegion(Image::IRegion& region); // every row filled from its first to its last pixel
void FillRegionHoles(Image::IRegion& region);

int CountRegionComponents(const Image::IRegion& region);

// Do more than `maxRows` successive rows have a gap wider than `maxGap`?
bool HasWideRowGaps(const Image::IRegion& region, int maxGap, int maxRows);

}
