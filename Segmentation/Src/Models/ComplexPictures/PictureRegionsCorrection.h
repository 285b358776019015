#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

// What the text around the pictures says about them, once it is read.

// Gives places without good text to the nearest picture, if nothing lies between.
void GiveRectsToPictures(const Kst::CArray<CSRect>& rects, CComplexPicturesPage& page);

// Draws the outlines of the pictures anew, so that they keep out of the blocks of text. A picture may fall apart, or
// vanish when nothing is left of it.
void RedrawPictures(CComplexPicturesPage& page);

// Joins pictures that lie side by side with no text and no other picture between them. Those that come from different
// images of the source document stay apart.
void UnitePictures(CComplexPicturesPage& page);

}
