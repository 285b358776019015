#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// What a reading without the shadows of a scan loses or cuts of the other one's blocks: debris speaks for it, and content
// against it.
int CompareByShadow(const CInstancesComparison& comparison);

}
