#pragma once

#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

// The images of the source document that show something in the area, each as a word without text. Where several were taken
// for one thing, they are told apart.
Kst::CArray<Kst::CPtr<CWordFragment>> FindDocumentImages(const CComplexPicturesPage& page);

}
