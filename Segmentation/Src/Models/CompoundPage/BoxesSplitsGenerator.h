#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "PageSplit.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// Proposes to divide a page area by the only box of separators in it: the inside becomes a part, and so does each piece
// outside, if there is something. What lies on opposite sides of the box is not torn apart.
class CBoxesSplitsGenerator {
public:
    // Both must outlive the generator.
    CBoxesSplitsGenerator(const CDocumentModelContext& context, const CPageArea& area);

    // Appends at most one split.
    void Generate(Kst::CPointerArray<CPageSplit>& splits) const;

private:
    struct CCrossedSides {
        bool IsLeft = false;
        bool IsTop = false;
        bool IsRight = false;
        bool IsBottom = false;

        bool HasAny() const { return IsLeft || IsTop || IsRight || IsBottom; }
        bool HasOpposite() const { return (IsLeft && IsRight) || (IsTop && IsBottom); }
    };

    const CDocumentModelContext& context;
    const CPageArea& area;
    const int resolution; // dots per inch

    void getObjects(const CSRect& rect, Kst::CArray<const CPageAreaObject*>& found) const;
    CCrossedSides findCrossedSides(const CSeparatorsBox& box) const;
    CQuality calculateCutQuality(const CSeparatorsBox& box, const CSRect& cutRect, const Image::IRegion& inside,
        const CCrossedSides& sides) const;
    CQuality rateVerticalCut(const CSeparatorsBox& box, const CSRect& cutRect, int cutSide, int boxSide) const;
    CQuality rateHorizontalCut(
        const CSeparatorsBox& box, const CSRect& cutRect, const Image::IRegion& inside, int cutSide, int boxSide) const;
    CQuality rateCutLine(const CPageAreaObject& line, const CSRect& cutRect) const;
};

}
