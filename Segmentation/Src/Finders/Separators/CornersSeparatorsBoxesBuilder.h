#pragma once

#include <Array.h>

namespace Folian {

class CSeparatorsBox;
class CSeparatorVariant;

// Builds boxes out of separators that meet in corners.
class CCornersSeparatorsBoxesBuilder {
public:
    CCornersSeparatorsBoxesBuilder(const Kst::CArray<CSeparatorVariant>& horzSeparators,
        const Kst::CArray<CSeparatorVariant>& vertSeparators, int separatorsDistance, int cornersDistance,
        int resolution);

    void BuildBoxes(Kst::CArray<CSeparatorsBox>& boxes); // appends
};

}
