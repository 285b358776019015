#pragma once

#include "Finders/Lines/Extraction/LineKernel.h"
#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// Makes a line of every kernel and lets the lines capture their fragments. Those that find none go to `emptyRecords`.
void BuildLineRecords(const CLinesExtractionContext& context, const CLineKernels& kernels, CLineRecords& records,
    CLineRecords& emptyRecords);

// Moves the lines without fragments, from the last to the first.
void TakeEmptyRecords(CLineRecords& records, CLineRecords& emptyRecords);

}
