#pragma once

#include "Models/Framework/DocumentModelInstance.h"
#include "Objects/Text/TextColumnIncut.h"

namespace Folian {

// An incut and what it was read as.
struct CIncutEntry {
    CTextColumnIncut Incut;
    Kst::CPtr<CDocumentModelInstance> Instance;
};

}
