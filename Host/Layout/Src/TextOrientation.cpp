#include <TextOrientation.h>

#include "ContentArchive.h"

namespace Scrivo {

namespace {

class COrientation : public IOrientation {
public:
    int GetRotation() const override { return rotation; }
    void SetRotation(int value) override {
        Kst::Check(RT_Undefined <= value && value <= RT_UpsideDown);
        rotation = value;
    }

    int GetMirroring() const override { return mirroring; }
    void SetMirroring(int value) override {
        Kst::Check(value == 0 || value == 1);
        mirroring = value;
    }

    void Serialize(Kst::CArchive& archive) override {
        SerializeVersion(archive);
        archive.SerializeSmallValue(rotation);
        archive.SerializeSmallValue(mirroring);
    }

private:
    int rotation = RT_None;
    int mirroring = 0;
};

class CTextOrientation : public ITextOrientation {
public:
    CTextOrientation() : orientation(new COrientation) {}

    IOrientation* GetOrientation() const override { return orientation.Ptr(); }

    int GetTextDirection() const override { return direction; }
    void SetTextDirection(int value) override {
        Kst::Check(value == 0 || value == 1);
        direction = value;
    }

    Kst::CPtr<ITextOrientation> Clone() const override {
        return Kst::InterfaceCast<ITextOrientation>(Kst::DuplicateObject(this));
    }
    bool IsEqual(const ITextOrientation* other) const override {
        return other != nullptr && orientation->GetRotation() == other->GetOrientation()->GetRotation() &&
            orientation->GetMirroring() == other->GetOrientation()->GetMirroring() &&
            direction == other->GetTextDirection();
    }

    void Serialize(Kst::CArchive& archive) override {
        SerializeVersion(archive);
        orientation->Serialize(archive);
        archive.SerializeSmallValue(direction);
    }

private:
    Kst::CPtr<IOrientation> orientation;
    int direction = 0;
};

const Kst::CClassRegistrar<COrientation> orientationClass(u"Scrivo.Orientation");
const Kst::CClassRegistrar<CTextOrientation> textOrientationClass(u"Scrivo.TextOrientation");

}

}
