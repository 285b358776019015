#pragma once

#include "ContentArchive.h"

#include <Blocks.h>

namespace Scrivo {

// What all blocks have in common. TInterface is the block's own interface.
template <class TInterface, TBlockType Type> class CBlock : public TInterface {
public:
    Image::IRegion* GetRegion() const override { return region.Ptr(); }
    void SetRegion(Image::IRegion* value) override {
        Kst::Check(value != nullptr);
        region = value;
    }

    TBlockType GetType() const override { return Type; }

    int GetMode() const override { return mode; }
    void SetMode(int value) override {
        Kst::Check(-1 <= value && value <= 2);
        mode = value;
    }

    int GetChildCount() const override { return 0; }
    IBlock* GetChild(int) const override { Kst::GenerateInternalError(std::source_location::current()); }
    void InsertChild(IBlock*, int) override { Kst::GenerateInternalError(std::source_location::current()); }
    void AppendChild(IBlock* child) override { this->InsertChild(child, this->GetChildCount()); }

    void Serialize(Kst::CArchive& archive) override {
        SerializeVersion(archive);
        SerializeRegion(archive, region);
        archive.SerializeSmallValue(mode);
    }

private:
    Kst::CPtr<Image::IRegion> region = CreateEmptyRegion();
    int mode = -1;
};

template <class TInterface, TBlockType Type> class CParentBlock : public CBlock<TInterface, Type> {
public:
    int GetChildCount() const override { return children.Size(); }
    IBlock* GetChild(int index) const override {
        Kst::Check(0 <= index && index < children.Size());
        return children[index].Ptr();
    }
    void InsertChild(IBlock* child, int index) override {
        Kst::Check(child != nullptr && 0 <= index && index <= children.Size());
        children.InsertAt(child, index);
    }

    void Serialize(Kst::CArchive& archive) override {
        CBlock<TInterface, Type>::Serialize(archive);
        SerializeList(archive, children);
    }

private:
    Kst::CArray<Kst::CPtr<IBlock>> children;
};

}
