#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"
#include "Models/ComplexPictures/PictureSeeds.h"

namespace Folian {

// When most of the area is picture, its pictures become one: of the whole area, or up to the text beside them. The answer
// is whether they did.
bool JoinToSinglePicture(const CDroppedPictures& dropped, CComplexPicturesPage& page);

}
