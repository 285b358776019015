#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// The seals and signatures of a letter against what the other instance finds in their places.
int CompareBusinessLetterWithIncut(const CInstancesComparison& comparison);

}
