#pragma once

#include <ObjectsExtraction.h>

namespace Folian {

// Joins words to text lines. Between two words of a line the gap is at most so many text heights, and no line runs across
// an obstacle.
Kst::CPtr<CLineFragments> JoinWords(const CWords& words, const CAreas& obstacles, IExtractedObjects& extractedObjects,
    Scrivo::IPageInfo& pageInfo, const Kst::rational& maxGap = {3, 2});

}
