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

// Finds handwriting where a network saw it.
class CDnnBasedHandwrittenMarkExtractor {
public:
    explicit CDnnBasedHandwrittenMarkExtractor(Scrivo::IPageObjects* pageObjects);
    ~CDnnBasedHandwrittenMarkExtractor();

    // Replaces what is in `marks`. Three quarters of a word must lie in the area.
    void Extract(const Image::IRegion* area, Kst::CArray<Kst::CPtr<CHandwrittenMarkDocumentModelObject>>& marks);

private:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
};

}
