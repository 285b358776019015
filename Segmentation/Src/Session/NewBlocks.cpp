/*
 * New blocks are put in the reading order of a layout, and others are taken out of it. Both ways
 * build a new tree of containers and set it as the root, while the leaf blocks are shared with the
 * old tree and the old containers stay unchanged. To place blocks, each is tied to the nearest
 * leaf, before or after it, and the tree is then copied with these neighbours put in.
 */
#include "Session/NewBlocks.h"

#include "FoundLayout/FoundLayout.h"
#include <algorithm>
#include <Map.h>
#include <RectTools.h>

namespace Folian {

namespace {

// The new blocks that are read just before and just after one of the layout.
struct CNeighbours {
    // Both lists are filled in the sorted order of the new blocks, and insertBlocks relies on
    // that.
    CFoundBlocks Before;
    CFoundBlocks After;
};
using CNeighboursMap = Kst::CMap<const CFoundBlock*, CNeighbours>;

const CFoundBlock& findNearestBlock(const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks, const CSRect& rect) {
    const auto getDistance = [&rect](const Kst::CPtr<const CFoundBlock>& block) {
        return CalculateHorzGap(block->GetRect(), rect) + CalculateVertGap(block->GetRect(), rect);
    };
    // There must be at least one block, as the result is dereferenced. Of blocks equally near the
    // first one wins.
    return **std::min_element(
        blocks.begin(), blocks.end(), [&](const auto& a, const auto& b) { return getDistance(a) < getDistance(b); });
}

// Rows go before columns.
bool isReadBefore(const CSRect& a, const CSRect& b) {
    // Blocks side by side go from left to right, even if the right one begins higher. All others
    // go by their middles, compared as doubled values: 0 to 100 gives 100 and comes before 60 to
    // 80 with 140.
    if (OverlapVertically(a, b) && !OverlapHorizontally(a, b))
        return a.Left < b.Left;
    return a.Top + a.Bottom < b.Top + b.Bottom;
}

Kst::CPtr<CFoundContainerBlock> copyWithout(
    const CFoundContainerBlock& container, const Kst::CArray<const CFoundBlock*>& removed) {
    const Kst::CPtr<CFoundContainerBlock> result = new CFoundContainerBlock;
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        if (block->GetType() == FBT_Container) {
            // Inner containers left without blocks are dropped, but the outermost may come back
            // empty.
            const Kst::CPtr<CFoundContainerBlock> inner =
                copyWithout(Kst::ClassCast<const CFoundContainerBlock>(block), removed);
            if (!inner->GetBlocks().IsEmpty())
                result->AddBlock(inner.Ptr());
        } else if (std::find(removed.begin(), removed.end(), block.Ptr()) == removed.end()) {
            result->AddBlock(block.Ptr());
        }
    }
    return result;
}

Kst::CPtr<CFoundContainerBlock> insertBlocks(const CFoundContainerBlock& container, const CNeighboursMap& newBlocks) {
    const Kst::CPtr<CFoundContainerBlock> result = new CFoundContainerBlock;
    const auto addAll = [&result](const CFoundBlocks& blocks) {
        for (const Kst::CPtr<CFoundBlock>& block : blocks)
            result->AddBlock(block.Ptr());
    };
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        if (block->GetType() == FBT_Container) {
            result->AddBlock(insertBlocks(Kst::ClassCast<const CFoundContainerBlock>(block), newBlocks).Ptr());
            continue;
        }
        // The keys are leaf blocks, so containers need no look-up and are only descended into.
        const CNeighbours* const neighbours = newBlocks.Find(block.Ptr());
        if (neighbours != nullptr)
            addAll(neighbours->Before);
        result->AddBlock(block.Ptr());
        if (neighbours != nullptr)
            addAll(neighbours->After);
    }
    return result;
}

}

CBlocksMap::CBlocksMap(const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks) : blocks(blocks), map(blocks.Size()) {
    // The map is given the addresses of the elements, so the array must have its full size
    // beforehand. If it grew while blocks are added, the addresses already given would no longer
    // hold.
    places.SetBufferSize(blocks.Size());
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        places.Add(block->GetRect());
        map.AddObject(&places.Last());
    }
}

void PlaceNewBlocks(CFoundBlocks& newBlocks, CFoundLayout& layout) {
    if (newBlocks.IsEmpty())
        return;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    // This also changes the order in the array of the caller.
    newBlocks.QuickSort([](const auto& a, const auto& b) { return isReadBefore(a->GetRect(), b->GetRect()); });
    // Without a leaf there is no neighbour to go by, so the new blocks alone make up the root.
    if (blocks.IsEmpty()) {
        const Kst::CPtr<CFoundContainerBlock> root = new CFoundContainerBlock;
        for (const Kst::CPtr<CFoundBlock>& block : newBlocks)
            root->AddBlock(block.Ptr());
        layout.SetRoot(root.Ptr());
        return;
    }
    CNeighboursMap neighbours;
    for (const Kst::CPtr<CFoundBlock>& newBlock : newBlocks) {
        // Only blocks that were in the layout before are candidates. Several new ones may
        // therefore share a neighbour, and none is tied to another new one, which insertBlocks
        // would not find in the tree.
        const CFoundBlock& nearest = findNearestBlock(blocks, newBlock->GetRect());
        CNeighbours& place = neighbours.GetOrAdd(&nearest);
        (isReadBefore(newBlock->GetRect(), nearest.GetRect()) ? place.Before : place.After).Add(newBlock);
    }
    layout.SetRoot(insertBlocks(*layout.GetRoot(), neighbours).Ptr());
}

void RemoveBlocks(const Kst::CArray<const CFoundBlock*>& blocks, CFoundLayout& layout) {
    if (!blocks.IsEmpty())
        layout.SetRoot(copyWithout(*layout.GetRoot(), blocks).Ptr());
}

}
