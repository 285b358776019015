#pragma once

#include "Models/Comparison/InstancesComparators.h"

// How text blocks of one instance agree with the tables and the white gaps of the other one.
namespace Folian {

// A drawn table header of one instance that the other one takes for many texts side by side.
int CompareByTableHeaderSplittedIntoTextBlocks(const CInstancesComparison& comparison);

// A text of one instance through which the column borders of the other one's table run, over white.
int CompareByTextBlockAsTablePart(const CInstancesComparison& comparison);

// A text of one instance that high white parts into texts of the other one.
int CompareByTextBlockCrossedByWhiteSeparator(const CInstancesComparison& comparison);

// A text of one instance that holds differently coloured columns of the other one's table.
int CompareByTextBlocksWithDifferentColorText(const CInstancesComparison& comparison);

}
