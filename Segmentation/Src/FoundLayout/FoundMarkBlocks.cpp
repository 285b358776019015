/*
 * Builds and clones the block of a found checkmark, whose region must be one piece and whose
 * checkmark must not be null.
 */
#include "FoundLayout/FoundMarkBlocks.h"
#include <PageAreas.h>
#include <Region.h>

namespace Folian {

CFoundCheckmarkBlock::CFoundCheckmarkBlock(CCheckmark* checkmark, const Image::IRegion* region, bool isChecked)
    : CFoundBlock(region, RC_OnePiece), checkmark(checkmark), isChecked(isChecked) {
    Kst::Check(checkmark != nullptr);
}

CFoundCheckmarkBlock::~CFoundCheckmarkBlock() = default;

CCheckmark* CFoundCheckmarkBlock::GetCheckmark() const {
    return checkmark.Ptr();
}

Kst::CPtr<CFoundBlock> CFoundCheckmarkBlock::Clone() const {
    // The clone gets its own copy of the region but shares the checkmark object.
    return new CFoundCheckmarkBlock(checkmark.Ptr(), GetRegion()->Copy().Ptr(), isChecked);
}

}
