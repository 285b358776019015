#pragma once

#include "Models/Comparison/InstancesComparators.h"

// What one instance leaves out although the other one keeps it.
namespace Folian {

// Groups of cells in a text column that no table of the other instance covers.
int CompareByCellsAgglomeratesLoss(const CInstancesComparison& comparison);

// A page that is taken for empty, beside an instance without any block.
int CompareByEmptyContext(const CInstancesComparison& comparison);

// Well-read words on a page that is taken for empty.
int CompareByLostText(const CInstancesComparison& comparison);

// An empty page against a single line, which is read again when it does not look sure.
int CompareEmptyPageVsOneLineColumn(const CInstancesComparison& comparison);

}
