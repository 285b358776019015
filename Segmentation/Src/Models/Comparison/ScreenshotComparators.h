#pragma once

#include "Models/Comparison/InstancesComparators.h"

namespace Folian {

// A screenshot that the other instance breaks up into text, tables and pictures.
int CompareByScreenshots(const CInstancesComparison& comparison);

// A weak screenshot, rather a box around text, which the other instance reads.
int CompareByFalseScreenshotOnSeparatorsBoxWithText(const CInstancesComparison& comparison);

}
