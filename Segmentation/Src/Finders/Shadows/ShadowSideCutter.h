#pragma once

#include "Finders/Shadows/ShadowCommonStructures.h"

namespace Folian {

// Cuts one side of the document off along its objects. The border is a staircase with a step for each text height: in
// each step it parts the objects of the document from foreign ones, and it moves no farther than it must.
class CShadowSideCutter {
public:
    CShadowSideCutter(const Image::IRegion& analysedArea, const CShadowSearchContext& context,
        const CShadowFinderResult& result, int resolution);

    // What is left of the rectangle.
    Kst::CPtr<Image::IRegion> Cut(bool isLeft, const CSRect& rect) const;

private:
    struct CObjects;
    struct CStep {
        int X;
        int Top;
        int Bottom;
    };
    using CSteps = Kst::CArray<CStep>;

    const Image::IRegion& analysedArea;
    const CShadowSearchContext& context;
    const CShadowFinderResult& result;
    const int resolution;
    const Kst::CPtr<Image::IRegion> innerRegion;

    TShadowObjectStatus getStatus(const CRectangularArea& object) const;
    void sortObjects(CObjects& objects) const;
    bool isOnInvertedZones(const CWordFragment& word) const;
    bool findZoneStatus(const CInvertedZone& zone, const CObjects& objects, TShadowObjectStatus& status) const;
    Kst::CPtr<Image::IRegion> createObjectsRegion(
        const CObjects& objects, TShadowObjectStatus status, const CSRect& rect, bool withInnerAreas) const;
    void findSteps(bool isLeft, const Image::IRegion& document, const Image::IRegion& foreign, CSteps& steps) const;
};

}
