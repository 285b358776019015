#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Folian {

// Finds the bars of a column chart that is drawn in perspective. Each has a front face, closed at the top, and to its
// right a side face, which ends at one more vertical line.
class C3DBarsFinder {
public:
    C3DBarsFinder(const IExtractedObjects* objects, int textHeight, const CBarChartFrame& frame);

    // The bars have both faces, their width is that of the front. Bars that end at different heights stand on no line
    // in common; `result` gets the lowest end.
    bool FindBars(CBarsHypothesis& result, bool& isBaseIrregular) const;

private:
    using CRects = Kst::CArray<CSRect>;

    const Kst::CPtr<const IExtractedObjects> objects;
    const int textHeight;
    const CBarChartFrame frame;
    const int resolution;
    const CSRect searchRect;
    Kst::CArray<CSeparatorVariant> horzSeparators;
    Kst::CArray<CSeparatorVariant> vertSeparators; // from right to left, by their right edges

    int estimateBarWidth() const; // or -1
    int estimateBarWidthFromSeparators(int tolerance) const;
    void findFrontFaces(int width, CRects& faces) const;
    void filterFrontFaces(int width, CRects& faces) const;
    void findFlatBars(const CRects& faces, int width, CRects& bars) const;
    void restoreBarsFromWords(const CBarsBase& base, int width, CRects& bars) const;
    void addSideFaces(int width, CRects& bars) const;
};

}
