#pragma once

#include <Array.h>
#include <Object.h>
#include <SeparatorsBox.h>

namespace Image {
class IRegion;
}

namespace Folian {

class ISeparatorsBoxesBuildingParams;

// Finds the boxes that separators frame in an area:
//
//     CSeparatorsBoxesBuilder builder(area, resolution, {}, {});
//     builder.GetParams().SetOpenBoxesAllowed(true);
//     for (const CSeparatorVariant& separator : separators)
//         builder.AddSeparatorVariant(separator);
//     builder.BuildBoxes(boxes, nullptr);
class CSeparatorsBoxesBuilder {
public:
    using CObstacles = Kst::CArray<const CRectangularArea*>;

    // The pieces of a line are not joined across obstacles.
    CSeparatorsBoxesBuilder(
        const Image::IRegion* area, int resolution, const CObstacles& vertObstacles, const CObstacles& horzObstacles);
    ~CSeparatorsBoxesBuilder();

    ISeparatorsBoxesBuildingParams& GetParams() { return *params; }
    void SetParams(const ISeparatorsBoxesBuildingParams& newParams); // keeps a clone

    // Takes the separator when at least half of it lies in the area. White ones are not allowed.
    void AddSeparatorVariant(const CSeparatorVariant& separator);

    // May be called again with other parameters. The lines, which may be null, get the lines of separators that the boxes
    // were looked for among, horizontal ones first.
    void BuildBoxes(Kst::CArray<CSeparatorsBox>& boxes, Kst::CPointerArray<CSeparatorsBoxSide>* lines);

private:
    Kst::CPtr<ISeparatorsBoxesBuildingParams> params;
};

}
