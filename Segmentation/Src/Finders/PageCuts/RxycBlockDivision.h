#pragma once

#include <Array.h>
#include <Object.h>
#include <Quality.h>
#include <Rect.h>

namespace Folian {

class CLineFragment;
class CRxycBlock;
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

// How good the cuts of one orientation are together: wide, and free of words and of lines that run across.
CQuality CalculateSplitQuality(const CRxycBlock& block, bool isVertical,
    const Kst::CArray<Kst::CPtr<CSplitPoint>>& splitPoints, const Kst::CArray<CLineFragment*>& lines);

}
