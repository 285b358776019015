#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Folian {

// Finds bars that are filled rectangles: blobs, thick rules and badly read words of one thickness on one base line.
class CSolidBarsFinder {
public:
    CSolidBarsFinder(const IExtractedObjects* objects, int textHeight, bool isDigitalPage);

    // Finds the bars of an area: pieces of like thickness that reach into a band at its base. The base line is
    // corrected by the bars.
    bool FindInArea(const CSRect& area, const CBarsBase& base, CBarsHypothesis& result) const;
    // When the area is a single bar, finds others of its thickness anywhere on the same line in the region.
    bool FindAcrossRegion(
        const CSRect& area, const CSRect& region, const CBarsBase& base, CBarsHypothesis& result) const;
    // Finds bars that the chart still lacks; `bars` gets only these.
    bool FindMissingBars(const CBarChart& chart, Kst::CArray<CSRect>& bars) const;

private:
    const Kst::CPtr<const IExtractedObjects> objects;
    const int textHeight;
    const bool isDigitalPage;
    const int resolution;

    CSRect getBaseBand(const CSRect& area, const CBarsBase& base) const;
    void collectPieces(const CSRect& rect, bool isVertical, Kst::CArray<CSRect>& pieces) const;
    void collectPiecesOnBaseLine(const CSRect& rect, const CBarsBase& base, Kst::CArray<CSRect>& pieces) const;
    bool findThickness(const Kst::CArray<CSRect>& pieces, bool isVertical, int& thickness) const;
    bool makeResult(Kst::CArray<CSRect>& pieces, const CBarsBase& base, int thickness, CBarsHypothesis& result) const;
    void extendBars(const CBarsBase& base, Kst::CArray<CSRect>& bars) const;
};

}
