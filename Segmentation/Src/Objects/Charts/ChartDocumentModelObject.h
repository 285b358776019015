#pragma once

#include "Objects/CaptionedDocumentModelObject.h"

namespace Folian {

class CChart;
class CUnconstrainedText;

// A chart with the texts made from it and its captions.
class CChartDocumentModelObject : public CCaptionedDocumentModelObject {
public:
    // Rectangle and quality come with `UpdateRect`, which follows when all texts are there, and again after a caption is
    // set.
    static Kst::CPtr<CChartDocumentModelObject> Create(CChart* chart, Scrivo::IPageObjects* pageObjects);
    ~CChartDocumentModelObject() override;

    void AddText(CUnconstrainedText* text);
    void UpdateRect();

    // The same chart and texts, with copies of the captions.
    Kst::CPtr<CChartDocumentModelObject> Clone() const;

    CChart& GetChart() const { return *chart; }
    const CSRect& GetChartRect() const { return chartRect; } // without captions
    const Kst::CArray<Kst::CPtr<CUnconstrainedText>>& GetTexts() const { return texts; }
    CQuality GetQuality() const { return quality; }

private:
    Kst::CPtr<CChart> chart;
    CSRect chartRect;
    Kst::CArray<Kst::CPtr<CUnconstrainedText>> texts;
    CQuality quality;

    CChartDocumentModelObject(CChart* chart, Scrivo::IPageObjects* pageObjects);

    void onCaptionChanged() override {}
    void updateChartRect();
};

}
