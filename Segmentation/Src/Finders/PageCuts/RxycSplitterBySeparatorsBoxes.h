#pragma once

#include "Finders/PageCuts/RxycPage.h"
#include "Finders/PageCuts/RxycSplitResult.h"

namespace Folian {

// Takes the boxes that separators frame out of a block. The last new block is what is left.
class CRxycSplitterBySeparatorsBoxes {
public:
    explicit CRxycSplitterBySeparatorsBoxes(CRxycBlock& block) : block(block) {}

    void SetBoxKind(int kind) { boxKind = kind; } // tight boxes at first
    void SetExpandCutOuts(bool value) { areCutOutsExpanded = value; } // see `CCutoutExpander`; off at first

    bool Split(CRxycSplitResult& result) const; // false when the block is not cut

private:
    CRxycBlock& block;
    int boxKind = SBK_Tight;
    bool areCutOutsExpanded = false;

    void findBoxes(Kst::CArray<CSeparatorsBox>& boxes) const;
    bool doesBoxCutWord(const CSRect& boxRect) const;
    void getChildRects(const Kst::CArray<CSeparatorsBox>& boxes, Kst::CArray<CSRect>& rects) const;
};

}
