#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// A picture on a dark ground that is only a part of a picture of the other instance.
int CompareByInvertedPicturePart(const CInstancesComparison& comparison);

// A drawing of the source document that one instance holds in a block and the other one loses.
int CompareByXInfo(const CInstancesComparison& comparison);

}
