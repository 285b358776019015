#pragma once

#include <Classification.h>
#include <Quality.h>

namespace Folian::TextColumnAnalysis {

class CContext;
struct CSplitPoint;

// Measures how much a column looks cut between two lines, for the classifier that rates the cut.
class CSplitPointFeaturesCalculator {
public:
    CSplitPointFeaturesCalculator(const CContext& context, const CSplitPoint& splitPoint);

    CObjectFeatures CalculateFeatures(const CFeaturesSet& featuresSet) const;

    const CContext& Context;
    const CSplitPoint& SplitPoint;
    const int KernelHeight;
    Kst::CArray<CQuality> PinkingQualities; // how sure each of the separators through the cut holds it together
};

}
