/*
 * Keeps a text block's orientation and line regions, and copies the block, lines aside, with a
 * region and an orientation of its own.
 */
#include "FoundLayout/FoundTextBlock.h"
#include <Region.h>
#include <TextOrientation.h>

namespace Folian {

CFoundTextBlock::CFoundTextBlock(const Image::IRegion* region) : CFoundBlock(region, RC_OnePiece) {
}

CFoundTextBlock::~CFoundTextBlock() = default;

Scrivo::ITextOrientation* CFoundTextBlock::GetTextOrientation() const {
    return textOrientation.Ptr();
}

void CFoundTextBlock::SetTextOrientation(Scrivo::ITextOrientation* orientation) {
    textOrientation = orientation;
}

// A null region, or one that reaches outside the block's own region, fails the check.
void CFoundTextBlock::AddLineRegion(const Image::IRegion* region) {
    Kst::Check(region != nullptr && GetRegion()->ContainsRegion(*region));
    lineRegions.Add(region);
}

// Needs an orientation that is already set, as it is cloned through its pointer. A field added to
// the class must be copied here too, or clones fall back to its default.
Kst::CPtr<CFoundBlock> CFoundTextBlock::Clone() const {
    const Kst::CPtr<CFoundTextBlock> clone = new CFoundTextBlock(GetRegion()->Copy().Ptr());
    clone->inverted = inverted;
    clone->textOrientation = textOrientation->Clone();
    clone->kind = kind;
    clone->quality = quality;
    clone->hasModeFlag = hasModeFlag;
    clone->isVertical = isVertical;
    clone->isFromTextExtraction = isFromTextExtraction;
    clone->optionalFlag = optionalFlag;
    return clone;
}

}
