#pragma once

#include "ModelFile.h"

#include <Object.h>

namespace Folian {

// The IClassifier, IRegressor, CImageClassifier or CImageToImageClassifier that works by these rules, made for the
// features that are registered now.
Kst::CPtr<Kst::IObject> CreateModel(const CModelRules& rules);

}
