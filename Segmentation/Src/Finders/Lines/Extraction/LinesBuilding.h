#pragma once

#include "Finders/Lines/Extraction/EmptyKernels.h"

namespace Folian {

class CDropCapDocumentModelObject;

// All passes of an extraction in their order. They leave records that are ready to become lines. The lists must be
// empty; `fragments` gets all fragments of the context by top, used ones included.
void BuildLines(const CLinesExtractionContext& context, CLineRecords& records,
    Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps, CEmptyKernels& emptyKernels,
    Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

void CopyFragmentsByTop(const CLinesExtractionContext& context, Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

}
