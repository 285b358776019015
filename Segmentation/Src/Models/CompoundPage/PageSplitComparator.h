#pragma once

#include "PageSplitFeatures.h"

namespace Folian::CompoundPageDocumentModelGenerator {

// What the features of the group "CompoundPageSplitComparatorFeatures" compare. Values that speak for one of the splits
// are above 0 when it is the first or, for faults, when the second has more of them.
struct CPageSplitsPair {
    const CPageSplitFeaturesContext& Context;
    const CPageSplit& First;
    const CPageSplit& Second;
};

// Tells which of two splits of a page area divides it better. One comparator serves all splits of an area.
class CPageSplitComparator {
public:
    // Both must outlive the comparator.
    CPageSplitComparator(const CDocumentModelContext& context, const CPageArea& area);

    bool IsFirstBetter(const CPageSplit& first, const CPageSplit& second) const;

private:
    const CPageSplitFeaturesContext context;
    const Kst::CPtr<IClassifier> classifier;
};

}
