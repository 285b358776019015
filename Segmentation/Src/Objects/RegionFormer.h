#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

// Makes the region of a block from the regions of the objects in it, its parts. The outline follows the parts in few
// steps, stays inside the base region and keeps out of the obstacles, that is of what other blocks hold. The parts
// themselves belong to the result as far as they lie in the base region.
//
//     const CRegionFormer former(area, resolution, lineHeight, wordRegions, otherRegions);
//     const Kst::CPtr<Image::IRegion> region = former.FormRegion();
//
// The arrays must outlive the former.
class CRegionFormer {
public:
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    // The base region must have pixels. Dents in the outline of the parts are filled up to a size that grows with the
    // line height; 0 or less: none is.
    CRegionFormer(const Image::IRegion* baseRegion, int resolution, int lineHeight, const CRegions& parts,
        const CRegions& obstacles);
    ~CRegionFormer();

    // Always a new region. The margin is room around the parts, in pixels. Obstacles that do not come near them may be
    // taken for their bounding rectangles.
    Kst::CPtr<Image::IRegion> FormRegion(int margin = 0, bool simplifyFarObstacles = false) const;

private:
    const Kst::CPtr<const Image::IRegion> baseRegion;
    const int resolution;
    const int lineHeight;
    const CRegions& parts;
    const CRegions& obstacles;

    Kst::CRect getPartsRect(int margin) const;
    int getMinDentDepth() const;
    CRegions collectObstacles(const Kst::CRect& rect) const;
    Kst::CPtr<Image::IRegion> uniteTouchingRegions(const CRegions& regions) const;
    Kst::CPtr<Image::IRegion> formOutline(const Kst::CRect& frame, const CRegions& nearObstacles, int margin) const;
    Kst::CPtr<Image::IRegion> finishRegion(
        Image::IRegion& region, const Image::IRegion& content, const Image::IRegion& obstacleArea) const;
};

}
