#pragma once

#include "Finders/Lines/Extraction/LineRecord.h"
#include <Rect.h>

namespace Folian {

class CLinesExtractionContext;

// Rows in which a line was expected, but no text fits it.
using CEmptyKernels = Kst::CArray<CShortInterval>;

// Gives a line up: its rows are appended to the empty kernels and its fragments become free.
void ReleaseLine(const CLineDocumentModelObject& line, const Kst::CArray<Kst::CPtr<CWordFragment>>& fragments,
    CEmptyKernels& emptyKernels);

// Narrows the kernels to the fragments. Lines that do not fit their kernels are given up and go to `released`.
void CheckRecordKernels(
    const CLinesExtractionContext& context, CLineRecords& records, CLineRecords& released, CEmptyKernels& emptyKernels);

// Joins those that no line separates and widens them up to the lines. They end sorted by begin.
void MergeEmptyKernels(
    const CLinesExtractionContext& context, const CLineRecords& records, CEmptyKernels& emptyKernels);

}
