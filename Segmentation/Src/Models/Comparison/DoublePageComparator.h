#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Two pages on one scan, where the other instance reads text and tables that run over both.
int CompareByDoublePage(const CInstancesComparison& comparison);

}
