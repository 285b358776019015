#pragma once

#include "Finders/Charts/Bars/AxisScaleFinder.h"

namespace Folian {

// Finds the axes that a bar chart lacks. Drawn lines come first, then the empty strips between the bars and their labels.
// Every place is rated by its shape and by how its labels fit the bars.
class CBarChartAxisFinder : private CDebugInfoLogger {
public:
    // All must outlive the finder; the lines may be null.
    CBarChartAxisFinder(const CBarChart& chart, const Scrivo::IPageObjects* pageObjects, const Image::IRegion* area,
        int textHeight, const CLineFragments* lines);

    // `axes` must be empty, and gets the sides that are found.
    bool FindAxes(CChartAxes& axes) const;

private:
    using CHypotheses = Kst::CArray<CAxisHypothesis>;

    const CBarChart& chart;
    const Scrivo::IPageObjects* const pageObjects;
    const IExtractedObjects* const objects;
    const Image::IRegion* const area;
    const CSRect areaRect;
    const int textHeight;
    const CLineFragments* const lines;
    const CSRect barsRect;
    const int resolution;

    bool isValueSide(int side) const;
    void findAxis(int side, bool isDrawn, CChartAxes& axes) const;
    CSRect getSearchRect(int side) const;
    void findLines(int side, CHypotheses& hypotheses) const;
    void addFrameSide(int side, CHypotheses& hypotheses) const;
    void findStrips(int side, CHypotheses& hypotheses) const;
    void collectObstacles(const CSRect& rect, Kst::CArray<CSRect>& obstacles) const;

    CQuality rate(const CAxisHypothesis& axis) const;
    CQuality calculateLabelsCoverage(const CAxisHypothesis& axis) const;
    CQuality calculateLengthQuality(const CAxisHypothesis& axis) const;
    CQuality calculateBaseQuality(const CAxisHypothesis& axis) const;
    CQuality calculateLineFit(const CAxisHypothesis& axis) const;
    CQuality calculateLabelsRegularity(const CAxisHypothesis& axis) const;
};

}
