#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Folian {

class CRasterComponent;

// Finds filled bars on the raster: solid rectangles of one thickness side by side, with one end in line. Components without
// any are cut where the number of their runs jumps.
class CBarsHypothesesByRasterFinder {
public:
    CBarsHypothesesByRasterFinder(const IExtractedObjects* objects, const CSRect& areaRect, int textHeight);

    // Appends one hypothesis for each end that is in line. Only components inside the rectangle count.
    bool Find(const CSRect& rect, Kst::CArray<CBarsHypothesis>& hypotheses) const;

private:
    const Kst::CPtr<const IExtractedObjects> objects;
    const CSRect areaRect;
    const int textHeight;
    const int resolution;

    struct CBarsGroup;

    bool addHypotheses(const CBarsGroup& group, bool isVertical, Kst::CArray<CBarsHypothesis>& hypotheses) const;
    void findSolidRects(const CSRect& rect, Kst::CArray<CSRect>& solid) const;
    void collectOtherComponents(
        const CSRect& rect, const Kst::CArray<CSRect>& solid, Kst::CArray<CSRect>& others) const;
    void split(const CSRect& component, const CBarsGroup& solidBars, bool isVertical, Kst::CArray<CSRect>& bars) const;
    void calculateRunsProfile(const CSRect& strip, bool isVertical, Kst::CArray<int>& profile) const;
    void boostSeparatorEdges(const CSRect& strip, bool isVertical, Kst::CArray<int>& slope) const;
};

}
