#pragma once

#include "Finders/Lines/Extraction/EmptyKernels.h"

namespace Folian {

class CDropCapDocumentModelObject;

// Where a drop capital stands in rows without lines, there may be lines beside it. Looks for them in these rows and
// adds them to the records. They are made of the free ones of the fragments; what they do not take stays there. The
// drop capitals are sorted by top.
void ExtractLinesBesideDropCaps(const CLinesExtractionContext& context, const CShortInterval& rows,
    const Kst::CArray<Kst::CPtr<CDropCapDocumentModelObject>>& dropCaps, CLineRecords& records,
    CEmptyKernels& emptyKernels, Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

}
