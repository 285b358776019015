/*
 * Gives a model's name by using its value as the index into a table.
 */
#include "Module/TableStructureModel.h"

#include <Errors.h>

Kst::CUnicodeString Kst::UnicodeStr(Folian::TTableStructureModel model) {
    // The order must follow TTableStructureModel, or models get each other's names.
    static constexpr const char16_t* names[] = {u"GeneralModel", u"ExplicitSeparatorsModel", u"SingleLineModel",
        u"DigitBodyModel", u"FilledLinesTableModel", u"KeyValueTableModel", u"DashedTableModel",
        u"TableWithVexlorHeader", u"TableWithVexlorTopAndLeftHeader", u"AccountingNumbersColumnsModel", u"SPLERGE"};
    Check(model >= 0 && model < Folian::TableStructureModelsCount);
    return names[model];
}
