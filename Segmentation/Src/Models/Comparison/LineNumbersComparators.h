#pragma once

#include "Models/Comparison/InstancesComparators.h"

// What one instance makes of the column of line numbers that the other one has found.
namespace Folian {

enum TLineNumbersFault {
    LNF_HorzSplit, // cuts it into pieces
    LNF_MergeWithText // reads it together with the text beside it
};
int CompareByLineNumbersColumn(const CInstancesComparison& comparison, TLineNumbersFault fault);

// The other instance has found a table there, with the numbers in one of its columns.
int CompareByFalseNumberingColumnOnTable(const CInstancesComparison& comparison);

}
