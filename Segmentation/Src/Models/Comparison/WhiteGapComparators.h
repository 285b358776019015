#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// A picture that spans a wide white strip between blocks of the other instance.
int CompareByLargeWhiteGapInsidePicture(const CInstancesComparison& comparison);

// The same of a cell in the first row of a table. Pages in Chinese, Japanese and Korean and forms are left alone.
int CompareByLargeWhiteGapInsideHeaderCell(const CInstancesComparison& comparison);

}
