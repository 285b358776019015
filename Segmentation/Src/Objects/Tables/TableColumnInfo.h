#pragma once

#include <Rect.h>

namespace Folian {

// A column of text lines with a common edge.
struct CTableColumnInfo {
    CSRect Rect;
    unsigned Alignment = 0; // 1 left, 2 right, 4 centre
    int Position = 0; // mean position of that edge
};

}
