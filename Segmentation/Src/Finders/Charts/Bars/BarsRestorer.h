#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Folian {

// Bars that were taken for words: thin outlines, or some that touch. It cuts them along the separators between them.
class CBarsRestorer {
public:
    explicit CBarsRestorer(const IExtractedObjects* objects);

    // New bars of a chart with a frame. `bars` gets them alone.
    bool RestoreBars(const CBarChart& chart, Kst::CArray<CSRect>& bars) const;

    // Appends the bars in one rectangle, as far as it lies in the inner one.
    bool RestoreFromRect(const CSRect& rect, int barWidth, const CBarsBase& base, const CSRect& innerRect,
        Kst::CArray<CSRect>& bars) const;

private:
    const Kst::CPtr<const IExtractedObjects> objects;
    const int resolution;

    void collectCandidates(const CBarChart& chart, Kst::CArray<CWordFragment*>& words) const;
    bool isCoveredByBars(const CSRect& rect, const CBarChart& chart) const;
    int findFarEnd(const CSRect& cell, const CBarsBase& base) const;
};

}
