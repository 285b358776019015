#pragma once

#include "Models/Framework/DocumentModelContext.h"
#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

class IRegressor;

// The scores of instances that compete for one page or area, in their order: the lower, the better. What speaks for an
// instance depends on its model, so they are calculated in Models/Comparison, which knows all models.
Kst::CArray<double> CalculateInstancesScores(const CDocumentModelContext& context,
    const Kst::CArray<Kst::CPtr<CDocumentModelInstance>>& instances, const IRegressor& regressor);

}
