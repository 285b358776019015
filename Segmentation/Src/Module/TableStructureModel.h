#pragma once

#include <UnicodeString.h>

namespace Folian {

// The ways to find the rows and columns of a table. A set of them is a word with bit i for value i.
enum TTableStructureModel {
    TSM_GeneralModel,
    TSM_ExplicitSeparatorsModel,
    TSM_SingleLineModel,
    TSM_DigitBodyModel,
    TSM_FilledLinesTableModel,
    TSM_KeyValueTableModel,
    TSM_DashedTableModel,
    TSM_TableWithVexlorHeader,
    TSM_TableWithVexlorTopAndLeftHeader,
    TSM_AccountingNumbersColumnsModel,
    TSM_SPLERGE
};

constexpr int TableStructureModelsCount = TSM_SPLERGE + 1;
constexpr unsigned AllTableStructureModels = (1u << TableStructureModelsCount) - 1;

}

namespace Kst {

CUnicodeString UnicodeStr(Folian::TTableStructureModel model); // "GeneralModel" ... "SPLERGE"

}
