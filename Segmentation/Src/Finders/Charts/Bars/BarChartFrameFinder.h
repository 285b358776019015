#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Folian {

// Finds the frame that separators draw around the bars of a chart: a rectangle, or the outline of a box in perspective.
class CBarChartFrameFinder {
public:
    CBarChartFrameFinder(const IExtractedObjects* objects, int textHeight);

    // Large things on the page that may show a chart. They must outlive the finder.
    template <class T> void AddAreaObjects(const Kst::CArray<T*>& list) {
        for (const T* object : list)
            areaObjects.Add(object);
    }

    // A box in perspective around an area.
    bool FindFrame(const CSRect& area, CBarChartFrame& frame) const;
    // Any frame, for a chart that has none yet.
    bool FindFrameForChart(const CBarChart& chart, CBarChartFrame& frame) const;

private:
    const Kst::CPtr<const IExtractedObjects> objects;
    const int textHeight;
    const int resolution;
    Kst::CArray<const CRectangularArea*> areaObjects;

    Kst::CArray<CSRect> getSearchRects(const CSRect& inner, const CSRect& lastRect) const;
    bool findThreeDimensionalFrame(
        const Kst::CArray<CSRect>& searchRects, const CSRect& inner, CBarChartFrame& frame) const;
    bool findThreeDimensionalFrame(const CSRect& rect, CBarChartFrame& frame) const;
    bool hasInnerEdge(const CSeparatorVariant& top, const CSeparatorVariant& left) const;
    bool findBoxFrame(const CBarChart& chart, const Kst::CArray<CSRect>& searchRects, CBarChartFrame& frame) const;
};

}
