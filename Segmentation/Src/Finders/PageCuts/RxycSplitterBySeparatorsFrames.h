#pragma once

#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

class CSeparatorsFrame;

// Cuts a block along its frames of separators. These cuts need not be straight: what lies beside a frame becomes strips
// whose borders follow the separators, or stays together as one block without the frames.
class CRxycSplitterBySeparatorsFrames {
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
    using CFrames = Kst::CPointerArray<CSeparatorsFrame>;

    // A vertical border that may step sideways: each separator leads it from one row to the next. The first row is the
    // block's top and the last one its bottom.
    struct CCutLine {
        Kst::CFastArray<int, 4> Rows;
        Kst::CFastArray<CSeparatorVariant, 3> Separators;
    };

    CRxycBlock& block;
    bool areBlackSkipped = false;
    bool areDottedSkipped = false;
    bool areGradientSkipped = true;
    bool areWhiteSkipped = false;

    int findFrames(CFrames& frames) const;
    void addFrameBlock(const CSeparatorsFrame& frame, CRxycSplitResult& result, Kst::CArray<CSRect>& cutOutRects) const;
    void addCornerBlock(const CSeparatorsFrame& frame, CRxycSplitResult& result) const;
    void addStrips(const CFrames& frames, CRxycSplitResult& result) const;
    void addStrip(const CCutLine* leftLine, const CCutLine* rightLine, CRxycSplitResult& result) const;
    void addRestBlock(const Kst::CArray<CSRect>& cutOutRects, CRxycSplitResult& result) const;
    CCutLine getCutLine(const CSeparatorsFrame& frame, bool isLeft) const;
    CCutLine makeCutLine(std::initializer_list<CSeparatorVariant> separators, std::initializer_list<int> bends) const;
};

}
