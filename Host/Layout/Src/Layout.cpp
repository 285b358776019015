#include <Layout.h>

#include "ContentArchive.h"
#include "NamedProperties.h"

namespace Scrivo {

namespace {

class CLayout : public ILayout, public CNamedProperties {
public:
    IContainerBlock* GetRoot() const override { return root.Ptr(); }

    int GetState() const override { return state; }
    void SetState(int value) override {
        Kst::Check(value == 0 || value == 1);
        state = value;
    }

    void Serialize(Kst::CArchive& archive) override {
        SerializeVersion(archive);
        root->Serialize(archive);
        archive.SerializeSmallValue(state);
        serializeProperties(archive);
    }

private:
    Kst::CPtr<IContainerBlock> root = Kst::CreateObject<IContainerBlock>(u"Scrivo.ContainerBlock");
    int state = 0;
};

const Kst::CClassRegistrar<CLayout> layoutClass(u"Scrivo.Layout");

}

}
