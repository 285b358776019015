#pragma once

#include "Objects/Charts/Chart.h"
#include <Array.h>
#include <functional>
#include <LineFragment.h>
#include <Object.h>

namespace Image {
class IRegion;
}

namespace Scrivo {
class IPageObjects;
}

namespace Folian {

class CRasterComponent;
class IExtractedObjects;

// Finds the charts of one kind in an area. The extractor of a kind makes small hypotheses; here each grows over what
// belongs to it, those that meet become one, they get their text, and the good ones stay:
//
//     CFlowChartsExtractor extractor(area, pageObjects, lines, textHeight);
//     extractor.Extract();
//     ... extractor.GetCharts()
class CSpecialChartsExtractor {
public:
    using CCharts = Kst::CArray<Kst::CPtr<CChart>>;

    // The text lines of the area may be null. Its usual text height is in pixels, at least 1.
    CSpecialChartsExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight);
    ~CSpecialChartsExtractor();

    // Off: each line stays a text block of its own, for those who only ask where the charts are.
    void SetTextGrouping(bool value) { isTextGrouped = value; }

    void Extract(); // once

    const CCharts& GetCharts() const { return charts; }
    // All charts as they had grown, also those that were not good enough.
    const Kst::CArray<CSRect>& GetCandidateRects() const { return candidateRects; }

protected:
    const Kst::CPtr<Scrivo::IPageObjects> pageObjects;
    const Kst::CPtr<IExtractedObjects> extractedObjects;
    const int resolution;
    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const Kst::CPtr<CLineFragments> lines; // or null
    const int textHeight;
    const bool isStandardPage; // of letters that are read surely

    CCharts charts;
    Kst::CArray<const CRasterComponent*> largeComponents; // from 8 text heights on, by their smaller side
    Kst::CArray<const CRasterComponent*> mediumComponents; // from 3

    virtual void CreateHypotheses() = 0;
    virtual void GrowAndMergeCharts();
    virtual bool GrowChart(CChart& chart); // has its rectangle changed?
    virtual bool CanAddLine(const CLineFragment&, const CChart&) const { return true; }
    virtual bool IsNearChart(const CChart& chart, const CSRect& rect) const;
    virtual bool ShouldMergeCharts(const CChart& a, const CChart& b) const;
    virtual bool IsBetterChart(const CChart& a, const CChart& b) const { return a.GetQuality() > b.GetQuality(); }
    // Appends what no text block of the chart may run across.
    virtual void GetTextBarriers(const CChart& chart, Kst::CArray<CSRect>& barriers) const;

    // Before the text is built only separators and sizes count.
    virtual CQuality CalculateChartQuality(const CChart& chart) const;
    virtual CQuality CalculateTextBlockQuality(const CChart& chart, const CAdditionalTextBlock& block) const;
    // How surely a word of the chart is a part of the drawing.
    virtual CQuality CalculateWordQuality(const CWordFragment& word, const CChart& chart) const;

    // Drops bad charts. When the texts are there, also the worse of two that overlap.
    virtual void FilterCharts(bool isBeforeTexts);

    bool MergeOverlappingCharts(); // has any been merged?
    bool isInArea(const CSRect& rect) const;
    int getTextHeight(const CChart& chart) const; // that of the area when the chart has no text
    CQuality calculateWordSizeQuality(const CChart& chart, const CSRect& rect) const;

private:
    Kst::CArray<CSRect> candidateRects;
    bool isTextGrouped = true;

    void collectComponents();
    bool mergeCharts(CCharts& growingCharts);
    void rateCharts(bool isTextBuilt);
    void buildTexts();
    void markXPictures();
    bool isCoveredByXPictures(const CSRect& rect, CChart::CXPictures& images) const;

    CQuality calculateWordTextQuality(const CWordFragment& word) const;
    CQuality calculateWordShapeQuality(const CChart& chart, const CWordFragment& word) const;
    CQuality calculateSeparatorsQuality(const CChart& chart) const;
    template <class T>
    CQuality calculateCrossingQuality(
        const CChart& chart, const CRectangularObjectsContainer<T>& separators, CQuality floor) const;
    CQuality calculateSizeQuality(const CChart& chart) const;
};

// Of charts that overlap only the preferred one stays. The best come first.
void RemoveOverlappingCharts(CSpecialChartsExtractor::CCharts& charts,
    const std::function<bool(const CChart& a, const CChart& b)>& isFirstPreferred);

// How much of a separator lies in a chart that it runs out of; 0 beside the chart and along its border.
int CalculateSeparatorOverlap(const CSRect& chartRect, const CSRect& separatorRect, bool isVertical);

}
