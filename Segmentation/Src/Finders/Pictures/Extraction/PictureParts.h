#pragma once

#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// Takes the white between drawings out of the region of a picture when they stand far from each other, or when they are
// photos, which end where they end. The parts are pictures of their own then.
void PartPictures(
    const CPicturesArea& area, const CPicturesEvidence& evidence, const CSRect& rect, Image::IRegion& region);

}
