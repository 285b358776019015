#pragma once

#include "ModelFile.h"

#include <Object.h>

namespace Folian {

// True for what a model of images can look for: "LetterHead".
bool IsKnownImageMethod(const Kst::CUnicodeString& name);

// The IClassifier, IRegressor, CImageClassifier or CImageToImageClassifier that works by these rules, made for the
// features that are registered now.
Kst::CPtr<Kst::IObject> CreateModel(const CModelRules& rules);

}
