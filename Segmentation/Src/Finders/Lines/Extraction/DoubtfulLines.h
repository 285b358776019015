#pragma once

#include "Finders/Lines/Extraction/EmptyKernels.h"

namespace Folian {

// Gives up the lines that are no text: weak ones, and those covered by something else. The fragments are sorted by top.
void RejectDoubtfulLines(const CLinesExtractionContext& context, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments,
    CLineRecords& records, CEmptyKernels& emptyKernels);

}
