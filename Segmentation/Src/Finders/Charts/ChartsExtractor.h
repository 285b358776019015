#pragma once

#include "Objects/Charts/Chart.h"
#include <Array.h>
#include <LineFragment.h>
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
class CSpecialChartsExtractor;
class IPageRecognizer;

// Finds the charts of an area. Of charts that overlap one stays. What was found is kept as long as the page is analysed.
class CChartsExtractor {
public:
    // Without a recognizer all text of a chart counts as such. The flag only tells the searches of one caller from others.
    CChartsExtractor(const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, Scrivo::IPageInfo* pageInfo,
        IPageRecognizer* recognizer, bool cacheFlag);
    ~CChartsExtractor();

    void SetFindGraphicCharts(bool value) { setOption(1u << CT_Graphic, value); } // on at first, flow charts too
    void SetFindFlowCharts(bool value) { setOption(1u << CT_Flow, value); }
    void SetFindBarCharts(bool value) { setOption(1u << CT_Bar, value); } // off at first
    void SetCollectChartTexts(bool value) { areTextsCollected = value; }

    void Extract(Kst::CArray<Kst::CPtr<CChartDocumentModelObject>>& charts); // must be empty

private:
    using CCharts = Kst::CArray<Kst::CPtr<CChart>>;

    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<Scrivo::IPageInfo> pageInfo;
    const Kst::CPtr<IPageRecognizer> recognizer; // or null
    const bool cacheFlag;
    unsigned options = 1u << CT_Graphic | 1u << CT_Flow;
    bool areTextsCollected = false;

    // Found once, when they are needed.
    int textHeight = -1;
    Kst::CPtr<CLineFragments> rawLines; // null without words
    Kst::CPtr<CLineFragments> lines;

    void setOption(unsigned option, bool value) { options = value ? options | option : options & ~option; }
    CCharts findCharts();
    void prepare();
    Kst::CArray<CWordFragment*> collectWords() const;
    void buildLines();
    int measureTextHeight() const;
    void mergeCharts(const CCharts& newCharts, CCharts& charts) const;
    void addTexts(const Kst::CPointerArray<CAdditionalTextBlock>& blocks, CChartDocumentModelObject& object) const;
    bool isText(const CAdditionalTextBlock& block, int chartTextHeight) const;
    int measureRecognizedText(const CAdditionalTextBlock& block) const;
};

}
