#pragma once

#include "Finders/Lines/Extraction/LineKernel.h"
#include "Finders/Lines/Extraction/LineRecord.h"

namespace Folian {

class CLinesExtractionContext;

// The free fragments that are sure enough to tell where the lines are.
void CollectSeedFragments(const CLinesExtractionContext& context, CFragmentsList& seeds);

// Marks the fragments that reach from one kernel into the next.
void MarkCrossingFragments(const CLinesExtractionContext& context, const CLineKernels& kernels);

}
