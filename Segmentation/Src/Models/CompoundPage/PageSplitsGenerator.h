#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageSplit.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// All ways to divide a page area that are worth a closer look: straight cuts, then those by a box of separators, then
// the corner that two separators cut off.
class CPageSplitsGenerator {
public:
    // The kinds are those that straight cuts leave whole, see `CSimpleSplitsGenerator`. The context and the area must
    // outlive the generator, and the area the splits.
    CPageSplitsGenerator(const CDocumentModelContext& context, const CPageArea& area, unsigned kinds)
        : context(context), area(area), kinds(kinds) {}

    // Replaces the content of `splits`.
    void Generate(Kst::CPointerArray<CPageSplit>& splits) const;

private:
    const CDocumentModelContext& context;
    const CPageArea& area;
    const unsigned kinds;
};

}
