#pragma once

#include "Module/DocumentModel.h"

// Every model of pages and of table structures has a switch in the settings, named after the model: "True" switches the
// model off. The switches exist while the module is registered.
namespace Folian {

void InitializeModule();
void FinalizeModule();

// The switch of `DM_TextExtraction` has no effect.
bool IsDocumentModelDisabled(TDocumentModel model);
unsigned GetDisabledTableStructureModels(); // set of TTableStructureModel

}
