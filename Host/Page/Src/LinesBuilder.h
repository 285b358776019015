#pragma once

#include <ObjectsExtraction.h>

#include <climits>

namespace Folian {

// Text heights.
inline const Kst::rational UsualMaxWordGap(3, 2);

// Joins words to lines: each word with the nearest one that may follow it. See IObjectsExtractionSession::BuildLines.
// The text height is measured when it is -1; `maxGap` is in text heights. Higher drawings stand alone.
Kst::CPtr<CLineFragments> BuildTextLines(const CWords& words, const CAreas& obstacles, int textHeight,
    const Kst::rational& maxGap, int maxDrawingHeight = INT_MAX);

}
