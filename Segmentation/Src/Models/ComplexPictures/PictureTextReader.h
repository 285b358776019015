#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

// Finds the text on a picture and adds it: first what is dark on light, then what is light on dark. Words of the text areas
// and in tables of the picture are left out.
void ReadPictureText(const CComplexPicturesPage& page, CPictureRegion& picture);

}
