#pragma once

#include <PageDescription.h>
#include <RectangularAreasMap.h>

#include <vector>

namespace Image {
class IImage;
}

namespace Folian {

// Finds for components the rectangle that they lie in.
class CComponentOwners {
public:
    explicit CComponentOwners(const std::vector<CSRect>& rects);

    // The index of the one that shares most of the component, which must be at least half, or -1.
    int Find(const CSRect& component) const;

private:
    std::vector<int> order; // by place, which the map answers faster from
    Kst::CArray<CRectangularArea> areas;
    CRectangularAreasMapBody map;
    mutable CAreasList found;
};

// The side of the largest speck in pixels. A word is always larger.
int GetMaxSpeckSide(int resolution);

// See `IPageBuilder::FitWordBoxes`.
void FitWordBoxes(Image::IImage& blackWhite, std::vector<Scrivo::CDescribedWord>& words);

}
