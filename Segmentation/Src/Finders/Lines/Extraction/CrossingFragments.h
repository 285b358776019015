#pragma once

#include "Finders/Lines/Extraction/LineKernel.h"
#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// Cuts the fragments that reach over several lines and gives each piece to its line. A line without fragments may get
// one so and moves from `emptyRecords` to `records`. The pieces join the fragments as used ones, by top, so that none
// is lost when its line is given up.
void SplitCrossingFragments(const CLinesExtractionContext& context, const CLineKernels& kernels, CLineRecords& records,
    CLineRecords& emptyRecords, Kst::CArray<Kst::CPtr<CWordFragment>>& fragments);

}
