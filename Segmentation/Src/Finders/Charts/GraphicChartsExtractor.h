/*
 * Declares the extractor that fits the search for graphic charts into the steps of
 * CSpecialChartsExtractor. The overrides propose charts, grow and merge them, and rate both charts
 * and words; the private methods supply the tests behind these steps. The const methods only
 * judge, whereas locateAxes changes the chart it is given.
 */
#pragma once

#include "Finders/Charts/SpecialChartsExtractor.h"

namespace Folian {

class CBlackSeparator;
class CGraphicChart;
struct CChartAxis;

// Finds line art over axes. It starts from large marks with thin strokes.
class CGraphicChartsExtractor : public CSpecialChartsExtractor {
public:
    CGraphicChartsExtractor(
        const Image::IRegion* area, Scrivo::IPageObjects* pageObjects, CLineFragments* lines, int textHeight);

protected:
    void CreateHypotheses() override;
    void GrowAndMergeCharts() override;
    bool ShouldMergeCharts(const CChart& a, const CChart& b) const override;
    CQuality CalculateChartQuality(const CChart& chart) const override;
    CQuality CalculateWordQuality(const CWordFragment& word, const CChart& chart) const override;

private:
    // Set once by the constructor. It decides whether words are judged by type and size or by
    // their raster.
    const bool isDigitalPage;

    bool isSeedWord(const CWordFragment& word) const;
    bool isCrossedByLongSeparator(const CWordFragment& word) const;
    // Gives the worst quality for a word that is inverted or has no usable raster data.
    CQuality calculateThinStrokeQuality(const CWordFragment& word, int maxThickness) const;
    bool isSeedComponent(const CRasterComponent& component) const;
    bool isLineArt(const CRasterComponent& component) const;
    bool isFreeOfText(const CSRect& rect) const;
    void locateAxes(CGraphicChart& chart);
    CQuality calculateGraphicWordQuality(const CWordFragment& word, const CChart& chart) const;

    // The factors of the quality
    CQuality calculateTextLinesQuality(const CGraphicChart& chart) const;
    CQuality calculateAxesQuality(const CGraphicChart& chart) const;
    // The side is an index into the array of axes, such as CS_Left; a side without an axis is
    // never crossed.
    bool isAxisCrossed(const CGraphicChart& chart, int side) const;
    CQuality calculateObjectsSpanQuality(const CGraphicChart& chart) const;
    CQuality calculateFreeTextQuality(const CGraphicChart& chart) const;
    CQuality calculateInvertedZonesQuality(const CGraphicChart& chart) const;
    CQuality calculateFramedTextQuality(const CGraphicChart& chart) const;
    CSRect findSeparatorsFrame(const CGraphicChart& chart) const; // empty when there is none
    CQuality calculateCutWordsQuality(const CGraphicChart& chart) const;
    CQuality calculateUnderlinesQuality(const CGraphicChart& chart) const;
    CQuality calculateUnderlinedTextQuality(const CBlackSeparator& separator) const; // undefined without such text
    CQuality calculateXPicturesQuality(const CGraphicChart& chart) const;
    // Asked only about words that are X pictures.
    bool isConfidentXPicture(const CWordFragment& word) const;
};

}
