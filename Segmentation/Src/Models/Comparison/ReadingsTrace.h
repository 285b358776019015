#pragma once

#include "Models/Comparison/DocumentModelInstancesScoringFunctionFeaturesCalculator.h"

namespace Folian {

// Traces the readings that compete for an area, one a line: the score, the model, its quality, the blocks, and what the
// others have against it. `Training/readings` shows this for a page.
void TraceReadings(const CDocumentModelContext& context,
    const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances, const Kst::CArray<double>& scores,
    const CDocumentModelInstancesScoringFunctionFeaturesCalculator& calculator);

}
