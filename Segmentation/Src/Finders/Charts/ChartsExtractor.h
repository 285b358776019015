#pragma once

#include <Array.h>
#include <DebugInfoLogger.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageInfo;
class IPageObjects;
}

namespace Folian {

class CChartDocumentModelObject;
class IPageRecognizer;

class CChartsExtractorCache {
public:
    static void Create();
    static void Destroy();
};

// Finds the charts of an area.
class CChartsExtractor : private CDebugInfoLogger {
public:
    CChartsExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, Scrivo::IPageInfo* pageInfo,
        IPageRecognizer* recognizer, bool isVerticallyMirroredImage);
    ~CChartsExtractor() override;

    void SetFindGraphicCharts(bool value); // on at first, flow charts too
    void SetFindFlowCharts(bool value);
    void SetFindBarCharts(bool value); // off at first
    void SetCollectChartTexts(bool value);

    void Extract(Kst::CArray<Kst::CPtr<CChartDocumentModelObject>>& charts); // must be empty
};

}
