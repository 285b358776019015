#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"
#include "PageArea.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Reads parts of a page with ordinary models and tells which of two readings is better.
class CPageAreaAnalyzer {
public:
    explicit CPageAreaAnalyzer(const CDocumentModelContext& context) : context(context) {}

    // The best reading of the region by one of the models, or null.
    Kst::CPtr<CDocumentModelInstance> Analyze(const Image::IRegion& region, unsigned models) const;

    // Replaces the reading of the area when the models find a better one. Did they?
    bool AnalyzeArea(CPageArea& area, unsigned models) const;

    bool IsSecondBetter(
        const Image::IRegion& region, CDocumentModelInstance& first, CDocumentModelInstance& second) const;

private:
    const CDocumentModelContext context;
};

}
