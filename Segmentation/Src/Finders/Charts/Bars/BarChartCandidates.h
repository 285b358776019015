#pragma once

#include "Finders/Charts/Bars/BarChartTools.h"

namespace Image {
class IRegion;
}

namespace Folian {

// A place where a bar chart may stand: a line at which several separators end, with things beside it that look like bars.
struct CBarChartCandidate {
    CSRect Area;
    CBarsBase Base;
};

// Appends the places in an area for bars of one direction.
class CBarChartCandidatesFinder {
public:
    CBarChartCandidatesFinder(
        const IExtractedObjects* objects, const Image::IRegion* area, int textHeight, bool isDigitalPage);

    void Find(bool isVertical, Kst::CArray<CBarChartCandidate>& candidates) const;

private:
    const Kst::CPtr<const IExtractedObjects> objects;
    const Kst::CPtr<const Image::IRegion> area;
    const CSRect areaRect;
    const int textHeight;
    const bool isDigitalPage;
    const int resolution;

    CSRect getBaseStrip(const CBarsBase& base, int margin) const;
    void collectBaseLines(const CBarsBase& base, Kst::CArray<CSRect>& lines) const;
    void collectBars(const CBarsBase& base, Kst::CArray<CSRect>& bars) const;
    void groupBars(const CBarsBase& base, Kst::CArray<CBarChartCandidate>& candidates) const;
};

}
