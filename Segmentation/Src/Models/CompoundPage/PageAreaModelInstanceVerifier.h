#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "PageArea.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Tells whether the reading of a page area is good enough, or whether the area rather has to be split. It knows how one
// column or a form goes wrong when it is read from an area of several parts.
class CPageAreaModelInstanceVerifier {
public:
    // Both must outlive the verifier. The text height of the area must be known.
    CPageAreaModelInstanceVerifier(const CDocumentModelContext& context, const CPageArea& area);

    bool Verify(const CDocumentModelInstance* instance) const; // null is not good

private:
    const CDocumentModelContext& context;
    const CPageArea& area;
    Scrivo::IPageObjects& page;
    const IExtractedObjects& extractedObjects;
    const int textHeight;
};

}
