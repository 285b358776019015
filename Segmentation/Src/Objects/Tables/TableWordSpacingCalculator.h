#pragma once

#include "Objects/Tables/SplitPoint.h"
#include <SeparatedObject.h>
#include <WhiteRectsFinder.h>

namespace Folian {

class CTableSplitPoint;

// Estimates the usual white space between two words of a table, in pixels.
class CTableWordSpacingCalculator {
public:
    // The text height is in pixels, -1 when unknown.
    CTableWordSpacingCalculator(
        const CSRect& tableRect, int textHeight, int resolution, const Kst::CArray<CSeparatedObject>& words);

    // Spaces at the cuts between the columns do not count. At least 1.
    int Calculate(const Kst::CArray<Kst::CPtr<CSplitPoint>>& vertSplitPoints) const;
    int Calculate(const Kst::CPointerArray<CTableSplitPoint>& vertSplits) const;

private:
    using CWhiteRect = CWhiteRectsFinder<CSeparatedObject>::CWhiteRect;

    const CSRect tableRect;
    const int textHeight;
    const Kst::CArray<CSeparatedObject> words;
    Kst::CArray<CWhiteRect> whiteRects;

    int calculate(const Kst::CArray<int>& positions) const;
    bool isCut(const CWhiteRect& whiteRect, const Kst::CArray<int>& positions) const;
    CQuality calculateQuality(const CWhiteRect& whiteRect) const;
};

}
