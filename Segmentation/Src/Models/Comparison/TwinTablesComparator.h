#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Two tables side by side that the other instance reads as one.
int CompareOneTableWithTwinTables(const CInstancesComparison& comparison);

}
