#pragma once

#include "Models/Comparison/DocumentModelInstancesPair.h"
#include <Rect.h>

namespace Folian {

// A comparator of instances and the name under which the ranking knows its penalty.
struct CPenaltyFeature {
    const char16_t* Name;
    CModelInstancesComparator* (*Create)(const CDocumentModelContext& context, const Kst::CSize& pageSize);
};

// One line for each comparator.
const Kst::CArray<CPenaltyFeature>& GetPenaltyFeatures();

// Puts the instances in the order of the comparator. The best one has no penalty; each of the others has that of the one
// before it and what the comparator says between the two, 100 at most. Answers the penalties in the order of the
// instances. No pair is compared twice.
Kst::CArray<int> CalculatePenalties(
    const CModelInstancesComparator& comparator, const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances);

}
