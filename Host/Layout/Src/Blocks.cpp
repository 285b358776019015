#include <Blocks.h>

#include "Block.h"

namespace Scrivo {

namespace {

class CContainerBlock : public CParentBlock<IContainerBlock, BT_Container> {};
class CSeparatorsBoxBlock : public CParentBlock<ISeparatorsBoxBlock, BT_SeparatorsBox> {};
class CVectorPictureBlock : public CBlock<IVectorPictureBlock, BT_VectorPicture> {};

class CRasterPictureBlock : public CBlock<IRasterPictureBlock, BT_RasterPicture> {
public:
    unsigned GetPictureKind() const override { return kind; }
    void SetPictureKind(unsigned value) override { kind = value; }

    void AddImage(unsigned number) override { images.Add(number); }
    const Kst::CArray<unsigned>& GetImages() const override { return images; }

    void Serialize(Kst::CArchive& archive) override {
        CBlock::Serialize(archive);
        SerializeUnsigned(archive, kind);
        SerializeList(archive, images);
    }

private:
    unsigned kind = 0;
    Kst::CArray<unsigned> images;
};

class CSeparatorBlock : public CBlock<ISeparatorBlock, BT_Separator> {
public:
    Kst::CPoint GetStart() const override { return start; }
    void SetStart(Kst::CPoint value) override { start = value; }
    Kst::CPoint GetEnd() const override { return end; }
    void SetEnd(Kst::CPoint value) override { end = value; }

    int GetStyle() const override { return style; }
    void SetStyle(int value) override {
        Kst::Check(-1 <= value && value <= 1);
        style = value;
    }

    int GetThickness() const override { return thickness; }
    void SetThickness(int value) override {
        Kst::Check(value >= 0);
        thickness = value;
    }

    bool IsInverted() const override { return isInverted; }
    void SetInverted(bool value) override { isInverted = value; }

    void Serialize(Kst::CArchive& archive) override {
        CBlock::Serialize(archive);
        SerializePoint(archive, start);
        SerializePoint(archive, end);
        archive.SerializeSmallValue(style);
        archive.SerializeInt(thickness);
        archive.SerializeBool(isInverted);
    }

private:
    Kst::CPoint start;
    Kst::CPoint end;
    int style = 0;
    int thickness = 0;
    bool isInverted = false;
};

class CCheckmarkBlock : public CBlock<ICheckmarkBlock, BT_Checkmark> {
public:
    int GetCheckmarkKind() const override { return kind; }
    void SetCheckmarkKind(int value) override { kind = value; }

    IOrientation* GetOrientation() const override { return orientation.Ptr(); }

    int GetInversion() const override { return inversion; }
    void SetInversion(int value) override { inversion = value; }

    void Serialize(Kst::CArchive& archive) override {
        CBlock::Serialize(archive);
        archive.SerializeInt(kind);
        orientation->Serialize(archive);
        archive.SerializeInt(inversion);
    }

private:
    int kind = 0;
    Kst::CPtr<IOrientation> orientation = Kst::CreateObject<IOrientation>(u"Scrivo.Orientation");
    int inversion = 0;
};

const Kst::CClassRegistrar<CContainerBlock> containerClass(u"Scrivo.ContainerBlock");
const Kst::CClassRegistrar<CSeparatorsBoxBlock> separatorsBoxClass(u"Scrivo.SeparatorsBoxBlock");
const Kst::CClassRegistrar<CVectorPictureBlock> vectorPictureClass(u"Scrivo.VectorPictureBlock");
const Kst::CClassRegistrar<CRasterPictureBlock> rasterPictureClass(u"Scrivo.RasterPictureBlock");
const Kst::CClassRegistrar<CSeparatorBlock> separatorClass(u"Scrivo.SeparatorBlock");
const Kst::CClassRegistrar<CCheckmarkBlock> checkmarkClass(u"Scrivo.CheckmarkBlock");

}

}
