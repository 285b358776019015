#pragma once

#include <Rect.h>

namespace Folian {

class CRxycBlock;

// Widens what is cut out of a block to the nearest side of the block, so that the rest has no hole.
class CCutoutExpander {
public:
    explicit CCutoutExpander(const CRxycBlock& block) : block(block) {}

    // A rectangle near the border of the block's region stays as it is. An empty answer: there are words in the way.
    CSRect ExpandRect(const CSRect& rect) const;

private:
    const CRxycBlock& block;

    CSRect getStripToNearestSide(const CSRect& rect) const;
};

}
