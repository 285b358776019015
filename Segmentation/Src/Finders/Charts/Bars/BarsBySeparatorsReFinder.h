#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Folian {

// Finds outlined bars that a chart still misses: pairs of separators as far apart as its bars are wide, closed at the
// free end.
class CBarsBySeparatorsReFinder {
public:
    CBarsBySeparatorsReFinder(const IExtractedObjects* objects, bool isDigitalPage);

    // `bars` gets the new ones alone.
    bool FindBars(const CBarChart& chart, const CSRect& areaRect, Kst::CArray<CSRect>& bars) const;

private:
    const Kst::CPtr<const IExtractedObjects> objects;
    const bool isDigitalPage;
    const int resolution;

    void collectSeparators(
        const CBarChart& chart, const CSRect& areaRect, Kst::CArray<CSeparatorVariant>& separators) const;
    void pairSeparators(const CBarChart& chart, const Kst::CArray<CSeparatorVariant>& separators,
        Kst::CArray<CSRect>& candidates) const;
    bool hasCap(const CSRect& candidate, const CBarChart& chart) const;
};

}
