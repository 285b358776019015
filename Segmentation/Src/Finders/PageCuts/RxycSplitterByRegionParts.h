#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

// Cuts a block whose region is in pieces, as earlier cuts may leave it, into these pieces.
class CRxycSplitterByRegionParts {
public:
    explicit CRxycSplitterByRegionParts(CRxycBlock& block) : block(block) {}

    bool Split(CRxycSplitResult& result) const; // false when the region is in one piece

private:
    CRxycBlock& block;
};

}
