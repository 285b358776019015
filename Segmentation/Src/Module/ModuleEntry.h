#pragma once

#include <Module.h>

namespace Folian {

// The handle of this module, to be named where an object of another module is created.
Kst::HModule GetModuleInstance();

}
