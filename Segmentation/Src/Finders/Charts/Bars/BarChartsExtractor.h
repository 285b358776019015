#pragma once

#include "Finders/Charts/Bars/BarChartFrameFinder.h"
#include "Finders/Charts/SpecialChartsExtractor.h"

namespace Folian {

struct CBarChartCandidate;

// Finds bar charts. Several finders look for bars, each in its own way. What they find is completed with more bars, a
// frame and axes; then the readings of one place compete.
class CBarChartsExtractor : public CSpecialChartsExtractor {
public:
    CBarChartsExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight);

protected:
    void CreateHypotheses() override;
    void GrowAndMergeCharts() override;
    bool ShouldMergeCharts(const CChart&, const CChart&) const override { return false; }
    bool IsBetterChart(const CChart& a, const CChart& b) const override;
    bool CanAddLine(const CLineFragment& line, const CChart& chart) const override;
    CQuality CalculateChartQuality(const CChart& chart) const override;
    CQuality CalculateTextBlockQuality(const CChart& chart, const CAdditionalTextBlock& block) const override;
    CQuality CalculateWordQuality(const CWordFragment& word, const CChart& chart) const override;

private:
    using CCandidates = Kst::CArray<CBarChartCandidate>;

    const bool isDigitalPage;
    Kst::CArray<const CRectangularObject*> largeImageAreas;

    void findBarsByRaster(const CCandidates& candidates);
    void findBarsBySeparators(const CCandidates& candidates);
    void findSolidBars(const CCandidates& candidates);
    void findThreeDimensionalBars(const CCandidates& candidates);
    void findOptimalBars(const CCandidates& candidates);
    Kst::CArray<CBarChartFrame> findThreeDimensionalFrames(const CCandidates& candidates) const;
    bool isMostlyBlack(const CSRect& rect) const;
    void completeChart(CBarChart& chart) const;
    bool restoreBars(CBarChart& chart) const;

    // BarChartQuality.cpp
    CQuality calculateMarginsQuality(const CBarChart& chart) const;
    CQuality calculateLabelsWidthQuality(const CBarChart& chart) const;
    CQuality calculateBarThicknessQuality(const CBarChart& chart) const;
    CQuality calculateAxesDistanceQuality(const CBarChart& chart) const;
    CQuality calculateBarLengthsQuality(const CBarChart& chart) const;
    CQuality calculateCategoryCoverageQuality(const CBarChart& chart) const;
    CQuality calculateEnclosingObjectsQuality(const CBarChart& chart) const;

    // BarChartTextQuality.cpp
    int calculateTextWeight(const CSRect& rect) const;
    CQuality calculateTextInBarsQuality(const CBarChart& chart) const;
    CQuality calculateTextBetweenBarsQuality(const CBarChart& chart) const;
    CQuality calculateUnexplainedTextQuality(const CBarChart& chart) const;
    CQuality calculateVerticalFitQuality(const CSRect& bar, const CSRect& rect) const;
    CQuality calculateLabelsQuality(const CBarChart& chart, const CAdditionalTextBlock& block) const;
    CQuality calculateLabelsBlockQuality(
        const CSRect& labelsRect, const CAdditionalTextBlock& block, int barWidth, bool isFirstSide) const;
    CQuality calculateLinesAlongBarsQuality(const CBarChart& chart, const CAdditionalTextBlock& block) const;
    bool isWordOnBar(const CSRect& rect, const CBarChart& chart) const;
    CQuality calculateWordPlacementQuality(const CSRect& rect, const CBarChart& chart) const;
    CQuality calculateSeparatorClusterQuality(const CSRect& rect, const CBarChart& chart) const;
    CQuality calculateThreeDimensionalWordQuality(const CSRect& rect, const CBarChart& chart) const;

    // BarChartDrawingQuality.cpp
    CQuality calculateBaseAlignmentQuality(const CBarChart& chart) const;
    bool isBarEdge(const CSRect& rect, const CBarChart& chart) const;
    CQuality calculateBarsSubstanceQuality(const CBarChart& chart) const;
    CQuality calculateBarSubstanceQuality(const CSRect& bar, bool isVertical) const;
    bool isBarSide(const CSRect& bar, const CSRect& rect, bool isVertical) const;
    CQuality calculateTextureQuality(const CSRect& rect) const;
    CQuality calculateStraySeparatorsQuality(const CBarChart& chart) const;
    bool isStraySeparator(const CSeparatorVariant& separator, const CBarChart& chart) const;
    CQuality calculateBaseLineCoverageQuality(const CBarChart& chart) const;
    bool hasFewOutlinedBars(const CBarChart& chart) const;
    CQuality calculateInvertedZonesQuality(const CBarChart& chart) const;
};

}
