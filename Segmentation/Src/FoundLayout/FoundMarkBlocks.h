#pragma once

#include "FoundLayout/FoundBlock.h"

namespace Folian {

class CCheckmark;

// Something written by hand that is no text.
class CFoundHandwrittenMarkBlock : public CFoundBlock {
public:
    explicit CFoundHandwrittenMarkBlock(const Image::IRegion* region) : CFoundBlock(region, RC_Any) {}

    TFoundBlockType GetType() const override { return FBT_HandwrittenMark; }
    Kst::CPtr<CFoundBlock> Clone() const override { return new CFoundHandwrittenMarkBlock(GetRegion()); }
};

class CFoundCheckmarkBlock : public CFoundBlock {
public:
    // The checkmark must not be null, and the region must be one piece.
    CFoundCheckmarkBlock(CCheckmark* checkmark, const Image::IRegion* region, bool isChecked);
    ~CFoundCheckmarkBlock() override;

    CCheckmark* GetCheckmark() const;
    bool IsChecked() const { return isChecked; }

    TFoundBlockType GetType() const override { return FBT_Checkmark; }
    Kst::CPtr<CFoundBlock> Clone() const override;

private:
    Kst::CPtr<CCheckmark> checkmark;
    bool isChecked;
};

}
