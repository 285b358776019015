#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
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
class IPageRecognizer;

// Finds groups of framed cells that are no table.
class CIndependentCellsAgglomeratesExtractor : private CDebugInfoLogger {
public:
    CIndependentCellsAgglomeratesExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, IPageRecognizer* recognizer);
    ~CIndependentCellsAgglomeratesExtractor() override;

    CQuality MinQuality = 512;

    void Extract(Kst::CArray<Kst::CPtr<CIndependentCellsAgglomerate>>& agglomerates); // appends
};

}
