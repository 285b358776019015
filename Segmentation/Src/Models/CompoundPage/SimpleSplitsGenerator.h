#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageSplit.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Proposes to cut a page area straight through, from side to side, wherever nothing stands.
class CSimpleSplitsGenerator {
public:
    // Objects of the kinds (bit k of the mask stands for the kind k of `TPageAreaObjectType`) are not cut; separators
    // always are. The context and the area must outlive the generator.
    CSimpleSplitsGenerator(const CDocumentModelContext& context, const CPageArea& area, unsigned kinds);

    // Appends the horizontal cuts from top to bottom, then the vertical ones from left to right.
    void Generate(Kst::CPointerArray<CPageSplit>& splits) const;

    // The columns between the rectangles, or the rows. `gaps` must be empty.
    static void FindGaps(const Kst::CArray<CSRect>& rects, bool isColumns, Kst::CArray<CShortInterval>& gaps);

private:
    const CDocumentModelContext& context;
    const CPageArea& area;
    const unsigned kinds;
    const int resolution; // dots per inch

    void getObjects(unsigned wantedKinds, const CSRect& rect, Kst::CArray<const CPageAreaObject*>& found) const;
    void collectObstacles(Kst::CArray<CSRect>& obstacles) const;
    void joinGaps(bool isVertical, Kst::CArray<CShortInterval>& gaps) const;
    bool shouldJoinGaps(bool isVertical, const CShortInterval& first, const CShortInterval& second) const;
};

}
