#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CIndependentCellsAgglomerate;
class CSeparatorsBox;
class IPageRecognizer;

// Finds groups of framed cells that are no table. Of boxes that overlap only the largest is looked into.
class CIndependentCellsAgglomeratesExtractor {
public:
    // All three must be there.
    CIndependentCellsAgglomeratesExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer);
    ~CIndependentCellsAgglomeratesExtractor();

    CQuality MinQuality = 512; // this one is not enough yet

    void Extract(Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>>& agglomerates); // appends, the largest first

private:
    const Kst::CPtr<const Image::IRegion> area;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IPageRecognizer> recognizer;

    void collectBoxes(Kst::CArray<CSeparatorsBox>& boxes) const;
};

}
