#pragma once

#include <Array.h>
#include <Rect.h>

namespace Image {
class IRegion;
}

namespace Folian {

class CSeparatorsBox;
class CSeparatorVariant;
class ISeparatorsBoxesBuildingParams;
class ITableHypothesesFinderParams;

// Tools of the analysis for other modules of the host. Every segmentation session offers them.
class ISegmentationSessionPrivate {
public:
    virtual void BuildSeparatorsBoxes(const Image::IRegion* region,
        const ISeparatorsBoxesBuildingParams& buildingParams, const Kst::CArray<CSeparatorVariant>& separators,
        Kst::CArray<CSeparatorsBox>& boxes) = 0;
    virtual void FindTableHypotheses(
        const Image::IRegion* region, const ITableHypothesesFinderParams& finderParams, Kst::CArray<CSRect>& rects) = 0;

protected:
    ~ISegmentationSessionPrivate() = default;
};

}
