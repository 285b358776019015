#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// How the columns of one instance agree with the columns and tables of the other one: which of them cuts text that
// belongs together.
int CompareByTextColumns(const CInstancesComparison& comparison);

}
