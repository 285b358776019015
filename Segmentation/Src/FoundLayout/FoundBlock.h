#pragma once

#include <Array.h>
#include <Object.h>
#include <Rect.h>
#include <UnicodeString.h>

namespace Image {
class IRegion;
}

namespace Folian {

enum TFoundBlockType { FBT_Container, FBT_Text, FBT_Table, FBT_Picture, FBT_Chart, FBT_HandwrittenMark, FBT_Checkmark };
constexpr int FoundBlockTypesCount = FBT_Checkmark + 1;

// A part of the layout that an analysis has found. Blocks may stand in several layouts at once and do not know their
// parents.
class CFoundBlock : public Kst::CFastObject {
public:
    ~CFoundBlock() override;

    virtual TFoundBlockType GetType() const = 0;
    virtual Kst::CPtr<CFoundBlock> Clone() const = 0;

    const Image::IRegion* GetRegion() const;
    void SetRegion(const Image::IRegion* newRegion); // must not be null
    const CSRect& GetRect() const { return rect; } // the bounds of the region
    void SetRect(const CSRect& newRect); // makes it the region

    // Whether the region has pixels and, if wanted, all in one piece.
    bool IsValid(bool requireOnePiece) const;

protected:
    CFoundBlock() = default;
    enum TRegionCheck { RC_Any, RC_NotEmpty, RC_OnePiece };
    // A region that fails the check is an internal error.
    CFoundBlock(const Image::IRegion* region, TRegionCheck check);

private:
    Kst::CPtr<const Image::IRegion> region;
    CSRect rect;
};

// Holds blocks in their order. Its region is the rectangle around all of them.
class CFoundContainerBlock : public CFoundBlock {
public:
    CFoundContainerBlock();

    // The block is complete by now: later changes do not widen the container. It must not be null.
    void AddBlock(CFoundBlock* block);
    const Kst::CArray<Kst::CPtr<CFoundBlock>>& GetBlocks() const { return blocks; }

    TFoundBlockType GetType() const override { return FBT_Container; }
    Kst::CPtr<CFoundBlock> Clone() const override;

private:
    Kst::CArray<Kst::CPtr<CFoundBlock>> blocks;
};

}

namespace Kst {

CUnicodeString UnicodeStr(Folian::TFoundBlockType type); // "container" ... "checkmark"

}
