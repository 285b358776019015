#pragma once

#include "Finders/Shadows/Comparison/ShadowHypothesesPair.h"
#include <array>

namespace Folian {

// What all comparisons say of a pair. The features "ShadowHypothesesSorter" read these values. Those of the exchanged pair
// are the opposite ones.
using CShadowPairFeatures = std::array<double, 79>;

CShadowPairFeatures CalculateShadowPairFeatures(const CShadowHypothesesPair& pair, const CComparatorsCommonData& data);

}
