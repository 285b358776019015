#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

// What looked like a picture at first and then did not.
struct CDroppedPictures {
    int Count = 0;
    long long Area = 0;
};

// Finds the rough outlines of pictures in the area, connected ones, the largest first: of large components and of patches
// of specks. Text and what only follows the border of the area are left out.
Kst::CArray<Kst::CPtr<Image::IRegion>> FindPictureSeeds(const CComplexPicturesPage& page, CDroppedPictures& dropped);

}
