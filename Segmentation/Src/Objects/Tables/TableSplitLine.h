#pragma once

#include <Rect.h>

namespace Folian {

// A place where a table may be.
struct CTableSplitLine {
    CSRect Rect;
    unsigned Kind = 0; // 0 to 6, the way it was found
    int Id = 0; // from an instance counter
};

}
