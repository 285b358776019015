#pragma once

#include "Finders/Paragraphs/TextBlockPart.h"
#include <Classification.h>

namespace Scrivo {
class IPageObjects;
}

namespace Folian {
class IExtractedObjects;
}

namespace Folian::TextBlockBuilder {

// Two lines of different parts, and all that may tell whether they belong to one text block. Registered as the features
// "TextBlockBuilderFeatures".
class CLinesDivisionFeaturesCalculator {
public:
    const IExtractedObjects& ExtractedObjects;
    const CTextStatistics& Statistics;
    const CTextBlockPartsContainer& Container;
    CLineFragment& FirstLine;
    CLineFragment& SecondLine;
    const CTextBlockPart& FirstPart;
    const CTextBlockPart& SecondPart;
    bool IsCjkPage;

    CObjectFeatures CalculateFeatures(const CFeaturesSet& set) const;
};

}
