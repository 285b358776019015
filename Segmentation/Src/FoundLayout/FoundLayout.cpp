/*
 * Flattens the tree of a layout into a list of its blocks without the containers, and gives an
 * empty list if there is no root.
 */
#include "FoundLayout/FoundLayout.h"

namespace Folian {

namespace {

// A template, so that one walk fills arrays of const and of changeable blocks. An empty container
// leaves no trace.
template <class TBlocks> void collectLeaves(const Kst::CPtr<CFoundBlock>& block, TBlocks& leaves) {
    if (block->GetType() != FBT_Container) {
        leaves.Add(block);
        return;
    }
    for (const Kst::CPtr<CFoundBlock>& child : Kst::ClassCast<CFoundContainerBlock>(block).GetBlocks())
        collectLeaves(child, leaves);
}

}

CFoundLayout::CFoundLayout() : root(new CFoundContainerBlock) {
}

void CFoundLayout::GetLeafBlocks(Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks) const {
    blocks.DeleteAll();
    if (root != nullptr)
        collectLeaves(root, blocks);
}

void CFoundLayout::GetLeafBlocksForChange(Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks) {
    blocks.DeleteAll();
    if (root != nullptr)
        collectLeaves(root, blocks);
}

}
