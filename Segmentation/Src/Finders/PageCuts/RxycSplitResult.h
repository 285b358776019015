#pragma once

#include "Finders/PageCuts/RxycBlock.h"
#include "Objects/Tables/SplitPoint.h"

namespace Folian {

// How a block may be cut: the answer of all that look for cuts. Whoever applies the cut takes the new blocks out.
struct CRxycSplitResult {
    Kst::CArray<Kst::CPtr<CSplitPoint>> SplitPoints; // the borders between the new blocks
    Kst::CPointerArray<CRxycBlock> NewBlocks;
};

}
