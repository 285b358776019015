#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CDropCapDocumentModelObject;
class CLinesExtractionContext;

// Finds drop capitals among the free ones of the fragments, which are sorted by top.
void ExtractDropCaps(const CLinesExtractionContext& context, const CLineRecords& records,
    const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments,
    Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps);

}
