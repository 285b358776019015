#pragma once

#include <Array.h>

namespace Folian {

// The rows [Upper, Base) of the lower-case letters of a text line.
struct CLineKernel {
    int Upper = 0;
    int Base = 0;

    bool operator==(const CLineKernel&) const = default;
};

using CLineKernels = Kst::CArray<CLineKernel>; // from top to bottom

}
