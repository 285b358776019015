/*
 * Keeps the region of a block together with its bounding rectangle, and builds the tree of blocks.
 * Both setters change region and rectangle together, so the two agree. A container widens its
 * rectangle with each block that it takes in.
 */
#include "FoundLayout/FoundBlock.h"
#include <RectTools.h>
#include <Region.h>
#include <RegionTools.h>

namespace Folian {

CFoundBlock::~CFoundBlock() = default;

CFoundBlock::CFoundBlock(const Image::IRegion* region, TRegionCheck check) {
    SetRegion(region);
    // RC_NotEmpty asks only for pixels, RC_OnePiece for a connected region.
    Kst::Check(check == RC_Any || IsValid(check == RC_OnePiece));
}

const Image::IRegion* CFoundBlock::GetRegion() const {
    return region.Ptr();
}

void CFoundBlock::SetRegion(const Image::IRegion* newRegion) {
    Kst::Check(newRegion != nullptr);
    region = newRegion;
    rect = CSRect(newRegion->GetBoundingRect());
}

void CFoundBlock::SetRect(const CSRect& newRect) {
    region = CreateRegion(newRect);
    rect = newRect;
}

bool CFoundBlock::IsValid(bool requireOnePiece) const {
    Kst::Check(region != nullptr);
    return requireOnePiece ? region->IsConnected() : !region->IsEmpty();
}

CFoundContainerBlock::CFoundContainerBlock() : CFoundBlock(CreateRegion().Ptr(), RC_Any) {
}

void CFoundContainerBlock::AddBlock(CFoundBlock* block) {
    Kst::Check(block != nullptr);
    const CSRect bounds = UniteRects(GetRect(), block->GetRect());
    // Checked before the block is added, so a refused block does not get into the list.
    Kst::Check(!bounds.IsEmpty());
    blocks.Add(block);
    SetRect(bounds);
}

Kst::CPtr<CFoundBlock> CFoundContainerBlock::Clone() const {
    const Kst::CPtr<CFoundContainerBlock> clone = new CFoundContainerBlock;
    // Children are cloned too, down the whole tree, and AddBlock works out the bounds again.
    for (const Kst::CPtr<CFoundBlock>& block : blocks)
        clone->AddBlock(block->Clone().Ptr());
    return clone;
}

}

Kst::CUnicodeString Kst::UnicodeStr(Folian::TFoundBlockType type) {
    // In the order of the enum: a new type needs its name at the same place.
    constexpr const char16_t* Names[Folian::FoundBlockTypesCount] = {
        u"container", u"text", u"table", u"picture", u"chart", u"handwritten mark", u"checkmark"};
    return Names[type];
}
