#pragma once

#include <Array.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CHandwrittenMarkDocumentModelObject;

// Finds the handwriting of an area.
class CHandwrittenMarksExtractor {
public:
    CHandwrittenMarksExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects);
    ~CHandwrittenMarksExtractor();

    // Set before `Extract`.
    bool FindHandwriting = false;
    bool UseNetwork = false;

    // With both options `marks` becomes what a network saw in the area. Otherwise marks outside the excluded area, where
    // printed text and other known objects lie, are appended.
    void Extract(
        const Image::IRegion* excludedArea, Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks);

private:
    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
};

}
