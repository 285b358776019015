#pragma once

#include <Array.h>
#include <Rect.h>

namespace Folian {

class CDivisionWord;
class IExtractedObjects;

// Two neighbouring words, and all that may tell whether they belong together. Registered as the features
// "MCDivisionGraphEdge".
struct CDivisionGraphEdgeFeatures {
    const IExtractedObjects& ExtractedObjects;
    const CSRect& AreaRect;
    const Kst::CArray<int>& ExpectedGaps;
    int TextHeight;
    int LineGap;
    const CDivisionWord& First;
    const CDivisionWord& Second;
};

}
