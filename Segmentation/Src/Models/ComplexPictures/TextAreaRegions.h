#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

class CRxycCoverage;

// Makes the text areas of a page from the blocks of text beside its pictures. Blocks that touch are joined, and boxes of
// separators hold together what is in them; dark on light and light on dark text get different areas. The areas keep out
// of pictures and of each other. The text region is the analysed area without the pictures.
void CreateTextAreas(const CRxycCoverage& coverage, const Image::IRegion& textRegion, CComplexPicturesPage& page);

}
