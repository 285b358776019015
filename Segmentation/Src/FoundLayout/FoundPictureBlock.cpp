/*
 * Turns a picture into a seal and clones pictures.
 */
#include "FoundLayout/FoundPictureBlock.h"
#include <Region.h>

namespace Folian {

void CFoundPictureBlock::SetSealRegion(const Image::IRegion* region) {
    SetRegion(region);
    Kst::Check(IsValid(true));
    hasFirstFlag = true;
    kind = Scrivo::PIK_Seal;
}

Kst::CPtr<CFoundBlock> CFoundPictureBlock::Clone() const {
    const Kst::CPtr<CFoundPictureBlock> clone = new CFoundPictureBlock(GetRegion()->Copy().Ptr(), kind);
    // The constructor takes only the region and the kind, so both flags must be carried over here.
    clone->hasFirstFlag = hasFirstFlag;
    clone->hasSecondFlag = hasSecondFlag;
    return clone;
}

}
