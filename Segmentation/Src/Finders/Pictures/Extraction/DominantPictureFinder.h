#pragma once

#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// The part of the area where most pixels of words, pictures and marks stand together; empty when there is none.
CSRect FindDominantPictureRect(const CPicturesArea& area);

}
