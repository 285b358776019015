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

// Finds the coloured and shaded areas behind text.
class CSolidLayersFinder {
public:
    explicit CSolidLayersFinder(Scrivo::IPageObjects* pageObjects);

    void FindLayers(const Image::IRegion* region, Kst::CArray<Kst::CPtr<Scrivo::IVectorPictureBlock>>& blocks);
};

}
