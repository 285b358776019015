#pragma once

#include "Models/KeyValue/KeyValuePage.h"

namespace Folian {

// Finds the white column between keys and values: a valley in the amount of text and rules over the columns of the area,
// at the left or at the right of the highest peak.
class CKeyValueGapFinder {
public:
    CKeyValueGapFinder(const CKeyValuePage& page, const Kst::CArray<int>& columns);

    // False: no valley is deep and wide enough, or it lies at a side of the area.
    bool Find(CKeyValueGap& gap) const;

private:
    struct CValley {
        int Column = -1;
        int Peak = -1; // the highest column beyond it
    };

    const CKeyValuePage& page;
    const Kst::CArray<int>& columns;
    const int peak;
    const Kst::rational minWidth;
    Kst::CArray<int> leftPeaks; // for each column, the highest one up to it and from it on
    Kst::CArray<int> rightPeaks;

    CValley findLeftValley() const;
    CValley findRightValley() const;
    bool isLow(int column) const;
    int getDepth(const CValley& valley) const;
    CQuality rateValley(const CValley& valley) const;
    CSRect widenToWhite(int column) const;
    void narrowByLines(CSRect& gap) const;
    bool hasSecondGap(const CSRect& gap) const;
};

}
