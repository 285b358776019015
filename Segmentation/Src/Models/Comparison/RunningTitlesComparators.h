#pragma once

#include "Models/Comparison/InstancesComparators.h"

// Running titles that one instance has found, against what the other one makes of the same lines.
namespace Folian {

// Are they titles at all, or lines of the text below or above them?
int CompareByRunningTitles(const CInstancesComparison& comparison);

// The other instance reads neighbouring titles as one text.
int CompareByMergedRunningTitles(const CInstancesComparison& comparison);

// A key and its value, where the other instance has a text that goes on beyond them.
int CompareByRTSplittedByKeyValue(const CInstancesComparison& comparison);

}
