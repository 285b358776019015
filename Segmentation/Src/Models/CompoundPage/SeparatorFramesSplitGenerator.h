#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageSplit.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Proposes to cut off the corner of a page area that two separators enclose. With several such corners it is unclear
// which one comes first: none is proposed.
class CSeparatorFramesSplitGenerator {
public:
    // Both must outlive the generator.
    CSeparatorFramesSplitGenerator(const CDocumentModelContext& context, const CPageArea& area);

    // Appends at most one split.
    void Generate(Kst::CPointerArray<CPageSplit>& splits) const;

private:
    const CPageArea& area;
    const IExtractedObjects& extractedObjects;

    Kst::CPtrOwner<CPageSplit> createSplit(const CCornerSeparatorsFrame& frame) const;
    bool isAnyObjectCut(const Image::IRegion& corner) const;
};

}
