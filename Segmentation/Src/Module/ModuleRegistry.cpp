#include "Module/ModuleRegistry.h"

#include "Module/TableStructureModel.h"
#include <AttributesRegistryData.h>

namespace Folian {

namespace {

CAttributesRegistryData documentModels(u"Folian.Segmentation\\DocumentModelGenerator");
CAttributesRegistryData tableStructureModels(u"Folian.Segmentation\\TableAnalyzer");

}

void InitializeModule() {
    for (int model = 0; model < DocumentModelsCount; model++)
        documentModels.Add(model, Kst::UnicodeStr(static_cast<TDocumentModel>(model)));
    for (int model = 0; model < TableStructureModelsCount; model++)
        tableStructureModels.Add(model, Kst::UnicodeStr(static_cast<TTableStructureModel>(model)));
}

void FinalizeModule() {
    documentModels.Clear();
    tableStructureModels.Clear();
}

bool IsDocumentModelDisabled(TDocumentModel model) {
    if (model == DM_TextExtraction)
        return false;
    // Key-value pages are read through their tables.
    return documentModels.GetValue(model, false) ||
        (model == DM_KeyValueModel && tableStructureModels.GetValue(TSM_KeyValueTableModel, false));
}

unsigned GetDisabledTableStructureModels() {
    unsigned models = 0;
    for (int model = 0; model < TableStructureModelsCount; model++) {
        if (tableStructureModels.GetValue(model, false))
            models |= 1u << model;
    }
    return models;
}

}
