#pragma once

#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

// A page whose areas were read one by one. It only puts their readings together.
class CCompoundPageDocumentModelInstance : public CDocumentModelInstance {
public:
    using CInstances = Kst::CArray<Kst::CPtr<CDocumentModelInstance>>;

    CCompoundPageDocumentModelInstance(const CDocumentModelContext& context, const CInstances& areas, CQuality quality);
    ~CCompoundPageDocumentModelInstance() override;

    const CInstances& GetAreas() const { return areas; }

    TDocumentModel GetModel() const override { return DM_CompoundPageModel; }
    int GetKernelHeight() const override; // the median over the areas
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override; // a container for each area of several blocks
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const CInstances areas;
};

}
