#pragma once

#include "Finders/PageCuts/RxycBlock.h"
#include <Array.h>
#include <functional>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Folian {

class CLineFragment;
class CSplitPoint;

// What all do that cut a block at split points of one orientation.

// Sorts the split points and appends the blocks between them, from top to bottom or left to right. The cuts do not run
// through the protected rectangles where their split points leave room.
void CreateChildBlocks(CRxycBlock& block, bool isVertical, const Kst::CArray<CSRect>& protectedRects,
    Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, Kst::CPointerArray<CRxycBlock>& children);

// Gives each child the words that reach into its region. The rest block gets those that no child holds whole.
void DistributeWordFragments(const CRxycBlock& block, const Kst::CPointerArray<CRxycBlock>& children);
void DistributeWordFragmentsWithRest(
    const CRxycBlock& block, const Kst::CPointerArray<CRxycBlock>& children, CRxycBlock& restBlock);

// Moves the parts of a cut into the block and lets `fit` give each its place. Parts that are nothing but the cut itself
// are left out. The others must not overlap.
void MoveToParent(
    CRxycBlock& block, Kst::CPointerArray<CRxycBlock>& parts, const std::function<void(CRxycBlock&)>& fit);

// What a child takes over from the block that it was cut out of: its inversion and, when the rectangle is the same, the
// ways to cut that are not tried again.
void InheritFlags(const CRxycBlock& block, CRxycBlock& child);
// Marks the children that are as large as the block, so that they are not cut again in the same way.
void MarkUnchangedBlocks(const CRxycBlock& block, const Kst::CPointerArray<CRxycBlock>& children, TRxycBlockFlag flag);
// Lets, of blocks cut out along boxes of separators, only those in a box have further boxes inside.
void PrepareSeparatorsBoxBlocks(const Kst::CPointerArray<CRxycBlock>& children);

// How good the cuts of one orientation are together: wide, and free of words and of lines that run across.
CQuality CalculateSplitQuality(const CRxycBlock& block, bool isVertical,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, const Kst::CArray<CLineFragment*>& lines);

}
