#pragma once

#include "Models/Framework/IncutEntry.h"
#include "Objects/Text/TextColumnDocumentModelObject.h"

namespace Folian {

// Columns that stand side by side, and what belongs to them.
struct CColumnSet {
    Kst::CArray<Kst::CPtr<CTextColumnDocumentModelObject>> Columns; // from left to right
    Kst::CArray<CIncutEntry> Incuts; // each with its instance
    Kst::CPtr<CDocumentModelInstance> UpperPart; // over all columns, or null
    Kst::CPtr<CDocumentModelInstance> LowerPart;
};

}
