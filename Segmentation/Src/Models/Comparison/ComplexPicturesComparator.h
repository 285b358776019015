#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// Tables that the other instance finds beside the pictures of a page that was read as complex pictures.
int CompareComplexPicturesWithTables(const CInstancesComparison& comparison);

}
