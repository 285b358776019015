#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Compares by the qualities that the generators gave. Of wrappers that leave the same part of the page to other models, what they
// wrap is compared.
int CompareByQuality(const CInstancesComparison& comparison);

}
