#pragma once

#include "Finders/Pictures/Extraction/PictureCandidate.h"
#include "Finders/Pictures/Extraction/PicturesArea.h"

namespace Folian {

// Finds the texts inside a picture. Where a large word was read, light letters on dark are looked for as well.
void FetchPictureTexts(const CPicturesArea& area, const CPicturesEvidence& evidence, CPictureCandidate& candidate);

}
