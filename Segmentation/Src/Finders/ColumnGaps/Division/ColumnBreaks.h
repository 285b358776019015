#pragma once

#include "ColumnBoundary.h"

namespace Folian {

class CDividedArea;

// An object that interrupts a column: one boundary jumps there, and the other one, if there is any, jumps as well or
// runs past the object.
struct CColumnBreak {
    CColumnBoundary* First;
    CColumnBoundary* Second; // or null
    int FirstIndex; // of the jump
    int SecondIndex; // of the jump or segment

    int GetIndex(const CColumnBoundary* boundary) const { return boundary == First ? FirstIndex : SecondIndex; }
};

// One of the boundaries may be null. False: the boundaries do not fit together.
bool FindColumnBreaks(CColumnBoundary* left, CColumnBoundary* right, Kst::CArray<CColumnBreak>& breaks);

// Finds the paths that end the column above and below each break, and shortens its boundaries to meet them. False: there
// is no such path.
bool CloseColumnAtBreaks(const CDividedArea& area, const Kst::CArray<CColumnBreak>& breaks, CDivisionColumn& column);

}
