#pragma once

#include "Separators/RxycSplitResult.h"
#include <DebugInfoLogger.h>

namespace Folian {

// Cuts a block along its frames of separators. These cuts need not be straight.
class CRxycSplitterBySeparatorsFrames : private CDebugInfoLogger {
public:
    explicit CRxycSplitterBySeparatorsFrames(CRxycBlock& block) : block(block) {}

    // Kinds of separators that form no frames; at first gradient ones.
    void SetSkipBlackSeparators(bool value) { areBlackSkipped = value; }
    void SetSkipDottedSeparators(bool value) { areDottedSkipped = value; }
    void SetSkipGradientSeparators(bool value) { areGradientSkipped = value; }
    void SetSkipWhiteSeparators(bool value) { areWhiteSkipped = value; }

    unsigned AllowedFrameTypes = 0x1F; // see `TSeparatorsFrameType`

    bool Split(CRxycSplitResult& result) const; // false when the block is not cut

private:
    CRxycBlock& block;
    bool areBlackSkipped = false;
    bool areDottedSkipped = false;
    bool areGradientSkipped = true;
    bool areWhiteSkipped = false;
};

}
