#pragma once

#include "Finders/Tables/TableStructuresPair.h"
#include <span>

namespace Folian {

// What compares two structures; the ranking of many uses those that name a penalty.
std::span<const CTableStructuresComparatorRow> GetTableStructuresComparators();

}
