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

class CProbabilityImage;
class CSealSignatureDocumentModelObject;

// Finds the seals of a page on its probability image: each place that is surely a seal grows to all around it that may
// still belong to it.
class CSealsExtractor {
public:
    explicit CSealsExtractor(Scrivo::IPageObjects* pageObjects);
    ~CSealsExtractor();

    // Within the area, or on the whole page when it is null. Each seal is a rectangle. Empties the array first.
    void Extract(const Image::IRegion* area, Kst::CArray<Kst::CPtr<CSealSignatureDocumentModelObject>>& seals) const;

private:
    using CParts = Kst::CArray<Kst::CPtr<Image::IRegion>>;

    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;

    CParts findParts(const CProbabilityImage& image, int threshold, const Image::IRegion* area) const;
};

}
