#pragma once

#include "Finders/Charts/Bars/AxisScaleFinder.h"

namespace Folian {

// Finds the axes that a bar chart lacks. Drawn lines come first, then the empty strips between the bars and their labels.
// Every place is rated by its shape and by how its labels fit the bars.
class CBarChartAxisFinder : private CBarChartPlace {
public:
    using CBarChartPlace::CBarChartPlace;

    // `axes` must be empty, and gets the sides that are found.
    bool FindAxes(CChartAxes& axes) const;

private:
    using CHypotheses = Kst::CArray<CAxisHypothesis>;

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
