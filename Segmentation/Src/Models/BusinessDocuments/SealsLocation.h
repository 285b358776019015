#pragma once

#include "Objects/Marks/SealSignatureDocumentModelObject.h"
#include <ProbabilityImage.h>

namespace Folian {

class CDocumentModelContext;
struct CObjectsLocationParams;

// Appends what a probability image of the page shows in the analysed area: signatures on that of handwriting, else seals.
void LocateSeals(const CDocumentModelContext& context, TProbabilityImageType type, const CObjectsLocationParams& params,
    CSealObjects& seals);

// Does any word of the analysed area, so high at least, look like handwriting?
bool HasHandwritingLikeWord(const CDocumentModelContext& context, int minHeight);

}
