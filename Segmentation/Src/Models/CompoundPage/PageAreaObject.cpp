/*
 * Works out which shape an object of the page has within the clip of an area, and checks that
 * shape when an area object is built from it. The GetShapeInArea overloads either return the full
 * rectangle uncut or pass a rectangle and an optional region to cutToArea. A shape carries a
 * region only if it is not rectangular, and null means that the rectangle is the whole shape.
 * makeShape sets up this rule and the constructor insists on it.
 */
#include "PageAreaObject.h"

#include <Errors.h>
#include <RegionTools.h>

namespace Folian::CompoundPageDocumentModelGenerator {

namespace {

bool isRectInside(const CPageAreaClip& clip, const CSRect& rect) {
    return clip.GetRect().IncludesRect(rect) && clip.GetRegion().ContainsRect(rect);
}

// An empty region fails the Check, so an object has to overlap the clip before it is cut.
CPageAreaShape makeShape(const Kst::CPtr<const Image::IRegion>& region) {
    Kst::Check(!region->IsEmpty());
    return {CSRect(region->GetBoundingRect()), region->IsRectangular() ? nullptr : region};
}

// The region may be null. The cheap tests of rectangles come first, as most objects lie well inside.
CPageAreaShape cutToArea(const CPageAreaClip& clip, const CSRect& rect, const Image::IRegion* region) {
    if (region == nullptr) {
        if (isRectInside(clip, rect))
            return {rect, nullptr};
        return makeShape(IntersectRegions(*CreateRegion(rect), clip.GetRegion()));
    }
    // The rectangle stands in for the region in the quick test below, which holds only if it is
    // exactly its bounding box.
    Kst::Check(CSRect(region->GetBoundingRect()) == rect);
    if (isRectInside(clip, rect) || clip.GetRegion().ContainsRegion(*region))
        return makeShape(region);
    return makeShape(IntersectRegions(*region, clip.GetRegion()));
}

CPageAreaShape cutFreeShapeToArea(const CPageAreaClip& clip, const CRegionObject& object) {
    return cutToArea(clip, object.GetRect(), object.HasFreeShape() ? object.GetOwnRegion() : nullptr);
}

}

CPageAreaObject::CPageAreaObject(const CPageAreaShape& shape) : CRectangularArea(shape.Rect), region(shape.Region) {
    Kst::Check(!shape.Rect.IsEmpty());
    Kst::Check(region == nullptr || (!region->IsRectangular() && CSRect(region->GetBoundingRect()) == shape.Rect));
}

// A rectangular object stores no region, so one is created anew on each call.
Kst::CPtr<const Image::IRegion> CPageAreaObject::GetRegion() const {
    return region != nullptr ? region : Kst::CPtr<const Image::IRegion>(CreateRegion(GetRect()));
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CLineFragment& line) {
    // Only a line of a single word is cut, by the word's own region. A line of several words keeps
    // its full rectangle, even where it crosses the clip.
    const Kst::CArray<Kst::CPtr<CWordFragment>>& words = line.GetWordFragments();
    if (words.Size() != 1 || words[0] == nullptr)
        return {line.GetRect(), nullptr};
    return cutToArea(clip, words[0]->GetRect(), words[0]->GetOwnRegion());
}

CPageAreaShape GetShapeInArea(const CPageAreaClip&, const CChartDocumentModelObject& chart) {
    return {chart.GetRect(), nullptr};
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CPictureDocumentModelObject& picture) {
    // A rectangular region is passed on as null, which lets cutToArea work with the rectangle
    // alone.
    const Image::IRegion& region = *picture.GetPictureRect().Region; // without the captions
    return cutToArea(clip, CSRect(region.GetBoundingRect()), region.IsRectangular() ? nullptr : &region);
}

CPageAreaShape GetShapeInArea(const CPageAreaClip&, const CSeparatorsBox& box) {
    return {box.Rect, nullptr};
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CRectangularObject& object) {
    return cutToArea(clip, object.GetRect(), nullptr);
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CInvertedZone& zone) {
    return cutFreeShapeToArea(clip, zone);
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CTextureArea& texture) {
    return cutFreeShapeToArea(clip, texture);
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CSeparatorVariant& separator) {
    return cutToArea(clip, separator.GetRect(), nullptr);
}

CPageAreaShape GetShapeInArea(const CPageAreaClip& clip, const CAdditionalTextBlock& block) {
    return cutToArea(clip, block.GetRect(), block.HasOwnRegion() ? block.GetRegion().Ptr() : nullptr);
}

}
