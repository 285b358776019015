#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Charts of one instance where the other one would swallow them in a picture, cut them along a column or an incut, or
// spread them over parts of the page.
int CompareByCharts(const CInstancesComparison& comparison);

}
