#pragma once

#include "FoundLayout/FoundBlock.h"

namespace Folian {

// What an analysis has found on the page: a tree of blocks below one container.
class CFoundLayout : public Kst::CFastObject {
public:
    CFoundLayout();

    CFoundContainerBlock* GetRoot() const { return root.Ptr(); }
    void SetRoot(CFoundContainerBlock* newRoot) { root = newRoot; } // null: nothing was found

    // The part of the page that the layout stands for; empty: not said.
    const CSRect& GetRect() const { return rect; }
    void SetRect(const CSRect& newRect) { rect = newRect; }

    // All blocks but the containers, in the order of the tree. The array is emptied first.
    void GetLeafBlocks(Kst::CArray<Kst::CPtr<const CFoundBlock>>& blocks) const;
    void GetLeafBlocksForChange(Kst::CArray<Kst::CPtr<CFoundBlock>>& blocks);

private:
    Kst::CPtr<CFoundContainerBlock> root;
    CSRect rect;
};

}
