#pragma once

#include "Finders/Separators/SeparatorsConglomeratesSet.h"
#include <LineFragment.h>

namespace Image {
class IRegion;
}

namespace Folian {

// Fits the rough rectangle of a table, which separators or columns span, to what is there.
class CHypothesisRectFitter {
public:
    // All must outlive the fitter.
    CHypothesisRectFitter(const Image::IRegion& area, const CWordFragments& words);

    const CSRect& GetAreaRect() const { return areaRect; }

    // The part of the rectangle that enough of the rules reach. Empty when none lies inside.
    static CSRect TrimByCoverage(const CSRect& rect, const CSeparatorsConglomeratesSet& rules);
    static CSRect TrimByCoverage(
        const CSRect& rect, const Kst::CArray<const CSeparatorsConglomerate*>& rules, bool areVertical);

    // Grows the rectangle by the distance on all sides, as far as the area reaches.
    CSRect Grow(const CSRect& rect, int distance) const;
    // The same when there is no text; else only as far as the words at the border reach.
    CSRect WidenByWords(const CSRect& rect, int distance) const;
    // Widens the rectangle by well-read lines of which at least half lies inside.
    static CSRect WidenByLines(const CSRect& rect, const CLineFragments& lines);

private:
    const Image::IRegion& area;
    const CWordFragments& words;
    const CSRect areaRect;

    bool isInArea(const CSRect& rect) const;
    CSRect cutStrip(const CSRect& strip, const CSRect& rect) const;
};

}
