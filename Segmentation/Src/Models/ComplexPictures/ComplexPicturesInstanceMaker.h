#pragma once

#include "Models/ComplexPictures/ComplexPicturesDocumentModelInstance.h"
#include "Models/ComplexPictures/ComplexPicturesPage.h"

namespace Folian {

// Makes the instance of a page whose pictures and text areas are complete.
Kst::CPtr<CDocumentModelInstance> MakeComplexPicturesInstance(const CComplexPicturesPage& page);

}
