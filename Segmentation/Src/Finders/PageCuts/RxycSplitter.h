#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

// Cuts the blocks of a page until nothing cuts them any more. For each block the ways to cut are tried one after
// another, and the first cut that leaves something useful is taken.
class CRxycSplitter {
public:
    explicit CRxycSplitter(CRxycPage& page);

    // A page that is cut already is cut further in its last blocks.
    void SplitPage();

private:
    CRxycPage& page;
    const bool hasNarrowGaps; // as pages with a text layer

    void splitSubtree(CRxycBlock& block);
    void splitRecursively(CRxycBlock& block);
    bool trySplit(CRxycBlock& block);
    bool splitByInversion(CRxycBlock& block);
    bool splitBySeparatorsBoxes(CRxycBlock& block, int boxKind);
    bool splitBySeparatorsFrames(CRxycBlock& block);
    template <class TFinder> bool splitBy(TFinder&& finder, CRxycBlock& block);

    bool applyCut(CRxycBlock& block, CRxycSplitResult& result);
    void fitChild(const CRxycBlock& block, CRxycBlock& child) const;
};

}
