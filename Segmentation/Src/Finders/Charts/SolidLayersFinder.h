#pragma once

#include <Array.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
class IVectorPictureBlock;
}

namespace Folian {

// Finds the areas of a page that are filled with one colour: panels, shaded boxes, dark rectangles. Boxes in the colour
// of the paper are none.
class CSolidLayersFinder {
public:
    explicit CSolidLayersFinder(Scrivo::IPageObjects* pageObjects);

    // Replaces the content of `blocks` by a new block for each area that meets the region, or for all without a region.
    void FindLayers(const Image::IRegion* region, Kst::CArray<Kst::CPtr<Scrivo::IVectorPictureBlock>>& blocks) const;

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
};

}
