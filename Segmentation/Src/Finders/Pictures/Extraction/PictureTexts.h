#pragma once

#include "Finders/Pictures/Extraction/PicturesArea.h"
#include "Objects/Pictures/PictureDocumentModelObject.h"

namespace Folian {

// The search for the texts inside a picture, which may run when the area is gone. Where a large word was read, light
// letters on dark are looked for as well.
std::function<CPictureDocumentModelObject::CInnerObjects()> MakePictureTextsSearch(
    const CPicturesArea& area, const CPicturesEvidence& evidence, const CSRect& pictureRect);

}
