#include "Finders/PageCuts/RxycCoverage.h"

#include "Finders/PageCuts/RxycBlock.h"

namespace Folian {

namespace {

void appendChildren(const CRxycBlock& block, Kst::CArray<CRxycBlock*>& blocks) {
    for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling())
        blocks.Add(child);
}

void collectBlocksInRegion(CRxycBlock& block, const Image::IRegion& region, Kst::CArray<CRxycBlock*>& blocks) {
    if (block.IsInsideRegion(region)) {
        blocks.Add(&block);
    } else if (block.IntersectsRegion(region)) {
        for (CRxycBlock* child = block.GetFirstChild(); child != nullptr; child = child->GetNextSibling())
            collectBlocksInRegion(*child, region, blocks);
    }
}

}

void CRxycCoverage::BuildFromBlock(CRxycBlock& root, CQuality minQuality, const CRxycBlockDivisionRule* rule) {
    Kst::Check(root.GetParent() == nullptr);
    blocks.DeleteAll();
    blocks.Add(&root);
    refine(minQuality, rule);
}

void CRxycCoverage::BuildInRegion(
    CRxycBlock& root, const Image::IRegion& region, CQuality minQuality, const CRxycBlockDivisionRule* rule) {
    Kst::Check(root.GetParent() == nullptr);
    blocks.DeleteAll();
    collectBlocksInRegion(root, region, blocks);
    refine(minQuality, rule);
}

void CRxycCoverage::RemoveBlock(int index) {
    blocks.DeleteAt(index);
}

void CRxycCoverage::ReplaceByChildren(int index) {
    Kst::Check(index >= 0 && index < blocks.Size());
    const CRxycBlock& block = *blocks[index];
    Kst::Check(block.GetFirstChild() != nullptr);
    blocks.DeleteAt(index);
    appendChildren(block, blocks);
}

void CRxycCoverage::refine(CQuality minQuality, const CRxycBlockDivisionRule* rule) {
    for (int i = 0; i < blocks.Size();) {
        const CRxycBlock& block = *blocks[i];
        if (block.GetFirstChild() != nullptr && block.GetInnerCutsQuality() >= minQuality &&
            (rule == nullptr || rule->IsDivisionAllowed(block)))
            ReplaceByChildren(i);
        else
            i++;
    }
}

}
