#pragma once

#include <UnicodeString.h>

namespace Folian {

// The ways to divide the header of a table into cells. A set of them is a word with bit i for value i.
enum TTableHeaderStructureModel {
    THM_UnModeled = -1,
    THM_Empty,
    THM_Explicit,
    THM_Dendritic,
    THM_WithRowOfColumnNumbers,
    THM_WithFullWidthUpperCell,
    THM_VexlorModel
};

constexpr int TableHeaderStructureModelsCount = THM_VexlorModel + 1;

// "UnModeled" ... "VexlorModel". Classifiers know the models by these names.
Kst::CUnicodeString GetTableHeaderStructureModelName(TTableHeaderStructureModel model);
Kst::CUnicodeString GetTableHeaderStructureModelNames(unsigned models); // "Empty, Explicit"

}
