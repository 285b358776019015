/*
 * Finds flow charts and rates them. The overrides of CSpecialChartsExtractor are the entry points.
 * Candidate boxes, outlines and zones are kept in three arrays, which the candidate steps fill and
 * clean before charts are built from them. The rating methods are const and leave those arrays
 * alone: CalculateChartQuality multiplies their results, so one worst factor sinks the whole
 * chart. Several of them need the text blocks of the chart and return the best quality until its
 * text is built.
 */
#pragma once

#include "Finders/Charts/SpecialChartsExtractor.h"
#include <SeparatorsBox.h>

namespace Folian {

class CFlowChart;
class CFlowChartElement;
class CInvertedZone;

// Finds boxes that are joined by lines. Boxes are drawn with separators, filled, or outlines that were taken for words.
class CFlowChartsExtractor : public CSpecialChartsExtractor {
public:
    CFlowChartsExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight);
    ~CFlowChartsExtractor();

protected:
    void CreateHypotheses() override;
    bool IsNearChart(const CChart& chart, const CSRect& rect) const override;
    bool ShouldMergeCharts(const CChart& a, const CChart& b) const override;
    void GetTextBarriers(const CChart& chart, Kst::CArray<CSRect>& barriers) const override;
    void FilterCharts(bool isBeforeTexts) override;
    CQuality CalculateChartQuality(const CChart& chart) const override;
    CQuality CalculateWordQuality(const CWordFragment& word, const CChart& chart) const override;

private:
    using CBoxes = Kst::CArray<CSeparatorsBox>;
    using CRects = Kst::CArray<CSRect>;

    // What may be an element of a chart; creation takes them out.
    CBoxes boxes; // by their tops
    // Raw pointers: the word fragments must outlive their stay in this array.
    Kst::CArray<const CWordFragment*> outlines;
    Kst::CArray<const CInvertedZone*> zones;

    // Candidates
    void findBoxes();
    void mergeDuplicateBoxes();
    bool isCompleteBox(const CSeparatorsBox& box) const;
    void removeCrowdedBoxes();
    CQuality calculateIsolationQuality(const CSRect& box) const;
    void collectOutlinesAndZones();
    bool isOutline(const CWordFragment& word) const;
    void cleanUpCandidates();
    bool isCoveredByWord(const CSRect& box) const;
    void removeNestedBoxes();
    bool hasWordBetween(const CSRect& larger, const CSRect& smaller) const;

    // Creation
    void completeChart(CFlowChart& chart);
    bool absorbOverlapping(CFlowChart& chart);
    bool addLinkedBoxes(CFlowChart& chart);
    bool isLinked(const CSRect& chart, const CSRect& box) const;
    bool hasConnector(const CSRect& gap, const CSRect& chart, const CSRect& box) const;
    bool isConnectorShape(const CWordFragment& word) const;

    // Quality
    struct CAttachment {
        // Best within 7 points of an object; from there it falls until 28 points, with EndFloor
        // joined in to soften the loss.
        CQuality Quality;
        // Holds an element or a text block, and is only compared by address to tell whether both
        // ends meet the same object.
        const void* Object = nullptr; // the nearest one, null when none is near
    };
    CAttachment calculateEndAttachment(const CFlowChart& chart, const CSPoint& end) const;
    CQuality calculateEndsQuality(const CFlowChart& chart, const CSPoint& first, const CSPoint& second) const;
    CQuality calculateElementQuality(const CFlowChart& chart, const CFlowChartElement& element) const;
    // The caller passes each pair once, and the method finds out itself which of the two is
    // larger.
    CQuality calculatePairQuality(const CFlowChartElement& a, const CFlowChartElement& b) const;
    CQuality calculateCoverageQuality(const CFlowChart& chart) const;
    CQuality calculateConnectorsQuality(const CFlowChart& chart) const;
    CQuality calculateCrossingLinesQuality(const CFlowChart& chart) const;
    CQuality calculateTextBoxesQuality(const CFlowChart& chart) const;
    CQuality calculateConnectionQuality(const CFlowChart& chart) const;
    // The same ink can appear twice, as a word and as a raster component, so callers should ask
    // whether some rectangle fits and not count them.
    CRects collectForeignInk(const CFlowChart& chart, const CSRect& rect) const;
    CQuality calculateOutsideTextQuality(const CFlowChart& chart) const;
    CQuality calculateElementTextsQuality(const CFlowChart& chart) const;
    // The text area is passed in because the caller also needs it as the weight of the element.
    CQuality calculateElementTextQuality(const CFlowChartElement& element, long long textArea) const;
    CQuality calculateUnderlinesQuality(const CFlowChart& chart) const;
    CQuality calculateHighlightQuality(const CFlowChart& chart) const;
    CQuality calculateXPicturesQuality(const CFlowChart& chart) const;

    // Words that are pieces of the drawing
    CQuality calculateThinStrokeQuality(const CWordFragment& word) const;
    CQuality calculateOpenStrokeQuality(const CWordFragment& word) const;
    bool findStrokeEnds(const CWordFragment& word, CSPoint& first, CSPoint& second) const;
    CQuality calculateSeparatorEndQuality(const CSRect& word) const;
};

}
