#include "Session/Mending/NewBlocks.h"

#include "FoundLayout/FoundLayout.h"
#include <algorithm>
#include <ArrayTools.h>
#include <HashTable.h>
#include <Map.h>
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>
#include <WordFragment.h>

namespace Folian {

namespace {

// The new blocks that are read just before and just after one of the layout.
struct CNeighbours {
    CFoundBlocks Before;
    CFoundBlocks After;
};
using CNeighboursMap = Kst::CMap<const CFoundBlock*, CNeighbours>;

const CFoundBlock& findNearestBlock(const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks, const CSRect& rect) {
    const auto getDistance = [&rect](const Kst::CPtr<const CFoundBlock>& block) {
        return CalculateHorzGap(block->GetRect(), rect) + CalculateVertGap(block->GetRect(), rect);
    };
    return **std::ranges::min_element(
        blocks, [&](const auto& a, const auto& b) { return getDistance(a) < getDistance(b); });
}

// Whether somebody who reads row by row comes to the first one earlier.
bool isReadBefore(const CSRect& a, const CSRect& b) {
    if (OverlapVertically(a, b) && !OverlapHorizontally(a, b))
        return a.Left < b.Left;
    return a.Top + a.Bottom < b.Top + b.Bottom;
}

Kst::CPtr<CFoundContainerBlock> copyWithout(
    const CFoundContainerBlock& container, const Kst::CArray<const CFoundBlock*>& removed) {
    const Kst::CPtr<CFoundContainerBlock> result = new CFoundContainerBlock;
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        if (block->GetType() == FBT_Container) {
            const Kst::CPtr<CFoundContainerBlock> inner =
                copyWithout(Kst::ClassCast<const CFoundContainerBlock>(block), removed);
            if (!inner->GetBlocks().IsEmpty())
                result->AddBlock(inner.Ptr());
        } else if (std::ranges::find(removed, block.Ptr()) == removed.end()) {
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
        const CNeighbours* const neighbours = newBlocks.Find(block.Ptr());
        if (neighbours != nullptr)
            addAll(neighbours->Before);
        result->AddBlock(block.Ptr());
        if (neighbours != nullptr)
            addAll(neighbours->After);
    }
    return result;
}

bool hasWord(const CWordFragments& words, const Image::IRegion& region) {
    return words.GetMap().HasAreaInRect(CSRect(region.GetBoundingRect()), [&region](const CRectangularArea& area) {
        return static_cast<const CWordFragment&>(area).GetQuality() > CQuality::WorstQuality &&
            region.IntersectsRect(area.GetRect());
    });
}

// Adds a block for each connected part of the region that has words.
void addPieces(
    const CFoundBlock& block, const Image::IRegion& region, const CWordFragments& words, CFoundBlocks& blocks) {
    Kst::CArray<Kst::CPtr<Image::IRegion>> pieces;
    region.GetComponents(pieces, false);
    for (const Kst::CPtr<Image::IRegion>& piece : pieces) {
        if (!hasWord(words, *piece))
            continue;
        const Kst::CPtr<CFoundBlock> part = block.Clone();
        part->SetRegion(piece.Ptr());
        blocks.Add(part);
    }
}

Kst::CPtr<Image::IRegion> cutRows(const CFoundBlock& block, int top, int bottom) {
    const Kst::CPtr<Image::IRegion> region = block.GetRegion()->Copy();
    region->IntersectRect({block.GetRect().Left, top, block.GetRect().Right, bottom});
    return region;
}

void addPartsAboveAndBelow(
    const CFoundBlock& block, const CSRect& rect, const CWordFragments& words, CFoundBlocks& blocks) {
    addPieces(block, *cutRows(block, block.GetRect().Top, rect.Top), words, blocks);
    addPieces(block, *cutRows(block, rect.Bottom, block.GetRect().Bottom), words, blocks);
}

// Adds the block, or the parts of it above and below the rectangle when no word stands between them.
void addCutBlock(CFoundBlock& block, const CSRect& rect, const CWordFragments& words, CFoundBlocks& blocks) {
    if (block.GetType() != FBT_Text || !block.GetRegion()->IntersectsRect(rect) ||
        hasWord(words, *cutRows(block, rect.Top, rect.Bottom)))
        blocks.Add(&block);
    else
        addPartsAboveAndBelow(block, rect, words, blocks);
}

// Adds the block, or what is left of it outside of the rectangle.
void addRemainder(CFoundBlock& block, const CSRect& rect, const CWordFragments& words, CFoundBlocks& blocks) {
    if (block.GetType() != FBT_Text || !block.GetRegion()->IntersectsRect(rect)) {
        blocks.Add(&block);
        return;
    }
    const Kst::CPtr<Image::IRegion> hole = CreateRegion(rect);
    const Kst::CPtr<Image::IRegion> sides = cutRows(block, rect.Top, rect.Bottom);
    sides->SubtractRegion(*hole);
    if (!hasWord(words, *sides)) {
        addPartsAboveAndBelow(block, rect, words, blocks);
        return;
    }
    const Kst::CPtr<Image::IRegion> region = block.GetRegion()->Copy();
    region->SubtractRegion(*hole);
    addPieces(block, *region, words, blocks);
}

using TCut = void (*)(CFoundBlock& block, const CSRect& rect, const CWordFragments& words, CFoundBlocks& blocks);

Kst::CPtr<CFoundContainerBlock> cutBlocks(
    const CFoundContainerBlock& container, const CFoundBlocks& newBlocks, const CWordFragments& words, TCut cut) {
    const Kst::CPtr<CFoundContainerBlock> result = new CFoundContainerBlock;
    for (const Kst::CPtr<CFoundBlock>& block : container.GetBlocks()) {
        if (block->GetType() == FBT_Container) {
            const Kst::CPtr<CFoundContainerBlock> inner =
                cutBlocks(Kst::ClassCast<const CFoundContainerBlock>(block), newBlocks, words, cut);
            if (!inner->GetBlocks().IsEmpty())
                result->AddBlock(inner.Ptr());
            continue;
        }
        CFoundBlocks parts;
        parts.Add(block);
        for (const Kst::CPtr<CFoundBlock>& newBlock : newBlocks) {
            CFoundBlocks cutParts;
            for (const Kst::CPtr<CFoundBlock>& part : parts)
                cut(*part, newBlock->GetRect(), words, cutParts);
            parts = std::move(cutParts);
        }
        for (const Kst::CPtr<CFoundBlock>& part : parts)
            result->AddBlock(part.Ptr());
    }
    return result;
}

}

CBlocksMap::CBlocksMap(const Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks) : blocks(blocks), map(blocks.Size()) {
    places.SetBufferSize(blocks.Size());
    for (const Kst::CPtr<const CFoundBlock>& block : blocks) {
        places.Add(block->GetRect());
        map.AddObject(&places.Last());
    }
}

void CutTextAround(const CFoundBlocks& newBlocks, const CWordFragments& words, CFoundLayout& layout) {
    if (!newBlocks.IsEmpty())
        layout.SetRoot(cutBlocks(*layout.GetRoot(), newBlocks, words, addCutBlock).Ptr());
}

void TakeFromTexts(const CFoundBlocks& newBlocks, const CWordFragments& words, CFoundLayout& layout) {
    if (!newBlocks.IsEmpty())
        layout.SetRoot(cutBlocks(*layout.GetRoot(), newBlocks, words, addRemainder).Ptr());
}

void PlaceNewBlocks(CFoundBlocks& newBlocks, CFoundLayout& layout) {
    if (newBlocks.IsEmpty())
        return;
    Kst::CArray<Kst::CPtr<const CFoundBlock>> blocks;
    layout.GetLeafBlocks(blocks);
    newBlocks.QuickSort([](const auto& a, const auto& b) { return isReadBefore(a->GetRect(), b->GetRect()); });
    if (blocks.IsEmpty()) {
        const Kst::CPtr<CFoundContainerBlock> root = new CFoundContainerBlock;
        for (const Kst::CPtr<CFoundBlock>& block : newBlocks)
            root->AddBlock(block.Ptr());
        layout.SetRoot(root.Ptr());
        return;
    }
    CNeighboursMap neighbours;
    for (const Kst::CPtr<CFoundBlock>& newBlock : newBlocks) {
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

void ReplaceBlocks(const CFoundBlocks& oldBlocks, const CFoundBlocks& newBlocks, CFoundLayout& layout) {
    Kst::CHashTable<const CFoundBlock*> added;
    for (const Kst::CPtr<CFoundBlock>& block : newBlocks)
        added.Add(block.Ptr());
    Kst::CArray<const CFoundBlock*> removed;
    for (const Kst::CPtr<CFoundBlock>& block : oldBlocks) {
        if (!added.Has(block.Ptr()))
            removed.Add(block.Ptr());
        added.Delete(block.Ptr());
    }
    CFoundBlocks addedBlocks = newBlocks;
    RemoveIf(addedBlocks, [&added](const Kst::CPtr<CFoundBlock>& block) { return !added.Has(block.Ptr()); });
    RemoveBlocks(removed, layout);
    PlaceNewBlocks(addedBlocks, layout);
    layout.SetRoot(
        copyWithout(*layout.GetRoot(), {}).Ptr()); // what lies outside of its container is cut off in the end
}

}
