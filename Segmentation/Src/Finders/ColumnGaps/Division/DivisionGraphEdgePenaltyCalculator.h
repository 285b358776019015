#pragma once

#include <Array.h>
#include <Classification.h>

namespace Folian {

class CDivisionWord;
class IExtractedObjects;

// Tells what it costs to part two neighbouring words. What belongs to one text should stay together, so a way between
// columns that leads between such words is an expensive one. A classifier decides.
class CDivisionGraphEdgePenaltyCalculator {
public:
    // Text height and line gap are in pixels, `expectedGaps` the x of possible gaps between columns. What is given must
    // outlive the calculator.
    CDivisionGraphEdgePenaltyCalculator(const IExtractedObjects& extractedObjects, const CSRect& areaRect,
        const Kst::CArray<int>& expectedGaps, int textHeight, int lineGap);

    // What it costs to part the words, from 0 to 200; -1 when they overlap, so that nothing leads between them.
    int CalculatePenalty(const CDivisionWord& a, const CDivisionWord& b) const;

private:
    const IExtractedObjects& extractedObjects;
    const CSRect areaRect;
    const Kst::CArray<int>& expectedGaps;
    const int textHeight;
    const int lineGap;
    Kst::CPtr<IClassifier> classifier;
    int target;
};

}
