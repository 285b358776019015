#pragma once

namespace Folian {

// A block of cells in a grid. All four belong to it.
struct CGridRange {
    int FirstRow = 0;
    int LastRow = 0;
    int FirstColumn = 0;
    int LastColumn = 0;

    bool operator==(const CGridRange&) const = default;
};

}
