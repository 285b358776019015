#pragma once

#include "ModelFile.h"

namespace Folian {

// The model files beside this folder, put into the library when it is built.
extern const std::span<const CModelsText> StandIns;

}
