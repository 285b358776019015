#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Notes in the margin, where the other instance reads them together with the main text or as a column of it.
int CompareByMarginText(const CInstancesComparison& comparison);

}
