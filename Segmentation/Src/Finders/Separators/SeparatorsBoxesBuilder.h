#pragma once

#include <Array.h>
#include <Object.h>
#include <RectangularAreasMap.h>
#include <SeparatorsBox.h>

namespace Image {
class IRegion;
}

namespace Folian {

class IExtractedObjects;
class ISeparatorsBoxesBuildingParams;

// Finds the boxes that separators frame in an area:
//
//     CSeparatorsBoxesBuilder builder(area, resolution, {}, {});
//     builder.GetParams().SetOpenBoxesAllowed(true);
//     builder.AddBlackSeparators(false, extractedObjects);
//     builder.BuildBoxes(boxes, nullptr);
//
// Pieces of a rule are joined to lines first, and lines that meet at their ends make a box.
class CSeparatorsBoxesBuilder {
public:
    using CObstacles = Kst::CArray<const CRectangularArea*>;

    // The pieces of a line are not joined across obstacles.
    CSeparatorsBoxesBuilder(
        const Image::IRegion* area, int resolution, const CObstacles& vertObstacles, const CObstacles& horzObstacles);
    ~CSeparatorsBoxesBuilder();

    ISeparatorsBoxesBuildingParams& GetParams() { return *params; }
    void SetParams(const ISeparatorsBoxesBuildingParams& newParams); // keeps a clone

    // These take the page's separators that meet the area, or only those that lie in it.
    void AddBlackSeparators(bool isInsideOnly, const IExtractedObjects& extractedObjects);
    void AddDottedSeparators(bool isInsideOnly, const IExtractedObjects& extractedObjects);
    void AddGradientSeparators(bool isInsideOnly, const IExtractedObjects& extractedObjects);

    // A separator is only taken when at least half of it lies in the area. White ones are not allowed.
    void AddBlackSeparator(const CBlackSeparator* separator);
    void AddDottedSeparator(const CDottedSeparator* separator);
    void AddGradientSeparator(const CGradientSeparator* separator);
    void AddSeparatorVariant(const CSeparatorVariant& separator);

    // May be called again with other parameters. The lines, which may be null, get the lines of separators that the boxes
    // were looked for among, horizontal ones first.
    void BuildBoxes(Kst::CArray<CSeparatorsBox>& boxes, Kst::CPointerArray<CSeparatorsBoxSide>* lines);

private:
    Kst::CPtr<ISeparatorsBoxesBuildingParams> params;
    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const int resolution;
    CRectangularAreasMapBody obstacles[2]; // by orientation of the lines, as the separators: 1 vertical
    Kst::CArray<CSeparatorVariant> separators[2];

    class CFreeSeparators;

    template <class T> void addSeparators(const CRectangularObjectsContainer<T>& container, bool isInsideOnly);
    void addSeparator(const CSeparatorVariant& separator, const Image::IRegion* freeShape);
    int toPixels(const Kst::rational& points) const;
    void makeLines(bool isVertical, int distance, Kst::CPointerArray<CSeparatorsBoxSide>& lines) const;
    bool joinToLine(CFreeSeparators& freeSeparators, bool isVertical, int distance, CSeparatorsBoxSide& line) const;
    bool canJoin(const CSRect& a, const CSRect& b, bool isVertical, int distance) const;
};

}
