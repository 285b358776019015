#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include <Errors.h>

namespace Folian::LegalPreprintedDocumentModelGenerator {

// What all parts of the search for a numbered page know.
class CContext : public CDocumentModelContext {
public:
    CContext(const CDocumentModelContext& context, int numberHeight)
        : CDocumentModelContext(context), numberHeight(numberHeight) {
        Kst::Check(numberHeight > 0);
    }

    int GetNumberHeight() const { return numberHeight; } // of a typical line number, in pixels

private:
    int numberHeight;
};

}
