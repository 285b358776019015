#pragma once

#include "Finders/Paragraphs/TextBlockPart.h"
#include <Map.h>

namespace Image {
class IRegion;
}

namespace Folian::TextBlockBuilder {

// Gives regions to the parts whose rectangles other parts or foreign regions reach into. A part whose region falls apart
// is replaced by several at the end of the list. The others need no region.
class CTextBlockRegionCalculator {
public:
    using CRegions = Kst::CArray<Kst::CPtr<Image::IRegion>>;
    using CPartRegions = Kst::CMap<const CTextBlockPart*, Kst::CPtr<Image::IRegion>>;

    CTextBlockRegionCalculator(int resolution, const CRegions& foreignRegions);

    void CalculateRegions(CTextBlockParts& parts, CPartRegions& partRegions);

private:
    const int resolution;
    const CRegions& foreignRegions;
    Kst::CMap<const CTextBlockPart*, CRegions> cuts;

    void collectPartConflicts(const CTextBlockParts& parts);
    void collectForeignRegions(const CTextBlockParts& parts);
    void addLineCuts(const CTextBlockPart& part, const CTextBlockPart& other);
    CRegions selectCuts(const CTextBlockPart& part, const Image::IRegion& linesRegion);
};

}
