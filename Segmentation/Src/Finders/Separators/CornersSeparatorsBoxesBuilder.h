#pragma once

#include <Array.h>
#include <RectangularAreasMap.h>
#include <SeparatorsBox.h>
#include <SeparatorsCorner.h>

namespace Folian {

// Builds boxes out of separators that meet in corners. One corner of a box may be open.
class CCornersSeparatorsBoxesBuilder {
public:
    // In pixels: how far apart the corners of a box are at least, and how far apart the ends that make a corner at
    // most.
    CCornersSeparatorsBoxesBuilder(const Kst::CArray<CSeparatorVariant>& horzSeparators,
        const Kst::CArray<CSeparatorVariant>& vertSeparators, int minCornersGap, int maxEndsDistance);
    ~CCornersSeparatorsBoxesBuilder();

    // Appends, the best one last. Of boxes that share a separator at parallel sides only the better one is taken. Where
    // too many separators cross there are none.
    void BuildBoxes(Kst::CArray<CSeparatorsBox>& boxes) const;

private:
    struct CCandidate;
    using CCandidates = Kst::CPointerArray<CCandidate>;

    // Separators of one direction, to be found by place.
    struct CSeparators {
        Kst::CArray<CSeparatorVariant> Variants;
        Kst::CArray<CRectangularArea> Places;
        CRectangularAreasMapBody Map;

        explicit CSeparators(const Kst::CArray<CSeparatorVariant>& variants);
    };

    const int minCornersGap;
    const CSeparators horzSeparators;
    const CSeparators vertSeparators;
    Kst::CPointerArray<CSeparatorsCorner> corners;
    CRectangularAreasMapBody cornersByType[4];

    bool findCandidates(TSeparatorsCornerType startType, CCandidates& candidates) const;
    bool areCornersOfBox(const CSeparatorsCorner& a, const CSeparatorsCorner& b) const;
    bool findSides(CCandidate& candidate) const;
};

}
