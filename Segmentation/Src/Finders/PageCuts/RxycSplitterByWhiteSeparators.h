#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

// Cuts a block into columns along the white separators of the page.
class CRxycSplitterByWhiteSeparators {
public:
    // With narrow gaps a separator may end a little further from the edge of the text.
    CRxycSplitterByWhiteSeparators(CRxycBlock& block, bool hasNarrowGaps);

    bool Split(CRxycSplitResult& result) const; // false when the block is not cut

private:
    CRxycBlock& block;
    const int lineStep; // 0 when unknown
    const int maxMissingLength;

    void findSplitPoints(Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints) const;
    bool isUsable(const CWhiteSeparator& separator) const;
    bool isLongEnough(const CSplitPoint& splitPoint) const;
    bool isStripFree(const CSplitPoint& splitPoint) const;
};

}
