#pragma once

#include "Models/Framework/DocumentModelInstance.h"

namespace Folian {

class CDocumentModelContext;
class IDoublePageSplit;

// Two pages on one scan, each read on its own.
class CTwoPagesDocumentModelInstance : public CDocumentModelInstance {
public:
    // The pages come in the order of reading. Neither they nor the split may be null.
    CTwoPagesDocumentModelInstance(const CDocumentModelContext& context,
        const Kst::CPtr<CDocumentModelInstance>& firstPage, const Kst::CPtr<CDocumentModelInstance>& secondPage,
        const Kst::CPtr<IDoublePageSplit>& split, CQuality quality);
    ~CTwoPagesDocumentModelInstance() override;

    const IDoublePageSplit& GetSplit() const { return *split; }

    TDocumentModel GetModel() const override { return DM_TwoPagesModel; }
    void CollectWrappedInstances(Kst::CArray<const CDocumentModelInstance*>& instances) const override;
    void GetObjects(Kst::CArray<Kst::CPtr<CDocumentModelObject>>& objects) const override;

protected:
    Kst::CPtr<CFoundLayout> CreateFoundLayout() const override;
    Kst::CPtr<const Image::IRegion> CreateRegion() const override;

private:
    const Kst::CPtr<CDocumentModelInstance> firstPage;
    const Kst::CPtr<CDocumentModelInstance> secondPage;
    const Kst::CPtr<IDoublePageSplit> split;
};

}
