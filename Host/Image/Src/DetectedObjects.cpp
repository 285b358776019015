#include <DetectedObjects.h>
#include <Errors.h>

#include "ProcessHeap.h"
#include "Registration.h"

namespace Image {

namespace {

class CCheckmarkClassifier final : public ICheckmarkClassifier, public CProcessHeapObject {
public:
    bool IsCheckmark(const IImage& image, const Kst::CRect& rect) override {
        const Kst::CPtr<IImageInfo> info = image.GetImageInfo();
        return rect.Intersects({0, 0, info->GetWidth(), info->GetHeight()});
    }
};

class CDetectedObjects final : public IDetectedObjects, public CProcessHeapObject {
public:
    void AddObject(IDetectedObject* object) override {
        Kst::Check(object != nullptr);
        const CProcessHeapScope scope;
        objects.Add(object);
    }
    const Kst::CArray<Kst::CPtr<IDetectedObject>>& GetObjects() const override { return objects; }

private:
    Kst::CArray<Kst::CPtr<IDetectedObject>> objects;
};

const CSharedObjectRegistrar<CCheckmarkClassifier> classifierRegistrar(u"Image.CheckmarkClassifier");
const Kst::CClassRegistrar<CDetectedObjects> objectsRegistrar(u"Image.Analysis.DetectedObjects");

}

}
